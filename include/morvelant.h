/* morvelant.h: the whole public interface of the drawing engine.
 *
 * Conventions: a handle is a `void*`, a text is UTF-16 (`const char16_t*`) and ends with 0, a whole number is an
 * `int32_t`, a coordinate or length a `double`. Results come back through pointers. A function that fails, or is given
 * a handle of the wrong kind, answers 0. Everything is called from one thread. Hosts for which a division by zero is an
 * exception, as in Pascal, mask those of floating-point numbers before they call.
 */
#ifndef MORVELANT_H
#define MORVELANT_H

#include "morvelant_events.h"

#ifndef MORVELANT_API
#define MORVELANT_API __attribute__((visibility("default")))
#endif

/* Inside the engine these functions have C++ names; what it exports is guarded (cmake/border.cmake). */
#if defined(__cplusplus) && !defined(MORVELANT_BUILDING)
extern "C" {
#endif

/* ---- Start and stop -------------------------------------------------------------------------------------------- */

/** Starts the engine. Calls are counted; only the first one works and answers 1. */
MORVELANT_API int32_t qmInitialize(void);

/** Takes back one start. The call that brings the count to zero shuts down, saving the settings if asked: in the folder
 * of property 17 of the engine, or in "Config" beside the library, or else in "morvelant" where the user's settings are.
 * It answers 0 when they could not be saved. */
MORVELANT_API int32_t qmUninitialize(int32_t save);

/* ---- Fonts ----------------------------------------------------------------------------------------------------- */

/* Text styles name fonts. These add some in the engine's own format; the system's are there by themselves. */

/** Answers 0 when the file is no font. A loaded font of the same name takes over what was read. */
MORVELANT_API void* qmAddFontFile(const char16_t* file, const char16_t* name);

/** From a whole font file in memory, which is only read during the call. */
MORVELANT_API void* qmAddFontBin(const void* font, const char16_t* name);

/** From the resources of the library itself; `module` has to be 0. */
MORVELANT_API void* qmAddFontRes(void* module, int32_t id, const char16_t* name);

/* ---- Errors ---------------------------------------------------------------------------------------------------- */

/** The code that the last failure left behind: 0 for none, else 1 to 12. Loading and saving reset it. */
MORVELANT_API int32_t qmGetErrorCode(void);

/** The message of the last failed load or export if there was one, whatever else has failed since; or the text of the
 *  error code. Saving forgets it. */
MORVELANT_API const char16_t* qmGetErrorStr(void);

/* ---- Texts and languages --------------------------------------------------------------------------------------- */

/** The text that the engine shows for a key, in the current language; an unknown key is its own text. */
MORVELANT_API const char16_t* qmStrGet(const char16_t* key);

/** Adds a key, each only once, with its English text. The engine forgets it when it rebuilds its texts and fires
 *  AddStr. */
MORVELANT_API int32_t qmStrAdd(const char16_t* key, const char16_t* text);

/** Translates a key; an empty text brings the English one back. With an empty key, "*F" goes to the first key and "*N"
 *  to the next one; the answer is whether there is one. */
MORVELANT_API int32_t qmStrSet(const char16_t* key, const char16_t* text);

/** Loads a language file: a path, or a name in the Languages folder. No name restores the English texts. */
MORVELANT_API int32_t qmStrFileLoad(const char16_t* file);

/** Writes the current translation, or its keys alone, under the name of a language. */
MORVELANT_API int32_t qmStrFileSave(const char16_t* file, const char16_t* language, int32_t keys_only);

/* ---- Colours --------------------------------------------------------------------------------------------------- */

/* A colour is a text: "10, 20, 30" for red, green and blue, an index 1 to 255 into the palette, or one of the names
 * red, yellow, green, cyan, blue, magenta, foreground, gray and ltgray. */

/** Whether the text is red, green and blue. */
MORVELANT_API int32_t qmColorIsRGB(const char16_t* color);

/** A part of a colour given as red, green and blue; 0 for all others. */
MORVELANT_API int32_t qmColorGetRed(const char16_t* color);
MORVELANT_API int32_t qmColorGetGreen(const char16_t* color);
MORVELANT_API int32_t qmColorGetBlue(const char16_t* color);

/** The index of a colour: 0 for red, green and blue, and 7, the foreground, for what is no colour. */
MORVELANT_API int32_t qmColorGetIndex(const char16_t* color);

/** All about a colour, which may also be "ByLayer" (index 256) or "ByBlock" (0). Answers 0 when it is none. */
MORVELANT_API int32_t qmColorToVal(const char16_t* color, int32_t* is_rgb, int32_t* index, int32_t* red, int32_t* green,
                                   int32_t* blue);

/** Changes what an index stands for in all drawings, until the engine is unloaded. Not for 0 and 7. */
MORVELANT_API int32_t qmColorSetPalette(int32_t index, int32_t red, int32_t green, int32_t blue);

/** What an index stands for. Not for 0 and 7. */
MORVELANT_API int32_t qmColorGetPalette(int32_t index, int32_t* red, int32_t* green, int32_t* blue);

/* ---- Events ---------------------------------------------------------------------------------------------------- */

/* One callback for each event; morvelant_events.h tells what they are given. */

/** Lets events through or holds them back; answers the new state. Progress and the events of the host's own commands
 *  always come. */
MORVELANT_API int32_t qmEventsEnable(int32_t on);

/** Called from inside a callback: the code with which the event answers. */
MORVELANT_API int32_t qmEventReturnCode(int32_t code);

/* Each sets the callback of one event and answers it: a pointer to a function of the type that belongs to the
 * event, `QmOn...`, or null for none. */
MORVELANT_API void* qmOnEventMouseMove(void* callback);
MORVELANT_API void* qmOnEventMouseDown(void* callback);
MORVELANT_API void* qmOnEventMouseUp(void* callback);
MORVELANT_API void* qmOnEventMouseDblClk(void* callback);
MORVELANT_API void* qmOnEventMouseSnap(void* callback);
MORVELANT_API void* qmOnEventMouseLeave(void* callback);
MORVELANT_API void* qmOnEventMouseWheel(void* callback);
MORVELANT_API void* qmOnEventKeyDown(void* callback);
MORVELANT_API void* qmOnEventPaint(void* callback);
MORVELANT_API void* qmOnEventZoom(void* callback);
MORVELANT_API void* qmOnEventSelectView(void* callback);
MORVELANT_API void* qmOnEventGetPoint(void* callback);
MORVELANT_API void* qmOnEventAddCommand(void* callback);
MORVELANT_API void* qmOnEventCmdStart(void* callback);
MORVELANT_API void* qmOnEventCmdFinish(void* callback);
MORVELANT_API void* qmOnEventCmdString(void* callback);
MORVELANT_API void* qmOnEventCmdMouseDown(void* callback);
MORVELANT_API void* qmOnEventCmdMouseUp(void* callback);
MORVELANT_API void* qmOnEventCmdMouseMove(void* callback);
MORVELANT_API void* qmOnEventAddEntity(void* callback);
MORVELANT_API void* qmOnEventRegen(void* callback);
MORVELANT_API void* qmOnEventFioProgress(void* callback);
MORVELANT_API void* qmOnEventSelection(void* callback);
MORVELANT_API void* qmOnEventPropChanged(void* callback);
MORVELANT_API void* qmOnEventGripSelect(void* callback);
MORVELANT_API void* qmOnEventGripMove(void* callback);
MORVELANT_API void* qmOnEventEntErase(void* callback);
MORVELANT_API void* qmOnEventEntMove(void* callback);
MORVELANT_API void* qmOnEventEntRotate(void* callback);
MORVELANT_API void* qmOnEventEntScale(void* callback);
MORVELANT_API void* qmOnEventEntMirror(void* callback);
MORVELANT_API void* qmOnEventEntProp(void* callback);
MORVELANT_API void* qmOnEventHelp(void* callback);
MORVELANT_API void* qmOnEventAddStr(void* callback);
MORVELANT_API void* qmOnEventFontReplace(void* callback);

/* ---- Calculations ---------------------------------------------------------------------------------------------- */

/** The point at an angle, in radians, and a distance from another. */
MORVELANT_API void qmGetPolarPoint(double x, double y, double angle, double distance, double* out_x, double* out_y);

/** Begins the rounding of the corner where two lines meet, or would meet if they were longer. Answers 0 when they are
 *  parallel. */
MORVELANT_API int32_t qmFilletSetLines(double x1, double y1, double x2, double y2, double x3, double y3, double x4,
                                       double y4);

/** Rounds the corner by a radius; or, when that is 0, so that the arc's middle lies `apex` away from the corner; or, when
 *  that is 0 too, so that the arc begins `tangent` away from it. With three zeros the corner stays sharp. Answers 0 when
 *  the lines are too short. */
MORVELANT_API int32_t qmFillet(double radius, double apex, double tangent);

/** A point of the result: 0 the far end of the first line, 1 to 3 the arc's start, middle and end, 4 the far end of the
 *  second line, 5 and 6 the corner. */
MORVELANT_API int32_t qmFilletGetPoint(uint32_t index, double* x, double* y);

/** Finds the points that two entities have in common, at most 1000, and answers how many. Lines, construction lines,
 *  circles, arcs, ellipses, polylines and rectangles have some; for others the answer is 0. */
MORVELANT_API int32_t qmIntersection(void* entity1, void* entity2);

/** One of them, by its index from 0. */
MORVELANT_API int32_t qmInterGetPoint(uint32_t index, double* x, double* y);

/* ---- Properties ------------------------------------------------------------------------------------------------ */

/* Every value of every object has a number, which properties.md lists: it is installed with the other pages in
 * share/doc/Morvelant. With 0 for the object they are values of the engine itself.
 * What is not there reads as 0 or an empty text. Writing answers whether the value was taken. */

/* Linetypes: 1141 definition, 1142 scale, 1143 number of elements, 1144 length of one repeat, 1145 of its dashes, 1146
 * whether it is fixed.
 * Multiline styles: 1431 fill colour, 1432 and 1433 angles of the start and the end, 1434 joints shown, 1435 and 1436
 * start closed by a line and by an arc, 1437 and 1438 the same of the end, 1439 number of lines, 1440 whether it is fixed;
 * 1444 chooses the line whose colour, linetype and offset are 1445, 1446 and 1447. */

MORVELANT_API int32_t qmPropGetBool(void* object, int32_t property);
MORVELANT_API int32_t qmPropGetInt(void* object, int32_t property);
MORVELANT_API void* qmPropGetHandle(void* object, int32_t property);
MORVELANT_API double qmPropGetFloat(void* object, int32_t property);

/** The text is good until the next call of these functions. */
MORVELANT_API const char16_t* qmPropGetStr(void* object, int32_t property);

/** The text as UTF-8, cut to fit a buffer of so many bytes. Answers its length. */
MORVELANT_API int32_t qmPropGetStrA(void* object, int32_t property, char* buffer, int32_t size);

MORVELANT_API int32_t qmPropPutBool(void* object, int32_t property, int32_t value);
MORVELANT_API int32_t qmPropPutInt(void* object, int32_t property, int32_t value);
MORVELANT_API int32_t qmPropPutHandle(void* object, int32_t property, void* value);
MORVELANT_API int32_t qmPropPutFloat(void* object, int32_t property, double value);
MORVELANT_API int32_t qmPropPutStr(void* object, int32_t property, const char16_t* value);

/* ---- Drawings and their tables --------------------------------------------------------------------------------- */

/** A new, empty drawing. */
MORVELANT_API void* qmCreateDrawing(void);

/** Windows that show the drawing show nothing afterwards. */
MORVELANT_API int32_t qmDeleteDrawing(void* drawing);

/** Empties a drawing and gives it a file name, which may be empty; the window, if one is given, shows it. */
MORVELANT_API int32_t qmDrwNew(void* drawing, const char16_t* name, void* window);

/** Makes what the views show anew, for one entity or with 0 for all. Until then, new and changed entities are neither on the
 *  screen nor in pictures or on paper. A window that is open shows it when it is painted next: see `qmWndRedraw`. */
MORVELANT_API int32_t qmDrwRegenViews(void* drawing, void* entity);

/** Finds the blocks of all references by their identifiers, and erases references that have none. Their attributes
 *  become those that the blocks define, and keep their values. */
MORVELANT_API int32_t qmDrwResolveBlocks(void* drawing, int32_t unused);

/** Only answers whether the handle is a drawing. */
MORVELANT_API int32_t qmDrwPurge(void* drawing);

/** Removes the host's values from the drawing (table 0) or from all records of a table. */
MORVELANT_API int32_t qmDrwClearXData(void* drawing, int32_t table, int32_t unused);

/* Tables are numbered: 1 layers, 2 linetypes, 3 text styles, 4 dimension styles, 5 blocks, 6 images, 7 views and
 * layouts, 8 multiline styles. */

MORVELANT_API int32_t qmDrwCountObjects(void* drawing, int32_t table);
MORVELANT_API void* qmDrwGetFirstObject(void* drawing, int32_t table);
MORVELANT_API void* qmDrwGetNextObject(void* drawing, void* record);
MORVELANT_API void* qmDrwGetObjectByID(void* drawing, int32_t table, int32_t id);

/** The id as up to 16 hexadecimal digits. */
MORVELANT_API void* qmDrwGetObjectByIDH(void* drawing, int32_t table, const char16_t* id);

/** Upper and lower case do not matter. */
MORVELANT_API void* qmDrwGetObjectByName(void* drawing, int32_t table, const char16_t* name);

/** Orders a table by the order value (property 1012); fixed records stay where they are. */
MORVELANT_API int32_t qmDrwSortObjects(void* drawing, int32_t table);

/** Answers 0 for a record that is fixed or in use. */
MORVELANT_API int32_t qmDrwDeleteObject(void* drawing, void* record);

/** Each adds a record and answers 0 when the name is taken. An empty name makes one where that is possible. */
MORVELANT_API void* qmDrwAddLayer(void* drawing, const char16_t* name, const char16_t* color, void* linetype,
                                  int32_t lineweight);
MORVELANT_API void* qmDrwAddLinetype(void* drawing, const char16_t* name, const char16_t* definition);

/** Reads the linetype from a library file (.lin). */
MORVELANT_API void* qmDrwAddLinetypeF(void* drawing, const char16_t* name, const char16_t* file,
                                      const char16_t* name_in_file);
MORVELANT_API void* qmDrwAddTextStyle(void* drawing, const char16_t* name, const char16_t* font);
MORVELANT_API void* qmDrwAddDimStyle(void* drawing, const char16_t* name);
MORVELANT_API void* qmDrwAddMlineStyle(void* drawing, const char16_t* name);
MORVELANT_API void* qmDrwAddBlock(void* drawing, const char16_t* name, double base_x, double base_y);

/** Makes one block of another drawing's model. Mode 1 replaces the contents of an existing block, 2 asks the user. A model
 *  that shows a block of the same name needs another one: the answer is 0, and the error code is 7. */
MORVELANT_API void* qmDrwAddBlockFromDrw(void* drawing, const char16_t* name, void* source, int32_t mode, void* parent);

/** A layout. Size codes of paper are in properties.md; 0 takes the width and height in millimetres, a negative one the usual
 *  paper. */
MORVELANT_API void* qmDrwAddViewPaper(void* drawing, const char16_t* name, int32_t size_code, int32_t landscape,
                                      double width, double height);

/** The first view or layout that shows a block. */
MORVELANT_API void* qmDrwGetViewByBlock(void* drawing, void* block);

/** An entity of any block, by id or by the host's key (property 3002). */
MORVELANT_API void* qmDrwGetEntByID(void* drawing, int32_t id);
MORVELANT_API void* qmDrwGetEntByIDH(void* drawing, const char16_t* id);
MORVELANT_API void* qmDrwGetEntByKey(void* drawing, int32_t key);

/** Deletes a layer's entities in one block, or with 0 in all. */
MORVELANT_API int32_t qmLayerClear(void* layer, void* block);

/* ---- Drawing files --------------------------------------------------------------------------------------------- */

/* The extension chooses the format: .qmd, or .qmt for the same as text; all others are up to plug-ins. A name has at most 254 characters. Where a
 * parent window is asked for, 0 is the active one; a drawing window, if one is given, shows the drawing afterwards. */

/** Replaces what the drawing holds. The name may be "<Dialog>" or "<Recent>", which ask the user. After a failure the
 *  drawing is new and empty. Some failures are also told in a message box, which waits for a person where there is a
 *  screen: a service takes DISPLAY out of its environment before it starts the engine. */
MORVELANT_API int32_t qmDrwLoad(void* drawing, const char16_t* file, void* parent, void* window);

/** From what `qmDrwSaveMem` has left in memory. */
MORVELANT_API int32_t qmDrwLoadMem(void* drawing, void* image, void* window);

/** A new drawing that begins as a copy of a template: a path, a name in the folder for templates, or nothing for the
 *  usual one. Without a template it begins empty and the answer is 0. */
MORVELANT_API int32_t qmDrwNewT(void* drawing, const char16_t* name, const char16_t* file, void* window);

/** Adds the model of another drawing, whose name may be "<Dialog>". Mode 1 replaces the contents of blocks that are in
 *  both, 2 asks the user. */
MORVELANT_API int32_t qmDrwInsert(void* drawing, const char16_t* file, int32_t mode, void* parent);

/** The name may be "<Dialog>", or "<Origin>" for the drawing's own. An existing file stays as it is until the new one is
 *  complete; with `backup` the drawing's own file is kept as .bak. The answer is 0 while the drawing is being read, and
 *  from inside an event that tells of a preview: save a moment later. */
MORVELANT_API int32_t qmDrwSave(void* drawing, const char16_t* file, int32_t backup, void* parent);

/** The same for programs that understand no more than lines, arcs, circles and points: the file holds what can be printed
 *  of the model, made of these. The drawing stays as it is. */
MORVELANT_API int32_t qmDrwSaveExploded(void* drawing, const char16_t* file, int32_t backup, void* parent);

/** Copies the drawing into a block of memory. Answers the size of the block it needs, which is all it does without
 *  one. In a block that is smaller than that there is nothing of use, and the error code says so. */
MORVELANT_API int32_t qmDrwSaveMem(void* drawing, void* block, int32_t size);

/** Copies a user block of another drawing's file, or with an empty name all of them. Modes as for `qmDrwInsert`. */
MORVELANT_API void* qmDrwAddBlockFromFile(void* drawing, const char16_t* name, const char16_t* file, int32_t mode,
                                          void* parent);

/** Makes one block of the model of another drawing's file, as `qmDrwAddBlockFromDrw` does. Without a name it has that of the
 *  file. */
MORVELANT_API void* qmDrwAddBlockFile(void* drawing, const char16_t* name, const char16_t* file, int32_t mode,
                                      void* parent);

/** Unpacks the preview of a .qmd file, a picture as in a .bmp file, into global memory. Answers its size, 0 when there is
 *  none, or -1 when it is larger than the capacity. */
MORVELANT_API int32_t qmExtractPreview(const char16_t* file, void* memory, int32_t capacity);

/** What a .qmd file says of itself. There must be room for 40 units of the GUID and 4096 of the comment; results that are
 *  not wanted may be 0. */
MORVELANT_API int32_t qmExtractFileInfo(const char16_t* file, char16_t* guid, char16_t* comment, int32_t* user_int0,
                                        int32_t* user_int1);

/* ---- Plug-ins -------------------------------------------------------------------------------------------------- */

/* Libraries named *.qmplug beside this one read and write other formats; morvelant_plugin.h tells how to make one. They
 * go by their file names without the extension, of which 15 characters count. */

/** An option of a plug-in: 512 bytes, whose meaning is the plug-in's, and which are 0 when there is none. They are good
 *  until the next call. */
MORVELANT_API const void* qmPlugGetOption(const char16_t* plugin, int32_t option);

/** What the plug-in answers. */
MORVELANT_API int32_t qmPlugSetOption(const char16_t* plugin, int32_t option, int32_t value, int32_t flag);

/* ---- Lines of multiline styles --------------------------------------------------------------------------------- */

MORVELANT_API int32_t qmMLStyleAddLine(void* style, double offset, const char16_t* color, void* linetype);

/** A negative index puts the two lines back that a new style has. */
MORVELANT_API int32_t qmMLStyleDelLine(void* style, int32_t index);
MORVELANT_API int32_t qmMLStyleSortLines(void* style);

/* ---- Blocks and their entities --------------------------------------------------------------------------------- */

/** Deletes all entities, or those of a layer. */
MORVELANT_API int32_t qmBlockClear(void* block, void* layer);

/** Deletes what is erased; after that it cannot come back. */
MORVELANT_API int32_t qmBlockPurge(void* block);

/** Orders the entities by their tag (property 3029), or first by the place of their layers. */
MORVELANT_API int32_t qmBlockSortEnts(void* block, int32_t by_layer);

MORVELANT_API void* qmBlockAddLine(void* block, double x0, double y0, double x1, double y1);

/** From a point into a direction, in radians. */
MORVELANT_API void* qmBlockAddLineDir(void* block, double x, double y, double angle, double length);

/** A line that touches two circles or arcs: variant 0 or 1, and when they lie apart, 2 or 3 to cross between them. */
MORVELANT_API void* qmBlockAddLineTan(void* block, void* entity1, void* entity2, int32_t variant);

/** An endless line, or a ray that begins at the point. */
MORVELANT_API void* qmBlockAddXline(void* block, double x, double y, double angle, int32_t ray);
MORVELANT_API void* qmBlockAddXline2P(void* block, double x0, double y0, double x1, double y1, int32_t ray);

/** A point in the drawing's style. */
MORVELANT_API void* qmBlockAddPoint(void* block, double x, double y);

/** A point in a style of its own. Mode: 0 dot, 1 nothing, 2 plus, 3 cross, 4 tick; add 32 for a circle around it, 64 for
 *  a square, 128 for a diamond, 256 to fill them. Size: drawing units, or percent of the view's height when negative. */
MORVELANT_API void* qmBlockAddPoint2(void* block, double x, double y, int32_t mode, double size);

/** Without vertices; see "Polylines". */
MORVELANT_API void* qmBlockAddPolyline(void* block, int32_t fit, int32_t closed, int32_t filled);

/** In the current multiline style, without vertices. The fit is 0, 5, 6 or 101. */
MORVELANT_API void* qmBlockAddMline(void* block, int32_t fit, int32_t closed);

/** By its middle, or by its lower left corner and with round corners. */
MORVELANT_API void* qmBlockAddRect(void* block, double x, double y, double width, double height, double rotation,
                                   int32_t filled);
MORVELANT_API void* qmBlockAddRect2(void* block, double x, double y, double width, double height, double radius,
                                    int32_t filled);

MORVELANT_API void* qmBlockAddCircle(void* block, double x, double y, double radius, int32_t filled);

/** A positive sweep runs counter-clockwise. */
MORVELANT_API void* qmBlockAddArc(void* block, double x, double y, double radius, double start, double sweep);

/** An arc through three points; 0 when they lie on a line. */
MORVELANT_API void* qmBlockAddArc3P(void* block, double x0, double y0, double x1, double y1, double x2, double y2);

/** The larger radius lies along the rotation. A sweep of 0 makes it whole. */
MORVELANT_API void* qmBlockAddEllipse(void* block, double x, double y, double radius1, double radius2, double rotation,
                                      double start, double sweep);

/** One line of text in the drawing's current text style. "%%c" in it is a diameter sign, "%%d" a degree, "%%p" plus and
 *  minus, "\\U+2205" any character by its code. */
MORVELANT_API void* qmBlockAddText(void* block, const char16_t* text, double x, double y);

/** Alignment: where in the text the point lies, 0 left, 1 centre, 2 right on the base line, 3 to 5 in the middle, 6 to 8 at
 *  the top. With 0 for the height or the width factor the style's holds. */
MORVELANT_API void* qmBlockAddText2(void* block, const char16_t* text, double x, double y, int32_t alignment,
                                    double height, double width_factor, double rotation, double oblique);

/** The same, drawn by the system's own text output, for which the style needs a system font. A negative height is one in
 *  pixels: the text keeps its size on the screen. */
MORVELANT_API void* qmBlockAddTextWin(void* block, const char16_t* text, double x, double y);
MORVELANT_API void* qmBlockAddTextWin2(void* block, const char16_t* text, double x, double y, int32_t alignment,
                                       double height, double width_factor, double rotation, double unused);

/** A text of several lines, which break at the width unless that is 0. In it "\\P" ends a line, "\\H2x;" doubles the height,
 *  "\\C1;" colours, "\\S1/2;" is a fraction, and braces hold such changes together. Alignments run over left, centre and
 *  right, first at the base of the last line, then in the middle, then at the top. */
MORVELANT_API void* qmBlockAddMText(void* block, const char16_t* text, double x, double y, double wrap_width,
                                    int32_t alignment, double rotation, double height, double width_factor);

/** A line of text along a circle: over it when it runs clockwise, else under it. It begins at the angle, or with the
 *  alignment 1 has its middle there, or with 2 ends there. */
MORVELANT_API void* qmBlockAddArcText(void* block, const char16_t* text, double x, double y, double radius,
                                      double angle, int32_t clockwise, double height, double width_factor,
                                      int32_t alignment);

/** The definition of an attribute: a text that each reference to the block can give a value of its own. The mode is the
 *  sum of 1 invisible, 2 constant, 4 to verify, 8 preset and 16 locked in place. */
MORVELANT_API void* qmBlockAddAttDef(void* block, int32_t mode, const char16_t* tag, const char16_t* prompt,
                                     const char16_t* value, double x, double y, int32_t alignment, double height,
                                     double width_factor, double rotation, double oblique);

/** A smooth curve that leaves the first point and reaches the second in the given directions. */
MORVELANT_API void* qmBlockAddBezier(void* block, double x0, double y0, double angle0, double x1, double y1,
                                     double angle1);

/** A triangle and a quadrilateral in space. Edges: 1, 2, 4 and 8 hide the edge behind the first to fourth corner. */
MORVELANT_API void* qmBlockAddFace(void* block, int32_t edges, double x0, double y0, double z0, double x1, double y1,
                                   double z1, double x2, double y2, double z2);
MORVELANT_API void* qmBlockAddFace4(void* block, int32_t edges, double x0, double y0, double z0, double x1, double y1,
                                    double z1, double x2, double y2, double z2, double x3, double y3, double z3);

/** A reference, which shows what is in another block of the drawing: with the block's base point at x and y, scaled and
 *  then turned. Answers 0 when the block would stand in itself. */
MORVELANT_API void* qmBlockAddBlockRef(void* block, void* inserted, double x, double y, double scale, double rotation);

/** The same by the identifier of the block, which need not be there yet; `qmDrwResolveBlocks` finds it. */
MORVELANT_API void* qmBlockAddBlockRefID(void* block, int32_t inserted, double x, double y, double scale,
                                         double rotation);
MORVELANT_API void* qmBlockAddBlockRefIDH(void* block, const char16_t* inserted, double x, double y, double scale,
                                          double rotation);

/** A window in the block of a layout through which the model is seen: a point of the model in the middle, at so many
 *  units of it to one of the paper, and turned. A scale of 0 fits what the view of the model shows. */
MORVELANT_API void* qmBlockAddViewport(void* block, double x, double y, double width, double height, double center_x,
                                       double center_y, double scale, double twist);

/** A copy of any entity, also of another block of the drawing. */
MORVELANT_API void* qmBlockAddClone(void* block, void* entity);

/** Does nothing and answers 0. */
MORVELANT_API void* qmBlockAddSpline(void* block, int32_t unused1, int32_t unused2);

/** Walk the entities in drawing order. Erased ones are left out when property 111 of the engine is set. */
MORVELANT_API void* qmBlockGetFirstEnt(void* block);
MORVELANT_API void* qmBlockGetNextEnt(void* block, void* entity);
MORVELANT_API void* qmBlockGetLastEnt(void* block);
MORVELANT_API void* qmBlockGetPrevEnt(void* block, void* entity);

MORVELANT_API void* qmBlockGetEntByID(void* block, int32_t id);
MORVELANT_API void* qmBlockGetEntByIDH(void* block, const char16_t* id);
MORVELANT_API void* qmBlockGetEntByKey(void* block, int32_t key);

/** The terrain model with that number, from 0. */
MORVELANT_API void* qmBlockGetTIN(void* block, int32_t index);

/** Selects or unselects an entity, or with 0 all of them. */
MORVELANT_API int32_t qmBlockSelectEnt(void* block, void* entity, int32_t select);
MORVELANT_API int32_t qmBlockUnselect(void* block);

/** Walk what is selected, in the order in which it was. One walk at a time. */
MORVELANT_API void* qmBlockGetFirstSel(void* block);
MORVELANT_API void* qmBlockGetNextSel(void* block);

/* These edit all that is selected, and make the views anew: `qmWndRedraw` shows it. What is erased already takes no part. */

/** Protected entities stay, and those for which the host refuses. */
MORVELANT_API int32_t qmBlockSelErase(void* block);

/** With `copy` the entities stay as they are, and copies of them are changed. Nothing stays selected, unless property 42
    (UNSELAFTER) is 0: then the copies are with `select_copies`, and without it what was selected before. */
MORVELANT_API int32_t qmBlockSelMove(void* block, double dx, double dy, int32_t copy, int32_t select_copies);
MORVELANT_API int32_t qmBlockSelScale(void* block, double x, double y, double factor, int32_t copy,
                                      int32_t select_copies);
/** By radians, anticlockwise. */
MORVELANT_API int32_t qmBlockSelRotate(void* block, double x, double y, double angle, int32_t copy,
                                       int32_t select_copies);
/** At the line through two points. */
MORVELANT_API int32_t qmBlockSelMirror(void* block, double x1, double y1, double x2, double y2, int32_t copy,
                                       int32_t select_copies);

/** Puts in the place of each entity the parts that it consists of. What has none stays. */
MORVELANT_API int32_t qmBlockSelExplode(void* block);

/** Makes one polyline of lines, arcs and open polylines whose ends meet, to within the tolerance in x and in y, and
    gives it. Where there are none to join, polylines that are rectangles become entities of that kind, and the answer
    is 0. */
MORVELANT_API void* qmBlockSelJoin(void* block, double tolerance);

/* ---- Entities -------------------------------------------------------------------------------------------------- */

/* These edit an entity of any kind, in its drawing alone: `qmDrwRegenViews` shows what has become of it. */

/** Erases an entity, or with 0 brings it back. A protected one stays. */
MORVELANT_API int32_t qmEntErase(void* entity, int32_t erase);

MORVELANT_API int32_t qmEntMove(void* entity, double dx, double dy);
MORVELANT_API int32_t qmEntScale(void* entity, double x, double y, double factor);
MORVELANT_API int32_t qmEntRotate(void* entity, double x, double y, double angle);
MORVELANT_API int32_t qmEntMirror(void* entity, double x1, double y1, double x2, double y2);

/** Add simpler entities that look the same, or a parallel: to the right of a line, outside of a circle, and on the other
 *  side for a negative distance. The entity itself stays. Answer 0 when there is nothing to make. */
MORVELANT_API int32_t qmEntExplode(void* entity, int32_t unused);
MORVELANT_API int32_t qmEntOffset(void* entity, double distance);

/** Change what is drawn over what; the other entity has to be of the same block. */
MORVELANT_API int32_t qmEntToTop(void* entity);
MORVELANT_API int32_t qmEntToBottom(void* entity);
MORVELANT_API int32_t qmEntToAbove(void* entity, void* other);
MORVELANT_API int32_t qmEntToUnder(void* entity, void* other);

/** The grips of an entity, numbered from 0, and what dragging one to a point does. Answer 0 when there is none. */
MORVELANT_API int32_t qmEntGetGrip(void* entity, int32_t index, double* x, double* y);
MORVELANT_API int32_t qmEntPutGrip(void* entity, int32_t index, double x, double y);

/** Derives anew what depends on other values. */
MORVELANT_API int32_t qmEntUpdate(void* entity);

/** Takes over layer, linetype, colours, flags and height of another entity. */
MORVELANT_API int32_t qmEntCopyBase(void* entity, void* source);

/** Turns a construction line or ray into the direction of a vector. */
MORVELANT_API int32_t qmXlinePutDir(void* entity, double dx, double dy);

/* ---- Attributes of block references ----------------------------------------------------------------------------- */

/* A reference has one for each that its block defines. Tags are found in any letter case. */

/** One that the block does not define goes when the reference is refreshed. */
MORVELANT_API void* qmBlkRefAddAtt(void* reference, const char16_t* tag, const char16_t* value);
MORVELANT_API void* qmBlkRefGetFirstAtt(void* reference);
MORVELANT_API void* qmBlkRefGetNextAtt(void* reference, void* attribute);
/** The attribute, whose properties are 3501 to 3519: 3505 is its value. */
MORVELANT_API void* qmBlkRefGetAtt(void* reference, const char16_t* tag);

/* ---- Polylines -------------------------------------------------------------------------------------------------- */

/* The fit of a polyline tells how it follows its vertices: 0 with lines and arcs, 5 as a quadratic and 6 as a cubic
 * B-spline, 99 as a curve through them, 101 with round corners, 102 smooth but for fixed vertices. A vertex is a handle
 * of its own with properties from 5001 on. It ends with its polyline. */

/** Adds a vertex before another one, or with 0 at the end. */
MORVELANT_API void* qmPlineAddVer(void* polyline, void* before, double x, double y);

/** The same with the bulge and the widths of the segment behind it. The bulge is the tangent of a quarter of the angle
 *  that the arc turns by, positive for counter-clockwise. */
MORVELANT_API void* qmPlineAddVer2(void* polyline, void* before, double x, double y, double bulge, double start_width,
                                   double end_width);

/** Adds a vertex at the end, in a direction and distance from another one, or with 0 from the last one. */
MORVELANT_API void* qmPlineAddVerDir(void* polyline, void* from, double angle, double distance);

/** Deletes a vertex, unless it is the only one, or with 0 all. Of several paths, one that keeps a single vertex goes. */
MORVELANT_API int32_t qmPlineDeleteVer(void* polyline, void* vertex);

/* The walk through the vertices, or through the points of the curve while `qmPlineSimple` is on. */
MORVELANT_API void* qmPlineGetFirstVer(void* polyline);
MORVELANT_API void* qmPlineGetNextVer(void* polyline, void* vertex);
MORVELANT_API void* qmPlineGetLastVer(void* polyline);
MORVELANT_API void* qmPlineGetPrevVer(void* polyline, void* vertex);
/** By its index from 0. */
MORVELANT_API void* qmPlineGetVer(void* polyline, int32_t index);

/** The first vertex that is nearer than the tolerance in both x and y. */
MORVELANT_API void* qmPlineGetVerPt(void* polyline, double x, double y, double tolerance);

/** The vertex before the first segment that crosses the border of a square about the point. */
MORVELANT_API void* qmPlineGetSeg(void* polyline, double x, double y, double half_size);

/** Turns the direction round; the picture stays the same. */
MORVELANT_API int32_t qmPlineReverse(void* polyline);

/** Makes points of the curve, so many for each part of it (1 to 1000, else the option), or with `on` 0 forgets them. They
 *  do not follow later changes. Answers 0 when there are no more points than vertices. */
MORVELANT_API int32_t qmPlineSimple(void* polyline, int32_t on, int32_t steps);

/** 0 for a point outside, 1 inside, 2 on the outline. */
MORVELANT_API int32_t qmPlineContainPoint(void* polyline, double x, double y);

/** The arc that rounds the corner at a vertex. Answers 0, and twice the vertex, where there is none. */
MORVELANT_API int32_t qmPlineGetRoundPrm(void* polyline, void* vertex, double* x1, double* y1, double* bulge,
                                         double* x2, double* y2);

/* ---- Rectangles and multilines ---------------------------------------------------------------------------------- */

/** The corners of a rectangle with the bulges behind them: 4, or 8 when they are round or cut. Each array needs room for
 *  8. Answers how many. */
MORVELANT_API int32_t qmRectGetPolyline(void* rectangle, double* x, double* y, double* bulge);

/* The vertices of multilines work like those of polylines. */
MORVELANT_API void* qmMlineAddVer(void* multiline, void* before, double x, double y);
MORVELANT_API void* qmMlineAddVerDir(void* multiline, void* from, double angle, double distance);
MORVELANT_API int32_t qmMlineDeleteVer(void* multiline, void* vertex);
MORVELANT_API void* qmMlineGetFirstVer(void* multiline);
MORVELANT_API void* qmMlineGetNextVer(void* multiline, void* vertex);
MORVELANT_API void* qmMlineGetLastVer(void* multiline);
MORVELANT_API void* qmMlineGetPrevVer(void* multiline, void* vertex);
MORVELANT_API void* qmMlineGetVer(void* multiline, int32_t index);
MORVELANT_API void* qmMlineGetVerPt(void* multiline, double x, double y, double distance);
MORVELANT_API int32_t qmMlineReverse(void* multiline);

/** Does nothing and answers 0. */
MORVELANT_API void* qmMlineGetSeg(void* multiline);

/* ---- Hatches ---------------------------------------------------------------------------------------------------- */

/* A hatch fills closed loops with a colour or a pattern; loops inside others are islands. It follows the closed entities
 * that it was made of, or has points of its own. */

/** Fills the selected closed entities, if there are any. The pattern goes by its name in a file, `source` (.pat, beside the
 *  library when it has no folder). Without a name the source is the definition itself; see `qmHatchSetPattern`. Where there
 *  is no such pattern, the hatch is filled with its colour. */
MORVELANT_API void* qmBlockAddHatch(void* block, const char16_t* name, const char16_t* source, double scale,
                                    double angle);

/** The same for a hatch that is there; but here the file comes first, and the answer is 0 when there is no such pattern.
 *  Without a file the name is "SOLID", or the definition: a line of text for each family of lines, with its angle in degrees,
 *  a point x, y, the shift along and the distance of the next line, and up to six dashes, all between commas. */
MORVELANT_API int32_t qmHatchSetPattern(void* hatch, const char16_t* file, const char16_t* name, double scale,
                                        double angle);

/** Give a pattern line by line, between start and end: up to 100 lines with up to 8 dashes. The angle is in radians.
 *  `qmEntUpdate` shows the result. */
MORVELANT_API int32_t qmHatchPatStart(void* hatch);
MORVELANT_API int32_t qmHatchPatLine(void* hatch, double angle, double x0, double y0, double dx, double dy,
                                     int32_t dashes, double dash1, double dash2, double dash3, double dash4,
                                     double dash5, double dash6, double dash7, double dash8);
MORVELANT_API int32_t qmHatchPatEnd(void* hatch);

/** Give the loops point by point, between start and end: up to 1000 loops and 32000 points. A point that repeats the last
 *  one is refused. `qmEntUpdate` shows the result. */
MORVELANT_API int32_t qmHatchBoundStart(void* hatch);
MORVELANT_API int32_t qmHatchBoundPoint(void* hatch, double x, double y);
MORVELANT_API int32_t qmHatchBoundEndLoop(void* hatch);
MORVELANT_API int32_t qmHatchBoundEnd(void* hatch);

/** The number of points in a loop, and the points of all loops in a row. */
MORVELANT_API int32_t qmHatchGetLoopSize(void* hatch, int32_t index);
MORVELANT_API int32_t qmHatchGetPoint(void* hatch, int32_t index, double* x, double* y);

/* ---- Images ----------------------------------------------------------------------------------------------------- */

/* An image of table 6 has a name, a file and pixels. Blocks show it any number of times. */

/** From a picture file: BMP, and what the FreeImage library reads when it is there. Without a name the file's is taken.
 *  Answers 0 when the name is taken; a missing file leaves an image without pixels (property 1407 is 0). */
MORVELANT_API void* qmDrwAddImage(void* drawing, const char16_t* name, const char16_t* file);

/** A picture with 1, 4, 8 or 24 bits to a pixel and sides of 2 to 32767. The drawing keeps its size, not its pixels. */
MORVELANT_API void* qmDrwAddImage2(void* drawing, const char16_t* name, int32_t width, int32_t height, int32_t bits);

/** Shows an image in a rectangle, given by its lower left corner. Of two sizes one can be 0: the picture keeps its
 *  proportions. */
MORVELANT_API void* qmBlockAddImageRef(void* block, void* image, double x, double y, double width, double height,
                                       int32_t border);

/** Shows an ECW file where it says it lies. Answers 0 when it can't be opened; see morvelant_ecw.h. */
MORVELANT_API void* qmBlockAddEcw(void* block, const char16_t* file);

/* Pixels are counted from the lower left corner. What is changed is seen when the view is painted next. Those by colour
 * need a picture of 24 bits, those by index one of 8. */

MORVELANT_API int32_t qmImageSetPixelRGB(void* image, uint32_t x, uint32_t y, int32_t red, int32_t green, int32_t blue);
MORVELANT_API int32_t qmImageGetPixelRGB(void* image, uint32_t x, uint32_t y, int32_t* red, int32_t* green,
                                         int32_t* blue);
MORVELANT_API int32_t qmImageSetPixelI(void* image, uint32_t x, uint32_t y, int32_t index);
MORVELANT_API int32_t qmImageGetPixelI(void* image, uint32_t x, uint32_t y, int32_t* index);

/** The colours that indexes stand for, in pictures of up to 8 bits. */
MORVELANT_API int32_t qmImageSetPalColor(void* image, int32_t index, int32_t red, int32_t green, int32_t blue);
MORVELANT_API int32_t qmImageGetPalColor(void* image, int32_t index, int32_t* red, int32_t* green, int32_t* blue);

/** Makes one colour transparent, or none. */
MORVELANT_API int32_t qmImageSetTranColor(void* image, int32_t on, int32_t red, int32_t green, int32_t blue);

/** Does nothing and answers 0. */
MORVELANT_API int32_t qmImageResize(void* image, int32_t width, int32_t height);

/* ---- Viewports -------------------------------------------------------------------------------------------------- */

/** Shows another part of the model: what is in the middle, how many units there are to one of the paper, and the turn.
 *  A scale of 0 or less leaves the old one. */
MORVELANT_API int32_t qmVportSetView(void* viewport, double x, double y, double scale, double twist);

/* Layers that are frozen in a viewport. The drawing keeps the list for its host; all layers are drawn. */

MORVELANT_API int32_t qmVportFrolClear(void* viewport);
MORVELANT_API int32_t qmVportFrolAdd(void* viewport, void* layer);
/** From index 0; answers 0 past the end. */
MORVELANT_API void* qmVportFrolGet(void* viewport, int32_t index);
MORVELANT_API int32_t qmVportIsFrol(void* viewport, void* layer);

/* ---- Views ------------------------------------------------------------------------------------------------------ */

/* A view or layout is a record of table 7. All coordinates are drawing units. What is new in the drawing shows after
 * `qmDrwRegenViews`. */

/** Looks at a box around a centre; a width or height that is not above 0 keeps the size. A window follows when it is
 *  painted next. */
MORVELANT_API int32_t qmViewSetRect(void* view, double x, double y, double width, double height);

/** The same with two corners. */
MORVELANT_API int32_t qmViewSetRect2(void* view, double x1, double y1, double x2, double y2);

/** The area that the view keeps to while its limits are on (property 1375). Those of a layout are its paper. */
MORVELANT_API int32_t qmViewSetLimits(void* view, double x1, double y1, double x2, double y2);

/** The origin has to lie within the limits. */
MORVELANT_API int32_t qmViewSetGrid(void* view, double x, double y, double step_x, double step_y);

/** The paper of a layout: a size code above 0, or with 0 a width and height in millimetres; a negative code only turns
 *  the paper. */
MORVELANT_API int32_t qmViewSetPaperSize(void* view, int32_t code, int32_t landscape, double width, double height);

/** Makes what the view shows anew, for one entity or with 0 for all. */
MORVELANT_API int32_t qmViewRegen(void* view, void* entity);

/** The topmost entity that touches the square around a point, `distance` being half its side. Those on locked layers
 *  are not found. */
MORVELANT_API void* qmViewGetEntByPoint(void* view, double x, double y, double distance);

/** Finds the entities inside a rectangle, or also those that cross it; four zeros stand for all that is visible. At most
 *  `most` are kept for `qmViewGetEntity`; a negative number sets no limit. Answers how many. */
MORVELANT_API int32_t qmViewGetEntsByRect(void* view, double x1, double y1, double x2, double y2, int32_t crossing,
                                          int32_t most);

/** An entity that the last search found, by its index from 0. Index -1 forgets them all. */
MORVELANT_API void* qmViewGetEntity(int32_t index);

/** Draws a rectangle, or with four zeros everything, into a picture file with so many pixels for one drawing unit. The
 *  extension says what kind of file it is. */
MORVELANT_API int32_t qmViewRasterize(void* view, const char16_t* file, double x1, double y1, double x2, double y2,
                                      double scale);

/** The same as the content of a BMP file. Answers its size, also when no buffer is given. */
MORVELANT_API int32_t qmViewRasterizeMem(void* view, void* buffer, double x1, double y1, double x2, double y2,
                                         double scale);

/** Prints a rectangle of the view with so many millimetres for one drawing unit, so far from the left and the top edge of
 *  what can be printed on; on paper that lies, from the lower and the left edge. `dc` is a printer, or 0 for the one that
 *  the user has chosen. Answers whether it was printed. */
MORVELANT_API int32_t qmViewPrint(void* view, void* dc, double x1, double y1, double x2, double y2, double scale,
                                  double offset_x, double offset_y);

/* These draw over the view while the host answers MouseMove, with the pen that is selected then; at other times they draw
 * nothing. */

MORVELANT_API int32_t qmViewDrawMarker(void* view, double x, double y);
MORVELANT_API int32_t qmViewDrawLine(void* view, double x1, double y1, double x2, double y2);
MORVELANT_API int32_t qmViewDrawRect(void* view, double x1, double y1, double x2, double y2);

/** A dotted line through two points to the edge of the view, or a ray that begins at the first one. */
MORVELANT_API int32_t qmViewDrawXline(void* view, double x1, double y1, double x2, double y2, int32_t ray);

/* ---- Drawing windows -------------------------------------------------------------------------------------------- */

/* A drawing window is a child of a window of yours (see morvelant_windows.h). It shows a view, and commands run in it. */

/** `parent` is the window around it. Flags: 1 horizontal and 2 vertical scroll bar, 4 thin border, 8 sunken edge, 16 flat
 *  edge, 256 tabs below it that lead to the layouts. AddCommand tells when it can take commands of your own. */
MORVELANT_API void* qmCreateWindow(void* parent, int32_t flags, int32_t x, int32_t y, int32_t width, int32_t height);

/** Also from inside a callback. A command that runs there ends, and so does what it has opened to ask the user. One that has
 *  closed with its parent needs this, too: until then its handle is good, and its memory in use. */
MORVELANT_API int32_t qmDeleteWindow(void* window);

MORVELANT_API int32_t qmWndResize(void* window, int32_t x, int32_t y, int32_t width, int32_t height);

/** Shows a view; with 0 the window is empty. */
MORVELANT_API int32_t qmWndSelectView(void* window, void* view);

/** Zooms to a rectangle; four zeros stand for all that is drawn. */
MORVELANT_API int32_t qmWndZoomRect(void* window, double x1, double y1, double x2, double y2);

/** Enlarges what is shown by a factor. */
MORVELANT_API int32_t qmWndZoomScale(void* window, double factor);

/** Moves what is visible by a distance. */
MORVELANT_API int32_t qmWndZoomMove(void* window, double dx, double dy);

/** Paints the view anew as soon as no messages wait. */
MORVELANT_API int32_t qmWndRedraw(void* window);

MORVELANT_API int32_t qmWndSetFocus(void* window);

/** Pixels of the window for a point of the drawing, and back. Without a view they are 0, and so is the answer. */
MORVELANT_API int32_t qmCoordDrwToWnd(void* window, double x, double y, int32_t* px, int32_t* py);
MORVELANT_API int32_t qmCoordWndToDrw(void* window, int32_t px, int32_t py, double* x, double* y);
MORVELANT_API int32_t qmWndCoordFromDrw(void* window, double x, double y, int32_t* px, int32_t* py);
MORVELANT_API int32_t qmWndCoordToDrw(void* window, int32_t px, int32_t py, double* x, double* y);

/** Where the cursor is, with all that it snaps to. */
MORVELANT_API int32_t qmWndGetCursorCoord(void* window, int32_t* px, int32_t* py, double* x, double* y);

/** The entity at a pixel, or with negative ones at the cursor. */
MORVELANT_API void* qmWndGetEntByPoint(void* window, int32_t px, int32_t py);

/** A command line shows what commands ask, and what was typed before. The keys go to the drawing window it is connected
 *  with: without one, nobody can type names of commands, points and numbers there. It closes with its parent. */
MORVELANT_API void* qmCreateCmdwin(void* parent, int32_t x, int32_t y, int32_t width, int32_t height);
MORVELANT_API int32_t qmCmdwinResize(void* command_line, int32_t x, int32_t y, int32_t width, int32_t height);

/** Shows that nothing is asked for, in the language of now. */
MORVELANT_API int32_t qmCmdwinUpdate(void* command_line);

/** Connects a command line with the window; 0 takes it off. */
MORVELANT_API int32_t qmWndSetCmdwin(void* window, void* command_line);

/** A property window lists all values of what is selected, or with nothing selected those of the drawing, its view and its
 *  paper, and lets the user change them. It closes with its parent. */
MORVELANT_API void* qmCreatePropwin(void* parent, int32_t x, int32_t y, int32_t width, int32_t height);
MORVELANT_API int32_t qmPropwinResize(void* property_window, int32_t x, int32_t y, int32_t width, int32_t height);

/** Reads all values again, which the window does by itself when the drawing window is painted. With `rebuild` it also lists
 *  anew what is selected, at once and in the language of now. */
MORVELANT_API int32_t qmPropwinUpdate(void* property_window, int32_t rebuild);

/** Connects a property window with the drawing window whose values it shows; 0 takes it off. */
MORVELANT_API int32_t qmWndSetPropwin(void* window, void* property_window);

/* ---- Commands --------------------------------------------------------------------------------------------------- */

/** Runs a command by its id (commands.md lists them), and answers when it has ended. While another one runs there the answer
 *  is 0: that one ends, and this one follows. */
MORVELANT_API int32_t qmWndExeCommand(void* window, int32_t command, int32_t parameter);

/** Ends the command that runs; one that has opened a dialog, when that is answered. Answers 1 when there was none. */
MORVELANT_API int32_t qmWndStopCommand(void* window);

/** Lets the user click at a point. `snap` is the sum of the object snaps for it, whose numbers are in properties.md; 0 leaves
 *  them as they are. An index from 0 to 99 also keeps the point for `qmWndGetPointBuf`. Answers 0 when the user gave none. */
MORVELANT_API int32_t qmWndGetPoint(void* window, const char16_t* prompt, int32_t snap, int32_t index, double* x,
                                    double* y);
MORVELANT_API int32_t qmWndGetPointBuf(void* window, int32_t index, double* x, double* y);

/** Adds a command of your own, which the events CmdStart to CmdFinish tell about. Ids begin at 30001; neither id nor name
 *  may be taken. With `select_first` the user selects entities before it starts. */
MORVELANT_API void* qmCreateCommand(void* window, int32_t id, const char16_t* name, int32_t select_first);

/* For the callbacks of your commands. */

/** Ends the command when the callback is over. */
MORVELANT_API int32_t qmCmdExit(void);

/** Tells the user what to do: a text or the key of one. During CmdMouseMove it stands beside the cursor. */
MORVELANT_API int32_t qmCmdPrompt(void* command, const char16_t* text);

MORVELANT_API int32_t qmCmdRedraw(void* command);
MORVELANT_API int32_t qmCmdSetFocus(void* command);

/** Shows an entity as it is now, or with 0 all of them. */
MORVELANT_API int32_t qmCmdRegen(void* command, void* entity);

/** The entity at a pixel, or with negative ones at the cursor. */
MORVELANT_API void* qmCmdGetEntByPoint(void* command, int32_t px, int32_t py);

/** Selects an entity or takes it out of the selection; 0 stands for all. */
MORVELANT_API int32_t qmCmdSelectEnt(void* command, void* entity, int32_t select);

/* Points that the command keeps, each with a number of your choice. They are still there when it starts again. */
MORVELANT_API int32_t qmCmdClearPoints(void* command);
MORVELANT_API int32_t qmCmdAddPoint(void* command, int32_t index, double x, double y);
MORVELANT_API int32_t qmCmdGetPoint(void* command, int32_t index, double* x, double* y);

/** What typed distances and tracking refer to; `set` is 0 for nothing. */
MORVELANT_API int32_t qmCmdSetBasePoint(void* command, int32_t set, double x, double y);

/** Whether two points are at most so many pixels apart, in x and in y. */
MORVELANT_API int32_t qmCmdEqualPoints(void* command, double x1, double y1, double x2, double y2, int32_t pixels);

/* These draw during CmdMouseMove only. */
MORVELANT_API int32_t qmCmdDrawLine(void* command, double x1, double y1, double x2, double y2);
MORVELANT_API int32_t qmCmdDrawPickbox(void* command, int32_t px, int32_t py);

/* ---- Painting over a view --------------------------------------------------------------------------------------- */

/* During Paint or CmdMouseMove, between `qmPaintBegin` and `qmPaintEnd`. Places are drawing units, colours red, green and
 * blue. What cannot be seen is not drawn and answers 0. */

/** Begins with the foreground colour, thin lines and a font 5 units high. */
MORVELANT_API int32_t qmPaintBegin(void* window);
MORVELANT_API int32_t qmPaintEnd(void);

/** Styles are those of pens: PS_SOLID and so on. */
MORVELANT_API int32_t qmPaintSetPen(int32_t style, int32_t width, int32_t red, int32_t green, int32_t blue);
MORVELANT_API int32_t qmPaintSetBrush(int32_t red, int32_t green, int32_t blue);

/** A height below 0 counts pixels. */
MORVELANT_API int32_t qmPaintSetFont(const char16_t* name, double height, double angle, int32_t bold, int32_t italic,
                                     int32_t underline, int32_t strike_out);
MORVELANT_API int32_t qmPaintSetTextColor(int32_t red, int32_t green, int32_t blue);

/** One pixel; with size 1 also those beside it, with 2 a square of nine. */
MORVELANT_API int32_t qmPaintPixel(double x, double y, int32_t size, int32_t red, int32_t green, int32_t blue);

/** A mark as point entities have them. A size below 0 is a percentage of the window's height. */
MORVELANT_API int32_t qmPaintPoint(double x, double y, int32_t mode, double size);

MORVELANT_API int32_t qmPaintLine(double x1, double y1, double x2, double y2);

/** Through the vertices added since the last one; it takes three. */
MORVELANT_API int32_t qmPaintPline(int32_t closed, int32_t filled, int32_t outlined);
MORVELANT_API int32_t qmPaintPlineVer(double x, double y);

MORVELANT_API int32_t qmPaintCircle(double x, double y, double radius, int32_t filled, int32_t outlined);
MORVELANT_API int32_t qmPaintArc(double x, double y, double radius, double start, double sweep);

/** The alignment is that of device contexts: TA_CENTER and so on. */
MORVELANT_API int32_t qmPaintText(const char16_t* text, double x, double y, int32_t alignment);

/** Writes on any device context, with the base line at the place. */
MORVELANT_API int32_t qmTextOut(void* dc, int32_t px, int32_t py, const char16_t* text, int32_t color);

/** Of any window. */
MORVELANT_API int32_t qmGetClientSize(void* window, int32_t* width, int32_t* height);

/* ---- Dimensions ------------------------------------------------------------------------------------------------- */

/* Dimensions take the drawing's current dimension style. A text shows in place of the measurement, for which "<>" stands in
 * it; 0 or an empty one shows just the measurement. */

/** The line runs at an angle, through a point where the text stands. */
MORVELANT_API void* qmBlockAddDimRot(void* block, double x0, double y0, double x1, double y1, double line_x,
                                     double line_y, double angle, const char16_t* text);
MORVELANT_API void* qmBlockAddDimHor(void* block, double x0, double y0, double x1, double y1, double line_y,
                                     const char16_t* text);
MORVELANT_API void* qmBlockAddDimVer(void* block, double x0, double y0, double x1, double y1, double line_x,
                                     const char16_t* text);

/** The line runs in the direction from one point to the other; the second one has it at an offset to the left. */
MORVELANT_API void* qmBlockAddDimAli(void* block, double x0, double y0, double x1, double y1, double line_x,
                                     double line_y, const char16_t* text);
MORVELANT_API void* qmBlockAddDimAli2(void* block, double x0, double y0, double x1, double y1, double offset,
                                      const char16_t* text);

/** Tells one coordinate of a point. */
MORVELANT_API void* qmBlockAddDimOrd(void* block, double x, double y, double text_x, double text_y, int32_t along_x,
                                     const char16_t* text);

/** Of the circle through a point, or of a radius. The text stands in the direction of the point, so far from the centre. */
MORVELANT_API void* qmBlockAddDimRad(void* block, double center_x, double center_y, double x, double y, double text_x,
                                     double text_y, const char16_t* text);
MORVELANT_API void* qmBlockAddDimRad2(void* block, double center_x, double center_y, double radius, double angle,
                                      double text_distance, const char16_t* text);
MORVELANT_API void* qmBlockAddDimDia(void* block, double center_x, double center_y, double x, double y, double text_x,
                                     double text_y, const char16_t* text);
MORVELANT_API void* qmBlockAddDimDia2(void* block, double center_x, double center_y, double radius, double angle,
                                      double text_distance, const char16_t* text);

/** The angle between two points, seen from a centre, or between two lines: the one where the arc point is. The text stands on
 * the arc, from 0 at its start to 1 at its end. */
MORVELANT_API void* qmBlockAddDimAng(void* block, double center_x, double center_y, double x0, double y0, double x1,
                                     double y1, double arc_x, double arc_y, double text_pos, const char16_t* text);
MORVELANT_API void* qmBlockAddDimAng2(void* block, double x0, double y0, double x1, double y1, double x2, double y2,
                                      double x3, double y3, double arc_x, double arc_y, double text_pos,
                                      const char16_t* text);

/** A text of several lines, whose middle is given, with an arrow to a point. Beside the text the line ends in a landing of
 * some length. Flags: 1 the landing runs upwards, 2 it meets the text at a corner. The lines are aligned 0 centred, 1 left
 * or 2 right. */
MORVELANT_API void* qmBlockAddLeader(void* block, const char16_t* text, double text_x, double text_y, double landing,
                                     double x, double y, int32_t flags, int32_t alignment);

/* ---- Road plans -------------------------------------------------------------------------------------------------- */

/* A road runs from vertex to vertex. At those between its ends it can have an arc, entered and left through clothoids. A
 * station is the way along the road from its start. */

MORVELANT_API void* qmBlockAddRPlan(void* block);
MORVELANT_API void* qmRPlanAddVer(void* plan, double x, double y);

/** Without a vertex it deletes all; otherwise the last one stays. */
MORVELANT_API int32_t qmRPlanDeleteVer(void* plan, void* vertex);

/** Radius 0 for no curve, and length 0 for no clothoid before or behind the arc. Answers 0, and changes nothing, when the
 * curve does not fit. */
MORVELANT_API int32_t qmRPlanSetCurve(void* vertex, double radius, double clothoid1, double clothoid2);

/** The same for the place of a vertex. */
MORVELANT_API int32_t qmRPlanSetPos(void* vertex, double x, double y);

MORVELANT_API void* qmRPlanGetVer(void* plan, int32_t index);
MORVELANT_API void* qmRPlanGetFirstVer(void* plan);
MORVELANT_API void* qmRPlanGetLastVer(void* plan);
MORVELANT_API void* qmRPlanGetNextVer(void* plan, void* vertex);
MORVELANT_API void* qmRPlanGetPrevVer(void* plan, void* vertex);

/** The point at a station, and the direction there. The side is 1 in a curve to the left, -1 in one to the right, and 0 on a
 * straight line. */
MORVELANT_API int32_t qmRPlanGetPoint(void* plan, double station, double* x, double* y, double* direction,
                                      int32_t* side);

/** The point of the road that is nearest, its station, and how far away it is. */
MORVELANT_API int32_t qmRPlanGetDist(void* plan, double x, double y, double* near_x, double* near_y, double* station,
                                     double* distance);

/* ---- Terrain ----------------------------------------------------------------------------------------------------- */

/* A terrain is an entity made of points and triangles between them. Points and triangles are handles, too: 5051 to 5054 are
 * the index, X, Y and height of a point, 5061 the flags and 5062 to 5064 the corners of a triangle. */

MORVELANT_API void* qmBlockAddTIN(void* block);

/** Deletes the triangles, and the points as well unless `only_triangles` is set. */
MORVELANT_API int32_t qmTinClear(void* tin, int32_t only_triangles);

/** Adds a .tin file, or the points of a .pnt file: a line of text with name, X, Y and height for each. What is not embedded is
 * read again from there whenever the drawing is opened. */
MORVELANT_API int32_t qmTinLoad(void* tin, const char16_t* file, int32_t embed);
MORVELANT_API int32_t qmTinSave(void* tin, const char16_t* file, int32_t unused);

MORVELANT_API void* qmTinAddPoint(void* tin, int32_t unused, double x, double y, double z);
MORVELANT_API void* qmTinAddTrian(void* tin, void* point1, void* point2, void* point3);

/** With the triangles that use it. */
MORVELANT_API int32_t qmTinDelPoint(void* tin, void* point);
MORVELANT_API int32_t qmTinDelTrian(void* tin, void* triangle);

/** Makes all triangles run clockwise. */
MORVELANT_API int32_t qmTinNormalize(void* tin);

/** The height at a place; 0 when no triangle has the place inside, which its edges are not. */
MORVELANT_API int32_t qmTinGetZ(void* tin, double x, double y, double* z);

/** Answers how often a segment crosses the edges, and keeps the crossings, along its way, for `qmTinInterGetPoint`. */
MORVELANT_API int32_t qmTinInterLine(void* tin, double x0, double y0, double x1, double y1);
MORVELANT_API int32_t qmTinInterGetPoint(void* tin, int32_t index, double* x, double* y, double* z);

MORVELANT_API void* qmTinPointGetFirst(void* tin);
MORVELANT_API void* qmTinPointGetNext(void* tin, void* point);

/** The first point less than the distance away in X and in Y. */
MORVELANT_API void* qmTinPointGetByPos(void* tin, double x, double y, double distance);
MORVELANT_API void* qmTinTrianGetFirst(void* tin);
MORVELANT_API void* qmTinTrianGetNext(void* tin, void* triangle);
MORVELANT_API void* qmTinTrianGetByPos(void* tin, double x, double y);

/* ---- Cross sections and surfaces -------------------------------------------------------------------------------- */

/* Two lines of a cross section, such as the ground as line 0 and a road as line 1, and the areas between them, each from one
 * place where the lines meet, or are not more than 0.001 apart, to the next. Both run from left to right, and line 0 is at
 * least as long. There is one such calculation at a time. */

MORVELANT_API int32_t qmCSectClear(void);

/** Begins a piece of line 0 or 1. Its points follow, and `qmCSectEnd` adds it. */
MORVELANT_API int32_t qmCSectBegin(int32_t line);

/** Answers 0 for a point that is nearly the last one. */
MORVELANT_API int32_t qmCSectAddPoint(double x, double y);
MORVELANT_API int32_t qmCSectEnd(void);

/** Answers the number of areas, at most 50. */
MORVELANT_API int32_t qmCSectCalcArea(void);

/** The area is negative where line 1 lies below line 0. */
MORVELANT_API int32_t qmCSectGetArea(int32_t index, double* area, int32_t* points);
MORVELANT_API int32_t qmCSectGetAreaPoint(int32_t index, int32_t point, double* x, double* y);

/* A surface of triangles, and its section along a line in the plan. There is one at a time. */

/** Answers the buffer that sections are written to: x, y, z and station of each point, as four doubles. Arcs of the plan
 * are divided by an angle in degrees. */
MORVELANT_API void* qmSurfInitialize(int32_t capacity, double step);
MORVELANT_API int32_t qmSurfUnInitialize(void);

MORVELANT_API int32_t qmSurfClearTriangles(void);
MORVELANT_API int32_t qmSurfAddTriangle(double x1, double y1, double z1, double x2, double y2, double z2, double x3,
                                        double y3, double z3);

/** Answers 0, and the height 0, beside the surface. The second one also gives the corners of the triangle found. */
MORVELANT_API int32_t qmSurfGetZ(double x, double y, double* z);
MORVELANT_API int32_t qmSurfGetZ_dbg(double x, double y, double* z, double* x1, double* y1, double* z1, double* x2,
                                     double* y2, double* z2, double* x3, double* y3, double* z3);

MORVELANT_API int32_t qmSurfClearPlan(void);

/** The bulge is that of the arc to the next vertex: its height divided by half its chord; 0 for a straight line. */
MORVELANT_API int32_t qmSurfAddPlanVer(double x, double y, double bulge);

/** Answers the number of points: where the plan begins, bends and ends, and where it crosses a side of a triangle. */
MORVELANT_API int32_t qmSurfMakeSection(void);
MORVELANT_API int32_t qmSurfGetSectPoint(int32_t index, double* x, double* y, double* z);
/* ---- Dialogs ---------------------------------------------------------------------------------------------------- */

/** Asks the user for a drawing: 0 a file to open; 1 one of those opened last, or "<New>"; 2 a template, or "<NoTemplate>".
 *  Answers its name until the next call; empty when the user cancelled. */
MORVELANT_API const char16_t* qmDgGetFileName(void* parent, int32_t type);

/* Ask the user for one value. The dialog opens at (x, y) in the parent's client area, or in the parent's middle when they
 * are negative. */

/** Answers the text, of at most 255 characters, until the next call; empty when the user cancelled. */
MORVELANT_API const char16_t* qmDgGetValue(void* parent, int32_t x, int32_t y, const char16_t* title,
                                           const char16_t* prompt, const char16_t* text);
/** `text` holds what is shown first, and takes the answer with its final 0: `size` counts that, too. Answers 0, and
 *  leaves the text as it is, when the user cancelled. */
MORVELANT_API int32_t qmDgGetValue2(void* parent, int32_t x, int32_t y, const char16_t* title, const char16_t* prompt,
                                    char16_t* text, int32_t size);

/* ---- Without effect -------------------------------------------------------------------------------------------- */

/* Older hosts still call these. They do nothing and answer 0. */
MORVELANT_API int32_t qmIndicCreate(int32_t first, int32_t second);
MORVELANT_API int32_t qmIndicSetRange(int32_t first, int32_t second);
MORVELANT_API int32_t qmIndicSetPos(int32_t value);
MORVELANT_API int32_t qmIndicSetText(int32_t value);
MORVELANT_API int32_t qmIndicStep(void);
MORVELANT_API int32_t qmIndicDestroy(void);
MORVELANT_API int32_t qmTinAddPtype(void* tin, int32_t first, int32_t second, int32_t third);
MORVELANT_API int32_t qmTinPtypeDialog(void* tin, int32_t first, int32_t second);
MORVELANT_API int32_t qmTinDelPtype(int32_t first, int32_t second);
MORVELANT_API int32_t qmTinPtypeGetByName(int32_t first, int32_t second);
MORVELANT_API int32_t qmTinPtypeGetFirst(int32_t value);
MORVELANT_API int32_t qmTinPtypeGetNext(int32_t first, int32_t second);

#if defined(__cplusplus) && !defined(MORVELANT_BUILDING)
}
#endif

#endif
