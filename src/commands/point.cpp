// point.cpp: POINT, which marks one place after the other, and BASEPOINT, where references hold the block.
#include "commands/command.h"
#include "commands/table.h"
#include "foundation/language.h"
#include "foundation/units.h"

namespace {

constexpr QmCmdItem PointMenu[] = {
    {1, u"POINT_MENU_FINISH", &QmStepCommand::ChooseExit},
    Separator,
    InputItem(3),
    SnapItems,
};

// Mark asks for Next after every click, so the command never stops by itself; the user leaves it
// through the menu or otherwise.
class Point : public QmStepCommand {
public:
    explicit Point(QmWindow& window) : QmStepCommand(window, Steps, PointMenu) {}

    bool Start(int32_t) override {
        Ask(First);
        return true;
    }

private:
    enum Step { First = 1, Next = 2 };
    static const QmCmdStep Steps[2];
    CGePoint last;

    void Mark(const CGePoint& at) {
        // In the first step last holds no point of this run and is not compared. After that, a
        // second click at (3, 4) adds nothing and only asks again.
        if (step == First || !IsSame(last, at)) Commit(GetSpace().AddPoint(last = at));
        SetBasePoint(at);
        Ask(Next);
    }
};

const QmCmdStep Point::Steps[2] = {{First, u"POINT_POS", &Point::Mark}, {Next, u"POINT_POS", &Point::Mark}};

// One click sets the base point of the block and ends the command.
class BasePoint : public QmStepCommand {
public:
    explicit BasePoint(QmWindow& window) : QmStepCommand(window, Steps, PointMenu) {}

    bool Start(int32_t) override {
        Ask(1);
        return true;
    }

private:
    static const QmCmdStep Steps[1];

    void Set(const CGePoint& at) {
        GetSpace().SetBasePoint(at.x, at.y, 0);
        // The block has its new base point already. A view, where there is one, must be brought in
        // line and then shows the mark.
        if (QmDbView* const view = window.view) {
            view->UpdateBasePoint();
            view->show_block_base = true;
        }
        ViewWndRedraw(window);
        Stop();
    }
    // Puts the present base point into the prompt, x before y, so that the user sees what the
    // click will replace.
    std::u16string GetPrompt(const QmCmdStep& asked) const override {
        const QmDbBlock& block = GetSpace();
        return KwTranslateFormat(asked.prompt, KwFormatFloat(block.base_x, 5) + u", " + KwFormatFloat(block.base_y, 5));
    }
};

const QmCmdStep BasePoint::Steps[1] = {{1, u"BASEPT_SPEC", &BasePoint::Set, nullptr, u"BASEPT_CUR_1"}};

}  // namespace

QmCommand* CmdMakePoint(QmWindow& window) { return new Point(window); }
QmCommand* CmdMakeBasePoint(QmWindow& window) { return new BasePoint(window); }
