/*
 * Helps texts to draw their letters and to break them up into polylines. TxtAddLetter makes one
 * polyline from a glyph's points, which the caller has already carried into the drawing.
 * TxtTellOfLetters is called once all letters exist.
 */
#include "text/letters.h"

#include "entities/polyline.h"
#include "foundation/options.h"

double TxtGetScale(const CGeInsertLink* chain) {
    double scale = 1;
    // Takes the larger stretch of each link: factors 2 by 3 inside -4 by 1 give 3 * 4 = 12. An
    // empty chain gives 1.
    for (; chain; chain = chain->next) scale *= std::max(std::fabs(chain->scale_x), std::fabs(chain->scale_y));
    return scale;
}

int TxtGetQuality(bool preview) { return preview ? std::min(Options->char_quality, 2) : Options->char_quality; }

bool TxtAddLetter(const QmDbEntity& text, const QmFont* font, const QmGlyph& glyph, const std::vector<CGePoint>& points,
                  std::vector<QmDbEntity*>& made) {
    if (points.size() < 2) return false;
    const bool filled = font && font->filled;
    CGePolyline outline;
    outline.fit = FitLinQuad;
    outline.Set(PlineClosed, filled);
    size_t next = 0;
    for (const uint32_t size : glyph.strokes) {
        // `next` runs on over all strokes, as points and pens share one index. The limit holds
        // when the strokes claim more points than there are.
        for (const size_t end = std::min(next + size, points.size()); next < end; ++next) {
            const bool is_control = !glyph.pens.empty() && !glyph.pens[next];
            outline.vertices.push_back({.point = points[next], .value = is_control ? 1.0 : 0});
        }
        // Only a path with another behind it is marked: strokes of 4 and 3 points mark the fourth
        // vertex, not the seventh.
        if (!outline.vertices.empty() && next < points.size()) outline.vertices.back().ends_path = true;
    }
    auto* line = new QmDbPolyline(text.block, 0);
    line->SetValue(outline);
    text.AddPiece(line, made);
    line->flags |= EntNeedsUpdate;
    line->SetFlag(EntFilled, filled);
    return true;
}

void TxtTellOfLetters(std::span<QmDbEntity* const> letters) {
    // Telling of one letter may remove others, so each is asked just before its turn.
    for (QmDbEntity* letter : letters)
        if (!letter->IsGone()) letter->SetFilled(letter->Has(EntFilled));
}
