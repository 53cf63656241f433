/*
 * Creates, stores, shows and edits a point whose mark follows either the drawing or the point
 * itself. EntOwnPointStyle decides which: with it, size and mode are written, read and handed to
 * the display list; without it, they are left out and their property rows are grey. SetStyle
 * raises that flag along with the values. A grip moves the point through SetPoint, which reports
 * one change for the whole position.
 */
#include "entities/point.h"

#include "database/drawing.h"
#include "database/property.h"
#include "database/snap.h"
#include "database/view.h"
#include "foundation/stream.h"

// The block and its drawing must exist, as the header is read at once. The point starts with the
// drawing's current mode and size but without the flag for its own style, so these values count
// only once that flag is set.
QmDbPoint::QmDbPoint(QmDbBlock* block, uint64_t id) : QmDbFigure(block, id) {
    mode = block->drawing->header.pdmode;
    size = block->drawing->header.pdsize;
}

bool QmDbPoint::SaveData(CKwStream& stream) const {
    stream.WriteFloat8("X", x);
    stream.WriteFloat8("Y", y);
    if (Has(EntOwnPointStyle)) {
        stream.WriteFloat8("Point Size", size);
        stream.WriteInt2("Point Mode", static_cast<int16_t>(mode));
    }
    return !stream.HasError();
}

bool QmDbPoint::LoadData(CKwStream& stream) {
    // The entity's flags must be in place before this runs, because EntOwnPointStyle tells whether
    // size and mode follow in the stream. Fields that only versions below 41 have are read and
    // dropped, in their order, so that the reading position stays right for what comes next.
    const int32_t version = stream.file_version;
    // A style that the point referred to.
    if (version < 41) stream.ReadId();
    stream.ReadFloat8(x);
    stream.ReadFloat8(y);
    if (version < 54) stream.ReadFloat8(z);
    if (version < 41) {
        stream.SkipReals(4);
        stream.ReadText(255);
    } else if (Has(EntOwnPointStyle)) {
        stream.ReadFloat8(size);
        mode = stream.ReadInt2();
    }
    return !stream.HasError();
}

const QmPropTable<QmDbEntity>& QmDbPoint::GetProps() const {
    using Point = QmDbPoint;
    static constexpr const char16_t* marks[] = {u"DG_SPT_PIXEL", u"DG_SPT_NONE", u"DG_SPT_PLUS", u"DG_SPT_X",
                                                u"DG_SPT_TICK"};
    static const QmPropFormat mark = {.kind = PropList,
                                      .print = AsWhole.print,
                                      .parse = AsWhole.parse,
                                      .list =
                                          [](QmPropDesc& row, const QmPropOwner&) {
                                              row.choices = {0, 1, 2, 3, 4};
                                          },
                                      .name = NameByKey<marks>};
    const auto bit = [](int32_t mask) { return [mask](auto& point) { return (point.mode & mask) != 0; }; };
    const auto has_border = [](auto& point) { return point.Has(EntHasBorder); };
    const auto grey = GreyIf([](auto& point) { return !point.Has(EntOwnPointStyle); });
    // The table is static and built on the first call, so its row functions take the point as an
    // argument and must not hold on to a particular one. The mode is spread over several rows,
    // each of which masks its own bits; 3107 stands twice, once for the mark bits and once for the
    // whole mode.
    static const QmProps<Point> props(
        u"PROP_PNT", {
                         {3102, AsLength, u"PROP_PNT_X", &Point::x, &Point::SetX},
                         {3103, AsLength, u"PROP_PNT_Y", &Point::y, &Point::SetY},
                         {3035, AsLength, u"PROP_PNT_Z", &Point::z, &Point::SetZ},
                         {3105, AsYesNo, u"PROP_PNT_STYLEOVER", [](auto& point) { return point.Has(EntOwnPointStyle); },
                          [](Point& point, bool on) { point.SetFlag(EntOwnPointStyle, on); }},
                         // The rest of the rows belongs to the point's own style.
                         {3106, AsReal, u"PROP_PNT_SIZE", &Point::size, &Point::SetSize, grey},
                         {3107, mark, u"PROP_PNT_MODE", [](auto& point) { return point.mode & PointMark; },
                          &Point::SetMark, PropRowOnly, grey},
                         {1, AsYesNo, u"PROP_PNT_CIRCLE", bit(PointCircle), &Point::SetCircle, PropRowOnly, grey},
                         {2, AsYesNo, u"PROP_PNT_SQUARE", bit(PointSquare), &Point::SetSquare, PropRowOnly, grey},
                         {3, AsYesNo, u"PROP_PNT_RHOMB", bit(PointDiamond), &Point::SetDiamond, PropRowOnly, grey},
                         {3021, AsYesNo, u"PROP_PNT_FILLED", bit(PointFilled), &Point::SetFilled, PropRowOnly, grey},
                         {3019, AsYesNo, u"PROP_PNT_BORDER", has_border, &Point::SetHasBorder, PropRowOnly, grey},
                         {PropBorderColor(), grey},
                         {3107, "display mode", &Point::mode, &Point::SetMode},
                         {3108, "a filled mark has a border", has_border, &Point::SetHasBorder},
                     });
    return props;
}

void QmDbPoint::SetPoint(const CGePoint& point) {
    static_cast<CGePoint&>(*this) = point;
    Reshaped(3109);
}

void QmDbPoint::SetStyle(int32_t new_mode, double new_size) {
    mode = new_mode;
    size = new_size;
    SetFlag(EntOwnPointStyle, true);
    Reshaped(3105);
}

bool QmDbPoint::GetSnapPoint(QmSnapRequest& request) {
    QmSnapChoice choice(request);
    choice.Add(SnapNode, GetValue());
    return choice.Answer();
}

void QmDbPoint::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    const bool own = Has(EntOwnPointStyle);
    // A point without its own style passes -1 as the mode, because 0 is itself a valid mode.
    view.list.AddPoint(this, GeTransformedPoint(chain, GetValue()), own ? mode : -1, own ? size : 0);
}

bool QmDbPoint::GetGrip(int index, QmGrip& grip) const {
    if (index) return false;
    grip.Set(GetValue(), 0);
    return true;
}

bool QmDbPoint::PutGrip(int index, const CGePoint& point, double, bool) {
    if (index) return false;
    SetPoint(point);
    return true;
}
