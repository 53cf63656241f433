#include "display/linetype.h"

#include "display/clip.h"
#include "display/strokes.h"

void CDispLinetype::SetElements(std::vector<Element> value) {
    if (value.size() > MaxElements) value.resize(MaxElements);
    elements = std::move(value);
    pattern_length = 0;
    for (Element& element : elements) {
        // One point is no stroke.
        if (element.points.size() < 2) element.points.clear();
        pattern_length += element.length;
    }
}

CDispPatternWalk::CDispPatternWalk(const CDispLinetype& linetype, const CDispStrokes& strokes, double scale,
                                   double width)
    : linetype(linetype),
      strokes(strokes),
      scale(scale),
      half_width(width * 0.5),
      repeat(linetype.GetPatternLength() * scale) {}

void CDispPatternWalk::Draw(const std::vector<CGePoint>& line) {
    position = line.front();
    index = 0;
    remaining = linetype.elements[0].length * scale;
    for (size_t i = 1; i < line.size(); ++i) WalkTo(line[i], i + 1 == line.size());
}

void CDispPatternWalk::WalkTo(const CGePoint& target, bool last) {
    const double length = GeDistance(position, target);
    if (!(length >= 1e-6 && std::isfinite(length))) return;
    const CGePoint direction((target.x - position.x) / length, (target.y - position.y) / length);

    CGePoint at = position;
    // From `at` on: what was walked, where nothing more is seen, and where the target must have been passed.
    double way = 0, end_of_picture = HUGE_VAL, end = length + repeat;
    // Goes on by whole repeats of the pattern until a point is less than one away.
    const auto go_before = [&](const CGePoint& point) {
        const double rest = std::fmod(GeDistance(at, point), repeat);
        at = point - direction * rest;
        way = 0;
        end = GeDistance(at, target) + repeat;
        return rest;
    };
    // By the axis along which the line mainly runs: across it, rounding can pass the target long before.
    const bool is_flat = std::fabs(direction.x) > std::fabs(direction.y);
    const auto is_beyond = [&](const CGePoint& p) {
        return is_flat ? (p.x - target.x) * direction.x > 0 : (p.y - target.y) * direction.y > 0;
    };
    if (length > 100 * repeat) {
        // A long line has far more dashes than can be seen: what lies well outside the picture is passed over.
        CGeRect picture = strokes.GetVisibleBox();
        picture.Scale(3, true);
        CGePoint from = position, to = target;
        if (DispClipSegment(picture, from, to))
            end_of_picture = go_before(from) + GeDistance(from, to);
        else
            go_before(target);
    }
    for (bool arrived = false; !arrived;) {
        const CDispLinetype::Element& element = linetype.elements[index];
        CGePoint to = at;
        if (remaining > 0) {
            to = at + direction * remaining;
            way += remaining;
            arrived = is_beyond(to) || way > end;  // so far out that a step no longer moves the point
            // A gap that ends just at the last point would leave the line open.
            if (last && element.kind == CDispLinetype::Gap) arrived |= GeIsNearPoint(to, target, 1e-4 * repeat);
            if (arrived) {
                remaining = GeDistance(target, to);
                to = target;
            }
        }
        switch (element.kind) {
            case CDispLinetype::Dot:
                DrawDot(at);
                break;
            case CDispLinetype::Dash:
                DrawDash(at, to);
                break;
            case CDispLinetype::Shape:
                DrawShape(element, at, direction);
                break;
            case CDispLinetype::Gap:
                if (!arrived || !last) break;
                if (linetype.elements[0].kind == CDispLinetype::Dot)
                    DrawDot(at);
                else
                    DrawDash(at, to);
                break;
        }
        if (arrived) break;
        index = (index + 1) % linetype.elements.size();
        remaining = linetype.elements[index].length * scale;
        at = to;
        if (way > end_of_picture) {
            go_before(target);
            end_of_picture = HUGE_VAL;
        }
    }
    position = target;
}

void CDispPatternWalk::DrawDot(const CGePoint& at) {
    if (half_width <= 0) {
        strokes.DrawDot(at);
        return;
    }
    CGePoint round[12];
    for (int k = 0; k < 12; ++k)
        round[k] = {at.x + half_width * std::sin(k * Pi / 6), at.y + half_width * std::cos(k * Pi / 6)};
    strokes.FillPolygon(round, 12);
}

void CDispPatternWalk::DrawDash(const CGePoint& from, const CGePoint& to) {
    if (half_width <= 0) {
        strokes.DrawSegment(from, to);
        return;
    }
    const CGePoint along = GeUnitDirection(from, to), side(-along.y * half_width, along.x * half_width);
    const CGePoint corners[] = {from + side, to + side, to - side, from - side};
    strokes.FillPolygon(corners, 4);
}

void CDispPatternWalk::DrawShape(const CDispLinetype::Element& element, const CGePoint& at, const CGePoint& direction) {
    if (element.points.empty()) return;
    std::vector<CGePoint> stroke;
    stroke.reserve(element.points.size());
    for (const CGePoint& p : element.points)
        stroke.emplace_back(p.x * scale * direction.x - p.y * scale * direction.y + at.x,
                            p.x * scale * direction.y + p.y * scale * direction.x + at.y);
    if (half_width <= 0)
        strokes.DrawPolyline(stroke.data(), stroke.size(), false);
    else if (stroke.size() == 2)
        DrawDash(stroke[0], stroke[1]);
    else
        strokes.FillBand(stroke.data(), stroke.size(), 2 * half_width);
}
