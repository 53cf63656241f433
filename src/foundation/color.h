// color.h: the colours of entities, layers and options.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

class QmDbView;

/// Red, green and blue from the lowest byte up, or with the highest bit set an index into the palette.
using KwColor = uint32_t;

constexpr KwColor KwColorIndexed = 0x80000000;
constexpr KwColor KwColorByBlock = KwColorIndexed;
/// The foreground colour of whatever shows it.
constexpr KwColor KwColorForeground = KwColorIndexed | 7;
constexpr KwColor KwColorByLayer = KwColorIndexed | 256;
/// The second colour of an entity or layer.
constexpr KwColor KwColorByColor = KwColorIndexed | 258;

constexpr KwColor KwRgb(uint8_t red, uint8_t green, uint8_t blue) { return red | green << 8 | blue << 16; }
constexpr uint8_t GetRed(KwColor rgb) { return rgb; }
constexpr uint8_t GetGreen(KwColor rgb) { return rgb >> 8; }
constexpr uint8_t GetBlue(KwColor rgb) { return rgb >> 16; }
constexpr bool IsRgb(KwColor color) { return !(color & KwColorIndexed); }

/// RGB colours by index, shared by all drawings.
extern std::array<KwColor, 256> Palette;

/// Takes "10, 20, 30", an index, a name like "red" and, where allowed, "ByLayer" and "ByBlock". False when it is none
/// of them; the colour is then left alone.
bool KwParseColor(std::u16string_view text, bool allow_by_layer_and_block, KwColor& color);
/// The text that parses to this colour; empty for ByColor.
std::u16string KwFormatColor(KwColor color);
/// What the user reads.
std::u16string KwColorDisplayName(KwColor color);

/// 1 to 255, 0 for ByBlock or 256 for ByLayer. False for others, which leave the colour alone.
bool KwColorFromIndex(int32_t index, KwColor& color);
/// The reverse; 0 for all that has no such index.
int32_t KwColorGetIndex(KwColor color);

/// The RGB colour to draw with, in a view or outside of any.
KwColor KwColorToRgb(KwColor color, const QmDbView* view = nullptr);

/* Defined in view/. */

KwColor ViewGetForeground(const QmDbView& view);
KwColor ViewGetCurrentLayerColor(const QmDbView& view);
