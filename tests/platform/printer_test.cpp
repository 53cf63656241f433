/*
 * Checks the printer by printing into a folder of its own and looking at the PDF that results. The
 * fixture names the output file and makes a printer context; a test then goes through StartDocW,
 * StartPage, drawing, EndPage and EndDoc in that order, and reads the drawing commands of the
 * first page as text. Other tests break that order, abort, or pass extreme numbers, and look at
 * the results returned and the files left behind.
 */
#include "platform/dialogs/dialog.h"
#include "platform/graphics/gdi.h"
#include "platform/system/utf.h"
#include "tests/platform/pdf.h"

#include <gtest/gtest.h>

#include <climits>
#include <filesystem>
#include <string>

namespace fs = std::filesystem;

namespace {

// Gives each test an empty folder and a printer context on upright paper. The output file is a
// setting outside the context, so TearDown has to reset it for later tests.
class Printer : public testing::Test {
protected:
    fs::path folder;
    HDC dc = nullptr;

    void SetUp() override {
        std::string name = (fs::temp_directory_path() / "morvelant.XXXXXX").string();
        // mkdtemp replaces the X characters in place, so it needs a string that can be written to.
        folder = mkdtemp(name.data());
        SetPrinterFile(ToUtf16((folder / "plan.pdf").string()).c_str());
        dc = CreatePrinterDC(false);
    }
    void TearDown() override {
        DeleteDC(dc);
        SetPrinterFile(nullptr);
        fs::remove_all(folder);
    }

    static int Start(HDC printer) {
        const DOCINFOW info{sizeof info, u"Test drawing"};
        return StartDocW(printer, &info);
    }
    std::string ReadPage(const char* file) const { return ReadPdfPage(folder / file); }
    std::string GetFiles() const {
        std::string names;
        for (const auto& entry : fs::directory_iterator(folder)) names += entry.path().filename().string() + '\n';
        return names;
    }
};

}  // namespace

TEST_F(Printer, HasA4PaperWithMargins) {
    // Turns device pixels into millimetres at 25.4 to the inch.
    const auto in_millimetres = [&](int pixels) {
        return GetDeviceCaps(dc, pixels) * 25.4 / GetDeviceCaps(dc, LOGPIXELSX);
    };
    EXPECT_NEAR(in_millimetres(PHYSICALWIDTH), 210, 0.1);
    EXPECT_NEAR(in_millimetres(PHYSICALHEIGHT), 297, 0.1);
    EXPECT_NEAR(in_millimetres(PHYSICALOFFSETX), 5, 0.05);
    // The margin on the far side is what remains of the paper after the near margin and the
    // printable width.
    EXPECT_NEAR(in_millimetres(PHYSICALWIDTH) - in_millimetres(HORZRES) - in_millimetres(PHYSICALOFFSETX), 5, 0.05);
    EXPECT_NEAR(in_millimetres(PHYSICALHEIGHT) - in_millimetres(VERTRES) - in_millimetres(PHYSICALOFFSETY), 5, 0.05);
    const HDC wide = CreatePrinterDC(true);
    // Landscape paper is the same sheet turned, so width and height change places.
    EXPECT_EQ(GetDeviceCaps(wide, HORZRES), GetDeviceCaps(dc, VERTRES));
    EXPECT_EQ(GetDeviceCaps(wide, PHYSICALHEIGHT), GetDeviceCaps(dc, PHYSICALWIDTH));
    DeleteDC(wide);
}

TEST_F(Printer, GetsLinesAreasTextsAndPicturesAsSuch) {
    ASSERT_GT(Start(dc), 0);
    ASSERT_GT(StartPage(dc), 0);
    // 600 pixels are 72 points; the printable area begins 14.16 points from the paper's corner.
    const HGDIOBJ pen = CreatePen(PS_SOLID, 25, RGB(255, 0, 0)), brush = CreateSolidBrush(RGB(0, 0, 255));
    SelectObject(dc, pen);
    const POINT line[] = {{0, 0}, {600, 1200}}, corners[] = {{100, 0}, {600, 1200}, {0, 600}},
                others[] = {{1200, 0}, {1800, 0}, {1800, 600}};
    // Lines run through the middle of pixels, half a pixel or 0.06 points beyond 14.16, which
    // gives about 14.219.
    Polyline(dc, line, 2);
    SelectObject(dc, brush);
    // Both outlines belong to one path and so are filled by one "f*". Areas go by the corners of
    // pixels: x = 100 is 12 + 14.16 = 26.16.
    BeginPath(dc);
    Polyline(dc, corners, 3);
    Polyline(dc, others, 3);
    EndPath(dc);
    FillPath(dc);
    SetBkMode(dc, TRANSPARENT);
    TextOutW(dc, 100, 100, u"Abc", 3);
    const uint32_t pixel = 0;
    const BITMAPINFO info{{sizeof(BITMAPINFOHEADER), 1, 1, 1, 32, BI_RGB, 0, 0, 0, 0, 0}, {}};
    // 1000 pixels are 120 points, so the picture starts at 134.16 and its lower edge is 72
    // further, at 206.16. The height is negative because pictures in a PDF stand with y upwards.
    StretchDIBits(dc, 1000, 1000, 600, 600, 0, 0, 1, 1, &pixel, &info, DIB_RGB_COLORS, SRCCOPY);
    // The clip starts at 60 + 14.16 = 74.16 and is 600 by 1200 pixels, or 72 by 144 points.
    const HGDIOBJ region = CreateRectRgn(500, 500, 1100, 1700);
    SelectClipRgn(dc, region);
    Rectangle(dc, 0, 0, 2000, 2000);
    for (const HGDIOBJ tool : {pen, brush, region}) DeleteObject(tool);
    ASSERT_GT(EndPage(dc), 0);
    ASSERT_GT(EndDoc(dc), 0);
    const std::string page = ReadPage("plan.pdf");
    for (const char* const part :
         {"1 0 0 RG", "3 w", "14.219 14.219 m 86.219 158.219 l S",
          "0 0 1 rg /a0 gs\n26.16 14.16 m 86.16 158.16 l 14.16 86.16 l h\n158.16 14.16 m 230.16 14.16 l", "f*",
          "(Abc)Tj", "72 0 0 -72 134.16 206.16 cm", "74.16 74.16 72 144 re W n"})
        EXPECT_NE(page.find(part), page.npos) << part << " is missing in\n" << page;
}

TEST_F(Printer, TakesLettersThatAFaceLacksFromAnother) {
    ASSERT_GT(Start(dc), 0);
    ASSERT_GT(StartPage(dc), 0);
    const HGDIOBJ font = CreateFontW(-100, 0, 0, 0, 400, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, u"Liberation Sans");
    SelectObject(dc, font);
    // The umbrella between the two letters is not in the chosen face, so the page has to use two
    // fonts, which the names below show.
    TextOutW(dc, 100, 100, u"A\u2602B", 3);
    DeleteObject(font);
    ASSERT_GT(EndPage(dc), 0);
    ASSERT_GT(EndDoc(dc), 0);
    const std::string page = ReadPage("plan.pdf");
    EXPECT_NE(page.find("/f-0-"), page.npos) << page;
    EXPECT_NE(page.find("/f-1-"), page.npos) << page;
}

TEST_F(Printer, WritesAFileForEachCopy) {
    for (int copy = 0; copy < 2; ++copy) {
        EXPECT_GT(Start(dc), 0);
        // The refused start must leave the open document as it was, since its page and end still
        // succeed.
        EXPECT_LE(Start(dc), 0) << "one document at a time";
        EXPECT_GT(StartPage(dc), 0);
        EXPECT_GT(EndPage(dc), 0);
        EXPECT_GT(EndDoc(dc), 0);
    }
    EXPECT_TRUE(fs::exists(folder / "plan.pdf"));
    // The same name is printed to twice; the second copy gets a number instead of replacing the
    // first.
    EXPECT_TRUE(fs::exists(folder / "plan 2.pdf"));
}

TEST_F(Printer, LeavesNothingOfWhatDidNotGoWell) {
    EXPECT_LE(StartPage(dc), 0);
    EXPECT_LE(EndDoc(dc), 0);
    // Drawn outside any document, this must leave no trace.
    Rectangle(dc, 0, 0, 100, 100);
    EXPECT_GT(Start(dc), 0);
    EXPECT_GT(StartPage(dc), 0);
    Rectangle(dc, 0, 0, 100, 100);
    EXPECT_GT(AbortDoc(dc), 0);
    EXPECT_GT(Start(dc), 0);
    EXPECT_GT(StartPage(dc), 0);
    // Deleting the context in the middle of a document has to discard it, as AbortDoc does.
    EXPECT_TRUE(DeleteDC(dc));
    EXPECT_EQ(GetFiles(), "");

    // A new context for the rest of the test, which TearDown will delete.
    dc = CreatePrinterDC(false);
    // The folder in this path does not exist. The context is made before the path is set, so the
    // failure shows that the file is opened by StartDocW.
    SetPrinterFile(ToUtf16((folder / "missing" / "plan.pdf").string()).c_str());
    EXPECT_LE(Start(dc), 0);
    const HDC screen = CreateDCW(u"DISPLAY", nullptr, nullptr, nullptr);
    EXPECT_LE(Start(screen), 0);
    DeleteDC(screen);
}

TEST_F(Printer, TakesAnyCoordinate) {
    ASSERT_GT(Start(dc), 0);
    ASSERT_GT(StartPage(dc), 0);
    // The differences between these points do not fit into an int, so they must not be computed as
    // such.
    const POINT far[] = {{INT_MIN, INT_MIN}, {INT_MAX, INT_MAX}, {INT_MIN, 0}};
    Polyline(dc, far, 3);
    Polygon(dc, far, 3);
    // Negative, tiny and huge heights, each turned by 300 tenths of a degree.
    for (int size : {INT_MIN, 1, 100, 8000, INT_MAX}) {
        const HGDIOBJ font = CreateFontW(size, 0, 300, 0, 0, 0, true, true, 0, 0, 0, 0, 0, u"DejaVu Sans"),
                      old = SelectObject(dc, font);
        // U+FFFE is not a character, so no face can be expected to have it.
        TextOutW(dc, 10, 10, u"Far\uFFFE", 4);
        TextOutW(dc, INT_MAX, INT_MIN, u"Far", 3);
        // The font is taken out of the context before it is deleted.
        SelectObject(dc, old);
        DeleteObject(font);
    }
    SetPixelV(dc, 5, 5, 0);
    // A printer cannot be read back, so the answer is CLR_INVALID.
    EXPECT_EQ(GetPixel(dc, 5, 5), 0xFFFFFFFF);
    PatBlt(dc, 0, 0, 100, 100, DSTINVERT);
    // A bitmap can be selected into a memory context only.
    EXPECT_EQ(SelectObject(dc, CreateCompatibleBitmap(dc, 1, 1)), nullptr);
    EXPECT_GT(EndPage(dc), 0);
    EXPECT_GT(EndDoc(dc), 0);
    // The diagonal, through both corners of what can be printed on.
    const std::string page = ReadPage("plan.pdf");
    // A division by zero or an overflow on the way would show up as "nan" in the page.
    EXPECT_EQ(page.find("nan"), page.npos);
    EXPECT_NE(page.find(" l S"), page.npos);
}

TEST_F(Printer, IsTheDefaultWithoutAsking) {
    // PD_RETURNDEFAULT answers without showing a dialog, and PD_RETURNDC makes a context that the
    // caller has to delete.
    PRINTDLGW dialog{sizeof dialog, nullptr, nullptr, nullptr, nullptr, PD_RETURNDEFAULT | PD_RETURNDC};
    EXPECT_TRUE(PrintDlgW(&dialog));
    EXPECT_GT(GetDeviceCaps(dialog.hDC, HORZRES), 0);
    EXPECT_TRUE(DeleteDC(dialog.hDC));
    GlobalFree(dialog.hDevNames);
}
