/*
 * Keeps Printer, the one printer of the engine, in step with the system's print dialog. Ask runs
 * the dialog, and on an answer swaps in the new device context, takes the name and lets ReadCaps
 * measure sheet and margins. Without an answer Printer stays as it was.
 */
#include "view/printer.h"

#include "foundation/language.h"
#include "platform/dialogs/dialog_print.h"
#include "platform/graphics/gdi.h"

#include <algorithm>
#include <utility>

constinit KwLasting<QmPrinter> Printer;

/// Of one side: what lies before the part that can be printed on and behind it, the smaller one first.
static std::pair<double, double> GetMargins(double side, double offset, double printable) {
    // A side of 210 with offset 4 and 200 printable leaves 4 and 6. The braces make minmax return
    // values; for two plain temporaries it would return references that dangle.
    return std::minmax({offset, side - printable - offset});
}

static void ReadCaps(QmPrinter& printer) {
    const auto ask = [&](int what) { return GetDeviceCaps(printer.dc, what); };
    printer.dots_x = ask(LOGPIXELSX);
    printer.dots_y = ask(LOGPIXELSY);
    const double across = Inch / printer.dots_x, down = Inch / printer.dots_y;
    // Must come before the margins, since GetWidth and GetHeight go by this paper.
    printer.paper = ViewFindPaperSize(ask(PHYSICALWIDTH) * across, ask(PHYSICALHEIGHT) * down);
    std::tie(printer.left, printer.right) =
        GetMargins(printer.GetWidth(), ask(PHYSICALOFFSETX) * across, ask(HORZRES) * across);
    std::tie(printer.bottom, printer.top) =
        GetMargins(printer.GetHeight(), ask(PHYSICALOFFSETY) * down, ask(VERTRES) * down);
}

/// The name stands in a block that comes with the answer.
static std::u16string TakeName(HGLOBAL block) {
    std::u16string name;
    if (const auto* const names = static_cast<const DEVNAMES*>(GlobalLock(block))) {
        name = reinterpret_cast<const char16_t*>(names) + names->wDeviceOffset;
        GlobalUnlock(block);
    }
    GlobalFree(block);
    return name;
}

/// False when there was no answer.
static bool Ask(PRINTDLGW& dialog, const PrinterPapers& offered) {
    if (!PrintDlgW(&dialog, offered)) return false;
    QmPrinter& printer = *Printer;
    // The printer owns its device context, so the old one is deleted as the new one moves in.
    DeleteDC(std::exchange(printer.dc, dialog.hDC));
    printer.name = TakeName(dialog.hDevNames);
    ReadCaps(printer);
    return true;
}

bool ViewInitDefaultPrinter() {
    PRINTDLGW dialog{.lStructSize = sizeof dialog, .Flags = PD_RETURNDEFAULT | PD_RETURNDC};
    return Ask(dialog, {});
}

bool ViewChoosePrinter(HWND owner, const QmPaperSize& proposed) {
    PRINTDLGW dialog{.lStructSize = sizeof dialog, .hwndOwner = owner, .Flags = PD_PRINTSETUP | PD_RETURNDC};
    PrinterPapers offered{{}, proposed.code, proposed.landscape};
    std::vector<QmPaperSize> papers = ViewListPapers();
    // A size without a code is added to the list, so that it can be offered too.
    if (!proposed.code) papers.push_back(proposed);
    for (const QmPaperSize& paper : papers)
        offered.papers.push_back({paper.code, ViewDescribePaper(paper), paper.width, paper.height});
    // Cancelling leaves no extended error and so counts as success.
    return Ask(dialog, offered) || !CommDlgExtendedError();
}
