// block_edit_bench.cpp: how soon the model is back after a block was edited in place, in a drawing with many layouts.
#include "api/arguments.h"
#include "database/block_table.h"
#include "morvelant.h"
#include "ratio.h"
#include "view/window.h"

#include <cstdlib>

// Lays short diagonals in rows of 300. Integer division picks the row: i = 601 runs from (1, 2) to
// (2, 3).
static void AddLines(void* block, int count) {
    for (int i = 0; i < count; ++i) qmBlockAddLine(block, i % 300, i / 300, i % 300 + 1, i / 300 + 1);
}

int main() {
    // Removed before qmInitialize and the first window, so that code which looks for an X display
    // afterwards finds none named.
    unsetenv("DISPLAY");
    qmInitialize();
    void* const drawing = qmCreateDrawing();
    void* const model = qmDrwGetFirstObject(drawing, TableBlock);
    void* const symbol = qmDrwAddBlock(drawing, u"Symbol", 0, 0);
    AddLines(symbol, 10);
    // Property 1355 of the new paper view yields the block that the lines and references below are
    // added to.
    const auto add_sheet = [&] { return qmPropGetHandle(qmDrwAddViewPaper(drawing, u"", 0, 0, 297, 210), 1355); };
    for (int i = 0; i < 20; ++i) {
        void* const sheet = add_sheet();
        // Twenty sheets hold 60,000 lines and 200 references to the symbol, more than the 40,000
        // lines of the model. Making them anew as well would therefore show in the ratio.
        AddLines(sheet, 3'000);
        for (int k = 0; k < 10; ++k) qmBlockAddBlockRef(sheet, symbol, k, k, 1, 0);
    }
    AddLines(model, 40'000);
    qmDrwRegenViews(drawing, nullptr);
    QmDbView& view = *AsBlock(model)->drawing->views->GetFirst();
    // A second view of the block that the first one shows, so refreshing it costs what the model
    // alone costs.
    QmDbView& same = *view.drawing->views->AddView(u"*", view.block);

    WNDCLASSW made{};
    made.lpszClassName = u"Bench";
    made.lpfnWndProc = DefWindowProcW;
    RegisterClassW(&made);
    const HWND host =
        CreateWindowExW(0, u"Bench", u"", WS_VISIBLE, 0, 0, 1920, 1080, nullptr, nullptr, nullptr, nullptr);
    void* const handle = qmCreateWindow(host, 0, 0, 0, 1920, 1080);
    qmWndSelectView(handle, KwToHandle(&view));
    QmWindow& window = *KwFromHandle<QmWindow>(handle, SignWindow);
    return !PrintRatio(
        "a block edit ended; the model alone made anew", 1.5, [&] { ViewWndEndBlockEdit(window); },
        [&] { same.Refresh(); }, 15,
        [&] {
            // An edit has to be open before ViewWndEndBlockEdit can end it, and the other view has
            // to forget its display so that Refresh starts from nothing.
            ViewWndBeginBlockEdit(window, AsBlock(symbol));
            same.ForgetDisplay();
        });
}
