// bezier.cpp: BEZIER: curves from point to point, straight until their ends are turned.
#include "entities/bezier.h"
#include "commands/command.h"
#include "commands/table.h"

namespace {

class Bezier : public QmStepCommand {
public:
    explicit Bezier(QmWindow& window);

    bool Start(int32_t) override {
        Ask(First);
        return true;
    }

private:
    enum Step { First = 1, Next = 2 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    CGePoint from;

    void Begin(const CGePoint& at) {
        SetBasePoint(from = at);
        Ask(Next);
    }
    void Draw(const CGePoint& at) {
        if (IsSame(from, at)) return;
        GoOnFrom(at, GeAngleOfLine(from, at));
        Commit(GetSpace().AddBezier(from, at, 0, 0), false);
        Begin(at);
    }
    void ShowRubber(const CGePoint& cursor) {
        DrawLine(from, cursor);
        DrawCross(from);
    }
};

const QmCmdStep Bezier::Steps[] = {
    {First, u"LINE_POINT_1", &Bezier::Begin},
    {Next, u"LINE_POINT_NEXT", &Bezier::Draw, &Bezier::ShowRubber},
};

const QmCmdItem Bezier::Menu[] = {ExitItem(1), Separator, InputItem(3), SnapItems};

Bezier::Bezier(QmWindow& window) : QmStepCommand(window, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakeBezier(QmWindow& window) { return new Bezier(window); }
