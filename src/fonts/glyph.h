// glyph.h: the shape of one character, and where and how it lands in a drawing.
#pragma once

#include "geometry/vertices.h"

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

/// Points and widths are in text heights: a capital letter is 1 high.
class QmGlyph {
public:
    std::vector<CGePoint> points;
    /// One for each point: 0 for the control point of a curve. Empty when all points lie on the outline.
    std::vector<uint8_t> pens;
    /// How many points each stroke has.
    std::vector<uint32_t> strokes;
    double width = 0;
    /// From this character's origin to that of the next.
    double advance = 0;
    std::u16string name;

    /// The box that stands for every character a font lacks.
    static const QmGlyph& GetDefaultBox();

    uint32_t GetMemSize() const;
    bool HasShapeOf(const QmGlyph& other) const;

    /// The points of all strokes, one after the other, and how many each stroke has.
    struct Outline {
        std::span<const CGePoint> points;
        std::span<const uint32_t> sizes;
    };
    /// What is to be drawn: curves are resolved into so many pieces each, and their strokes are closed.
    Outline GetOutline(int segments) const;

private:
    struct Resolved {
        std::vector<CGePoint> points;
        std::vector<uint32_t> sizes;
    };
    /// By the number of pieces, as they were asked for.
    mutable std::map<int, Resolved> resolved;
};

/// Where a text height along the base line and one upwards lead in the drawing.
struct QmTextAxes {
    CGePoint along, up;

    CGePoint Map(const CGePoint& origin, const CGePoint& p) const {
        return {origin.x + p.x * along.x + p.y * up.x, origin.y + p.x * along.y + p.y * up.y};
    }
};

/// The place of the current character in a line of text.
class QmTextPlacement {
public:
    CGePoint origin;
    double height = 1, width_factor = 1;
    double rotation = 0, oblique = 0;
    bool upside_down = false, backward = false;
    /// Added to every advance, in text heights.
    double spacing = 0;

    /// For many points of one line: they stay the same from one character to the next.
    QmTextAxes GetAxes() const;
    CGePoint Map(const CGePoint& glyph_point) const { return GetAxes().Map(origin, glyph_point); }
    /// One stroke of a glyph as it stands in the drawing; false when there is none of that index. Curves get `segments`
    /// pieces each; with 0 segments the only stroke is the character's cell.
    bool BuildStroke(const QmGlyph& glyph, size_t index, int segments, CGeVertexList& stroke) const;
    /// Where the next character begins.
    CGePoint GetNextOrigin(const QmGlyph& glyph) const;
    void Advance(const QmGlyph& glyph) { origin = GetNextOrigin(glyph); }
    /// They run on without a gap from one character to the next.
    CGeLine GetOverline(const QmGlyph& glyph) const;
    CGeLine GetUnderline(const QmGlyph& glyph) const;

private:
    CGePoint MoveAlong(double distance) const;
    CGeLine GetRule(const QmGlyph& glyph, double at) const;
};
