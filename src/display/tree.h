// tree.h: finds the boxes that touch another one without looking at all of them.
#pragma once

#include "geometry/box.h"

#include <cstdint>
#include <vector>

/// Boxes are known by their place in a list, and come in its order.
class CDispTree {
public:
    /// Rounded outwards.
    struct Box {
        float xmin, ymin, xmax, ymax;
        uint32_t place;

        Box(const CGeRect& box, uint32_t place);
        bool Touches(const Box& other) const {
            return (xmin <= other.xmax) & (xmax >= other.xmin) & (ymax >= other.ymin) & (ymin <= other.ymax);
        }
    };

    void Build(std::vector<Box> boxes);
    void Clear() { levels.clear(); }

    /// Calls `visit(place)` for each box that may touch this one, and for the places in `others`, until it answers
    /// false.
    template <class Visit>
    void Find(const CGeRect& box, const std::vector<uint32_t>& others, Visit visit) const {
        const Box wanted(box, 0);
        // All that lies ahead, the lowest place first. A node has the lowest one of what it holds.
        std::vector<Step> ahead;
        for (const uint32_t place : others) ahead.push_back({place, 0, 0});
        if (!levels.empty()) ahead.push_back({levels.back()[0].place, levels.size() - 1, 0});
        std::make_heap(ahead.begin(), ahead.end());
        int64_t last = -1;
        while (!ahead.empty()) {
            std::pop_heap(ahead.begin(), ahead.end());
            const Step step = ahead.back();
            ahead.pop_back();
            if (step.level) {
                const std::vector<Box>& below = levels[step.level - 1];
                const size_t end = std::min((step.index + 1) * Fan, below.size());
                for (size_t i = step.index * Fan; i < end; ++i) {
                    if (!below[i].Touches(wanted)) continue;
                    ahead.push_back({below[i].place, step.level - 1, i});
                    std::push_heap(ahead.begin(), ahead.end());
                }
            } else if (step.place != last) {
                if (!visit(step.place)) return;
                last = step.place;
            }
        }
    }

private:
    /// So many boxes have a common one above them.
    static constexpr size_t Fan = 16;
    struct Step {
        uint32_t place;
        size_t level, index;
        bool operator<(const Step& other) const { return place > other.place; }
    };

    /// The boxes themselves, and above them fewer and fewer, up to a single one.
    std::vector<std::vector<Box>> levels;

    static void Arrange(Box* boxes, size_t count, bool by_height);
};
