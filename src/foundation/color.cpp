/*
 * Translates colours between text, palette index and RGB. The highest bit of a KwColor decides
 * which kind it is, so most functions test IsRgb or the special values before they touch the
 * index. KwColorToRgb resolves whatever is left to a colour that can be drawn, asking the view for
 * its layer and foreground.
 */
#include "foundation/color.h"

#include "foundation/language.h"
#include "foundation/options.h"
#include "foundation/text.h"

#include <iterator>

// The position plus 1 is the palette index, red being 1 and ltgray 9. DisplayKeys keeps the same
// order.
static constexpr const char16_t* Names[] = {u"red",     u"yellow",     u"green", u"cyan",  u"blue",
                                            u"magenta", u"foreground", u"gray",  u"ltgray"};
static constexpr const char16_t* DisplayKeys[] = {u"COLOR_RED",  u"COLOR_YELLOW", u"COLOR_GREEN",
                                                  u"COLOR_CYAN", u"COLOR_BLUE",   u"COLOR_MAGENTA",
                                                  u"COLOR_FORE", u"COLOR_GREY",   u"COLOR_LTGREY"};

/// Three numbers with commas between them.
static bool TakeComponents(std::u16string_view text, int32_t (&components)[3]) {
    for (int32_t& component : components) {
        // The array stands for the address of its first element here, so a comma is wanted before
        // each number but the first.
        if (&component != components) {
            if (!text.starts_with(u',')) return false;
            text.remove_prefix(1);
        }
        if (!TakeInt(text, component)) return false;
    }
    return true;
}

bool KwParseColor(std::u16string_view text, bool allow_by_layer_and_block, KwColor& color) {
    // The numbers 256 and 0 mean the same as the two words, and are refused with them where those
    // are not allowed.
    const bool by_layer = EqualNoCase(text, u"ByLayer") || text == u"256";
    if (by_layer || EqualNoCase(text, u"ByBlock") || text == u"0") {
        if (allow_by_layer_and_block) color = by_layer ? KwColorByLayer : KwColorByBlock;
        return allow_by_layer_and_block;
    }
    for (size_t i = 0; i < std::size(Names); ++i)
        if (EqualNoCase(text, Names[i])) return KwColorFromIndex(i + 1, color);

    int32_t components[3];
    if (TakeComponents(text, components)) {
        // Checked before KwRgb, whose byte parameters would turn 256 into 0.
        for (int32_t component : components)
            if (component < 0 || component > 255) return false;
        color = KwRgb(components[0], components[1], components[2]);
        return true;
    }
    // 0 and 256 were dealt with above, so only 1 to 255 are left to accept.
    const int32_t index = ParseInt(text);
    return index > 0 && index < 256 && KwColorFromIndex(index, color);
}

std::u16string KwFormatColor(KwColor color) {
    if (IsRgb(color)) return FormatText(u"%d, %d, %d", GetRed(color), GetGreen(color), GetBlue(color));
    if (color == KwColorByLayer) return u"ByLayer";
    if (color == KwColorByBlock) return u"ByBlock";
    // ByBlock has index 0 as well and must be answered before this; ByColor, at 258, gets 0 here
    // and so an empty text.
    const int32_t index = KwColorGetIndex(color);
    return index ? FormatText(u"%d", index) : std::u16string();
}

std::u16string KwColorDisplayName(KwColor color) {
    if (IsRgb(color)) return FormatText(u"%d,%d,%d", GetRed(color), GetGreen(color), GetBlue(color));
    if (color == KwColorByLayer) return KwTranslate(u"PROP_BYLAYER");
    if (color == KwColorByBlock) return KwTranslate(u"PROP_BYBLOCK");
    if (color == KwColorByColor) return KwTranslate(u"COLOR_BYCOLOR");
    // At least 1, because ByBlock has returned above; otherwise index - 1 would miss the table.
    const size_t index = color & ~KwColorIndexed;
    return index <= std::size(DisplayKeys) ? KwTranslate(DisplayKeys[index - 1]) : FormatText(u"%d", index);
}

bool KwColorFromIndex(int32_t index, KwColor& color) {
    if (index < 0 || index > 256) return false;
    // Index 0 becomes ByBlock and 256 ByLayer without a special case, as their values are built
    // the same way.
    color = KwColorIndexed | index;
    return true;
}

int32_t KwColorGetIndex(KwColor color) {
    const KwColor index = color & ~KwColorIndexed;
    return IsRgb(color) || index > 256 ? 0 : index;
}

KwColor KwColorToRgb(KwColor color, const QmDbView* view) {
    // A layer may be ByLayer itself; that leads nowhere.
    if (color == KwColorByLayer && view) {
        color = ViewGetCurrentLayerColor(*view);
        if (color == KwColorByLayer) color = KwColorForeground;
    }
    if (IsRgb(color)) return color & 0xFFFFFF;
    // ByLayer gets this far only without a view. ByColor has to be caught here, since the mask
    // below would make entry 2 of its 258.
    const bool is_foreground =
        color == KwColorByLayer || color == KwColorByBlock || color == KwColorByColor || color == KwColorForeground;
    if (is_foreground) return view ? ViewGetForeground(*view) : Options->color_fore_model;
    return Palette[color & 0xFF];
}
