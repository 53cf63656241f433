#include "dialogs/preview.h"

#include "platform/look.h"
#include "view/paint.h"

void DgPaintView(QmDbView& view, const DRAWITEMSTRUCT& item, const CGeRect& box) {
    const RECT& place = item.rcItem;
    view.SetPixelSize(GetWidth(place), GetHeight(place));
    view.ZoomBox(box);
    view.RegenAll();
    QmPaintCtx request;
    request.dc = item.hDC;
    view.Paint(request);
    Look::DrawFrame(item.hDC, place, Look::SoftLine);
}
