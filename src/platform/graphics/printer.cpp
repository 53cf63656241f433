// printer.cpp: the printer as the engine calls it.
#include "platform/graphics/gdi.h"
#include "platform/graphics/printer_pdf.h"
#include "platform/screen/presenter.h"
#include "platform/system/files.h"
#include "platform/system/utf.h"

#include <algorithm>
#include <cmath>

namespace {

// One for the whole program, shared by all printer contexts.
struct PrinterFile {
    std::u16string path;  ///< empty: by the documents' names, in the user's folder
    // Begun since the path was set; used only when there is a path.
    int documents = 0;
};

PrinterFile& GetPrinterFile() {
    // Never destroyed, so it can still be used while the program ends.
    static PrinterFile& file = *new PrinterFile;
    return file;
}

/// "plan.pdf", "plan 2.pdf", "plan 3.pdf" ...
std::u16string GetNumbered(const std::u16string& path, int number) {
    if (number == 1) return path;
    const std::u16string text = u' ' + ToUtf16(std::to_string(number));
    // Without a separator, `npos + 1` gives 0, so the name starts at the beginning.
    const size_t name = path.find_last_of(u"/\\") + 1, dot = path.find_last_of(u'.');
    // A dot before the name belongs to a folder: "/a.b/plan" becomes "/a.b/plan 2", not "/a
    // 2.b/plan".
    return dot == path.npos || dot < name ? path + text : path.substr(0, dot) + text + path.substr(dot);
}

std::u16string GetNextPath(std::u16string title) {
    PrinterFile& file = GetPrinterFile();
    // With a path set, numbers simply count up, without a look at which files exist.
    if (!file.path.empty()) return GetNumbered(file.path, ++file.documents);
    // Separators and control characters would lead to another folder or make an odd name: "a/b"
    // becomes "a-b".
    std::replace_if(
        title.begin(), title.end(), [](char16_t c) { return c < u' ' || c == u'/' || c == u'\\'; }, u'-');
    const std::u16string path = GetEnvironment("HOME") + u'/' + (title.empty() ? u"Document" : title) + u".pdf";
    // What was printed earlier stays.
    int number = 1;
    while (GetFileInfo(GetNumbered(path, number))) ++number;
    return GetNumbered(path, number);
}

/// Null when it is none.
PdfPrinter* FindPrinter(HDC handle) {
    // The cast relies on each printer being a `PdfPrinter`, as `CreatePaperDC` makes them.
    const DeviceContext* const dc = FindContext(handle);
    return dc ? static_cast<PdfPrinter*>(dc->printer.get()) : nullptr;
}

// Success is positive and failure negative, as callers of GDI's printing functions expect.
int Answer(bool success) {
    constexpr int failure = -1;
    return success ? 1 : failure;
}

}  // namespace

// Starts the numbers anew. Null or an empty path goes back to names from the documents' titles.
void SetPrinterFile(const WCHAR* path) { GetPrinterFile() = {path ? path : u"", 0}; }

// A4, in millimetres.
HDC CreatePrinterDC(BOOL landscape) { return landscape ? CreatePaperDC(297, 210) : CreatePaperDC(210, 297); }

HDC CreatePaperDC(double width, double height) {
    // A PDF page has no more than 14400 points.
    constexpr double least = 20, most = 5080;
    // `std::clamp` would let a NaN through, and rounding that gives no usable number, so it
    // becomes the least size. The most, 5080 mm, is 200 inches of 72 points each, or 14400.
    const auto to_pixels = [=](double side) {
        const double millimetres = std::isnan(side) ? least : std::clamp(side, least, most);
        return static_cast<LONG>(std::lround(millimetres / 25.4 * PdfPrinter::PixelsPerInch));
    };
    auto printer = std::make_shared<PdfPrinter>(SIZE{to_pixels(width), to_pixels(height)});
    // As large as what can be printed on, but without pixels.
    auto surface = std::make_shared<Surface>();
    // The margin is taken off on both sides. Point 0, 0 is then the corner of the printable area,
    // which `PdfPrinter::Begin` matches by moving its origin by one margin.
    surface->width = printer->paper.cx - 2 * PdfPrinter::Margin;
    surface->height = printer->paper.cy - 2 * PdfPrinter::Margin;
    const HDC dc = CreateSurfaceDC(surface, {}, Region(RECT{0, 0, surface->width, surface->height}));
    // From here on, drawing functions that look at `printer` send their work there; the surface
    // has no pixels to draw on.
    FindContext(dc)->printer = std::move(printer);
    return dc;
}

// Keeps its answer after the document has ended, as closing the printer does not clear the path.
// Empty for other contexts.
std::u16string GetPrintedFile(HDC dc) {
    const PdfPrinter* const printer = FindPrinter(dc);
    return printer ? printer->path : std::u16string();
}

int StartDocW(HDC dc, const DOCINFOW* document) {
    PdfPrinter* const printer = FindPrinter(dc);
    // Checked before `GetNextPath`, which would otherwise use up a number for a document that
    // can't begin.
    if (!printer || printer->IsOpen()) return Answer(false);
    const std::u16string title = document && document->lpszDocName ? document->lpszDocName : u"";
    return Answer(printer->Begin(GetNextPath(title), title));
}

int StartPage(HDC dc) {
    // Fails outside a document, and also when the page before was not ended.
    PdfPrinter* const printer = FindPrinter(dc);
    return Answer(printer && printer->BeginPage());
}

int EndPage(HDC dc) {
    PdfPrinter* const printer = FindPrinter(dc);
    return Answer(printer && printer->EndPage());
}

int EndDoc(HDC dc) {
    PdfPrinter* const printer = FindPrinter(dc);
    return Answer(printer && printer->End());
}

int AbortDoc(HDC dc) {
    PdfPrinter* const printer = FindPrinter(dc);
    if (printer) printer->Abort();
    // Succeeds for any printer, even if no document was open.
    return Answer(printer);
}

int GetDeviceCaps(HDC handle, int index) {
    const DeviceContext* const dc = FindContext(handle);
    if (!dc) return 0;
    const PdfPrinter* const printer = FindPrinter(handle);
    const int dots = printer ? PdfPrinter::PixelsPerInch : 96;
    // For a printer this is the area inside the margins, while the PHYSICAL values below are of
    // the whole sheet.
    const SIZE size = printer ? SIZE{dc->surface->width, dc->surface->height} : GetPresenter().GetScreenSize();
    const SIZE paper = printer ? printer->paper : SIZE{};
    // Rounded to the nearest: 1920 pixels at 96 to an inch are 508 millimetres.
    const auto in_millimetres = [=](int pixels) { return static_cast<int>(pixels * 25.4 / dots + 0.5); };
    switch (index) {
        case TECHNOLOGY:
            return printer ? 2 : 1;  // drawn in pixels, on paper or on a screen
        case HORZSIZE:
            return in_millimetres(size.cx);
        case VERTSIZE:
            return in_millimetres(size.cy);
        case HORZRES:
            return size.cx;
        case VERTRES:
            return size.cy;
        case BITSPIXEL:
            return 32;
        case NUMCOLORS:
            return -1;  // more than can be counted
        case RASTERCAPS:
            return 0x2A99;  // bitmaps of any kind and size
        case LOGPIXELSX:
        case LOGPIXELSY:
            return dots;
        case PHYSICALWIDTH:
            return paper.cx;
        case PHYSICALHEIGHT:
            return paper.cy;
        case PHYSICALOFFSETX:
        case PHYSICALOFFSETY:
            return printer ? PdfPrinter::Margin : 0;
        default:
            return 0;
    }
}
