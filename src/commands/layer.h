// layer.h: commands for layers and lineweights, and the dialogs that they open, which are defined in dialogs/.
#pragma once

#include "commands/table.h"

QmCmdMaker CmdMakeLayer;
QmCmdAction CmdEditLayers, CmdAskLineweight;

/// The layers of a drawing, in the colours of a view. Afterwards the user may want to select objects whose layers join the
/// current group of layers, or replace it; what is marked to be deleted stays so until then.
enum QmLayersAnswer { LayersClosed, LayersToAdd, LayersToReplace };
QmLayersAnswer DgLayers(HWND owner, QmDbView& view);
/// When the dialog does not open again: what is marked stays after all.
void DgForgetMarks(QmDrawing& drawing);
/// The same without filters.
void DgLayersNoFilter(HWND owner, QmDbView& view);

/// The current lineweight of a drawing, and how lineweights are shown.
bool DgLweight(HWND owner, QmDrawing& drawing);
