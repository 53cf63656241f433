#include "dialogs/items.h"

#include "database/layer.h"
#include "foundation/language.h"
#include "foundation/text.h"
#include "platform/gdi.h"
#include "platform/look.h"

static constexpr int Indent = 5, Square = 11;

bool DgLweightInches = false;

void DgDrawColorItem(HDC dc, const RECT& place, KwColor color, const QmDbView* view) {
    const int left = place.left + Indent, top = place.top + (GetHeight(place) - Square) / 2;
    const COLORREF text = GetTextColor(dc);
    const RECT square{left, top, left + Square, top + Square};
    Look::Fill(dc, square, text);
    Look::Fill(dc, {square.left + 1, square.top + 1, square.right - 1, square.bottom - 1}, KwColorToRgb(color, view));
    Look::DrawLine(dc, {square.right + Indent, place.top, place.right, place.bottom}, KwColorDisplayName(color), text);
}

std::u16string DgDescribeLweight(int32_t lineweight) {
    switch (lineweight) {
        case LweightDefault:
            return KwTranslate(u"PROP_DEFAULT");
        case LweightByBlock:
            return KwTranslate(u"PROP_BYBLOCK");
        case LweightByLayer:
            return KwTranslate(u"PROP_BYLAYER");
    }
    constexpr double per_millimeter = 100, inch = 25.4;
    const double millimeters = lineweight / per_millimeter;
    return DgLweightInches ? FormatText(u"%.3f \"", millimeters / inch) : FormatText(u"%.2f mm", millimeters);
}

void DgDrawLweightItem(HDC dc, const RECT& place, const QmDrawing& drawing, int32_t lineweight, int32_t by_layer) {
    const int shown = lineweight == LweightDefault   ? drawing.header.default_lineweight
                      : lineweight == LweightByLayer ? by_layer
                                                     : std::max(lineweight, 0);
    const int pixels = std::clamp(shown * drawing.header.lineweight_scale / 100, 1, std::max(GetHeight(place) - 4, 1));
    const int middle = place.left + GetWidth(place) * 2 / 5, top = (place.top + place.bottom - pixels) / 2;
    const COLORREF text = GetTextColor(dc);
    Look::Fill(dc, {place.left + Indent, top, middle - Indent, top + pixels}, text);
    Look::DrawLine(dc, {middle, place.top, place.right, place.bottom}, DgDescribeLweight(lineweight), text);
}
