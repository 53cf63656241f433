// coordinates.cpp: a point in numbers: across and up, or angle and distance; from the origin, or from the base point.
#include "commands/dialogs.h"
#include "dialogs/dialog.h"
#include "foundation/remembered.h"
#include "geometry/point.h"

namespace {

// The order counts: IsPolar takes everything from PolarAbsolute on, and the names in the list of
// choices stand in the same order.
enum System : int32_t { CartesianAbsolute, CartesianRelative, PolarAbsolute, PolarRelative };

// The point is what is being edited, and it is absolute in each system. The four numbers are only
// ways to show it, measured from the origin of the chosen system.
struct Coordinates {
    /// The one chosen last.
    static constinit KwRemembered<int32_t> system;

    CGePoint point, base;
    double x = 0, y = 0, angle = 0, distance = 0;

    bool IsPolar() const { return *system >= PolarAbsolute; }
    bool IsCartesian() const { return !IsPolar(); }
    bool IsAbsolute() const { return *system == CartesianAbsolute || *system == PolarAbsolute; }
    CGePoint GetOrigin() const { return IsAbsolute() ? CGePoint() : base; }

    void Choose(int32_t chosen) {
        *system = chosen;
        // The point stays and only its numbers change. For the point 5, 7 and the base 2, 3,
        // absolute gives 5, 7, relative gives 3, 4, and polar from the base gives the distance 5.
        Measure();
    }
    void Measure() {
        const CGePoint origin = GetOrigin();
        x = point.x - origin.x;
        y = point.y - origin.y;
        MeasurePolar();
    }
    void MeasurePolar() {
        distance = GeLength(x, y);
        // A length of 0 has no direction, so the angle is set to 0 instead of being measured.
        angle = distance > 0 ? GeAngleOfLine({}, {x, y}) : 0;
    }

    template <double Coordinates::*field>
    void SetCartesian(double value) {
        // The new number goes in first; the point is then made from both x and y, and the polar
        // numbers follow.
        this->*field = value;
        const CGePoint origin = GetOrigin();
        point = {origin.x + x, origin.y + y};
        MeasurePolar();
    }
    /// The field not typed into stays: an angle counts also before there is a distance.
    template <double Coordinates::*field>
    void SetPolar(double value) {
        // MeasurePolar must not be called here: at distance 0 it would set the angle just typed
        // back to 0, and a distance typed next would go the wrong way.
        this->*field = value;
        const CGePoint origin = GetOrigin();
        point = GePolarPoint(origin, angle, distance);
        x = point.x - origin.x;
        y = point.y - origin.y;
    }

    std::u16string DescribeBase() const {
        return FormatText(u"%s : %s, %s", KwTranslate(u"DG_COORD_BASEPT"), KwFormatFloat(base.x, 5),
                          KwFormatFloat(base.y, 5));
    }
};
constinit KwRemembered<int32_t> Coordinates::system;

/// Relative coordinates count from the base.
bool AskCoordinates(QmWindow& window, CGePoint& point, const CGePoint& base) {
    using enum ControlKind;
    using C = Coordinates;
    // Points have no height here.
    static const auto never = GreyIf([](const C&) { return true; });
    // Made once and used by each call. It names members of Coordinates, not one object, so nothing
    // of an earlier call stays in it.
    static const DgTable<C> table(
        {.number = 1972, .title = u"DG_INPCOORD", .help = 7, .place = DgFrame::OnScreen},
        {{Label, 101, u"DG_COORD_SYSTEM"},
         {Choice, 102, DgValue{[](const C&) { return *C::system; }, &C::Choose},
          DgChoices{0, {u"DG_COORD_CARTABS", u"DG_COORD_CARTREL", u"DG_COORD_POLABS", u"DG_COORD_POLREL"}}},
         {Group, 103, u"DG_COORD_CART", GreyIf(&C::IsPolar)},
         {Label, 0, u"X :"},
         {Edit, 104, AsReal, DgValue{&C::x, &C::SetCartesian<&C::x>}, GreyIf(&C::IsPolar)},
         {Label, 0, u"Y :"},
         {Edit, 105, AsReal, DgValue{&C::y, &C::SetCartesian<&C::y>}, GreyIf(&C::IsPolar)},
         {Label, 0, u"Z :"},
         {Edit, 106, never},
         {End},
         {Group, 107, u"DG_COORD_POLAR", Beside, GreyIf(&C::IsCartesian)},
         {Label, 108, u"DG_COORD_ANGLE"},
         {Edit, 109, AsTurn, DgValue{&C::angle, &C::SetPolar<&C::angle>}, GreyIf(&C::IsCartesian)},
         {Label, 110, u"DG_COORD_DIST"},
         {Edit, 111, AsReal, DgValue{&C::distance, &C::SetPolar<&C::distance>}, GreyIf(&C::IsCartesian)},
         {End},
         {Label, 112, &C::DescribeBase, GreyIf(&C::IsAbsolute)}});
    Coordinates coordinates{point, base};
    // The four numbers start as 0, so they have to be measured before the dialog shows them.
    coordinates.Measure();
    // When the user cancels, the caller's point is left as it was.
    if (!DgRun(table, coordinates, window.hwnd, window.GetDrawing())) return false;
    point = coordinates.point;
    return true;
}

}  // namespace

bool DgInputCoord(QmWindow& window, CGePoint& point) {
    // Without a base point the origin takes its place, and relative numbers are the same as
    // absolute ones.
    return AskCoordinates(window, point, window.base.is_set ? window.base.point : CGePoint());
}

bool DgInputDisplacement(QmWindow& window, CGePoint& by) {
    by = {};
    // Starts from zero with the origin as base. A displacement of zero that is accepted still
    // answers false, as nothing would move.
    return AskCoordinates(window, by, {}) && by != CGePoint();
}
