// Ends that lie very far outside the picture are cut off in drawing units first: as pixels they would be rounded to
// somewhere else, and the line would run askew.
#include "display/strokes.h"

#include "display/clip.h"
#include "display/image.h"
#include "geometry/mitre.h"
#include "platform/graphics/gdi.h"

/// Wide pens draw with numbers that end at 8 million.
constexpr int32_t FarPixel = 1 << 21;

static bool IsFar(POINT p) { return p.x > FarPixel || p.x < -FarPixel || p.y > FarPixel || p.y < -FarPixel; }

CGeRect CDispStrokes::GetNearBox() const {
    const double size = FarPixel * GetUnitsPerPixel();
    CGeRect box;
    box.SetCenterSize(visible.GetCenter(), size, size);
    return box;
}

void CDispStrokes::DrawDot(const CGePoint& at) const {
    const POINT pixel = ToPixel(at), one[] = {pixel, {pixel.x + 1, pixel.y + 1}};
    Polyline(dc, one, 2);
}

bool CDispStrokes::ToPixels(const CGePoint& from, const CGePoint& to, POINT (&ends)[2]) const {
    ends[0] = ToPixel(from);
    ends[1] = ToPixel(to);
    if (!IsFar(ends[0]) && !IsFar(ends[1])) return true;
    CGePoint a = from, b = to;
    if (!DispClipSegment(GetNearBox(), a, b)) return false;
    ends[0] = ToPixel(a);
    ends[1] = ToPixel(b);
    return true;
}

void CDispStrokes::DrawSegment(const CGePoint& from, const CGePoint& to) const {
    POINT ends[2];
    if (ToPixels(from, to, ends)) Polyline(dc, ends, 2);
}

void CDispStrokes::DrawPolyline(const CGePoint* points, size_t count, bool close) const {
    static std::vector<POINT> line;
    line.clear();
    bool far = false;
    for (size_t i = 0; i < count; ++i) {
        line.push_back(ToPixel(points[i]));
        far |= IsFar(line.back());
    }
    if (close && count) line.push_back(line.front());
    if (!far) {
        Polyline(dc, line.data(), static_cast<int>(line.size()));
        return;
    }
    for (size_t i = 1; i < line.size(); ++i) DrawSegment(points[i - 1], points[i == count ? 0 : i]);
}

void CDispStrokes::AddToPath(const CGePoint* points, size_t count) const {
    const auto is_far = [&](const CGePoint& p) { return IsFar(ToPixel(p)); };
    if (std::none_of(points, points + count, is_far)) return DrawPolyline(points, count, false);
    const std::vector<CGePoint> area = DispClipArea(GetNearBox(), {points, points + count});
    if (area.size() > 2) DrawPolyline(area.data(), area.size(), true);
}

void CDispStrokes::FillPolygon(const CGePoint* points, size_t count) const {
    BeginPath(dc);
    AddToPath(points, count);
    EndPath(dc);
    FillPath(dc);
}

void CDispStrokes::FillBand(const CGePoint* points, size_t count, double width) const {
    // A point on the one before it gives no direction.
    std::vector<CGePoint> line(points, points + count);
    line.erase(std::unique(line.begin(), line.end()), line.end());
    const size_t n = line.size();
    if (n < 2) return;
    const bool closed = n > 2 && line[0] == line[n - 1] && !GeTurnsBack(line[n - 2], line[0], line[1]);
    std::vector<CGePoint> band;
    // Where the line crosses itself there is no hole.
    const int mode = SetPolyFillMode(dc, WINDING);
    for (size_t first = 0, last; first + 1 < n; first = last) {
        // Where the line turns back a band ends, and the next one begins.
        for (last = first + 1; last + 1 < n && !GeTurnsBack(line[last - 1], line[last], line[last + 1]);) ++last;
        const size_t count = last - first + 1;
        band.resize(2 * count);
        for (size_t i = first; i <= last; ++i) {
            const CGePoint* const before = i > first ? &line[i - 1] : closed && !i ? &line[n - 2] : nullptr;
            const CGePoint* const after = i < last ? &line[i + 1] : closed && i + 1 == n ? &line[1] : nullptr;
            const size_t at = i - first;
            GeOffsetVertex(before, line[i], after, width * 0.5, &band[at], &band[2 * count - 1 - at]);
        }
        FillPolygon(band.data(), band.size());
    }
    SetPolyFillMode(dc, mode);
}

void CDispStrokes::DrawGrid(const DispPlace& place, int pixels) const {
    const double step = pixels * GetUnitsPerPixel();
    const CGePoint along = GeDirFromAngle(place.angle), across(-along.y, along.x);
    // Where the picture lies, as seen from the corner of the grid; of a large one few lines are in sight.
    CGePoint corners[4];
    visible.GetCorners(corners);
    const auto draw = [&](const CGePoint& direction, double length, const CGePoint& side, double size) {
        double low = HUGE_VAL, high = -HUGE_VAL;
        for (const CGePoint& corner : corners) {
            const CGePoint d = corner - place.at;
            const double way = d.x * side.x + d.y * side.y;
            low = std::min(low, way);
            high = std::max(high, way);
        }
        high = std::min(high, size);
        const double first = std::max(1.0, std::floor(low / step));
        // More are never in sight, but very far out one step more can be the same place.
        constexpr int most = 100000;
        for (int i = 0; i < most && (first + i) * step < high; ++i) {
            const CGePoint start = place.at + side * ((first + i) * step);
            DrawSegment(start, start + direction * length);
        }
    };
    if (!(step > 0)) return;
    draw(along, place.width, across, place.height);
    draw(across, place.height, along, place.width);
}
