/*
 * Adds new dimensions to a block and fills them in through their own setters. Each function makes
 * the entity, which joins the block at once, then sets what is measured, and places the line, arc
 * or text last, since that placement refers to the measured points. The caller gets a pointer to
 * the entity that is already in the block.
 */
#include "annotation/create.h"

/// The setters that follow tell the host of a living entity.
template <class T>
static T* Make(QmDbBlock& block) {
    // The entity goes in with id 0 and without points.
    auto* dim = new T(&block, 0);
    block.AddEntity(dim);
    return dim;
}

QmDbDim* DimPlace(QmDbDimLinear& dim, const CGePoint& a, const CGePoint& b, const CGePoint& at) {
    dim.SetDef1(a);
    dim.SetDef2(b);
    // First the line goes there: where it was must not catch the text.
    dim.SetTextPoint(at, 0);
    // The second call leaves the tolerance at its default, so the text may now be caught by the
    // line in its new place.
    dim.SetTextPoint(at);
    return &dim;
}

QmDbDim* DimAddRotated(QmDbBlock& block, const CGePoint& a, const CGePoint& b, const CGePoint& at, double angle) {
    auto* dim = Make<QmDbDimRot>(block);
    // The angle comes before DimPlace, because the line that is laid through the given point runs
    // in this direction.
    dim->SetAngle(angle);
    return DimPlace(*dim, a, b, at);
}

QmDbDim* DimAddAligned(QmDbBlock& block, const CGePoint& a, const CGePoint& b, const CGePoint& at) {
    return DimPlace(*Make<QmDbDimAli>(block), a, b, at);
}

QmDbDim* DimAddOrdinate(QmDbBlock& block, const CGePoint& point, const CGePoint& text, bool along_x) {
    auto* dim = Make<QmDbDimOrd>(block);
    dim->SetXDatum(along_x);
    dim->SetDefPoint(point);
    dim->SetTextPoint(text);
    return dim;
}

template <class T>
static QmDbDim* AddToCircle(QmDbBlock& block, const CGePoint& center, const CGePoint& point, const CGePoint& text) {
    auto* dim = Make<T>(block);
    dim->SetCenter(center);
    dim->SetRadialPoint(point);
    // With a tolerance of 0 the text is not drawn to a place nearby.
    dim->SetTextPoint(text, 0);
    return dim;
}

QmDbDim* DimAddRadius(QmDbBlock& block, const CGePoint& center, const CGePoint& point, const CGePoint& text) {
    return AddToCircle<QmDbDimRad>(block, center, point, text);
}
QmDbDim* DimAddDiameter(QmDbBlock& block, const CGePoint& center, const CGePoint& point, const CGePoint& text) {
    return AddToCircle<QmDbDimDia>(block, center, point, text);
}

QmDbDim* DimAddAngle(QmDbBlock& block, const CGePoint& center, const CGePoint& a, const CGePoint& b,
                     const CGePoint& arc, double text_pos) {
    auto* dim = Make<QmDbDimAng>(block);
    // SetCenter refuses a dimension between two lines. A new one has no marks yet, so the centre
    // is accepted here.
    dim->SetCenter(center);
    dim->SetDef1(a);
    dim->SetDef2(b);
    dim->SetArcPoint(arc);
    // The position is a share of the arc, from 0 at its start to 1 at its end, so it follows the
    // points that define the arc.
    dim->SetTextPos(text_pos);
    return dim;
}

QmDbDim* DimAddAngle(QmDbBlock& block, const CGeLine& one, const CGeLine& other, const CGePoint& arc, double text_pos) {
    auto* dim = Make<QmDbDimAng>(block);
    // No centre is set here, as it follows from the two lines. The arc point then tells which of
    // the angles between them is meant.
    dim->SetLines(one, other);
    dim->SetArcPoint(arc);
    dim->SetTextPos(text_pos);
    return dim;
}
