// create.cpp: entities, as hosts add them to a block.
#include "api/arguments.h"
#include "entities/rectangle.h"
#include "foundation/ids.h"

#include "morvelant.h"

#include <optional>

// Adds entities to a block on behalf of the host. A call puts its block handle, together with
// coordinates and sizes where it has them, through EditBlock, and gives null without adding
// anything when no block comes back. Otherwise the block makes the entity and the call answers
// with its handle. Variants that take other measures, such as a direction and length or a corner
// instead of a centre, convert them and hand over to the basic call.
void* qmBlockAddLine(void* handle, double x0, double y0, double x1, double y1) {
    QmDbBlock* block = EditBlock(handle, x0, y0, x1, y1);
    return block ? KwToHandle(block->AddLine({x0, y0}, {x1, y1})) : nullptr;
}

void* qmBlockAddLineDir(void* block, double x, double y, double angle, double length) {
    // From (1, 2) with angle 0 and length 5 the end is (6, 2). Angle and length reach EditBlock
    // only as part of this end point.
    const CGePoint end = GePolarPoint({x, y}, angle, length);
    return qmBlockAddLine(block, x, y, end.x, end.y);
}

void* qmBlockAddLineTan(void* handle, void* entity1, void* entity2, int32_t variant) {
    QmDbBlock* block = EditBlock(handle);
    const QmDbEntity *a = AsEntity(entity1), *b = AsEntity(entity2);
    // Both entities must resolve, since they are dereferenced here; the variant goes on to
    // AddLineTan unchecked.
    return block && a && b ? KwToHandle(block->AddLineTan(*a, *b, variant)) : nullptr;
}

void* qmBlockAddXline(void* handle, double x, double y, double angle, int32_t ray) {
    QmDbBlock* block = EditBlock(handle, x, y, angle);
    return block ? KwToHandle(block->AddXline({x, y}, angle, ray)) : nullptr;
}

void* qmBlockAddXline2P(void* block, double x0, double y0, double x1, double y1, int32_t ray) {
    // The second point vanishes into the angle, so it is put to EditBlock here, while the first
    // one is covered by qmBlockAddXline. From (0, 0) to (3, 3) the angle is a quarter of pi.
    return EditBlock(block, x1, y1) ? qmBlockAddXline(block, x0, y0, GeAngleOfLine({x0, y0}, {x1, y1}), ray) : nullptr;
}

void* qmBlockAddPoint(void* handle, double x, double y) {
    QmDbBlock* block = EditBlock(handle, x, y);
    return block ? KwToHandle(block->AddPoint({x, y})) : nullptr;
}

void* qmBlockAddPoint2(void* handle, double x, double y, int32_t mode, double size) {
    // The size goes through EditBlock with the coordinates; the mode is a whole number and is
    // passed on as it is.
    QmDbBlock* block = EditBlock(handle, x, y, size);
    return block ? KwToHandle(block->AddPointStyled({x, y}, mode, size)) : nullptr;
}

void* qmBlockAddText(void* handle, const char16_t* text, double x, double y) {
    QmDbBlock* block = EditBlock(handle, x, y);
    return block ? KwToHandle(block->AddText(AsText(text), {x, y})) : nullptr;
}

void* qmBlockAddText2(void* handle, const char16_t* text, double x, double y, int32_t alignment, double height,
                      double width_factor, double rotation, double oblique) {
    QmDbBlock* block = EditBlock(handle, x, y, height, width_factor, rotation, oblique);
    if (!block) return nullptr;
    // The order differs from the one in EditBlock above: alignment stands between the position and
    // the height, so keep the arguments in step with AddText when changing either list.
    return KwToHandle(block->AddText(AsText(text), {x, y}, alignment, height, width_factor, rotation, oblique));
}

void* qmBlockAddTextWin(void* handle, const char16_t* text, double x, double y) {
    QmDbBlock* block = EditBlock(handle, x, y);
    return block ? KwToHandle(block->AddTextWin(AsText(text), {x, y})) : nullptr;
}

// The last number keeps the parameter list in line with qmBlockAddText2 but has no name and no
// effect.
void* qmBlockAddTextWin2(void* handle, const char16_t* text, double x, double y, int32_t alignment, double height,
                         double width_factor, double rotation, double) {
    QmDbBlock* block = EditBlock(handle, x, y, height, width_factor, rotation);
    if (!block) return nullptr;
    return KwToHandle(block->AddTextWin(AsText(text), {x, y}, alignment, height, width_factor, rotation));
}

void* qmBlockAddMText(void* handle, const char16_t* text, double x, double y, double wrap_width, int32_t alignment,
                      double rotation, double height, double width_factor) {
    QmDbBlock* block = EditBlock(handle, x, y, wrap_width, rotation, height, width_factor);
    if (!block) return nullptr;
    // The wrap width comes before the alignment here, and rotation before height, unlike in the
    // single-line texts.
    return KwToHandle(block->AddMText(AsText(text), {x, y}, wrap_width, alignment, rotation, height, width_factor));
}

void* qmBlockAddArcText(void* handle, const char16_t* text, double x, double y, double radius, double angle,
                        int32_t clockwise, double height, double width_factor, int32_t alignment) {
    QmDbBlock* block = EditBlock(handle, x, y, radius, angle, height, width_factor);
    if (!block) return nullptr;
    return KwToHandle(
        block->AddArcText(AsText(text), {x, y}, radius, angle, clockwise, height, width_factor, alignment));
}

void* qmBlockAddAttDef(void* handle, int32_t mode, const char16_t* tag, const char16_t* prompt, const char16_t* value,
                       double x, double y, int32_t alignment, double height, double width_factor, double rotation,
                       double oblique) {
    QmDbBlock* block = EditBlock(handle, x, y, height, width_factor, rotation, oblique);
    if (!block) return nullptr;
    // The cast keeps the bits of mode as they are, so a negative number from the host arrives as a
    // large unsigned one.
    return KwToHandle(block->AddAttDef(static_cast<uint32_t>(mode), AsText(tag), AsText(prompt), AsText(value), {x, y},
                                       alignment, height, width_factor, rotation, oblique));
}

void* qmBlockAddPolyline(void* handle, int32_t fit, int32_t closed, int32_t filled) {
    // There are no coordinates to check, as the polyline starts without points from this call.
    QmDbBlock* block = EditBlock(handle);
    return block ? KwToHandle(block->AddPolyline(fit, closed, filled)) : nullptr;
}

void* qmBlockAddMline(void* handle, int32_t fit, int32_t closed) {
    QmDbBlock* block = EditBlock(handle);
    return block ? KwToHandle(block->AddMline(fit, closed)) : nullptr;
}

void* qmBlockAddRect(void* handle, double x, double y, double width, double height, double rotation, int32_t filled) {
    QmDbBlock* block = EditBlock(handle, x, y, width, height, rotation);
    if (!block) return nullptr;
    // The point is the centre of the rectangle, which is why qmBlockAddRect2 moves its corner by
    // half the size before it calls this.
    QmDbEntity* rect = block->AddRect({x, y}, false, width, height, rotation, 0);
    if (filled) rect->SetFilled(true);
    return KwToHandle(rect);
}

void* qmBlockAddRect2(void* block, double x, double y, double width, double height, double radius, int32_t filled) {
    // Goes from corner to centre: a corner at (10, 20) with width 4 and height 2 gives (12, 21).
    // The radius is tested here because qmBlockAddRect never sees it, and a NaN or infinite one
    // must stop the call before the rectangle is added.
    void* rect = std::isfinite(radius) ? qmBlockAddRect(block, x + width / 2, y + height / 2, width, height, 0, filled)
                                       : nullptr;
    // A host that hears of it may have deleted it.
    if (QmDbEntity* const made = AsEntity(rect); made && radius > 0) static_cast<QmDbRect*>(made)->SetRadius(radius);
    return rect;
}

void* qmBlockAddCircle(void* handle, double x, double y, double radius, int32_t filled) {
    QmDbBlock* block = EditBlock(handle, x, y, radius);
    return block ? KwToHandle(block->AddCircle({x, y}, filled, radius)) : nullptr;
}

void* qmBlockAddArc(void* handle, double x, double y, double radius, double start, double sweep) {
    QmDbBlock* block = EditBlock(handle, x, y, radius, start, sweep);
    return block ? KwToHandle(block->AddArc({x, y}, radius, start, sweep)) : nullptr;
}

void* qmBlockAddArc3P(void* handle, double x0, double y0, double x1, double y1, double x2, double y2) {
    QmDbBlock* block = EditBlock(handle, x0, y0, x1, y1, x2, y2);
    // The points are passed in the host's order, with the second one between the first and the
    // last.
    return block ? KwToHandle(block->AddArc3P({x0, y0}, {x1, y1}, {x2, y2})) : nullptr;
}

void* qmBlockAddEllipse(void* handle, double x, double y, double radius1, double radius2, double rotation, double start,
                        double sweep) {
    QmDbBlock* block = EditBlock(handle, x, y, radius1, radius2, rotation, start, sweep);
    return block ? KwToHandle(block->AddEllipse({x, y}, radius1, radius2, rotation, start, sweep)) : nullptr;
}

void* qmBlockAddBezier(void* handle, double x0, double y0, double angle0, double x1, double y1, double angle1) {
    QmDbBlock* block = EditBlock(handle, x0, y0, angle0, x1, y1, angle1);
    // The host gives each angle right after its point, while AddBezier wants both points first and
    // then both angles.
    return block ? KwToHandle(block->AddBezier({x0, y0}, {x1, y1}, angle0, angle1)) : nullptr;
}

void* qmBlockAddFace(void* handle, int32_t edges, double x0, double y0, double z0, double x1, double y1, double z1,
                     double x2, double y2, double z2) {
    QmDbBlock* block = EditBlock(handle, x0, y0, z0, x1, y1, z1, x2, y2, z2);
    // The edges value is passed on as it is; only the coordinates, z included, go through
    // EditBlock.
    return block ? KwToHandle(block->AddFace3(edges, {x0, y0, z0}, {x1, y1, z1}, {x2, y2, z2})) : nullptr;
}

void* qmBlockAddFace4(void* handle, int32_t edges, double x0, double y0, double z0, double x1, double y1, double z1,
                      double x2, double y2, double z2, double x3, double y3, double z3) {
    QmDbBlock* block = EditBlock(handle, x0, y0, z0, x1, y1, z1, x2, y2, z2, x3, y3, z3);
    return block ? KwToHandle(block->AddFace4(edges, {x0, y0, z0}, {x1, y1, z1}, {x2, y2, z2}, {x3, y3, z3})) : nullptr;
}

void* qmBlockAddBlockRef(void* handle, void* inserted_handle, double x, double y, double scale, double rotation) {
    QmDbBlock *block = EditBlock(handle, x, y, scale, rotation), *inserted = AsBlock(inserted_handle);
    // The single scale is given twice, so a reference made here is scaled alike in both
    // directions.
    return block && inserted ? KwToHandle(block->AddBlockRef(*inserted, {x, y}, scale, scale, rotation)) : nullptr;
}

// Shared by the calls that name the inserted block by number or by hexadecimal text. The id is not
// looked up here but left to AddBlockRefById, whereas qmBlockAddBlockRef needs a block handle that
// resolves.
static void* AddById(void* handle, uint64_t id, double x, double y, double scale, double rotation) {
    QmDbBlock* block = EditBlock(handle, x, y, scale, rotation);
    return block ? KwToHandle(block->AddBlockRefById(id, {x, y}, scale, scale, rotation)) : nullptr;
}

void* qmBlockAddBlockRefID(void* block, int32_t inserted, double x, double y, double scale, double rotation) {
    return AddById(block, AsId(inserted), x, y, scale, rotation);
}

void* qmBlockAddBlockRefIDH(void* block, const char16_t* inserted, double x, double y, double scale, double rotation) {
    const std::u16string_view id = AsText(inserted);
    // An empty text is refused before the conversion, so that it never stands for an id.
    return id.empty() ? nullptr : AddById(block, KwHexToId(id), x, y, scale, rotation);
}

void* qmBlockAddViewport(void* handle, double x, double y, double width, double height, double center_x,
                         double center_y, double scale, double twist) {
    // The far corner is put to EditBlock as a sum, because that is what AddViewport gets: two
    // finite numbers can still add up to infinity. A corner at (5, 5) with size 10 by 4 gives 5,
    // 5, 15, 9.
    QmDbBlock* block = EditBlock(handle, x, y, x + width, y + height, center_x, center_y, scale, twist);
    if (!block) return nullptr;
    return KwToHandle(block->AddViewport({x, y, x + width, y + height}, {center_x, center_y}, scale, twist));
}

void* qmBlockAddClone(void* handle, void* entity) {
    QmDbBlock* block = EditBlock(handle);
    const QmDbEntity* source = AsEntity(entity);
    // The source may lie in any block and in another drawing; what matters for that is decided
    // next.
    if (!block || !source) return nullptr;
    // The block of a reference stays in its own drawing.
    const bool can_come = source->GetDrawing() == block->drawing || !source->GetReferencedBlock();
    if (!can_come) return nullptr;
    // The host hears of layers and styles that come along when the copy has them.
    std::optional<QmBlockCopy> copying;
    // Made only when the source comes from another drawing. It lives in the optional until the
    // function ends, so it still exists while the clone below is made.
    if (source->GetDrawing() != block->drawing) copying.emplace(*block->drawing);
    return KwToHandle(source->CloneTransformed(block, nullptr));
}

void* qmBlockAddSpline(void*, int32_t, int32_t) { return nullptr; }
