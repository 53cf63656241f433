// parts.h: the points of several lines or outlines.
#pragma once

#include "display/arena.h"
#include "geometry/point.h"

#include <algorithm>
#include <cstdint>
#include <span>

/// One after the other, in the memory of a display list.
struct DispParts {
    std::span<CGePoint> points;
    /// How many points each part has.
    std::span<uint32_t> sizes;

    /// Without points or without parts there is neither. A single part has all points.
    DispParts(CDispArena& arena, uint32_t point_count, uint32_t part_count) {
        if (!point_count || !part_count) return;
        points = {arena.MakeArray<CGePoint>(point_count), point_count};
        sizes = {arena.MakeArray<uint32_t>(part_count), part_count};
        if (part_count == 1) sizes[0] = point_count;
    }
    void Set(const CGePoint* all_points, const uint32_t* all_sizes) {
        std::copy_n(all_points, points.size(), points.begin());
        std::copy_n(all_sizes, sizes.size(), sizes.begin());
    }
    /// Calls `visit(points of the part)` until one answers false.
    template <class Visit>
    void ForEach(Visit visit) const {
        size_t from = 0;
        for (const uint32_t size : sizes) {
            const size_t count = std::min<size_t>(size, points.size() - from);
            if (!visit(std::span<const CGePoint>(points).subspan(from, count))) return;
            from += count;
        }
    }
};
