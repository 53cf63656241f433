/*
 * Sets out a small plan in a block from one factor, taken from the text height of the style, and
 * lets the dimensions measure the very points that the outline and the circle are drawn from.
 */
#include "dialogs/dim_sample.h"

#include "annotation/create.h"
#include "entities/polyline.h"

void DgAddDimSample(QmDbBlock& space, QmDbDimStyle& style) {
    constexpr KwColor ocher = KwRgb(204, 153, 0);
    // With a text height of 2.5 and an overall scale of 2 the height is 5 and b is 2, so the base
    // becomes 80 long.
    const double usual = 2.5, height = style.set.text_height * style.set.overall_scale;
    // Texts without a height leave the plan as it is.
    const double b = height > 0 ? height / usual : 1;
    const double corner = 11.17425 * b, x1 = 14.10972 * b, x2 = 25.961813 * b, x3 = 40 * b, y1 = 24.302758 * b,
                 y2 = 27.77842 * b, radius = 6.1 * b, away = 5.95 * b, slant_away = 7 * b;

    auto& outline = static_cast<QmDbPolyline&>(*space.AddPolyline(0, true, false));
    for (const CGePoint& point :
         {CGePoint(corner, 0), CGePoint(x3, 0), CGePoint(x2, y1), CGePoint(x1, y1), CGePoint(x1, y2), CGePoint(0, y2)})
        outline.AddVertex({point});
    outline.AddVertex({{0, corner}, 0.4});
    outline.SetColor(ocher);
    const CGePoint center(corner, corner);
    space.AddCircle(center, false, radius)->SetColor(ocher);

    const CGePoint foot(x3, 0), top(x2, y1);
    // The angle is dimensioned over equal sides from foot: with b at 1 the slanted edge is about
    // 28.07 long, and both points lie about 19.65 from the corner.
    const double slant = GeAngleOfLine(foot, top), from_corner = 0.7 * GeDistance(foot, top);
    const CGePoint on_slant = GePolarPoint(foot, slant, from_corner);
    const CGePoint on_circle = GePolarPoint(center, 5 * Pi / 4, radius);
    for (QmDbDim* const dim :
         {DimAddRotated(space, {0, y2}, {x1, y2}, {x1 / 2, y2 + away}, 0),
          DimAddRotated(space, {0, corner}, {0, y2}, {-away, (y2 + corner) / 2}, Pi / 2),
          DimAddAligned(space, foot, top, GePolarPoint((foot + top) * 0.5, slant - Pi / 2, slant_away)),
          DimAddAngle(space, foot, on_slant, {x3 - from_corner, 0}, on_slant, 0.5),
          DimAddDiameter(space, center, on_circle, GePolarPoint(on_circle, 5 * Pi / 4, corner))})
        dim->SetStyle(&style);
}
