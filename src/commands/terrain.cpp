// terrain.cpp: SWAPTINTR turns the edge between two triangles into the other diagonal, DELTINTR deletes a triangle.
#include "commands/command.h"
#include "commands/prompt.h"
#include "commands/table.h"
#include "terrain/tin_entity.h"

namespace {

/// Clicks go to one terrain or another until the user has enough.
class EditTerrain : public QmStepCommand {
public:
    // The pick box is drawn by the steps in place of the crosshair, and snapping or ortho would
    // move the point away from the edge or triangle under the cursor.
    EditTerrain(QmWindow& window, std::span<const QmCmdStep> steps) : QmStepCommand(window, steps, {}) {
        hides_crosshair = hides_snaps = true;
        ortho_allowed = false;
    }

    bool Start(int32_t) override {
        GetSpace().UnselectAll();
        ViewWndRedraw(window);
        Ask(Pick);
        return true;
    }

protected:
    enum { Pick = 1 };

    // Null when there is nothing at the point or something other than a terrain. The kind has to
    // be checked before the cast, which checks nothing itself.
    QmDbTIN* PickTerrain(const CGePoint& at) const {
        QmDbEntity* const entity = PickAt(at);
        return entity && entity->kind == EntTIN ? static_cast<QmDbTIN*>(entity) : nullptr;
    }
    // Asks for the next click whether or not this one changed anything, so a miss does not end the
    // command. The view is drawn again after a real change alone.
    void GoOn(bool is_edited) {
        if (is_edited) ViewWndRedraw(window);
        Ask(Pick);
    }
    void ShowPickBox(const CGePoint&) { DrawRect(CmdGetPickBox(window)); }
};

class SwapEdge : public EditTerrain {
public:
    explicit SwapEdge(QmWindow& window) : EditTerrain(window, Steps) {}

private:
    // The bound is written out so that the constructor above can already make a span of the array.
    static const QmCmdStep Steps[1];

    void Swap(const CGePoint& at) {
        QmDbTIN* const tin = PickTerrain(at);
        CGeRect box;
        box.SetCenterHalf(at, CmdGetPickboxSize(window));
        const CKwTIN::Edge edge = tin ? tin->PickEdge(box) : CKwTIN::Edge();
        // The test of neighbour comes first and guards the rest: without a terrain the edge is an
        // empty one, and an edge with a triangle on one side only has no other diagonal to turn
        // to.
        GoOn(edge.neighbour && tin->SwapEdge(*edge.triangle, *edge.neighbour));
    }
};
const QmCmdStep SwapEdge::Steps[1] = {{Pick, u"SWAPTINTR_SEL_EDGE", &SwapEdge::Swap, &SwapEdge::ShowPickBox}};

class DeleteTriangle : public EditTerrain {
public:
    explicit DeleteTriangle(QmWindow& window) : EditTerrain(window, Steps) {}

    bool Start(int32_t parameter) override {
        // A static flag, shared by the terrains of all windows. It is set before the first
        // question is asked, and Finish has to clear it again, or terrains would go on being
        // picked by their triangles after the command.
        QmDbTIN::picks_triangles = true;
        return EditTerrain::Start(parameter);
    }
    void Finish() override { QmDbTIN::picks_triangles = false; }

private:
    static const QmCmdStep Steps[1];

    void Delete(const CGePoint& at) {
        QmDbTIN* const tin = PickTerrain(at);
        CTinTrian* const triangle = tin ? tin->FindTriangle(at) : nullptr;
        // The triangle may be gone after this call. GoOn gets the pointer as a mere yes or no and
        // does not look into it.
        if (triangle) tin->DeleteTriangle(*triangle);
        GoOn(triangle);
    }
};
const QmCmdStep DeleteTriangle::Steps[1] = {
    {Pick, u"DELTINTR_SEL_TRIAN", &DeleteTriangle::Delete, &DeleteTriangle::ShowPickBox}};

}  // namespace

QmCommand* CmdMakeSwapTinEdge(QmWindow& window) { return new SwapEdge(window); }
QmCommand* CmdMakeDeleteTinTriangle(QmWindow& window) { return new DeleteTriangle(window); }
