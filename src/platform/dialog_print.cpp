// dialog_print.cpp: the printer, as a choice of the user or without asking.
#include "platform/dialog.h"

#include <cstring>

static DWORD last_error;

/// Driver, device and port, one behind the other.
static HGLOBAL MakeDeviceNames() {
    static constexpr char16_t Texts[] = u"\0PDF\0";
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
    if (!(dialog->Flags & PD_RETURNDEFAULT)) {
        const ModalFocus focus(dialog->hwndOwner);
        const int result = Ask(ASK_PRINTER, static_cast<int>(dialog->Flags), dialog->hwndOwner, u"", u"PDF").result;
        if (!result) return false;
        landscape = result == 2;
    }
    const HDC dc = CreatePrinterDC(landscape);
    if (!dc) {
        last_error = PDERR_NODEFAULTPRN;
        return false;
    }
    if (dialog->Flags & PD_RETURNDC)
        dialog->hDC = dc;
    else
        DeleteDC(dc);
    if (!dialog->hDevNames) dialog->hDevNames = MakeDeviceNames();
    return true;
}

DWORD CommDlgExtendedError() { return last_error; }
