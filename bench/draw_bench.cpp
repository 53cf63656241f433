// draw_bench.cpp: what a click costs that adds to a long polyline, and giving up in a large drawing.
#include "api/arguments.h"
#include "commands/grow.h"
#include "commands/table.h"
#include "database/drawing.h"
#include "entities/polyline.h"
#include "morvelant.h"
#include "morvelant_windows.h"
#include "ratio.h"

#include <cmath>
#include <cstdlib>

namespace {

// A drawing with its window and the polyline command of that window. The order of the members
// matters: the command is looked up in the window, so it is initialised after it.
struct Scene {
    HWND host;
    void* const drawing = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(drawing, TableBlock));
    QmWindow& window;
    QmCommand& pline;

    explicit Scene(HWND host)
        : host(host),
          window(*KwFromHandle<QmWindow>(qmCreateWindow(host, 0, 0, 0, 1200, 800), SignWindow)),
          pline(*FindWndCommand(window, 205)) {
        qmWndSelectView(&window, qmDrwGetFirstObject(drawing, TableView));
        qmWndSetFocus(&window);
    }
    /// The next one's window has to lie on top.
    ~Scene() { qmDeleteWindow(&window); }
    // The lines have to be regenerated before the zoom and the first painting, or there would be
    // nothing to show.
    void Show() {
        model.drawing->RegenViews();
        qmWndZoomRect(&window, 0, 0, 1000, 1000);
        Paint();
    }
    // Empties the message queue after the redraw, so that paint messages still waiting are handled
    // within the measured time.
    void Paint() {
        ViewWndRedraw(window);
        Rest();
    }
    // PeekMessageW returns zero on an empty queue, where GetMessageW would wait.
    static void Rest() {
        for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) DispatchMessageW(&message);
    }
};

}  // namespace

int main() {
    unsetenv("DISPLAY");
    qmInitialize();
    WNDCLASSW made{};
    made.lpszClassName = u"Bench";
    made.lpfnWndProc = DefWindowProcW;
    RegisterClassW(&made);
    const HWND host =
        CreateWindowExW(0, u"Bench", u"", WS_VISIBLE, 0, 0, 1200, 800, nullptr, nullptr, nullptr, nullptr);

    bool fast = true;
    {
        Scene scene(host);
        auto& polyline = static_cast<QmDbPolyline&>(*scene.model.AddPolyline(0, false, false));
        // The wave runs from x = 0 to 999.9 and y stays between 100 and 900, so all of it lies in
        // the area that Show zooms to.
        for (int i = 0; i < 10'000; ++i) polyline.AddVertex({{i * 0.1, 500 + 400 * std::sin(i * 0.05)}});
        scene.Show();
        // Has to be set before Start(1), so that the command finds the polyline it goes on with.
        scene.window.menu_vertex = polyline.GetVertex(0);
        scene.pline.Start(1);
        int step = 0;
        fast &= PrintRatio(
            "a click that goes on with 10,000 vertices", 2,
            [&] {
                ++step;
                // Successive clicks differ in place: step 8 clicks at (8, 1). The polyline grows a
                // little with the rounds, but the 10,000 vertices from the start outweigh that.
                scene.pline.OnLButtonDown({step % 1000 * 1.0, step % 7 * 1.0});
                scene.Paint();
            },
            [&] {
                // Regenerating and painting the whole polyline once is the yardstick, so a click
                // may cost about two of these.
                scene.model.drawing->RegenViews(polyline);
                scene.Paint();
            },
            101);
        // The command ends before the scope closes and the window it works in is deleted.
        scene.pline.Finish();
    }
    {
        Scene scene(host);
        auto& contour = static_cast<QmDbPolyline&>(*scene.model.AddPolyline(FitSpline, false, false));
        for (int i = 0; i < 5'000; ++i) contour.AddVertex({{i * 0.2, 500 + 400 * std::sin(i * 0.01)}});
        scene.Show();
        // Selected and painted before the mouse comes, since the grip that is clicked belongs to a
        // selected entity.
        scene.model.SelectEntity(&contour, true);
        scene.Paint();
        const HWND hwnd = qmPropGetHandle(&scene.window, 308);
        // The middle vertex, at x = 500, lies well inside the window.
        const POINT grip = scene.window.view->PointToPixel(contour.GetValue().vertices[2'500].point);
        // Moves there, presses and releases: the button is up again before the dragging starts,
        // and the plain moves below carry the grip along.
        DriveMouse(hwnd, WM_MOUSEMOVE, grip.x, grip.y, 0);
        DriveMouse(hwnd, WM_LBUTTONDOWN, grip.x, grip.y, 0);
        DriveMouse(hwnd, WM_LBUTTONUP, grip.x, grip.y, 0);
        scene.Rest();
        int step = 0;
        fast &= PrintRatio(
            "a grip of a curve through 5,000 vertices, dragged", 3,
            [&] {
                ++step;
                // The place changes with each step, so there is something to redraw: step 101 is
                // at (301, 231).
                DriveMouse(hwnd, WM_MOUSEMOVE, 300 + step % 100, 200 + step % 70, 0);
                scene.Rest();
            },
            [&] { scene.model.drawing->RegenViews(contour); }, 101);
        // If no drag is under way at the end, the moves were not dragging the grip and the ratio
        // says nothing, so the run fails.
        fast &= static_cast<bool>(scene.window.drag);
    }
    {
        Scene scene(host);
        // Starts in 1,000 columns, with y rising by 0.002 per line: i = 1500 starts at (500, 3)
        // and ends at (505, 3).
        for (int i = 0; i < 500'000; ++i) scene.model.AddLine({i % 1000 * 1.0, i / 500.0}, {i % 1000 + 5.0, i / 500.0});
        scene.Show();
        // Measures Finish together with a repaint against the repaint alone, so ending the command
        // may add no more than half a repaint.
        const auto give_up = [&](const char* name, int clicks) {
            fast &= PrintRatio(
                name, 1.5,
                [&] {
                    scene.pline.Finish();
                    scene.Paint();
                },
                [&] { scene.Paint(); }, 21,
                [&] {
                    // The command has to be started again for each round, because Finish ended it.
                    // The painting here leaves no repaint over for the measured part.
                    scene.pline.Start(0);
                    // Four clicks go to (5, 5), (10, 20), (15, 45) and (20, 80), on a parabola, so
                    // no three of them lie in a line.
                    for (int i = 1; i <= clicks; ++i) scene.pline.OnLButtonDown({i * 5.0, i * i * 5.0});
                    // Only with several clicks is there a polyline to cancel. The cast is
                    // unchecked and relies on command 205 being a QmGrowCommand.
                    if (clicks > 1) static_cast<QmGrowCommand&>(scene.pline).ChooseCancel(0);
                    scene.Paint();
                });
        };
        give_up("giving up after a click among 500,000 lines", 1);
        give_up("cancelling a polyline there", 4);
    }
    return !fast;
}
