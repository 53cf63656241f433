// rotate.cpp: ROTATE: about a centre, by an angle or from one point to another.
#include "commands/edit.h"
#include "commands/edit_selection.h"
#include "commands/prompt.h"
#include "commands/table.h"
#include "foundation/language.h"
#include "foundation/text.h"

#include <cmath>

namespace {

// Turns the selection about a centre. After the centre, the mode decides the path: one step for
// the angle, or two points whose directions from the centre give it. Both paths end in `Turn`,
// which applies the angle and stops the command, while the `Show` methods preview the same angle
// at the cursor.
class Rotate : public QmEditCommand {
public:
    explicit Rotate(QmWindow& window);

private:
    enum Mode { ByAngle, ByPoints };
    enum Step { Center = 1, Angle = 2, First = 3, Second = 4 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    // These stay for the next run.
    int32_t mode = ByAngle;
    bool copy = false;
    // `reference` is the point that is turned towards the second one; it has a meaning from step
    // `Second` on.
    CGePoint center, reference;

    void Begin() override {
        constexpr size_t most = 32;
        // 1 starts by angle and 2 by points; any other parameter keeps the mode of the last run.
        if (parameter == 1 || parameter == 2) mode = parameter - 1;
        const std::u16string title(CutText(KwTranslate(u"ROTATE_MODE"), most));
        const char16_t* const name = KwTranslate(mode == ByAngle ? u"ROTATE_MODE_CA" : u"ROTATE_MODE_CPP");
        CmdSetPromptText(window, title + u" \"" + name + u'"');
        Ask(Center);
    }
    void TakeCenter(const CGePoint& at) {
        SetBasePoint(center = at);
        Ask(mode == ByAngle ? Angle : First);
    }
    void Turn(double angle) {
        CmdRotateSelection(GetSpace(), center, copy, false, angle);
        Stop();
    }
    // Less than a full turn either way. Negating the comparison makes a NaN fail as well.
    bool TurnBy(double angle) {
        if (!(std::fabs(angle) < TwoPi)) return false;
        Turn(angle);
        return true;
    }
    void TurnTo(const CGePoint& at) {
        // The centre itself has no direction, so a click there is ignored and the step goes on
        // waiting.
        if (!IsSame(center, at)) Turn(GeAngleOfLine(center, at));
    }
    void TakeReference(const CGePoint& at) {
        // A reference on the centre would leave no arm to measure the angle from.
        if (IsSame(center, at)) return;
        reference = at;
        Ask(Second);
    }
    void TurnReferenceTo(const CGePoint& at) {
        // The arguments stand in the same order as in `ShowFromReference`, so the result matches
        // the preview.
        if (!IsSame(reference, at)) Turn(GeAngleAtVertex(center, at, reference));
    }

    void ShowTurned(double angle) {
        // At angle 0 the preview would lie on top of the original.
        if (angle != 0) CmdRotateDragPreview(GetSpace(), center, angle, GetRubber(), GetView());
    }
    void ShowArm(const CGePoint& cursor) { DrawLine(center, cursor); }
    void ShowAngle(const CGePoint& cursor) {
        ShowArm(cursor);
        ShowTurned(GeAngleOfLine(center, cursor));
    }
    void ShowFromReference(const CGePoint& cursor) {
        ShowArm(reference);
        DrawCross(reference);
        ShowArm(cursor);
        ShowTurned(GeAngleAtVertex(center, cursor, reference));
    }

    void ChooseMode(int32_t id) {
        if (mode == id - 6) return;
        // Menu ids 6 and 7 stand for the modes 0 and 1, so the order of `Mode` and the ids in
        // `Menu` depend on each other.
        mode = id - 6;
        // A centre that was taken is kept, and the new mode goes on with its own first step.
        // Before that, the centre is asked for again.
        Ask(step == Center ? Center : mode == ByAngle ? Angle : First);
    }
    bool IsMode(int32_t id) const { return mode == id - 6; }
    // In `Second` a reference has already been taken for the angle between points.
    bool CanChooseMode(int32_t) const { return step != Second; }
    void ChooseAngle(int32_t) { AskValue(Angle, u"ROTATE_VAL_TITLE", u"ROTATE_VAL_PROMPT"); }
    bool AsksAngle(int32_t) const { return step == Angle; }
    // `Turn` reads the flag at the end, so it can be switched at any step before.
    void ChooseCopy(int32_t) { copy = !copy; }
    bool Copies(int32_t) const { return copy; }
};

const QmCmdStep Rotate::Steps[] = {
    {Center, u"ROTATE_PT0", &Rotate::TakeCenter},
    QmCmdStep{Angle, u"ROTATE_ANGLE", &Rotate::TurnTo, &Rotate::ShowAngle}.Or(AskTurn, &Rotate::TurnBy),
    {First, u"ROTATE_PT1", &Rotate::TakeReference, &Rotate::ShowArm},
    {Second, u"ROTATE_PT2", &Rotate::TurnReferenceTo, &Rotate::ShowFromReference},
};

const QmCmdItem Rotate::Menu[] = {
    QmCmdItem{6, u"ROTATE_MODE_CA", &Rotate::ChooseMode, &Rotate::IsMode}.If(&Rotate::CanChooseMode),
    QmCmdItem{7, u"ROTATE_MODE_CPP", &Rotate::ChooseMode, &Rotate::IsMode}.If(&Rotate::CanChooseMode),
    Separator,
    QmCmdItem{5, u"ROTATE_MENU_ANGLE", &Rotate::ChooseAngle}.If(&Rotate::AsksAngle),
    Separator,
    {4, u"ROTATE_MENU_COPY", &Rotate::ChooseCopy, &Rotate::Copies},
    Separator,
    InputItem(3),
    SnapItems,
};

Rotate::Rotate(QmWindow& window) : QmEditCommand(window, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakeRotate(QmWindow& window) { return new Rotate(window); }
