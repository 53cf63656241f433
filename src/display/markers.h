// markers.h: small figures in pixels, drawn with the pen and brush that are selected.
#pragma once

#include "morvelant_windows.h"

/* `a` is half the size: the figure reaches so many pixels from its middle. */

void DispDrawPlusMarker(int a, HDC dc, int x, int y);
void DispDrawCrossMarker(int a, HDC dc, int x, int y);
/// A single pixel for a size of 0.
void DispDrawSquareMarker(int a, HDC dc, int x, int y, bool filled);
void DispDrawDiamondMarker(int a, HDC dc, bool filled, int x, int y);
void DispDrawCircleMarker(int a, HDC dc, int x, int y, bool filled);

/// The right and bottom pixels belong to these.
void DispDrawRectOutline(const RECT& rect, HDC dc);
void DispDrawThickRectOutline(const RECT& rect, HDC dc);

constexpr COLORREF NoTransparentColor = 0xFFFFFFFF;
/// One of the library's own bitmaps. False when there is none of that number.
bool DispDrawResBitmap(int id, HDC dc, int x, int y, int width, int height, COLORREF transparent);
