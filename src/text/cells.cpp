/*
 * Draws laid out cells of multi-line text into a display list. TxtForEachCell supplies each cell's
 * place and axes; bars become lines, letters become glyphs, and over- and underlines are added to
 * either letters or blanks. Coloured cells go into numbered parts, which TxtGetPartColor turns
 * back into colours.
 */
#include "text/cells.h"

#include "foundation/color.h"
#include "foundation/options.h"

// Part 0x103 gives KwColorByBlock + 3; 0x100 and below give the usual colour.
uint32_t TxtGetPartColor(int32_t part, uint32_t usual) {
    return part > TxtColoredPart ? KwColorByBlock + static_cast<uint32_t>(part - TxtColoredPart) : usual;
}

/// How finely letters are drawn: the more there are, the rougher while the user drags.
static int GetQuality(bool preview, size_t cells) {
    const int quality = Options->char_quality;
    // While dragging, 150 cells are drawn at 2, 300 at 1 and 500 at 0. A setting of 2 or less is
    // kept.
    return preview && quality > 2 ? (cells < 200 ? 2 : cells < 500 ? 1 : 0) : quality;
}

void TxtShowCells(QmDbEntity& text, CDorvaView& view, const CGeInsertLink* chain, bool preview,
                  const QmMTextLayout& layout, const QmMTextFormat& format, const CGePoint& position, int32_t part) {
    CDispList& list = view.list;
    const int quality = GetQuality(preview, layout.cells.size());
    const double scale = TxtGetScale(chain);
    const auto add_line = [&](const CGePoint& from, const CGePoint& to) {
        list.AddLine(&text, GeTransformedPoint(chain, from), GeTransformedPoint(chain, to), true);
    };
    bool any = false;
    const auto show = [&](const QmMTextCell& cell, const QmTextPlacement& placement, const QmTextAxes& axes) {
        const CGePoint at = placement.origin;
        list.part = cell.color ? TxtColoredPart + cell.color : part;
        if (cell.code == QmMTextCell::Bar)
            return add_line(at, GePolarPoint(at, format.rotation, format.mirrored ? -cell.width : cell.width));
        if (cell.code < u' ') return;
        const QmGlyph& glyph = TxtGetGlyph(cell);
        if (cell.IsLetter())
            TxtShowLetter(text, list, cell.font, glyph, quality, cell.height * scale,
                          [&](const CGePoint& p) { return GeTransformedPoint(chain, axes.Map(at, p)); });
        any |= cell.IsLetter();
        for (const auto& [on, get] : {std::pair(cell.overline, &QmTextPlacement::GetOverline),
                                      std::pair(cell.underline, &QmTextPlacement::GetUnderline)}) {
            if (!on) continue;
            const CGeLine line = (placement.*get)(glyph);
            add_line(line.start, line.end);
        }
    };
    TxtForEachCell(layout, format, position, show);
    // The list is shared, so later additions must not inherit the last cell's part.
    list.part = 0;
    if (!any) list.AddDot(&text, GeTransformedPoint(chain, position));
}
