// point_type.cpp: how the points of a drawing are marked, with a picture of such a point.
#include "commands/dialogs.h"
#include "database/drawing.h"
#include "dialogs/dialog.h"
#include "dialogs/preview.h"
#include "display/point.h"
#include "entities/point.h"

namespace {

// The header's two numbers taken apart for editing. The drawing itself is untouched until
// DgSelPtype writes them back.
struct PointStyle {
    int32_t mode;
    /// Drawing units, or percent of the window's height.
    double size;
    bool is_relative;
    DgPreview preview;

    // The sign of pdsize tells its unit: 5 is five drawing units, while -5 is five percent. Zero
    // counts as relative.
    explicit PointStyle(const QmDrawing& drawing)
        : mode(drawing.header.pdmode),
          size(std::abs(drawing.header.pdsize)),
          is_relative(drawing.header.pdsize <= 0),
          preview(drawing) {}

    int32_t GetMark() const { return mode & PointMark; }
    // Replaces the mark and keeps the bits for the circle, square and other shapes. The new mark
    // must lie within PointMark, or it would set some of those.
    void SetMark(int32_t mark) { mode = (mode & ~PointMark) | mark; }

    /// The size stands for itself: the picture always shows the same one.
    void Paint(const DRAWITEMSTRUCT& item) const {
        // Only the mode is the key, so typing another size does not draw the sample again. The
        // fixed 0.5 is positive and thus in drawing units, matching the box two units wide that is
        // painted below.
        preview.ShowSample(mode, [this](QmDrawing& sample, QmDbBlock& space) {
            sample.header.pdmode = mode;
            sample.header.pdsize = 0.5;
            space.AddPoint({});
        });
        preview.PaintBox(item, {-1, -1, 1, 1});
    }
};

/// One bit of the mode.
auto Bit(int32_t mask) {
    // Reading and writing touch just the bits of the mask, so the check boxes and the mark can
    // share one number.
    return DgValue{[=](const PointStyle& style) { return (style.mode & mask) != 0; },
                   [=](PointStyle& style, bool on) { style.mode = (style.mode & ~mask) | (on ? mask : 0); }};
}

}  // namespace

bool DgSelPtype(HWND owner, QmDrawing& drawing) {
    using enum ControlKind;
    using S = PointStyle;
    static const DgTable<S> table(
        {.number = 1962, .title = u"DG_SELPTYPE", .help = 11},
        {{Box},
         {Label, 101, u"DG_SPT_POINT"},
         {Choice, 102, DgValue{&S::GetMark, &S::SetMark},
          DgChoices{0, {u"DG_SPT_PIXEL", u"DG_SPT_NONE", u"DG_SPT_PLUS", u"DG_SPT_X", u"DG_SPT_TICK"}}},
         {Group, 103, u"DG_SPT_OPTIONS"},
         {Check, 104, u"DG_SPT_CIRCLE", Bit(PointCircle)},
         {Check, 105, u"DG_SPT_SQUARE", Bit(PointSquare)},
         {Check, 106, u"DG_SPT_RHOMB", Bit(PointDiamond)},
         {Check, 107, u"DG_SPT_FILLED", Bit(PointFilled)},
         {End},
         {Label, 109, u"DG_SPT_SIZE"},
         {Edit, 110, AsReal, &S::size},
         {Choice, 111, &S::is_relative, DgChoices{0, {u"DG_SPT_ABSSIZE", u"DG_SPT_RELSIZE"}}, Beside},
         {End},
         {Group, 112, u"DG_SPT_PREVIEW", Beside},
         {Picture, 113, SIZE{150, 150}, &S::Paint},
         {End}});
    PointStyle style(drawing);
    // A read-only drawing can be looked at in the dialog, but OK changes nothing.
    if (!DgRun(table, style, owner, &drawing) || drawing.read_only) return false;
    drawing.header.pdmode = style.mode;
    // A minus typed by the user is dropped, because the sign is given by the choice of unit: 5 as
    // relative is stored as -5. Subtracting from 0 keeps a zero size from becoming a negative
    // zero.
    const double size = std::abs(style.size);
    drawing.header.pdsize = style.is_relative ? 0 - size : size;
    drawing.SetModified();
    return true;
}
