// offset.cpp: OFFSET makes parallels at a distance, or through a point.
#include "entities/offset.h"

#include "commands/pick.h"
#include "commands/table.h"
#include "entities/intersect.h"
#include "foundation/language.h"
#include "foundation/text.h"
#include "foundation/units.h"

namespace {

constexpr int32_t Digits = 5;

class Offset : public QmPickCommand {
public:
    explicit Offset(QmWindow& window);

    bool Start(int32_t parameter) override {
        // Any other parameter leaves the mode of the last run.
        if (parameter == ThroughPoint || parameter == ByDistance) mode = parameter;
        ResetCounts();
        CmdSetPromptText(window, KwTranslate(u"OFFSET_MODE") + (u"  " + GetModeText()));
        const std::vector<QmDbEntity*> selected = GetSpace().selection.GetMembers();
        // A single selected entity that can have parallels is taken at once, which skips the
        // picking step. With several it would be unclear which one is meant, so the user is asked.
        if (selected.size() == 1 && selected[0]->IsInDrawing() && EntCanMeet(selected[0]->kind))
            Take(selected[0]);
        else
            AskObject();
        return true;
    }
    /// What was selected stays so.
    void Finish() override {
        EndPicking();
        if (!window.HasFocus()) ViewWndSetFocus(window);
    }

private:
    enum Mode { ThroughPoint = 1, ByDistance = 2 };
    enum Step { Object = 1, Side = 2, Through = 3 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    // These stay for the next run.
    int32_t mode = ThroughPoint;
    double distance = 1;
    bool multiple = false;

    /// How many distances away the next parallel lies on the left and on the right.
    int32_t counts[2] = {1, 1};

    void ResetCounts() { counts[0] = counts[1] = 1; }
    std::u16string GetModeText() const {
        if (mode == ThroughPoint) return KwTranslate(u"OFFSET_MODE_POINT");
        return KwTranslate(u"OFFSET_MODE_DIST") + (u'<' + KwFormatFloat(distance, Digits) + u'>');
    }

    void AskObject() {
        picked = {};
        BeginPicking();
        Ask(Object);
    }
    void AskPoint() { Ask(mode == ByDistance ? Side : Through); }
    void Take(QmDbEntity* entity) {
        // A reference is kept, not the pointer, because the entity may be deleted before the next
        // click. FindPicked then gives null.
        picked = QmEntityRef(entity);
        Select(entity);
        // Picking must end before a point is asked for, since the next clicks mean a place and not
        // an entity.
        EndPicking();
        AskPoint();
    }
    void Pick(const CGePoint& at) {
        QmDbEntity* const entity = PickAt(at);
        if (entity && EntCanMeet(entity->kind)) Take(entity);
    }

    // Serves both modes: the click gives the side, and in ThroughPoint the distance too. The
    // original stays picked while multiple is on, so that a series is measured from it and not
    // from the last parallel.
    void Draw(const CGePoint& at) {
        QmDbEntity* const entity = FindPicked();
        double away;
        if (!entity) return AskObject();
        // No distance can be given for this point, so the step stays and waits for another click.
        if (!entity->OffsetDistanceTo(at, away)) return;
        // The distance is kept without its sign, and ByDistance offers it later as its own value.
        if (mode == ThroughPoint) distance = std::fabs(away);
        // The sign of away chooses the side: a positive one has index 1, the rest index 0.
        int32_t& count = counts[away > 0];
        std::vector<QmDbEntity*> made;
        // The count takes the sign of the click. With a distance of 2 and a count of 3, an away of
        // 0.7 gives 6, and one of -0.7 with a count of 1 gives -2. In ThroughPoint the count is 1,
        // so the result is away itself.
        if (!EntOffsetWithUndo(*entity, std::copysign(count, away) * distance, made)) return;
        Show(made);
        if (!multiple) return AskObject();
        // Counted only after a parallel was made, and for its side alone: repeated clicks on one
        // side give 2, 4 and 6.
        if (mode == ByDistance) ++count;
        AskPoint();
    }

    /* The menu. */

    std::u16string GetItemText(const QmCmdItem& item) const override {
        if (item.id != ByDistance) return QmPickCommand::GetItemText(item);
        return KwTranslate(item.key) + (u" <" + KwFormatFloat(distance, Digits) + u'>');
    }
    bool IsMode(int32_t id) const { return mode == id; }
    bool IsMultiple(int32_t) const { return multiple; }
    bool TakesPoint(int32_t) const { return mode == ThroughPoint; }
    bool TakesDistance(int32_t) const { return mode == ByDistance; }

    void ChooseMode(int32_t id) {
        if (mode == id) return;
        mode = id;
        ResetCounts();
        if (mode == ByDistance) AskDistance(0);
        // A step that waits for a point has to change between Side and Through. The block is
        // tested because the dialog before may have outlasted it.
        if (step != Object && window.GetBlock()) AskPoint();
    }
    void ChooseMultiple(int32_t) {
        multiple = !multiple;
        ResetCounts();
        // Without multiple an object serves for one parallel, so the series ends and a new object
        // is asked for.
        if (!multiple && step != Object) AskObject();
    }
    void AskDistance(int32_t) {
        constexpr size_t most = 30;
        std::u16string text = KwFormatFloat(distance, Digits);
        if (DgInputValue(window.hwnd, CmdGetCursorPixel(window), u"OFFSET", KwTranslate(u"OFFSET_DIST_PROMPT"), text,
                         most)) {
            distance = ParseFloat(WithDecimalPoint(text));
            // The counts are multiples of the old distance. After three parallels at 2, a new
            // distance of 5 would begin at 20 instead of 5.
            ResetCounts();
        }
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
    }
};

const QmCmdStep Offset::Steps[] = {
    {Object, u"OFFSET_SELOBJ", &Offset::Pick, &Offset::ShowPickbox},
    {Side, u"OFFSET_SIDE", &Offset::Draw},
    {Through, u"OFFSET_POINT", &Offset::Draw},
};

// The ids 1 and 2 are the values of Mode, which is why ChooseMode and IsMode can compare them with
// mode directly.
const QmCmdItem Offset::Menu[] = {
    {1, u"OFFSET_MODE_POINT", &Offset::ChooseMode, &Offset::IsMode},
    {2, u"OFFSET_MODE_DIST", &Offset::ChooseMode, &Offset::IsMode},
    Separator,
    {5, u"OFFSET_MENU_MULTI", &Offset::ChooseMultiple, &Offset::IsMultiple},
    Separator,
    InputItem(3).If(&Offset::TakesPoint),
    SnapItems.If(&Offset::TakesPoint),
    {4, u"OFFSET_MENU_DIST", &Offset::AskDistance, nullptr, &Offset::TakesDistance},
    Separator,
    ExitItem(7),
};

Offset::Offset(QmWindow& window) : QmPickCommand(window, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakeOffset(QmWindow& window) { return new Offset(window); }
