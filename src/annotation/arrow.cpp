/*
 * Keeps the outlines of the arrowheads in tables made at compile time and hands one out by its
 * number. Coordinates are parts of the arrow's size with the tip at the origin, so they have to be
 * scaled, turned and moved before drawing. An entry only refers to its outline array and owns
 * nothing, which is why the arrays are static.
 */
#include "annotation/arrow.h"

#include "database/dim_style.h"

#include <array>

using Circle = std::array<CGePoint, 17>;

/// Clockwise from the right; `c`, `m` and `s` are the coordinates of the corners between the axes.
static constexpr Circle MakeCircle(double r, double c, double m, double s) {
    // The corners lie 22.5 degrees apart: for r = 0.5, c is 0.5 * cos 22.5 = 0.46195 and s is 0.5
    // * sin 22.5 = 0.19135. The 17th point repeats the first to close the line.
    return {{{r, 0},
             {c, -s},
             {m, -m},
             {s, -c},
             {0, -r},
             {-s, -c},
             {-m, -m},
             {-c, -s},
             {-r, 0},
             {-c, s},
             {-m, m},
             {-s, c},
             {0, r},
             {s, c},
             {m, m},
             {c, s},
             {r, 0}}};
}
static constexpr Circle Dot = MakeCircle(0.5, 0.46195, 0.35355, 0.19135);
static constexpr Circle SmallDot = MakeCircle(0.3, 0.27717, 0.21213, 0.11481);
static constexpr Circle InnerDot = MakeCircle(0.25, 0.230975, 0.176775, 0.095675);

/// One line through both circles.
static constexpr auto TwoCircles = [] {
    // The line goes from the end of the outer circle at (0.5, 0) straight to the start of the
    // inner one at (0.25, 0), so a short stroke joins them.
    std::array<CGePoint, 34> both{};
    for (size_t i = 0; i < Dot.size(); ++i) {
        both[i] = Dot[i];
        both[Dot.size() + i] = InnerDot[i];
    }
    return both;
}();

static constexpr CGePoint Closed[] = {{0, 0}, {1, 0.1667}, {1, -0.1667}, {0, 0}};
static constexpr CGePoint Tick[] = {{0.447, 0.553}, {0.553, 0.447}, {-0.447, -0.553}, {-0.553, -0.447}, {0.447, 0.553}};
static constexpr CGePoint Oblique[] = {{0.5, 0.5}, {-0.5, -0.5}};
static constexpr CGePoint Open[] = {{1, 0.1667}, {0, 0}, {1, -0.1667}};
static constexpr CGePoint Open90[] = {{0.5, 0.5}, {0, 0}, {0.5, -0.5}};
// 0.268 is tan 15, which makes 30 degrees between the two strokes.
static constexpr CGePoint Open30[] = {{1, 0.268}, {0, 0}, {1, -0.268}};
static constexpr CGePoint Box[] = {{-0.5, 0.5}, {0.5, 0.5}, {0.5, -0.5}, {-0.5, -0.5}, {-0.5, 0.5}};
static constexpr CGePoint Datum[] = {{0, 0.576}, {1, 0}, {0, -0.576}, {0, 0.576}};
static constexpr CGePoint Integral[] = {{-0.35, -0.353}, {-0.227, -0.307}, {-0.124, -0.23}, {-0.041, -0.117}, {0, 0},
                                        {0.041, 0.117},  {0.124, 0.23},    {0.227, 0.307},  {0.35, 0.353}};

static constexpr double Third = 1.0 / 3;
// The position is the kind's number, so reordering changes existing styles. Entries may share an
// outline and differ in how far the line is cut back: kind 1 ends it at the back of the triangle,
// kind 2 lets it run to the tip. The last entry has no outline and no lengths.
static constexpr QmDimArrow Arrows[DbArrowKinds] = {
    {Closed, true, 1, 1},          {Closed, false, 1, 1},      {Closed, false, 0, 1},       {Dot, true, 0.5, 0.5},
    {Tick, true, 0, Third},        {Oblique, false, 0, Third}, {Open, false, 0, 0.5},       {Dot, false, 0, 0.5},
    {TwoCircles, false, 0.5, 0.5}, {Open90, false, 0, 1},      {Open30, false, 0, 1},       {SmallDot, true, 0, Third},
    {Dot, false, 0.5, 0.5},        {SmallDot, false, 0, 0.25}, {Box, false, 0.5, 0.5},      {Box, true, 0.5, 0.5},
    {Datum, false, 1, 1},          {Datum, true, 1, 1},        {Integral, false, 0, Third}, {},
};
static constexpr QmDimArrow Unknown{Closed, true};

const QmDimArrow& DimGetArrow(int64_t kind) { return 0 <= kind && kind < DbArrowKinds ? Arrows[kind] : Unknown; }
