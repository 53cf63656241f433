#include "annotation/hatch_fill.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace {

/// The dashes of a line in drawing units.
class Dashes {
public:
    Dashes(const QmHatchPatternLine& line, double scale)
        : count(line.dash_count), total(line.GetTotal() * std::fabs(scale)) {
        for (size_t i = 0; i < count; ++i) lengths[i] = line.dashes[i] * scale;
    }

    /// A line with one value is continuous; so is one whose dashes are too fine to be told apart.
    bool CanCut(double length, size_t strokes) const {
        constexpr double most_in_piece = 20000;
        if (count < 2 || !GeIsSize(total)) return false;
        const double expected = length / total * count;
        return expected <= most_in_piece && expected + static_cast<double>(strokes) <= MostHatchStrokes;
    }

    /// `place` is that of the piece's start in the endless row of dashes.
    void Cut(const CGeLine& piece, double length, double place, std::vector<CGeLine>& strokes) const {
        place = std::fmod(place, total);
        if (place < 0) place += total;
        size_t i = 0;
        double left = std::fabs(lengths[0]);
        for (size_t steps = 0; left <= place && steps < count; ++steps) {
            i = i + 1 < count ? i + 1 : 0;
            left += std::fabs(lengths[i]);
        }
        left -= place;
        for (double at = 0; at < length;) {
            const double next = std::min(at + left, length);
            if (lengths[i] >= 0) strokes.push_back({piece.PointAt(at / length), piece.PointAt(next / length)});
            at = next;
            i = i + 1 < count ? i + 1 : 0;
            left = std::fabs(lengths[i]);
        }
    }

private:
    size_t count;
    double total;
    double lengths[QmHatchPatternLine::MaxDashes];
};

/// The lines of a family are numbered. Of each point: between which of them it lies, and how far along.
struct Place {
    double line, along;
};

/// Where the edges of the boundary cross the lines.
class Crossings {
public:
    /// False when there are too many.
    bool Find(const QmHatchLoops& loops, const std::vector<Place>& places);

    /// Calls `use(line, places)` for each line that is crossed, with the places in order.
    template <class Use>
    void ForEachLine(Use use) {
        for (size_t i = 0; i + 1 < ends.size(); ++i) {
            const auto begin = all.begin() + ends[i], end = all.begin() + ends[i + 1];
            if (end - begin < 2) continue;
            std::sort(begin, end);
            use(first + static_cast<double>(i), std::span(begin, end));
        }
    }

private:
    double first = 0;
    /// Of line i those from `ends[i]` to `ends[i + 1]`.
    std::vector<int64_t> ends;
    std::vector<double> all;

    template <class Use>
    void ForEachEdge(const QmHatchLoops& loops, const std::vector<Place>& places, Use use) const;
};

/// Calls `use(a, b, begin, end)` for the edges that cross lines, which are those from `begin` on, but not `end`. An edge
/// that ends on a line leaves it to the next one, so that each corner counts once.
template <class Use>
void Crossings::ForEachEdge(const QmHatchLoops& loops, const std::vector<Place>& places, Use use) const {
    const auto number = [&](double line) {
        return static_cast<size_t>(std::clamp(std::ceil(line - first), 0.0, static_cast<double>(ends.size() - 1)));
    };
    size_t start = 0;
    for (const uint32_t size : loops.sizes) {
        for (size_t i = 0; i < size; ++i) {
            const Place &a = places[start + (i ? i : size) - 1], &b = places[start + i];
            const size_t begin = number(std::min(a.line, b.line)), end = number(std::max(a.line, b.line));
            if (begin < end) use(a, b, begin, end);
        }
        start += size;
    }
}

bool Crossings::Find(const QmHatchLoops& loops, const std::vector<Place>& places) {
    constexpr double most_lines = 20000;
    const auto [low, high] = std::minmax_element(places.begin(), places.end(),
                                                 [](const Place& a, const Place& b) { return a.line < b.line; });
    first = std::ceil(low->line);
    const double lines = std::ceil(high->line) - first;
    if (lines > most_lines) return false;
    if (!(lines >= 1)) return true;
    ends.assign(static_cast<size_t>(lines) + 1, 0);

    ForEachEdge(loops, places, [&](const Place&, const Place&, size_t begin, size_t end) {
        ++ends[begin];
        --ends[end];
    });
    // From how much the number changes to how many there are, and on to where they end.
    int64_t crossing = 0, total = 0;
    for (int64_t& end : ends) {
        crossing += end;
        end = total;
        total += crossing;
    }
    if (total > 2 * static_cast<int64_t>(MostHatchStrokes)) return false;
    all.resize(static_cast<size_t>(total));
    std::vector<int64_t> next(ends);
    ForEachEdge(loops, places, [&](const Place& a, const Place& b, size_t begin, size_t end) {
        const double slope = (b.along - a.along) / (b.line - a.line);
        for (size_t i = begin; i < end; ++i)
            all[static_cast<size_t>(next[i]++)] = a.along + (first + static_cast<double>(i) - a.line) * slope;
    });
    return true;
}

}  // namespace

bool HatFillWithLine(const QmHatchLoops& loops, const QmHatchPatternLine& line, double scale, double angle,
                     std::vector<CGeLine>& strokes) {
    // A little aside, so that lines rarely run along edges and through corners.
    constexpr double tilt = 0.00001173;
    constexpr CGePoint shift(0.000011027, 0.000018981);
    const double spacing = std::fabs(line.dy * scale), turn = angle + tilt;
    const CGePoint origin = GeRotatedPoint({}, CGePoint(line.x0, line.y0) * scale + shift, turn);
    const CGePoint along = GeDirFromAngle(GeNormalizeAngle(turn + line.angle));
    const CGePoint aside = line.dy * scale > 0 ? CGePoint(along.y, -along.x) : CGePoint(-along.y, along.x);
    if (!GeIsSize(spacing) || !std::isfinite(origin.x + origin.y) || loops.points.empty()) return true;

    std::vector<Place> places;
    places.reserve(loops.points.size());
    for (const CGePoint& point : loops.points) {
        const CGePoint way = point - origin;
        places.push_back({(way.x * aside.x + way.y * aside.y) / spacing, way.x * along.x + way.y * along.y});
        if (!std::isfinite(places.back().line + places.back().along)) return true;
    }
    Crossings crossings;
    if (!crossings.Find(loops, places)) return false;

    const Dashes dashes(line, scale);
    crossings.ForEachLine([&](double number, std::span<const double> found) {
        const CGePoint start = origin + aside * (number * spacing);
        for (size_t i = 0; i + 1 < found.size(); i += 2) {
            const CGeLine piece(start + along * found[i], start + along * found[i + 1]);
            const double length = found[i + 1] - found[i];
            if (!(length > 0)) continue;
            if (dashes.CanCut(length, strokes.size()))
                dashes.Cut(piece, length, found[i] + number * line.dx * scale, strokes);
            else
                strokes.push_back(piece);
        }
    });
    return strokes.size() <= MostHatchStrokes;
}
