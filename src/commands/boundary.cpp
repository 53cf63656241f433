// boundary.cpp: BOUNDARY: a closed polyline along what is there already, from corner to corner.
#include "commands/create.h"
#include "commands/prompt.h"
#include "commands/table.h"
#include "database/drawing.h"
#include "entities/polyline.h"
#include "geometry/arc.h"

namespace {

// Builds the outline as a real polyline entity from the start. Each accepted point goes through
// Add, which appends a vertex or, at the first vertex, closes the line and completes the command.
// Sides are straight unless the menu has led to the arc steps, which take a point on the arc
// before its end.
class Boundary : public QmNewCommand {
public:
    explicit Boundary(QmWindow& window) : QmNewCommand(window, Steps, Menu) {}

    bool Start(int32_t) override {
        QmDbEntity* const outline = Make(EntPolyline);
        if (!outline) return false;
        // It stays selected, for a hatch to follow.
        QmDbBlock& space = GetSpace();
        space.UnselectAll();
        // The new entity is looked up again after each call that may change the drawing, since it
        // may be gone by then.
        if (FindNew()) SelectOutline(true);
        if (!FindNew()) return false;
        ViewWndRedraw(window);
        Ask(First, Corners);
        return true;
    }
    void Finish() override {
        snap_modes = 0;
        // An outline left unfinished is deselected before the base class finishes; a complete one
        // stays selected.
        if (made.Find() && !complete) SelectOutline(false);
        QmNewCommand::Finish();
    }
    /// Its points lie on something.
    bool OnText(std::u16string_view) override { return false; }

private:
    enum Step { First = 1, Next = 2, OnArc = 3, ArcEnd = 4, OnPolyline = 13, AlongPolyline = 14 };
    enum : uint32_t { Corners = SnapEnd | SnapIntersection, Outlines = SnapNear };
    static const QmCmdStep Steps[6];
    static const QmCmdItem Menu[6];

    /// On the arc, or on the polyline.
    CGePoint through;

    // The hold is lifted while the selection changes and put back afterwards, if the entity can
    // still be found.
    void SelectOutline(bool on) {
        made.Find()->SetHeld(false);
        made.Find()->block->SelectEntity(made.Find(), on);
        if (QmDbEntity* const outline = made.Find()) outline->SetHeld(true);
    }
    void Ask(int32_t number, uint32_t snaps) {
        snap_modes = snaps;
        QmNewCommand::Ask(number);
    }
    /// The host may take the corners away.
    bool CanGoOn() const override { return QmNewCommand::CanGoOn() && (step == First || !GetVertices().empty()); }
    QmDbPolyline& GetOutline() const { return GetNew<QmDbPolyline>(); }
    const std::vector<CGePlineVertex>& GetVertices() const { return GetOutline().GetLine().vertices; }
    // Needs at least one vertex. CanGoOn ensures that for every step but First.
    const CGePoint& GetEnd() const { return GetVertices().back().point; }

    // Sets the bulge of the side that starts at this vertex. Nothing happens when the entity is
    // gone, the index is out of range or the bulge is the same already.
    void Bend(size_t index, double bulge) {
        if (FindNew() && index < GetVertices().size() && GetVertices()[index].value != bulge)
            GetOutline().GetVertex(index)->SetBulge(bulge);
    }
    void Add(const CGePoint& at, double bulge) {
        const size_t count = GetOutline().GetCount();
        // A point within three pixels of the last vertex is dropped, and the step stays as it is.
        // So a double click makes no tiny side.
        if (count && GeIsNearPoint(GetEnd(), at, 3 * window.GetPixelSize())) return;
        // Closing adds no vertex. With corners A, B and C, a click on A sets the closed flag and
        // the bulge goes to index 2, the side from C back to A. A click on D instead adds index 3,
        // and index 2 bends the side from C to D.
        const bool closes = count && GeIsNearPoint(GetVertices()[0].point, at, GeTolerance);
        closes ? GetOutline().SetClosed(true) : GetOutline().AddVertex({at});
        if (count) Bend(count - 1, bulge);
        if (closes) return Complete();
        ShowOutline();
        Ask(Next, Corners);
    }
    /// The cursor is to find its corners, too.
    void ShowOutline() {
        if (QmDbEntity* const outline = FindNew()) GetView().drawing->RegenViews(*outline);
        ViewWndRedraw(window);
    }

    void AddCorner(const CGePoint& at) { Add(at, 0); }
    // Keeps the point for the step that follows, and goes back to corner snaps because the next
    // point is a corner again.
    void TakeThrough(const CGePoint& at) {
        through = at;
        Ask(step == OnArc ? ArcEnd : AlongPolyline, Corners);
    }
    void AddArc(const CGePoint& at) {
        CGeArc arc;
        // When no arc runs through the three points, nothing is added and the step goes on asking
        // for an end.
        if (GeArcFromThreePoints(GetEnd(), through, at, arc)) Add(at, arc.GetBulge());
    }

    void ShowSide(const CGePoint& cursor) { DrawLine(GetEnd(), cursor); }
    void ShowArc(const CGePoint& cursor) {
        CGeArc arc;
        if (!GeArcFromThreePoints(GetEnd(), through, cursor, arc)) return;
        GetView().DrawArc(GetRubber(), arc);
        DrawCross(through);
    }
    void ShowWay(const CGePoint& cursor) {
        DrawLine(GetEnd(), through);
        DrawLine(through, cursor);
    }

    void ChooseCancel(int32_t) {
        CmdSetPrompt(window, u"CANCEL_COMMAND");
        Stop();
    }
    // Item ids are not step numbers: item 13 leads to OnArc, which is step 3, while item 14 leads
    // to OnPolyline, which is step 13.
    void ChooseOutline(int32_t id) { Ask(id == 13 ? OnArc : OnPolyline, Outlines); }
    void ChooseUndo(int32_t) {
        // Once a point on an arc or polyline is taken, undo gives up only that point. In the other
        // steps it removes the last vertex.
        if (step != ArcEnd && step != AlongPolyline && GetOutline().DeleteVertex(GetVertices().size() - 1))
            ShowOutline();
        if (FindNew()) Ask(Next, Corners);
    }
    bool HasCorner(int32_t) const { return step != First; }
};

const QmCmdStep Boundary::Steps[6] = {
    {First, u"BOUND_START", &Boundary::AddCorner},
    {Next, u"BOUND_NEXT", &Boundary::AddCorner, &Boundary::ShowSide},
    {OnArc, u"BOUND_ARC", &Boundary::TakeThrough, &Boundary::ShowSide},
    {ArcEnd, u"BOUND_NEXT", &Boundary::AddArc, &Boundary::ShowArc},
    {OnPolyline, u"BOUND_PLINE", &Boundary::TakeThrough, &Boundary::ShowSide},
    {AlongPolyline, u"BOUND_NEXT", nullptr, &Boundary::ShowWay},
};

const QmCmdItem Boundary::Menu[6] = {
    {11, u"ENT_MENU_CANCEL", &Boundary::ChooseCancel},
    Separator,
    {13, u"BOUND_MENU_ARC", &Boundary::ChooseOutline, nullptr, &Boundary::HasCorner},
    {14, u"BOUND_MENU_PLINE", &Boundary::ChooseOutline, nullptr, &Boundary::HasCorner},
    Separator,
    {15, u"BOUND_MENU_UNDO", &Boundary::ChooseUndo, nullptr, &Boundary::HasCorner},
};

}  // namespace

QmCommand* CmdMakeBoundary(QmWindow& window) { return new Boundary(window); }
