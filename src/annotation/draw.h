// draw.h: puts the parts of a dimension into the display list, each in its own colour and lineweight.
#pragma once

#include "annotation/dim.h"
#include "database/view.h"

#include <span>

/// What the parts are known by in the display list: their low bits tell the colour, the others the lineweight.
enum QmDimPart : int32_t { DimArrowPart = 1, DimTextPart = 3, DimLinePart = 5, DimExtensionPart = 10 };

class QmDimPainter {
public:
    QmDimPainter(QmDbDim& dim, CDorvaView& view, const CGeInsertLink* chain, bool preview)
        : dim(dim), list(view.list), chain(chain), preview(preview) {}
    ~QmDimPainter() { list.part = 0; }
    QmDimPainter(const QmDimPainter&) = delete;

    /// The letters, and the frame if the style has one.
    void DrawLabel(const QmDimLabel& label);
    /// Of those, the lines come together in one object: `DrawLines` ends them.
    void AddLine(const CGePoint& from, const CGePoint& to) { AddLine({{from, to}}); }
    void AddLine(std::initializer_list<CGePoint> points) { AddLine(std::span(points.begin(), points.size())); }
    void AddLine(std::span<const CGePoint> points);
    void DrawLines(QmDimPart part);
    void DrawDot(const CGePoint& at, QmDimPart part);
    /// From a point that is measured to the dimension line, with a gap before it and a bit beyond.
    void AddExtension(const CGePoint& from, const CGePoint& to);
    /// The body lies in the given direction from the tip.
    void DrawArrow(int which, const CGePoint& tip, double direction);

private:
    QmDbDim& dim;
    CDispList& list;
    const CGeInsertLink* const chain;
    const bool preview;
};
