// join.cpp: makes one polyline of pieces that meet end to end, and rectangles of polylines that are some.
#include "geometry/join.h"
#include "commands/edit_selection.h"

#include "database/drawing.h"
#include "entities/arc.h"
#include "entities/line.h"
#include "entities/polyline.h"
#include "geometry/rectangle.h"

#include <algorithm>
#include <utility>

namespace {

/// Something selected that can become a part of a polyline.
struct Piece {
    QmDbEntity* source;
    CGePolyline line;
};

/// False for what has no ends.
bool GetPiece(const QmDbEntity& entity, CGePolyline& piece) {
    if (entity.kind == EntLine) {
        const CGeLine& line = static_cast<const QmDbLine&>(entity).GetValue();
        piece.vertices = {{line.start}, {line.end}};
        return true;
    }
    if (entity.kind == EntArc) {
        constexpr double most = 100;
        const CGeArc& arc = static_cast<const QmDbArc&>(entity).GetValue();
        const CGePoint start = arc.GetStartPoint(), end = arc.GetEndPoint();
        piece.vertices = {{start, arc.GetBulge()}, {end}};
        // Even an arc of finite size can end beyond all numbers.
        return std::fabs(arc.GetBulge()) <= most && std::isfinite(start.x * 0 + start.y * 0 + end.x * 0 + end.y * 0);
    }
    if (entity.kind != EntPolyline) return false;
    piece = static_cast<const QmDbPolyline&>(entity).GetValue();
    if (piece.IsClosed() || piece.vertices.size() < 2 || (piece.fit != FitBulge && piece.fit != FitRound)) return false;
    for (CGePlineVertex* end : {&piece.vertices.front(), &piece.vertices.back()}) {
        // These marks mean something only on the way.
        end->ends_path = false;
        if (piece.fit == FitRound) end->value = 0;
    }
    return true;
}

/// Makes arcs of rounded corners.
void SpellCorners(CGePolyline& line) {
    if (line.fit != FitRound) return;
    constexpr int steps = 2;
    const double width = line.Is(PlineConstWidth) ? line.width : 0;
    std::vector<CGePlineVertex> spelt;
    std::vector<GePiece> pieces;
    line.ForEachPath([&](CGePolyline::Path path) {
        line.GetPieces(path, steps, pieces);
        for (const GePiece& piece : pieces)
            spelt.push_back({piece.start, piece.bulge, width, width, line.vertices[piece.vertex].z});
        spelt.push_back(path.back());
        spelt.back().value = 0;
    });
    line.vertices = std::move(spelt);
    line.fit = FitBulge;
}

/// Puts the pieces together, each turned the way that the chain passes it.
CGePolyline Assemble(std::vector<Piece>& pieces, const std::vector<GeChainLink>& chain, bool closed) {
    const CGePolyline& first = pieces[chain.front().piece].line;
    CGePolyline joined;
    joined.fit = first.fit;
    joined.Set(PlineChamfer, first.fit == FitRound && first.Is(PlineChamfer));
    joined.Set(PlineClosed, closed);
    // Only straight pieces fit between those with round corners.
    const bool fits = std::all_of(chain.begin(), chain.end(), [&](const GeChainLink& link) {
        const CGePolyline& line = pieces[link.piece].line;
        return line.fit == joined.fit ? line.Is(PlineChamfer) == joined.Is(PlineChamfer) || joined.fit == FitBulge
                                      : line.IsStraight() && joined.fit == FitRound;
    });
    if (!fits) {
        joined.fit = FitBulge;
        joined.Set(PlineChamfer, false);
    }
    for (const auto& [piece, reversed] : chain) {
        CGePolyline& line = pieces[piece].line;
        if (!fits) SpellCorners(line);
        if (reversed) line.Reverse();
        // The next piece begins where this one ends.
        const bool is_end = !closed && piece == chain.back().piece;
        joined.vertices.insert(joined.vertices.end(), line.vertices.begin(), line.vertices.end() - !is_end);
    }
    for (const CGePlineVertex& v : joined.vertices) joined.NoteWidths(v);
    return joined;
}

/// What a new entity takes over from the one that it stands for. Its layer and the scale of its linetype are those that
/// new entities get.
void TakeLooks(QmDbEntity& made, const QmDbEntity& source) {
    // First: when the host hears of it, it may delete the source and then what only that needed.
    made.SetLinetype(source.linetype);
    made.SetColor(source.color);
    made.SetBorderColor(source.border_color);
    made.SetLineweight(source.lineweight);
}

/// Whether nothing is lost when it becomes a rectangle.
bool IsPlainRectangle(const QmDbPolyline& line, CGeRectangle& rect) {
    const CGePolyline& value = line.GetValue();
    return value.IsStraight() && !value.Is(PlineWide) && value.CountPaths() == 1 &&
           line.GetRectParams(rect.center, rect.width, rect.height, rect.angle);
}

void EndConversion(QmDbBlock& block) {
    block.UnselectAll();
    block.drawing->RegenViews();
    block.drawing->SetModified();
}

bool MakeRectangles(QmDbBlock& block) {
    bool any = false;
    block.selection.ForEachEdited([&](QmDbEntity& entity) {
        CGeRectangle found;
        if (entity.kind != EntPolyline || !IsPlainRectangle(static_cast<QmDbPolyline&>(entity), found)) return;
        QmDbEntity* rect = block.AddRect(found.center, false, found.width, found.height, found.angle, 0);
        if (entity.IsGone()) return;
        TakeLooks(*rect, entity);
        rect->SetFilled(entity.Has(EntFilled));
        entity.SetErased(true);
        any = true;
    });
    if (any) EndConversion(block);
    return any;
}

}  // namespace

bool CmdJoinSelection(QmDbBlock& block, QmDbEntity** polyline, double tolerance) {
    std::vector<Piece> pieces;
    block.selection.ForEachEdited([&](QmDbEntity& entity) {
        Piece piece{&entity, {}};
        if (GetPiece(entity, piece.line)) pieces.push_back(std::move(piece));
    });
    if (pieces.size() < 2) return MakeRectangles(block);

    std::vector<CGeLine> ends;
    ends.reserve(pieces.size());
    for (const auto& [source, line] : pieces)
        ends.emplace_back(line.vertices.front().point, line.vertices.back().point);
    std::vector<GeChainLink> chain;
    const bool closed = GeFindChain(ends, tolerance, chain);
    if (chain.size() < 2) return false;

    auto* joined = new QmDbPolyline(&block, 0);
    joined->SetValue(Assemble(pieces, chain, closed));
    block.AddEntity(joined);
    TakeLooks(*joined, *pieces[chain.front().piece].source);
    QmUndoStep step;
    step.appeared.push_back(joined);
    for (const GeChainLink& link : chain) {
        QmDbEntity* source = pieces[link.piece].source;
        if (joined->IsGone() || source->IsGone()) continue;
        source->SetErased(true);
        step.vanished.push_back(source);
    }
    block.RecordUndo(std::move(step));
    if (polyline && !joined->IsGone()) *polyline = joined;
    EndConversion(block);
    return true;
}
