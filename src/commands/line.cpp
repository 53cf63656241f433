// line.cpp: LINE: from point to point, in pairs, or touching two circles.
#include "entities/line.h"
#include "commands/command.h"
#include "commands/table.h"
#include "entities/arc.h"
#include "entities/circle.h"

namespace {

// Draws lines in one of three modes: a chain in which each end starts the next line, separate
// pairs of points, or tangents to two circles or arcs. Restart asks for the first point or curve
// of the mode, and the handlers in Steps then pass control on by calling Ask. `from` holds the
// last click and `curve` the first curve until the second click completes a line, which Add
// commits.
class Line : public QmStepCommand {
public:
    explicit Line(QmWindow& window);

    bool Start(int32_t parameter) override {
        // Parameters 1 to 3 select modes 0 to 2; with others the mode of the last run stays.
        if (1 <= parameter && parameter <= 3) mode = parameter - 1;
        Restart();
        return true;
    }
    // Restart sets SnapNear for tangents, and it must not outlast the run.
    void Finish() override { snap_modes = 0; }

private:
    enum Mode { Serial, Separate, Tangent };
    // Multiples of StepVariant keep steps apart that share a position: First and FirstCurve both
    // come first, but differ in prompt and handler.
    enum Step {
        First = 1,
        Next = 2,
        Second = 2 + StepVariant,
        FirstCurve = 1 + StepVariant,
        SecondCurve = 2 + 2 * StepVariant
    };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    int32_t mode = Serial;  // stays for the next run
    CGePoint from;
    QmEntityRef curve;

    void Restart() {
        // A curve is caught wherever it is touched.
        snap_modes = mode == Tangent ? uint32_t{SnapNear} : 0;
        Ask(mode == Tangent ? FirstCurve : First);
    }

    void Begin(const CGePoint& at) {
        SetBasePoint(from = at);
        Ask(mode == Serial ? Next : Second);
    }
    void Draw(const CGePoint& at) {
        // A second click on the same point is ignored and the step stays open, so no line of zero
        // length arises.
        if (IsSame(from, at)) return;
        Add(GetSpace().AddLine(from, at));
        mode == Serial ? Begin(at) : Ask(First);
    }

    void BeginAtCurve(const CGePoint& at) {
        QmDbEntity* const picked = PickAt(at);
        CGeCircle circle;
        if (!EntGetCircle(picked, circle)) return Ask(FirstCurve);
        // Kept as a reference and not as a pointer, since the curve can be gone before the second
        // click.
        curve = QmEntityRef(picked);
        SetBasePoint(from = at);
        Ask(SecondCurve);
    }
    void DrawTangent(const CGePoint& at) {
        QmDbEntity *const first = curve.Find(), *const second = PickAt(at);
        CGeCircle one, other;
        if (!EntGetCircle(first, one) || !EntGetCircle(second, other) || first == second) return Ask(SecondCurve);
        // The clicks lie on one side or the other of the line between the centres. That tells which tangent is meant.
        const CGeLine axis(one.center, other.center);
        // A click exactly on the axis counts as not left.
        const auto is_left = [&](const CGePoint& p) { return GeClassifyPointToSegment(axis, p) == LeftOfSegment; };
        static constexpr int32_t variants[2][2] = {{0, 3}, {2, 1}};
        // The first index is the side of the first click, the second that of the other. Both left
        // gives variants[1][1] = 1, and left then right gives variants[1][0] = 2.
        QmDbEntity* const line = GetSpace().AddLineTan(*first, *second, variants[is_left(from)][is_left(at)]);
        if (!line) return Ask(SecondCurve);
        Add(line);
        Ask(FirstCurve);
    }

    void Add(QmDbEntity* entity) {
        const CGeLine& line = static_cast<const QmDbLine&>(*entity).GetValue();
        // End and angle are read before Commit takes the entity.
        GoOnFrom(line.end, line.GetAngle());
        Commit(entity);
    }

    void ShowRubber(const CGePoint& cursor) {
        DrawLine(from, cursor);
        DrawCross(from);
    }

    void Choose(int32_t id) {
        // Menu ids 4 to 6 stand for modes 0 to 2, in the order of Mode.
        mode = id - 4;
        Restart();
    }
    bool IsChosen(int32_t id) const { return mode == id - 4; }
    bool TakesPoints(int32_t) const { return mode != Tangent; }
};

const QmCmdStep Line::Steps[] = {
    {First, u"LINE_POINT_1", &Line::Begin},
    {Next, u"LINE_POINT_NEXT", &Line::Draw, &Line::ShowRubber},
    {Second, u"LINE_POINT_2", &Line::Draw, &Line::ShowRubber},
    {FirstCurve, u"LINE_TANG_1", &Line::BeginAtCurve},
    {SecondCurve, u"LINE_TANG_2", &Line::DrawTangent, &Line::ShowRubber},
};

const QmCmdItem Line::Menu[] = {
    ExitItem(1),
    Separator,
    {4, u"LINE_MENU_SERIAL", &Line::Choose, &Line::IsChosen},
    {5, u"LINE_MENU_SEPARATE", &Line::Choose, &Line::IsChosen},
    {6, u"LINE_MENU_DBLTANG", &Line::Choose, &Line::IsChosen},
    Separator,
    InputItem(3).If(&Line::TakesPoints),
    SnapItems.If(&Line::TakesPoints),
};

Line::Line(QmWindow& window) : QmStepCommand(window, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakeLine(QmWindow& window) { return new Line(window); }
