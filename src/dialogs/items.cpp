/*
 * Draws a colour as a framed square with its name, and a lineweight as a bar with its text. The
 * functions for choices first find the layer that a property owner stands for, so that "by layer"
 * can be shown as what it amounts to there, and then draw like those for plain items. Frames, bars
 * and texts take the text colour that the device context has at that time, so the caller sets it
 * beforehand.
 */
#include "dialogs/items.h"

#include "database/layer.h"
#include "foundation/language.h"
#include "foundation/text.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/look.h"

// In pixels. The square includes its frame of one pixel.
static constexpr int Indent = 5, Square = 11;

constinit KwRemembered<bool> DgLweightInches;

/// What stands for a colour of something else is shown as that is.
static void DrawColor(HDC dc, const RECT& place, KwColor shown, std::u16string_view name, const QmDbView* view) {
    // Centred in the row: one of 17 pixels leaves 3 above the square and 3 below.
    const int left = place.left + Indent, top = place.top + (GetHeight(place) - Square) / 2;
    const COLORREF text = GetTextColor(dc);
    const RECT square{left, top, left + Square, top + Square};
    // The whole square is filled in the text colour and then all but its rim in the colour itself.
    // The rim keeps a colour visible that equals the background.
    Look::Fill(dc, square, text);
    Look::Fill(dc, {square.left + 1, square.top + 1, square.right - 1, square.bottom - 1}, KwColorToRgb(shown, view));
    Look::DrawLine(dc, {square.right + Indent, place.top, place.right, place.bottom}, name, text);
}

void DgDrawColorItem(HDC dc, const RECT& place, KwColor color, const QmDbView* view) {
    DrawColor(dc, place, color, KwColorDisplayName(color), view);
}

static const QmDbLayer* GetLayer(const QmPropOwner& owner) {
    // The layer of the entity comes first, then the active one of the drawing. With neither the
    // result is null, which callers have to expect.
    if (owner.entity) return owner.entity->layer;
    return owner.drawing ? owner.drawing->layers->GetActive() : nullptr;
}

void DgDrawColorChoice(HDC dc, const RECT& place, int32_t choice, const QmPropOwner& owner) {
    const auto color = static_cast<KwColor>(choice);
    const std::u16string name = AsUsedColor.name(choice, owner);
    const QmDbLayer* const layer = GetLayer(owner);
    // An entry that opens a colour dialog has no colour yet, so it gets its text without a square.
    if (PropAsksColor(choice))
        Look::DrawLine(dc, {place.left + Indent, place.top, place.right, place.bottom}, name, GetTextColor(dc));
    else
        DrawColor(dc, place, color == KwColorByLayer && layer ? layer->color : color, name, owner.view);
}

std::u16string DgNameLweight(int32_t choice, const QmPropOwner&) { return DgDescribeLweight(choice); }
void DgDrawLweightChoice(HDC dc, const RECT& place, int32_t choice, const QmPropOwner& owner) {
    const QmDbLayer* const layer = GetLayer(owner);
    // The default width and the scale come from the drawing, so nothing is drawn without one.
    if (owner.drawing) DgDrawLweightItem(dc, place, *owner.drawing, choice, layer ? layer->lineweight : 0);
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
    // Lineweights count hundredths of a millimetre: 25 is shown as 0.25 mm, or as 0.010 in inches.
    const double millimeters = lineweight / per_millimeter;
    return *DgLweightInches ? FormatText(u"%.3f \"", millimeters / inch) : FormatText(u"%.2f mm", millimeters);
}

void DgDrawLweightItem(HDC dc, const RECT& place, const QmDrawing& drawing, int32_t lineweight, int32_t by_layer) {
    // Other negative values have no width here and count as 0, which still gives a bar of one
    // pixel below.
    const int shown = lineweight == LweightDefault   ? drawing.header.default_lineweight
                      : lineweight == LweightByLayer ? by_layer
                                                     : std::max(lineweight, 0);
    // A width of 50 at scale 20 gives 10 pixels. The bar is at least one pixel high and leaves 4
    // pixels of the row free; the inner max keeps the upper limit from falling below the lower one
    // in very low rows, which std::clamp does not allow.
    const int pixels = std::clamp(shown * drawing.header.lineweight_scale / 100, 1, std::max(GetHeight(place) - 4, 1));
    // The bar has the left two fifths: in a place 200 wide the text starts at 80.
    const int middle = place.left + GetWidth(place) * 2 / 5, top = (place.top + place.bottom - pixels) / 2;
    const COLORREF text = GetTextColor(dc);
    Look::Fill(dc, {place.left + Indent, top, middle - Indent, top + pixels}, text);
    Look::DrawLine(dc, {middle, place.top, place.right, place.bottom}, DgDescribeLweight(lineweight), text);
}
