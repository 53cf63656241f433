// command_ids.h: the numbers of all that a drawing window can be asked to do, by hosts, menus, keys and typed names.
// `tools/list-commands` makes docs/commands.md of it, for which a typed name stands in capitals before its colon.
#pragma once

#include <cstdint>

enum QmCommandId : int32_t {
    /* Files and paper */
    IdSave = 4,       ///< saves the drawing
    IdSaveAs = 5,     ///< saves it under another name
    IdPrint = 7,      ///< PRINT: prints a part of the view, with a preview
    IdRasterize = 8,  ///< RASTERIZE: writes a part of the view as a picture

    /* Settings */
    IdGridSnapSettings = 105,  ///< SNAP: settings of the grid and of the snap to it
    IdDraftingSettings = 106,  ///< DSET: settings of all drawing aids, on the page shown last
    IdGridSettings = 107,      ///< GRID: the same as SNAP
    IdPolarSettings = 108,     ///< POLAR: settings of polar tracking
    IdOsnapSettings = 109,     ///< OSNAP: settings of the snap to objects
    IdOptions = 118,           ///< OPTIONS: what the user prefers
    IdPlugins = 119,           ///< PLUGIN: plug-ins for files of other formats
    IdRegen = 120,             ///< REGEN: makes all views anew
    IdPurge = 130,             ///< PURGE: paints the window anew

    /* Measuring and selecting */
    IdDist = 124,           ///< DIST: measures distances
    IdArea = 125,           ///< AREA: measures areas
    IdSelectPolygon = 126,  ///< SELPGON: selects by a polygon
    IdSelectLayer = 127,    ///< selects what is on the current layer
    IdSelectAll = 128,      ///< selects all
    IdSelectNothing = 129,  ///< selects nothing

    /* Drawing */
    IdPoint = 201,        ///< POINT: points
    IdLine = 202,         ///< LINE: lines
    IdXline = 203,        ///< XLINE: lines without an end
    IdRay = 204,          ///< RAY: rays
    IdPline = 205,        ///< PLINE: polylines with arcs and widths. Parameter 1: goes on with the current one
    IdPolygon = 206,      ///< POLYGON: regular polygons
    IdRect = 207,         ///< RECT: rectangles
    IdCircle = 208,       ///< CIRCLE: circles
    IdArc = 209,          ///< ARC: arcs
    IdEllipse = 210,      ///< ELLIPSE: ellipses and parts of them
    IdText = 211,         ///< TEXT: texts of one line
    IdMText = 212,        ///< MTEXT: texts of several lines
    IdArcText = 213,      ///< ATEXT: texts along an arc
    IdInsert = 214,       ///< INSERT: references to blocks
    IdViewport = 215,     ///< VPORT: viewports of layouts
    IdBasePoint = 216,    ///< BASEPOINT: the base point of the block that is edited
    IdAttDef = 217,       ///< ATTDEF: definitions of attributes
    IdHatch = 218,        ///< HATCH: hatches
    IdBoundary = 219,     ///< BOUNDARY: the outline around a point
    IdTextWin = 220,      ///< WTEXT: texts in fonts of the system
    IdDimRotated = 231,   ///< DIMROT: rotated dimensions
    IdDimAligned = 232,   ///< DIMALI: aligned dimensions
    IdDimOrdinate = 233,  ///< DIMORD: ordinate dimensions
    IdDimRadius = 234,    ///< DIMRAD: dimensions of radii
    IdDimDiameter = 235,  ///< DIMDIA: dimensions of diameters
    IdDimAngle = 236,     ///< DIMANG: dimensions of angles
    IdLeader = 237,       ///< LEADER: leaders
    IdCenter = 238,       ///< CENTER: marks in the centre of circles and arcs
    IdLoadEcw = 239,      ///< ECW: an aerial photograph out of a file
    IdMline = 240,        ///< MLINE: multilines. Parameter 1: goes on with the current one
    IdSpline = 241,       ///< SPLINE: curves through points
    IdRoadPlan = 242,     ///< RPLAN: road plans. Parameter 1: goes on with the current one
    IdBezier = 243,       ///< BEZIER: chains of Bezier curves
    IdLoadTin = 244,      ///< TIN: a terrain model out of a file
    IdFace = 245,         ///< 3DFACE: faces with three or four corners

    /* Editing */
    IdCut = 301,                ///< puts what is selected on the clipboard and erases it
    IdCopyToClipboard = 302,    ///< puts what is selected on the clipboard
    IdPaste = 303,              ///< PASTE: places what is on the clipboard
    IdUndo = 304,               ///< takes the last step back
    IdRedo = 305,               ///< brings back what was taken back
    IdCopy = 306,               ///< COPY: copies what is selected to another place
    IdErase = 307,              ///< ERASE: erases
    IdMove = 308,               ///< MOVE: moves
    IdRotate = 309,             ///< ROTATE: turns
    IdScale = 310,              ///< SCALE: makes larger or smaller
    IdMirror = 311,             ///< MIRROR: mirrors
    IdExplode = 312,            ///< EXPLODE: takes apart
    IdJoin = 314,               ///< JOIN: makes polylines of what meets
    IdOrder = 316,              ///< ORDER: what is drawn above what
    IdEndBlockEdit = 317,       ///< leaves the block that is edited
    IdTrim = 318,               ///< TRIM: cuts off at edges
    IdExtend = 319,             ///< EXTEND: makes longer up to edges
    IdOffset = 320,             ///< OFFSET: parallels
    IdBreak = 321,              ///< BREAK: takes a piece out
    IdStretch = 322,            ///< STRETCH: moves the points that lie in windows
    IdFillet = 323,             ///< FILLET: rounds the corner between two entities
    IdSwapTinEdge = 332,        ///< SWAPTINTR: turns the edge between two triangles of a terrain
    IdDeleteTinTriangle = 333,  ///< DELTINTR: takes triangles out of a terrain
    IdTinPointTypes = 335,      ///< TINPTYPES: does nothing

    /* Views */
    IdZoomIn = 401,              ///< zooms in
    IdZoomOut = 402,             ///< zooms out
    IdZoomExtents = 403,         ///< shows all that is drawn
    IdZoomLimits = 404,          ///< shows the limits
    IdZoomPrevious = 405,        ///< shows what was seen before
    IdZoomSelection = 406,       ///< shows what is selected
    IdPanLeft = 407,             ///< moves the view by a step
    IdPanRight = 408,            ///< likewise
    IdPanUp = 409,               ///< likewise
    IdPanDown = 410,             ///< likewise
    IdPan = 419,                 ///< PANRT: moves the view with the mouse
    IdZoom = 420,                ///< ZOOMRT: zooms with the mouse
    IdZoomWindow = 421,          ///< ZOOM: shows a window between two corners
    IdNextLayout = 423,          ///< shows the next layout
    IdPreviousLayout = 424,      ///< shows the one before
    IdModel = 425,               ///< shows the model
    IdSwitchViewport = 426,      ///< goes from a viewport to the part of the model that it shows, and back
    IdActivateViewport = 427,    ///< lets the viewport under the cursor be moved in the model
    IdDeactivateViewport = 428,  ///< ends the moving

    /* Records, colours and units */
    IdLayers = 501,       ///< LAYER: layers
    IdLayersPlain = 502,  ///< LAYER2: layers, without their filters
    IdColor = 503,        ///< COLOR: the colour of what is selected, or of what is drawn from now on
    IdBorderColor = 504,  ///< BCOLOR: the colour of borders drawn from now on
    IdLinetypes = 505,    ///< LINETYPE: linetypes
    IdLineweight = 506,   ///< LINEWEIGHT: lineweights
    IdTextStyles = 507,   ///< STYLE: text styles
    IdMakeBlock = 508,    ///< BLOCK: makes a block of what is selected
    IdBlocks = 509,       ///< BLOCKS: blocks
    IdImages = 510,       ///< IMAGE: pictures
    IdPointStyle = 511,   ///< PSTYLE: how points look
    IdDimStyles = 512,    ///< DIMS: dimension styles
    IdMlineStyles = 513,  ///< MLSTYLE: multiline styles
    IdLayouts = 514,      ///< LAYOUT: layouts
    IdLimits = 515,       ///< LIMITS: the limits of the drawing
    IdUnits = 516,        ///< UNITS: units and how numbers are written
    IdDrawingInfo = 517,  ///< DRWPRM: what the drawing tells about itself

    /* Keys and switches */
    IdHelp = 1001,        ///< asks the host for help
    IdRepeat = 1002,      ///< starts the last command again, or is an empty line for the running one
    IdCancel = 1003,      ///< ends what is under way, as Esc does
    IdGridOn = 1011,      ///< the grid, on or off
    IdGridSnapOn = 1012,  ///< the snap to the grid, on or off
    IdWeightsOn = 1013,   ///< lineweights, shown or not
    IdOsnapOn = 1014,     ///< the snap to objects, on or off
    IdPolarOn = 1015,     ///< polar tracking, on or off
    IdOrthoOn = 1016,     ///< only level and upright lines, on or off

    /* Snaps for the next point only */
    IdSnapNone = 1100,           ///< none
    IdSnapNode = 1101,           ///< points
    IdSnapEnd = 1102,            ///< ends
    IdSnapMid = 1103,            ///< middles
    IdSnapCenter = 1104,         ///< centres
    IdSnapQuadrant = 1105,       ///< quadrants
    IdSnapNear = 1106,           ///< the nearest place
    IdSnapIntersection = 1107,   ///< crossings
    IdSnapPerpendicular = 1108,  ///< the foot of a perpendicular
    IdSnapTangent = 1109,        ///< tangents
    IdSnapInsert = 1110,         ///< where texts and blocks are inserted
    IdSnapSettings = 1111,       ///< the same as OSNAP
};
