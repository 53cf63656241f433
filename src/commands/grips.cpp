// grips.cpp: the handles on what is selected.
#include "database/entity.h"
#include "database/selection.h"
#include "foundation/options.h"

CGePoint QmGrip::GetDrawPos(double pixel_size) const {
    const double size = Options->grip_size;
    const double pixels[] = {0, 32, size + 12, size + 25, 32, size * 3.7, 0};
    if (kind >= std::size(pixels)) return {};
    return pixels[kind] == 0 ? point : GePolarPoint(point, angle, pixels[kind] * pixel_size);
}

void QmSelSet::BuildGrips() {
    grips.clear();
    if (!Options->grips || count > static_cast<uint32_t>(Options->grip_object_limit)) return;
    for (QmDbEntity* entity : GetMembers()) {
        if (entity->IsErased()) continue;
        QmGrip grip;
        for (int i = 0; entity->GetGrip(i, grip); ++i) {
            // A stretch moves plain points inside its windows and nothing else.
            if (!stretch_windows.empty() && (grip.kind != 0 || !InStretchWindow(grip.point))) continue;
            grip.entity = entity;
            grip.index = i;
            grips.push_back(grip);
        }
    }
}

void QmSelSet::AddStretchRect(const CGeRect& window) {
    stretch_windows.push_back(window);
    BuildGrips();
}
