// cut_bench.cpp: clicks of TRIM, OFFSET and FILLET among many entities and among few, without the repaint.
#include "api/arguments.h"
#include "database/view.h"
#include "entities/cut.h"
#include "morvelant.h"
#include "morvelant_windows.h"
#include "ratio.h"

#include <cstdlib>
#include <memory>

/// Lines beside one another, all of which the same edges cross.
class Site {
public:
    // Edge 0 stands at x = 5 and cuts the lines, which run from 0 to 10. The other 999 stand at
    // 1000, 2000 and so on, far from them, but are handed to EntTrim all the same.
    explicit Site(int lines) {
        for (int i = 0; i < Edges; ++i) {
            // One of them cuts; the others lie elsewhere.
            const double x = i ? 1000.0 * i : 5;
            // From -1 to a million, so an edge spans the rows of a site of 100,000 lines as well
            // as those of a small one.
            edges.push_back(AsEntity(qmBlockAddLine(&model, x, -1, x, 1e6)));
        }
        for (int i = 0; i < lines; ++i) qmBlockAddLine(&model, 0, i, 10, i);
        qmDrwRegenViews(handle, nullptr);
        qmWndSelectView(window, KwToHandle(&view));
    }
    ~Site() {
        qmDeleteWindow(window);
        qmDeleteDrawing(handle);
    }

    // Picks the line at x = 2, to the left of the cutting edge, trims it and regenerates what
    // changed. Aborts if nothing was picked or trimmed, because a failed trim would be timed as a
    // fast one.
    void Trim() {
        CGeRect box;
        box.SetCenterHalf(CGePoint(2, line), 0.1);
        QmDbEntity* const picked = view.PickEntity(box, false);
        std::vector<QmDbEntity*> changed;
        // Only here does line move on, after the box was made from it, so the next call meets a
        // line that is still whole.
        if (!picked || !EntTrim(*picked, edges, {2, static_cast<double>(line++)}, changed)) std::abort();
        // The picked line is added to those that EntTrim reports, so that it is regenerated too.
        changed.push_back(picked);
        for (QmDbEntity* entity : changed) model.drawing->RegenViews(*entity);
    }

    /// Brings the next lines into the window, which nobody sees.
    void ShowNext(int count) { qmWndZoomRect(window, 3.5, line - 0.5, 3.5 + count * 0.1, line - 0.5 + count); }
    /// Clicks at each of them, and then at a place beside it.
    void Run(int32_t command, int32_t parameter, int count) {
        // New entities get higher ids, so after count pairs of clicks the last id must have grown
        // by at least count. Otherwise clicks went astray, and the time would mean nothing.
        const uint64_t before = model.GetLast()->id;
        for (int i = 0; i < count; ++i, ++line) {
            Click(7, line);
            Click(5, line + 0.5);
        }
        // The input is given before the command starts, because qmWndExeCommand returns only when
        // the command is over. Escape comes last and ends it.
        DriveKey(VK_ESCAPE, 1);
        DriveKey(VK_ESCAPE, 0);
        qmWndExeCommand(window, command, parameter);
        if (model.GetLast()->id < before + static_cast<uint64_t>(count)) std::abort();
    }

private:
    static constexpr int Edges = 1000;
    // Initialised in this order before the body of the constructor: the model needs the drawing,
    // and the view needs the model.
    void* const handle = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(handle, TableBlock));
    QmDbView& view = *model.drawing->views->GetFirst();
    void* const window = qmCreateWindow(MakeHost(), 0, 0, 0, 100, 1000);
    std::vector<QmDbEntity*> edges;
    // The next untouched line. Trim, Run and ShowNext share it, so ShowNext has to be called
    // before the clicks it makes room for.
    int line = 0;

    static HWND MakeHost() {
        WNDCLASSW made{};
        made.lpszClassName = u"Bench";
        made.lpfnWndProc = DefWindowProcW;
        // A second Site registers the same name again. That call fails, but the class from the
        // first one serves, so the result is not looked at.
        RegisterClassW(&made);
        return CreateWindowExW(0, u"Bench", u"", 0, 0, 0, 100, 1000, nullptr, nullptr, nullptr, nullptr);
    }
    // The pixels depend on the present zoom, so a place outside the part that ShowNext chose would
    // miss the window.
    void Click(double x, double y) const {
        int32_t px, py;
        qmWndCoordFromDrw(window, x, y, &px, &py);
        HWND const hwnd = qmPropGetHandle(window, 308);
        DriveClock(1000);
        DriveMouse(hwnd, WM_LBUTTONDOWN, px, py, 0);
        DriveMouse(hwnd, WM_LBUTTONUP, px, py, 0);
    }
};

int main() {
    unsetenv("DISPLAY");
    qmInitialize();
    constexpr int clicks = 50, rounds = 9;
    std::unique_ptr<Site> many, few;
    // Fifty clicks use up half of the 100 lines in the small site, so fresh sites are needed
    // between rounds. Each assignment builds the new site before it deletes the old one.
    const auto make = [&] {
        many = std::make_unique<Site>(100'000);
        few = std::make_unique<Site>(100);
        for (Site* site : {many.get(), few.get()}) site->ShowNext(clicks);
    };
    const auto trim = [](Site& site) {
        for (int i = 0; i < clicks; ++i) site.Trim();
    };
    bool fast = PrintRatio(
        "50 lines trimmed among 100,000, to among 100", 1.5, [&] { trim(*many); }, [&] { trim(*few); }, rounds, make);
    struct Command {
        const char* name;
        int32_t id, parameter;
    };
    const Command commands[] = {
        {"50 lines offset among 100,000, to among 100", 320, 2},
        {"50 corners made among 100,000, to among 100", 323, 0},
    };
    for (const Command& c : commands)
        fast &= PrintRatio(
            c.name, 1.5, [&] { many->Run(c.id, c.parameter, clicks); }, [&] { few->Run(c.id, c.parameter, clicks); },
            rounds, make);
    return !fast;
}
