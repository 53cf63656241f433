// cells.h: texts of several lines on their way into a drawing.
#pragma once

#include "text/letters.h"
#include "text/mtext_layout.h"

/// Letters with a colour of their own are parts of the entity from here on, by their place in the palette.
constexpr int32_t TxtColoredPart = 0x100;
/// Of such a part; any other has the usual colour.
uint32_t TxtGetPartColor(int32_t part, uint32_t usual);

inline const QmGlyph& TxtGetGlyph(const QmMTextCell& cell) {
    return cell.font ? cell.font->GetShape(cell.code) : QmGlyph::GetDefaultBox();
}

/// Calls `visit(cell, placement, axes)` for each letter or line: where it begins, and where a point of a glyph leads.
template <class Visit>
void TxtForEachCell(const QmMTextLayout& layout, const QmMTextFormat& format, const CGePoint& position, Visit visit) {
    QmTextPlacement placement;
    placement.rotation = format.rotation;
    placement.backward = format.mirrored;
    placement.height = -1;
    QmTextAxes axes;
    for (const QmMTextCell& cell : layout.cells) {
        // Neighbours mostly look alike.
        if (cell.height != placement.height || cell.width_factor != placement.width_factor ||
            cell.oblique != placement.oblique) {
            placement.height = cell.height;
            placement.width_factor = cell.width_factor;
            placement.oblique = cell.oblique;
            axes = placement.GetAxes();
        }
        placement.origin = GeRotatedPoint({}, {cell.x, cell.y + cell.raised}, format.rotation) + position;
        visit(cell, placement, axes);
    }
}

/// Adds them to the current group; letters without a colour of their own are the given part. Without a letter there is a dot,
/// so that something is left to pick.
void TxtShowCells(QmDbEntity& text, CDorvaView& view, const CGeInsertLink* chain, bool preview,
                  const QmMTextLayout& layout, const QmMTextFormat& format, const CGePoint& position, int32_t part = 0);
