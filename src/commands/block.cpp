// block.cpp: BLOCK makes a block of what is selected. Its dialog lets the user go back to the drawing, to show the base
// point or to select, and then opens again.
#include "commands/command.h"
#include "commands/make_block.h"
#include "commands/table.h"
#include "database/drawing.h"

namespace {

class Block : public QmStepCommand {
public:
    explicit Block(QmWindow& window) : QmStepCommand(window, Steps, {}) {}

    bool Start(int32_t) override { return !GetView().drawing->read_only && Open(); }
    void OnRButtonDown(const CGePoint&) override {
        if (!window.GetBlock() || !Open()) Stop();
    }
    void Finish() override {
        if (QmDbBlock* const space = window.GetBlock()) space->UnselectAll();
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
    }

private:
    enum Step { Base = 1, Selecting = 2 };
    static const QmCmdStep Steps[1];

    /// What the user has entered stays for the next run, until there is a block of it.
    QmBlockRequest request;

    void TakeBase(const CGePoint& at) {
        request.base = at;
        request.base_z = 0;
        if (!Open()) Stop();
    }
    /// Whether the command goes on.
    bool Open();
    void Make(QmDbBlock& space);
};

const QmCmdStep Block::Steps[1] = {{Base, u"BLK_BASEPNT", &Block::TakeBase, nullptr, u"BLK_CUR_BASEPNT"}};

bool Block::Open() {
    QmDbBlock& space = GetSpace();
    const QmDefineAnswer answer = DgBlockDef(window.hwnd, space, request);
    // While the dialog was open, the host may have shown something else.
    if (window.GetBlock() != &space || done) return false;
    ViewWndRedraw(window);
    ViewWndSetFocus(window);
    if (answer == DefineNow) Make(space);
    if (answer == DefinePickPoint) Ask(Base);
    if (answer == DefineSelect) {
        step = Selecting;
        BeginSelect();
    }
    return answer == DefinePickPoint || answer == DefineSelect;
}

void Block::Make(QmDbBlock& space) {
    QmDbEntity* reference = nullptr;
    if (!CmdMakeBlockFromSelection(space, request, space, &reference)) return;
    request.name.clear();
    request.description.clear();
    if (reference) space.NotifyEntityAdded(reference);
}

}  // namespace

QmCommand* CmdMakeBlock(QmWindow& window) { return new Block(window); }
