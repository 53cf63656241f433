/*
 * Lets the user edit the grid and polar tracking of a view on a copy of its aids, which goes back
 * to the caller only when the sheet is accepted. The pages are tables built once and used again by
 * later calls, so their getters and setters get the edited copy as an argument. Grid values are
 * written straight into the copy, while much of polar tracking, with its list of added angles,
 * goes through the methods of QmPolarSettings.
 */
#include "dialogs/drafting.h"

#include "commands/dialogs.h"
#include "foundation/remembered.h"

namespace {

/* The grid. */

using A = DgAids;
using enum ControlKind;

/// Part of a point.
template <CGePoint CDorvaAids::*point, double CGePoint::*part>
auto Part() {
    return DgValue{[](const A& aids) { return aids.*point.*part; },
                   [](A& aids, double value) { aids.*point.*part = value; }};
}
template <double CGePoint::*part>
auto Step() {
    // Smaller ones are no grid.
    constexpr double least = 0.0001;
    // Reading shows the step as it is. Writing 0, 0.00005 or -5 gives 1, while 0.0001 is just
    // kept.
    return DgValue{[](const A& aids) { return aids.grid_step.*part; },
                   [](A& aids, double value) { aids.grid_step.*part = value < least ? 1 : value; }};
}

/* Polar tracking. */

std::vector<DgChoice> ListIncrements(const A&) {
    // The value is the number of the increment, not its angle: choosing 22.5 passes 3 to
    // SetIncrementType.
    return {{0, u"90"}, {1, u"45"}, {2, u"30"}, {3, u"22.5"}, {4, u"18"}, {5, u"15"}, {6, u"10"}, {7, u"5"}};
}

const QmDrawingHeader& GetUnits(const A& aids) { return aids.view->drawing->header; }

// The place in the list is the index into the added angles, so DeleteAngle can use aids.angle as
// it stands.
std::vector<DgChoice> ListAngles(const A& aids) {
    std::vector<DgChoice> angles;
    for (int32_t i = 0; i < aids.polar.GetAngleCount(); ++i)
        angles.push_back({i, KwFormatAngle(aids.polar.GetAngle(i), &GetUnits(aids), true)});
    return angles;
}

void AddAngle(A& aids, DgDialog& dialog) {
    constexpr size_t most = 29;
    constexpr double tolerance = 1e-9;
    static constinit KwRemembered<std::u16string> answer;
    if (!DgInputValue(dialog.window, {0, 0}, KwTranslate(u"DG_PSNAP_NEWANG"), KwTranslate(u"DG_PSNAP_ENTER"), *answer,
                      most))
        return;
    // As it was typed, wherever the drawing counts from.
    KwUnits plain = GetUnits(aids);
    plain.angbase = 0;
    plain.angdir = false;
    const std::u16string text = WithDecimalPoint(*answer);
    // The text is parsed twice: here without the base and direction of the drawing, to check the
    // range of what was typed, and below with its units, for the angle that is added. The
    // tolerance lets a full turn pass if its conversion ends slightly above TwoPi.
    const double typed = KwParseAngle(text, &plain);
    if (!(KwIsAngle(text, &plain) && 0 <= typed && typed <= TwoPi + tolerance))
        return void(dialog.Ask(KwTranslate(u"DG_PSNAP_ARANGE")));
    int32_t code = 0;
    // The first entry is chosen again even if the angle is then refused as a duplicate or for lack
    // of room; a text out of range leaves the choice alone.
    aids.angle = 0;
    if (aids.polar.AddAngle(GeNormalizeAngle(KwParseAngle(text, &GetUnits(aids))), &code)) return;
    dialog.Ask(KwTranslate(code == 1 ? u"DG_PSNAP_AEXIST" : u"DG_PSNAP_AFULL"));
}

void DeleteAngle(A& aids, DgDialog&) {
    // The old index could lie past the end of the shorter list, so the first entry is chosen. If
    // nothing was deleted, the choice stays.
    if (aids.polar.DeleteAngle(aids.angle)) aids.angle = 0;
}

bool HasNoMoreAngles(const A& aids) { return !aids.polar.more_angles_on; }
bool HasNoDistance(const A& aids) { return !aids.polar.distance_on; }

/// A switch or number of polar tracking, with what sets it.
template <class Value>
auto Polar(Value QmPolarSettings::*member, void (QmPolarSettings::*set)(Value)) {
    // Reads the member but writes through its setter, so that what QmPolarSettings does on a
    // change is not bypassed.
    return DgValue{[=](const A& aids) { return aids.polar.*member; },
                   [=](A& aids, Value value) { (aids.polar.*set)(value); }};
}

}  // namespace

const DgTable<A>& DgGetGridPage() {
    constexpr QmStored bold = Between(2, 100);
    static const DgTable<A> table({.number = 1992, .title = u"DG_DA_GRID", .help = 2},
                                  {{Check, 102, u"DG_GRID_SHOW", &A::grid_on},
                                   {Check, 101, u"DG_GRID_SNAP", &A::grid_snap_on},
                                   {Group, 110, u"DG_GRID_ORIGIN"},
                                   {Label, 111, u"X :"},
                                   {Edit, 112, AsReal, Part<&A::grid_origin, &CGePoint::x>()},
                                   {Label, 113, u"Y :"},
                                   {Edit, 114, AsReal, Part<&A::grid_origin, &CGePoint::y>()},
                                   {End},
                                   {Group, 120, u"DG_GRID_STEP"},
                                   {Label, 121, u"X :"},
                                   {Edit, 122, AsReal, Step<&CGePoint::x>()},
                                   {Label, 123, u"Y :"},
                                   {Edit, 124, AsReal, Step<&CGePoint::y>()},
                                   {End},
                                   {Group, 130, u"DG_GRID_STEPBOLD"},
                                   {Label, 131, u"X :"},
                                   {Edit, 132, AsWhole, &A::bold_step_x, bold},
                                   {Label, 133, u"Y :"},
                                   {Edit, 134, AsWhole, &A::bold_step_y, bold},
                                   {End}});
    return table;
}

const DgTable<A>& DgGetPolarPage() {
    using P = QmPolarSettings;
    static const DgValue on{[](const A& aids) { return aids.polar.on; },
                            [](A& aids, bool value) { aids.polar.on = value; }};
    // Both radio buttons share this pair, and DgIs tells which value each stands for. SetAbsolute
    // counts the other way round, so choosing the relative one passes false.
    static const DgValue relative{[](const A& aids) { return aids.polar.relative; },
                                  [](A& aids, bool value) { aids.polar.SetAbsolute(!value); }};
    static const auto distance_on = Polar(&P::distance_on, &P::SetSnapDistanceOn);
    static const DgTable<A> table(
        {.number = 1994, .title = u"DG_DA_POLAR", .help = 3},
        {{Check, 101, u"DG_PSNAP_ON", on},
         {Group, 102, u"DG_PSNAP_SETS"},
         {Label, 103, u"DG_PSNAP_ANGLE"},
         {Choice, 104, Polar(&P::increment, &P::SetIncrementType), DgListOf{ListIncrements}},
         {Check, 105, u"DG_PSNAP_ADDANG", Polar(&P::more_angles_on, &P::SetAddAnglesOn)},
         {List, 106, &A::angle, DgListOf{ListAngles}, GreyIf(HasNoMoreAngles)},
         {Box, 0, Beside},
         {Button, 107, u"DG_PSNAP_NEW", AddAngle, GreyIf(HasNoMoreAngles)},
         {Button, 108, u"DG_PSNAP_DELETE", DeleteAngle, GreyIf(HasNoMoreAngles)},
         {End},
         {End},
         {Group, 111, u"DG_PSNAP_MEASURE"},
         {Radio, 112, u"DG_PSNAP_ABS", relative, DgIs{false}},
         {Radio, 113, u"DG_PSNAP_REL", relative, DgIs{true}},
         {End},
         {Group, 114, u"DG_PSNAP_DIST"},
         {Check, 116, u"DG_PSNAP_DISTON", distance_on},
         {Edit, 115, AsReal, DgPart(&A::polar, &P::distance), Between(0, HUGE_VAL), GreyIf(HasNoDistance)},
         {End}});
    return table;
}

bool DgDraftSettings(HWND owner, const QmDbView& view, CDorvaAids& aids, std::optional<int32_t> page) {
    static constinit KwRemembered<int32_t, GridPage> shown;
    // A page that is asked for wins over the remembered one, and is remembered in its place.
    if (page) *shown = *page;
    // A copy, so that Cancel leaves the caller's aids alone. The distance field writes
    // polar.distance directly, which is why SetSnapDistance is still called after the sheet is
    // accepted.
    A edited{aids, &view};
    if (!DgRunSheet<A>(u"DG_DAID", {&DgGetGridPage(), &DgGetPolarPage(), &DgGetSnapPage()}, edited, *shown, owner,
                       view.drawing))
        return false;
    // A distance of 0 is none.
    edited.polar.SetSnapDistance(edited.polar.distance);
    // Copies just the CDorvaAids part; the view and the chosen angle serve the dialog alone and
    // are dropped.
    aids = edited;
    return true;
}
