// look.h: how windows look: the one table of colours and sizes, the font, and the few shapes that controls are made of.
#pragma once

#include "platform/graphics/device.h"

#include <string>
#include <string_view>

namespace Look {

/// From 0xRRGGBB.
constexpr COLORREF Color(uint32_t pixel) { return GetPixelOf(pixel); }

/// All text stands out at least 4.5 to 1, also where it is dimmed.
constexpr COLORREF Face = Color(0xF0F0F0);      ///< of dialogs
constexpr COLORREF Field = Color(0xFFFFFF);     ///< where something is typed, chosen or pressed
constexpr COLORREF Line = Color(0x868686);      ///< around whatever can be used
constexpr COLORREF SoftLine = Color(0xC8C8C8);  ///< between parts, and around what can't be used now
constexpr COLORREF Thumb = Color(0xA8A8A8);     ///< of scroll bars; held, it has the colour of a line
constexpr COLORREF Hover = Color(0xE3ECF6);     ///< under the pointer
constexpr COLORREF Pressed = Color(0xC6D9EE);   ///< held
constexpr COLORREF Text = Color(0x1A1A1A);
constexpr COLORREF DimText = Color(0x696969);     ///< can't be used now
constexpr COLORREF Accent = Color(0x0064BE);      ///< focus, selection and the default button
constexpr COLORREF AccentText = Color(0xFFFFFF);  ///< on it
constexpr COLORREF Resting = Color(0xD4D4D4);     ///< selected where the focus is not; its text stays dark
constexpr COLORREF Folder = Color(0xF6D27A);      ///< the small pictures of folders
constexpr COLORREF Warning = Color(0xF2B01E);     ///< under dark signs
constexpr COLORREF Error = Color(0xC42B1C);       ///< under light signs

constexpr int Edge = 12;           ///< from the edge of a dialog to what is in it
constexpr int Gap = 8;             ///< between neighbours
constexpr int GroupGap = 16;       ///< between what does not belong together
constexpr int Padding = 4;         ///< from the border of a field to its text
constexpr int Corner = 3;          ///< radius of the corners of what can be pressed or typed into
constexpr int ButtonWidth = 75;    ///< at least
constexpr int ControlHeight = 23;  ///< of buttons, edits and closed lists, at least

/// The font of all controls. Another one is for big screens; null: the usual one.
HGDIOBJ GetFont();
void SetFont(HGDIOBJ font);
int GetLineHeight();
/// The height of a control with one line of text.
inline int GetControlHeight() { return std::max(GetLineHeight() + 2 * Padding + 2, ControlHeight); }
/// The square or circle before a text that can be chosen, and from its left edge to the text.
inline int GetMarkSize() { return std::max(13, GetLineHeight() * 3 / 4 | 1); }
inline int GetMarkRoom() { return GetMarkSize() + 7; }
/// In the font of controls, or another. Line ends count; a width breaks lines, too.
SIZE Measure(std::u16string_view text, int width = -1, HGDIOBJ font = nullptr);
/// How many letters of a line fit into a width.
size_t Fit(std::u16string_view line, int width, HGDIOBJ font = nullptr);

void Fill(HDC dc, const RECT& rect, COLORREF color);
/// With a line around it and soft corners.
void DrawBox(HDC dc, const RECT& rect, COLORREF fill, COLORREF line, int thickness = 1, double radius = Corner);
/// Only the line.
void DrawFrame(HDC dc, const RECT& rect, COLORREF line);
/// Any outline, with smooth edges. Points count from the corner of `at`.
struct ShapePoint {
    double x, y;
};
void DrawShape(HDC dc, POINT at, const std::vector<ShapePoint>& outline, COLORREF color);
void DrawCheckMark(HDC dc, const RECT& rect, COLORREF color);
/// An arrow head in the middle of a rectangle.
enum class Arrow { Up, Down, Left, Right };
void DrawArrow(HDC dc, const RECT& rect, Arrow direction, COLORREF color);
/// In the middle, at its own size. What has the colour of its top left corner stays free.
void DrawPicture(HDC dc, const RECT& rect, HGDIOBJ bitmap, bool enabled);
/// One line in the height's middle, cut with an ellipsis where it is too long. `format`: DT_LEFT, DT_CENTER or DT_RIGHT.
void DrawLine(HDC dc, const RECT& rect, std::u16string_view text, COLORREF color, UINT format = DT_LEFT);

}  // namespace Look
