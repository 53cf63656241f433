// cut_bench.cpp: a click of TRIM among many entities and among few, without the repaint.
#include "api/arguments.h"
#include "database/view.h"
#include "entities/cut.h"
#include "morvelant.h"
#include "ratio.h"

#include <memory>

/// Lines beside one another, all of which the same edges cross.
class Site {
public:
    explicit Site(int lines) {
        for (int i = 0; i < Edges; ++i) {
            // One of them cuts; the others lie elsewhere.
            const double x = i ? 1000.0 * i : 5;
            edges.push_back(AsEntity(qmBlockAddLine(&model, x, -1, x, 1e6)));
        }
        for (int i = 0; i < lines; ++i) qmBlockAddLine(&model, 0, i, 10, i);
        qmDrwRegenViews(handle, nullptr);
    }
    ~Site() { qmDeleteDrawing(handle); }

    void Click() {
        CGeRect box;
        box.SetCenterHalf(CGePoint(2, line), 0.1);
        QmDbEntity* const picked = view.PickEntity(box, false);
        std::vector<QmDbEntity*> changed;
        if (!picked || !EntTrim(*picked, edges, {2, static_cast<double>(line++)}, changed)) std::abort();
        changed.push_back(picked);
        for (QmDbEntity* entity : changed) model.drawing->RegenViews(*entity);
    }

private:
    static constexpr int Edges = 1000;
    void* const handle = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(handle, TableBlock));
    QmDbView& view = *model.drawing->views->GetFirst();
    std::vector<QmDbEntity*> edges;
    int line = 0;
};

int main() {
    qmInitialize();
    constexpr int clicks = 50, rounds = 9;
    std::unique_ptr<Site> many, few;
    const auto make = [&] {
        if (!many) many = std::make_unique<Site>(100'000);
        few = std::make_unique<Site>(100);
    };
    const auto click = [](Site& site) {
        for (int i = 0; i < clicks; ++i) site.Click();
    };
    return !PrintRatio(
        "50 lines trimmed among 100,000, to among 100", 1.5, [&] { click(*many); }, [&] { click(*few); }, rounds, make);
}
