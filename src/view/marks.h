// marks.h: what is drawn over a view for the user alone: what the cursor has caught, grips, and the window that selects.
#pragma once

#include "morvelant_windows.h"

#include <cstdint>

class QmGrip;
class QmWindow;

/// The figure that stands for a kind of object snap; it reaches `size` pixels from its middle. As an `outline` it is thin
/// and black.
void ViewDrawSnapMarker(HDC dc, POINT at, uint32_t kind, int32_t size, COLORREF color, bool outline);
/// Only the corners of the square in which entities are caught.
void ViewDrawApertureBox(HDC dc, POINT at, int32_t half);

/// Tinted inside. One that also takes what it crosses is dotted.
void ViewDrawSelectionWindow(HDC dc, const RECT& box, bool crossing, COLORREF color);

/// Beside the vertices of a polyline, a multiline or a road that alone is selected, while its values are shown.
void ViewDrawVertexNumbers(const QmWindow& window, HDC dc);

/// The grips of what is selected in the window.
void ViewDrawGrips(const QmWindow& window, HDC dc);
/// What the viewports show whose view is being moved in the model, with the handles for that.
void ViewDrawActiveViewports(const QmWindow& window, HDC dc);
/// The one of them whose handle follows the mouse, if any, with the pen that is selected.
void ViewDrawDraggedViewport(QmWindow& window, HDC dc);
