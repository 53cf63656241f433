// printer.h: what the engine prints with.
#pragma once

#include "database/page.h"
#include "foundation/lasting.h"
#include "morvelant_windows.h"

#include <string>
#include <vector>

/// Lengths in millimetres. Left and top are those of the sheet as it lies in the printer.
struct QmPrinter {
    /// Null: there is no printer.
    HDC dc = nullptr;
    std::u16string name;
    int32_t dots_x = 0, dots_y = 0;
    QmPaperSize paper = ViewPaperDefault();
    double left = 0, bottom = 0, right = 0, top = 0;

    double GetWidth() const { return paper.landscape ? paper.height : paper.width; }
    double GetHeight() const { return paper.landscape ? paper.width : paper.height; }
    double GetPrintableWidth() const { return GetWidth() - left - right; }
    double GetPrintableHeight() const { return GetHeight() - bottom - top; }
};

extern KwLasting<QmPrinter> Printer;

/// The name of a sheet, or of one that has none the size.
std::u16string ViewDescribePaper(const QmPaperSize& paper);

/// Takes over the default printer; false when there is none.
bool ViewInitDefaultPrinter();
/// Lets the user choose the paper, beginning with that of a layout. False when it cannot be had; who cancels keeps the
/// old one.
bool ViewChoosePrinter(HWND owner, const QmPaperSize& proposed);
