// order.cpp: ORDER: what is drawn over what.
#include "commands/edit.h"
#include "commands/edit_selection.h"
#include "commands/prompt.h"
#include "commands/table.h"
#include "foundation/language.h"
#include "foundation/text.h"

namespace {

class Order : public QmEditCommand {
public:
    explicit Order(QmWindow& window);

    bool Start(int32_t given) override {
        constexpr size_t most = 63;
        static constexpr const char16_t* names[] = {u"ORDER_FRONT", u"ORDER_BACK", u"ORDER_ABOVE", u"ORDER_UNDER"};
        // Other values leave the mode of the last run. The names follow the order of Mode, which
        // begins at 1: Above is 3 and finds its text at index 2.
        if (Front <= given && given <= Under) mode = given;
        const std::u16string line = KwTranslate(u"ORDER_MODE") + std::u16string(u"  ") + KwTranslate(names[mode - 1]);
        CmdSetPromptText(window, CutText(line, most));
        // A step left from the last run would make Finish believe that a reference was being asked
        // for.
        step = 0;
        return QmEditCommand::Start(given);
    }
    void Finish() override {
        // The selection is dropped only if the command got as far as the reference. The block is
        // tested first, since it may be gone when the command ends.
        if (step == Reference && window.GetBlock()) GetSpace().UnselectAll();
        hides_crosshair = false;
        QmEditCommand::Finish();
    }
    bool OnText(std::u16string_view) override { return false; }
    // While a reference is asked for, a right click ends the command instead of doing what it does
    // in the base class.
    void OnRButtonDown(const CGePoint& at) override { step == Reference ? Stop() : QmEditCommand::OnRButtonDown(at); }

private:
    enum Mode { Front = 1, Back = 2, Above = 3, Under = 4 };
    enum Step { Reference = 1 };
    static const QmCmdStep Steps[];

    int32_t mode = Front;  // stays for the next run

    void Begin() override {
        // Above and Under need a second entity and wait for a click; the other two are done at
        // once.
        if (mode == Above || mode == Under) {
            hides_crosshair = true;
            window.select_state = SelectPick;
            return Ask(Reference);
        }
        mode == Front ? CmdSelectionToFront(GetSpace()) : CmdSelectionToBack(GetSpace());
        Stop();
    }
    void TakeReference(const CGePoint& at) {
        // A click that hits nothing changes nothing, and the question is put again.
        if (QmDbEntity* const other = CmdPickEntityAt(window, at)) {
            mode == Above ? CmdSelectionAbove(GetSpace(), *other) : CmdSelectionUnder(GetSpace(), *other);
            Stop();
        }
        Ask(Reference);
    }
};

const QmCmdStep Order::Steps[] = {{Reference, u"ORDER_REFOBJECT", &Order::TakeReference}};

Order::Order(QmWindow& window) : QmEditCommand(window, Steps, {}) { wants_points = false; }

}  // namespace

QmCommand* CmdMakeOrder(QmWindow& window) { return new Order(window); }
