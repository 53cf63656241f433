// move.cpp: MOVE and COPY: from point to point.
#include "commands/edit.h"
#include "commands/edit_selection.h"
#include "commands/table.h"
#include "foundation/options.h"
#include "foundation/temporary.h"

#include <utility>

namespace {

/// What both have in common.
class Displacing : public QmEditCommand {
protected:
    enum Step { Base = 1, To = 2 };

    // Set by TakeBase and read by the later steps; displacements are counted from here.
    CGePoint from;

    using QmEditCommand::QmEditCommand;

    void Begin() override { Ask(Base); }
    void TakeBase(const CGePoint& at) {
        SetBasePoint(from = at);
        Ask(To);
    }
    // Both ways of giving a displacement, by points and by numbers, end here.
    void Displace(const CGePoint& by, bool copy) {
        CmdMoveSelection(GetSpace(), by, copy, false);
        ViewWndRedraw(window);
    }
    /// False when the point is where the way begins.
    bool GoTo(const CGePoint& at, bool copy) {
        if (IsSame(from, at)) return false;
        // The displacement is the difference of the points: from (2,1) to (5,5) it is (3,4).
        Displace(at - from, copy);
        return true;
    }
    // The preview takes the same difference as GoTo, so the entities are shown where a click would
    // put them.
    void ShowMoved(const CGePoint& cursor) {
        DrawLine(from, cursor);
        DrawCross(from);
        CmdMoveDragPreview(GetSpace(), cursor - from, GetRubber(), GetView());
    }
    void AskDisplacement(bool copy) {
        CGePoint by;
        // The block and the command are looked at after the dialog, because either may have come
        // to its end while it was open. If the input is given up, the command goes on at the step
        // where it was.
        if (DgInputDisplacement(window, by) && window.GetBlock() && !done) {
            Displace(by, copy);
            return Stop();
        }
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
    }
    // A displacement in numbers needs no base point, so the menu offers it only before one is
    // taken.
    bool HasNoBase(int32_t) const { return step == Base; }
};

class Move : public Displacing {
public:
    explicit Move(QmWindow& window);

private:
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    // Read by Drop when it places the entities. A displacement from the dialog or by Enter moves
    // them without a copy.
    bool copy = false;  // stays for the next run

    void Drop(const CGePoint& at) {
        if (GoTo(at, copy)) Stop();
        Ask(To);
    }
    /// The base point is the displacement.
    void DropByBase() {
        // Enter at the second point takes the base point as a vector from the origin: a base of
        // (10,5) moves the selection by 10 and 5.
        Displace(from, false);
        Stop();
    }
    void ChooseDisplacement(int32_t) { AskDisplacement(false); }
    void ChooseCopy(int32_t) { copy = !copy; }
    bool Copies(int32_t) const { return copy; }
};

const QmCmdStep Move::Steps[] = {
    {Base, u"MOVE_PT0", &Move::TakeBase, nullptr, u"MOVE_CUR_PT0"},
    QmCmdStep{To, u"MOVE_PT1", &Move::Drop, &Move::ShowMoved, u"MOVE_CUR_PT1"}.OrEnter(&Move::DropByBase),
};

const QmCmdItem Move::Menu[] = {
    QmCmdItem{2, u"MOVE_MENU_OFFSET", &Move::ChooseDisplacement}.If(&Move::HasNoBase),
    Separator,
    {3, u"MOVE_MENU_COPY", &Move::ChooseCopy, &Move::Copies},
    Separator,
    InputItem(4),
    SnapItems,
};

Move::Move(QmWindow& window) : Displacing(window, Steps, Menu) {}

class Copy : public Displacing {
public:
    explicit Copy(QmWindow& window);

private:
    // Goes on after the values of Base and To in the base class, as the three share one step
    // table.
    enum Step { Next = 3 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    bool multiple = true;  // stays for the next run

    void Drop(const CGePoint& at) {
        // Read anew at each click, so switching it off after some copies makes the next copy the
        // last one.
        if (!multiple) {
            if (GoTo(at, true)) Stop();
            return Ask(To);
        }
        {
            // The next copies are made of the same entities.
            const KwTemporary unselects(Options->unselect_after, false);
            // The base stays the same for all copies. With a base of (0,0), clicks at (5,0) and
            // (9,0) put copies 5 and 9 away from the original. A click on the base itself makes
            // none, and the command still goes on.
            GoTo(at, true);
        }
        Ask(Next);
    }
    void DropByBase() {
        Displace(from, true);
        Stop();
    }
    void ChooseDisplacement(int32_t) { AskDisplacement(true); }
    void ChooseMultiple(int32_t) { multiple = !multiple; }
    bool IsMultiple(int32_t) const { return multiple; }
    // There is something to finish only when the first target has been given.
    bool HasCopies(int32_t) const { return step == Next; }
};

// Enter stands for the base point as displacement at the second step only; Next has no such
// meaning for it.
const QmCmdStep Copy::Steps[] = {
    {Base, u"COPY_PT0", &Copy::TakeBase, nullptr, u"COPY_CUR_PT0"},
    QmCmdStep{To, u"COPY_PT1", &Copy::Drop, &Copy::ShowMoved, u"COPY_CUR_PT1"}.OrEnter(&Copy::DropByBase),
    {Next, u"COPY_PT2", &Copy::Drop, &Copy::ShowMoved, u"COPY_CUR_PT1"},
};

const QmCmdItem Copy::Menu[] = {
    QmCmdItem{1, u"COPY_MENU_OFFSET", &Copy::ChooseDisplacement}.If(&Copy::HasNoBase),
    QmCmdItem{5, u"COPY_MENU_FINISH", &Copy::ChooseExit}.If(&Copy::HasCopies),
    Separator,
    {2, u"COPY_MENU_MULTI", &Copy::ChooseMultiple, &Copy::IsMultiple},
    Separator,
    InputItem(3),
    SnapItems,
};

Copy::Copy(QmWindow& window) : Displacing(window, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakeMove(QmWindow& window) { return new Move(window); }
QmCommand* CmdMakeCopy(QmWindow& window) { return new Copy(window); }
