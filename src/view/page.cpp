/*
 * Finds sheets of paper by code or by size, names and measures them, and stores the page and print
 * settings. Lookups, names and the list all go through one table in millimetres with the shorter
 * side first; code 0 stands for a sheet that is not in it. Orientation is a separate flag, which
 * exchanges the sides when a rectangle is made. Save and Load have to agree on the order and width
 * of each field.
 */
#include "database/page.h"

#include "foundation/language.h"
#include "foundation/options.h"
#include "foundation/stream.h"
#include "foundation/text.h"
#include "foundation/units.h"
#include "view/printer.h"

#include <cmath>
#include <utility>

struct PaperRow {
    // Written into the stream with the page, so a row has to keep its code.
    int32_t code;
    const char16_t* key;
    double width, height;
};

// The order counts where sizes repeat, because the search by size takes the first match: 216 x 279
// gives 31, not 36, and 279 x 432 gives 32, not 39.
static constexpr PaperRow PaperSizeTable[] = {
    {1, u"PAPER_A0", 840, 1188},     {2, u"PAPER_A1", 594, 841},         {3, u"PAPER_A2", 420, 594},
    {4, u"PAPER_A3", 297, 420},      {5, u"PAPER_A4", 210, 297},         {6, u"PAPER_A5", 148, 210},
    {7, u"PAPER_A6", 105, 148},      {11, u"PAPER_B0", 1000, 1414},      {12, u"PAPER_B1", 707, 1000},
    {13, u"PAPER_B2", 500, 707},     {14, u"PAPER_B3", 353, 500},        {15, u"PAPER_B4", 250, 353},
    {16, u"PAPER_B5", 176, 250},     {17, u"PAPER_B6", 125, 176},        {21, u"PAPER_C0", 917, 1297},
    {22, u"PAPER_C1", 648, 917},     {23, u"PAPER_C2", 458, 648},        {24, u"PAPER_C3", 324, 458},
    {25, u"PAPER_C4", 229, 324},     {26, u"PAPER_C5", 162, 229},        {27, u"PAPER_C6", 114, 162},
    {31, u"PAPER_ANSI_A", 216, 279}, {32, u"PAPER_ANSI_B", 279, 432},    {33, u"PAPER_ANSI_C", 432, 559},
    {34, u"PAPER_ANSI_D", 559, 864}, {35, u"PAPER_ANSI_E", 864, 1118},   {36, u"PAPER_LETTER", 216, 279},
    {37, u"PAPER_LEGAL", 216, 356},  {38, u"PAPER_EXECUTIVE", 190, 254}, {39, u"PAPER_LEDGER", 279, 432},
};

static const PaperRow* FindRow(int32_t code) {
    for (const PaperRow& row : PaperSizeTable)
        if (row.code == code) return &row;
    return nullptr;
}

void ViewGetPaperSize(QmPaperSize& paper, int32_t code) {
    // An unknown code leaves the paper as it was. A known one also resets the orientation to
    // upright.
    if (const PaperRow* row = FindRow(code)) paper = {row->code, false, row->width, row->height};
}

QmPaperSize ViewPaperDefault() {
    constexpr int32_t A4 = 5;
    QmPaperSize paper;
    ViewGetPaperSize(paper, A4);
    return paper;
}

QmPaperSize ViewFindPaperSize(double width, double height) {
    // A square sheet counts as landscape. 297 x 210 is exchanged to 210 x 297 and found as code 5
    // with the flag set.
    const bool landscape = !(width < height);
    if (landscape) std::swap(width, height);
    // Sizes may be off by less than 0.1 mm; the answer then carries the exact ones of the table.
    for (const PaperRow& row : PaperSizeTable)
        if (std::fabs(row.width - width) < 0.1 && std::fabs(row.height - height) < 0.1)
            return {row.code, landscape, row.width, row.height};
    return {0, landscape, width, height};
}

bool ViewChoosePaper(QmPaperSize& paper, int32_t code, bool landscape, double width, double height) {
    if (code) {
        ViewGetPaperSize(paper, code);
        // Has to follow the lookup, which clears the flag.
        paper.landscape = landscape;
        return true;
    }
    // Zero, negative and NaN sizes are refused, with the paper unchanged. For a free size the
    // landscape argument is not used: the longer side decides.
    if (!(width > 0 && height > 0)) return false;
    paper = ViewFindPaperSize(width, height);
    return true;
}

std::vector<QmPaperSize> ViewListPapers() {
    std::vector<QmPaperSize> papers;
    for (const PaperRow& row : PaperSizeTable) papers.push_back({row.code, false, row.width, row.height});
    return papers;
}

std::u16string ViewGetPaperName(const QmPaperSize& paper) {
    const PaperRow* row = FindRow(paper.code);
    return KwTranslate(row ? row->key : u"PAPER_CUSTOM");
}

std::u16string ViewDescribePaper(const QmPaperSize& paper) {
    return paper.code ? ViewGetPaperName(paper)
                      : FormatText(u"%s x %s mm", KwFormatFloat(paper.width, 1), KwFormatFloat(paper.height, 1));
}

CGeRect ViewGetPaperRect(const QmPaperSize& paper, double x, double y) {
    const double width = paper.landscape ? paper.height : paper.width,
                 height = paper.landscape ? paper.width : paper.height;
    return CGeRect(x, y, x + width, y + height);
}

CGeRect ViewGetPaperBox(const QmPageSetup& page) {
    CGeRect box = ViewGetPaperRect(page.paper, page.origin_x, page.origin_y);
    constexpr int32_t inches = 1;
    // The paper and its origin are in millimetres, so a page in inches has all four sides
    // converted.
    return page.units == inches ? CGeRect(box.xmin / Inch, box.ymin / Inch, box.xmax / Inch, box.ymax / Inch) : box;
}

std::u16string ViewGetPageSetupText(const QmPageSetup& page) {
    if (!page.IsLayout()) return {};
    return ViewDescribePaper(page.paper) + u", " + KwTranslate(page.paper.landscape ? u"DG_PG_ALBUM" : u"DG_PG_BOOK");
}

QmPageSetup::QmPageSetup(bool layout) : is_layout(layout), paper(ViewPaperDefault()) {
    print.inches = Options->print_in_inches;
}

// These bits are stored, so their values must stay: centred and all black together are 1 + 8 = 9.
enum PrintFlag : uint8_t { PrintCentered = 1, PrintFit = 2, PrintScaleLineweights = 4, PrintAllBlack = 8 };

// The choice of inches and the two lengths of the scale are not written; Load works them out
// again.
bool QmPageSetup::Save(CKwStream& stream) const {
    stream.WriteInt1("Layout Units (QM_UNIT_...)", static_cast<uint8_t>(units));
    stream.WriteInt2("Paper size, QM_PAPER_...", static_cast<int16_t>(paper.code));
    stream.WriteFloat8("Paper width, mm", paper.width);
    stream.WriteFloat8("Paper height, mm", paper.height);
    stream.WriteInt1("Paper orientation", paper.landscape);
    stream.WriteFloat8("Paper origin X, mm", origin_x);
    stream.WriteFloat8("Paper origin Y, mm", origin_y);
    stream.WriteInt1("Print area, QM_PRINT_DISPLAY, etc...", static_cast<uint8_t>(print.area));
    stream.WriteFloat8("Print rectangle, left", print.rect.xmin);
    stream.WriteFloat8("Print rectangle, bottom", print.rect.ymin);
    stream.WriteFloat8("Print rectangle, right", print.rect.xmax);
    stream.WriteFloat8("Print rectangle, top", print.rect.ymax);
    stream.WriteFloat8("Print offset, x", print.offset_x);
    stream.WriteFloat8("Print offset, y", print.offset_y);
    stream.WriteFloat8("Print scale", print.scale);
    stream.WriteInt1("Print flags",
                     static_cast<uint8_t>((print.center ? PrintCentered : 0) | (print.fit ? PrintFit : 0) |
                                          (print.scale_lineweights ? PrintScaleLineweights : 0) |
                                          (print.all_black ? PrintAllBlack : 0)));
    stream.WriteInt2("Print - number of copies", static_cast<int16_t>(print.copies));
    return !stream.HasError();
}

bool QmPageSetup::Load(CKwStream& stream) {
    // Anything other than 1 is taken as 4.
    units = stream.ReadInt1() == 1 ? 1 : 4;
    paper.code = stream.ReadInt2();
    paper.width = stream.ReadFloat8();
    paper.height = stream.ReadFloat8();
    paper.landscape = stream.ReadInt1();
    // A size that is zero, negative or NaN is replaced by the default sheet. That one is upright,
    // so the orientation just read is carried over.
    if (!(paper.width > 0 && paper.height > 0)) {
        const bool landscape = paper.landscape;
        paper = ViewPaperDefault();
        paper.landscape = landscape;
    }
    origin_x = stream.ReadFloat8();
    origin_y = stream.ReadFloat8();

    // Clears what an earlier use left in the settings, also in fields that the stream does not
    // hold.
    print = QmPrintSettings();
    print.area = stream.ReadInt1();
    const double left = stream.ReadFloat8(), bottom = stream.ReadFloat8(), right = stream.ReadFloat8(),
                 top = stream.ReadFloat8();
    print.rect = CGeRect(left, bottom, right, top);
    print.offset_x = stream.ReadFloat8();
    print.offset_y = stream.ReadFloat8();
    print.scale = stream.ReadFloat8();
    // Keeps the division by the scale below from meeting a zero.
    if (!(print.scale > 0)) print.scale = 1;
    const uint8_t flags = stream.ReadInt1();
    print.center = flags & PrintCentered;
    print.fit = flags & PrintFit;
    print.scale_lineweights = flags & PrintScaleLineweights;
    print.all_black = flags & PrintAllBlack;
    print.copies = stream.ReadInt2();
    print.inches = Options->print_in_inches;
    // Expresses the scale as a ratio in which the smaller length is 1: in millimetres, 2 becomes 2
    // to 1, and 0.01 becomes 1 to 100.
    const double scale = print.scale / (print.inches ? Inch : 1);
    print.printed_length = scale > 1 ? scale : 1;
    print.drawing_length = scale > 1 ? 1 : 1 / scale;
    // Errors are looked at only here, so after a failure the page already holds what was read.
    return !stream.HasError();
}
