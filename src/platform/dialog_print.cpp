// dialog_print.cpp: the printer, as a choice of the user or without asking.
#include "platform/dialog.h"
#include "platform/dialog_box.h"
#include "platform/presenter.h"

#include <cstring>

// Each PrintDlgW clears it first, so after a false return 0 means cancelled.
static DWORD last_error;

/// 1 for upright paper, 2 for paper that lies on its side, 0 when the user wants none.
static int ChoosePaper(HWND owner) {
    using enum ControlKind;
    // The ids of the radio buttons are also what the dialog ends with.
    constexpr int upright = 101, lying = 102;
    const DialogTemplate made{.title = GetOwnText(u"DG_PRN_DEVICE", u"Printer"),
                              .items = {{Label, 0, GetOwnText(u"DG_PRN_PDF", u"Prints into a PDF file, on A4 paper.")},
                                        {Group, 0, GetOwnText(u"DG_PG_ORIENT", u"Orientation")},
                                        {Radio, upright, GetOwnText(u"DG_PRN_BOOK", u"Book")},
                                        {Radio, lying, GetOwnText(u"DG_PRN_ALBUM", u"Album")},
                                        {End},
                                        {DefaultButton, IDOK, GetOwnText(u"DG_OK", u"OK")},
                                        {Button, IDCANCEL, GetOwnText(u"DG_CANCEL", u"Cancel")}}};
    // Captures nothing, as it has to turn into a plain function pointer.
    const auto procedure = [](HWND dialog, UINT message, WPARAM wparam, LPARAM) -> intptr_t {
        // One of the two is marked from the start, so OK has a choice to report.
        if (message == WM_INITDIALOG) CheckDlgButton(dialog, upright, true);
        if (message == WM_COMMAND && wparam == IDOK)
            EndDialog(dialog, IsDlgButtonChecked(dialog, lying) ? lying : upright);
        if (message == WM_COMMAND && wparam == IDCANCEL) EndDialog(dialog, IDCANCEL);
        return message == WM_INITDIALOG || message == WM_COMMAND;
    };
    // Takes no prepared answers, since PrintDlgW has already asked for one under ASK_PRINTER.
    const intptr_t chosen = RunDialog(made, owner, procedure, 0, false);
    return chosen == upright ? 1 : chosen == lying ? 2 : 0;
}

/// Driver, device and port, one behind the other.
static HGLOBAL MakeDeviceNames() {
    // The characters are 0, P, D, F, 0 and the closing 0: an empty driver at 0, the device at 1,
    // an empty port at 5.
    static constexpr char16_t Texts[] = u"\0PDF\0";
    // Offsets count characters from the start of the block. The four words before the texts take 8
    // bytes, so this is 4, and the device begins at 5.
    constexpr WORD begin = sizeof(DEVNAMES) / sizeof(char16_t);
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, sizeof(DEVNAMES) + sizeof Texts);
    if (void* const memory = GlobalLock(block)) {
        const DEVNAMES names{begin, begin + 1, begin + 5, 1};
        std::memcpy(memory, &names, sizeof names);
        std::memcpy(static_cast<char*>(memory) + sizeof names, Texts, sizeof Texts);
        GlobalUnlock(block);
    }
    return block;
}

BOOL PrintDlgW(PRINTDLGW* dialog) {
    last_error = 0;
    if (!dialog) return false;
    bool landscape = false;
    // PD_RETURNDEFAULT skips the question and leaves the paper upright.
    if (!(dialog->Flags & PD_RETURNDEFAULT)) {
        const Answer answer = Ask(ASK_PRINTER, static_cast<int>(dialog->Flags), dialog->hwndOwner, u"", u"PDF");
        // A prepared answer goes before the window. With neither that nor a screen, the result of
        // the empty answer decides.
        const bool shown = !answer.prepared && GetPresenter().HasScreen();
        const int result = shown ? ChoosePaper(dialog->hwndOwner) : answer.result;
        if (!result) return false;
        landscape = result == 2;
    }
    // Made even when the caller wants no context, since this tells whether printing works at all.
    const HDC dc = CreatePrinterDC(landscape);
    if (!dc) {
        last_error = PDERR_NODEFAULTPRN;
        return false;
    }
    // With PD_RETURNDC the context passes to the caller; otherwise it is deleted at once.
    if (dialog->Flags & PD_RETURNDC)
        dialog->hDC = dc;
    else
        DeleteDC(dc);
    // A block that the caller brought along stays as it is.
    if (!dialog->hDevNames) dialog->hDevNames = MakeDeviceNames();
    return true;
}

DWORD CommDlgExtendedError() { return last_error; }
