// touched.h: where something follows the mouse over a clean picture. Only there the picture has to be put back.
#pragma once

#include "morvelant_windows.h"

#include <algorithm>
#include <cstdint>
#include <vector>

class QmTouched {
public:
    /// Right and bottom lie outside.
    void AddBox(const RECT& box) { boxes.push_back(box); }
    void AddSquare(POINT center, int32_t reach) {
        AddBox({center.x - reach, center.y - reach, center.x + reach + 1, center.y + reach + 1});
    }
    void AddLine(POINT a, POINT b) {
        // A slanting line fills little of the box around it.
        const int pieces = a.x == b.x || a.y == b.y ? 1 : 16;
        const auto get = [&](int i) {
            const auto between = [=](int64_t from, int64_t to) {
                return static_cast<LONG>(from + (to - from) * i / pieces);
            };
            return POINT{between(a.x, b.x), between(a.y, b.y)};
        };
        for (int i = 0; i < pieces; ++i) {
            const POINT p = get(i), q = get(i + 1);
            AddBox({std::min(p.x, q.x) - 1, std::min(p.y, q.y) - 1, std::max(p.x, q.x) + 2, std::max(p.y, q.y) + 2});
        }
    }
    void AddAll() { all = true; }
    void Clear() {
        boxes.clear();
        all = false;
    }

    /// Calls `take(box)` for each part of a picture of this size.
    template <class Take>
    void ForEach(int32_t width, int32_t height, Take take) const {
        if (all) return take(RECT{0, 0, width, height});
        for (const RECT& box : boxes) {
            const RECT part{std::max<LONG>(box.left, 0), std::max<LONG>(box.top, 0), std::min<LONG>(box.right, width),
                            std::min<LONG>(box.bottom, height)};
            if (part.left < part.right && part.top < part.bottom) take(part);
        }
    }

private:
    std::vector<RECT> boxes;
    bool all = true;
};
