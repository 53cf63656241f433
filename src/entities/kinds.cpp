// kinds.cpp: the entity kinds there are. A new one joins with a line here.
#include "database/kinds.h"

#include "annotation/angular.h"
#include "annotation/hatch.h"
#include "annotation/leader.h"
#include "annotation/linear.h"
#include "annotation/ordinate.h"
#include "annotation/radial.h"
#include "entities/arc.h"
#include "entities/bezier.h"
#include "entities/block_ref.h"
#include "entities/circle.h"
#include "entities/custom.h"
#include "entities/ellipse.h"
#include "entities/face.h"
#include "entities/line.h"
#include "entities/multiline.h"
#include "entities/point.h"
#include "entities/polyline.h"
#include "entities/rectangle.h"
#include "entities/viewport.h"
#include "entities/xline.h"
#include "raster/ecw_image.h"
#include "raster/image_ref.h"
#include "terrain/road_plan.h"
#include "terrain/tin_entity.h"
#include "text/arc_text.h"
#include "text/attrib.h"
#include "text/mtext.h"
#include "text/text.h"
#include "text/text_win.h"

#include <algorithm>

// Gives every class a plain function of the same type, which the table can hold where it could not
// hold a constructor. The new entity has the id 0.
template <class T>
static QmDbEntity* Create(QmDbBlock* block) {
    return new T(block, 0);
}

// Each row ties a type number to its names and to the function that creates the matching class.
// The class has to agree with the number, because code elsewhere in these sources casts by kind,
// as EntGetTrack does. Rows may stand in any order for DbFindKind, which compares numbers and
// doesn't index, but a number used twice would only ever lead to its first row.
static constexpr QmEntKind Kinds[] = {
    {EntLine, u"Line", u"PROP_LINE", Create<QmDbLine>},
    {EntPolyline, u"Polyline", u"PROP_PLINE", Create<QmDbPolyline>},
    {EntCircle, u"Circle", u"PROP_CIRCLE", Create<QmDbCircle>},
    {EntArc, u"Arc", u"PROP_ARC", Create<QmDbArc>},
    {EntBlockRef, u"Block Reference", u"PROP_BLKREF", Create<QmDbBlockRef>},
    {EntPoint, u"Point", u"PROP_PNT", Create<QmDbPoint>},
    {EntXline, u"Xline", u"KIND_XLINE", Create<QmDbXline>},
    {EntEllipse, u"Ellipse", u"PROP_ELLIPSE", Create<QmDbEllipse>},
    {EntText, u"Text", u"PROP_TEXT", Create<QmDbText>},
    {EntTextWin, u"WinText", u"PROP_TEXTWIN", Create<QmDbTextWin>},
    {EntViewport, u"Viewport", u"PROP_VPORT", Create<QmDbViewport>},
    {EntAttrib, u"Attribute Definition", u"PROP_ATT", Create<QmDbAttrib>},
    {EntMText, u"MText", u"PROP_MTEXT", Create<QmDbMText>},
    {EntArcText, u"Arc Text", u"PROP_ATEXT", Create<QmDbArcText>},
    {EntBezier, u"Bezier curve", u"PROP_BEZ", Create<QmDbBezier2>},
    {EntFace, u"3D Face", u"KIND_3DFACE", Create<QmDbFace>},
    {EntRect, u"Rectangle", u"PROP_RECT", Create<QmDbRect>},
    {EntMline, u"MLine", u"KIND_MLINE", Create<QmDbMline>},
    {EntDimRot, u"Rotated Dimension", u"KIND_DIM_ROTATED", Create<QmDbDimRot>},
    {EntDimAli, u"Aligned Dimension", u"KIND_DIM_ALIGNED", Create<QmDbDimAli>},
    {EntDimOrd, u"Ordinate Dimension", u"KIND_DIM_ORDINATE", Create<QmDbDimOrd>},
    {EntDimRad, u"Radial Dimension", u"KIND_DIM_RADIAL", Create<QmDbDimRad>},
    {EntDimDia, u"Diametric Dimension", u"KIND_DIM_DIAMETRIC", Create<QmDbDimDia>},
    {EntDimAng, u"Angular Dimension", u"KIND_DIM_ANGULAR", Create<QmDbDimAng>},
    {EntLeader, u"Leader", u"PROP_LEADER", Create<QmDbLeader>},
    {EntRPlan, u"Road Plan", u"PROP_RPLAN", Create<QmDbRPlan>},
    {EntTIN, u"TIN", u"PROP_TIN", Create<QmDbTIN>},
    {EntHatch, u"Hatch", u"PROP_HATCH", Create<QmDbHatch>},
    {EntImageRef, u"Image", u"PROP_IMAGE", Create<QmDbImageRef>},
    {EntEcw, u"ECW image", u"PROP_ECW", Create<QmDbECW>},
    {EntCustom, u"Custom", u"KIND_CUSTOM", Create<QmDbCustom>},
};

// A view of the static table in the order of its rows. Nothing is copied, and it stays valid as
// long as the program runs.
std::span<const QmEntKind> DbGetKinds() { return Kinds; }

// Looks through the rows one by one. EntFace, for example, leads to the row whose function makes a
// QmDbFace. The result points into the table, so callers must not free it.
const QmEntKind* DbFindKind(uint16_t type) {
    const auto found =
        std::find_if(std::begin(Kinds), std::end(Kinds), [=](const QmEntKind& kind) { return kind.type == type; });
    // An unknown number gives null, which callers have to check before they use the row.
    return found == std::end(Kinds) ? nullptr : found;
}
