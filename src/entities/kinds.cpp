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

template <class T>
static QmDbEntity* Create(QmDbBlock* block) {
    return new T(block, 0);
}

static constexpr QmEntKind Kinds[] = {
    {EntLine, u"Line", Create<QmDbLine>},
    {EntPolyline, u"Polyline", Create<QmDbPolyline>},
    {EntCircle, u"Circle", Create<QmDbCircle>},
    {EntArc, u"Arc", Create<QmDbArc>},
    {EntBlockRef, u"Block Reference", Create<QmDbBlockRef>},
    {EntPoint, u"Point", Create<QmDbPoint>},
    {EntXline, u"Xline", Create<QmDbXline>},
    {EntEllipse, u"Ellipse", Create<QmDbEllipse>},
    {EntText, u"Text", Create<QmDbText>},
    {EntTextWin, u"WinText", Create<QmDbTextWin>},
    {EntViewport, u"Viewport", Create<QmDbViewport>},
    {EntAttrib, u"Attribute Definition", Create<QmDbAttrib>},
    {EntMText, u"MText", Create<QmDbMText>},
    {EntArcText, u"Arc Text", Create<QmDbArcText>},
    {EntBezier, u"Bezier curve", Create<QmDbBezier2>},
    {EntFace, u"3D Face", Create<QmDbFace>},
    {EntRect, u"Rectangle", Create<QmDbRect>},
    {EntMline, u"MLine", Create<QmDbMline>},
    {EntDimRot, u"Rotated Dimension", Create<QmDbDimRot>},
    {EntDimAli, u"Aligned Dimension", Create<QmDbDimAli>},
    {EntDimOrd, u"Ordinate Dimension", Create<QmDbDimOrd>},
    {EntDimRad, u"Radial Dimension", Create<QmDbDimRad>},
    {EntDimDia, u"Diametric Dimension", Create<QmDbDimDia>},
    {EntDimAng, u"Angular Dimension", Create<QmDbDimAng>},
    {EntLeader, u"Leader", Create<QmDbLeader>},
    {EntRPlan, u"Road Plan", Create<QmDbRPlan>},
    {EntTIN, u"TIN", Create<QmDbTIN>},
    {EntHatch, u"Hatch", Create<QmDbHatch>},
    {EntImageRef, u"Image", Create<QmDbImageRef>},
    {EntEcw, u"ECW image", Create<QmDbECW>},
    {EntCustom, u"Custom", Create<QmDbCustom>},
};

std::span<const QmEntKind> DbGetKinds() { return Kinds; }

const QmEntKind* DbFindKind(uint16_t type) {
    const auto found =
        std::find_if(std::begin(Kinds), std::end(Kinds), [=](const QmEntKind& kind) { return kind.type == type; });
    return found == std::end(Kinds) ? nullptr : found;
}
