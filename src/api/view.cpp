// view.cpp: views and layouts as hosts reach them without a window.
#include "database/view.h"
#include "api/arguments.h"
#include "foundation/errors.h"
#include "view/print.h"
#include "view/raster.h"

#include "morvelant.h"

#include <algorithm>
#include <cmath>

/// Null also when one of the coordinates is no number, or so large that one cannot compute with it.
static QmDbView* AsView(void* handle, std::initializer_list<double> coordinates = {}) {
    const auto is_good = [](double value) { return std::fabs(value) < 1e100; };
    return std::all_of(coordinates.begin(), coordinates.end(), is_good) ? AsRecord<QmDbView>(handle, TableView)
                                                                        : nullptr;
}

/* What is shown. */

int32_t qmViewSetRect(void* handle, double x, double y, double width, double height) {
    QmDbView* view = AsView(handle, {x, y, width, height});
    if (!view) return 0;
    if (!(width > 0 && height > 0)) {
        const CGeRect& shown = view->GetShownBox();
        width = shown.GetWidth();
        height = shown.GetHeight();
    }
    CGeRect box;
    box.SetCenterSize({x, y}, width, height);
    view->SetViewBox(box);
    return 1;
}

int32_t qmViewSetRect2(void* handle, double x1, double y1, double x2, double y2) {
    QmDbView* view = AsView(handle, {x1, y1, x2, y2});
    if (view) view->SetViewBox(CGeRect(x1, y1, x2, y2));
    return view != nullptr;
}

int32_t qmViewSetLimits(void* handle, double x1, double y1, double x2, double y2) {
    QmDbView* view = AsView(handle, {x1, y1, x2, y2});
    if (view) view->Arrange([=] { view->SetLimits({x1, y1}, {x2, y2}); });
    return view != nullptr;
}

int32_t qmViewSetGrid(void* handle, double x, double y, double step_x, double step_y) {
    QmDbView* view = AsView(handle, {x, y, step_x, step_y});
    if (!view) return 0;
    view->Arrange([=] {
        view->SetGridOrigin({x, y});
        view->SetGridStep({step_x, step_y});
    });
    return 1;
}

int32_t qmViewSetPaperSize(void* handle, int32_t code, int32_t landscape, double width, double height) {
    QmDbView* view = code ? AsView(handle) : AsView(handle, {width, height});
    if (!view) return 0;
    QmPaperSize paper = view->page->paper;
    if (!ViewChoosePaper(paper, code, landscape, width, height)) return 0;
    view->Arrange([&] { view->SetPaper(paper); });
    return 1;
}

int32_t qmViewRegen(void* handle, void* entity_handle) {
    QmDbView* view = AsView(handle);
    QmDbEntity* entity = AsEntity(entity_handle);
    if (!view || (entity_handle && !entity)) return 0;
    return entity ? view->Regen(*entity) : view->RegenAll();
}

/* What lies where. */

void* qmViewGetEntByPoint(void* handle, double x, double y, double distance) {
    QmDbView* view = AsView(handle);
    if (!view) return nullptr;
    view->Refresh();
    return KwToHandle(view->PickEntity(CGeRect(x - distance, y - distance, x + distance, y + distance), false));
}

namespace {
/// An entity may be deleted before the host asks for it, and another one take its place in memory.
struct Found {
    void* handle;
    uint64_t id;
};
std::vector<Found> found_entities;
}  // namespace

int32_t qmViewGetEntsByRect(void* handle, double x1, double y1, double x2, double y2, int32_t crossing, int32_t most) {
    found_entities = {};
    QmDbView* view = AsView(handle);
    if (!view || !view->block || most == 0) return 0;
    CGeRect box(x1, y1, x2, y2);
    if (box.IsZero()) box = view->GetShownBox();
    view->Refresh();
    std::vector<QmDbEntity*> found = view->PickInWindow(box, crossing, false);
    if (most > 0) found.resize(std::min(found.size(), static_cast<size_t>(most)));
    found_entities.reserve(found.size());
    for (QmDbEntity* const entity : found) found_entities.push_back({KwToHandle(entity), entity->id});
    return static_cast<int32_t>(found_entities.size());
}

void* qmViewGetEntity(int32_t index) {
    if (index == -1) found_entities = {};
    if (index < 0 || static_cast<size_t>(index) >= found_entities.size()) return nullptr;
    const Found& found = found_entities[static_cast<size_t>(index)];
    const QmDbEntity* entity = AsEntity(found.handle);
    return entity && entity->id == found.id ? found.handle : nullptr;
}

/* Pictures. */

int32_t qmViewRasterize(void* handle, const char16_t* file, double x1, double y1, double x2, double y2, double scale) {
    QmDbView* view = AsView(handle);
    return view && ViewRasterizeToFile(*view, CGeRect(x1, y1, x2, y2), scale, AsText(file));
}

int32_t qmViewRasterizeMem(void* handle, void* buffer, double x1, double y1, double x2, double y2, double scale) {
    QmDbView* view = AsView(handle);
    if (!view) LastErrorCode = ErrWrongObject;
    return view ? static_cast<int32_t>(ViewRasterizeToMemory(*view, CGeRect(x1, y1, x2, y2), scale, buffer)) : 0;
}

int32_t qmViewPrint(void* handle, void* dc, double x1, double y1, double x2, double y2, double scale, double offset_x,
                    double offset_y) {
    QmDbView* view = AsView(handle, {x1, y1, x2, y2, scale, offset_x, offset_y});
    return view && ViewPrintRegion(*view, dc, CGeRect(x1, y1, x2, y2), offset_x, offset_y, scale);
}

/* Drawing over a view, in answer to the mouse. */

int32_t qmViewDrawMarker(void* handle, double x, double y) {
    const QmDbView* view = AsView(handle);
    if (view) view->DrawCross(nullptr, {x, y});
    return view != nullptr;
}

int32_t qmViewDrawLine(void* handle, double x1, double y1, double x2, double y2) {
    const QmDbView* view = AsView(handle);
    if (view) view->DrawLine(nullptr, {x1, y1}, {x2, y2});
    return view != nullptr;
}

int32_t qmViewDrawXline(void* handle, double x1, double y1, double x2, double y2, int32_t ray) {
    const QmDbView* view = AsView(handle);
    if (view) view->DrawGuideLine(nullptr, {x1, y1}, {x2, y2}, ray);
    return view != nullptr;
}

int32_t qmViewDrawRect(void* handle, double x1, double y1, double x2, double y2) {
    const QmDbView* view = AsView(handle);
    if (view) view->DrawRect(nullptr, CGeRect(x1, y1, x2, y2));
    return view != nullptr;
}
