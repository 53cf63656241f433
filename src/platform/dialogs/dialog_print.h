// dialog_print.h: the papers that a printer has.
#pragma once

#include "platform/dialogs/dialog.h"

#include <string>
#include <vector>

/// Known by a code of the caller. Millimetres; the width is the shorter side.
struct PrinterPaper {
    int code;
    std::u16string name;
    double width, height;
};

struct PrinterPapers {
    std::vector<PrinterPaper> papers;
    /// What is proposed, and whether it lies on its side.
    int code = 0;
    bool lies = false;
};

/// Lets the user choose one of them, too. A prepared answer names it in its text by the code; without one it is A4.
BOOL PrintDlgW(PRINTDLGW* dialog, const PrinterPapers& offered);
