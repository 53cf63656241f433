/*
 * Prints a view by lending it to the paper for a while: the rectangle, scale and offsets of the
 * settings give the box of the drawing that the printable part covers, and the view is set to that
 * box and to the device's pixels. Print does this, lets PrintCopies send a document of one page
 * for each copy, and then puts the view's state back. The preview boxes come from the same
 * GetCovered, so they agree with the print. Settings are prepared in order: the area gives the
 * rectangle, and fitting needs it to find scale and offsets.
 */
#include "view/print.h"

#include "database/drawing.h"
#include "database/view.h"
#include "foundation/engine.h"
#include "foundation/language.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/printer_pdf.h"
#include "view/paint.h"
#include "view/printer.h"
#include "view/window.h"

#include <algorithm>
#include <cmath>

/// What an area of the paper covers of the drawing. The area begins so far before the part that can be printed on.
static CGeRect GetCovered(const QmPrintSettings& print, bool landscape, double width, double height,
                          double before_x = 0, double before_y = 0) {
    // The scale is printed millimetres for one drawing unit: paper 210 wide at scale 2 covers 105
    // units.
    const double scale = print.scale, wide = width / scale, high = height / scale;
    if (landscape) {
        // On a turned sheet offset_y runs across and offset_x up from the bottom. With rect.xmin
        // 100, offset_y 10, before_x 4 and scale 2, the left edge is 100 - 14 / 2 = 93.
        const double left = print.rect.xmin - (print.offset_y + before_x) / scale,
                     bottom = print.rect.ymin - (print.offset_x + before_y) / scale;
        return {left, bottom, left + wide, bottom + high};
    }
    // An upright sheet is measured from its top: a larger offset_y puts the paper's upper edge
    // further above the rectangle, which so comes out lower.
    const double left = print.rect.xmin - (print.offset_x + before_x) / scale,
                 top = print.rect.ymax + (print.offset_y + before_y) / scale;
    return {left, top - high, left + wide, top};
}

/* Printing. */

/// Everything of the view that the paper covers, or nothing beside the rectangle.
static bool PrintPage(CDorvaView& view, HDC dc, const QmPrintSettings& print, bool clips) {
    if (StartPage(dc) <= 0) return false;
    // The clipping below must not outlast the page, as the device context is used again for the
    // next copy.
    const int saved = SaveDC(dc);
    if (clips) {
        const POINT a = view.PointToPixel({print.rect.xmin, print.rect.ymax}),
                    b = view.PointToPixel({print.rect.xmax, print.rect.ymin});
        const RECT page = view.GetPixelRect();
        // Leaves one pixel around the rectangle, so that lines on its very edge are not cut. Right
        // and bottom are exclusive in a clip, hence 2 there against 1.
        IntersectClipRect(dc, std::max(a.x - 1, page.left), std::max(a.y - 1, page.top), std::min(b.x + 2, page.right),
                          std::min(b.y + 2, page.bottom));
    }
    view.Paint({.dc = dc, .print = &print});
    RestoreDC(dc, saved);
    return EndPage(dc) > 0;
}

using Files = std::vector<std::u16string>;

/// `files` gets that of each copy.
static bool PrintCopies(CDorvaView& view, HDC dc, const QmPrintSettings& print, bool clips, Files& files) {
    const std::u16string name = KwEngine().base_name + u" drawing";
    const DOCINFOW document{sizeof document, name.c_str()};
    constexpr int32_t most = 100;
    // A number outside 1 to 100 counts as one copy: 0 and 101 both print once.
    const int32_t copies = 0 < print.copies && print.copies <= most ? print.copies : 1;
    for (int32_t i = 0; i < copies; ++i) {
        if (StartDocW(dc, &document) <= 0) return false;
        if (!PrintPage(view, dc, print, clips)) {
            AbortDoc(dc);
            return false;
        }
        if (EndDoc(dc) <= 0) return false;
        // Asked for only once the document has ended. If a later copy fails, the files of those
        // before it stay in the list.
        files.push_back(GetPrintedFile(dc));
    }
    return true;
}

static bool Print(QmDbView& record, HDC dc, const QmPrintSettings& print, bool clips, Files& files) {
    if (!dc) dc = Printer->dc;
    const auto ask = [&](int what) { return GetDeviceCaps(dc, what); };
    const double dots_x = ask(LOGPIXELSX), dots_y = ask(LOGPIXELSY);
    // Negated so that a scale that is not a number fails as well. Without a printer the
    // resolutions are 0, and it ends here before anything is divided by them.
    if (!(print.scale > 0 && dots_x > 0 && dots_y > 0)) return false;
    const int32_t width = ask(HORZRES), height = ask(VERTRES);
    // Dots become millimetres: 4800 dots at 600 to the inch are 8 inches, or 203.2. The sheet
    // counts as turned when the device says that it is wider than high.
    const CGeRect covered =
        GetCovered(print, ask(PHYSICALWIDTH) > ask(PHYSICALHEIGHT), width / dots_x * Inch, height / dots_y * Inch);
    constexpr double largest = 1e100;
    if (!ViewIsInReach(covered) || covered.GetWidth() > largest) return false;

    record.Refresh();
    CDorvaView& view = record;
    // The view on the screen is the one that prints, so its state is kept and comes back whether
    // or not the copies succeed.
    CDorvaFrame shown = view.SaveState();
    view.has_limits = false;
    view.SetViewBox(covered);
    view.SetPixelSize(width, height);
    const bool printed = PrintCopies(view, dc, print, clips, files);
    view.RestoreState(std::move(shown));
    return printed;
}

bool ViewPrintRegion(QmDbView& view, HDC dc, const CGeRect& rect, double offset_x, double offset_y, double scale) {
    // A copy, so that the page keeps its settings. The number of copies and the treatment of
    // lineweights and colours still come from it.
    QmPrintSettings print = view.page->print;
    print.rect = rect;
    print.offset_x = offset_x;
    print.offset_y = offset_y;
    print.scale = scale;
    Files files;
    return Print(view, dc, print, false, files);
}

bool ViewPrint(QmDbView& view, Files& files) {
    return Print(view, nullptr, QmPrintSettings(view.page->print), true, files);
}

/* The paper of our own printer. */

CGeRect ViewGetPreviewPaperBox(const QmPrintSettings& print) {
    const QmPrinter& printer = *Printer;
    const bool landscape = printer.paper.landscape;
    // The box begins at the edge of the sheet, so the margin before the printable part is added.
    // Vertically it is the bottom one for a turned sheet, as GetCovered measures that from below.
    return GetCovered(print, landscape, printer.GetWidth(), printer.GetHeight(), printer.left,
                      landscape ? printer.bottom : printer.top);
}

CGeRect ViewGetPreviewPrintableBox(const QmPrintSettings& print) {
    const QmPrinter& printer = *Printer;
    return GetCovered(print, printer.paper.landscape, printer.GetPrintableWidth(), printer.GetPrintableHeight());
}

CGeRect ViewGetLayoutPrintableBox(const QmPageSetup& page) {
    const QmPrinter& printer = *Printer;
    constexpr int32_t inches = 1;
    // Printer margins are millimetres, but a layout may count in inches: a margin of 5.08 becomes
    // 0.2.
    const double unit = page.units == inches ? Inch : 1;
    const CGeRect paper = ViewGetPaperBox(page);
    return {paper.xmin + printer.left / unit, paper.ymin + printer.bottom / unit, paper.xmax - printer.right / unit,
            paper.ymax - printer.top / unit};
}

void ViewTakePrintArea(QmPrintSettings& print, const QmDbView& view) {
    // A layout without an area takes its paper. Other views have no sheet, so both no area and
    // PrintPaper turn into the extents there. An area that none of the lines below names leaves
    // the rectangle as it was.
    if (view.IsLayout() ? !print.area : !print.area || print.area == PrintPaper)
        print.area = view.IsLayout() ? PrintPaper : PrintExtents;
    if (print.area == PrintDisplay) print.rect = view.GetShownBox();
    if (print.area == PrintExtents) print.rect = view.GetExtents();
    if (print.area == PrintPaper) print.rect = ViewGetLayoutPrintableBox(*view.page);
}

void ViewNameScale(QmPrintSettings& print) {
    // With 1 printed inch at scale 0.5 this is 1 / 0.5 * 25.4 = 50.8 units. The scale must not be
    // 0.
    print.drawing_length = print.printed_length / print.scale * (print.inches ? Inch : 1);
}

void ViewFitPrint(QmPrintSettings& print) {
    const QmPrinter& printer = *Printer;
    const double width = printer.GetPrintableWidth(), height = printer.GetPrintableHeight();
    const double wide = print.rect.GetWidth(), high = print.rect.GetHeight();
    if (print.fit) {
        // The tighter side decides. For a rectangle of 100 by 200 on 200 by 280, the sides allow
        // 199.8 / 100 = 1.998 and 279.8 / 200 = 1.399, so 1.399 is taken.
        constexpr double spare = 0.2;
        // A side of 0 fits at any scale.
        const double scale =
            std::min(wide > 0 ? (width - spare) / wide : HUGE_VAL, high > 0 ? (height - spare) / high : HUGE_VAL);
        // A rectangle without any size gives infinity, and paper smaller than the spare a negative
        // number; both leave the old scale.
        if (std::isfinite(scale) && scale > 0) {
            print.scale = scale;
            ViewNameScale(print);
        }
    }
    if (!print.center) return;
    // Must follow the fitting, as it uses the new scale. A rectangle too large for the paper gives
    // negative offsets and so sticks out equally on both sides.
    const double beside = (width - wide * print.scale) / 2, above = (height - high * print.scale) / 2;
    // Exchanged for a turned sheet, just as GetCovered reads them.
    print.offset_x = printer.paper.landscape ? above : beside;
    print.offset_y = printer.paper.landscape ? beside : above;
}

void ViewDrawPrintPreview(const QmWindow& window, HDC dc) {
    const QmDbView& view = *window.view;
    const QmPrintSettings& print = view.page->print;
    const CGeRect paper = ViewGetPreviewPaperBox(print);
    const auto draw = [&](const CGeRect& box, int style, int width, COLORREF color) {
        const QmPaintTool pen(dc, CreatePen(style, width, color));
        view.DrawRect(dc, box);
    };
    // Otherwise the gaps of the dotted pen would be filled with the background colour.
    SetBkMode(dc, TRANSPARENT);
    draw(paper, PS_SOLID, 3, RGB(255, 0, 0));
    draw(ViewGetPreviewPrintableBox(print), PS_DOT, 1, RGB(0, 255, 0));
    draw(print.rect, PS_SOLID, 2, RGB(0, 0, 255));

    constexpr std::u16string_view hint = u" Print preview mode,  Esc - exit,  Enter - 'Print' dialog ";
    // A stock font is not ours to delete, so it is only selected and exchanged back at the end.
    const HGDIOBJ font = SelectObject(dc, GetStockObject(SYSTEM_FONT));
    SetBkMode(dc, OPAQUE);
    SetBkColor(dc, RGB(255, 255, 255));
    SetTextColor(dc, RGB(0, 0, 0));
    SetTextAlign(dc, TA_CENTER | TA_BOTTOM);
    const POINT top = view.PointToPixel({paper.GetCenter().x, paper.ymax});
    TextOutW(dc, top.x, top.y - 5, hint.data(), static_cast<int>(hint.size()));
    SelectObject(dc, font);
}
