#include "geometry/join.h"

#include <algorithm>
#include <utility>

namespace {

/// The ends of all pieces by the squares of a grid. End 2 * i is the start of piece i, and 2 * i + 1 its end.
class EndGrid {
public:
    static constexpr uint32_t None = UINT32_MAX;

    EndGrid(const std::vector<CGeLine>& pieces, double tolerance)
        : pieces(pieces), tolerance(tolerance), next(2 * pieces.size()), used(pieces.size()) {
        CGeRect box(pieces[0].start, pieces[0].end);
        for (const CGeLine& piece : pieces) box.AddRect(piece.GetExtents());
        origin = box.GetLowerLeft() * Part;
        const CGePoint size = box.GetUpperRight() * Part - origin;
        const double most = std::max(size.x, size.y);
        // Twice as far as it must be, and a little for what gets lost in numbers of this size. As small as that, a square
        // is never crowded, however far away a single piece may lie.
        constexpr double smallest = 1e-290, lost = 1e-15, side = 8;
        reach = std::max({std::min(2 * Part * tolerance, most), most * lost, smallest});
        per_unit = 1 / side / reach;

        while (size_t{1} << bits < next.size()) ++bits;
        heads.assign(size_t{1} << bits, None);
        // The first ones come to stand in front.
        for (auto end = static_cast<uint32_t>(next.size()); end-- > 0;) {
            const CGePoint at = GetPlace(GetPoint(end));
            uint32_t& head = heads[GetSlot(GetCell(at.x), GetCell(at.y))];
            next[end] = std::exchange(head, end);
        }
    }

    CGePoint GetPoint(uint32_t end) const { return end % 2 ? pieces[end / 2].end : pieces[end / 2].start; }

    /// The first end of another piece that meets this one.
    uint32_t FindMeeting(uint32_t end) {
        const CGePoint point = GetPoint(end), at = GetPlace(point);
        uint32_t first = None;
        for (uint64_t column = GetCell(at.x - reach); column <= GetCell(at.x + reach); ++column)
            for (uint64_t row = GetCell(at.y - reach); row <= GetCell(at.y + reach); ++row)
                for (uint32_t* link = &heads[GetSlot(column, row)]; *link < first;) {
                    const uint32_t other = *link;
                    if (used[other / 2]) {
                        // Nobody passes it again.
                        *link = next[other];
                        continue;
                    }
                    if (other / 2 != end / 2 && GeIsNearPoint(GetPoint(other), point, tolerance)) first = other;
                    link = &next[other];
                }
        return first;
    }

    void Remove(uint32_t piece) { used[piece] = true; }

private:
    /// So small a part of all coordinates never leaves the range of numbers.
    static constexpr double Part = 0.125;

    /// A square more at each side.
    CGePoint GetPlace(const CGePoint& point) const { return point * Part - origin + CGePoint(reach, reach); }
    uint64_t GetCell(double place) const { return static_cast<uint64_t>(place * per_unit); }
    /// Several squares may share one, which costs only time.
    size_t GetSlot(uint64_t column, uint64_t row) const {
        return static_cast<size_t>((column * 0x9E3779B97F4A7C15 + row * 0xC2B2AE3D27D4EB4F) >> (64 - bits));
    }

    const std::vector<CGeLine>& pieces;
    const double tolerance;
    CGePoint origin;
    double reach = 0, per_unit = 0;
    int bits = 1;
    /// The first end in each slot, and the one behind each.
    std::vector<uint32_t> heads, next;
    std::vector<bool> used;
};

}  // namespace

bool GeFindChain(const std::vector<CGeLine>& pieces, double tolerance, std::vector<GeChainLink>& chain) {
    chain.clear();
    if (pieces.empty()) return false;
    EndGrid grid(pieces, tolerance);
    uint32_t from = 0;
    while (from < 2 * pieces.size() && grid.FindMeeting(from) != EndGrid::None) ++from;
    if (from == 2 * pieces.size()) from = 0;
    const CGePoint start = grid.GetPoint(from);

    // An end that is odd is that of a piece, which the chain then passes backwards.
    for (uint32_t next = from; next != EndGrid::None; next = grid.FindMeeting(from ^ 1)) {
        from = next;
        chain.push_back({from / 2, from % 2 == 1});
        grid.Remove(from / 2);
    }
    return GeIsNearPoint(grid.GetPoint(from ^ 1), start, tolerance);
}
