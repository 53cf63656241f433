// create.cpp: how blocks make the entities of this folder, with their geometry.
#include "database/drawing.h"
#include "database/view.h"
#include "entities/arc.h"
#include "entities/bezier.h"
#include "entities/block_ref.h"
#include "entities/circle.h"
#include "entities/ellipse.h"
#include "entities/face.h"
#include "entities/line.h"
#include "entities/multiline.h"
#include "entities/point.h"
#include "entities/polyline.h"
#include "entities/rectangle.h"
#include "entities/viewport.h"
#include "entities/xline.h"

/// In the block, with default values. The setters that follow tell the host of a living entity.
template <class T>
static T* Make(QmDbBlock* block) {
    // The entity is already in its block when the caller gets it, so a function that can refuse
    // has to do so before it calls this.
    auto* entity = new T(block, 0);
    block->AddEntity(entity);
    return entity;
}

QmDbEntity* QmDbBlock::AddLine(const CGePoint& start, const CGePoint& end) {
    auto* line = new QmDbLine(this, 0);
    // Unlike with Make, the line has its final value before it enters the block, so no setter runs
    // on it there.
    line->SetValue({{start, end}});
    return AddEntity(line);
}

QmDbEntity* QmDbBlock::AddLineTan(const QmDbEntity& a, const QmDbEntity& b, int32_t variant) {
    CGeCircle first, second;
    CGePoint ends[8];
    if (!EntGetCircle(&a, first) || !EntGetCircle(&b, second)) return nullptr;
    // The function counts end points, two for each line, and the buffer has room for four lines.
    // `variant` picks one of them from 0 on: 3 takes ends[6] and ends[7]. Two circles apart from
    // each other have all four, and when fewer exist a higher variant gives null.
    const int lines = GeCircleTangentLines(first, second, ends) / 2;
    return 0 <= variant && variant < lines ? AddLine(ends[2 * variant], ends[2 * variant + 1]) : nullptr;
}

QmDbEntity* QmDbBlock::AddXline(const CGePoint& base, double angle, bool ray) {
    auto* line = Make<QmDbXline>(this);
    line->SetBasePoint(base);
    line->SetAngle(angle);
    line->SetRay(ray);
    return line;
}

QmDbEntity* QmDbBlock::AddPoint(const CGePoint& at) {
    auto* point = Make<QmDbPoint>(this);
    point->SetPoint(at);
    return point;
}

QmDbEntity* QmDbBlock::AddPointStyled(const CGePoint& at, int32_t mode, double size) {
    auto* point = Make<QmDbPoint>(this);
    point->SetPoint(at);
    point->SetStyle(mode, size);
    return point;
}

// Makes the chain without vertices; they are added afterwards. SetFilled comes last because
// closing a chain may change its fill, and the caller's choice has to win.
QmDbEntity* QmDbBlock::AddPolyline(int32_t fit, bool closed, bool filled) {
    auto* line = Make<QmDbPolyline>(this);
    line->SetFitType(fit);
    line->SetClosed(closed);
    line->SetFilled(filled);
    return line;
}

QmDbEntity* QmDbBlock::AddMline(int32_t fit, bool closed) {
    auto* line = Make<QmDbMline>(this);
    // Comes before the setters, so that the fit and the closing that the caller asked for are
    // applied on top of it.
    line->TakeCurrent();
    line->SetFitType(fit);
    line->SetClosed(closed);
    return line;
}

QmDbEntity* QmDbBlock::AddRect(const CGePoint& center, bool chamfer, double width, double height, double rotation,
                               double radius) {
    auto* rect = Make<QmDbRect>(this);
    // Set takes the values in another order than this function does. Most are plain doubles, so
    // the compiler would not notice two that were swapped.
    rect->Set(center, width, height, radius, chamfer, rotation);
    return rect;
}

QmDbEntity* QmDbBlock::AddCircle(const CGePoint& center, bool filled, double radius) {
    auto* circle = Make<QmDbCircle>(this);
    circle->SetCenter(center);
    // A radius that is next to nothing is refused. The circle then keeps its default radius and is
    // returned all the same.
    circle->SetRadius(radius);
    circle->SetFilled(filled);
    return circle;
}

QmDbEntity* QmDbBlock::AddArc(const CGePoint& center, double radius, double start, double sweep) {
    auto* arc = Make<QmDbArc>(this);
    arc->SetCenter(center);
    arc->SetRadius(radius);
    arc->SetStartAngle(start);
    arc->SetArcAngle(sweep);
    return arc;
}

QmDbEntity* QmDbBlock::AddArc3P(const CGePoint& start, const CGePoint& middle, const CGePoint& end) {
    CGeArc arc;
    // The arc is worked out before any entity is made, so three points without a common arc leave
    // the block as it was.
    return GeArcFromThreePoints(start, middle, end, arc) ? AddArc(arc.center, arc.radius, arc.start, arc.sweep)
                                                         : nullptr;
}

QmDbEntity* QmDbBlock::AddEllipse(const CGePoint& center, double radius1, double radius2, double rotation, double start,
                                  double sweep) {
    auto* ellipse = Make<QmDbEllipse>(this);
    ellipse->SetCenter(center);
    // Both radii go in as one change, so the ellipse never has one new radius beside an old one.
    ellipse->Reshape([&](CGeEllipse& shape) { shape.SetRadii(radius1, radius2); });
    ellipse->SetRotation(rotation);
    ellipse->SetStartAngle(start);
    ellipse->SetArcAngle(sweep);
    return ellipse;
}

QmDbEntity* QmDbBlock::AddBezier(const CGePoint& start, const CGePoint& end, double start_angle, double end_angle) {
    auto* curve = Make<QmDbBezier2>(this);
    // All four values go in with a single call, as the corners of the faces below do.
    curve->Set(start, end, start_angle, end_angle);
    return curve;
}

QmDbEntity* QmDbBlock::AddFace3(int32_t edges, const CGePoint3& a, const CGePoint3& b, const CGePoint3& c) {
    auto* face = Make<QmDbFace>(this);
    face->Set3(edges, a, b, c);
    return face;
}

QmDbEntity* QmDbBlock::AddFace4(int32_t edges, const CGePoint3& a, const CGePoint3& b, const CGePoint3& c,
                                const CGePoint3& d) {
    auto* face = Make<QmDbFace>(this);
    face->Set4(edges, a, b, c, d);
    return face;
}

/* What shows other things. */

static void Place(QmDbBlockRef& reference, const CGePoint& at, double sx, double sy, double rotation) {
    // Expects a reference that is already in its block and knows what it shows.
    reference.SetInsertPoint(at);
    reference.SetScale(sx, sy);
    reference.SetAngle(rotation);
}

QmDbEntity* QmDbBlock::AddBlockRef(QmDbBlock& inserted, const CGePoint& at, double sx, double sy, double rotation) {
    // A reference can't reach into another drawing, and a block that contains this one would end
    // up inside itself. Both are checked before Make, so a refusal adds nothing.
    if (inserted.drawing != drawing || inserted.ContainsBlock(*this)) return nullptr;
    auto* reference = Make<QmDbBlockRef>(this);
    reference->SetBlock(&inserted);
    Place(*reference, at, sx, sy, rotation);
    return reference;
}

QmDbEntity* QmDbBlock::AddBlockRefById(uint64_t inserted, const CGePoint& at, double sx, double sy, double rotation) {
    auto* reference = Make<QmDbBlockRef>(this);
    // Keeps the bare id and looks up no block, so the checks of AddBlockRef on drawing and nesting
    // are up to the caller.
    reference->block_id = inserted;
    Place(*reference, at, sx, sy, rotation);
    return reference;
}

QmDbEntity* QmDbBlock::AddViewport(const CGeRect& frame, const CGePoint& center, double scale, double twist) {
    // Only paper blocks can hold viewports.
    if (type != BlockPaper) return nullptr;
    auto* viewport = Make<QmDbViewport>(this);
    viewport->SetFrame(frame);
    // A scale of 0 or less asks for the whole model; `center` and `twist` are then ignored.
    if (scale > 0) {
        viewport->SetView(center, scale, twist);
    } else {
        constexpr double margin = 1.02;
        // Needs the drawing to have at least one view.
        const CGeRect& model = drawing->views->GetFirst()->view_box;
        // The larger ratio wins, so that the model fits both ways. A model of 200 by 100 in a
        // frame of 100 by 100 gives 2 and 1, so 2, and 2.04 with the margin. The frame must have a
        // width and a height, as both are divisors.
        const double fitting = std::max(model.GetWidth() / frame.GetWidth(), model.GetHeight() / frame.GetHeight());
        viewport->SetView(model.GetCenter(), fitting * margin, 0);
    }
    return viewport;
}
