// table.h: all commands by name and id.
#pragma once

#include "view/command.h"
#include "view/window.h"

#include <memory>
#include <string_view>

/// One for each window. Null: there is none yet of that name.
using QmCmdMaker = QmCommand*(QmWindow& window);
QmCmdMaker CmdMakeZoom, CmdMakeZoomRT, CmdMakePanRT, CmdMakeLine;
QmCmdMaker CmdMakeArc, CmdMakeBasePoint, CmdMakeBezier, CmdMakeCenter, CmdMakeCircle, CmdMakeEllipse, CmdMakeFace,
    CmdMakeMline, CmdMakePline, CmdMakePoint, CmdMakePolygon, CmdMakeRPlan, CmdMakeRay, CmdMakeRect, CmdMakeSpline,
    CmdMakeXline;
QmCmdMaker CmdMakeDimRot, CmdMakeDimAli, CmdMakeDimOrd, CmdMakeDimRad, CmdMakeDimDia, CmdMakeDimAng, CmdMakeBoundary;
QmCmdMaker CmdMakeText, CmdMakeTextWin, CmdMakeArcText, CmdMakeMText, CmdMakeAttDef, CmdMakeLeader;
QmCmdMaker CmdMakeDist, CmdMakeArea, CmdMakeSelectPolygon;
QmCmdMaker CmdMakeTrim, CmdMakeExtend, CmdMakeBreak, CmdMakeFillet, CmdMakeOffset;
QmCmdMaker CmdMakeHatch, CmdMakeImage, CmdMakeViewport, CmdMakePrint, CmdMakeRasterize, CmdMakePaste;
QmCmdMaker CmdMakeBlock, CmdMakeBlocks, CmdMakeInsert;
QmCmdMaker CmdMakeSwapTinEdge, CmdMakeDeleteTinTriangle;
QmCmdMaker CmdMakeErase, CmdMakeCopy, CmdMakeMove, CmdMakeScale, CmdMakeRotate, CmdMakeMirror, CmdMakeExplode,
    CmdMakeOrder, CmdMakeJoin, CmdMakeStretch;

/// Commands that are over as soon as they have begun.
using QmCmdAction = void(QmWindow& window);
/* They load a file. */
QmCmdAction CmdLoadEcwImage, CmdLoadTinModel;
/* They open a dialog. */
QmCmdAction CmdAskColor, CmdAskBorderColor, CmdAskPointStyle, CmdAskUnits, CmdAskLimits, CmdEditLinetypes,
    CmdEditTextStyles, CmdEditMlineStyles, CmdEditDimStyles, CmdEditLayouts, CmdAskOptions, CmdShowDrawingInfo,
    CmdShowPlugins;
/* The settings of grid, polar tracking and object snap, or all of them where they were left. */
QmCmdAction CmdAskGrid, CmdAskPolar, CmdAskSnaps, CmdAskAids;

/// The window takes the command. Null, and the command is gone, when its name or id is taken.
QmCommand* RegisterWndCommand(QmWindow& window, std::unique_ptr<QmCommand> command);

/// Null when there is none. Those that are over at once share one object, which takes their name.
QmCommand* FindWndCommand(QmWindow& window, int32_t id);
/// The name may be an alias.
QmCommand* FindWndCommand(QmWindow& window, std::u16string_view name);
