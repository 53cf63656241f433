// insert_image.cpp: where a picture is placed, and how large.
#include "commands/dialogs.h"
#include "database/image.h"
#include "database/page.h"
#include "dialogs/dialog.h"
#include "platform/controls/dialog_keys.h"

namespace {

// Both ends are excluded, so 0 and 100000 fail while 0.5 and 99999 pass. NaN fails too, as it
// compares false.
bool IsResolution(double value) { return 0 < value && value < 100000; }

/// What can't be one is shown as a star in the field for the other unit.
std::u16string PrintResolution(const QmPropExchange& value, const QmPropOwner&) {
    return IsResolution(value.real) ? KwFormatFloat(value.real, 6) : u"*";
}

}  // namespace

bool DgInsImage(HWND owner, const QmDbImage& image, QmImageChoice& choice) {
    using enum ControlKind;
    // Adds the two texts that the read-only fields show, as fields are bound to members of the
    // edited object.
    struct C : QmImageChoice {
        std::u16string name, path;
    };
    static const QmPropFormat resolution{PropEdit, PrintResolution, DgParseAny};
    static const auto shows_place = DgBit(&C::on_screen, PlaceOnScreen),
                      shows_size = DgBit(&C::on_screen, SizeOnScreen);
    // Not a value of its own: it is worked out from the resolution when read and turned back into
    // it when written. Both fields thus edit one number, and what is typed in one changes what the
    // other shows.
    static const DgValue by_millimetres{[](const C& c) { return c.resolution / Inch; },
                                        [](C& c, double pixels) { c.resolution = pixels * Inch; }};
    // Run by the OK button. It returns true only if the choice can be used as it stands.
    const auto accept = [](C& c, DgDialog& dialog) {
        // Who leaves the size to the screen needs none.
        if (c.on_screen & SizeOnScreen || IsResolution(c.resolution)) return true;
        // The user is taken to the field that holds the stored number, the one that was just found
        // out of range.
        FocusControl(GetDlgItem(dialog.window, 111));
        return false;
    };
    static const DgTable<C> table({.number = 1943, .title = u"DG_INSIMAGE", .help = 21},
                                  {{Label, 101, u"DG_IIM_NAME"},
                                   {Edit, 102, &C::name, DgStyle{ES_READONLY}, SIZE{36, 1}, Wide},
                                   {Label, 103, u"DG_IIM_PATH"},
                                   {Edit, 104, &C::path, DgStyle{ES_READONLY}, Wide},
                                   {Group, 105, u"DG_IIM_POINT"},
                                   {Check, 106, u"DG_IIM_ONSCR", shows_place, First},
                                   {Label, 0, u"X :"},
                                   {Edit, 107, DgDecimals<6>, DgPart(&C::at, &CGePoint::x), GreyIf(shows_place.get)},
                                   {Label, 0, u"Y :"},
                                   {Edit, 108, DgDecimals<6>, DgPart(&C::at, &CGePoint::y), GreyIf(shows_place.get)},
                                   {End},
                                   {Group, 109, u"DG_IIM_SCALE", Beside},
                                   {Check, 110, u"DG_IIM_ONSCR", shows_size},
                                   {Edit, 111, resolution, &C::resolution, GreyIf(shows_size.get)},
                                   {Label, 113, u"DG_IIM_UNIT1", Beside},
                                   {Edit, 112, resolution, by_millimetres, GreyIf(shows_size.get), Below},
                                   {Label, 114, u"DG_IIM_UNIT2", Beside},
                                   {End},
                                   {DefaultButton, IDOK, u"DG_OK", accept}});
    // Edited as a copy, so that leaving the dialog by another way than OK keeps the caller's
    // choice as it was.
    C edited{choice, image.GetName(), image.GetFileName()};
    if (!DgRun(table, edited, owner, image.drawing)) return false;
    // Copies the QmImageChoice part alone; the name and the path stay behind in the copy.
    choice = edited;
    return true;
}
