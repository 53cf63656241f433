// blocks_bench.cpp: a library of 2,000 symbols with a site plan of 100,000 lines among them: looking at the plan in the list
// of blocks, and inserting it, against drawing it once.
#include "api/arguments.h"
#include "commands/dialogs.h"
#include "commands/insert.h"
#include "database/block_table.h"
#include "dialogs/grid.h"
#include "morvelant.h"
#include "platform/dialogs/dialog_box.h"
#include "ratio.h"
#include "view/paint.h"

#include <cstdlib>

namespace {

constexpr int Symbols = 2000, Lines = 100'000;

void AddLines(void* block, int count) {
    for (int i = 0; i < count; ++i) qmBlockAddLine(block, i % 300, i / 300, i % 300 + 1, i / 300 + 1);
}

/// A view of a block, of its own.
struct Plain {
    // The view has its own display and bitmap, so painting it leaves the dialog and the window
    // under test alone.
    CDorvaView view;
    HDC dc = CreateCompatibleDC(nullptr);
    HGDIOBJ bitmap;

    Plain(const QmDrawing& drawing, SIZE size)
        : view(&drawing.header), bitmap(CreateCompatibleBitmap(nullptr, size.cx, size.cy)) {
        // Without this, GDI would paint into the one-pixel bitmap that a new memory DC starts
        // with.
        SelectObject(dc, bitmap);
        view.grid_on = false;
        view.SetPixelSize(size.cx, size.cy);
    }
    // Clears first, so that repeated calls start from an empty display.
    void Regen(QmDbBlock& block) {
        view.ClearDisplay();
        block.RegenAll(view, nullptr, false);
    }
    void Paint() {
        view.ZoomExtents(false);
        QmPaintCtx request;
        request.dc = dc;
        view.Paint(request);
    }
};

// Shared by main and the two functions that DriveIdle is given. Plan has to be set before either
// runs, and Fine carries their verdicts to the exit code.
void* Drawing = nullptr;
QmDbBlock* Plan = nullptr;
bool Fine = true;

// Runs while DgBlocks has its dialog open, which is why main hands it to DriveIdle before that
// call.
BOOL MeasureDialog(void*) {
    // #32770 is the class name that Windows gives to dialogs.
    const HWND dialog = FindWindowExW(nullptr, nullptr, u"#32770", nullptr);
    const HWND picture = GetDlgItem(dialog, 211);
    // The cast is unchecked, so control 103 has to be a CKwGrid.
    auto& grid = static_cast<CKwGrid&>(*Control::Find(GetDlgItem(dialog, 103)));
    RECT place{};
    GetClientRect(picture, &place);
    Plain plain(*Plan->drawing, {place.right, place.bottom});
    // UpdateWindow sends the pending paint message at once, so the painting falls within the
    // measured time and does not wait for the message loop.
    const auto show = [&](const char16_t* name) {
        grid.ChooseValue(name);
        UpdateWindow(picture);
    };
    Fine &= PrintRatio(
        "choose the plan in the list; draw it once", 1.3, [&] { show(u"Plan"); },
        [&] {
            // The yardstick both regenerates and paints, because a newly chosen block needs both.
            plain.Regen(*Plan);
            plain.Paint();
        },
        15,
        [&] {
            // Both begin without memory of their own.
            plain.view.ClearDisplay();
            // Choosing another block makes the next choice of the plan a real change.
            show(u"Symbol 7");
        });
    // The next measurement repaints a picture that is already there, so the plan has to be chosen
    // before it starts.
    show(u"Plan");
    Fine &= PrintRatio(
        "paint its picture again; paint it plainly", 1.6,
        [&] {
            // The name is the one already chosen, and UpdateWindow sends nothing for a window
            // without an invalid region, so the whole picture is invalidated first.
            InvalidateRect(picture, nullptr, true);
            show(u"Plan");
        },
        [&] { plain.Paint(); }, 15);
    return false;
}

// Runs during command 214, while the plan hangs at the cursor. It regenerates its own view once,
// outside the measurement, so that the yardstick is painting alone.
BOOL MeasureInsertion(void* window) {
    const HWND hwnd = qmPropGetHandle(window, 308);
    RECT place{};
    GetClientRect(hwnd, &place);
    Plain plain(*Plan->drawing, {place.right, place.bottom});
    plain.Regen(*Plan);
    int x = 100;
    // x goes up with each message, so the mouse really moves. The low word holds x and the high
    // word y: the first message says (101, 100).
    Fine &= PrintRatio(
        "the mouse moves with the plan; paint it plainly", 2,
        [&] { SendMessageW(hwnd, WM_MOUSEMOVE, 0, ++x | 100 << 16); }, [&] { plain.Paint(); }, 15);
    return false;
}

}  // namespace

int main() {
    unsetenv("DISPLAY");
    qmInitialize();
    Drawing = qmCreateDrawing();
    for (int i = 0; i < Symbols; ++i) AddLines(qmDrwAddBlock(Drawing, FormatText(u"Symbol %d", i).c_str(), 0, 0), 10);
    void* const plan = qmDrwAddBlock(Drawing, u"Plan", 0, 0);
    AddLines(plan, Lines);
    Plan = AsBlock(plan);

    DriveIdle(MeasureDialog, nullptr);
    QmDbBlock* chosen = nullptr;
    DgBlocks(nullptr, *Plan->drawing, chosen, false);

    WNDCLASSW made{};
    made.lpszClassName = u"Bench";
    made.lpfnWndProc = DefWindowProcW;
    RegisterClassW(&made);
    const HWND host =
        CreateWindowExW(0, u"Bench", u"", WS_VISIBLE, 0, 0, 1920, 1080, nullptr, nullptr, nullptr, nullptr);
    void* const window = qmCreateWindow(host, 0, 0, 0, 1920, 1080);
    qmWndSelectView(window, qmDrwGetFirstObject(Drawing, 7));
    qmWndZoomRect(window, 0, 0, 600, 340);
    // The plan is put into property 5301 and MeasureInsertion into DriveIdle before the command
    // starts, since both are needed while it runs.
    qmPropPutHandle(nullptr, 5301, plan);
    DriveIdle(MeasureInsertion, window);
    qmWndExeCommand(window, 214, 2);
    DriveReset();
    // The window goes before the drawing whose view it shows.
    qmDeleteWindow(window);
    qmDeleteDrawing(Drawing);
    return !Fine;
}
