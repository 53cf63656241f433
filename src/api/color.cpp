// color.cpp: the host reads colour texts and changes the palette.
#include "foundation/color.h"

#include "api/arguments.h"

#include "morvelant.h"

// Turns colour texts into numbers for the host and lets it read and change the palette. Each text
// goes through Parse, which refuses null before KwParseColor sees it; only qmColorToVal lets
// by-layer and by-block through. Palette is shared, so a changed entry shows in later calls.
static bool Parse(const char16_t* text, KwColor& color, bool allow_by_layer_and_block = false) {
    return text && KwParseColor(text, allow_by_layer_and_block, color);
}

/// Black when it is none of red, green and blue.
static KwColor ParseRgb(const char16_t* text) {
    KwColor color = 0;
    return Parse(text, color) && IsRgb(color) ? color : 0;
}

int32_t qmColorIsRGB(const char16_t* text) {
    // Can stay unset, since && reads it only after Parse has succeeded.
    KwColor color;
    return Parse(text, color) && IsRgb(color);
}

int32_t qmColorGetRed(const char16_t* text) { return GetRed(ParseRgb(text)); }
int32_t qmColorGetGreen(const char16_t* text) { return GetGreen(ParseRgb(text)); }
int32_t qmColorGetBlue(const char16_t* text) { return GetBlue(ParseRgb(text)); }

int32_t qmColorGetIndex(const char16_t* text) {
    // A null text leaves this start value, so the answer is the foreground's index.
    KwColor color = KwColorForeground;
    Parse(text, color);
    return KwColorGetIndex(color);
}

static void GiveRgb(KwColor color, int32_t* red, int32_t* green, int32_t* blue) {
    Put(red, GetRed(color));
    Put(green, GetGreen(color));
    Put(blue, GetBlue(color));
}

int32_t qmColorToVal(const char16_t* text, int32_t* is_rgb, int32_t* index, int32_t* red, int32_t* green,
                     int32_t* blue) {
    KwColor color;
    // On failure the host's variables stay as they were.
    if (!Parse(text, color, true)) return 0;
    Put(is_rgb, IsRgb(color));
    Put(index, KwColorGetIndex(color));
    GiveRgb(KwColorToRgb(color), red, green, blue);
    return 1;
}

// Leaves 1 to 255 without 7, so 0, 7 and 256 can be neither set nor read.
static bool IsInPalette(int32_t index) { return index > 0 && index < 256 && index != 7; }

int32_t qmColorSetPalette(int32_t index, int32_t red, int32_t green, int32_t blue) {
    if (!IsInPalette(index)) return 0;
    Palette[index] = KwRgb(red, green, blue);
    return 1;
}

int32_t qmColorGetPalette(int32_t index, int32_t* red, int32_t* green, int32_t* blue) {
    const bool known = IsInPalette(index);
    // An index outside the palette still writes black, with 0 as the answer.
    GiveRgb(known ? Palette[index] : 0, red, green, blue);
    return known;
}
