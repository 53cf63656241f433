/*
 * Draws into a view that belongs to the dialog and paints that view into a control. What is drawn
 * passes through Show, which does nothing while the key stays the same; painting sets the size and
 * zoom again each time. Both work under KwQuiet.
 */
#include "dialogs/preview.h"

#include "database/block.h"
#include "platform/graphics/look.h"
#include "view/paint.h"

DgPreview::Shown::Shown(const QmDrawing& edited) {
    const KwQuiet quiet;
    sample.header = edited.header;
    sample.InitNew();
    const QmDrawingHeader fresh;
    // The header came from the edited drawing for its colours and units, but its scales would
    // distort a sample, so these go back to those of a new drawing.
    sample.header.ltscale = fresh.ltscale;
    sample.header.mline_justify = fresh.mline_justify;
    sample.header.mline_scale = fresh.mline_scale;
    view.grid_on = false;
}

QmDbBlock& DgPreview::ClearSample() const {
    QmDbBlock& space = *shown->sample.GetModelSpace();
    space.ClearEntities();
    return space;
}

void DgPreview::AddBlock(CDorvaView& view, QmDbBlock& block) {
    view.block_base = {block.base_x, block.base_y};
    block.RegenAll(view, nullptr, false);
}

void DgPreview::ShowBlock(QmDbBlock* block) const {
    // The change count is part of the key, so a block is drawn again once its drawing has changed.
    Show(std::tuple(block ? block->id : 0, block ? block->drawing->change_count : 0), [&](CDorvaView& view) {
        if (block) AddBlock(view, *block);
    });
}

void DgPreview::PaintView(const DRAWITEMSTRUCT& item) const {
    const KwQuiet quiet;
    QmPaintCtx request;
    request.dc = item.hDC;
    shown->view.Paint(request);
    Look::DrawFrame(item.hDC, item.rcItem, Look::SoftLine);
}

void DgPreview::Paint(const DRAWITEMSTRUCT& item, double factor, bool with_base_point) const {
    CDorvaView& view = shown->view;
    view.SetPixelSize(GetWidth(item.rcItem), GetHeight(item.rcItem));
    view.show_block_base = with_base_point;
    view.ZoomExtents(with_base_point);
    view.Zoom(factor, nullptr);
    PaintView(item);
}

void DgPreview::PaintBox(const DRAWITEMSTRUCT& item, const CGeRect& box) const {
    shown->view.SetPixelSize(GetWidth(item.rcItem), GetHeight(item.rcItem));
    shown->view.ZoomBox(box);
    PaintView(item);
}

void DgPaintPicture(HDC dc, const RECT& place, const CKwDib& picture) {
    if (!picture.HasPixels()) return;
    const int across = picture.header.biWidth, down = picture.header.biHeight;
    // The smaller ratio fits both sides: 200 x 100 in a square of 100 becomes 100 x 50, starting
    // at 25.
    const double scale = std::min(double(GetWidth(place)) / across, double(GetHeight(place)) / down);
    const int width = static_cast<int>(across * scale + 0.5), height = static_cast<int>(down * scale + 0.5);
    const int left = place.left + (GetWidth(place) - width) / 2, top = place.top + (GetHeight(place) - height) / 2;
    // Draw is given the bottom row, here 74, not the top.
    picture.Draw({dc, left, top + height - 1, static_cast<uint32_t>(width), static_cast<uint32_t>(height)});
}
