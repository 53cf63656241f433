/*
 * Works out the rounded corner first, erases both lines next, and creates their replacements only
 * once both erasures have held.
 */
#include "entities/fillet.h"

#include "entities/arc.h"
#include "geometry/fillet.h"

bool EntFilletLines(QmDbLine& first, QmDbLine& second, double radius, std::vector<QmDbEntity*>& made) {
    QmFilletState fillet;
    if (!fillet.SetLines(first.GetValue(), second.GetValue()) || !fillet.Fillet(radius, 0, 0)) return false;
    first.SetErased(true);
    second.SetErased(true);
    // The host may have kept one of them, or deleted both.
    if (!first.IsErased() || !second.IsErased() || first.IsGone() || second.IsGone()) {
        // One line may be erased already, so each that still exists is brought back.
        for (QmDbLine* line : {&first, &second})
            if (!line->IsGone()) line->SetErased(false);
        return false;
    }

    // The source is erased by now, so the new piece has its own erased flag cleared after it was
    // added.
    const auto add = [&](const QmDbLine& source, auto* piece, const auto& value) {
        piece->SetValue(value);
        source.AddPiece(piece, made);
        piece->SetFlag(EntErased, false);
    };
    // Points 0 to 1 are the first line, 1 to 3 the arc, 3 to 4 the second line.
    const CGePoint(&points)[7] = fillet.points;
    const auto add_line = [&](const QmDbLine& source, const CGePoint& from, const CGePoint& to) {
        // The radius may have used up the line.
        if (GeIsNearPoint(from, to, GeTolerance + GeGetRounding(to))) return;
        add(source, new QmDbLine(source.block, 0), QmLineValue{{from, to}});
    };
    add_line(first, points[0], points[1]);
    if (CGeArc arc; radius > 0 && GeArcFromThreePoints(points[1], points[2], points[3], arc))
        add(first, new QmDbArc(first.block, 0), arc);
    add_line(second, points[3], points[4]);
    return true;
}
