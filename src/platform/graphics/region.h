// region.h: areas of whole pixels, whatever their shape: what has to be painted, and what may be painted on.
#pragma once

#include "morvelant_windows.h"

#include <cairo.h>

#include <algorithm>
#include <utility>
#include <vector>

/// A point in pixels of a picture, however far outside.
struct FarPoint {
    int64_t x, y;
};

// Each coordinate is widened to 64 bits before the addition, so 2147483647 moved by 1 gives
// 2147483648 instead of overflowing.
constexpr FarPoint Offset(POINT p, POINT by) { return {int64_t{p.x} + by.x, int64_t{p.y} + by.y}; }

/// As far as 32 bits reach.
constexpr RECT MakeRect(int64_t left, int64_t top, int64_t right, int64_t bottom) {
    // Clamping comes before the cast, so an edge at 3000000000 stops at 2147483647 rather than
    // wrapping round to the other side.
    const auto limit = [](int64_t at) { return static_cast<LONG>(std::clamp<int64_t>(at, INT32_MIN, INT32_MAX)); };
    return {limit(left), limit(top), limit(right), limit(bottom)};
}

// Right and bottom edges are exclusive, so equal edges hold no pixel; crossed edges count as
// empty, too.
inline bool IsEmpty(const RECT& rect) { return rect.right <= rect.left || rect.bottom <= rect.top; }

// The difference is taken in 32 bits, so the edges must lie less than 2^31 apart.
constexpr int GetWidth(const RECT& rect) { return rect.right - rect.left; }
constexpr int GetHeight(const RECT& rect) { return rect.bottom - rect.top; }
constexpr bool operator==(const RECT& a, const RECT& b) {
    return a.left == b.left && a.top == b.top && a.right == b.right && a.bottom == b.bottom;
}

constexpr bool IsInside(const RECT& rect, POINT at) {
    return at.x >= rect.left && at.x < rect.right && at.y >= rect.top && at.y < rect.bottom;
}

// Rectangles that do not meet give crossed edges: {0, 0, 2, 2} and {5, 5, 8, 8} make {5, 5, 2, 2}.
// Test the result with IsEmpty before using its width or height.
inline RECT Intersect(const RECT& a, const RECT& b) {
    return {a.left > b.left ? a.left : b.left, a.top > b.top ? a.top : b.top, a.right < b.right ? a.right : b.right,
            a.bottom < b.bottom ? a.bottom : b.bottom};
}

inline RECT Offset(const RECT& rect, int dx, int dy) {
    return {rect.left + dx, rect.top + dy, rect.right + dx, rect.bottom + dy};
}

// Owns one cairo region, which the destructor releases. The edges passed in are exclusive, while
// cairo wants a corner and a size; ToBox and FromBox convert between the two.
class Region {
public:
    Region() : region(cairo_region_create()) {}
    explicit Region(const RECT& rect) : Region() { Add(rect); }
    /// Of many rectangles at once, which may overlap.
    explicit Region(const std::vector<RECT>& rects) {
        std::vector<cairo_rectangle_int_t> boxes;
        for (const RECT& rect : rects)
            if (!::IsEmpty(rect)) boxes.push_back(ToBox(rect));
        region = cairo_region_create_rectangles(boxes.data(), static_cast<int>(boxes.size()));
    }
    Region(const Region& other) : region(cairo_region_copy(other.region)) {}
    // Starts out as an empty region and swaps, so the moved-from object still holds a region that
    // it can use and destroy.
    Region(Region&& other) : Region() { std::swap(region, other.region); }
    // The parameter is already a copy or a moved value; after the swap it takes the old region
    // away with it, which also makes self-assignment work.
    Region& operator=(Region other) {
        std::swap(region, other.region);
        return *this;
    }
    ~Region() { cairo_region_destroy(region); }

    bool IsEmpty() const { return cairo_region_is_empty(region); }
    bool Contains(int x, int y) const { return cairo_region_contains_point(region, x, y); }
    /// The smallest rectangle around it.
    RECT GetBounds() const {
        cairo_rectangle_int_t box;
        cairo_region_get_extents(region, &box);
        return FromBox(box);
    }
    /// It consists of rectangles that do not overlap, from top to bottom and from left to right.
    int GetCount() const { return cairo_region_num_rectangles(region); }
    // The index runs from 0 to GetCount() - 1, and changing the region may renumber its
    // rectangles.
    RECT GetRect(int index) const {
        cairo_rectangle_int_t box;
        cairo_region_get_rectangle(region, index, &box);
        return FromBox(box);
    }

    void Clear() { *this = Region(); }
    void Add(const RECT& rect) {
        const cairo_rectangle_int_t box = ToBox(rect);
        cairo_region_union_rectangle(region, &box);
    }
    void Add(const Region& other) { cairo_region_union(region, other.region); }
    void Subtract(const RECT& rect) {
        const cairo_rectangle_int_t box = ToBox(rect);
        cairo_region_subtract_rectangle(region, &box);
    }
    void Subtract(const Region& other) { cairo_region_subtract(region, other.region); }
    void Intersect(const RECT& rect) {
        const cairo_rectangle_int_t box = ToBox(rect);
        cairo_region_intersect_rectangle(region, &box);
    }
    void Intersect(const Region& other) { cairo_region_intersect(region, other.region); }
    void Offset(int dx, int dy) { cairo_region_translate(region, dx, dy); }

private:
    cairo_region_t* region;

    static RECT FromBox(const cairo_rectangle_int_t& box) {
        return {box.x, box.y, box.x + box.width, box.y + box.height};
    }
    static cairo_rectangle_int_t ToBox(const RECT& rect) {
        // No picture reaches further, and the width is a number of 32 bits, too.
        constexpr int farthest = 1 << 29;
        // Clipping must precede the subtraction: from -2^31 to 2^31 - 1 the width would overflow,
        // but between the limits it is at most 2^30. The colons reach the free function, which the
        // member of the same name hides.
        const RECT near = ::Intersect(rect, {-farthest, -farthest, farthest, farthest});
        // Crossed edges would otherwise become a negative size; they turn into a box of zero size.
        if (::IsEmpty(near)) return {};
        return {near.left, near.top, GetWidth(near), GetHeight(near)};
    }
};
