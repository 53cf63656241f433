// edit_selection.h: what is done to all selected entities of a block at once, and how it looks before it is done.
#pragma once

#include "database/block.h"
#include "database/undo.h"

/* These tell the host, can be undone, and show the result in all views. */

/// In one step with what was done before.
void CmdEraseSelection(QmDbBlock& block, QmUndoStep step = {});
/// With `copy` the selected entities stay as they are, and their copies are changed.
void CmdMoveSelection(QmDbBlock& block, const CGePoint& by, bool copy, bool select_copies);
void CmdScaleSelection(QmDbBlock& block, const CGePoint& base, bool copy, bool select_copies, double factor);
void CmdRotateSelection(QmDbBlock& block, const CGePoint& base, bool copy, bool select_copies, double angle);
void CmdMirrorSelection(QmDbBlock& block, const CGeLine& line, bool copy, bool select_copies);
void CmdExplodeSelection(QmDbBlock& block);
/// Makes one polyline of lines, arcs and open polylines whose ends are that near; or rectangles of polylines that are
/// some. False when there is nothing to make.
bool CmdJoinSelection(QmDbBlock& block, QmDbEntity** polyline, double tolerance);

/* These cannot be undone. */

void CmdStretchSelection(QmDbBlock& block, const CGePoint& by);
void CmdSetSelectionColor(QmDbBlock& block, uint32_t value);
void CmdSelectionToFront(QmDbBlock& block);
void CmdSelectionToBack(QmDbBlock& block);
void CmdSelectionAbove(QmDbBlock& block, QmDbEntity& other);
void CmdSelectionUnder(QmDbBlock& block, QmDbEntity& other);

/* These draw with the drag pen what the edits above would make of the selection. */

void CmdMoveDragPreview(QmDbBlock& block, const CGePoint& by, HDC dc, const CDorvaView& view);
void CmdScaleDragPreview(QmDbBlock& block, const CGePoint& base, double factor, HDC dc, const CDorvaView& view);
void CmdRotateDragPreview(QmDbBlock& block, const CGePoint& base, double angle, HDC dc, const CDorvaView& view);
void CmdMirrorDragPreview(QmDbBlock& block, const CGeLine& line, HDC dc, const CDorvaView& view);
void CmdStretchDragPreview(QmDbBlock& block, const CGePoint& by, HDC dc, const CDorvaView& view);
