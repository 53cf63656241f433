/*
 * Packs boxes into a tree from the bottom up. Arrange first brings near boxes together in the
 * list, then Build puts an enclosing box over each run of Fan neighbours until one is left. No
 * links are stored: Find takes the boxes under node i from i * Fan on in the level below, so that
 * layout must hold.
 */
#include "display/tree.h"

#include <algorithm>
#include <cmath>

static float RoundDown(double value) {
    // The cast may land above the value, and then one step down corrects it. Negated both ways, as
    // for xmax and ymax, it rounds up.
    const auto rounded = static_cast<float>(value);
    return rounded > value ? std::nextafterf(rounded, -HUGE_VALF) : rounded;
}

CDispTree::Box::Box(const CGeRect& box, uint32_t place)
    : xmin(RoundDown(box.xmin)),
      ymin(RoundDown(box.ymin)),
      xmax(-RoundDown(-box.xmax)),
      ymax(-RoundDown(-box.ymax)),
      place(place) {}

/// Halves again and again, left from right and lower from upper, until those that share a node lie near each other.
void CDispTree::Arrange(Box* boxes, size_t count, bool by_height) {
    if (count <= Fan) return;
    // Fan times a power of two, so the left part fills its nodes: 100 boxes part into 64 and 36.
    size_t half = Fan;
    while (half * 2 < count) half *= 2;
    std::nth_element(boxes, boxes + half, boxes + count, [=](const Box& a, const Box& b) {
        return by_height ? a.ymin + a.ymax < b.ymin + b.ymax : a.xmin + a.xmax < b.xmin + b.xmax;
    });
    Arrange(boxes, half, !by_height);
    Arrange(boxes + half, count - half, !by_height);
}

void CDispTree::Build(std::vector<Box> boxes) {
    levels.clear();
    if (boxes.empty()) return;
    Arrange(boxes.data(), boxes.size(), false);
    levels.push_back(std::move(boxes));
    do {
        const std::vector<Box>& below = levels.back();
        std::vector<Box> above;
        above.reserve(below.size() / Fan + 1);
        for (size_t i = 0; i < below.size(); ++i) {
            if (i % Fan == 0) above.push_back(below[i]);
            Box& node = above.back();
            node.xmin = std::min(node.xmin, below[i].xmin);
            node.ymin = std::min(node.ymin, below[i].ymin);
            node.xmax = std::max(node.xmax, below[i].xmax);
            node.ymax = std::max(node.ymax, below[i].ymax);
            node.place = std::min(node.place, below[i].place);
        }
        levels.push_back(std::move(above));
    } while (levels.back().size() > 1);
}
