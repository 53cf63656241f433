/*
 * Builds a tree of boxes from the bottom up. Build sorts the items by the place of their centres,
 * so that neighbours share a parent, then joins them in bunches, level by level. `order` leads
 * from a place in the lowest level back to the item.
 */
#include "geometry/box_tree.h"

#include <algorithm>

/// Puts a free bit between any two.
static uint64_t Spread(uint32_t bits) {
    // Good for 16 bits: binary 11 becomes 101.
    uint64_t x = bits;
    x = (x | x << 8) & 0x00FF00FF;
    x = (x | x << 4) & 0x0F0F0F0F;
    x = (x | x << 2) & 0x33333333;
    return (x | x << 1) & 0x55555555;
}

static CGeRect Join(const CGeRect* boxes, size_t count) {
    // Needs at least one box.
    CGeRect all = boxes[0];
    for (size_t i = 1; i < count; ++i) all.AddRect(boxes[i]);
    return all;
}

void CGeBoxTree::Build(const std::vector<CGeRect>& items) {
    Clear();
    if (items.empty()) return;
    const CGeRect all = Join(items.data(), items.size());
    // Along a curve that fills the plane, neighbours mostly follow each other.
    const auto place = [](double at, double low, double size) {
        const double part = (at - low) / size * 65535;
        // Items without any extent in this direction give NaN, which ends up as 0.
        return part > 0 ? Spread(static_cast<uint32_t>(std::min(part, 65535.0))) : 0;
    };
    std::vector<uint64_t> keys(items.size());
    for (size_t i = 0; i < items.size(); ++i) {
        const CGePoint at = items[i].GetCenter();
        // The index in the lower half survives the sorting and settles ties.
        keys[i] = (place(at.x, all.xmin, all.GetWidth()) | place(at.y, all.ymin, all.GetHeight()) << 1) << 32 | i;
    }
    std::sort(keys.begin(), keys.end());

    order.resize(items.size());
    std::vector<CGeRect> boxes(items.size());
    for (size_t i = 0; i < keys.size(); ++i) boxes[i] = items[order[i] = static_cast<uint32_t>(keys[i])];
    while (true) {
        levels.push_back(std::move(boxes));
        const std::vector<CGeRect>& below = levels.back();
        if (below.size() <= Bunch) return;
        boxes.clear();
        // The last bunch may be smaller.
        for (size_t i = 0; i < below.size(); i += Bunch)
            boxes.push_back(Join(&below[i], std::min(Bunch, below.size() - i)));
    }
}
