#include "display/lines.h"

#include "display/canvas.h"
#include "geometry/vertices.h"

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

CDispWidseg::CDispWidseg(CDispDbEnt* entity, const CGeLine& center, const CGePoint (&outline)[4], double width)
    : CDispObj(DispWidseg, entity), CGeLine(center), width(width) {
    std::copy(std::begin(outline), std::end(outline), corners);
}

void CDispWidseg::CalcExtents() {
    CGeRect box(corners[0], corners[1]);
    box.AddPoint(corners[2]);
    box.AddPoint(corners[3]);
    SetExtents(box);
}

void CDispWidseg::Draw(const CDispCanvas& canvas) const {
    const bool thin = canvas.IsPanning() && !canvas.settings.pan_wide_lines;
    if (thin || width / canvas.GetUnitsPerPixel() < 1.75)
        canvas.DrawSegment(start, end);
    else if (canvas.pass == DispPass::Drag)
        canvas.DrawPolyline(corners, 4, true);
    else
        canvas.FillPolygon(corners, 4);
}

bool CDispWidseg::HitRect(const CGeRect& box, const CDispTransform&) const {
    if (GeSegmentCrossesRect(*this, box)) return true;
    for (int i = 0; i < 4; ++i)
        if (GeSegmentCrossesRect({corners[i], corners[(i + 1) % 4]}, box)) return true;
    return false;
}

bool CDispWidseg::InsideRegion(const CGeVertexList& polygon) const { return IsInside(polygon, *this); }

void CDispXline::Draw(const CDispCanvas& canvas) const {
    const CGeRect& visible = canvas.GetVisibleBox();
    const double reach = 2 * std::max(visible.GetWidth(), visible.GetHeight());
    const CGePoint middle = visible.GetCenter();
    // In a frame turned about the middle of the picture the line runs along x.
    const CGePoint turned = GeRotatedPoint(middle, base, -angle);
    if (std::fabs(turned.y - middle.y) > reach) return;

    double from = middle.x - reach;
    const double to = middle.x + reach;
    if (ray) {
        if (turned.x > to) return;
        from = std::max(from, turned.x);
    }
    const CGePoint start = GeRotatedPoint(middle, {from, turned.y}, angle),
                   end = GeRotatedPoint(middle, {to, turned.y}, angle);

    const int mode = SetBkMode(canvas.dc, TRANSPARENT);
    if (canvas.pass == DispPass::Normal) {
        const HGDIOBJ pen = CreatePen(PS_DOT, 1, canvas.Resolve(color));
        const HGDIOBJ old = SelectObject(canvas.dc, pen);
        canvas.DrawSegment(start, end);
        SelectObject(canvas.dc, old);
        DeleteObject(pen);
    } else {
        canvas.DrawSegment(start, end);
    }
    SetBkMode(canvas.dc, mode);
}
