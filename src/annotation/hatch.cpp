/*
 * Keeps an area made of closed loops and fills it solid or with strokes worked out from the lines
 * of a pattern. All loops share one list of points, which `sizes` cuts up in order, so the two
 * must change together. The loops are either the hatch's own or taken from entities that it
 * follows; `Update` takes those outlines first and then fills, but leaves the filling for later
 * during a preview. Edits of shape or pattern call `Refill`, and `Regen` and `Explode` use the
 * strokes, or the outline where there are none. After loading, `ResolveIds` must turn the stored
 * ids into followed entities.
 */
#include "annotation/hatch.h"

#include "database/property.h"
#include "database/view.h"
#include "display/shape.h"
#include "entities/arc.h"
#include "entities/circle.h"
#include "entities/ellipse.h"
#include "entities/line.h"
#include "entities/polyline.h"
#include "entities/rectangle.h"
#include "foundation/engine.h"
#include "foundation/language.h"
#include "foundation/options.h"
#include "foundation/stream.h"

/* The area. */

void QmHatchArea::Move(double dx, double dy) {
    for (CGePoint& point : points) point.Move(dx, dy);
}
void QmHatchArea::Rotate(const CGePoint& center, double angle) {
    for (CGePoint& point : points) point.Rotate(center, angle);
}
void QmHatchArea::Scale(const CGePoint& base, double sx, double sy) {
    for (CGePoint& point : points) point.Scale(base, sx, sy);
}
void QmHatchArea::Mirror(const CGePoint& a, const CGePoint& b) {
    for (CGePoint& point : points) point.Mirror(a, b);
}

CGeRect QmHatchArea::GetExtents() const {
    if (points.size() < 3) return {};
    // Starts at the first point, so that the origin isn't taken in by mistake.
    CGeRect box(points.front(), points.front());
    for (const CGePoint& point : points) box.AddPoint(point);
    return box;
}

// The middles of the edges, weighted by length, so that extra points on a straight edge don't pull
// it. For a rectangle from (10,10) to (14,12) the sum is (24,12) over a length of 12, which gives
// (12,11). It starts with the last point as the one before, which brings in the closing edge.
CGePoint QmHatchArea::GetCentroid() const {
    if (points.empty()) return {};
    // Seen from the first point, so that nothing is lost far from the origin.
    const CGePoint first = points.front();
    CGePoint sum, before = points.back();
    double total = 0;
    for (const CGePoint& point : points) {
        const double length = GeDistance(before, point);
        sum = sum + (GeMidPoint(before, point) - first) * length;
        total += length;
        before = point;
    }
    // The length is 0 when all points coincide; then any of them will do.
    return total > 0 ? first + sum * (1 / total) : first;
}

// A loop of fewer than three points encloses nothing and is dropped without a word. `AddOutline`
// compares the number of loops to notice that.
void QmHatchArea::AddLoop(const std::vector<CGePoint>& loop) {
    if (loop.size() < 3) return;
    points.insert(points.end(), loop.begin(), loop.end());
    sizes.push_back(static_cast<uint32_t>(loop.size()));
}

/* Files. */

bool QmDbHatch::SaveData(CKwStream& stream) const {
    stream.WriteText("Name of hatch pattern", pattern_name);
    // One that only could follow entities has points of its own, and so has one whose entities will not be in the file.
    const bool are_saved =
        std::all_of(followed.begin(), followed.end(), [](const QmDbEntity* entity) { return entity->IsInDrawing(); });
    // With an update pending, the outlines are tried first. If an entity has stopped being a
    // closed shape, naming it in the file would make `ResolveIds` fail on loading, so the points
    // are written instead.
    const bool follows = Follows() && are_saved && (!Has(EntNeedsUpdate) || FindOutlines().has_value());
    // `LoadData` reads the same fields in the same order and widths. This flag decides whether ids
    // or points end the record.
    stream.WriteInt1("bAssociative", follows);
    stream.WriteInt1("Solid fill", solid);
    stream.WriteInt1("Style", style);
    stream.WriteInt1("Pattern type", pattern_type);
    stream.WriteFloat8("Pattern size", HatGetSize(pattern));
    stream.WriteFloat8("Rotation angle", pattern_angle);
    stream.WriteFloat8("Scale", pattern_scale);
    stream.WriteInt1("Number of pattern lines", static_cast<uint8_t>(pattern.size()));
    for (const QmHatchPatternLine& line : pattern) {
        stream.WriteFloat8("Line angle", line.angle);
        stream.WriteFloat8("Line x0", line.x0);
        stream.WriteFloat8("Line y0", line.y0);
        stream.WriteFloat8("Line dx", line.dx);
        stream.WriteFloat8("Line dy", line.dy);
        stream.WriteFloat8("total dashes length", line.GetTotal());
        stream.WriteInt2("Num of dashes in a line", static_cast<int16_t>(line.dash_count));
        for (size_t i = 0; i < line.dash_count; ++i) stream.WriteFloat8("Dash length", line.dashes[i]);
    }
    if (follows) {
        stream.WriteInt2("Number of boundary entities", static_cast<int16_t>(followed.size()));
        for (const QmDbEntity* entity : followed) stream.WriteInt8("Boundary entity", static_cast<int64_t>(entity->id));
        return !stream.HasError();
    }
    stream.WriteInt4("Number of boundary vertices", static_cast<int32_t>(points.size()));
    for (const CGePoint& point : points) {
        stream.WriteFloat8("ver X", point.x);
        stream.WriteFloat8("ver Y", point.y);
    }
    stream.WriteInt2("Number of boundary paths", static_cast<int16_t>(sizes.size()));
    for (const uint32_t size : sizes) stream.WriteInt4("Path size", static_cast<int32_t>(size));
    return !stream.HasError();
}

/// A number of items; one that can't be right is an error, and 0.
static int32_t ReadSmallCount(CKwStream& stream, int32_t count, int32_t most) {
    if (0 <= count && count <= most) return count;
    stream.SetError();
    return 0;
}

static QmHatchPatternLine ReadPatternLine(CKwStream& stream) {
    QmHatchPatternLine line;
    for (double* const value : {&line.angle, &line.x0, &line.y0, &line.dx, &line.dy}) stream.ReadFloat8(*value);
    // The sum of the dashes.
    stream.SkipReals(1);
    // The count bounds the writes into `dashes`, so one outside 0 to MaxDashes sets the error and
    // becomes 0 before the loop runs.
    line.dash_count =
        static_cast<uint16_t>(ReadSmallCount(stream, stream.ReadInt2(), int32_t{QmHatchPatternLine::MaxDashes}));
    for (size_t i = 0; i < line.dash_count; ++i) stream.ReadFloat8(line.dashes[i]);
    return line;
}

bool QmDbHatch::LoadData(CKwStream& stream) {
    const std::u16string name = stream.ReadText(MaxName);
    associative = stream.ReadInt1();
    solid = stream.ReadInt1();
    style = stream.ReadInt1();
    pattern_type = stream.ReadInt1();
    // The pattern's size.
    stream.SkipReals(1);
    stream.ReadFloat8(pattern_angle);
    stream.ReadFloat8(pattern_scale);
    // Put this way round, the test also catches a scale that is not a number, besides 0 and
    // negative ones.
    if (!(pattern_scale > 0)) pattern_scale = 1;
    wanted_scale = pattern_scale;
    // Files before 54 have a height here, which must be read to keep the following fields in step.
    if (stream.file_version < 54) stream.ReadFloat8(z);
    const int32_t lines = ReadSmallCount(stream, stream.ReadInt1(), INT8_MAX);
    for (int32_t i = 0; i < lines && !stream.HasError(); ++i) pattern.push_back(ReadPatternLine(stream));
    // Comes after the lines are read, since for a solid hatch, by flag or by name, it throws them
    // away.
    SetPatternName(name);

    if (associative) {
        // Only the ids are kept until `ResolveIds` looks them up. The cast brings back counts
        // above 32767: 40000 is read as -25536 and becomes 40000 again.
        const auto count = static_cast<uint16_t>(stream.ReadInt2());
        for (uint16_t i = 0; i < count && !stream.HasError(); ++i) followed_ids.push_back(stream.ReadId());
    } else {
        // Two coordinates of 8 bytes each.
        constexpr uint32_t point_size = 16;
        const uint32_t count = stream.ReadCount(point_size);
        for (uint32_t i = 0; i < count && !stream.HasError(); ++i) {
            CGePoint point;
            stream.ReadFloat8(point.x);
            stream.ReadFloat8(point.y);
            points.push_back(point);
        }
        uint64_t left = points.size();
        const auto loops = static_cast<uint16_t>(stream.ReadInt2());
        for (uint16_t i = 0; i < loops && !stream.HasError(); ++i) {
            const auto size = static_cast<uint32_t>(stream.ReadInt4());
            // The loops may not claim more points than were read: with 10 points and sizes 4 and
            // 7, the second finds only 6 left. A negative size turns into a huge one here and
            // fails as well. `left` wraps then, but the error ends the loop.
            if (size > left) stream.SetError();
            left -= size;
            sizes.push_back(size);
        }
    }
    Refill();
    return !stream.HasError();
}

void QmDbHatch::CopyValue(const QmDbEntity& source) {
    QmDbFigure::CopyValue(source);
    const auto& other = static_cast<const QmDbHatch&>(source);
    pattern_name = other.pattern_name;
    pattern = other.pattern;
    pattern_scale = other.pattern_scale;
    // Both scales are needed, because `Fill` starts from the wanted one each time and may settle
    // on another.
    wanted_scale = other.wanted_scale;
    pattern_angle = other.pattern_angle;
    solid = other.solid;
    style = other.style;
    pattern_type = other.pattern_type;
    // The copy stays where the entities of the other one are now.
    StopFollowing();
    // Has to follow `StopFollowing`, which writes this hatch's own current area into the same
    // points. `GetArea` also covers a source whose update is still pending.
    QmHatchArea::operator=(other.GetArea());
    Refill();
}

/* Properties. */

static const QmPropFormat AsPatternName = {PropHatchPattern, PrintLike<AsPlainText>, ParseLike<AsPlainText>};

/// It can only be ended.
static const QmPropFormat AsAssociativity = {
    PropAssociativity,
    [](const QmPropExchange& value, const QmPropOwner& owner) { return AsYesNo.print(value, owner); },
    [](std::u16string_view, const QmPropOwner&, QmPropExchange& value) {
        // The text isn't looked at. Whatever is entered means no, as the setter refuses yes
        // anyway.
        value.cell = value.Bool;
        value.flag = false;
        return true;
    },
    [](QmPropDesc& row, const QmPropOwner& owner) { AsYesNo.describe(row, owner); },
};

const QmPropTable<QmDbEntity>& QmDbHatch::GetProps() const {
    using H = QmDbHatch;
    // Makes a getter for one member of whichever line property 3642 has chosen.
    const auto of_line = [](auto member) { return [member](auto& hatch) { return hatch.GetShownLine().*member; }; };
    using L = QmHatchPatternLine;
    const auto list = [&] {
        std::vector<QmProp<H>> lines = {
            {3631, AsPatternName, u"PROP_HATCH_NAME", &H::GetPatternName,
             [](H& hatch, const std::u16string& name) {
                 // The solid entry needs no pattern file; any other name is looked up in the
                 // engine's, and fails if it isn't found there.
                 if (!name.ends_with(u"*SOLID*")) return hatch.LoadPattern(KwEngine().hatch_file, name);
                 hatch.SetSolid();
                 return true;
             },
             PropHostReads},
            {3634, AsTurn, u"PROP_HATCH_ANGLE", &H::pattern_angle, &H::SetPatternAngle, GreyIf(&H::solid)},
            {3633, AsReal, u"PROP_HATCH_SCALE", &H::pattern_scale, &H::SetPatternScale, GreyIf(&H::solid)},
            {3636, AsAssociativity, u"PROP_HATCH_ASSOC", &H::associative,
             [](H& hatch, bool on) {
                 if (on) return false;
                 // Remembered first, because `StopFollowing` clears the flag. Without it, an event
                 // would be sent even when nothing had been ended.
                 const bool tells = hatch.associative;
                 hatch.StopFollowing();
                 if (tells) hatch.Changed(3636);
                 return true;
             },
             LockedIf([](auto& hatch) { return !hatch.associative; })},
            {3632, "definition of the pattern",
             [](auto& hatch) {
                 bool complete;
                 return HatFormatPattern(hatch.pattern, complete);
             }},
            {3635, "size of the pattern", [](auto& hatch) { return HatGetSize(hatch.pattern); }},
            {3637, "filled with its colour; can only be set", &H::solid,
             [](H& hatch, bool on) {
                 // Switching it off is refused: only a new pattern ends a solid filling.
                 if (on) hatch.SetSolid();
                 return on;
             }},
            {3638, "the pattern has no name", [](auto& hatch) { return hatch.IsCustom(); }},
            {3639, "number of points", [](auto& hatch) { return hatch.points.size(); }},
            {3640, "number of loops", [](auto& hatch) { return hatch.sizes.size(); }},
            {3641, "number of lines of the pattern", [](auto& hatch) { return hatch.pattern.size(); }},
            {3642, "the line of the pattern, from 0, that the following ones are about",
             [](auto& hatch) { return hatch.shown_line; }, &H::ShowLine, PropSilent},
            {3651, "angle of the line", of_line(&L::angle)},
            {3652, "a point on it, X", of_line(&L::x0)},
            {3653, "a point on it, Y", of_line(&L::y0)},
            {3654, "shift of the next one along the line", of_line(&L::dx)},
            {3655, "distance of the next one", of_line(&L::dy)},
            {3656, "number of its dashes", of_line(&L::dash_count)},
        };
        // One property for each possible dash, numbered on from 3657, however many the shown line
        // really has.
        for (int32_t i = 0; i < int32_t{L::MaxDashes}; ++i)
            lines.push_back({3657 + i, "length of a dash; gaps are negative",
                             [i](auto& hatch) { return hatch.GetShownLine().dashes[i]; }});
        return lines;
    };
    // Built at the first call and shared by all hatches, which is why the getters are handed the
    // hatch and capture none.
    static const QmProps<H> props(u"PROP_HATCH", list());
    return props;
}

QmHatchPatternLine QmDbHatch::GetShownLine() const {
    // The pattern may have become shorter since `ShowLine` checked the index; then a default line
    // is shown.
    return shown_line < pattern.size() ? pattern[shown_line] : QmHatchPatternLine();
}

bool QmDbHatch::ShowLine(int32_t index) {
    if (index < 0 || static_cast<size_t>(index) >= pattern.size()) return false;
    shown_line = static_cast<uint32_t>(index);
    return true;
}

/* In views. */

void QmDbHatch::Fill() {
    // Cleared before the early return too. To `Regen` and `Explode`, no strokes means a filled
    // area.
    strokes.clear();
    const double size = HatGetSize(pattern);
    if (solid || points.empty() || !(size > 0)) return;
    // Neither a few lines nor a grey: from 3 to 5000 times the pattern.
    pattern_scale = wanted_scale;
    const CGeRect box = GetExtents();
    const double extent = std::max(box.GetWidth(), box.GetHeight()), repeats = extent / (size * pattern_scale);
    // With an extent of 100 and a pattern of size 1, a scale of 50 repeats only twice and becomes
    // 33.3, while 0.01 would repeat 10000 times and becomes 0.02. `wanted_scale` is left alone, so
    // the user's scale returns once the area suits it.
    const double fitting = extent / size / std::clamp(repeats, 3.0, 5000.0);
    if ((repeats < 3 || repeats > 5000) && GeIsSize(fitting)) pattern_scale = fitting;
    for (const QmHatchPatternLine& line : pattern) {
        if (HatFillWithLine(*this, line, pattern_scale, pattern_angle, strokes)) continue;
        // So many strokes are as good as a filled area.
        strokes.clear();
        break;
    }
}

void QmDbHatch::Update() {
    // The outlines come first, as filling works on the points that they replace.
    if (Follows()) TakeOutlines();
    // While the mouse moves only the outline is shown, and what fills it stays for when that is back in its place.
    was_tried = block->previewing;
    if (!was_tried) Fill();
}

void QmDbHatch::FillIfTried() {
    // Nothing was put off: the last `Update` has filled already.
    if (!was_tried) return;
    Update();
    // The host wants to see it in the middle of a preview, and will do so again behind it.
    if (was_tried) Fill();
}

void QmDbHatch::ShowOutline(CDorvaView& view, const CGeInsertLink* chain, bool filled) {
    std::vector<CGePoint> shown;
    std::vector<uint32_t> parts;
    const CGePoint* loop = points.data();
    for (const uint32_t size : sizes) {
        // `EndLoop` and files can leave a loop without points, and the remainder below would
        // divide by 0.
        if (!size) continue;
        // One step more than there are points comes back to the first and closes the loop: size 4
        // gives the points 0, 1, 2, 3, 0, hence size + 1 in `parts`.
        for (uint32_t i = 0; i <= size; ++i) shown.push_back(GeTransformedPoint(chain, loop[i % size]));
        parts.push_back(size + 1);
        loop += size;
    }
    CDispShape* const shape = view.list.AddShape(this, static_cast<uint32_t>(shown.size()),
                                                 static_cast<uint32_t>(parts.size()), filled, false);
    if (!shape || parts.empty()) return;
    shape->SetPoints(shown.data(), parts.data());
    shape->pick_as_area = filled;
}

void QmDbHatch::Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    if (!preview) FillIfTried();
    // A preview shows the bare outline. Otherwise missing strokes mean a solid hatch or a pattern
    // too dense to draw, and the outline is filled.
    if (preview || strokes.empty()) return ShowOutline(view, chain, !preview);
    const std::span<CGeLine> shown = view.list.AddHatchLines(this, strokes.size());
    // Goes by the lines that the list handed out, not by the number asked for.
    for (size_t i = 0; i < shown.size(); ++i)
        shown[i] = {GeTransformedPoint(chain, strokes[i].start), GeTransformedPoint(chain, strokes[i].end)};
}

bool QmDbHatch::GetGrip(int index, QmGrip& grip) const {
    // A hatch that follows entities has no grip, since they decide where it is.
    if (index != 0 || Follows()) return false;
    grip.Set(GetCentroid(), 0);
    return true;
}

bool QmDbHatch::PutGrip(int index, const CGePoint& point, double, bool final) {
    if (index != 0 || Follows()) return false;
    // The grip sits at the centroid, so moving by the difference brings it exactly under the given
    // point.
    const CGePoint by = point - GetCentroid();
    QmHatchArea::Move(by.x, by.y);
    Refill();
    // While dragging, only the filling is renewed; the reshape is reported once, at the end.
    if (final) Reshaped();
    return true;
}

/// One that follows others is where they are.
template <class Edit>
void QmDbHatch::EditArea(Edit edit) {
    if (Follows()) return;
    edit();
    Refill();
}
void QmDbHatch::Move(const CGePoint& by) {
    EditArea([&] { QmDbFigure::Move(by); });
}
void QmDbHatch::Scale(const CGePoint& base, double sx, double sy) {
    EditArea([&] { QmDbFigure::Scale(base, sx, sy); });
}
void QmDbHatch::Rotate(const CGePoint& center, double angle) {
    EditArea([&] { QmDbFigure::Rotate(center, angle); });
}
void QmDbHatch::Mirror(const CGePoint& a, const CGePoint& b) {
    EditArea([&] { QmDbFigure::Mirror(a, b); });
}

bool QmDbHatch::Explode(std::vector<QmDbEntity*>& made) {
    // The pieces must show the present state, so a pending update and a filling left out in a
    // preview are both made up for first.
    if (Has(EntNeedsUpdate)) Update();
    FillIfTried();
    if (strokes.empty()) {
        if (sizes.empty()) return false;
        CGePolyline area;
        area.traits = PlineClosed;
        size_t next = 0;
        for (const uint32_t size : sizes) {
            // `next` runs on through all loops, as their points lie one behind the other.
            for (uint32_t i = 0; i < size; ++i) area.vertices.push_back({points[next++]});
            // An empty loop adds no vertex, so it must not mark one of the loop before, or look
            // for one where there is none.
            if (size) area.vertices.back().ends_path = true;
        }
        if (area.vertices.empty()) return false;
        // Marks only separate the loops: with 4 and 3 points, vertex 3 keeps its mark and vertex
        // 6, the last of all, loses it.
        area.vertices.back().ends_path = false;
        auto* piece = new QmDbPolyline(block, 0);
        piece->SetValue(std::move(area));
        AddPiece(piece, made);
        piece->SetFilled(true);
        return true;
    }
    // A copy, for whoever hears of the pieces may change this one.
    const std::vector<CGeLine> lines = strokes;
    // Each stroke becomes a line entity of its own.
    for (const CGeLine& line : lines) {
        auto* piece = new QmDbLine(block, 0);
        piece->SetValue({line});
        AddPiece(piece, made);
    }
    return true;
}

/* The entities that it follows. */

/// False when the entity is no closed shape.
static bool GetOutline(const QmDbEntity& entity, CGeVertexList& outline) {
    // Of circles and the like.
    constexpr int steps = 72, corner_steps = 20;
    switch (entity.kind) {
        case EntPolyline: {
            const auto& line = static_cast<const QmDbPolyline&>(entity);
            // The boundary is only worked out for a closed polyline; the comma then makes the
            // result true.
            return line.GetValue().IsClosed() && (line.GetBoundary(outline), true);
        }
        case EntCircle:
            static_cast<const QmDbCircle&>(entity).GetBoundary(outline);
            return true;
        case EntArc:
            static_cast<const QmDbArc&>(entity).GetBoundary(outline);
            // An arc encloses an area only as a sector. The outline is filled in either way, so
            // callers must heed the result.
            return static_cast<const QmDbArc&>(entity).GetValue().sector;
        case EntEllipse: {
            const auto& ellipse = static_cast<const QmDbEllipse&>(entity);
            ellipse.GetBoundary(outline, steps);
            return ellipse.GetValue().IsClosed() || ellipse.GetValue().sector;
        }
        case EntRect:
            static_cast<const QmDbRect&>(entity).GetBoundary(outline, corner_steps);
            return true;
        default:
            return false;
    }
}

/// Adds the loops of a closed shape. False when there are none.
static bool AddOutline(const QmDbEntity& entity, QmHatchArea& area) {
    CGeVertexList outline;
    if (!GetOutline(entity, outline)) return false;
    const size_t before = area.sizes.size();
    std::vector<CGePoint> loop;
    for (const CGeVertex& vertex : outline.vertices) {
        loop.push_back(vertex.point);
        // A loop ends at a vertex with mark 1, and the last one ends with the list, marked or not.
        if (vertex.mark != 1 && &vertex != &outline.vertices.back()) continue;
        // Polylines may repeat their first point.
        if (entity.kind == EntPolyline && loop.size() > 1 && loop.front() == loop.back()) loop.pop_back();
        area.AddLoop(loop);
        loop.clear();
    }
    // Loops that were too short have not been added, so an entity with no other counts as having
    // none.
    return area.sizes.size() > before;
}

/// Of entities and of loops. Files count them with 16 bits, which others read with a sign.
constexpr size_t MostInNewHatch = INT16_MAX;

// All or nothing: a single entity without an outline makes the whole result empty, and the caller
// keeps the last shape.
std::optional<QmHatchArea> QmDbHatch::FindOutlines() const {
    QmHatchArea area;
    for (const QmDbEntity* entity : followed)
        if (!AddOutline(*entity, area)) return {};
    // The limit gives way to the number of entities: 3 of them with 50000 loops are cut to 32767,
    // but a loaded hatch that follows 40000 may keep 40000. It never grows the list.
    area.sizes.resize(std::min(area.sizes.size(), std::max(MostInNewHatch, followed.size())));
    return area;
}

// The shape as it is now, without changing the hatch. If the followed entities no longer give
// outlines, it is the stored one.
QmHatchArea QmDbHatch::GetArea() const {
    std::optional<QmHatchArea> moved;
    if (Follows() && Has(EntNeedsUpdate)) moved = FindOutlines();
    return moved ? std::move(*moved) : GetValue();
}

void QmDbHatch::TakeOutlines() {
    if (std::optional<QmHatchArea> area = FindOutlines()) {
        points = std::move(area->points);
        sizes = std::move(area->sizes);
        return;
    }
    // The last shape stays, as when an entity is erased. No event: somebody may be drawing.
    StopFollowing();
    MarkModified();
}

// The limit is for entities added now. `ResolveIds` calls `Follow` directly, so that a file with
// more of them still loads.
bool QmDbHatch::AddBoundaryEntity(QmDbEntity& entity) { return followed.size() < MostInNewHatch && Follow(entity); }

bool QmDbHatch::Follow(QmDbEntity& entity) {
    // The host has heard of the one before.
    if (IsGone() || entity.IsGone()) return false;
    QmHatchArea outline;
    // Followed entities must be in the same block and in the drawing, and enclose something. The
    // outline itself is only a test here; `TakeOutlines` fetches it again.
    if (entity.block != block || !entity.IsInDrawing() || !AddOutline(entity, outline)) return false;
    // After `LoseBoundary` the old entities are still listed. They are let go before a new set
    // begins.
    if (!associative) StopFollowing();
    associative = true;
    // The list here and the block's record of followers belong together; `StopFollowing` undoes
    // both.
    followed.push_back(&entity);
    block->AddFollower(entity, *this);
    entity.bounds_hatch = true;
    Refill();
    Changed();
    return true;
}

bool QmDbHatch::ResolveIds() {
    if (!associative) return true;
    // Moved out, so that the ids are used only once. The first one that is unknown or can't be
    // followed ends it with false, and so does an associative hatch with no ids.
    const std::vector<uint64_t> ids = std::exchange(followed_ids, {});
    for (const uint64_t id : ids) {
        QmDbEntity* const entity = block->FindEntity(id);
        if (!entity || !Follow(*entity)) return false;
    }
    // The file had no points for this hatch, so they are fetched now.
    TakeOutlines();
    return !ids.empty();
}

void QmDbHatch::StopFollowing() {
    // The present shape is frozen while the entities are still listed, because `GetArea` may need
    // their outlines. No event is sent; callers that want one send it themselves.
    QmHatchArea::operator=(GetArea());
    for (const QmDbEntity* entity : followed) block->DropFollower(*entity, *this);
    followed.clear();
    associative = false;
}

// Unlike `StopFollowing`, this keeps the list of entities, so that `FollowAgain` can take up the
// link when they come back.
void QmDbHatch::LoseBoundary() {
    if (!associative) return;
    // Taken before the flag falls, as `GetArea` asks whether the hatch follows anything.
    QmHatchArea::operator=(GetArea());
    associative = false;
    Changed(3636);
}

void QmDbHatch::FollowAgain() {
    const auto is_there = [](const QmDbEntity* entity) { return entity->IsInDrawing(); };
    // Waits until every entity is back: with two of three there, nothing happens yet.
    if (associative || followed.empty() || !std::all_of(followed.begin(), followed.end(), is_there)) return;
    // Only undo brings the hatch, too, back to where it was. Any other time it may have its own place by now.
    if (block->undo.open) return StopFollowing();
    associative = true;
    Changed(3636);
}

// An id of 0 marks a deleted entity. The objects must still exist at this point, since both the
// test and `StopFollowing` look into them.
void QmDbHatch::DropDeleted() {
    // It keeps its last shape, as when they are erased.
    if (std::any_of(followed.begin(), followed.end(), [](const QmDbEntity* entity) { return !entity->id; }))
        StopFollowing();
}

/* The pattern. */

std::u16string QmDbHatch::GetPatternName() const { return IsCustom() ? u"CUSTOM" : pattern_name; }

void QmDbHatch::SetPatternName(std::u16string_view name) {
    // Only what stands before a comma counts, so "Solid, filled" is solid too. Without a comma the
    // whole name is compared.
    const bool names_solid = EqualNoCase(name.substr(0, name.find(u',')), u"SOLID");
    pattern_name = names_solid ? std::u16string() : std::u16string(CutText(name, MaxName));
    if (names_solid) solid = true;
    if (solid) pattern.clear();
}

void QmDbHatch::SetSolid() {
    solid = true;
    pattern_name.clear();
    pattern.clear();
    Refill();
    Changed(3637);
}

bool QmDbHatch::LoadPattern(std::u16string_view file, std::u16string_view name) {
    // Read aside first, so that a missing file or name leaves the present pattern as it was.
    QmHatchPattern read = file.empty() ? QmHatchPattern() : HatParsePattern(HatReadPatternDef(file, name));
    if (read.empty()) return false;
    pattern = std::move(read);
    // Must be cleared before the name is set: `SetPatternName` empties the pattern of a solid
    // hatch, and the lines just read would be lost.
    solid = false;
    SetPatternName(name);
    Refill();
    Changed(3631);
    return true;
}

bool QmDbHatch::ParsePattern(std::u16string_view text) {
    // Unlike `LoadPattern`, this gives up the old pattern at once; a text that yields no lines
    // leaves a solid hatch and returns false.
    pattern = HatParsePattern(text);
    if (pattern.empty()) {
        SetSolid();
        return false;
    }
    solid = false;
    Refill();
    Changed(3631);
    return true;
}

bool QmDbHatch::SetPatternScale(double value) {
    if (!GeIsSize(value)) return false;
    // `Fill` may change the first to suit the area, while the second keeps what was asked for.
    pattern_scale = wanted_scale = value;
    Refill();
    Changed(3633);
    return true;
}

void QmDbHatch::SetPatternAngle(double value) {
    pattern_angle = GeNormalizeAngle(value);
    Refill();
    Changed(3634);
}

bool QmDbHatch::SetPattern(std::u16string_view file, std::u16string_view name, double scale, double angle) {
    // With a file, the name is looked up in it. Without one it is SOLID, which needs neither scale
    // nor angle, or the definition itself; an empty name keeps the pattern and changes only the
    // other two.
    if (!file.empty()) {
        if (!LoadPattern(file, name)) return false;
    } else if (EqualNoCase(name, u"SOLID")) {
        SetSolid();
        return true;
    } else if (!name.empty() && !ParsePattern(name)) {
        return false;
    }
    // A scale that is refused leaves the old one and doesn't make the call fail.
    SetPatternScale(scale);
    SetPatternAngle(angle);
    Update();
    return true;
}

// Lines are taken only between this and `EndPattern`; the old ones are gone from here on.
void QmDbHatch::StartPattern() {
    pattern.clear();
    takes_lines = true;
}

bool QmDbHatch::AddPatternLine(const QmHatchPatternLine& line) {
    if (!takes_lines || pattern.size() == MaxLines) return false;
    pattern.push_back(line);
    return true;
}

void QmDbHatch::EndPattern() {
    takes_lines = false;
    // Without a single line, the solid flag stays as it was and no event is sent.
    if (pattern.empty()) return;
    solid = false;
    Refill();
    Changed();
}

/* The points that a host gives. */

void QmDbHatch::StartArea() {
    points.clear();
    sizes.clear();
    open_points = 0;
    takes_points = true;
}

bool QmDbHatch::AddPoint(const CGePoint& point) {
    // Once there are as many loops as allowed, further points could belong to none.
    if (!takes_points || points.size() == MaxPoints || sizes.size() == MaxLoops) return false;
    if (!points.empty() && points.back() == point) return false;
    points.push_back(point);
    ++open_points;
    return true;
}

bool QmDbHatch::EndLoop() {
    if (!takes_points || sizes.size() == MaxLoops) return false;
    // The loop gets the points added since the last one ended: four, an end, three and an end give
    // the sizes 4 and 3.
    sizes.push_back(std::exchange(open_points, 0));
    return true;
}

void QmDbHatch::EndArea() {
    takes_points = false;
    Refill();
    Reshaped();
}

QmDbEntity* QmDbBlock::AddHatch(std::u16string_view name, std::u16string_view source, double scale, double angle) {
    auto* hatch = new QmDbHatch(this, 0);
    AddEntity(hatch);
    // Without a name, the source is the definition of the pattern; with one, it is the file to
    // look in.
    if (name.empty())
        hatch->ParsePattern(source);
    else
        hatch->LoadPattern(source, name);
    hatch->SetPatternScale(scale);
    hatch->SetPatternAngle(angle);
    // Selected entities that enclose nothing are refused by `AddBoundaryEntity` and simply passed
    // over.
    for (QmDbEntity* entity : selection.GetMembers()) hatch->AddBoundaryEntity(*entity);
    hatch->Update();
    return hatch;
}
