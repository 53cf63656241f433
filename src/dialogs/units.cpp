// units.cpp: how a drawing shows lengths and angles, with samples.
#include "commands/dialogs.h"
#include "database/drawing.h"
#include "dialogs/dialog.h"
#include "dialogs/precision.h"
#include "dialogs/strokes.h"
#include "foundation/options.h"
#include "geometry/point.h"

namespace {

// The loops below include it, so lengths have nine precisions, 0 to 8.
constexpr int MostDecimals = 8;

// A copy of the units in the header of the drawing. The controls change this copy, and the samples
// and the picture are made from it, so the drawing itself stays as it is until DgDrwUnits writes
// the copy back.
struct Units : KwUnits {
    Units(const KwUnits& units) : KwUnits(units) {}

    /// Those of insertion.
    std::vector<DgChoice> ListUnits() const { return DgListChoices(AsUnit, {}); }
    std::vector<DgChoice> ListPrecisions() const {
        std::vector<DgChoice> entries;
        // The number is what gets stored, the sample is what the user sees. The samples are
        // decimals whatever the chosen format is.
        for (int i = 0; i <= MostDecimals; ++i) entries.push_back({i, DgSampleLength(LengthDecimal, i)});
        return entries;
    }
    /// Minutes and seconds take two steps each.
    std::vector<DgChoice> ListAnglePrecisions() const {
        std::vector<DgChoice> entries;
        // Counts the entries, not the precisions. For degrees, minutes and seconds the precisions
        // 0, 2, 4, 5, 6, 7, 8 get the samples of steps 0 to 6; for the other formats both numbers
        // are the same.
        int32_t step = 0;
        for (int32_t i = 0; i <= MostDecimals; ++i)
            if (aunits != DegreesMinutesSeconds || (i != 1 && i != 3))
                entries.push_back({i, DgSampleAngle(aunits, step++, Options->dms_separators)});
        return entries;
    }
    int32_t GetAnglePrecision() const {
        // A stored 1 or 3 has no entry of its own in that format, so the next one is shown: 3
        // appears as 4. The stored value stays until the user chooses another.
        const bool is_between = aunits == DegreesMinutesSeconds && (auprec == 1 || auprec == 3);
        return auprec + is_between;
    }
    void SetAnglePrecision(int32_t precision) { auprec = precision; }

    /// In degrees, as the user counts them.
    double GetBase() const { return GeNormalizeAngle(angdir ? -angbase : angbase) * 180 / Pi; }
    // The reverse of GetBase. `angbase` itself counts in radians against the clock: with clockwise
    // angles a typed 90 becomes -Pi / 2 before it is normalized.
    void SetBase(double degrees) { angbase = GeNormalizeAngle((angdir ? -degrees : degrees) * Pi / 180); }

    std::u16string DescribeLengths() const {
        return FormatText(u"%s, %s, %s", KwFormatFloat(1.57, luprec), KwFormatFloat(2.00390625, luprec),
                          KwFormatFloat(Pi, luprec));
    }
    std::u16string DescribeAngles() const {
        // Formatted with this copy, so the samples follow the choices made in the dialog and not
        // the drawing.
        return FormatText(u"5<%s   3<%s", KwFormatAngle(Pi / 4, this), KwFormatAngle(1, this));
    }

    /// The direction that counts as 0, and where angles go from there.
    void Paint(const DRAWITEMSTRUCT& item) const {
        const RECT& all = item.rcItem;
        // All sizes are parts of half the height: in a box 120 high, `half` is 60, `ray` is 42 and
        // `turn` is 33.
        const double half = GetHeight(all) / 2.0, ray = 0.7 * half, turn = 0.55 * half;
        const CGePoint middle(all.left + GetWidth(all) / 2.0, all.top + half);
        const auto at = [&](double angle, double distance) {
            // The sine is subtracted because y grows downwards on the screen, while angles here go
            // against the clock.
            return CGePoint(middle.x + std::cos(angle) * distance, middle.y - std::sin(angle) * distance);
        };
        Look::DrawBox(item.hDC, all, Look::Field, Look::SoftLine);
        // Each axis is one line through the middle; its other end lies half a turn further.
        for (const double axis : {0.0, Pi / 2})
            DgDrawStroke(item.hDC, {at(axis, 0.9 * half), at(axis + Pi, 0.9 * half)}, 1, Look::SoftLine);
        // This line stays at 45 degrees, whatever the base is.
        DgDrawStroke(item.hDC, {middle, at(Pi / 4, ray)}, 1.5, Look::Thumb);
        std::vector<CGePoint> arc;
        constexpr int parts = 36;
        // Half a circle from the base angle, 5 degrees for each part, so 37 points. With `angdir`
        // set it runs clockwise, and the arrow head on its last point shows the way.
        for (int i = 0; i <= parts; ++i) arc.push_back(at(angbase + (angdir ? -Pi : Pi) * i / parts, turn));
        DgDrawArrow(item.hDC, arc, 1.5, Look::Error);
        // Drawn last, so that it lies on top of the other lines where they meet in the middle.
        DgDrawArrow(item.hDC, {middle, at(angbase, ray)}, 2, Look::Accent);
    }
};

}  // namespace

bool DgDrwUnits(HWND owner, QmDrawing& drawing) {
    using enum ControlKind;
    using U = Units;
    static const DgTable<U> table(
        {.number = 2013, .title = u"DG_DRWUNITS", .help = 36, .place = DgFrame::OnScreen},
        {{Box},
         {Group, 101, u"DG_UNIT_LINEAR"},
         {Label, 102, u"DG_UNIT_UNIT"},
         {Choice, 103, &U::lunits,
          DgChoices{1, {u"LUNIT_SCIEN", u"LUNIT_DECIM", u"LUNIT_ENGIN", u"LUNIT_ARCHI", u"LUNIT_FRACT"}}},
         {Label, 104, u"DG_UNIT_PREC"},
         {Choice, 105, &U::luprec, DgListOf{&U::ListPrecisions}},
         {Label, 106, u"DG_UNIT_INS"},
         {Choice, 107, &U::insunits, DgListOf{&U::ListUnits}},
         {End},
         {Group, 120, u"DG_UNIT_SAMPLE"},
         {Label, 121, &U::DescribeLengths, Wide},
         {Label, 122, &U::DescribeAngles, Wide},
         {End},
         {End},
         {Group, 110, u"DG_UNIT_ANGULAR", Beside},
         {Label, 111, u"DG_UNIT_UNIT"},
         {Choice, 112, &U::aunits,
          DgChoices{0, {std::begin(KwUnits::AngleUnitKeys), std::end(KwUnits::AngleUnitKeys)}}},
         {Label, 113, u"DG_UNIT_PREC"},
         {Choice, 114, DgValue{&U::GetAnglePrecision, &U::SetAnglePrecision}, DgListOf{&U::ListAnglePrecisions}},
         {Label, 115, u"DG_UNIT_ADIR"},
         {Choice, 116, &U::angdir, DgChoices{0, {u"ANGLE_DIRCCW", u"ANGLE_DIRCW"}}},
         {Label, 117, u"DG_UNIT_ABASE"},
         {Edit, 118, AsReal, DgValue{&U::GetBase, &U::SetBase}},
         {Picture, 119, SIZE{120, 120}, &U::Paint},
         {End}});
    // Takes only the part of the header that is KwUnits.
    Units units(drawing.header);
    // A drawing that is read only can be looked at in the dialog, but what was chosen is dropped,
    // and the caller hears the same as after Cancel.
    if (!DgRun(table, units, owner, &drawing) || drawing.read_only) return false;
    // The drawing is shown differently, but nothing in it has changed.
    static_cast<KwUnits&>(drawing.header) = units;
    return true;
}
