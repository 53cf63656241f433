// letters.h: single letters of a text, as display objects and as polylines.
#pragma once

#include "database/entity.h"
#include "database/view.h"
#include "fonts/font.h"

#include <algorithm>
#include <span>

/// How much larger a letter is drawn than it is in its block.
double TxtGetScale(const CGeInsertLink* chain);
/// How many pieces each curve of a letter gets.
int TxtGetQuality(bool preview);

/// Adds a letter to the current group. `map` carries a point of the glyph into the drawing. A text without a font has
/// boxes for letters.
template <class Map>
void TxtShowLetter(QmDbEntity& text, CDispList& list, const QmFont* font, const QmGlyph& glyph, int quality,
                   double size, Map map) {
    const auto [points, sizes] = glyph.GetOutline(quality);
    CDispChar* letter = list.AddChar(&text, static_cast<uint32_t>(points.size()), static_cast<uint32_t>(sizes.size()),
                                     size, font && font->filled);
    if (!letter) return;
    std::transform(points.begin(), points.begin() + static_cast<ptrdiff_t>(letter->GetPoints().size()),
                   letter->GetPoints().begin(), map);
    std::copy_n(sizes.begin(), letter->GetPartSizes().size(), letter->GetPartSizes().begin());
    const CGePoint cell[] = {{0, 0}, {0, 1}, {glyph.width, 1}, {glyph.width, 0}};
    for (uint32_t i = 0; i < 4; ++i) letter->SetCorner(i, map(cell[i]));
}

/// Makes a polyline with a path for each stroke of the glyph, whose points are given as they lie in the drawing. False
/// when there is nothing to draw.
bool TxtAddLetter(const QmDbEntity& text, const QmFont* font, const QmGlyph& glyph, const std::vector<CGePoint>& points,
                  std::vector<QmDbEntity*>& made);
template <class Map>
bool TxtExplodeLetter(const QmDbEntity& text, const QmFont* font, const QmGlyph& glyph, std::vector<QmDbEntity*>& made,
                      Map map) {
    std::vector<CGePoint> points(glyph.points.size());
    std::transform(glyph.points.begin(), glyph.points.end(), points.begin(), map);
    return TxtAddLetter(text, font, glyph, points, made);
}
/// When all are made: a host that hears of one may clear the drawing, and the text with it.
void TxtTellOfLetters(std::span<QmDbEntity* const> letters);
