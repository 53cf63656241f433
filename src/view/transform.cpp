// transform.cpp: which part of the drawing a view shows, and at what size.
#include "database/block.h"
#include "database/drawing.h"
#include "database/layer.h"
#include "database/view.h"
#include "foundation/options.h"
#include "view/paint.h"

#include <algorithm>
#include <cmath>
#include <utility>

/* Pixels and drawing points. */

RECT CDorvaView::GetPixelRect() const {
    // Right and bottom lie outside. Adding a half before the cut to an integer rounds, so a width
    // of 99.6 gives 100.
    return {pixel_x, pixel_y, pixel_x + static_cast<int32_t>(pixel_width + 0.5),
            pixel_y + static_cast<int32_t>(pixel_height + 0.5)};
}

// The pick box is set in pixels; in drawing units it gets smaller the closer the view is.
double CDorvaView::GetPickboxSize() const { return Options->pick_box * units_per_pixel; }

// Here right and bottom lie inside, hence the added one: 0 to 99 is 100 pixels. If left and top
// are both negative and the call is not explicit, right and bottom are taken for a plain size, so
// -1, -1, 640, 480 means 640 by 480 at the origin. Without a size, a call that is not explicit
// changes none of the stored numbers.
void CDorvaView::SetPixelRect(int32_t left, int32_t top, int32_t right, int32_t bottom, bool is_explicit) {
    const bool has_size = right > 0 && bottom > 0;
    if (is_explicit || (has_size && (left >= 0 || top >= 0))) {
        pixel_x = left;
        pixel_y = top;
        pixel_width = 1.0 + right - left;
        pixel_height = 1.0 + bottom - top;
        explicit_origin = true;
    } else if (has_size) {
        SetPixelSize(right, bottom);
        return;
    }
    UpdateTransform();
}

void CDorvaView::SetPixelSize(int32_t width, int32_t height) {
    pixel_x = pixel_y = 0;
    pixel_width = width;
    pixel_height = height;
    explicit_origin = false;
    UpdateTransform();
}

// Derives the scale, the visible box and the origin from view_box, which is what was asked for,
// and the size in pixels. Whoever changes either of these has to come through here before points
// are converted.
void CDorvaView::UpdateTransform() {
    if (!(pixel_width > 0 && pixel_height > 0)) {
        // Nothing shows the view yet: then it shows just what was asked for.
        units_per_pixel = 1;
        visible_box = view_box;
        origin_x = visible_box.xmin;
        origin_y = visible_box.ymax;
        return;
    }
    // The larger ratio lets the whole box fit. A box of 200 by 100 in 100 by 100 pixels gives 2
    // units per pixel, and 200 by 200 becomes visible around the same center.
    units_per_pixel = std::max(view_box.GetWidth() / pixel_width, view_box.GetHeight() / pixel_height);
    // A box without a size gives 0, by which later conversions could not divide.
    if (!(units_per_pixel > 0)) units_per_pixel = 1;
    visible_box.SetCenterSize(view_box.GetCenter(), pixel_width * units_per_pixel, pixel_height * units_per_pixel);
    // The origin is the upper left corner, as pixels count downwards while y grows upwards.
    origin_x = visible_box.xmin;
    origin_y = visible_box.ymax;
    if (KeepsToLimits()) ApplyLimits();
}

// Leaves scale and origin as they were; they fit the new box only after the next UpdateTransform.
void CDorvaView::SetViewBox(const CGeRect& box) { view_box = visible_box = box; }

/* Limits. */

bool CDorvaView::KeepsToLimits() const {
    // Limits without an area would shrink the view to nothing.
    return has_limits && limits.GetWidth() > 0 && limits.GetHeight() > 0 && pixel_height > 0;
}

// Expects the boxes as UpdateTransform has just set them, with one center for both. Shrinks the
// visible box if it is larger than the limits, or else only shifts it inside.
void CDorvaView::ApplyLimits() {
    CGeRect room = limits;
    // Two pixels of room keep the border of the limits itself in sight.
    const double margin = 2 * units_per_pixel;
    room = CGeRect(room.xmin - margin, room.ymin - margin, room.xmax + margin, room.ymax + margin);
    double width = visible_box.GetWidth(), height = visible_box.GetHeight();
    CGePoint center = view_box.GetCenter();
    if (room.GetWidth() < width || room.GetHeight() < height) {
        const double aspect = width / height;
        // The tighter side decides and the shape stays. If the room is 100 by 100 and 400 by 200
        // is visible, the aspect is 2 and the view becomes 100 by 50.
        if (room.GetWidth() / room.GetHeight() < aspect) {
            width = room.GetWidth();
            height = width / aspect;
        } else {
            height = room.GetHeight();
            width = height * aspect;
        }
        center = limits.GetCenter();
    } else {
        // The view fits into the room here, so it can stick out on one side at most in each
        // direction.
        if (visible_box.xmin < room.xmin)
            center.x += room.xmin - visible_box.xmin;
        else if (visible_box.xmax > room.xmax)
            center.x -= visible_box.xmax - room.xmax;
        if (visible_box.ymin < room.ymin)
            center.y += room.ymin - visible_box.ymin;
        else if (visible_box.ymax > room.ymax)
            center.y -= visible_box.ymax - room.ymax;
    }
    visible_box.SetCenterSize(center, width, height);
    origin_x = visible_box.xmin;
    origin_y = visible_box.ymax;
    // The size may have shrunk: a height of 50 on 200 pixels is 0.25 units per pixel.
    // KeepsToLimits has made sure that pixel_height is not 0.
    units_per_pixel = height / pixel_height;
}

// A layout is limited by its paper; there, low and high are only remembered. The view does not
// move before the next UpdateTransform.
void CDorvaView::SetLimits(const CGePoint& low, const CGePoint& high) {
    limits_low = low;
    limits_high = high;
    limits = IsLayout() ? ViewGetPaperBox(*page) : CGeRect(low, high);
}

// Switching them off leaves the view where the limits had put it.
void CDorvaView::SetHasLimits(bool on) {
    has_limits = on;
    if (on) MoveTo(view_box);
}

/* Zoom and pan. */

constexpr double SmallestView = 0.001, LargestView = 1e9;

/// Whether a view of that size can be shown and computed with.
static bool IsViewSize(double width, double height) {
    // Only the larger side counts, so a flat box is fine while a single point is not.
    const double larger = std::max(width, height);
    return SmallestView < larger && larger < LargestView;
}

// A double carries about 16 digits. Around 1e12 a view must be wider or higher than 0.01, or else
// neighbouring pixels would come to share coordinates. Infinite and undefined sizes fail as well.
bool ViewIsInReach(const CGeRect& box) {
    const double width = box.GetWidth(), height = box.GetHeight();
    const double farthest = std::max({-box.xmin, box.xmax, -box.ymin, box.ymax});
    return std::isfinite(width + height) && std::max(width, height) > 1e-14 * farthest;
}

void CDorvaView::MoveTo(const CGeRect& box) {
    view_box = box;
    UpdateTransform();
    // The next step goes on from what the limits have left. Nothing else changes the box: windows of other shapes, in
    // which the limits leave less, show the view, too.
    if (KeepsToLimits()) view_box = visible_box;
}

// A factor above 1 comes closer. The point `about` keeps its place in the window; without one the
// center of the view does.
void CDorvaView::Zoom(double factor, const CGePoint* about) {
    if (!(factor > 0)) return;
    const CGePoint fixed = about ? *about : view_box.GetCenter();
    const double width = view_box.GetWidth() / factor, height = view_box.GetHeight() / factor;
    if (!IsViewSize(width, height)) return;
    const CGeRect& old = visible_box;
    // Each edge moves towards the fixed point in proportion. With 0 to 100 visible, the point at
    // 10 and a factor of 2, the result is 5 to 55, where 10 still lies a tenth of the way in.
    const CGeRect box(fixed.x - (fixed.x - old.xmin) / factor, fixed.y - (fixed.y - old.ymin) / factor,
                      fixed.x + (old.xmax - fixed.x) / factor, fixed.y + (old.ymax - fixed.y) / factor);
    CGeRect zoomed;
    // Only the center comes from the visible box. The size comes from view_box, so that the shape
    // once asked for lasts through repeated zooming.
    zoomed.SetCenterSize(box.GetCenter(), width, height);
    MoveTo(ViewIsInReach(zoomed) ? zoomed : view_box);
}

void CDorvaView::ZoomIn(const CGePoint* about) { Zoom(Options->zoom_step, about); }
void CDorvaView::ZoomOut(const CGePoint* about) { Zoom(1 / Options->zoom_step, about); }
void CDorvaView::ZoomRect(double x1, double y1, double x2, double y2) { ZoomBox(CGeRect(x1, y1, x2, y2)); }

// A box that cannot be shown leaves the view as it is, though the transform is computed again.
void CDorvaView::ZoomBox(const CGeRect& box) {
    const bool can_show = IsViewSize(box.GetWidth(), box.GetHeight()) && ViewIsInReach(box);
    MoveTo(can_show && pixel_width > 0 && pixel_height > 0 ? box : view_box);
}

// A single point cannot be enlarged by a factor, so a box of hardly any size gets the present size
// of the view around its center.
CGeRect CDorvaView::Surround(CGeRect box, double factor) const {
    if (std::max(box.GetWidth(), box.GetHeight()) > SmallestView)
        box.Scale(factor, true);
    else
        box.SetCenterSize(box.GetCenter(), view_box.GetWidth(), view_box.GetHeight());
    return box;
}

// An empty drawing shows 100 by 100. A layout has its whole sheet in view even if little is drawn
// on it.
void CDorvaView::ZoomExtents(bool with_base_point) {
    CGeRect box = GetExtents();
    if (box.IsZero()) box = CGeRect(0, 0, 100, 100);
    if (with_base_point && show_block_base) box.AddPoint(block_base);
    if (IsLayout()) box.AddRect(ViewGetPaperBox(*page));
    box = Surround(box, 1.01);
    MoveTo(ViewIsInReach(box) ? box : view_box);
}

// True says that something was selected, not that ZoomBox could show it.
bool CDorvaView::ZoomSelection() {
    CGeRect box;
    if (!GetSelExtents(box)) return false;
    ZoomBox(Surround(box, 1.5));
    return true;
}

void CDorvaView::ZoomLimits() {
    if (!limits.IsZero()) MoveTo(limits);
}

void CDorvaView::ZoomPrevious() {
    if (history.empty()) return;
    // A copy, since pop_back ends the element that back() refers to.
    const CGeRect before = history.back();
    history.pop_back();
    MoveTo(before);
}

void CDorvaView::Pan(double dx, double dy) {
    CGeRect moved = view_box;
    moved.Offset(dx, dy);
    MoveTo(ViewIsInReach(moved) ? moved : view_box);
}

void CDorvaView::PanStep(int32_t direction) {
    // Left, up, right and down.
    static constexpr int ways[][2] = {{-1, 0}, {0, 1}, {1, 0}, {0, -1}};
    if (direction < 0 || direction > 3) return;
    const auto [x, y] = ways[direction];
    // The steps are shares of what is visible, so one step looks the same at any zoom.
    Pan(x * visible_box.GetWidth() * Options->pan_horizontal_step,
        y * visible_box.GetHeight() * Options->pan_vertical_step);
}

void CDorvaView::OnScroll(bool vertical, int32_t code, int32_t position, bool track) {
    // Line up, line down, page up, page down, then the two of the thumb.
    static constexpr double steps[] = {-16, 16, -64, 64};
    // The last code is sent while the thumb is still being dragged and counts only if `track`
    // wants that. Codes beyond it, such as the end of scrolling, do nothing.
    if (code < 0 || code > 5 || (code == 5 && !track)) return;
    // For the thumb, `position` is the distance in pixels from where it was. At 0.5 units per
    // pixel a line down is 16 * 0.5 = 8, and the view moves by -8 in y.
    const double way = (code < 4 ? steps[code] : position) * units_per_pixel;
    if (vertical)
        Pan(0, -way);
    else
        Pan(way, 0);
}

void CDorvaView::ScaleViewBox(double factor) {
    view_box.Scale(factor, false);
    visible_box = view_box;
}

void CDorvaView::PushHistory(int32_t tag) {
    // One continuous movement leaves the view in which it began.
    static int32_t last_tag = 0;
    if (!history.empty()) {
        // Calls with the same tag belong to one movement, of which only the first may store a
        // view. A tag of 0 stands alone and ends the movement.
        if (tag && tag == last_tag) return;
        // Comes before the comparison below: if a movement starts at a view already stored, its
        // second step would otherwise be pushed.
        if (tag) last_tag = tag;
        if (history.back() == visible_box) return;
    }
    // The oldest view makes room for the new one.
    if (history.size() == MaxHistory) history.erase(history.begin());
    history.push_back(visible_box);
    if (!tag) last_tag = 0;
}

/* What there is to see. */

KwColor ViewGetCurrentLayerColor(const QmDbView& view) {
    const auto* layer = view.CDorvaView::drawing->layers->GetActive();
    return layer ? layer->color : KwColorForeground;
}

// False, with a zero box, when nothing is selected. Erased groups do not count even if they still
// carry the selected state.
bool CDorvaView::GetSelExtents(CGeRect& box) const {
    box.SetZero();
    list.ForEachGroup([&](const CDispGroup& group) {
        if ((group.GetState() & (DispErased | DispSelected)) != DispSelected) return;
        if (box.IsZero())
            box = group.extents;
        else
            box.AddRect(group.extents);
    });
    return box.IsNonZero();
}

bool CDorvaView::GetEntityExtents(const QmDbEntity& entity, CGeRect& box) const {
    return list.GetEntityExtents(&entity, box);
}

// The display list hands out its own base class. The cast relies on what it holds being QmDbEntity
// objects, as ToEntities does, too.
QmDbEntity* CDorvaView::PickEntity(const CGeRect& box, bool interior) {
    return static_cast<QmDbEntity*>(list.PickEntity(box, Options->select_by_layer, interior));
}

static std::vector<QmDbEntity*> ToEntities(const std::vector<CDispDbEnt*>& found) {
    std::vector<QmDbEntity*> entities(found.size());
    std::transform(found.begin(), found.end(), entities.begin(),
                   [](auto* one) { return static_cast<QmDbEntity*>(one); });
    return entities;
}

std::vector<QmDbEntity*> CDorvaView::PickInWindow(const CGeRect& box, bool crossing, bool interior) const {
    return ToEntities(list.PickInWindow(box, crossing, Options->select_by_layer, interior));
}

std::vector<QmDbEntity*> CDorvaView::PickInPolygon(const CGeVertexList& polygon, bool crossing) const {
    return ToEntities(list.PickInPolygon(polygon, crossing, Options->select_by_layer));
}
