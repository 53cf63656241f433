// snaps.cpp: which points of entities catch the cursor, and how it shows.
#include "dialogs/drafting.h"
#include "display/markers.h"
#include "foundation/options.h"
#include "foundation/questions.h"
#include "platform/graphics/look.h"
#include "view/marks.h"
#include "view/paint.h"

namespace {

using A = DgAids;
using enum ControlKind;

// If SnapNone is a single bit, this is every bit below it, as 8 - 1 = 7 holds 4, 2 and 1. A new
// mode must therefore lie below SnapNone, or the button that selects all would miss it.
constexpr uint32_t AllModes = SnapNone - 1;

// Halves are cut to whole pixels: from 10 to 35 the middle is 22.
POINT GetMiddle(const RECT& place) { return {(place.left + place.right) / 2, (place.top + place.bottom) / 2}; }

// Ties a check box to one bit of the modes. The bit is a template argument, so the two functions
// capture nothing and can stay in a static table. With modes 5 and mode 4, switching off leaves 1,
// and switching on again gives 5; other bits aren't touched.
template <uint32_t mode>
auto Mode() {
    return DgValue{[](const A& aids) { return (aids.osnap.modes & mode) != 0; },
                   [](A& aids, bool on) { aids.osnap.modes = (aids.osnap.modes & ~mode) | (on ? mode : 0); }};
}
template <uint32_t mode>
void PaintMark(const A&, const DRAWITEMSTRUCT& item) {
    // The ground is filled first, since the marker covers only part of the picture and old pixels
    // would show around it.
    Look::Fill(item.hDC, item.rcItem, Look::Face);
    // The marker keeps 3 pixels free on each side: a picture 24 wide gives (24 - 6) / 2 = 9 from
    // the middle to the edge.
    ViewDrawSnapMarker(item.hDC, GetMiddle(item.rcItem), mode, (GetWidth(item.rcItem) - 6) / 2, 0, true);
}
// Serves both buttons, with AllModes to select everything and with 0 to clear. The override goes
// too, so that it doesn't outlast the new choice. Whether snapping is on at all isn't changed.
template <uint32_t modes>
void ChooseModes(A& aids, DgDialog&) {
    aids.osnap.modes = modes;
    aids.osnap.override_modes = 0;
}

/* The options count at once, also after a Cancel. */

struct SnapOptions {
    // Belongs to the caller and must outlive the dialog; the samples take their background and
    // foreground colours from it.
    const QmDbView* view;

    void PaintColor(const DRAWITEMSTRUCT& item) const {
        Look::DrawBox(item.hDC, item.rcItem, Options->snap_mark_color, Look::Line);
    }
    void FillView(const DRAWITEMSTRUCT& item) const {
        Look::Fill(item.hDC, item.rcItem, view->GetColor(ColorBackground));
        Look::DrawFrame(item.hDC, item.rcItem, Look::SoftLine);
    }
    void PaintMark(const DRAWITEMSTRUCT& item) const {
        // The background has to come first, as it would otherwise cover the marker.
        FillView(item);
        const QmPaintTool pen(item.hDC, CreatePen(PS_SOLID, 1, Options->snap_mark_color));
        const POINT at = GetMiddle(item.rcItem);
        // The size is read from the options at each painting, so the sample shows the slider's new
        // value as soon as it is painted again.
        DispDrawSquareMarker(Options->snap_mark_size, item.hDC, at.x, at.y, false);
    }
    void PaintAperture(const DRAWITEMSTRUCT& item) const {
        FillView(item);
        const QmPaintTool pen(item.hDC, CreatePen(PS_SOLID, 1, view->GetColor(ColorForeground)));
        ViewDrawApertureBox(item.hDC, GetMiddle(item.rcItem), Options->snap_aperture_size);
    }
    void ChooseColor(DgDialog& dialog) { KwChooseColor(dialog.window, Options->snap_mark_color); }
};

template <auto option>
auto Option() {
    // The argument is ignored, because the value lies in the global options and not in the
    // dialog's own values. The result type must be a reference: with plain auto this would return
    // a copy, and a change would never reach the options.
    const auto get = [](auto&) -> auto& { return (*Options).*option; };
    return DgValue{get, Stored};
}

// Opens on top of the drafting dialog, which becomes its owner. It changes nothing in `aids` and
// only borrows the view from there.
void AskOptions(A& aids, DgDialog& dialog) {
    using S = SnapOptions;
    using O = KwOptions;
    constexpr SIZE sample{64, 64};
    // Both sliders share these bounds, so the marker and the aperture can each be set from 1 to
    // 15.
    constexpr QmStored sizes = Between(1, 15);
    static const DgTable<S> table({.number = 1995, .title = u"DG_OSNAP_OPTS", .help = 5, .place = DgFrame::OnOwner},
                                  {{Group, 101, u"DG_OSNAP_SET"},
                                   {Check, 102, u"DG_OSNAP_MARK", Option<&O::snap_mark>()},
                                   {Check, 103, u"DG_OSNAP_APER", Option<&O::snap_aperture_box>()},
                                   {Check, 104, u"DG_OSNAP_MAGNET", Option<&O::snap_magnet>()},
                                   {Check, 105, u"DG_OSNAP_MBMENU", Option<&O::snap_menu>()},
                                   {Label, 110, u"DG_OSNAP_MARKCOL"},
                                   {Picture, 111, SIZE{40, 21}, Beside, &S::PaintColor},
                                   {Button, 112, u"<", Beside, &S::ChooseColor},
                                   {End},
                                   {Group, 121, u"DG_OSNAP_MARKSIZE"},
                                   {Picture, 122, sample, &S::PaintMark},
                                   {Slider, 123, Option<&O::snap_mark_size>(), sizes, Beside},
                                   {End},
                                   {Group, 131, u"DG_OSNAP_APERSIZE"},
                                   {Picture, 132, sample, &S::PaintAperture},
                                   {Slider, 133, Option<&O::snap_aperture_size>(), sizes, Beside},
                                   {End}});
    S values{aids.view};
    // The answer isn't needed: by the time the dialog ends, its changes are in the options
    // already, and there is nothing to take back.
    DgRun(table, values, dialog.window, dialog.drawing);
}

}  // namespace

// The table is static, so the reference stays valid after the call, and the page is built only
// once.
const DgTable<A>& DgGetSnapPage() {
    constexpr SIZE mark{24, 24};
    // Kept apart from the modes, so switching snapping off and on again brings back the same
    // choice of points.
    static const DgValue on{[](const A& aids) { return aids.osnap.on; },
                            [](A& aids, bool value) { aids.osnap.on = value; }};
    // Each mode needs a picture and a check box with the same template argument, or the mark shown
    // would belong to another mode than the one switched. The id of a picture is that of its check
    // box plus 20, as 136 and 116 for the intersection. The ids jump because the entries follow
    // the rows on the page, with two modes in each.
    static const DgTable<A> table({.number = 1993, .title = u"DG_DA_OSNAP", .help = 4},
                                  {{Check, 101, u"DG_OSNAP_ON", on},
                                   {Group, 151, u"DG_OSNAP_MODES"},
                                   {Picture, 131, mark, PaintMark<SnapEnd>},
                                   {Check, 111, u"DG_OSNAP_END", Beside, Mode<SnapEnd>()},
                                   {Picture, 136, mark, Beside, PaintMark<SnapIntersection>},
                                   {Check, 116, u"DG_OSNAP_INTER", Beside, Mode<SnapIntersection>()},
                                   {Picture, 132, mark, PaintMark<SnapMid>},
                                   {Check, 112, u"DG_OSNAP_MID", Beside, Mode<SnapMid>()},
                                   {Picture, 137, mark, Beside, PaintMark<SnapInsert>},
                                   {Check, 117, u"DG_OSNAP_INS", Beside, Mode<SnapInsert>()},
                                   {Picture, 133, mark, PaintMark<SnapCenter>},
                                   {Check, 113, u"DG_OSNAP_CENTER", Beside, Mode<SnapCenter>()},
                                   {Picture, 138, mark, Beside, PaintMark<SnapPerpendicular>},
                                   {Check, 118, u"DG_OSNAP_PERP", Beside, Mode<SnapPerpendicular>()},
                                   {Picture, 134, mark, PaintMark<SnapNode>},
                                   {Check, 114, u"DG_OSNAP_NODE", Beside, Mode<SnapNode>()},
                                   {Picture, 139, mark, Beside, PaintMark<SnapTangent>},
                                   {Check, 119, u"DG_OSNAP_TANG", Beside, Mode<SnapTangent>()},
                                   {Picture, 135, mark, PaintMark<SnapQuadrant>},
                                   {Check, 115, u"DG_OSNAP_QUAD", Beside, Mode<SnapQuadrant>()},
                                   {Picture, 140, mark, Beside, PaintMark<SnapNear>},
                                   {Check, 120, u"DG_OSNAP_NEAR", Beside, Mode<SnapNear>()},
                                   {End},
                                   {Button, 103, u"DG_OSNAP_SELALL", ChooseModes<AllModes>},
                                   {Button, 102, u"DG_OSNAP_CLEAR", Beside, ChooseModes<0>},
                                   {Button, 104, u"DG_OSNAP_OPTIONS", Beside, AskOptions}});
    return table;
}
