/* morvelant_plugin.h: what a library has to offer that reads and writes other drawing formats.
 *
 * Build some of these functions into a shared object `NAME.qmplug`, link it with the engine, and put it beside
 * `libmorvelant.so`: the next start of the engine finds it. Only the first two have to be there; examples/sketch.cpp is a
 * small one.
 *
 * A plug-in has up to 100 interfaces, counted from 0: each reads or writes some formats, and users can switch it off.
 * What is handed to it as `drawing` is a handle like any other, for all that morvelant.h has to offer. File names are
 * UTF-16, all other texts UTF-8. Buffers come filled with zeros. Everything is called from one thread.
 */
#ifndef MORVELANT_PLUGIN_H
#define MORVELANT_PLUGIN_H

#include <stdint.h>
#ifndef __cplusplus
#include <uchar.h>
#endif

#define MORVELANT_PLUGIN_API __attribute__((visibility("default")))

#ifdef __cplusplus
extern "C" {
#endif

MORVELANT_PLUGIN_API int32_t QmPlug_CountIfaces(void);

/** 2 reads files, 3 writes them, 4 is for pictures; an interface of another type is left out. */
MORVELANT_PLUGIN_API int32_t QmPlug_GetIType(int32_t index);

/** For the list of plug-ins. The buffers have 64, 256 and 64 bytes. */
MORVELANT_PLUGIN_API void QmPlug_GetIName(int32_t index, char* name, char* description, char* author);

/** The extensions, as in "dxf,dwg", and how the file dialogs offer them, as in "Drawings (*.dxf)|*.dxf|". The buffers
 *  have 16 and 64 bytes. */
MORVELANT_PLUGIN_API void QmPlug_GetFileExt(int32_t index, char* extensions, char* filter);

/** The version of the library, for the list of plug-ins. */
typedef struct {
    uint16_t version[4];
    char copyright[64];
} QmPlugInfo;
MORVELANT_PLUGIN_API extern const QmPlugInfo QmPlug_Info;

/* ---- Files ----------------------------------------------------------------------------------------------------- */

/** Tells the host how far it is. Kind 2: `value` items follow; kind 3: one of them is done. */
typedef void (*QmPlugProgress)(int32_t kind, int32_t value);

/** Fills a new drawing from a file. Answers 0 for a failure, and may leave a text in `message`, which has 256
 *  characters. The drawing can't be deleted meanwhile. */
MORVELANT_PLUGIN_API int32_t QmPlug_Import(int32_t index, void* drawing, const char16_t* file, QmPlugProgress progress,
                                           char16_t* message);

/** Writes the drawing to a file. One that is there already should stay as it is when this fails. The preview is a picture
 *  as in a .bmp file. Whatever options of the engine are changed here are put back afterwards. */
MORVELANT_PLUGIN_API int32_t QmPlug_Export(int32_t index, void* drawing, const char16_t* file, const void* preview,
                                           int32_t size, QmPlugProgress progress, char16_t* message);

/** Puts a picture of a file, as in a .bmp file, into global memory of that capacity, which `GlobalLock` of
 *  morvelant_windows.h opens. Answers its size, 0 for none. */
MORVELANT_PLUGIN_API int32_t QmPlug_GetPreview(const char16_t* file, void* memory, int32_t capacity);

/* ---- Options --------------------------------------------------------------------------------------------------- */

/* What a number stands for is up to the plug-in. The other functions are only called where this one is. */

/** Shows a dialog. `flag` is property 18 of the engine. */
MORVELANT_PLUGIN_API void QmPlug_DlgOptions(int32_t index, void* owner, int32_t flag);

/** At the start of the engine: the folder for settings, or an empty text when there is none. It may be made only when
 * there is something to be saved: before the dialog, and before an option is set. */
MORVELANT_PLUGIN_API void QmPlug_LoadOptions(const char16_t* folder);

/** For `qmPlugGetOption`, which answers the buffer as it is left here. It has 512 bytes. */
MORVELANT_PLUGIN_API void QmPlug_GetOption(int32_t option, void* buffer);

/** For `qmPlugSetOption`, which hands on the answer. */
MORVELANT_PLUGIN_API int32_t QmPlug_SetOption(int32_t option, int32_t value, int32_t flag);

#ifdef __cplusplus
}
#endif

#endif
