/*
 * Puts the text, lines, dots and arrowheads of one dimension into the view's display list, with
 * the points taken through the chain of inserts. Lines take a detour: `AddLine` gathers them,
 * already transformed, in a buffer shared by all painters, and `DrawLines` makes one shape of them
 * and empties it. Whoever adds lines must therefore end with `DrawLines`, or they turn up in the
 * next shape. The part number is set in the list before something is added to it.
 */
#include "annotation/draw.h"

#include "annotation/arrow.h"
#include "display/shape.h"
#include "foundation/lasting.h"
#include "text/letters.h"

/// Shared by all dimensions, so that showing many of them allocates nothing.
struct Strokes {
    std::vector<CGePoint> points;
    std::vector<uint32_t> sizes;
};
static constinit KwLasting<Strokes> Lines;

void QmDimPainter::DrawLabel(const QmDimLabel& label) {
    if (label.IsEmpty()) return;
    list.part = DimTextPart;
    QmTextPlacement placement;
    placement.origin = label.origin;
    placement.height = label.letter_height;
    placement.rotation = label.angle;
    const QmTextAxes axes = placement.GetAxes();
    const int quality = TxtGetQuality(preview);
    const double size = label.letter_height * TxtGetScale(chain);
    CGePoint at = label.origin;
    for (const char16_t c : label.text) {
        const QmGlyph& glyph = label.font ? label.font->GetShape(c) : QmGlyph::GetDefaultBox();
        // A space draws nothing, but still moves the pen on below.
        if (c != u' ')
            TxtShowLetter(dim, list, label.font, glyph, quality, size,
                          [&](const CGePoint& p) { return GeTransformedPoint(chain, axes.Map(at, p)); });
        at = axes.Map(at, {glyph.advance, 0});
    }
    // A negative text gap is what asks for the frame. `DrawLines` also takes along lines that were
    // added earlier and not yet drawn.
    if (dim.style->set.text_gap >= 0) return;
    CGePoint c[4];
    label.GetFrame(c);
    AddLine({c[0], c[1], c[2], c[3], c[0]});
    DrawLines(DimLinePart);
}

void QmDimPainter::AddLine(std::span<const CGePoint> points) {
    for (const CGePoint& p : points) Lines->points.push_back(GeTransformedPoint(chain, p));
    Lines->sizes.push_back(static_cast<uint32_t>(points.size()));
}

void QmDimPainter::DrawLines(QmDimPart part) {
    auto& [points, sizes] = *Lines;
    if (!sizes.empty()) {
        list.part = part;
        CDispShape* shape = list.AddShape(&dim, static_cast<uint32_t>(points.size()),
                                          static_cast<uint32_t>(sizes.size()), false, false);
        if (shape) shape->SetPoints(points.data(), sizes.data());
    }
    // Emptied even when no shape was given, so that these lines don't slip into the next one.
    points.clear();
    sizes.clear();
}

void QmDimPainter::DrawDot(const CGePoint& at, QmDimPart part) {
    list.part = part;
    list.AddDot(&dim, GeTransformedPoint(chain, at));
}

void QmDimPainter::AddExtension(const CGePoint& from, const CGePoint& to) {
    const QmDimSettings& set = dim.style->set;
    const CGePoint u = CGeLine(from, to).GetDirection();
    // Measured along the line: from (0,0) to (10,0) with an offset of 1 and 2 beyond, it runs from
    // x = 1 to x = 12. The dot stays at the measured point itself.
    AddLine(from + u * set.extension_offset, to + u * set.extension_beyond);
    DrawDot(from, DimExtensionPart);
}

void QmDimPainter::DrawArrow(int which, const CGePoint& tip, double direction) {
    const QmDimArrow& arrow = dim.GetArrow(which);
    if (arrow.outline.empty()) return;
    const double size = dim.style->set.arrow_size * dim.style->set.overall_scale;
    // Direction and size in one vector, so that the product below turns and scales at once. For 90
    // degrees and size 3, u is (0,3), and the outline's (1,0) lands 3 above the tip.
    const CGePoint u = GeDirFromAngle(direction) * size;
    list.part = DimArrowPart;
    CDispShape* shape = list.AddShape(&dim, static_cast<uint32_t>(arrow.outline.size()), 1, arrow.filled, arrow.filled);
    if (!shape) return;
    for (uint32_t i = 0; i < arrow.outline.size(); ++i) {
        const CGePoint& p = arrow.outline[i];
        shape->SetPoint(i, GeTransformedPoint(chain, tip + CGePoint(p.x * u.x - p.y * u.y, p.x * u.y + p.y * u.x)));
    }
}
