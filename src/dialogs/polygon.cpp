// polygon.cpp: a regular polygon in numbers.
#include "commands/dialogs.h"
#include "dialogs/dialog.h"
#include "geometry/point.h"

// The fields edit the caller's polygon directly. No copy is made here and nothing is done after
// the dialog, so its answer is passed on as it is.
bool DgPolygon(HWND owner, QmPolygonChoice& polygon) {
    using enum ControlKind;
    using P = QmPolygonChoice;
    // Fewer than three corners make no polygon.
    constexpr int fewest = 3, most = 60;
    // Keeps the radius above zero. It has no upper limit, as the table pairs this with HUGE_VAL.
    constexpr double smallest = 0.0001;
    // The rotation is stored in radians and shown in degrees: a stored Pi / 2 appears as 90, and
    // typing 45 stores Pi / 4.
    static const DgValue degrees{[](const P& shown) { return shown.rotation * 180 / Pi; },
                                 [](P& edited, double value) { edited.rotation = value * Pi / 180; }};
    // Three separate bits of one field say what is to be shown on screen instead of typed. While a
    // bit is set, the number fields of its group are grey. These have to come before the table,
    // whose fields use their getters.
    static const auto shows_place = DgBit(&P::on_screen, PlaceOnScreen),
                      shows_size = DgBit(&P::on_screen, SizeOnScreen), shows_turn = DgBit(&P::on_screen, TurnOnScreen);
    // Built once, at the first call, so nothing in it may depend on the polygon or the owner of a
    // particular call.
    static const DgTable<P> table({.number = 2016, .title = u"DG_POLYGON"},
                                  {{Label, 131, u"DG_PGON_NVERS"},
                                   {Edit, 101, AsWhole, &P::vertices, Between(fewest, most)},
                                   {Box},
                                   {Radio, 102, u"DG_PGON_IN", &P::inscribed, DgIs{true}},
                                   {Radio, 103, u"DG_PGON_ABOUT", &P::inscribed, DgIs{false}},
                                   {End},
                                   {Group, 132, u"DG_PGON_CENTER"},
                                   {Check, 104, u"DG_PGON_ONSCR", shows_place},
                                   {Label, 0, u"X :"},
                                   {Edit, 105, AsReal, DgPart(&P::center, &CGePoint::x), GreyIf(shows_place.get)},
                                   {Label, 0, u"Y :"},
                                   {Edit, 106, AsReal, DgPart(&P::center, &CGePoint::y), GreyIf(shows_place.get)},
                                   {End},
                                   {Group, 133, u"DG_PGON_RADIUSGR"},
                                   {Check, 108, u"DG_PGON_ONSCR", shows_size},
                                   {Label, 134, u"DG_PGON_RADIUS"},
                                   {Edit, 109, AsReal, &P::radius, Between(smallest, HUGE_VAL), GreyIf(shows_size.get)},
                                   {End},
                                   {Group, 135, u"DG_PGON_ROTATION"},
                                   {Check, 110, u"DG_PGON_ONSCR", shows_turn},
                                   {Label, 136, u"DG_PGON_ANGLE"},
                                   {Edit, 111, AsReal, degrees, GreyIf(shows_turn.get)},
                                   {End}});
    return DgRun(table, polygon, owner);
}
