// polyline.cpp: PLINE, MLINE and SPLINE: chains of vertices.
#include "entities/polyline.h"
#include "commands/grow.h"
#include "commands/table.h"
#include "entities/multiline.h"
#include "geometry/arc.h"

namespace {

// Maps what a growing command needs, such as counting, adding and deleting points, to the vertices
// of a chain. The new entity must exist when these are called.
class ChainCommand : public QmGrowCommand {
protected:
    using QmGrowCommand::QmGrowCommand;

    QmDbChain& GetChain() const { return GetNew<QmDbChain>(); }

    // The chain whose vertex was under the menu, if it is of the kind that this command draws.
    // Another kind gives null.
    QmDbEntity* FindOld() const override {
        const auto* const vertex = KwFromHandle<QmVertex>(window.menu_vertex, TagVertex);
        return vertex && vertex->chain.kind == type ? &vertex->chain : nullptr;
    }
    size_t GetCount() const override { return GetChain().GetCount(); }
    CGePoint GetPoint(size_t index) const override { return GetChain().GetLine().vertices[index].point; }
    void Add(const CGePoint& at) override { GetChain().AddVertex({at}); }
    bool DeleteLast() override { return GetChain().DeleteVertex(GetCount() - 1); }

    void Close(bool filled) {
        GetChain().SetClosed(true);
        // Looked up again, since closing the chain may have cost the entity.
        if (FindNew()) GetChain().SetFilled(filled);
    }
};

/* PLINE and MLINE. */

class Pline : public ChainCommand {
public:
    // PLINE and MLINE run the same code and differ in the type: only a multiline takes over
    // current settings in Prepare.
    Pline(QmWindow& window, QmEntType type) : ChainCommand(window, type, Steps, Menu) {}

private:
    // Stands in for Next while arcs are drawn: the click is taken by the same method, but prompt
    // and preview differ.
    static constexpr int32_t ArcEnd = 2 + StepVariant;
    static const QmCmdStep Steps[3];
    static const QmCmdItem Menu[12];

    bool arcs = false;  // stays for the next run

    void Prepare() override {
        if (type == EntMline) GetNew<QmDbMline>().TakeCurrent();
    }
    void AskNext() override { Ask(arcs ? ArcEnd : int32_t{Next}); }
    // The value of a vertex is read as a bulge only under this fit, so all arc code asks here
    // first.
    bool CanBend() const { return GetChain().GetLine().fit == FitBulge; }

    /// Leaves the last vertex in the direction in which the chain arrives there.
    bool GetArcTo(const CGePoint& at, CGeArc& arc) const {
        return arcs && CanBend() && GeArcFromStartTangentEnd(GetEnd(), at, GetView().last_direction, arc);
    }
    // Zero means a straight segment: arcs are off, the chain cannot bend, or no arc fits.
    double GetBulgeTo(const CGePoint& at) const {
        CGeArc arc;
        return GetArcTo(at, arc) ? arc.GetBulge() : 0;
    }
    /// The segment behind a vertex.
    void Bend(size_t index, double bulge) {
        QmVertex* const vertex = FindNew() && CanBend() ? GetChain().GetVertex(index) : nullptr;
        // An equal value is not set again, which spares the chain a needless edit.
        if (vertex && GetChain().GetLine().vertices[index].value != bulge) vertex->SetBulge(bulge);
    }
    double GetEndDirection() const override {
        CGeArc arc;
        // A segment keeps its bulge at the vertex where it begins. Of three vertices, the last
        // segment runs from index 1 to 2, so index 1 is read. There must be at least two vertices.
        const double bulge = CanBend() ? GetChain().GetLine().vertices[GetCount() - 2].value : 0;
        // Where no arc comes out, the direction of the base class holds.
        return GeArcFromChordHeight(GetPoint(GetCount() - 2), GetEnd(), bulge, arc) ? arc.GetEndTangentAngle()
                                                                                    : ChainCommand::GetEndDirection();
    }

    void Add(const CGePoint& at) override {
        const size_t count = GetCount();
        // Reckoned before the vertex is added, because the arc starts at the present end. The
        // first vertex has no segment yet and gets none.
        const double bulge = count ? GetBulgeTo(at) : 0;
        ChainCommand::Add(at);
        // The former last vertex begins the new segment. If there were two, the new one has index
        // 2 and the bulge goes to index 1.
        if (count) Bend(count - 1, bulge);
    }
    void ShowArc(const CGePoint& cursor) {
        ShowSegment(cursor);
        CGeArc arc;
        if (GetArcTo(cursor, arc)) GetView().DrawArc(GetRubber(), arc);
    }

    void ChooseClosed(int32_t id) {
        const size_t count = GetCount();
        if (count > 1) {
            // The closing segment may be an arc too. It is reckoned while the chain is still open.
            const double bulge = GetBulgeTo(GetPoint(0));
            Close(id == 3);
            // The last vertex begins the closing segment: with four vertices, index 3 bends the
            // way back to index 0.
            if (bulge != 0) Bend(count - 1, bulge);
        }
        Stop();
    }
    void ChooseArcs(int32_t id) {
        arcs = id == 13;
        AskNext();
    }
    // Offers only the entry that would change something: while lines are drawn, arcs is false and
    // only id 13 passes. Before the first vertex neither does.
    bool CanChooseArcs(int32_t id) const { return step != First && arcs == (id == 10); }
};

const QmCmdStep Pline::Steps[3] = {
    {First, u"PLINE_START", &Pline::TakePoint},
    {Next, u"PLINE_NEXT", &Pline::TakePoint, &Pline::ShowSegment},
    {ArcEnd, u"PLINE_ARCEND", &Pline::TakePoint, &Pline::ShowArc},
};

const QmCmdItem Pline::Menu[12] = {
    QmCmdItem{1, u"PLINE_MENU_ENTER", &QmStepCommand::ChooseExit}.If(&Pline::HasVertex),
    {2, u"PLINE_MENU_CLOSE", &Pline::ChooseClosed, nullptr, &Pline::HasVertex},
    {3, u"PLINE_MENU_POLYGON", &Pline::ChooseClosed, nullptr, &Pline::HasVertex},
    {21, u"ENT_MENU_CANCEL", &Pline::ChooseCancel},
    Separator,
    {10, u"PLINE_MENU_LINE", &Pline::ChooseArcs, nullptr, &Pline::CanChooseArcs},
    {13, u"PLINE_MENU_ARC", &Pline::ChooseArcs, nullptr, &Pline::CanChooseArcs},
    Separator,
    {15, u"PLINE_MENU_UNDO", &Pline::ChooseUndo, nullptr, &Pline::HasVertex},
    Separator,
    InputItem(23),
    SnapItems,
};

/* SPLINE: a curve through its vertices, and then its directions at the ends. */

class Spline : public ChainCommand {
public:
    // The steps after the first bring previews of their own, which draw the curve through ShowNew.
    explicit Spline(QmWindow& window) : ChainCommand(window, EntPolyline, Steps, Menu) { shown_in_views = false; }

private:
    enum : int32_t { StartAngle = 3, EndAngle = 4, BothAngles = 5 };
    static const QmCmdStep Steps[5];
    static const QmCmdItem Menu[9];

    QmDbPolyline& GetCurve() const { return GetNew<QmDbPolyline>(); }

    QmDbEntity* FindOld() const override {
        QmDbEntity* const old = ChainCommand::FindOld();
        // The cast holds because the base class has compared the kind with EntPolyline. Polylines
        // with another fit are not continued.
        return old && static_cast<QmDbPolyline*>(old)->GetValue().fit == FitSpline ? old : nullptr;
    }
    void Prepare() override { GetCurve().SetFitType(FitSpline); }

    void ShowCurve(const CGePoint& cursor) {
        ShowSegment(cursor);
        // One vertex and the cursor make no more than the segment already drawn.
        if (GetCount() < 2) return;
        // Adding the cursor as a trial vertex can change which vertex is current, so that is kept
        // and put back.
        const size_t current = GetChain().current;
        ShowNew([&] { Add(cursor); });
        GetChain().current = current;
    }

    /* The points lie on the way that the curve would take beyond its ends. */

    static void SetStart(QmDbPolyline& curve, double angle) {
        curve.SetHasStartTangent(true);
        curve.SetStartTangent(angle);
    }
    static void SetEnd(QmDbPolyline& curve, double angle) {
        curve.SetHasEndTangent(true);
        curve.SetEndTangent(angle);
    }
    // Measured from the point towards the first vertex. With that vertex at (0, 0), a point at
    // (-2, 0) makes the curve start to the right.
    double GetStartAngle(const CGePoint& at) const { return GeAngleOfLine(at, GetPoint(0)); }
    void SetBoth(const CGePoint& at) {
        QmDbPolyline& curve = GetCurve();
        const double angle = GetStartAngle(at);
        // A closed curve ends where it starts, so one angle serves both ends and the curve passes
        // the seam without a corner.
        SetEnd(curve, angle);
        SetStart(curve, angle);
    }
    void TakeStart(const CGePoint& at) {
        SetStart(GetCurve(), GetStartAngle(at));
        if (!HasEnd()) return Stop();
        SetBasePoint(GetEnd());
        Ask(EndAngle);
    }
    void TakeEnd(const CGePoint& at) {
        // Measured the other way round than at the start, from the last vertex to the point. From
        // (4, 0), a click at (4, 3) lets the curve end straight up.
        SetEnd(GetCurve(), GeAngleOfLine(GetEnd(), at));
        Stop();
    }
    void TakeBoth(const CGePoint& at) {
        SetBoth(at);
        Stop();
    }
    void ShowStart(const CGePoint& cursor) {
        DrawLine(GetPoint(0), cursor);
        // Set on the curve itself before it is shown. Each move of the mouse replaces it, and the
        // click sets it for good.
        SetStart(GetCurve(), GetStartAngle(cursor));
        ShowNew();
    }
    void ShowEnd(const CGePoint& cursor) {
        ShowSegment(cursor);
        SetEnd(GetCurve(), GeAngleOfLine(GetEnd(), cursor));
        ShowNew();
    }
    void ShowBoth(const CGePoint& cursor) {
        DrawLine(GetPoint(0), cursor);
        SetBoth(cursor);
        ShowNew();
    }

    void ChooseEnter(int32_t) {
        // With fewer than two vertices there are no directions to ask for.
        if (GetCount() < 2) return Stop();
        SetBasePoint(GetPoint(0));
        Ask(StartAngle);
    }
    void ChooseClosed(int32_t id) {
        // Unlike in Pline, this leaves the command running with its step unchanged.
        if (GetCount() < 2) return;
        SetBasePoint(GetPoint(0));
        Close(id == 3);
        // Closed, the curve needs a single direction, so StartAngle and EndAngle are passed over.
        Ask(BothAngles);
    }
};

const QmCmdStep Spline::Steps[5] = {
    {First, u"PLINE_START", &Spline::TakePoint},
    {Next, u"PLINE_NEXT", &Spline::TakePoint, &Spline::ShowCurve},
    {StartAngle, u"SPLINE_ANG0", &Spline::TakeStart, &Spline::ShowStart},
    {EndAngle, u"SPLINE_ANG2", &Spline::TakeEnd, &Spline::ShowEnd},
    {BothAngles, u"SPLINE_ANG0", &Spline::TakeBoth, &Spline::ShowBoth},
};

const QmCmdItem Spline::Menu[9] = {
    {1, u"PLINE_MENU_ENTER", &Spline::ChooseEnter, nullptr, &Spline::HasVertex},
    {2, u"PLINE_MENU_CLOSE", &Spline::ChooseClosed, nullptr, &Spline::HasVertex},
    {3, u"PLINE_MENU_POLYGON", &Spline::ChooseClosed, nullptr, &Spline::HasVertex},
    {21, u"ENT_MENU_CANCEL", &Spline::ChooseCancel},
    Separator,
    {15, u"PLINE_MENU_UNDO", &Spline::ChooseUndo, nullptr, &Spline::HasVertex},
    Separator,
    InputItem(23),
    SnapItems,
};

}  // namespace

QmCommand* CmdMakePline(QmWindow& window) { return new Pline(window, EntPolyline); }
QmCommand* CmdMakeMline(QmWindow& window) { return new Pline(window, EntMline); }
QmCommand* CmdMakeSpline(QmWindow& window) { return new Spline(window); }
