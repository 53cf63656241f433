// active_viewport.cpp: viewports whose view is being edited, by handles that are shown in the model.
#include "database/drawing.h"
#include "database/leaving.h"
#include "database/view.h"
#include "entities/viewport.h"

#include <algorithm>

// Places in the handles of an entry. The corners follow one another around the frame, which
// Contains needs, and the mark comes last so that HitActVportHandle can stop before it.
enum { HandleCenter = 0, HandleRotation = 1, FirstCorner = 2, LastCorner = 5, HandleMark = 6 };

static QmDbViewport& GetViewport(const QmActVport& entry) { return static_cast<QmDbViewport&>(*entry.viewport); }

/* One of them. */

bool QmActVport::Contains(const CGePoint& point) const {
    // Inside means on the same side of all four edges, whichever way round the corners run. A
    // point on an edge gives an area of 0 and counts as outside.
    bool left = true, right = true;
    for (int i = FirstCorner; i <= LastCorner; ++i) {
        const double side = GeTriangleArea2(handles[i], handles[i == LastCorner ? int{FirstCorner} : i + 1], point);
        left = left && side > 0;
        right = right && side < 0;
    }
    return left || right;
}

void QmActVport::MoveTo(const CGePoint& point, CGePoint* preview) {
    // Taken before the transform, which overwrites the center first when it works in place.
    const CGePoint by = point - handles[HandleCenter];
    CGePoint* const out = preview ? preview : handles;
    std::transform(std::begin(handles), std::end(handles), out, [&](const CGePoint& at) { return at + by; });
    if (!preview) GetViewport(*this).SetViewCenter(point);
}

void QmActVport::RotateTo(const CGePoint& point, CGePoint* preview) {
    const CGePoint center = handles[HandleCenter];
    // The handle stands at the negated view angle, as UpdateActVport puts it. Dragged from 30 to
    // 75 degrees, the handles turn by 45, and the view angle becomes -75, not a sum with the old
    // one.
    const double direction = GeAngleOfLine(center, point);
    const double by = direction - GeAngleOfLine(center, handles[HandleRotation]);
    CGePoint* const out = preview ? preview : handles;
    std::transform(std::begin(handles), std::end(handles), out,
                   [&](const CGePoint& at) { return GeRotatedPoint(center, at, by); });
    if (!preview) GetViewport(*this).SetViewAngle(-direction);
}

void QmActVport::ScaleTo(const CGePoint& point, CGePoint* preview) {
    const CGePoint center = handles[HandleCenter];
    // How far the cursor is from the center, measured against the first corner, which is as far
    // away as the other three. With that corner 10 away and the cursor at 15, the factor is 1.5
    // and a scale of 2 becomes 3.
    const double factor = GeDistance(center, point) / GeDistance(center, handles[FirstCorner]);
    // A cursor on the center would shrink the frame to nothing, so handles, preview and viewport
    // stay as they were.
    if (!GeIsSize(factor)) return;
    CGePoint* const out = preview ? preview : handles;
    std::transform(std::begin(handles), std::end(handles), out,
                   [&](const CGePoint& at) { return center + (at - center) * factor; });
    QmDbViewport& viewport = GetViewport(*this);
    if (!preview) viewport.SetViewScale(viewport.GetValue().scale * factor);
}

/* All of them. */

QmDbViewport* QmDbBlock::FindViewportAt(const CGePoint& point) const {
    // Where frames overlap, the first in the order of the block wins.
    for (QmDbEntity* entity = GetFirst(); entity; entity = entity->GetNext()) {
        auto* viewport =
            entity->kind == EntViewport && !entity->IsErased() ? static_cast<QmDbViewport*>(entity) : nullptr;
        if (viewport && viewport->GetValue().frame.ContainsPoint(point)) return viewport;
    }
    return nullptr;
}

void QmDbBlock::ActivateViewport(bool activate, QmDbViewport* viewport) {
    if (!activate) {
        // Without a viewport, the editing of all of them ends. The flag in the viewport goes
        // together with its entry, or it could not be activated again.
        std::erase_if(active_viewports, [=](const auto& entry) {
            const bool ends = !viewport || entry->viewport == viewport;
            if (ends) GetViewport(*entry).active = false;
            return ends;
        });
    } else if (viewport && !viewport->active) {
        viewport->active = true;
        active_viewports.push_back(std::make_unique<QmActVport>());
        active_viewports.back()->viewport = viewport;
        // Looks the entry up by its viewport, so the entry must be in the list with that pointer
        // set.
        UpdateActVport(*viewport);
    }
}

void QmDbBlock::UpdateActVport(const QmDbViewport& viewport) {
    const auto found = std::find_if(active_viewports.begin(), active_viewports.end(),
                                    [&](const auto& entry) { return entry->viewport == &viewport; });
    // A viewport that is not being edited has no handles to bring up to date.
    if (found == active_viewports.end()) return;
    const QmViewportValue& value = viewport.GetValue();
    // The size of the frame in units of the model: 4 by 3 at a scale of 50 covers 200 by 150. The
    // rotation handle then stands 50 from the center and the mark 18.75.
    const double width = value.frame.GetWidth() * value.scale, height = value.frame.GetHeight() * value.scale;
    CGeRect box;
    box.SetCenterSize(value.center, width, height);
    CGePoint corners[4];
    box.GetCorners(corners);
    auto& handles = (*found)->handles;
    handles[HandleCenter] = value.center;
    handles[HandleRotation] = GePolarPoint(value.center, -value.angle, width / 4);
    for (int i = 0; i < 4; ++i) handles[FirstCorner + i] = GeRotatedPoint(value.center, corners[i], -value.angle);
    handles[HandleMark] = GePolarPoint(value.center, HalfPi - value.angle, height / 8);
}

QmActVport* QmDbBlock::FindActVportAt(const CGePoint& point) const {
    for (const auto& entry : active_viewports)
        if (entry->Contains(point)) return entry.get();
    return nullptr;
}

bool QmDbBlock::HitActVportHandle(CGePoint& point, bool make_hot, double tolerance) {
    for (const auto& entry : active_viewports)
        for (int i = 0; i < HandleMark; ++i) {
            if (!GeIsNearPoint(point, entry->handles[i], tolerance)) continue;
            // The handle is hot already, so the point stays where the cursor is. Otherwise it is
            // moved onto the handle.
            if (entry->hot == i) return true;
            point = entry->handles[i];
            // One handle at most becomes hot among all entries, so a second hit leaves the first
            // one in charge.
            if (make_hot && !GetHotActVport()) entry->hot = i;
            return true;
        }
    return false;
}

QmActVport* QmDbBlock::GetHotActVport() const {
    for (const auto& entry : active_viewports)
        if (entry->hot >= 0) return entry.get();
    return nullptr;
}

bool EntDragHandle(QmActVport& entry, const CGePoint& to, CGePoint* preview) {
    if (entry.hot == HandleCenter)
        entry.MoveTo(to, preview);
    else if (entry.hot == HandleRotation)
        entry.RotateTo(to, preview);
    else if (entry.hot < FirstCorner || entry.hot > LastCorner)
        return false;
    else if (GetViewport(entry).Has(EntFixedScale))
        entry.MoveTo(to + entry.handles[HandleCenter] - entry.handles[entry.hot], preview);
    else
        entry.ScaleTo(to, preview);
    return true;
}

bool QmDbBlock::DragActVportHandle(const CGePoint& point, QmActVport& entry) {
    // Fetched before the drag, as the entry cannot be asked for it afterwards.
    const QmDbBlock* const paper = entry.viewport->block;
    if (!EntDragHandle(entry, point, nullptr)) return false;
    // The host has heard of it, and the viewport may be gone.
    if (QmDbView* view = drawing->views->FindByBlock(paper)) view->RegenAll();
    return true;
}

void EntEndViewportEdit(QmDbEntity& viewport) {
    viewport.block->drawing->GetModelSpace()->ActivateViewport(false, &static_cast<QmDbViewport&>(viewport));
}
