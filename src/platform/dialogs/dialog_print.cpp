// dialog_print.cpp: the printer, as a choice of the user or without asking.
#include "platform/dialogs/dialog_print.h"

#include "platform/dialogs/dialog_box.h"
#include "platform/graphics/printer_pdf.h"
#include "platform/screen/presenter.h"

#include <algorithm>
#include <cstring>

// Outlives the call so that CommDlgExtendedError can tell two kinds of false apart: PrintDlgW sets
// it to 0 first, so 0 after a refusal means cancelled or no structure, and another value means
// that no device context could be made.
static DWORD last_error;

/// What the user has chosen, or what is there without asking.
struct ChosenPaper {
    double width = 210, height = 297;
    bool lies = false;

    // An index past the end changes nothing, so the measures set before stay. Two callers lean on
    // this: FindPaper gives the size of the list for an unknown code, and an empty selection, -1,
    // becomes the largest size_t.
    void Take(const PrinterPapers& offered, size_t paper) {
        if (paper >= offered.papers.size()) return;
        width = offered.papers[paper].width;
        height = offered.papers[paper].height;
    }
};

static size_t FindPaper(const PrinterPapers& offered, int code) {
    const auto found =
        std::find_if(offered.papers.begin(), offered.papers.end(), [=](auto& known) { return known.code == code; });
    return static_cast<size_t>(found - offered.papers.begin());
}

/// While the dialog is open.
struct Question {
    const PrinterPapers& offered;
    ChosenPaper choice;
};

enum { PaperList = 100, Upright = 101, Lying = 102 };

// The address of the Question arrives once, with WM_INITDIALOG, and is kept in DWLP_USER for the
// later IDOK. The Question stands on the stack of ChoosePaper, which waits in RunDialog meanwhile.
static intptr_t HandlePaper(HWND dialog, UINT message, WPARAM wparam, LPARAM lparam) {
    if (message == WM_INITDIALOG) {
        SetWindowLongPtrW(dialog, DWLP_USER, lparam);
        const PrinterPapers& asked = reinterpret_cast<const Question*>(lparam)->offered;
        for (const PrinterPaper& paper : asked.papers)
            SendDlgItemMessageW(dialog, PaperList, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(paper.name.c_str()));
        // Names are added in the order of `papers`, so a place in the list is also an index there.
        // This holds only while the list does not sort them.
        SendDlgItemMessageW(dialog, PaperList, CB_SETCURSEL, FindPaper(asked, asked.code), 0);
        CheckDlgButton(dialog, asked.lies ? Lying : Upright, true);
        return true;
    }
    if (message != WM_COMMAND) return false;
    if (wparam == IDOK) {
        Question& question = *reinterpret_cast<Question*>(GetWindowLongPtrW(dialog, DWLP_USER));
        const LRESULT chosen = SendDlgItemMessageW(dialog, PaperList, CB_GETCURSEL, 0, 0);
        question.choice.Take(question.offered, static_cast<size_t>(chosen));
        question.choice.lies = IsDlgButtonChecked(dialog, Lying);
    }
    // Other commands, such as those of the two radio buttons, leave the dialog open; their state
    // is read once, at IDOK.
    if (wparam == IDOK || wparam == IDCANCEL) EndDialog(dialog, static_cast<intptr_t>(wparam));
    return true;
}

static bool ChoosePaper(HWND owner, const PrinterPapers& offered, ChosenPaper& choice) {
    using enum ControlKind;
    DialogTemplate made{.title = GetOwnText(u"DG_PRN_DEVICE"), .items = {{Label, 0, GetOwnText(u"DG_PRN_PDF")}}};
    if (!offered.papers.empty()) {
        // The list gets room for its longest name: "A4" and "Letter" make it 6 letters wide.
        // Without papers it is left out altogether, and only the orientation is asked for.
        size_t letters = 0;
        for (const PrinterPaper& paper : offered.papers) letters = std::max(letters, paper.name.size());
        made.items.push_back({Label, 0, GetOwnText(u"DG_PRN_PAPERSIZE")});
        made.items.push_back({Choice, PaperList, {}, {static_cast<LONG>(letters), 0}});
    }
    made.items.insert(made.items.end(), {{Group, 0, GetOwnText(u"DG_PG_ORIENT")},
                                         {Radio, Upright, GetOwnText(u"DG_PRN_BOOK")},
                                         {Radio, Lying, GetOwnText(u"DG_PRN_ALBUM")},
                                         {End},
                                         {DefaultButton, IDOK, GetOwnText(u"DG_OK")},
                                         {Button, IDCANCEL, GetOwnText(u"DG_CANCEL")}});
    // Holds a copy of `choice`, which goes back only after IDOK, so cancelling leaves what the
    // caller had.
    Question question{offered, choice};
    if (RunDialog(made, owner, HandlePaper, reinterpret_cast<LPARAM>(&question), false) != IDOK) return false;
    choice = question.choice;
    return true;
}

/// The code in a prepared answer; -1 when there is none.
static int ToCode(const std::u16string& text) {
    // An empty text skips the loop and keeps the -1. With "12" the code goes from 0 to 1 to 12.
    int code = text.empty() ? -1 : 0;
    // Eight digits are at most 99999999, which fits an int; what follows them is ignored.
    for (const char16_t digit : text.substr(0, 8)) {
        if (digit < u'0' || digit > u'9') return -1;
        code = code * 10 + (digit - u'0');
    }
    return code;
}

/// Driver, device and port, one behind the other.
static HGLOBAL MakeDeviceNames() {
    // Six letters with the closing zero: an empty driver, "PDF", and an empty port. Offsets count
    // in letters from the start of the block, so with a DEVNAMES of 8 bytes they are 4, 5 and 9. A
    // change of the device's name moves the port's offset too.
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

BOOL PrintDlgW(PRINTDLGW* dialog) { return PrintDlgW(dialog, {}); }

BOOL PrintDlgW(PRINTDLGW* dialog, const PrinterPapers& offered) {
    last_error = 0;
    if (!dialog) return false;
    ChosenPaper choice;
    // With PD_RETURNDEFAULT nobody is asked and the paper stays A4 upright; what `offered`
    // proposes is not looked at.
    if (!(dialog->Flags & PD_RETURNDEFAULT)) {
        const Answer answer = Ask(ASK_PRINTER, static_cast<int>(dialog->Flags), dialog->hwndOwner, u"", u"PDF");
        if (answer.prepared) {
            // Of a prepared answer, 0 cancels, 2 lays the paper on its side, and other results
            // leave it upright.
            if (!answer.result) return false;
            choice.Take(offered, FindPaper(offered, ToCode(answer.text)));
            choice.lies = answer.result == 2;
        } else if (!GetPresenter().HasScreen() || !ChoosePaper(dialog->hwndOwner, offered, choice)) {
            return false;
        }
    }
    // Lying paper swaps its sides: A4 becomes 297 by 210.
    const HDC dc =
        choice.lies ? CreatePaperDC(choice.height, choice.width) : CreatePaperDC(choice.width, choice.height);
    if (!dc) {
        last_error = PDERR_NODEFAULTPRN;
        return false;
    }
    // The caller owns the context from here on. Without the flag it has only shown that one can be
    // made for this paper, and goes at once.
    if (dialog->Flags & PD_RETURNDC)
        dialog->hDC = dc;
    else
        DeleteDC(dc);
    if (!dialog->hDevNames) dialog->hDevNames = MakeDeviceNames();
    return true;
}

DWORD CommDlgExtendedError() { return last_error; }
