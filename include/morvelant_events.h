/* morvelant_events.h: the callbacks of hosts, one for each event; morvelant.h includes it.
 *
 * Where the text says so, a callback that calls `qmEventReturnCode` with anything but 0 changes what the engine does next.
 * x and y are in drawing units, px and py are pixels of the window. Buttons: 1 left, 2 right, 4 middle. Keys: 1 Shift,
 * 2 Ctrl. Mouse flags: 1 left button, 2 right button, 4 Shift, 8 Ctrl, 16 middle button.
 */
#ifndef MORVELANT_EVENTS_H
#define MORVELANT_EVENTS_H

#include <stdint.h>
#ifndef __cplusplus
#include <uchar.h>
#endif

/** The mouse moved over the drawing window that has the keyboard. */
typedef void (*QmOnMouseMove)(void* window, int32_t buttons, int32_t keys, int32_t px, int32_t py, double x, double y);
/** Button 1 or 2 went down. A code keeps the engine from handling it. */
typedef void (*QmOnMouseDown)(void* window, int32_t button, int32_t keys, int32_t px, int32_t py, double x, double y);
/** Button 1 went up, or button 2 while a command runs. */
typedef void (*QmOnMouseUp)(void* window, int32_t button, int32_t keys, int32_t px, int32_t py, double x, double y);
/** The left button was clicked twice. */
typedef void (*QmOnMouseDblClk)(void* window, int32_t buttons, int32_t keys, int32_t px, int32_t py, double x,
                                double y);
/** The cursor's point is wanted; `aperture` is in drawing units. A code makes the point left in x and y the snapped
 *  one. */
typedef void (*QmOnMouseSnap)(void* window, double aperture, double* x, double* y);
/** The cursor left the window. */
typedef void (*QmOnMouseLeave)(void* window);
/** Never fired: the wheel only zooms. */
typedef void (*QmOnMouseWheel)(void);
/** A key went down; `data` is the key message's own. A code keeps the engine from handling it. */
typedef void (*QmOnKeyDown)(void* window, int32_t key, int32_t data, int32_t ctrl, int32_t shift);
/** A view is painted: stage 0 under the drawing, stage 1 over it. `dc` is the device context to draw on. */
typedef void (*QmOnPaint)(void* window, void* view, int32_t stage, void* dc, int32_t left, int32_t top, int32_t right,
                          int32_t bottom);
/** The visible area changed; `pixel` is the size of a pixel in drawing units. */
typedef void (*QmOnZoom)(void* window, double left, double bottom, double right, double top, double pixel);
/** The window shows another view. */
typedef void (*QmOnSelectView)(void* window, void* view);
/** The mouse moves while the host asks for the point with this index, 0 to 99. */
typedef void (*QmOnGetPoint)(void* window, void* view, int32_t index, double x, double y);
/** A new drawing window takes the host's own commands now. */
typedef void (*QmOnAddCommand)(void* window);
/** A host's command starts. A code stops it. */
typedef void (*QmOnCmdStart)(void* command, int32_t parameter);
/** A host's command ended. */
typedef void (*QmOnCmdFinish)(void* command);
/** A text was typed for a host's command. A code ends the command. */
typedef void (*QmOnCmdString)(void* command, const char16_t* text);
/** Button 1 or 2 went down while a command runs. A code ends a host's command. */
typedef void (*QmOnCmdMouseDown)(void* command, int32_t button, int32_t flags, int32_t px, int32_t py, double x,
                                 double y);
/** Button 1 or 2 went up while a host's command runs. A code ends the command. */
typedef void (*QmOnCmdMouseUp)(void* command, int32_t button, int32_t flags, int32_t px, int32_t py, double x,
                               double y);
/** The mouse moved while a host's command runs; `dc` is ready for its rubber band. */
typedef void (*QmOnCmdMouseMove)(void* command, void* dc, int32_t flags, int32_t px, int32_t py, double x, double y);
/** A command made an entity. */
typedef void (*QmOnAddEntity)(void* drawing, void* block, void* entity);
/** How far the regeneration of a whole block is: 0 to 100. */
typedef void (*QmOnRegen)(void* drawing, void* view, int32_t percent);
/** A file is read or written. Kind 0: loading, 1: saving, each with value 0 at the start and 1 at the end; 2: so many
 *  items follow; 3: item number `value` follows. The drawing may be null, and so is the file with kinds 2 and 3. */
typedef void (*QmOnFioProgress)(void* drawing, int32_t kind, int32_t value, const char16_t* file);
/** A selection changed: `selected` is 1 when it grew; `changed` entities did, or with 0 all; a single one is given;
 *  `count` entities are selected now. */
typedef void (*QmOnSelection)(void* drawing, void* block, int32_t selected, int32_t changed, void* entity,
                              int32_t count);
/** A property of an object changed; 599 is the drawing's modified mark. */
typedef void (*QmOnPropChanged)(void* drawing, int32_t property, void* object);
/** A grip was picked. */
typedef void (*QmOnGripSelect)(void* entity, int32_t grip, double x, double y);
/** A grip is about to move, or shows where it would when `preview` is 1. The target may be changed. A code leaves the
 *  grip where it is. */
typedef void (*QmOnGripMove)(void* entity, int32_t grip, double* x, double* y, double* value, int32_t preview);
/** An entity is about to be erased. A code keeps it. */
typedef void (*QmOnEntErase)(void* entity);
/** An entity was moved. `preview` is 1 in these four while the user only tries: after the call the entity is as it was
 *  before. */
typedef void (*QmOnEntMove)(void* entity, double dx, double dy, int32_t preview);
/** An entity was rotated about a point. */
typedef void (*QmOnEntRotate)(void* entity, double x, double y, double angle, int32_t preview);
/** An entity was scaled from a point. */
typedef void (*QmOnEntScale)(void* entity, double x, double y, double factor, int32_t preview);
/** An entity was mirrored at a line. */
typedef void (*QmOnEntMirror)(void* entity, double x1, double y1, double x2, double y2, int32_t preview);
/** A property of an entity changed. A number that docs/properties.md does not list has no value to read: mostly it stands
 *  for both coordinates of a point. */
typedef void (*QmOnEntProp)(void* entity, int32_t property);
/** Help on a topic is wanted. */
typedef void (*QmOnHelp)(void* drawing, int32_t topic);
/** The engine has rebuilt its texts; the host adds its own with `qmStrAdd`. */
typedef void (*QmOnAddStr)(void);
/** Never fired. */
typedef void (*QmOnFontReplace)(void);

#endif
