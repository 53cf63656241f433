// limits.cpp: the part of a drawing that can be seen at all.
#include "commands/dialogs.h"
#include "dialogs/dialog.h"

// The controls are tied to the members of limits itself, so the caller's object is what the dialog
// works on. The answer tells the caller whether to take the values, to zoom to them as well, or to
// do nothing.
QmLimitsAnswer DgLimits(HWND owner, QmLimits& limits, QmDrawing* drawing) {
    using enum ControlKind;
    using L = QmLimits;
    // One name for the button in the table and for the comparison below, which have to agree.
    constexpr int zoom = 102;
    static const DgTable<L> table({.number = 1998, .title = u"DG_LIMITS", .help = 1, .place = DgFrame::OnScreen},
                                  {{Check, 101, u"DG_LIM_ON", &L::on},
                                   {Box},
                                   {Label, 103, u"Xmin :"},
                                   {Edit, 104, AsReal, DgPart(&L::low, &CGePoint::x)},
                                   {Label, 105, u"Ymin :"},
                                   {Edit, 106, AsReal, DgPart(&L::low, &CGePoint::y)},
                                   {End},
                                   {Box, 0, Beside},
                                   {Label, 109, u"Xmax :"},
                                   {Edit, 110, AsReal, DgPart(&L::high, &CGePoint::x)},
                                   {Label, 111, u"Ymax :"},
                                   {Edit, 112, AsReal, DgPart(&L::high, &CGePoint::y)},
                                   {End},
                                   {Button, zoom, u"DG_LIM_ZOOM"},
                                   {DefaultButton, IDOK, u"DG_OK"}});
    const int button = DgRun(table, limits, owner, drawing);
    // Zero is Cancel. The zoom button is tested first, because any other button that is not zero
    // counts as OK.
    return button == zoom ? LimitsToZoom : button ? LimitsTaken : LimitsCancelled;
}
