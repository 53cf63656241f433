// print_test.cpp: views on paper: with a ruler, from the dialog, and with a preview.
#include "view/print.h"

#include "database/view.h"
#include "foundation/engine.h"
#include "foundation/handle.h"
#include "platform/graphics/gdi.h"
#include "platform/system/utf.h"
#include "tests/dialogs/dialog_scene.h"
#include "tests/platform/pdf.h"
#include "view/printer.h"

#include <cmath>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

namespace {

/// Lines on a page in millimetres from its upper left corner.
struct PrintedLine {
    double x1, y1, x2, y2;
};

// The test owns the printer's output from constructor to destructor. SetPrinterFile sends paper to
// plan.pdf in a folder of its own, and null takes that back. Tests queue answers with DriveAnswer
// or Plan before they run the command that asks, then read the outcome from the file or the
// window.
class Printing : public DialogScene {
protected:
    const fs::path folder = engine.folder / "prints", file = folder / "plan.pdf";

    // The folder has to be there before anything is printed into it, and CountFiles walks through
    // it even when nothing was.
    Printing() {
        fs::create_directories(folder);
        SetPrinterFile(ToUtf16(file.string()).c_str());
    }
    ~Printing() override { SetPrinterFile(nullptr); }

    QmDbView& View() const { return *static_cast<QmDbView*>(KwFromHandle<QmDbTableRecord>(view, TagRecord)); }
    QmPrintSettings& Settings() const { return View().page->print; }
    // Counts the entries of the folder itself, so whatever a test puts there besides plan.pdf
    // counts too.
    size_t CountFiles() const {
        return static_cast<size_t>(std::distance(fs::directory_iterator(folder), fs::directory_iterator()));
    }
    /// What has been printed last, which is forgotten then.
    std::vector<PrintedLine> TakeLines() {
        std::istringstream page(ReadPdfPage(file));
        std::vector<PrintedLine> lines;
        double from[2] = {}, to[2] = {};
        std::string x, y;
        // The step runs after a continue as well, so x and y are the two words before the current
        // one. With "10 20 m", x is "10" and y is "20" when the m comes up.
        for (std::string word; page >> word; x = std::exchange(y, word)) {
            if (word != "m" && word != "l") continue;
            // An m sets the start and an l the end. The start is not moved on by an l, so a line
            // begins at the last m.
            double* point = word == "m" ? from : to;
            // A PDF counts in points, 72 to the inch, so 72 becomes 25.4 mm.
            point[0] = std::atof(x.c_str()) / 72 * 25.4;
            point[1] = std::atof(y.c_str()) / 72 * 25.4;
            if (word == "l") lines.push_back({from[0], from[1], to[0], to[1]});
        }
        // With the file gone, a later call cannot read the same page again. A second copy, such as
        // "plan 2.pdf", stays in the folder.
        fs::remove(file);
        SetPrinterFile(ToUtf16(file.string()).c_str());
        return lines;
    }
    void Print(int32_t parameter = 0) { qmWndExeCommand(window, 7, parameter); }
};

}  // namespace

TEST_F(Printing, MeasuresRightWithARuler) {
    qmBlockAddLine(model, 0, 25, 100, 25);
    qmDrwRegenViews(drawing, nullptr);
    // The picture in the window and property 1373 are kept here, as printing borrows the view and
    // has to give both back unchanged.
    const std::string before = Shown();
    const double pixel = Real(view, 1373);
    ASSERT_EQ(qmViewPrint(view, nullptr, 0, 0, 100, 50, 1, 10, 10), 1);
    std::vector<PrintedLine> lines = TakeLines();
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_NEAR(lines[0].x2 - lines[0].x1, 100, 0.1);
    // The printer leaves about 5 mm free at the edge and the offset adds 10, which makes 15.
    EXPECT_NEAR(lines[0].x1, 15, 0.1);
    // From the top: 5 mm of margin, 10 of offset, and the 25 units between the upper side of the
    // box at y 50 and the line at y 25.
    EXPECT_NEAR(lines[0].y1, 40, 0.1);
    EXPECT_EQ(Shown(), before);
    EXPECT_EQ(Real(view, 1373), pixel);

    // On a device of the host that lies, the offsets turn with the sheet.
    const HDC lying = CreatePrinterDC(true);
    ASSERT_EQ(qmViewPrint(view, lying, 0, 0, 100, 50, 2, 10, 30), 1);
    DeleteDC(lying);
    lines = TakeLines();
    ASSERT_EQ(lines.size(), 1u);
    // The second offset, 30, now counts from the left: 5 + 30 = 35. At scale 2 the 100 units are
    // 200 mm long and end at 235.
    EXPECT_NEAR(lines[0].x1, 35, 0.1);
    EXPECT_NEAR(lines[0].x2, 235, 0.1);
    // The first offset, 10, counts up from the lower edge of the 210 mm high sheet. The line is 25
    // units above the bottom of the box, which are 50 mm at scale 2.
    EXPECT_NEAR(lines[0].y1, 210 - 5 - 10 - 50, 0.1);

    // At scale 4 the line takes 400 mm, which needs this wider sheet: with 5 mm free on either
    // side there are 410.
    const HDC large = CreatePaperDC(420, 297);
    ASSERT_EQ(qmViewPrint(view, large, 0, 0, 100, 50, 4, 0, 0), 1);
    DeleteDC(large);
    lines = TakeLines();
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_NEAR(lines[0].x2 - lines[0].x1, 400, 0.1);
}

TEST_F(Printing, LeavesOutLayersAlsoInBlocks) {
    void* const walls = qmDrwAddLayer(drawing, u"Walls", u"red", nullptr, 25);
    void* const help = qmDrwAddLayer(drawing, u"Help", u"red", nullptr, 25);
    void* const zero = qmPropGetHandle(drawing, 531);
    // Property 1134 keeps a layer off the paper. Layer 0, which is property 531 of the drawing,
    // gets it as well, to show that its own setting does not count inside a block.
    for (void* layer : {help, zero}) ASSERT_EQ(qmPropPutBool(layer, 1134, 1), 1);
    void* const door = qmDrwAddBlock(drawing, u"Door", 0, 0);
    double length = 0;
    for (void* layer : {walls, help, zero}) {
        length += 10;
        // The length tells the lines apart later: 10 is on Walls, 20 on Help and 30 on layer 0.
        qmPropPutHandle(qmBlockAddLine(door, 0, length, length, length), 3013, layer);
    }
    qmPropPutHandle(qmBlockAddBlockRef(model, door, 0, 0, 1, 0), 3013, walls);
    qmDrwRegenViews(drawing, nullptr);
    ASSERT_EQ(qmViewPrint(view, nullptr, 0, 0, 100, 50, 1, 0, 0), 1);
    std::string printed;
    // At scale 1 a unit is a millimetre, so the rounded lengths are those given above.
    for (const PrintedLine& line : TakeLines()) printed += std::to_string(std::lround(line.x2 - line.x1)) + " ";
    EXPECT_EQ(printed, "10 30 ") << "what is on layer 0 is on that of the reference";
}

// The line sits three references deep: Room in the model, Table in Room, Chair in Table. Only the
// reference to Table is put on Furniture, so what happens to that layer must reach the line
// although the line itself is on Wood.
TEST_F(Printing, ShowsAReferenceInsideABlockAsItsLayerSays) {
    Zoom();
    void* const furniture = qmDrwAddLayer(drawing, u"Furniture", u"red", nullptr, 25);
    void* const wood = qmDrwAddLayer(drawing, u"Wood", u"red", nullptr, 25);
    void* inner = qmDrwAddBlock(drawing, u"Chair", 0, 0);
    qmPropPutHandle(qmBlockAddLine(inner, 0, 0, 100, 0), 3013, wood);
    // Each round wraps the block before it, so that inner ends up as Room. The reference to Chair
    // in Table gets no layer here and stays on layer 0.
    for (const char16_t* name : {u"Table", u"Room"}) {
        void* const outer = qmDrwAddBlock(drawing, name, 0, 0);
        void* const reference = qmBlockAddBlockRef(outer, inner, 0, 0, 1, 0);
        if (name[0] == 'R') qmPropPutHandle(reference, 3013, furniture);
        inner = outer;
    }
    qmPropPutHandle(qmBlockAddBlockRef(model, inner, 20, 50, 1, 0), 3013, wood);
    qmDrwRegenViews(drawing, nullptr);
    // On the screen and on paper.
    const auto shows = [&] {
        qmWndRedraw(window);
        Rest();
        qmViewPrint(view, nullptr, 0, 0, 200, 100, 1, 0, 0);
        // The line runs from x 20 to 120 at y 50, so one pixel lies on it and the other beside it.
        // Comparing the two needs no knowledge of the colours. TakeLines also clears the page for
        // the next call.
        return std::pair(Pixel(70, 69) != Pixel(70, 80), TakeLines().size() == 1);
    };
    EXPECT_EQ(shows(), std::pair(true, true));
    // Property 1134 concerns paper alone, whereas 1135 set to 0 hides the layer on the screen too.
    qmPropPutBool(furniture, 1134, 1);
    EXPECT_EQ(shows(), std::pair(true, false));
    qmPropPutBool(furniture, 1134, 0);
    qmPropPutBool(furniture, 1135, 0);
    EXPECT_EQ(shows(), std::pair(false, false));
    qmPropPutBool(furniture, 1135, 1);
    EXPECT_EQ(shows(), std::pair(true, true));
    qmPropPutBool(qmPropGetHandle(drawing, 531), 1135, 0);
    EXPECT_EQ(shows(), std::pair(true, true)) << "a reference on layer 0 is on that of the outer one";
}

TEST_F(Printing, RefusesWhatMakesNoSense) {
    const double nan = std::nan("");
    // Besides zero, negative and undefined scales there are finite ones, so small or large that no
    // size on paper comes of them.
    for (const double scale : {0.0, -1.0, nan, 1e-300, 1e90, 1e99})
        EXPECT_EQ(qmViewPrint(view, nullptr, 0, 0, 100, 50, scale, 0, 0), 0) << scale;
    EXPECT_EQ(qmViewPrint(view, nullptr, nan, 0, 100, 50, 1, 0, 0), 0);
    // Out at 1e17 neighbouring doubles are 16 apart, so the box cannot even be 100 wide: its right
    // side becomes 1e17 + 96.
    EXPECT_EQ(qmViewPrint(view, nullptr, 1e17, 0, 1e17 + 100, 50, 1, 0, 0), 0);
    EXPECT_EQ(qmViewPrint(drawing, nullptr, 0, 0, 100, 50, 1, 0, 0), 0);
    const HDC screen = GetDC(nullptr);
    EXPECT_EQ(qmViewPrint(view, screen, 0, 0, 100, 50, 1, 0, 0), 0) << "no printer";
    ReleaseDC(nullptr, screen);
    // A refusal has to come before the file is begun, or an empty one would be left here.
    EXPECT_EQ(CountFiles(), 0u);
    // The printer is shared, so its device is only taken away for this one call and put back after
    // it.
    const HDC printer = std::exchange(::Printer->dc, nullptr);
    EXPECT_EQ(qmViewPrint(view, nullptr, 0, 0, 100, 50, 1, 0, 0), 0);
    ::Printer->dc = printer;
}

TEST_F(Printing, LeavesTheViewAloneWhenItFails) {
    const std::string before = Shown();
    // This device can be opened but fails each write for lack of space, so printing breaks down on
    // the way. The missing folder below makes it fail at the start.
    SetPrinterFile(u"/dev/full");
    EXPECT_EQ(qmViewPrint(view, nullptr, 0, 0, 100, 50, 1, 0, 0), 0);
    SetPrinterFile(ToUtf16((folder / "missing" / "plan.pdf").string()).c_str());
    Print(1);
    EXPECT_EQ(Shown(), before);
    QUESTION question{};
    EXPECT_TRUE(DriveAsked(&question)) << "the user hears of it";
}

TEST_F(Printing, FitsOnThePaper) {
    // The width decides in the first three cases: 400 units at 0.49956 are 199.8 mm, just within
    // 210 less 5 on either side, and at 0.71705 they are 286.8 of 297. A height of zero must not
    // be divided by, and a rectangle without any size keeps the scale it had.
    const struct {
        const char* name;
        CGeRect rect;
        bool lies;
        double scale;
    } cases[] = {
        {"upright", {0, 0, 400, 200}, false, 0.49956},
        {"lying", {0, 0, 400, 200}, true, 0.71705},
        {"a single line", {0, 0, 400, 0}, false, 0.49956},
        {"nothing", {5, 5, 5, 5}, false, 7},
    };
    for (const auto& [name, rect, lies, scale] : cases) {
        DriveAnswer(ASK_PRINTER, lies ? 2 : 1, nullptr);
        ASSERT_TRUE(ViewChoosePrinter(host, ViewPaperDefault()));
        QmPrintSettings print;
        print.rect = rect;
        // A value that no fit gives, so it shows whether the scale has been replaced or, for
        // "nothing", left alone.
        print.scale = 7;
        ViewFitPrint(print);
        EXPECT_NEAR(print.scale, scale, 1e-5) << name;
        // What is centred has as much to one side as to the other.
        const CGeRect around = ViewGetPreviewPrintableBox(print);
        EXPECT_NEAR(around.GetCenter().x, rect.GetCenter().x, 1e-9) << name;
        EXPECT_NEAR(around.GetCenter().y, rect.GetCenter().y, 1e-9) << name;
        // The box of the paper is in units of the drawing, so the scale turns its width back into
        // millimetres.
        EXPECT_NEAR(ViewGetPreviewPaperBox(print).GetWidth() * print.scale, lies ? 297 : 210, 1e-9) << name;
    }
}

TEST_F(Printing, TakesTheChosenPaper) {
    DriveAnswer(ASK_PRINTER, 2, u"3");
    ASSERT_TRUE(ViewChoosePrinter(host, ViewPaperDefault()));
    EXPECT_EQ(::Printer->paper.code, 3);
    EXPECT_TRUE(::Printer->paper.landscape);
    EXPECT_TRUE(ViewChoosePrinter(host, ViewPaperDefault())) << "who cancels";
    EXPECT_EQ(::Printer->paper.code, 3) << "keeps it";
    // Code 0 stands for a sheet given by its measures, here 300 by 1500 mm.
    DriveAnswer(ASK_PRINTER, 1, u"0");
    ASSERT_TRUE(ViewChoosePrinter(host, {0, false, 300, 1500}));
    EXPECT_NEAR(::Printer->paper.height, 1500, 0.1) << "a sheet of its own";
    DriveAnswer(ASK_PRINTER, 1, nullptr);
    ASSERT_TRUE(ViewChoosePrinter(host, {0, false, 300, 1500}));
    EXPECT_EQ(::Printer->paper.code, 5);
}

TEST_F(Printing, AsksWhatAndHowLarge) {
    qmBlockAddLine(model, 0, 0, 100, 0);
    qmBlockAddLine(model, 0, 50, 100, 50);
    qmDrwRegenViews(drawing, nullptr);
    Plan({[this] {
        SavePicture(GetDialog(), "print");
        EXPECT_EQ(GetText(107), u"210.00 x 297.00 mm,  Book");
        EXPECT_EQ(GetText(111), u"L=4.98  T=5.00  R=5.00  B=4.98");
        EXPECT_EQ(GetText(121), u"Extents");
        PressButton(145);
        Type(143, u"1");
        Type(144, u"2");
        // At 1 : 2 the 100 units take 50 mm. Between the margins there are 210 - 4.98 - 5.00 =
        // 200.02 mm, which leaves 150.02, and half of that is 75.01.
        EXPECT_EQ(GetText(153), u"75.01") << "in the middle";
        PressButton(152);
        Type(153, u"20");
        Type(155, u"30");
        Type(162, u"2");
        SavePicture(GetDialog(), "print-free");
        PressButton(IDOK);
    }});
    Print();
    // This has to be counted before TakeLines removes the first copy.
    EXPECT_EQ(CountFiles(), 2u) << "a file for each copy";
    const std::string first = file.string(), second = (folder / "plan 2.pdf").string();
    EXPECT_TRUE(ToUtf8(View().command_history).ends_with("Printed: " + first + "\r\nPrinted: " + second))
        << "the user learns where they are";
    const std::vector<PrintedLine> lines = TakeLines();
    ASSERT_EQ(lines.size(), 2u) << "all that there is, although nobody has chosen it from the list";
    EXPECT_NEAR(lines[0].x1, 25, 0.1);
    EXPECT_NEAR(lines[0].x2, 75, 0.1);
    // The upper line lies 5 mm of margin and 30 of offset below the edge. The smaller value is
    // taken so that the order of the lines does not matter.
    EXPECT_NEAR(std::min(lines[0].y1, lines[1].y1), 35, 0.1);
    EXPECT_EQ(Settings().scale, 0.5);
}

TEST_F(Printing, GoesOnWithAScaleInInches) {
    qmBlockAddLine(model, 0, 0, 4, 0);
    qmDrwRegenViews(drawing, nullptr);
    Settings().fit = false;
    // As with a drawing of which another program says how large it is.
    Settings().scale = 25.4 / 2;
    // With this property the dialog speaks of paper in inches, so 12.7 mm for a unit reads as 1.0
    // to 2.0.
    qmPropPutBool(nullptr, 115, true);
    Plan({[this] {
        EXPECT_EQ(GetText(143), u"1.0");
        EXPECT_EQ(GetText(144), u"2.0");
        Type(143, u"1,5");
        PressButton(IDOK);
    }});
    Print();
    const std::vector<PrintedLine> lines = TakeLines();
    ASSERT_EQ(lines.size(), 1u);
    // The comma counts as a decimal point: 1.5 inches for 2 units make 3 inches of the 4 units.
    EXPECT_NEAR(lines[0].x2 - lines[0].x1, 3 * 25.4, 0.1);
}

TEST_F(Printing, WritesHeightsOfTerrainsAsLargeAsOnTheScreen) {
    qmTinAddPoint(qmBlockAddTIN(model), 0, 0, 0, 5);
    qmDrwRegenViews(drawing, nullptr);
    ASSERT_EQ(qmViewPrint(view, nullptr, 0, 0, 100, 50, 5, 10, 10), 1);
    // The scale of 5 must not reach the text, whose height belongs to the paper and not to the
    // drawing.
    EXPECT_NE(ReadPdfPage(file).find("BT\n9 0 0 -9 "), std::string::npos) << "12 pixels are 9 points";
}

TEST_F(Printing, PrintsAWindowThatTheUserShows) {
    Zoom();
    qmBlockAddLine(model, 0, 60, 240, 60);
    qmDrwRegenViews(drawing, nullptr);
    DriveAnswer(ASK_DIALOG, 0, u"121=Window");
    // The click at 21, 21 is too close to the first to end the window, so 120, 100 becomes the
    // other corner. Then the dialog comes back with the choice kept.
    Plan({[this] { Click(20, 20); }, [this] { Click(21, 21); }, [this] { Click(120, 100); },
          [this] {
              EXPECT_EQ(GetText(121), u"Window");
              PressButton(IDOK);
          }});
    Print();
    EXPECT_EQ(Settings().rect, CGeRect(20, 20, 120, 100));
    const std::string page = ReadPdfPage(file);
    // These PDF operators add a rectangle, make it the clipping path and drop it without painting.
    EXPECT_NE(page.find(" re W n"), page.npos) << "nothing shows beside the window";
}

TEST_F(Printing, ShowsThePaperBeforehand) {
    qmBlockAddLine(model, 0, 0, 100, 50);
    qmDrwRegenViews(drawing, nullptr);
    DriveAnswer(ASK_DIALOG, 171, nullptr);
    Print();
    Rest();
    SavePicture(hwnd, "print-preview");
    const CGeRect paper = ViewGetPreviewPaperBox(Settings());
    // A point halfway up the left edge of the paper, where the preview draws its outline.
    const POINT edge = View().PointToPixel({paper.xmin, paper.GetCenter().y});
    EXPECT_EQ(Pixel(edge.x, edge.y), 0xFF0000u);
    EXPECT_EQ(qmWndExeCommand(window, 202, 0), 0);
    QUESTION question{};
    // Skips the questions asked before, such as the dialog itself, up to the message about the
    // refused command.
    while (DriveAsked(&question) && question.kind != ASK_MESSAGE) {
    }
    EXPECT_EQ(std::u16string(question.text), u"Command is not available at 'Print Preview' mode");

    // A click in the preview brings the dialog back, so its answer must be waiting beforehand.
    // This one asks for the preview again, hence still no file.
    DriveAnswer(ASK_DIALOG, 171, nullptr);
    RightClick(50, 50);
    Rest();
    EXPECT_EQ(CountFiles(), 0u);
    DriveAnswer(ASK_DIALOG, IDOK, nullptr);
    Press(VK_RETURN);
    Rest();
    EXPECT_EQ(CountFiles(), 1u);
    EXPECT_NE(Pixel(edge.x, edge.y), 0xFF0000u) << "the preview is over";
}

TEST_F(Printing, SurvivesWhatHostsDoMeanwhile) {
    qmBlockAddLine(model, 0, 0, 100, 50);
    DriveAnswer(ASK_DIALOG, 171, nullptr);
    Print();
    Plan({[this] {
        // The drawing goes while the dialog about it is open and after a preview of it. The
        // buttons pressed next must find nothing to work on.
        qmDeleteDrawing(drawing);
        PressButton(112);
        PressButton(IDOK);
    }});
    Print();
    Rest();
    // The members take over the new drawing, so that the rest of the test and the clean-up have
    // living handles. The model still belongs to the deleted one and is not used again.
    drawing = qmCreateDrawing();
    view = qmDrwGetFirstObject(drawing, 7);
    qmWndSelectView(window, view);
    Plan({[this] {
        qmDeleteWindow(window);
        PressButton(171);
    }});
    Print();
    EXPECT_EQ(CountFiles(), 0u);
}

TEST_F(Printing, MakesPicturesOfViews) {
    qmBlockAddLine(model, 0, 0, 100, 50);
    qmDrwRegenViews(drawing, nullptr);
    const fs::path picture = folder / "plan.bmp";
    Plan({[&] {
        PressButton(110);
        Type(102, ToUtf16(picture.string()).c_str());
        Type(125, u"254");
        // 254 dots to the inch are 10 to the millimetre, so 100 by 50 units become 1000 by 500
        // pixels.
        EXPECT_EQ(GetText(127), u"Size = 1000 x 500 pixels");
        SavePicture(GetDialog(), "export");
        PressButton(IDOK);
    }});
    qmWndExeCommand(window, 8, 0);
    // 54 bytes of headers and three for each pixel. A row has 3000 bytes, a multiple of four, and
    // needs no filling up.
    EXPECT_EQ(fs::file_size(picture), 54u + 1000 * 500 * 3);
    KwEngine().last_folder = folder.u16string();
    // Takes the first free name, so the window without a chosen name below has to propose the next
    // number.
    std::ofstream(folder / "Image001.png") << "another one";
    Plan({[&] {
        EXPECT_EQ(GetText(102), picture.u16string()) << "a chosen name stays";
        PressButton(IDCANCEL);
    }});
    qmWndExeCommand(window, 8, 0);
    void* const other = qmCreateWindow(host, 0, 0, 0, 240, 120);
    qmWndSelectView(other, view);
    Plan({[&] {
        EXPECT_TRUE(GetText(102).ends_with(u"/Image002.png"));
        PressButton(IDCANCEL);
    }});
    qmWndExeCommand(other, 8, 0);
    qmDeleteWindow(other);
    DriveAnswer(ASK_DIALOG, IDOK, u"125=0");
    qmWndExeCommand(window, 8, 0);
    QUESTION question{};
    // Each call overwrites the question, so the text is copied to keep the last one.
    std::u16string last;
    while (DriveAsked(&question)) last = question.text;
    EXPECT_EQ(last, u"Can not rasterize");
}
