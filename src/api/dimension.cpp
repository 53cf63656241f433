// dimension.cpp: dimensions and leaders, as hosts add them to a block.
#include "annotation/create.h"
#include "annotation/leader.h"
#include "api/arguments.h"

#include "morvelant.h"

/// The text comes last. Null when the host has deleted the dimension meanwhile.
static void* Finish(QmDbDim* dim, const char16_t* text) {
    if (!dim->IsGone()) dim->SetText(AsText(text));
    // Asked a second time because the dimension may also go while its text is being set, and a
    // handle must not be made from it then.
    return dim->IsGone() ? nullptr : KwToHandle(dim);
}

void* qmBlockAddDimRot(void* handle, double x0, double y0, double x1, double y1, double line_x, double line_y,
                       double angle, const char16_t* text) {
    QmDbBlock* block = EditBlock(handle, x0, y0, x1, y1, line_x, line_y, angle);
    // The dimension is made first and Finish sets its text afterwards, a path that all the
    // dimension calls here share.
    return block ? Finish(DimAddRotated(*block, {x0, y0}, {x1, y1}, {line_x, line_y}, angle), text) : nullptr;
}
void* qmBlockAddDimHor(void* block, double x0, double y0, double x1, double y1, double line_y, const char16_t* text) {
    // Angle 0 measures along x. The host gives only the height of the line, so its x is set to the
    // middle: 0 and 10 give 5.
    return qmBlockAddDimRot(block, x0, y0, x1, y1, (x0 + x1) / 2, line_y, 0, text);
}
void* qmBlockAddDimVer(void* block, double x0, double y0, double x1, double y1, double line_x, const char16_t* text) {
    // The same with the axes exchanged: a quarter turn measures along y, and the line's y is the
    // middle of y0 and y1.
    return qmBlockAddDimRot(block, x0, y0, x1, y1, line_x, (y0 + y1) / 2, HalfPi, text);
}

void* qmBlockAddDimAli(void* handle, double x0, double y0, double x1, double y1, double line_x, double line_y,
                       const char16_t* text) {
    QmDbBlock* block = EditBlock(handle, x0, y0, x1, y1, line_x, line_y);
    return block ? Finish(DimAddAligned(*block, {x0, y0}, {x1, y1}, {line_x, line_y}), text) : nullptr;
}
void* qmBlockAddDimAli2(void* block, double x0, double y0, double x1, double y1, double offset, const char16_t* text) {
    // Goes from the middle of the two points at a right angle to their line. For (0, 0) and (10,
    // 0) an offset of 3 gives (5, 3), and -3 gives (5, -3). Exchanging the points turns the
    // direction round, so the line then changes sides as well.
    const CGePoint a(x0, y0), b(x1, y1), at = GePolarPoint(GeMidPoint(a, b), GeAngleOfLine(a, b) + HalfPi, offset);
    return qmBlockAddDimAli(block, x0, y0, x1, y1, at.x, at.y, text);
}

void* qmBlockAddDimOrd(void* handle, double x, double y, double text_x, double text_y, int32_t along_x,
                       const char16_t* text) {
    QmDbBlock* block = EditBlock(handle, x, y, text_x, text_y);
    // A nonzero along_x is passed on as true, so its size has no meaning.
    return block ? Finish(DimAddOrdinate(*block, {x, y}, {text_x, text_y}, along_x), text) : nullptr;
}

void* qmBlockAddDimRad(void* handle, double center_x, double center_y, double x, double y, double text_x, double text_y,
                       const char16_t* text) {
    QmDbBlock* block = EditBlock(handle, center_x, center_y, x, y, text_x, text_y);
    // The order is centre, point on the curve, text; the diameter call below keeps the same order,
    // and both variants with an angle rely on it.
    return block ? Finish(DimAddRadius(*block, {center_x, center_y}, {x, y}, {text_x, text_y}), text) : nullptr;
}
void* qmBlockAddDimDia(void* handle, double center_x, double center_y, double x, double y, double text_x, double text_y,
                       const char16_t* text) {
    QmDbBlock* block = EditBlock(handle, center_x, center_y, x, y, text_x, text_y);
    return block ? Finish(DimAddDiameter(*block, {center_x, center_y}, {x, y}, {text_x, text_y}), text) : nullptr;
}
/// Only a diameter can have its text on the other side.
void* qmBlockAddDimRad2(void* block, double center_x, double center_y, double radius, double angle,
                        double text_distance, const char16_t* text) {
    const CGePoint center(center_x, center_y), at = GePolarPoint(center, angle, radius),
                                               text_at = GePolarPoint(center, angle, std::fabs(text_distance));
    // With the centre at (0, 0), radius 5, angle 0 and text distance -8, the point is (5, 0) and
    // the text lies at (8, 0), since the sign was dropped.
    return qmBlockAddDimRad(block, center_x, center_y, at.x, at.y, text_at.x, text_at.y, text);
}
void* qmBlockAddDimDia2(void* block, double center_x, double center_y, double radius, double angle,
                        double text_distance, const char16_t* text) {
    // The text distance keeps its sign here. With the centre at (0, 0), radius 5 and angle 0, a
    // distance of -8 puts the text at (-8, 0), across the centre from the point (5, 0).
    const CGePoint center(center_x, center_y), at = GePolarPoint(center, angle, radius),
                                               text_at = GePolarPoint(center, angle, text_distance);
    return qmBlockAddDimDia(block, center_x, center_y, at.x, at.y, text_at.x, text_at.y, text);
}

void* qmBlockAddDimAng(void* handle, double center_x, double center_y, double x0, double y0, double x1, double y1,
                       double arc_x, double arc_y, double text_pos, const char16_t* text) {
    QmDbBlock* block = EditBlock(handle, center_x, center_y, x0, y0, x1, y1, arc_x, arc_y, text_pos);
    if (!block) return nullptr;
    // This form of DimAddAngle takes the centre and one point for each side of the angle.
    return Finish(DimAddAngle(*block, {center_x, center_y}, {x0, y0}, {x1, y1}, {arc_x, arc_y}, text_pos), text);
}
void* qmBlockAddDimAng2(void* handle, double x0, double y0, double x1, double y1, double x2, double y2, double x3,
                        double y3, double arc_x, double arc_y, double text_pos, const char16_t* text) {
    QmDbBlock* block = EditBlock(handle, x0, y0, x1, y1, x2, y2, x3, y3, arc_x, arc_y, text_pos);
    if (!block) return nullptr;
    // Here the four points are paired into two lines and no centre is given: the first line runs
    // from (x0, y0) to (x1, y1), the second from (x2, y2) to (x3, y3).
    return Finish(DimAddAngle(*block, {x0, y0, x1, y1}, {x2, y2, x3, y3}, {arc_x, arc_y}, text_pos), text);
}

void* qmBlockAddLeader(void* handle, const char16_t* text, double text_x, double text_y, double landing, double x,
                       double y, int32_t flags, int32_t alignment) {
    QmDbBlock* block = EditBlock(handle, text_x, text_y, landing, x, y);
    if (!block) return nullptr;
    // New makes an empty leader by its type number, which is what the static_cast relies on; the
    // setters below fill it in.
    auto* leader = static_cast<QmDbLeader*>(block->New(EntLeader));
    // The point given after the landing distance becomes the origin, while text_x and text_y go to
    // the text point.
    leader->SetOrigin({x, y});
    leader->SetLandingDistance(landing);
    leader->SetTextPoint({text_x, text_y});
    leader->SetContent(AsText(text));
    leader->SetAlignment(alignment);
    // The flags are single bits: 1 is vertical, 2 is at the corner, and 3 sets both. Other bits
    // are ignored.
    leader->SetVertical(flags & 1);
    leader->SetAtCorner(flags & 2);
    return KwToHandle(leader);
}
