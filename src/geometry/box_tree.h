// box_tree.h: finds the boxes that lie somewhere, out of millions.
#pragma once

#include "geometry/box.h"

#include <cstddef>
#include <cstdint>
#include <vector>

/// Boxes near each other stand in one bunch, and a few bunches in a larger one, up to a single box round everything.
class CGeBoxTree {
public:
    void Build(const std::vector<CGeRect>& items);
    bool IsEmpty() const { return order.empty(); }
    void Clear() { *this = {}; }

    /// Calls `visit(i)` for every item whose box passes, in no order. What passes must also pass when it is larger.
    template <class Passes, class Visit>
    void ForEach(Passes passes, Visit visit) const {
        if (!levels.empty()) Walk(levels.size() - 1, 0, passes, visit);
    }

private:
    static constexpr size_t Bunch = 8;

    template <class Passes, class Visit>
    void Walk(size_t level, size_t first, const Passes& passes, const Visit& visit) const {
        const std::vector<CGeRect>& boxes = levels[level];
        for (size_t i = first, end = std::min(first + Bunch, boxes.size()); i < end; ++i) {
            if (!passes(boxes[i])) continue;
            if (level)
                Walk(level - 1, i * Bunch, passes, visit);
            else
                visit(order[i]);
        }
    }

    /// The items, neighbours beside each other.
    std::vector<uint32_t> order;
    /// Their boxes, and above them the boxes of bunches.
    std::vector<std::vector<CGeRect>> levels;
};

/// For `ForEach`: what a segment touches.
class CGeLineTouches {
public:
    /// The margin widens the boxes.
    CGeLineTouches(const CGePoint& start, const CGePoint& end, double margin)
        : range(start, end), start(start), along(end - start) {
        range = {range.xmin - margin, range.ymin - margin, range.xmax + margin, range.ymax + margin};
        slack = margin * (std::fabs(along.x) + std::fabs(along.y));
    }
    bool operator()(const CGeRect& box) const {
        if (!range.Overlaps(box)) return false;
        // How far the box reaches to each side of the endless line.
        const CGePoint middle = box.GetCenter() - start;
        const double off = std::fabs(along.x * middle.y - along.y * middle.x);
        const double reach = std::fabs(along.x) * box.GetHeight() + std::fabs(along.y) * box.GetWidth();
        return !(off > reach * 0.5 + slack);
    }

private:
    CGeRect range;
    CGePoint start, along;
    double slack;
};
