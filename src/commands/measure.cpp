// measure.cpp: DIST, AREA and SELPGON: what points that are clicked measure or enclose. Nothing is drawn in the drawing.
#include "commands/command.h"
#include "commands/prompt.h"
#include "commands/table.h"
#include "foundation/language.h"
#include "foundation/options.h"
#include "geometry/vertices.h"
#include "view/paint.h"

namespace {

using Chain = std::vector<CGePoint>;

std::u16string Format(double value) { return KwFormatFloat(value, 3); }

/// What the three have in common: points that stay on the picture until the command ends.
class MeasureCommand : public QmStepCommand {
public:
    // After this there is at least one chain, if an empty one. GetOpen relies on that, since
    // back() of an empty vector is undefined. Assigning also drops the points of an earlier run.
    bool Start(int32_t) override {
        chains.assign(1, {});
        Ask(First);
        return true;
    }
    // The points are painted over the picture, so it takes a redraw to get rid of them.
    void Finish() override { ViewWndRedraw(window); }

protected:
    enum Step { First = 1, Next = 2 };

    /// The last one is still open.
    std::vector<Chain> chains;

    using QmStepCommand::QmStepCommand;

    Chain& GetOpen() { return chains.back(); }
    // Closed chains count as well, so a limit that is compared with this holds for the whole run
    // and not for one outline.
    size_t GetCount() const {
        size_t count = 0;
        for (const Chain& chain : chains) count += chain.size();
        return count;
    }
    // The base point follows the last click, so that the next point can be given relative to it.
    void AddPoint(const CGePoint& at) {
        GetOpen().push_back(at);
        SetBasePoint(at);
        ViewWndRedraw(window);
    }
    /// Whether a click closes the open chain.
    bool IsAtStart(const CGePoint& at, size_t least) {
        constexpr double pixels = 5;
        // The size is tested first, because an empty chain has no first point to compare with. The
        // 5 pixels match the square of DrawStart, which reaches as far to each side.
        return GetOpen().size() >= least && GeIsNearPoint(GetOpen()[0], at, GetReach(pixels));
    }
    void ShowText(const std::u16string& text) { CmdSetCursorPrompt(window, text); }
    // With one point the line back to the start would lie on the line to the cursor, so it is
    // drawn from two points on.
    void ShowOutline(const CGePoint& cursor) {
        DrawLine(GetOpen().back(), cursor);
        if (GetOpen().size() > 1) DrawLine(cursor, GetOpen()[0]);
    }

    std::vector<POINT> ToPixels(const Chain& chain) const {
        std::vector<POINT> pixels;
        for (const CGePoint& point : chain) pixels.push_back(GetView().PointToPixel(point));
        return pixels;
    }
    static void DrawChain(HDC dc, const std::vector<POINT>& pixels) {
        if (pixels.size() > 1) Polyline(dc, pixels.data(), static_cast<int>(pixels.size()));
    }
    /// Where a click closes the chain.
    static void DrawStart(HDC dc, POINT at) {
        const QmPaintTool none(dc, GetStockObject(NULL_BRUSH));
        // GDI leaves out the right and bottom edge, hence 6 against 5: the square is 11 pixels
        // wide with the point in its middle.
        Rectangle(dc, at.x - 5, at.y - 5, at.x + 6, at.y + 6);
    }
    void DrawPoints(HDC dc) const {
        const QmPaintTool pen(dc, CreatePen(PS_SOLID, 1, GetView().GetColor(ColorForeground)));
        const QmPaintTool brush(dc, CreateSolidBrush(Options->measure_point_color));
        // From -3 to +4 without the last edge makes 7 pixels, again centred on the point.
        for (const Chain& chain : chains)
            for (const POINT at : ToPixels(chain)) Rectangle(dc, at.x - 3, at.y - 3, at.x + 4, at.y + 4);
    }
};

/// As many points as a command takes; it ignores the others.
constexpr size_t MostMeasured = 500, MostSelecting = 100;

class Dist : public MeasureCommand {
public:
    explicit Dist(QmWindow& window) : MeasureCommand(window, Steps, {}) {}

    // The sum belongs to one run, so it goes back to 0 whenever the command starts.
    bool Start(int32_t parameter) override {
        perimeter = 0;
        return MeasureCommand::Start(parameter);
    }
    void Paint(HDC dc) override {
        {
            // The inner braces end the life of this pen before DrawPoints brings its own.
            const QmPaintTool pen(dc, CreatePen(PS_SOLID, Options->measure_line_size, Options->measure_line_color));
            DrawChain(dc, ToPixels(chains[0]));
        }
        DrawPoints(dc);
    }

private:
    // The bound is written out because the constructor above uses the table before its definition,
    // where the size would otherwise be unknown.
    static const QmCmdStep Steps[2];
    double perimeter = 0;

    // The first click only sets a point; from the second on, the way from the last point is added.
    // Clicks at (0,0), (3,0) and (3,4) report 3 with a sum of 3, then 4 with a sum of 7.
    void Take(const CGePoint& at) {
        if (GetCount() >= MostMeasured) return;
        if (!GetOpen().empty()) {
            // This has to be measured before AddPoint, which makes the click itself the last
            // point.
            const double distance = GeDistance(GetOpen().back(), at);
            perimeter += distance;
            CmdSetPromptText(window, KwTranslateFormat(u"DIST_RESULT", Format(distance), Format(perimeter)));
        }
        AddPoint(at);
        Ask(Next);
    }
    void ShowDistance(const CGePoint& cursor) {
        const double distance = GeDistance(GetOpen().back(), cursor);
        // The sum includes the way to the cursor but is not stored, so moving the mouse leaves
        // perimeter as it is.
        ShowText(KwTranslateFormat(u"DIST_TOOLTIP", Format(distance), Format(perimeter + distance)));
        DrawLine(GetOpen().back(), cursor);
    }
};

// The first step shows nothing at the cursor, because ShowDistance needs a last point to start
// from.
const QmCmdStep Dist::Steps[2] = {
    {First, u"DIST_POINT_1", &Dist::Take},
    {Next, u"DIST_POINT_NEXT", &Dist::Take, &Dist::ShowDistance},
};

class Area : public MeasureCommand {
public:
    explicit Area(QmWindow& window) : MeasureCommand(window, Steps, {}) {}

    bool Start(int32_t parameter) override {
        total = 0;
        return MeasureCommand::Start(parameter);
    }
    void Paint(HDC dc) override {
        // Converted once, since both the open line and the square at its start need these pixels.
        const std::vector<POINT> open = ToPixels(chains.back());
        {
            const KwColor color = Options->measure_line_color;
            const QmPaintTool pen(dc, CreatePen(PS_SOLID, Options->measure_line_size, color));
            const QmPaintTool brush(
                dc, Options->measure_fill_area ? CreateHatchBrush(HS_DIAGCROSS, color) : GetStockObject(NULL_BRUSH));
            // A hatch brush fills the gaps between its lines with the background colour unless the
            // mode is transparent; the drawing below would be hidden.
            const int old_mode = SetBkMode(dc, TRANSPARENT);
            // Stops short of the last chain, which is still open and is drawn as a line. With a
            // single chain no polygon is drawn.
            for (size_t i = 0; i + 1 < chains.size(); ++i) {
                const std::vector<POINT> closed = ToPixels(chains[i]);
                Polygon(dc, closed.data(), static_cast<int>(closed.size()));
            }
            SetBkMode(dc, old_mode);
            DrawChain(dc, open);
        }
        DrawPoints(dc);
        const QmPaintTool pen(dc, CreatePen(PS_SOLID, 1, GetView().GetColor(ColorForeground)));
        if (open.size() > 1) DrawStart(dc, open[0]);
    }

private:
    static const QmCmdStep Steps[2];
    double total = 0;

    static double GetArea(const Chain& chain) {
        CGeVertexList outline;
        outline.SetPoints(chain.data(), chain.size(), chain.size() > 2);
        return outline.GetArea(true);
    }
    // Adds points until a click falls on the start, then books the area and opens an empty chain
    // for the next outline. If the first outline has 12 and the second 5, the results are 12 with
    // a total of 12, then 5 with a total of 17.
    void Take(const CGePoint& at) {
        if (GetCount() >= MostMeasured) return;
        // The closing click is not added as a point, so a triangle keeps three points. Fewer than
        // three can't be closed.
        if (!IsAtStart(at, 3)) {
            AddPoint(at);
            return Ask(Next);
        }
        const double area = GetArea(GetOpen());
        total += area;
        CmdSetPromptText(window, KwTranslateFormat(u"AREA_RESULT", Format(area), Format(total)));
        SetBasePoint(at);
        // The closed chain stays in the list, where Paint now fills it as a polygon.
        chains.emplace_back();
        ViewWndRedraw(window);
        Ask(First);
    }
    void ShowArea(const CGePoint& cursor) {
        // Two clicked points and the cursor make three, the fewest that enclose an area.
        if (GetOpen().size() > 1) {
            // A copy takes the cursor as its last point, so the open chain holds nothing but
            // clicks.
            Chain shown = GetOpen();
            shown.push_back(cursor);
            const double area = GetArea(shown);
            ShowText(KwTranslateFormat(u"AREA_TOOLTIP", Format(area), Format(total + area)));
        }
        ShowOutline(cursor);
    }
};

const QmCmdStep Area::Steps[2] = {
    {First, u"DIST_POINT_1", &Area::Take},
    {Next, u"DIST_POINT_NEXT", &Area::Take, &Area::ShowArea},
};

class SelectPolygon : public MeasureCommand {
public:
    explicit SelectPolygon(QmWindow& window) : MeasureCommand(window, Steps, {}) {}

    void Paint(HDC dc) override {
        const std::vector<POINT> open = ToPixels(chains[0]);
        if (open.size() < 2) return;
        const COLORREF back = GetView().IsLayout() ? RGB(255, 255, 255) : GetView().GetColor(ColorBackground);
        // The colour is mixed by XOR with the background. On black the drag colour stays as it is;
        // on white, a white drag colour turns into black and remains visible.
        const QmPaintTool pen(dc, CreatePen(PS_SOLID, 1, back ^ Options->drag_pen_color));
        DrawChain(dc, open);
        DrawStart(dc, open[0]);
    }

private:
    static const QmCmdStep Steps[2];

    void Take(const CGePoint& at) {
        if (GetCount() >= MostSelecting) return;
        // Until the outline is closed nothing is selected; a click away from the start only makes
        // it longer.
        if (!IsAtStart(at, 3)) {
            AddPoint(at);
            return Ask(Next);
        }
        CGeVertexList outline;
        outline.SetPoints(GetOpen().data(), GetOpen().size(), true);
        // The Shift key counts as it is at the closing click, not at the earlier ones.
        const bool crossing = mouse_flags & MK_SHIFT;
        // The key says what is found, not what becomes of it.
        ViewWndSelectFound(window, GetView().PickInPolygon(outline, crossing), false);
        Stop();
    }
};

const QmCmdStep SelectPolygon::Steps[2] = {
    {First, u"DIST_POINT_1", &SelectPolygon::Take},
    {Next, u"DIST_POINT_NEXT", &SelectPolygon::Take, &SelectPolygon::ShowOutline},
};

}  // namespace

QmCommand* CmdMakeDist(QmWindow& window) { return new Dist(window); }
QmCommand* CmdMakeArea(QmWindow& window) { return new Area(window); }
QmCommand* CmdMakeSelectPolygon(QmWindow& window) { return new SelectPolygon(window); }
