/*
 * Makes the GDI pens, brushes and fonts of one drawing and selects them into its device context.
 * Pens and brushes are cached by colour and width, fonts by text style, so a repeated request
 * needs no new GDI object. The highlight and drag tools bypass that cache and clear `pen` and
 * `brush`, which hold what the cache selected last. The canvas is kept by reference and must
 * outlive the object.
 */
#include "display/pens.h"

// The initialisers save the old state while they replace it. The transparent mode matters for
// dotted pens and hatch brushes, whose gaps would otherwise be painted in the background colour.
CDispPens::CDispPens(const CDispCanvas& canvas)
    : canvas(canvas),
      old_pen(SelectObject(dc, GetStockObject(BLACK_PEN))),
      old_brush(SelectObject(dc, GetStockObject(NULL_BRUSH))),
      old_mode(SetBkMode(dc, TRANSPARENT)),
      old_text_color(SetTextColor(dc, canvas.settings.foreground)),
      old_align(SetTextAlign(dc, TA_LEFT)) {
    UsePen(canvas.settings.foreground, 1);
    UseBrush(canvas.settings.foreground);
}

CDispPens::~CDispPens() {
    // The old objects go back first, because GDI does not delete a pen or brush that is still
    // selected.
    SelectObject(dc, old_pen);
    SelectObject(dc, old_brush);
    SetBkMode(dc, old_mode);
    SetTextColor(dc, old_text_color);
    SetTextAlign(dc, old_align);
    if (old_font) SelectObject(dc, old_font);
    for (const auto& [style, font] : fonts) DeleteObject(font);
    for (const Tool& tool : pens) DeleteObject(tool.object);
    for (const Tool& tool : brushes) DeleteObject(tool.object);
    for (const HGDIOBJ object : others) DeleteObject(object);
}

template <class Make>
void CDispPens::Use(Tool& current, std::vector<Tool>& made, uint32_t color, int32_t width, Make make) {
    // After a highlight or drag tool `current.object` is null, so even the same colour and width
    // is selected anew.
    if (current.object && current.color == color && current.width == width) return;
    const auto same = [=](const Tool& tool) { return tool.color == color && tool.width == width; };
    auto found = std::find_if(made.begin(), made.end(), same);
    if (found == made.end()) {
        // The one made first goes, not the one unused for longest. If that is the current one, the
        // second goes instead.
        if (made.size() == MaxTools) {
            // The selected one has to stay.
            const auto oldest = made.begin() + (made[0].object == current.object);
            DeleteObject(oldest->object);
            made.erase(oldest);
        }
        found = made.insert(made.end(), {make(), color, width});
    }
    // A copy, so that later insertions and removals in the vector can't invalidate it.
    current = *found;
    SelectObject(dc, current.object);
}

void CDispPens::UsePen(uint32_t color, int32_t width) {
    Use(pen, pens, color, width, [=] { return CreatePen(PS_SOLID, width, color); });
}

void CDispPens::UseBrush(uint32_t color) {
    Use(brush, brushes, color, 0, [=] { return CreateSolidBrush(color); });
}

int32_t CDispPens::GetWidth(const CDispObj& object) const {
    const CDispDrawParams& request = canvas.request;
    if (!request.print) {
        if (!canvas.settings.show_lineweights || (request.pan && !canvas.settings.pan_lineweights)) return 1;
        if (!request.inside_viewport) return std::max(object.lineweight, 1);
    }
    // Measured on the paper.
    double width = object.raw_lineweight / 100.0 /
                   (request.inside_viewport ? request.paper_units_per_pixel : request.units_per_pixel);
    // A raw weight of 50 at 0.1 units per pixel is 5 pixels; with a scale of 2 and fixed
    // lineweights it becomes 2.5, which is rounded to 3.
    if (request.print && !request.print->scale_lineweights) width /= request.print->scale;
    // Clamping before the cast keeps the value in range, and a weight of 0 still gives one pixel.
    return static_cast<int32_t>(std::clamp(width + 0.5, 1.0, 32000.0));
}

void CDispPens::SelectPen(const CDispObj& object) {
    const DispDrawSettings& settings = canvas.settings;
    if (object.UsesPen()) return UsePen(canvas.Resolve(object.GetPenColor(settings)), GetWidth(object));
    // An area without a border is drawn as its outline all the same, in its own colour; while the user pans, that must
    // not vanish in the background.
    const uint32_t color = canvas.Resolve(object.fill_color);
    UsePen(canvas.request.pan && color == settings.background ? settings.foreground : color, 1);
}

void CDispPens::SelectBrush(const CDispObj& object) { UseBrush(canvas.Resolve(object.fill_color)); }

// Each call makes two new objects, which are kept until the destructor runs.
void CDispPens::SelectHighlight() {
    const DispPenStyle& style = canvas.settings.highlight;
    for (const HGDIOBJ tool :
         {CreatePen(style.style, style.width, style.color), CreateHatchBrush(HS_DIAGCROSS, style.color)}) {
        SelectObject(dc, tool);
        others.push_back(tool);
    }
    pen = brush = {};
}

void CDispPens::SelectDragPen() {
    const DispPenStyle& style = canvas.settings.drag;
    others.push_back(CreatePen(style.style, style.width, style.color));
    SelectObject(dc, others.back());
    SelectObject(dc, GetStockObject(NULL_BRUSH));
    pen = brush = {};
}

void CDispPens::SelectText(const CDispText& text) {
    SetTextColor(dc, canvas.pass == DispPass::Highlight ? canvas.settings.highlight.color : canvas.Resolve(text.color));
    SetTextAlign(dc, text.GetAlign());
    if (text_style == &text.style) return;
    text_style = &text.style;
    // The key is the address of the style, so a style must stay alive and unchanged while this
    // object exists. The font is made for the scale and rotation at its first use.
    HGDIOBJ& font = fonts[text_style];
    if (!font) {
        constexpr double degrees = 57.29577951308232;
        font = text_style->MakeFont(text_style->looks.height / canvas.GetUnitsPerPixel(),
                                    -canvas.view.GetRotation() * degrees);
    }
    // Only the first call gets the caller's font back; later ones get fonts made here, which must
    // not replace `old_font`.
    const HGDIOBJ old = SelectObject(dc, font);
    if (!old_font) old_font = old;
}
