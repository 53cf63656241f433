// cut_bench.cpp: clicks of TRIM, OFFSET and FILLET among many entities and among few, without the repaint.
#include "api/arguments.h"
#include "database/view.h"
#include "entities/cut.h"
#include "entities/fillet.h"
#include "entities/offset.h"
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

    void Trim() {
        const CGePoint at(2, line++);
        QmDbEntity& picked = Pick(at);
        std::vector<QmDbEntity*> changed;
        Show(EntTrim(picked, edges, at, changed), changed, {&picked});
    }
    void Offset() {
        std::vector<QmDbEntity*> changed;
        Show(EntOffsetWithUndo(Pick({7, static_cast<double>(line++)}), 0.25, changed), changed, {});
    }
    /// Of a line and the edge that crosses all.
    void Fillet() {
        auto& picked = static_cast<QmDbLine&>(Pick({7, static_cast<double>(line++)}));
        auto& crossing = static_cast<QmDbLine&>(*edges[0]);
        std::vector<QmDbEntity*> changed;
        const bool done = EntFilletLines(picked, crossing, 0.1, changed);
        if (done) edges[0] = changed.back();
        Show(done, changed, {&picked, &crossing});
    }

private:
    static constexpr int Edges = 1000;
    void* const handle = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(handle, TableBlock));
    QmDbView& view = *model.drawing->views->GetFirst();
    std::vector<QmDbEntity*> edges;
    int line = 0;

    QmDbEntity& Pick(const CGePoint& at) const {
        CGeRect box;
        box.SetCenterHalf(at, 0.1);
        QmDbEntity* const picked = view.PickEntity(box, false);
        if (!picked) std::abort();
        return *picked;
    }
    void Show(bool done, std::vector<QmDbEntity*>& changed, std::initializer_list<QmDbEntity*> gone) const {
        if (!done) std::abort();
        changed.insert(changed.end(), gone);
        for (QmDbEntity* entity : changed) model.drawing->RegenViews(*entity);
    }
};

int main() {
    qmInitialize();
    constexpr int clicks = 50, rounds = 9;
    bool fast = true;
    const struct {
        const char* name;
        void (Site::*click)();
    } commands[] = {
        {"50 lines trimmed among 100,000, to among 100", &Site::Trim},
        {"50 lines offset among 100,000, to among 100", &Site::Offset},
        {"50 corners rounded among 100,000, to among 100", &Site::Fillet},
    };
    for (const auto& [name, click] : commands) {
        std::unique_ptr<Site> many, few;
        const auto make = [&] {
            if (!many) many = std::make_unique<Site>(100'000);
            few = std::make_unique<Site>(100);
        };
        const auto run = [click](Site& site) {
            for (int i = 0; i < clicks; ++i) (site.*click)();
        };
        fast &= PrintRatio(
            name, 1.5, [&] { run(*many); }, [&] { run(*few); }, rounds, make);
    }
    return !fast;
}
