// trim.cpp: TRIM and EXTEND, which are one another's while Shift is down; BREAK.
#include "commands/command.h"
#include "commands/pick.h"
#include "commands/table.h"
#include "entities/cut.h"
#include "entities/intersect.h"
#include "foundation/language.h"

namespace {

/// First the edges are picked, which stay selected, and then what is cut at them or reaches for them.
class Trim : public QmPickCommand {
public:
    Trim(QmWindow& window, bool extends);

    bool Start(int32_t) override {
        BeginPicking();
        Ask(Edges);
        return true;
    }
    // Goes from the edges to the objects once at least one edge is selected. A right click with no
    // edge, or while objects are being cut, ends the command.
    void OnRButtonDown(const CGePoint&) override {
        step == Edges&& window.GetBlock() && GetSpace().selection.GetCount() ? Ask(Objects) : Stop();
    }

private:
    enum Step { Edges = 1, Objects = 2 };
    static const QmCmdStep Steps[], ExtendSteps[];
    // What the command does without Shift: true for EXTEND, false for TRIM.
    const bool extends;

    // What cannot meet other entities is passed over without a word, and the step goes on. So the
    // edges pile up in the selection until the right click.
    void PickEdge(const CGePoint& at) {
        QmDbEntity* const edge = PickAt(at);
        if (!edge || !EntCanMeet(edge->kind)) return;
        Select(edge);
        if (window.GetBlock())
            CmdSetPromptText(window, KwTranslateFormat(u"SELECTED", 1, GetSpace().selection.GetCount()));
    }
    void Cut(const CGePoint& at) {
        QmDbEntity* const entity = PickAt(at);
        // What is selected serves as an edge and is not cut itself.
        if (!entity || entity->IsSelected()) return;
        const bool swapped = mouse_flags & MK_SHIFT;
        const std::vector<QmDbEntity*> edges = GetSpace().selection.GetMembers();
        std::vector<QmDbEntity*> changed;
        // Shift turns the command into the other one for this click. TRIM with Shift compares
        // false with true and extends; EXTEND with Shift compares true with true and trims.
        // Extending also needs the size of the pick box.
        const bool done = extends != swapped ? EntExtend(*entity, edges, at, CmdGetPickboxSize(window), changed)
                                             : EntTrim(*entity, edges, at, changed);
        // The cut puts the other entities it touched into the list, and the picked one is added
        // here, so that Show gets them all. After a failure nothing is shown.
        changed.push_back(entity);
        if (done) Show(changed);
    }
};

const QmCmdStep Trim::Steps[] = {
    {Edges, u"TRIM_SEL_EDGES", &Trim::PickEdge, &Trim::ShowPickbox},
    {Objects, u"TRIM_SEL_ENT", &Trim::Cut, &Trim::ShowPickbox},
};
const QmCmdStep Trim::ExtendSteps[] = {
    {Edges, u"EXTEND_SEL_EDGES", &Trim::PickEdge, &Trim::ShowPickbox},
    {Objects, u"EXTEND_SEL_ENT", &Trim::Cut, &Trim::ShowPickbox},
};

// The steps are chosen here once, and with them the prompts; both arrays lead to the same methods.
// They have to be defined above, as the spans need their sizes.
Trim::Trim(QmWindow& window, bool extends)
    : QmPickCommand(window, extends ? std::span(ExtendSteps) : std::span(Steps), {}), extends(extends) {
    wants_points = false;
}

class Break : public QmPickCommand {
public:
    explicit Break(QmWindow& window);

    bool Start(int32_t) override {
        BeginPicking();
        Ask(Object);
        return true;
    }
    // A right click does nothing here, unlike in Trim, where it leads on or ends the command.
    void OnRButtonDown(const CGePoint&) override {}

private:
    enum Step { Object = 1, First = 2, Second = 3 };
    static const QmCmdStep Steps[];
    // The first break point. It is set by Begin and read in the last step, by ShowFirst and End.
    CGePoint first;

    void Pick(const CGePoint& at) {
        QmDbEntity* const entity = PickAt(at);
        if (!entity) return;
        // An Xline can meet others but is refused here all the same. The user is told and asked
        // again, whereas a click on nothing just leaves the step as it is.
        if (!EntCanMeet(entity->kind) || entity->kind == EntXline) {
            CmdSetPrompt(window, u"BREAK_NOOBJ");
            return Ask(Object);
        }
        // Kept as a reference and not as a pointer, since two more clicks follow. End looks the
        // entity up again and may find that it is gone.
        picked = QmEntityRef(entity);
        Select(entity);
        EndPicking();
        Ask(First);
    }
    void Begin(const CGePoint& at) {
        first = at;
        Ask(Second);
    }
    void End(const CGePoint& at) {
        std::vector<QmDbEntity*> changed;
        if (QmDbEntity* const entity = FindPicked()) {
            // The same point twice breaks the entity there without taking anything out. With (5,0)
            // and (5,0) it is EntBreakAt at that point; with (5,0) and (8,0) EntBreak gets both.
            const bool done =
                IsSame(first, at) ? EntBreakAt(*entity, first, changed) : EntBreak(*entity, first, at, changed);
            changed.push_back(entity);
            if (done) Show(changed);
        }
        // Ends the command in any case, also when the entity is gone or could not be broken.
        Stop();
    }
    void ShowFirst(const CGePoint&) { DrawCross(first); }
};

const QmCmdStep Break::Steps[] = {
    {Object, u"BREAK_SELOBJ", &Break::Pick, &Break::ShowPickbox},
    {First, u"BREAK_PT1", &Break::Begin},
    {Second, u"BREAK_PT2", &Break::End, &Break::ShowFirst},
};

Break::Break(QmWindow& window) : QmPickCommand(window, Steps, {}) {}

}  // namespace

QmCommand* CmdMakeTrim(QmWindow& window) { return new Trim(window, false); }
QmCommand* CmdMakeExtend(QmWindow& window) { return new Trim(window, true); }
QmCommand* CmdMakeBreak(QmWindow& window) { return new Break(window); }
