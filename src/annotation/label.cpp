/*
 * Measures a line of text and tells where its frame lies and what that covers. SetText takes the
 * size from the font and letter height, which must be set before; Place then fixes origin and
 * angle. The tests turn points back into the axes of the text, where the frame is an upright box.
 */
#include "annotation/label.h"

#include <algorithm>

// Expects an angle from 0 to a full turn, and may return more than that: 270 degrees becomes 450,
// which is upright again.
double DimMakeReadable(double angle) {
    constexpr double hair = 0.001;
    return angle > HalfPi + hair && angle <= ThreeHalfPi + hair ? angle + Pi : angle;
}

void QmDimLabel::SetText(std::u16string content) {
    text = std::move(content);
    width = height = 0;
    double at = 0;
    for (const char16_t c : text) {
        const QmGlyph& glyph = font ? font->GetShape(c) : QmGlyph::GetDefaultBox();
        // Blanks move `at` but never widen the text, so those at its end don't count.
        if (c != u' ') width = std::max(width, (at + glyph.width) * letter_height);
        at += glyph.advance;
    }
    if (width > 0) height = letter_height;
}

void QmDimLabel::Place(const CGePoint& at, double direction, const CGePoint& anchor) {
    angle = direction;
    origin = at - GeRotatedPoint({}, anchor, angle);
}

void QmDimLabel::GetFrame(CGePoint (&corners)[4]) const {
    const double e = GetMargin();
    CGeRect(-e, -e, width + e, height + e).GetCorners(corners);
    for (CGePoint& corner : corners) corner = origin + GeRotatedPoint({}, corner, angle);
}

bool QmDimLabel::Covers(const CGePoint& point) const {
    const double e = GetMargin();
    const CGePoint p = ToLocal(point);
    return !IsEmpty() && -e <= p.x && p.x <= width + e && -e <= p.y && p.y <= height + e;
}

bool QmDimLabel::Cuts(const CGeLine& line, double& from, double& to) const {
    if (IsEmpty()) return false;
    const double e = GetMargin();
    const CGePoint start = ToLocal(line.start), way = ToLocal(line.end) - start;
    from = 0;
    to = 1;
    const auto clip = [&](double at, double by, double low, double high) {
        if (by == 0) return low < at && at < high;
        // Where the line enters and leaves this strip: from -4 to 12 across a frame from 0 to 4
        // gives 0.25 and 0.5. The second call narrows that further.
        const double a = (low - at) / by, b = (high - at) / by;
        from = std::max(from, std::min(a, b));
        to = std::min(to, std::max(a, b));
        return from < to;
    };
    return clip(start.x, way.x, -e, width + e) && clip(start.y, way.y, -e, height + e);
}
