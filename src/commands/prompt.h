// prompt.h: what the user reads of a command, and the points that typed input refers to.
#pragma once

#include "geometry/box.h"
#include "view/window.h"

#include <string_view>

/// Asks for something: the translated text of a key. None: what stands there while no command runs.
void CmdSetPrompt(QmWindow& window, const char16_t* key);
/// The same with a text as it is.
void CmdSetPromptText(QmWindow& window, std::u16string_view text);
/// Adds a line to the history of the view.
void CmdMessage(QmWindow& window, const char16_t* key);
void CmdAppendHistory(QmWindow& window, std::u16string_view text);
/// Beside the cursor; at most 60 characters.
void CmdSetCursorPrompt(QmWindow& window, std::u16string_view text);

inline void CmdSetBasePoint(QmWindow& window, const CGePoint& point) { window.base.Set(point); }
inline void CmdClearBasePoint(QmWindow& window) { window.base.Clear(); }

/// The place of the cursor's point; 0 without a view.
POINT CmdGetCursorPixel(const QmWindow& window);
/// Around the cursor's point.
CGeRect CmdGetPickBox(const QmWindow& window);
double CmdGetPickboxSize(const QmWindow& window);
/// What lies within the pick box at a pixel or, for negative ones, at the cursor.
QmDbEntity* CmdPickEntity(QmWindow& window, POINT pixel);
/// The same at a point of the drawing, while the window shows one.
QmDbEntity* CmdPickEntityAt(QmWindow& window, const CGePoint& point);

/// A point as typed: absolute, relative to the base point, polar or, unless `full`, a distance towards the cursor.
bool CmdParsePoint(const QmWindow& window, std::u16string_view text, bool full, CGePoint& point);
