/*
 * Draws the model through a frame on the paper and, while the view is being edited, a dotted mark
 * over that frame. The pass of the canvas decides which of these appear.
 */
#include "display/viewport.h"

#include "display/canvas.h"
#include "display/image.h"
#include "display/markers.h"
#include "geometry/line.h"

void CDispVport::Draw(const CDispCanvas& canvas) const {
    const POINT low = canvas.ToPixel(frame.GetLowerLeft()), high = canvas.ToPixel(frame.GetUpperRight());
    // Pixels count downwards, so the upper right corner gives the top.
    const RECT pixels{low.x, high.y, high.x, low.y};
    if (model && canvas.pass != DispPass::Drag) canvas.DrawModel(*model, pixels, center, scale, twist);

    if (IsMarked(canvas)) {
        const HDC dc = canvas.dc;
        const int saved = SaveDC(dc);
        const HGDIOBJ pen = CreatePen(PS_DOT, 1, 0);
        SelectObject(dc, pen);
        SetBkMode(dc, TRANSPARENT);
        // With a black pen this inverts what lies below, so the mark shows on light and dark
        // ground.
        SetROP2(dc, R2_NOTXORPEN);
        DispDrawThickRectOutline(pixels, dc);
        // Takes the pen out of the context, as a selected one must not be deleted.
        RestoreDC(dc, saved);
        DeleteObject(pen);
    }
    if (canvas.pass == DispPass::Highlight)
        canvas.DrawGrid({frame.GetLowerLeft(), frame.GetWidth(), frame.GetHeight()}, 20);
}

bool CDispVport::IsMarked(const CDispCanvas& canvas) const {
    int32_t active = 0;
    return !canvas.request.aside && entity->QueryState(1, active) && active;
}

bool CDispVport::AnyLine(const CGeRect&, const CDispTransform&, const LineTest& test) const {
    CGePoint corners[4];
    frame.GetCorners(corners);
    return DispAnySide(corners, test);
}
