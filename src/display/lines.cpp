/*
 * Draws and hit-tests straight lines, hatches, wide segments and endless lines or rays. Each kind
 * hands its geometry to a caller's test through AnyLine, which stops at the first true answer.
 * Hatches sort their lines into bunches with a box each, so that far ones are passed over
 * together. Wide segments with curves are flattened anew for the scale at hand, and endless lines
 * are cut to the part near the box in question.
 */
#include "display/lines.h"

#include "display/arena.h"
#include "display/canvas.h"
#include "geometry/trace.h"
#include "geometry/vertices.h"

// Looks at the ends only, not at what lies between them.
static bool IsInside(const CGeVertexList& polygon, const CGeLine& line) {
    return polygon.ClassifyPoint(line.start) && polygon.ClassifyPoint(line.end);
}

void CDispLine::Draw(const CDispCanvas& canvas) const {
    if (dot)
        canvas.DrawDot(start);
    else
        canvas.DrawSegment(start, end);
}

bool CDispLine::InsideRegion(const CGeVertexList& polygon) const { return IsInside(polygon, *this); }

// The division rounds up, so a last bunch that is not full has a box too: with 4 to a bunch, 10
// lines take 3. The boxes get their values in CalcExtents, which has to run before drawing or
// hit-testing.
CDispHatch::CDispHatch(CDispDbEnt* entity, CDispArena& arena, size_t count)
    : CDispObj(DispLine, entity),
      lines(arena.MakeArray<CGeLine>(count), count),
      boxes(arena.MakeArray<CGeRect>((count + BunchSize - 1) / BunchSize), (count + BunchSize - 1) / BunchSize) {
    // The kind is DispLine as for a CDispLine; this flag keeps Pass::DrawLine from casting a hatch
    // to one, and lets panning leave hatches out.
    hatch_line = true;
}

void CDispHatch::CalcExtents() {
    // Needs at least one line.
    CGeRect all = lines.front().GetExtents();
    for (size_t i = 0; i < lines.size(); ++i) {
        CGeRect& box = boxes[i / BunchSize];
        // The first line of a bunch replaces what the box held, so a second call does not add to
        // old values.
        if (i % BunchSize == 0) box = lines[i].GetExtents();
        box.AddRect(lines[i].GetExtents());
        if ((i + 1) % BunchSize == 0 || i + 1 == lines.size()) all.AddRect(box);
    }
    SetExtents(all);
}

/// Visits the lines that can touch the box, until `visit` answers true.
template <class Visit>
bool CDispHatch::VisitTouching(const CGeRect& box, Visit visit) const {
    for (size_t bunch = 0; bunch < boxes.size(); ++bunch) {
        if (!box.Overlaps(boxes[bunch])) continue;
        const size_t first = bunch * BunchSize;
        // The last bunch may hold fewer lines than BunchSize.
        for (const CGeLine& line : lines.subspan(first, std::min(BunchSize, lines.size() - first)))
            if (visit(line)) return true;
    }
    return false;
}

void CDispHatch::Draw(const CDispCanvas& canvas) const {
    // A line shorter than a pixel would not be seen.
    const double pixel = canvas.GetUnitsPerPixel();
    VisitTouching(canvas.GetVisibleBox(), [&](const CGeLine& line) {
        // The sum is never less than the true length and needs no root: 0.3 and 0.4 of a pixel
        // make 0.7, a dot.
        const bool is_dot = std::fabs(line.end.x - line.start.x) + std::fabs(line.end.y - line.start.y) < pixel;
        is_dot ? canvas.DrawDot(line.start) : canvas.DrawSegment(line.start, line.end);
        // False keeps the visit going to the last line.
        return false;
    });
}

bool CDispHatch::AnyLine(const CGeRect& near, const CDispTransform&, const LineTest& test) const {
    return VisitTouching(near, test);
}

bool CDispHatch::InsideRegion(const CGeVertexList& polygon) const {
    return std::all_of(lines.begin(), lines.end(), [&](const CGeLine& line) { return IsInside(polygon, line); });
}

CDispWidseg::CDispWidseg(CDispDbEnt* entity, const CGeLine& center, const CGePoint (&outline)[4], double width)
    : CDispObj(DispWidseg, entity), CGeLine(center), width(width) {
    std::copy(std::begin(outline), std::end(outline), corners);
}

// Copies four points per curve into the arena, so the caller's arrays need not last. Curve `which`
// begins at 4 * which.
void CDispWidseg::SetCurves(CDispArena& arena, const CGePoint* const (&all)[3]) {
    CGePoint* const own = arena.MakeArray<CGePoint>(4 * Curves);
    for (int i = 0; i < Curves; ++i) std::copy_n(all[i], 4, own + 4 * i);
    curves = own;
}

void CDispWidseg::CalcExtents() {
    CGeRect box(corners[0], corners[1]);
    box.AddPoint(corners[2]);
    box.AddPoint(corners[3]);
    // The sides may bulge beyond the corners.
    if (curves)
        for (const Curve side : {Left, Right}) GeCubic(curves + 4 * side).AddExtents(box);
    SetExtents(box);
}

// Replaces what `line` held. Only for a segment that has curves.
void CDispWidseg::GetCurve(Curve which, const GeSight& sight, std::vector<CGePoint>& line) const {
    line.assign(1, curves[4 * which]);
    GeCubic(curves + 4 * which).Flatten(sight, line);
}

// Goes along the left side and back along the right, so the points run around the shape. The first
// is not repeated at the end; whoever needs a closed line must close it.
void CDispWidseg::GetOutline(const GeSight& sight, std::vector<CGePoint>& line) const {
    if (!curves) return line.assign(std::begin(corners), std::end(corners));
    std::vector<CGePoint> back;
    GetCurve(Left, sight, line);
    GetCurve(Right, sight, back);
    line.insert(line.end(), back.rbegin(), back.rend());
}

void CDispWidseg::Draw(const CDispCanvas& canvas) const {
    // Kept between calls to reuse its memory, so two threads must not draw at once.
    static std::vector<CGePoint> line;
    const GeSight sight{0.25 * canvas.GetUnitsPerPixel(), canvas.GetVisibleBox()};
    const bool thin = canvas.IsPanning() && !canvas.settings.pan_wide_lines;
    // Below 1.75 pixels the centre line stands for the shape: a width of 3 at 2 units per pixel is
    // 1.5 and gets a line, a width of 4 is filled.
    if (thin || width / canvas.GetUnitsPerPixel() < 1.75) {
        if (!curves) return canvas.DrawSegment(start, end);
        GetCurve(Middle, sight, line);
        return canvas.DrawPolyline(line.data(), line.size(), false);
    }
    GetOutline(sight, line);
    if (canvas.pass == DispPass::Drag)
        canvas.DrawPolyline(line.data(), line.size(), true);
    else
        canvas.FillPolygon(line.data(), line.size());
}

bool CDispWidseg::AnyLine(const CGeRect& near, const CDispTransform& picture, const LineTest& test) const {
    const GeSight sight = GeSight::Near(near, 0.25 * picture.units_per_pixel);
    std::vector<CGePoint> line;
    const auto any = [&] {
        for (size_t i = 1; i < line.size(); ++i)
            if (test({line[i - 1], line[i]})) return true;
        return false;
    };
    GetOutline(sight, line);
    // Closes the outline, so that the side from last to first is tested too.
    line.push_back(line.front());
    if (any()) return true;
    // The centre counts as well: a box within a broad segment may touch no side and yet lie on the
    // middle.
    if (!curves) return test(*this);
    GetCurve(Middle, sight, line);
    return any();
}

// Only the ends of the centre line count, not the width.
bool CDispWidseg::InsideRegion(const CGeVertexList& polygon) const { return IsInside(polygon, *this); }

bool CDispXline::AnyLine(const CGeRect& near, const CDispTransform&, const LineTest& test) const {
    // The part that passes the box.
    const CGePoint along = GeDirFromAngle(angle), to = near.GetCenter() - base;
    // `middle` is how far along the line the box's centre lies, and `reach` exceeds half the box's
    // diagonal. For a 10 by 10 box centred at 100 along the line, the part from 80 to 120 is
    // tested.
    const double middle = to.x * along.x + to.y * along.y, reach = near.GetWidth() + near.GetHeight();
    // The box lies wholly behind the start of the ray.
    if (ray && middle + reach < 0) return false;
    return test(
        {base + along * (ray ? std::max(middle - reach, 0.0) : middle - reach), base + along * (middle + reach)});
}

void CDispXline::Draw(const CDispCanvas& canvas) const {
    const CGeRect& visible = canvas.GetVisibleBox();
    // More than half the diagonal of the view, so the cut ends fall out of sight at any angle.
    const double reach = 2 * std::max(visible.GetWidth(), visible.GetHeight());
    const CGePoint middle = visible.GetCenter();
    // In a frame turned about the middle of the picture the line runs along x.
    const CGePoint turned = GeRotatedPoint(middle, base, -angle);
    // The difference in y is the line's distance from the middle of the view.
    if (std::fabs(turned.y - middle.y) > reach) return;

    double from = middle.x - reach;
    const double to = middle.x + reach;
    if (ray) {
        // A ray that starts beyond the far end is not in sight; one that starts within is drawn
        // from its base.
        if (turned.x > to) return;
        from = std::max(from, turned.x);
    }
    const CGePoint start = GeRotatedPoint(middle, {from, turned.y}, angle),
                   end = GeRotatedPoint(middle, {to, turned.y}, angle);

    // Otherwise the gaps of the dotted pen would be filled with the background colour.
    const int mode = SetBkMode(canvas.dc, TRANSPARENT);
    if (canvas.pass == DispPass::Normal) {
        const HGDIOBJ pen = CreatePen(PS_DOT, 1, canvas.Resolve(color));
        const HGDIOBJ old = SelectObject(canvas.dc, pen);
        canvas.DrawSegment(start, end);
        // The pen must be out of the DC before it can be deleted, and the one CDispPens selected
        // is back for the next object.
        SelectObject(canvas.dc, old);
        DeleteObject(pen);
    } else {
        // Other passes use the pen already selected, such as that for highlighting.
        canvas.DrawSegment(start, end);
    }
    SetBkMode(canvas.dc, mode);
}
