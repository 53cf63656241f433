// linetype.h: the pattern of a linetype, and how it is walked along a line.
#pragma once

#include "geometry/point.h"
#include "morvelant_windows.h"

#include <vector>

class CDispStrokes;

/// Dashes, gaps, dots and strokes of symbols, repeated along a line. The walk keeps its place in the pattern from one
/// segment to the next, so that a pattern runs on around corners.
class CDispLinetype {
public:
    static constexpr size_t MaxElements = 15;

    enum Kind { Dot = 0, Gap = 1, Dash = 2, Shape = 3 };
    struct Element {
        Kind kind = Dot;
        /// Drawing units at scale 1; 0 for dots and shapes.
        double length = 0;
        /// Of a shape, in the units of the pattern.
        std::vector<CGePoint> points;
    };

    const std::vector<Element>& GetElements() const { return elements; }
    /// Of one repeat at scale 1.
    double GetPatternLength() const { return pattern_length; }
    void SetElements(std::vector<Element> value);

    /// Whether the pattern can be made out at this size, and drawn without end.
    bool IsVisible(double scale, double units_per_pixel) const {
        const double pixels = pattern_length * scale / units_per_pixel;
        return 10 <= pixels && pixels <= 3000;
    }

protected:
    ~CDispLinetype() = default;

private:
    friend class CDispPatternWalk;

    std::vector<Element> elements;
    double pattern_length = 0;
};

/// Draws one line with a pattern that is visible.
class CDispPatternWalk {
public:
    /// With a width, dashes and dots become areas in the brush's colour.
    CDispPatternWalk(const CDispLinetype& linetype, const CDispStrokes& strokes, double scale, double width);

    void Draw(const std::vector<CGePoint>& line);

private:
    /// A line never ends inside a gap, so the last point has to be told.
    void WalkTo(const CGePoint& target, bool last);
    void DrawDot(const CGePoint& at);
    void DrawDash(const CGePoint& from, const CGePoint& to);
    void DrawShape(const CDispLinetype::Element& element, const CGePoint& at, const CGePoint& direction);

    const CDispLinetype& linetype;
    const CDispStrokes& strokes;
    const double scale, half_width;
    /// Of the whole pattern, in drawing units.
    const double repeat;

    CGePoint position;
    size_t index = 0;
    /// Of the current element, still to be walked.
    double remaining = 0;
};
