#include "geometry/join.h"

#include <unordered_map>

namespace {

/// The ends of all pieces by the squares of a grid. End 2 * i is the start of piece i, and 2 * i + 1 its end.
class EndGrid {
public:
    static constexpr uint32_t None = UINT32_MAX;

    EndGrid(const std::vector<CGeLine>& pieces, double tolerance) : pieces(pieces), tolerance(tolerance) {
        if (pieces.empty()) return;
        CGeRect box(pieces[0].start, pieces[0].end);
        for (const CGeLine& piece : pieces) box.AddRect(piece.GetExtents());
        // All in halves, which never leave the range of numbers.
        origin = box.GetLowerLeft() * 0.5;
        const CGePoint size = box.GetUpperRight() * 0.5 - origin;
        // As small as they can be: a single piece far away must not put all the others into one square.
        constexpr double smallest = 1e-15;
        half_side = std::max(tolerance, std::max(size.x, size.y) * smallest);
        if (!(half_side > 0)) half_side = 1;
        for (uint32_t end = 0; end < 2 * pieces.size(); ++end) GetSquare(end).push_back(end);
    }

    CGePoint GetPoint(uint32_t end) const { return end % 2 ? pieces[end / 2].end : pieces[end / 2].start; }

    /// The first end of another piece that meets this one.
    uint32_t FindMeeting(uint32_t end) const {
        const CGePoint point = GetPoint(end);
        uint32_t first = None;
        for (const uint64_t column : {-1, 0, 1})
            for (const uint64_t row : {-1, 0, 1}) {
                const auto square = squares.find(GetKey(point) + column * Column + row);
                if (square == squares.end()) continue;
                for (const uint32_t other : square->second) {
                    if (other >= first) break;
                    if (other / 2 != end / 2 && GeIsNearPoint(GetPoint(other), point, tolerance)) first = other;
                }
            }
        return first;
    }

    void Remove(uint32_t piece) {
        for (const uint32_t end : {2 * piece, 2 * piece + 1}) std::erase(GetSquare(end), end);
    }

private:
    /// From one square to that beside it. Squares far apart may share a key, which costs only time.
    static constexpr uint64_t Column = 0x9E3779B97F4A7C15;

    /// No two ends meet that are more than a square apart.
    uint64_t GetKey(const CGePoint& point) const {
        const CGePoint at = point * 0.5 - origin;
        return static_cast<uint64_t>(at.x / half_side) * Column + static_cast<uint64_t>(at.y / half_side);
    }
    std::vector<uint32_t>& GetSquare(uint32_t end) { return squares[GetKey(GetPoint(end))]; }

    const std::vector<CGeLine>& pieces;
    const double tolerance;
    CGePoint origin;
    double half_side = 1;
    std::unordered_map<uint64_t, std::vector<uint32_t>> squares;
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
