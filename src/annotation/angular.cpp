/*
 * Computes, edits, draws and stores an angular dimension, given by a centre and two points or by
 * two lines whose crossing is the centre. The defining points and the arc point are what is kept;
 * FindArc derives the arc from them whenever it is needed, running from a start angle through a
 * positive sweep. Update works out the measured angle and the place of the text from that arc, and
 * Regen draws it. Edits of points pass through EditSides, which turns the arc point along with the
 * sides, so that the dimension keeps measuring the same angle.
 */
#include "annotation/angular.h"

#include "annotation/draw.h"
#include "foundation/stream.h"

#include <algorithm>

/* Geometry. */

bool QmDbDimAng::FindArc(Arc& arc) const {
    // An arc point on the centre gives radius 0 and no arc. On failure the arc may be partly
    // filled in, so callers use it after a true answer alone.
    arc.center = center;
    arc.radius = GeDistance(center, arc_point);
    return arc.radius > 0 && (HasTwoLines() ? FindArcBetweenLines(arc) : FindArcBetweenPoints(arc));
}

// The arc point chooses between the two arcs: the ends are swapped when it lies outside the sweep
// from def1 to def2. With def1 at 0°, def2 at 90° and the arc point at 200°, the arc starts at
// def2 and sweeps 270°. Two points in the same direction leave a sweep of 0 and fail.
bool QmDbDimAng::FindArcBetweenPoints(Arc& arc) const {
    CGeArc between;
    if (!GeArcFromCenterStartEnd(center, def1, def2, false, between)) return false;
    const bool there = between.IsPointInSweep(arc_point);
    arc.base1 = there ? def1 : def2;
    arc.base2 = there ? def2 : def1;
    arc.from_second = !there;
    arc.start = GeAngleOfLine(center, arc.base1);
    arc.sweep = GeWrapAngle(GeAngleOfLine(center, arc.base2) - arc.start);
    return arc.sweep > 0;
}

/// Of the four angles between the lines, the one where the arc point is.
bool QmDbDimAng::FindArcBetweenLines(Arc& arc) const {
    // A half of one of the lines as seen from the centre; base is the end of the line where the
    // extension to the arc begins.
    struct Ray {
        double angle;
        CGePoint base;
    } rays[4];
    const auto add = [&](Ray* to, const CGePoint& a, const CGePoint& b) {
        // Lines often end where they meet: the other end tells the direction.
        const double angle = GeAngleOfLine(center, GeDistance(center, a) > GeDistance(center, b) ? a : b);
        // Each direction gets the end that lies farther along it, even when both ends are on the
        // same side of the centre.
        const double da = GeSignedDistAlong(a, center, angle), db = GeSignedDistAlong(b, center, angle);
        to[0] = {angle, da > db ? a : b};
        to[1] = {GeWrapAngle(angle + Pi), da > db ? b : a};
    };
    add(rays, def1, def3);
    add(rays + 2, def2, def4);
    const double at = GeAngleOfLine(center, arc_point);
    // How far the arc point lies past a ray. With rays at 0°, 180°, 60° and 240° and the arc point
    // at 100°, the values are 100, 280, 40 and 220: the smallest picks 60° as the start, the
    // largest 180° as the end, so the sweep is 120°.
    const auto behind = [&](const Ray& ray) { return GeWrapAngle(at - ray.angle); };
    const auto [last, first] = std::minmax_element(std::begin(rays), std::end(rays),
                                                   [&](const Ray& a, const Ray& b) { return behind(a) < behind(b); });
    // The ray that the arc point has passed last, and the one that it comes to next.
    arc.start = last->angle;
    arc.base1 = last->base;
    arc.base2 = first->base;
    // The first two rays belong to the line def1-def3. EditSides needs to know which side the arc
    // starts from to tell whether a turn widens or narrows it.
    arc.from_second = last >= rays + 2;
    arc.sweep = GeWrapAngle(first->angle - last->angle);
    return arc.sweep > 0;
}

/// Between two lines it follows from them, unless they are parallel.
bool QmDbDimAng::FindCenter() {
    return !HasTwoLines() || GeIntersectLineLine({def3, def1}, {def2, def4}, BothInfinite, center);
}

// The centre has to be found before the arc, as radius and angles count from it. Without an arc
// the measurement is 0, while text point and angle keep their former values.
void QmDbDimAng::Update() {
    Arc arc;
    const bool found = FindCenter() && FindArc(arc);
    Mark(DimDegenerate, !found);
    measurement = found ? arc.sweep : 0;
    if (!found) return;

    // Puts the arc point a quarter of the way along at the same radius, so the next search finds
    // the same arc, and its grip stays apart from that of a text in the middle.
    arc_point = arc.PointAt(arc.start + arc.sweep / 4);
    const bool on_arc = 0 <= text_pos && text_pos <= 1;
    Mark(DimTextInside, on_arc);
    double out = arc.start + std::clamp(text_pos, 0.0, 1.0) * arc.sweep;
    text_point = arc.PointAt(out);
    // Beyond the ends it goes on straight.
    const double beyond = text_pos < 0 ? text_pos : text_pos - 1;
    // The distance counts in arc lengths along the tangent: with a length of 40, position 1.25
    // lies 10 past the end and -0.25 lies 10 before the start.
    if (!on_arc) text_point.MovePolar(out + HalfPi, beyond * arc.GetLength());
    angle = GeNormalizeAngle(out + HalfPi);
    if (DimMakeReadable(angle) != angle) out += Pi;
    // Steps half a radius from the text towards its top. For a text on an arc of radius 10 this
    // ends 5 from the centre when the top faces it, and 15 when the text was turned round to be
    // readable.
    Mark(DimFacesCenter, GeDistance(center, GePolarPoint(text_point, out, -arc.radius / 2)) < arc.radius);
}

/* Edits. */

template <class Edit>
void QmDbDimAng::EditSides(Edit edit) {
    // Takes the directions of both sides before and after the edit and moves the arc point by
    // their turn. Without an arc before, or a centre after, just the edit itself is done.
    const auto get_side = [this](const CGePoint& line_start, const CGePoint& end) {
        return GeAngleOfLine(HasTwoLines() ? line_start : center, end);
    };
    Arc arc;
    const bool has_arc = !Is(DimDegenerate) && FindArc(arc);
    const CGePoint old_center = center;
    const double side1 = get_side(def3, def1), side2 = get_side(def4, def2);
    edit();
    if (!has_arc || !FindCenter()) return;
    // The remainder takes the short way round, so a side going from 359° to 1° has turned by 2°,
    // not by -358°.
    const double turn1 = std::remainder(get_side(def3, def1) - side1, TwoPi),
                 turn2 = std::remainder(get_side(def4, def2) - side2, TwoPi);
    // Only the arc point has moved, and chooses its angle.
    if (center == old_center && turn1 == 0 && turn2 == 0) return;

    // The middle moves by the mean of both turns. With an arc from 0° to 90° whose end turns by
    // 20°, the middle goes from 45° to 55°, which is half of the new 110°.
    double middle = arc.start + arc.sweep / 2 + (turn1 + turn2) / 2;
    const double sweep = arc.sweep + (arc.from_second ? turn1 - turn2 : turn2 - turn1);
    // Lines that have turned past one another meet on the other side.
    if (HasTwoLines() && sweep > Pi) middle += Pi;
    // Centre and arc point are both taken after the edit, so a stretch that moved either of them
    // changes the radius too.
    arc_point = GePolarPoint(center, middle, GeDistance(center, arc_point));
}

bool QmDbDimAng::SetPoint(CGePoint QmDimValue::*which, const CGePoint& point, int32_t property) {
    EditSides([&] { this->*which = point; });
    Edited(property);
    return true;
}

void QmDbDimAng::Stretch(const CGePoint& by) {
    // All points move within one edit, so the turns of both sides are taken together and not point
    // by point.
    EditSides([&] { StretchPoints(by); });
    Edited();
}

void QmDbDimAng::SetLines(const CGeLine& one, const CGeLine& other) {
    // Marked first, so that the points are set on a dimension that already counts as one between
    // two lines. One line is def3 to def1, the other def4 to def2.
    Mark(DimTwoLines, true);
    SetDef3(one.start);
    SetDef1(one.end);
    SetDef4(other.start);
    SetDef2(other.end);
}

// The limit for the text position in arc lengths, itself excluded.
constexpr double MostTextPos = 10;

bool QmDbDimAng::SetTextPos(double value) {
    // Written as a negation so that a NaN is refused too; the old position then stays.
    if (!(std::fabs(value) < MostTextPos)) return false;
    text_pos = value;
    Edited(4034);
    return true;
}

// The reverse of what Update does with text_pos: inside the sweep the share of the angle, outside
// it the straight distance from the nearer side's end in arc lengths.
bool QmDbDimAng::SetTextPosFromPoint(const CGePoint& point, double tolerance) {
    Arc arc;
    if (Is(DimDegenerate) || !FindArc(arc)) return false;
    const double turn = GeWrapAngle(GeAngleOfLine(center, point) - arc.start);
    double value = turn / arc.sweep;
    if (turn > arc.sweep) {
        // The arc runs counterclockwise, so seen from the centre through its middle the start is
        // on the right, and points there get negative positions.
        const bool is_before = GeClassifyPointToSegment({center, arc.GetMidPoint()}, point) == RightOfSegment;
        value = is_before ? -GeDistance(arc.GetStartPoint(), point) / arc.GetLength()
                          : 1 + GeDistance(arc.GetEndPoint(), point) / arc.GetLength();
    } else if (tolerance != 0 && GeDistance(arc.GetMidPoint(), point) < GetCatch(tolerance)) {
        value = 0.5;
    }
    // A point very far away is held at 9.999, since SetTextPos would refuse 10.
    constexpr double most = MostTextPos - 0.001;
    return SetTextPos(std::clamp(value, -most, most));
}

void QmDbDimAng::ShowExtension(QmDimMark hidden, bool on, int32_t property) {
    // What is stored is that the line is hidden, hence the negation.
    Mark(hidden, !on);
    Edited(property);
}

/// What came first on the arc is last in a mirror.
void QmDbDimAng::SwapEnds() {
    const bool hidden1 = Is(DimNoExtension1), hidden2 = Is(DimNoExtension2);
    Mark(DimNoExtension1, hidden2);
    Mark(DimNoExtension2, hidden1);
    // Position 0.2 becomes 0.8, and -0.25 becomes 1.25. The defining points need no swap, because
    // FindArc sorts them anew.
    text_pos = 1 - text_pos;
}

void QmDbDimAng::Scale(const CGePoint& base, double sx, double sy) {
    // Just one negative factor mirrors the picture; two together amount to a half turn, which
    // keeps the order of the ends.
    if ((sx < 0) != (sy < 0)) SwapEnds();
    QmDbDim::Scale(base, sx, sy);
}

void QmDbDimAng::Mirror(const CGePoint& a, const CGePoint& b) {
    SwapEnds();
    QmDbDim::Mirror(a, b);
}

/* Grips. */

std::span<CGePoint QmDimValue::*const> QmDbDimAng::GetGripPoints() const {
    using V = QmDimValue;
    // The place in these lists is the grip's index, for reading and for moving alike. Between
    // lines the centre has no grip, as it follows from them.
    static constexpr CGePoint V::*lines[] = {&V::def1, &V::def3, &V::def2, &V::def4, &V::arc_point, &V::text_point};
    static constexpr CGePoint V::*points[] = {&V::center, &V::def1, &V::def2, &V::arc_point, &V::text_point};
    return HasTwoLines() ? std::span<CGePoint V::*const>(lines) : points;
}

bool QmDbDimAng::GetGrip(int index, QmGrip& grip) const {
    const auto points = GetGripPoints();
    if (index < 0 || static_cast<size_t>(index) >= points.size()) return false;
    grip.Set(this->*points[static_cast<size_t>(index)], 0);
    return true;
}

bool QmDbDimAng::PutGrip(int index, const CGePoint& point, double, bool) {
    using V = QmDimValue;
    const auto points = GetGripPoints();
    if (index < 0 || static_cast<size_t>(index) >= points.size()) return false;
    CGePoint V::*const which = points[static_cast<size_t>(index)];
    // The text point is computed, so dragging it changes the text position instead.
    if (which == &V::text_point) return SetTextPosFromPoint(point);
    constexpr CGePoint V::*setters[] = {&V::center, &V::def1, &V::def2, &V::def3, &V::def4, &V::arc_point};
    // The order of the setters fixes the number reported: 4041 for the centre, 4042 for def1, up
    // to 4046 for the arc point.
    constexpr int32_t first = 4041;
    return SetPoint(which, point,
                    first + static_cast<int32_t>(std::find(std::begin(setters), std::end(setters), which) - setters));
}

/* The picture. */

QmDimLabel QmDbDimAng::PlaceLabel(const Arc& arc) const {
    const QmDimSettings& set = style->set;
    QmDimLabel label = MakeLabel();
    double above = label.gap;
    if (!set.text_above) {
        // Half the height below the text point, so that the text is centred on the line, which
        // Regen then interrupts.
        above = -label.height / 2;
    } else if (set.text_gap < 0) {
        above = 1.9 * label.gap;
    } else if (Is(DimFacesCenter)) {
        // The arc comes up at both ends of the text.
        const double half = label.GetLength() / 2;
        // With radius 10 and half a text length of 6 the arc rises by 10 - 8 = 2, to which the gap
        // is added before the factor. A text longer than the diameter would make the root
        // negative, so the rise is then held at the full radius.
        above = 1.1 * (arc.radius - std::sqrt(std::max(arc.radius * arc.radius - half * half, 0.0)) + label.gap);
    }
    label.Place(text_point, set.text_horizontal ? 0 : DimMakeReadable(angle), {label.width / 2, -above});
    return label;
}

/// Adds what of a chain of points lies outside the frame of the text.
static void AddCut(QmDimPainter& painter, const QmDimLabel& label, const std::vector<CGePoint>& points) {
    // The piece being collected. It is closed where the chain enters the frame, and a single point
    // left over is dropped.
    std::vector<CGePoint> piece;
    const auto end = [&] {
        if (piece.size() > 1) painter.AddLine(piece);
        piece.clear();
    };
    for (size_t i = 1; i < points.size(); ++i) {
        const CGeLine side(points[i - 1], points[i]);
        // Shares of the side where it enters and leaves the frame. With 0.25 and 0.75 one piece
        // ends at the first quarter and the next begins at the last; a side wholly inside adds
        // nothing.
        double enter = 1, leave = 1;
        const bool cut = label.Cuts(side, enter, leave);
        if (piece.empty() && (!cut || enter > 0)) piece.push_back(side.start);
        if (cut) {
            if (enter > 0) piece.push_back(side.PointAt(enter));
            end();
            if (leave < 1) piece.push_back(side.PointAt(leave));
        }
        if (!cut || leave < 1) piece.push_back(side.end);
    }
    end();
}

void QmDbDimAng::Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    QmDimPainter painter(*this, view, chain, preview);
    Arc arc;
    // Without an arc a straight line between the two points is drawn, so the dimension does not
    // vanish from the picture.
    if (Is(DimDegenerate) || !FindArc(arc)) {
        painter.AddLine(def1, def2);
        return painter.DrawLines(DimLinePart);
    }
    const QmDimLabel label = PlaceLabel(arc);
    painter.DrawLabel(label);

    const CGePoint start = arc.GetStartPoint(), end = arc.GetEndPoint();
    const double room1 = GetArrowRoom(0), room2 = GetArrowRoom(1), pull1 = GetArrowPull(0), pull2 = GetArrowPull(1);
    const double end_angle = arc.start + arc.sweep;
    // Arrows go outside when two and a half times their room exceeds the arc: two arrows of 3 need
    // 15, too much for a length of 14.
    const bool outside = (room1 + room2) * 2.5 > arc.GetLength();
    double direction1 = arc.start - HalfPi, direction2 = end_angle + HalfPi;
    CGeArc shown = arc;
    if (outside) {
        painter.AddLine(GePolarPoint(start, direction1, pull1), GePolarPoint(start, direction1, 2 * room1));
        painter.AddLine(GePolarPoint(end, direction2, pull2), GePolarPoint(end, direction2, 2 * room2));
    } else {
        // Lengths along the arc become angles by dividing by the radius. Both ends give way to
        // their arrows, so the sweep loses both pulls.
        shown.start += pull1 / arc.radius;
        shown.sweep -= (pull1 + pull2) / arc.radius;
        // An inner arrow follows the chord from its tip to the point on the arc one room further
        // on, instead of the tangent.
        direction1 = GeAngleOfLine(start, arc.PointAt(arc.start + room1 / arc.radius));
        direction2 = GeAngleOfLine(end, arc.PointAt(end_angle - room2 / arc.radius));
    }
    std::vector<CGePoint> points;
    // About one step for each 3°, but at least 5: a right angle asks for 30.
    shown.GetPoints(std::max(static_cast<int>(arc.sweep * 60 / Pi), 5), points);
    AddCut(painter, label, points);
    painter.DrawLines(DimLinePart);

    constexpr double hair = 0.0001;
    // The first mark belongs to the start of the arc, whichever point that is. No extension is
    // drawn when its base already lies on the arc's end.
    if (!Is(DimNoExtension1) && !GeIsNearPoint(arc.base1, start, hair)) painter.AddExtension(arc.base1, start);
    if (!Is(DimNoExtension2) && !GeIsNearPoint(arc.base2, end, hair)) painter.AddExtension(arc.base2, end);
    painter.DrawLines(DimExtensionPart);

    painter.DrawArrow(0, start, direction1);
    painter.DrawArrow(1, end, direction2);
}

/* Files. */

void QmDbDimAng::SavePoints(CKwStream& stream) const {
    // Between lines the centre is left out, since Update finds it again. LoadPoints reads the
    // points in this same order.
    if (!HasTwoLines()) DimSavePoint(stream, "Center X", "Center Y", center);
    DimSavePoint(stream, "def.point1 X", "def.point1 Y", def1);
    DimSavePoint(stream, "def.point2 X", "def.point2 Y", def2);
    if (HasTwoLines()) {
        DimSavePoint(stream, "def.point3 X", "def.point3 Y", def3);
        DimSavePoint(stream, "def.point4 X", "def.point4 Y", def4);
    }
    DimSavePoint(stream, "Arc point X", "Arc point Y", arc_point);
    stream.WriteFloat8("Text position", text_pos);
}

void QmDbDimAng::LoadPoints(CKwStream& stream) {
    if (stream.file_version < 53)
        LoadOldPoints(stream);
    else if (HasTwoLines())
        DimLoadPoints(stream, {&def1, &def2, &def3, &def4, &arc_point});
    else
        DimLoadPoints(stream, {&center, &def1, &def2, &arc_point});
    stream.ReadFloat8(text_pos);
    // An unusable position, NaN included, puts the text in the middle.
    if (!(std::fabs(text_pos) < MostTextPos)) text_pos = 0.5;
    LoadOldZ(stream);
}

/// Four points, a side and a radius.
void QmDbDimAng::LoadOldPoints(CKwStream& stream) {
    CGePoint p, q, r, s;
    DimLoadPoints(stream, {&p, &q, &r, &s});
    // These values are read in both cases, used or not, to keep the stream in step for what
    // follows.
    const bool from_first = stream.ReadInt1() != 0;
    double radius = 0;
    stream.ReadFloat8(radius);
    stream.SkipReals(2);
    def1 = q;
    def2 = s;
    if (HasTwoLines()) {
        def3 = p;
        def4 = r;
        GeIntersectLineLine({p, q}, {r, s}, BothInfinite, center);
        arc_point = center + CGePoint(radius, 0);
        return;
    }
    center = p;
    // The side says which point the arc starts from. With q at 0° and s at 90°, the arc point goes
    // to 45° when it starts at q, and to 225° when it starts at s.
    const double from = GeAngleOfLine(p, from_first ? q : s), to = GeAngleOfLine(p, from_first ? s : q);
    arc_point = GePolarPoint(p, from + GeWrapAngle(to - from) / 2, radius);
}

/* Properties. */

const QmPropTable<QmDbEntity>& QmDbDimAng::GetProps() const {
    using A = QmDbDimAng;
    using V = QmDimValue;
    constexpr auto x = &CGePoint::x, y = &CGePoint::y;
    using Rows = std::vector<QmProp<A>>;
    const auto get = [](CGePoint V::*point, double CGePoint::*axis) {
        return [=](auto& dim) { return dim.GetValue().*point.*axis; };
    };
    // The host hears of the very number that was changed.
    const auto put = [](int32_t id, CGePoint V::*point, double CGePoint::*axis) {
        // Captured by value, because the functions live on in the static tables after this call
        // has returned. Going through SetPoint lets the arc follow an edit of one coordinate.
        return [=](A& dim, double value) {
            CGePoint at = dim.*point;
            at.*axis = value;
            return dim.SetPoint(point, at, id);
        };
    };
    const auto row = [&](int32_t id, const char16_t* key, CGePoint V::*point, double CGePoint::*axis) {
        return QmProp<A>(id, AsReal, key, get(point, axis), put(id, point, axis));
    };
    const auto join = [](std::initializer_list<Rows> parts) {
        Rows all;
        for (const Rows& part : parts) all.insert(all.end(), part.begin(), part.end());
        return all;
    };
    const auto is = [](QmDimMark mark) { return [=](auto& dim) { return dim.Is(mark); }; };
    const auto is_not = [](QmDimMark mark) { return [=](auto& dim) { return !dim.Is(mark); }; };
    const auto radius = [](auto& dim) { return GeDistance(dim.center, dim.arc_point); };
    const auto rest = [&] {
        // The rows that both tables share. The radius has no setter, and 4021 to 4026 reach the
        // same points as other rows but report their own numbers.
        return Rows{
            row(4029, u"PROP_DIM_APX", &V::arc_point, x),
            row(4030, u"PROP_DIM_APY", &V::arc_point, y),
            {4031, AsYesNo, u"PROP_DIM_EXT1", is_not(DimNoExtension1), &A::SetExtension1},
            {4032, AsYesNo, u"PROP_DIM_EXT2", is_not(DimNoExtension2), &A::SetExtension2},
            {4033, AsReal, u"PROP_DIM_RAD", radius},
            {4034, AsReal, u"PROP_DIM_TPOS", &V::text_pos, &A::SetTextPos},
            PropZ(),
            {4003, AsPlainText, u"PROP_DIM_MEAS", [](auto& dim) { return dim.GetShownText(); }, nullptr, PropRowOnly},
            {4003, "measured angle", &V::measurement},
            DimTextRow(),
            {4011, "defined by a centre and two points", is_not(DimTwoLines)},
            {4012, "defined by two lines", is(DimTwoLines)},
            {4021, "the same as 4015", get(&V::def1, x), put(4021, &V::def1, x)},
            {4022, "the same as 4016", get(&V::def1, y), put(4022, &V::def1, y)},
            {4025, "the same as 4017", get(&V::def2, x), put(4025, &V::def2, x)},
            {4026, "the same as 4018", get(&V::def2, y), put(4026, &V::def2, y)},
        };
    };
    // Built once, at the first call, and shared by all dimensions, so nothing in it may depend on
    // the one at hand.
    static const QmProps<A> between_points(
        u"PROP_DIM",
        join({{DimStyleRow(), row(4013, u"PROP_DIM_CPX", &V::center, x), row(4014, u"PROP_DIM_CPY", &V::center, y),
               row(4015, u"PROP_DIM_DP1X", &V::def1, x), row(4016, u"PROP_DIM_DP1Y", &V::def1, y),
               row(4017, u"PROP_DIM_DP2X", &V::def2, x), row(4018, u"PROP_DIM_DP2Y", &V::def2, y)},
              rest()}));
    // Here the centre can be read but not set, because the lines decide it.
    static const QmProps<A> between_lines(
        u"PROP_DIM",
        join({{DimStyleRow(), row(4015, u"PROP_DIM_V11X", &V::def1, x), row(4016, u"PROP_DIM_V11Y", &V::def1, y),
               row(4023, u"PROP_DIM_V12X", &V::def3, x), row(4024, u"PROP_DIM_V12Y", &V::def3, y),
               row(4017, u"PROP_DIM_V21X", &V::def2, x), row(4018, u"PROP_DIM_V21Y", &V::def2, y),
               row(4027, u"PROP_DIM_V22X", &V::def4, x), row(4028, u"PROP_DIM_V22Y", &V::def4, y)},
              rest(),
              {{4013, "centre X", get(&V::center, x)}, {4014, "centre Y", get(&V::center, y)}}}));
    return HasTwoLines() ? between_lines : between_points;
}
