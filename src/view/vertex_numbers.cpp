// vertex_numbers.cpp: the numbers beside the vertices of what is selected, as the property window tells of them.
#include "database/block.h"
#include "display/markers.h"
#include "entities/chain.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "terrain/road_plan.h"
#include "view/marks.h"
#include "view/paint.h"
#include "view/window.h"

#include <set>

namespace {

// Serves for one pass over one entity. The constructor sets up the device context for all the
// numbers, and `taken` remembers where some already stand.
class Numbering {
public:
    Numbering(const QmDbView& view, HDC dc)
        : view(view),
          dc(dc),
          pen(dc, CreatePen(PS_SOLID, 1, Options->select_pen_color)),
          font(SelectObject(dc, GetStockObject(DEFAULT_GUI_FONT))) {
        SetTextColor(dc, Options->select_pen_color);
        SetBkMode(dc, TRANSPARENT);
        SetTextAlign(dc, TA_LEFT | TA_BASELINE);
    }
    // The font from before goes back into the device context. The one used here is a stock object
    // and needs no deleting.
    ~Numbering() { SelectObject(dc, font); }
    Numbering(const Numbering&) = delete;

    void Draw(size_t number, const CGePoint& at, bool is_current) {
        if (!view.visible_box.ContainsPoint(at)) return;
        const POINT pixel = view.PointToPixel(at);
        // Comes before the test for crowding, so the current vertex has its marker even when its
        // number is left out.
        if (is_current) DispDrawSquareMarker(Options->grip_size + 2, dc, pixel.x, pixel.y, false);
        // Of numbers that would lie on one another the first is enough.
        constexpr int least = 6;
        // Pixels are gathered in cells of 6 by 6. 13, 20 and 17, 23 both fall into cell 2, 3, so
        // the second gets no number; 18, 20 lies in cell 3, 3 and does.
        if (!taken.emplace(pixel.x / least, pixel.y / least).second) return;
        const std::u16string text = FormatText(u"%d", number);
        const int aside = Options->grip_size + 4;
        TextOutW(dc, pixel.x + aside, pixel.y - aside, text.data(), static_cast<int>(text.size()));
    }

private:
    const QmDbView& view;
    const HDC dc;
    const QmPaintTool pen;
    const HGDIOBJ font;
    std::set<std::pair<int, int>> taken;
};

}  // namespace

// The window must have a view with a block. Numbers appear only while the property window is open
// and exactly one entity is selected.
void ViewDrawVertexNumbers(const QmWindow& window, HDC dc) {
    const QmSelSet& selection = window.view->block->selection;
    const bool shows_values = IsWindow(window.property_window) && selection.stretch_windows.empty();
    if (!Options->mark_vertices || !shows_values || selection.GetCount() != 1) return;
    const QmDbEntity& only = *selection.GetMembers()[0];
    Numbering numbering(*window.view, dc);
    const auto draw = [&](const auto& vertices, size_t current) {
        // Numbers count from 0.
        for (size_t i = 0; i < vertices.size(); ++i) numbering.Draw(i, vertices[i].point, i == current);
    };
    // The kind must be tested first, as the casts below check nothing themselves.
    if (only.kind == EntPolyline || only.kind == EntMline) {
        const auto& chain = static_cast<const QmDbChain&>(only);
        draw(chain.GetLine().vertices, chain.current);
    } else if (only.kind == EntRPlan) {
        const auto& road = static_cast<const QmDbRPlan&>(only);
        draw(road.GetValue().vertices, road.GetCurrent());
    }
}
