// print_bench.cpp: a drawing with many lines as a PDF, and through the clipboard.
#include "commands/clipboard.h"
#include "database/block.h"
#include "database/drawing.h"
#include "database/file.h"
#include "foundation/handle.h"
#include "morvelant.h"
#include "morvelant_windows.h"
#include "ratio.h"

#include <cairo-pdf.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <random>
#include <string>
#include <vector>

namespace {

// Times two jobs on random lines against a floor each, and ends with 0 when both stay within their
// limits and the results are complete. First 100,000 lines are printed to a PDF and compared with
// Cairo writing them as one path. Then 50,000 lines are copied from a window and pasted into
// another drawing, against saving and loading a drawing in memory. The second half needs its
// order: the copy leaves the clipboard that the paste reads, and the floor of the copy fills the
// image that the later floor loads.
struct Ends {
    double x1, y1, x2, y2;
};

/// All over an area of 190 by 270.
std::vector<Ends> MakeLines(int count) {
    // The fixed seed gives the same lines in each run. Starts stay below 180 and 260 and the
    // offsets below 10, so no line leaves the 190 by 270 area.
    std::mt19937 random(5);
    std::uniform_real_distribution<double> x(0, 180), y(0, 260), way(1, 10);
    std::vector<Ends> lines;
    for (int i = 0; i < count; ++i) {
        const double from_x = x(random), from_y = y(random);
        lines.push_back({from_x, from_y, from_x + way(random), from_y + way(random)});
    }
    return lines;
}

void* MakeDrawing(const std::vector<Ends>& lines) {
    void* const drawing = qmCreateDrawing();
    void* const model = qmDrwGetFirstObject(drawing, 5);
    for (const Ends& line : lines) qmBlockAddLine(model, line.x1, line.y1, line.x2, line.y2);
    qmDrwRegenViews(drawing, nullptr);
    return drawing;
}

/// The same lines in one path.
void WriteWithCairo(const std::vector<Ends>& lines, const std::string& file) {
    // Points for one millimetre, about 2.83, so the 210 by 297 page becomes about 595 by 842
    // points. After the scale below, the coordinates and the line width of 0.25 are millimetres
    // too.
    constexpr double point = 72 / 25.4;
    cairo_surface_t* const surface = cairo_pdf_surface_create(file.c_str(), 210 * point, 297 * point);
    cairo_t* const context = cairo_create(surface);
    cairo_scale(context, point, point);
    cairo_set_line_width(context, 0.25);
    for (const Ends& line : lines) {
        cairo_move_to(context, line.x1, line.y1);
        cairo_line_to(context, line.x2, line.y2);
    }
    cairo_stroke(context);
    cairo_destroy(context);
    cairo_surface_finish(surface);
    cairo_surface_destroy(surface);
}

}  // namespace

int main() {
    // Has to come before qmInitialize, so that nothing started from there on finds a display in
    // the environment.
    unsetenv("DISPLAY");
    qmInitialize();
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("print-bench-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    bool good = true;
    {
        const std::vector<Ends> lines = MakeLines(100'000);
        void* const drawing = MakeDrawing(lines);
        void* const view = qmDrwGetFirstObject(drawing, 7);
        const std::u16string file = (folder / "plan.pdf").u16string();
        bool printed = true;
        // A failure sticks: once printed is false, the && skips the later prints, and the flag is
        // joined to the result after the timing.
        const auto print = [&] {
            SetPrinterFile(file.c_str());
            printed = printed && qmViewPrint(view, nullptr, 0, 0, 190, 270, 1, 0, 0);
        };
        good = PrintRatio("100,000 lines as a PDF", 3, print, [&] { WriteWithCairo(lines, folder / "cairo.pdf"); }) &&
               printed;
        qmDeleteDrawing(drawing);
    }
    {
        void* const drawing = MakeDrawing(MakeLines(50'000));
        void* const target = qmCreateDrawing();
        WNDCLASSW made{};
        made.lpszClassName = u"Bench";
        made.lpfnWndProc = DefWindowProcW;
        RegisterClassW(&made);
        const HWND host =
            CreateWindowExW(0, u"Bench", u"", WS_VISIBLE, 0, 0, 800, 600, nullptr, nullptr, nullptr, nullptr);
        void* const window = qmCreateWindow(host, 0, 0, 0, 800, 600);
        void* const model = qmDrwGetFirstObject(drawing, 5);
        const QmDrawing& source = *KwFromHandle<QmDrawing>(drawing, SignDrawing);
        QmWindow& shown = *KwFromHandle<QmWindow>(window, SignWindow);

        // The call without a buffer returns the size needed; the later saves then fill a buffer of
        // just that size.
        std::vector<char> image(static_cast<size_t>(qmDrwSaveMem(drawing, nullptr, 0)));
        const auto save = [&] { qmDrwSaveMem(drawing, image.data(), static_cast<int32_t>(image.size())); };
        qmWndSelectView(window, qmDrwGetFirstObject(drawing, 7));
        const auto select = [&] {
            for (void* line = qmBlockGetFirstEnt(model); line; line = qmBlockGetNextEnt(model, line))
                qmBlockSelectEnt(model, line, 1);
        };
        good &= PrintRatio(
            "copying 50,000 lines", 3, [&] { CmdCopySelToClipboard(shown, false); }, save, 9, select);

        void* const loaded = qmCreateDrawing();
        const auto load = [&] { qmDrwLoadMem(loaded, image.data(), nullptr); };
        const auto clear = [&] {
            qmWndSelectView(window, nullptr);
            qmDrwNew(target, u"", nullptr);
            qmWndSelectView(window, qmDrwGetFirstObject(target, 7));
        };
        CGePoint corner;
        uint32_t pasted = 0;
        // The count is taken inside the call, because PrintRatio runs clear once more before the
        // last load, and the window then shows a new drawing.
        const auto paste = [&] {
            PasteFromClipboard(shown, &corner);
            pasted = shown.GetBlock()->selection.GetCount();
        };
        good &= PrintRatio("pasting them", 3, paste, load, 9, clear);
        good &= pasted == source.GetModelSpace()->CountNonErased();
    }
    std::filesystem::remove_all(folder);
    return !good;
}
