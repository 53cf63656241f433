// exploded.cpp: a drawing made of lines, arcs, circles and points, for programs that understand no more.
#include "database/drawing.h"
#include "database/file.h"
#include "database/layer.h"
#include "database/view.h"
#include "entities/arc.h"
#include "entities/block_ref.h"
#include "entities/circle.h"
#include "entities/ellipse.h"
#include "entities/line.h"
#include "entities/point.h"
#include "entities/polyline.h"
#include "foundation/events.h"
#include "foundation/options.h"
#include "text/text.h"

#include <unordered_map>
#include <utility>

namespace {

// Walks the entities of a block, goes down into block references, and puts what it finds into the
// target's model space as simple shapes. Explode sets `source`, `chain` and `shown` before Add,
// and Put and AddLine read them further down, so Add relies on them being current. Shapes are
// handed about in the coordinates of their block; the chain is applied last, just before Put.
class Exploder {
public:
    // Takes the model space at once, so the target must have been set up before.
    explicit Exploder(QmDrawing& target) : target(target), space(*target.GetModelSpace()) {}

    /// All of a block that can be printed, carried through a chain of insertions.
    void Explode(const QmDbBlock& block, const CGeInsertLink* outer) {
        for (QmDbEntity* entity = block.GetFirst(); entity; entity = entity->GetNext()) {
            // Changes at the top level only. Inside a block it stays the outermost reference,
            // however deep the nesting goes.
            if (!outer) shown = entity;
            if (!entity->IsInDrawing() || entity->IsNotPrinted(*shown)) continue;
            if (entity->kind == EntBlockRef) {
                const auto& reference = static_cast<const QmDbBlockRef&>(*entity);
                // Lives on the stack while the block is walked, and the links further in point
                // back to it.
                const CGeInsertLink link = reference.GetLink(outer);
                if (ShowsBlock(reference, outer)) Explode(*reference.GetReferencedBlock(), &link);
                continue;
            }
            // Set anew for each entity, since a reference handled before it may have left the
            // chain on a link that is gone.
            chain = outer;
            source = entity;
            Add(*entity);
        }
    }

private:
    QmDrawing& target;
    QmDbBlock& space;
    /// What is being exploded, and how it comes into the drawing.
    const QmDbEntity* source = nullptr;
    const CGeInsertLink* chain = nullptr;
    /// That itself, or the outermost reference, which gives it a layer and a colour where it has none of its own.
    const QmDbEntity* shown = nullptr;
    std::unordered_map<const QmDbLayer*, QmDbLayer*> layers;
    /// Whether a block in the drawing itself is not too large. Counting it again takes time.
    std::unordered_map<const QmDbBlock*, bool> fitting;
    // Scratch space for the shapes turned into lines. AddLines reads from it while entities are
    // made, so AddLine and Put must not touch it.
    std::vector<CGePoint> points;

    bool ShowsBlock(const QmDbBlockRef& reference, const CGeInsertLink* outer) {
        const QmDbBlock* const block = reference.GetReferencedBlock();
        // Within another insertion the answer depends on the chain, so it is asked afresh and not
        // remembered.
        if (outer || !block) return reference.ShowsBlock(outer);
        const auto [found, is_new] = fitting.try_emplace(block);
        if (is_new) found->second = reference.ShowsBlock(nullptr);
        return found->second;
    }

    /// Of the same name.
    QmDbLayer* FindLayer(const QmDbLayer& layer) {
        // A reference into the map, so whatever is found or added below is remembered for the next
        // entity on this layer.
        QmDbLayer*& found = layers[&layer];
        if (!found) found = target.layers->FindByName(layer.GetName());
        if (!found)
            found = target.layers->Add(layer.GetName(), layer.color, nullptr, layer.lineweight, !layer.IsUnlocked(),
                                       layer.IsOn());
        return found;
    }

    template <class Kind, class Shape>
    void Put(const Shape& shape) {
        auto* made = new Kind(&space, 0);
        made->SetValue({shape});
        space.AddEntity(made);
        // The layer comes from the source drawing and cannot be used in the target, so its
        // counterpart there is looked up.
        if (const QmDbLayer* const layer = source->GetShownLayer(*shown)) made->layer = FindLayer(*layer);
        made->color = source->color;
        if (made->color != KwColorByBlock) return;
        // A colour by block is settled here, as no block is left to supply it. Say the line is on
        // layer A and the reference on a red layer B with colour by layer: the line stays on A,
        // where by layer would mean A's colour, so it gets B's red outright.
        made->color = shown->color;
        // What lies in the block may have another layer.
        if (made->color == KwColorByLayer && shown->layer) made->color = shown->layer->color;
    }

    void AddLine(const CGePoint& a, const CGePoint& b) {
        Put<QmDbLine>(CGeLine(GeTransformedPoint(chain, a), GeTransformedPoint(chain, b)));
    }
    /// Along the points; a closed chain ends where it begins.
    void AddLines(std::span<const CGePoint> along, bool closed) {
        for (size_t i = 1; i < along.size(); ++i) AddLine(along[i - 1], along[i]);
        // Skipped if the last point already repeats the first, which would give a line of no
        // length.
        if (closed && along.size() > 1 && along.front() != along.back()) AddLine(along.back(), along.front());
    }

    /// These two are lines where the insertions leave nothing round.
    void AddCircle(CGeCircle circle) {
        // Insert works on the copy taken as a parameter. Once it succeeds the circle is in place
        // and goes to Put directly, not through AddLine, which would apply the chain again.
        if (circle.Insert(chain)) return Put<QmDbCircle>(circle);
        circle.GetPoints(4 * Options->spline_segments, points);
        AddLines(points, true);
    }
    void AddArc(CGeArc arc) {
        // The two straight sides become lines of their own and the arc goes on without them. This
        // comes before Insert, because AddLine applies the chain itself and needs the points as
        // they are in the block.
        if (std::exchange(arc.sector, false)) {
            AddLine(arc.GetEndPoint(), arc.center);
            AddLine(arc.center, arc.GetStartPoint());
        }
        if (arc.Insert(chain)) return Put<QmDbArc>(arc);
        // The share of a full turn, rounded: half a circle with 8 segments to a quarter asks for
        // 16 points.
        arc.GetPoints(static_cast<int>(std::fabs(arc.sweep) / TwoPi * 4 * Options->spline_segments + 0.5), points);
        AddLines(points, false);
    }

    void AddEllipse(const QmDbEllipse& ellipse) {
        const CGeEllipse& shape = ellipse.GetValue();
        // Ellipses become lines in any case. The 0 takes the number of segments from the options.
        shape.GetPoints(ellipse.GetPointCount(0), points);
        AddLines(points, shape.IsClosed() || shape.sector);
    }

    void AddPolyline(const CGePolyline& line) {
        // Polylines without vertices or with several paths are left out.
        if (line.vertices.empty() || line.CountPaths() != 1) return;
        if (line.fit != FitBulge) {
            points.clear();
            line.GetPoints(line.vertices, Options->spline_segments, points);
            return AddLines(points, line.IsClosed());
        }
        std::vector<GePiece> pieces;
        line.GetPieces(line.vertices, Options->spline_segments, pieces);
        // Two half circles bending the same way make a full circle. The chord of one is a
        // diameter, so its middle is the centre, and the half's length divided by pi is the
        // radius: 15.708 gives 5.
        const bool is_circle = line.IsClosed() && pieces.size() == 2 && std::fabs(pieces[0].bulge) == 1 &&
                               pieces[0].bulge == pieces[1].bulge;
        if (is_circle) return AddCircle({GeMidPoint(pieces[0].start, pieces[0].end), pieces[0].GetLength() / Pi});
        for (const GePiece& piece : pieces) {
            CGeArc arc;
            // A piece that yields no arc is drawn as the straight line between its ends.
            if (GeArcFromChordHeight(piece.start, piece.end, piece.bulge, arc))
                AddArc(arc);
            else
                AddLine(piece.start, piece.end);
        }
    }

    void Add(QmDbEntity& entity) {
        switch (entity.kind) {
            case EntLine: {
                const CGeLine& line = static_cast<QmDbLine&>(entity).GetValue();
                return AddLine(line.start, line.end);
            }
            case EntPolyline:
                return AddPolyline(static_cast<QmDbPolyline&>(entity).GetValue());
            case EntCircle:
                return AddCircle(static_cast<QmDbCircle&>(entity).GetValue());
            case EntArc:
                return AddArc(static_cast<QmDbArc&>(entity).GetValue());
            case EntPoint:
                // Put expects finished coordinates, so the point goes through the chain here.
                return Put<QmDbPoint>(GeTransformedPoint(chain, static_cast<QmDbPoint&>(entity).GetValue()));
            case EntEllipse:
                return AddEllipse(static_cast<QmDbEllipse&>(entity));
            case EntText:
                return static_cast<QmDbText&>(entity).ForEachStroke(
                    [this](std::span<const CGePoint> stroke, bool closed) { AddLines(stroke, closed); });
            // Any other kind leaves nothing in the new drawing.
            default:
                return;
        }
    }
};

}  // namespace

void DbSaveExploded(QmDrawing& source, QmDrawing& target) {
    const KwQuiet quiet;
    // Has to come first: the layers, views and model space used below belong to the new drawing.
    target.InitNew();
    // The cast limits the assignment to the units; the rest of the target's header stays as it was
    // set up.
    static_cast<KwUnits&>(target.header) = source.header;
    const QmDbLayer* const from = source.layers->FindFixed();
    QmDbLayer* const to = target.layers->FindFixed();
    // FindLayer gives a colour just to layers it adds, and this one is there already, so its
    // colour is carried over by hand.
    if (from && to) to->color = from->color;
    Exploder(target).Explode(*source.GetModelSpace(), nullptr);
    auto *shown = source.views->GetActive(), *view = target.views->GetActive();
    // Shows the same part of the drawing as the source does.
    if (shown && view) view->SetViewBox(shown->view_box);
    if (view) view->ForgetDisplay();
}
