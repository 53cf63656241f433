// dialogs.h: the dialogs that commands open, defined in dialogs/. Each answers false when the user cancelled it, and
// leaves what it edits as it was.
#pragma once

#include "foundation/color.h"
#include "view/window.h"

#include <string>
#include <string_view>

/// Begins with the point, and shows it relative to the base point of the window, too.
bool DgInputCoord(QmWindow& window, CGePoint& point);

/// One text of at most so many characters. The dialog opens there in the parent's client area, or in the middle of the
/// parent when the place is negative.
bool DgInputValue(HWND parent, POINT at, std::u16string_view title, std::u16string_view prompt, std::u16string& text,
                  size_t most);

/// Text of several lines, of at most so many characters. Else Enter does not begin a new line, but ends the dialog.
bool DgTextInput(HWND owner, std::u16string_view title, std::u16string& text, size_t most, bool has_lines);

/// A width and a height; the previous ones are shown beside them.
bool DgInputSize(HWND owner, CGePoint& size, const CGePoint& previous);

/// Also false for a drawing that can only be read. `view` has the colours of what is drawn in that of the layer.
bool DgColor(HWND owner, KwColor& color, QmDbView& view, bool allows_by_layer);

struct QmPolygonChoice {
    int32_t vertices = 3;
    CGePoint center;
    double radius = 1, rotation = 0;
    /// In the circle, else around it.
    bool inscribed = true;
    /// The user will show these with the mouse.
    bool asks_center = true, asks_radius = true, asks_rotation = true;
};
bool DgPolygon(HWND owner, QmPolygonChoice& polygon);

struct QmLimits {
    bool on = false;
    CGePoint low, high;
};
/// With the last one, the view is to show its limits afterwards.
enum QmLimitsAnswer { LimitsCancelled, LimitsTaken, LimitsToZoom };
QmLimitsAnswer DgLimits(HWND owner, QmLimits& limits, QmDrawing* drawing);

/// Where a drawing is to be saved. Begins with its name.
bool DgSaveFile(HWND owner, std::u16string& file);

/* These edit a drawing themselves, unless it can only be read. */

bool DgSelPtype(HWND owner, QmDrawing& drawing);
bool DgDrwUnits(HWND owner, QmDrawing& drawing);

/// The linetypes of a drawing: loads, edits and deletes them, and chooses the current one.
bool DgLinetypes(HWND owner, QmDrawing& drawing);
