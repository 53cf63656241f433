// layers_bench.cpp: the dialog of 5,000 layers in a drawing of a million entities, against what it has to know of them.
#include "api/arguments.h"
#include "commands/layer.h"
#include "database/block.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "database/view.h"
#include "dialogs/grid.h"
#include "morvelant.h"
#include "platform/dialogs/dialog_box.h"
#include "ratio.h"

#include <cstdlib>

namespace {

// Times the layer dialog on a drawing with 200 lines on each of 5,000 layers. DgLayersNoFilter
// opens the dialog, and the idle function Close paints its grid and calls Act if one is set. The
// first ratio sets plain opening against gathering the names, counts and descriptions; the second
// puts clicks into Act and compares with opening alone.
constexpr int Layers = 5000, Entities = 1'000'000;

/// Done while the dialog is open, before it closes.
void (*Act)(HWND grid) = nullptr;

// Finds the dialog by the class name that Windows gives to dialogs, so no other dialog may be
// open.
HWND FindGrid() { return GetDlgItem(FindWindowExW(nullptr, nullptr, u"#32770", nullptr), 159); }

BOOL Close(void*) {
    const HWND grid = FindGrid();
    SIZE size;
    int stride;
    DrivePicture(grid, &size, &stride);
    // Act is null in the first ratio and in the yardstick of the second.
    if (Act) Act(grid);
    return false;
}

}  // namespace

int main() {
    unsetenv("DISPLAY");
    qmInitialize();
    void* const handle = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(handle, TableBlock));
    QmDrawing& drawing = *model.drawing;
    QmDbView& view = *drawing.views->GetFirst();
    qmEventsEnable(false);
    std::vector<QmDbLayer*> layers;
    for (int i = 0; i < Layers; ++i)
        layers.push_back(drawing.layers->Add(FormatText(u"Floor %d, part %d", i % 7, i), 7, nullptr, 25));
    for (int i = 0; i < Entities; ++i)
        model.AddLine({0, 0}, {1.0 * i, 1})->layer = layers[static_cast<size_t>(i) % Layers];

    size_t letters = 0;
    // Counted as a change to the drawing, so that each run has to count the uses of layers again.
    const auto forget_uses = [&] { ++drawing.change_count; };
    const auto know_all = [&] {
        // Has to come before the loop, which reads the use counts.
        drawing.CountTableRefs();
        for (const QmDbLayer* layer : layers) {
            letters += layer->GetName().size() + layer->linetype->GetDisplayName().size();
            letters += FormatText(u"%d", layer->use_count).size() + layer->GetDescription().size();
        }
    };
    // Set before the first dialog opens, as nobody is there to work it by hand.
    DriveIdle(Close, nullptr);
    bool fine = PrintRatio(
        "open the dialog of 5,000 layers of 1,000,000 entities", 3, [&] { DgLayersNoFilter(nullptr, view); }, know_all,
        9, forget_uses);

    // Each click locks or unlocks all of them.
    static int clicks = 0;
    // Act is a plain function pointer, so this lambda can't capture anything; that is why the
    // click count is static.
    Act = [](HWND grid) {
        // Ctrl+A selects all rows, so that one click acts on every layer.
        DriveKey(VK_CONTROL, true);
        SendMessageW(grid, WM_KEYDOWN, 'A', 0);
        DriveKey(VK_CONTROL, false);
        for (clicks = 0; clicks < 20; ++clicks) {
            // The low 16 bits hold x = 255 and the bits above them y = 60.
            const LPARAM at = 255 | 60 << 16;
            SendMessageW(grid, WM_LBUTTONDOWN, 0, at);
            SendMessageW(grid, WM_LBUTTONUP, 0, at);
            SIZE size;
            int stride;
            DrivePicture(grid, &size, &stride);
        }
    };
    const bool was_unlocked = layers[0]->IsUnlocked();
    fine &= PrintRatio(
        "lock and unlock them 20 times, against opening it", 2, [&] { DgLayersNoFilter(nullptr, view); },
        [&] {
            // Takes the clicks out for one plain opening and puts them back afterwards.
            const auto act = std::exchange(Act, nullptr);
            DgLayersNoFilter(nullptr, view);
            Act = act;
        },
        9, forget_uses);
    // Twenty clicks are an even number, so the first layer must end as it began.
    fine &= clicks == 20 && layers[0]->IsUnlocked() == was_unlocked;
    DriveReset();
    qmDeleteDrawing(handle);
    return fine && letters ? 0 : 1;
}
