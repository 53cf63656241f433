// plugins.h: libraries beside ours that read and write other drawing formats; morvelant_plugin.h tells what they offer.
#pragma once

#include "foundation/lasting.h"
#include "morvelant_windows.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class Module;
class QmDrawing;

enum QmPluginType : int32_t { PluginImport = 2, PluginExport = 3, PluginLoadImage = 4 };

/// One interface of a library; each can be switched off for itself.
struct QmPlugin {
    uint64_t id = 0;  ///< counts from 1
    QmPluginType type = PluginImport;
    int32_t index = 0;       ///< in its library
    std::u16string library;  ///< its name without folder and extension
    uint16_t version[4] = {};
    int64_t file_time = 0;  ///< seconds since 1970
    uint64_t file_size = 0;
    std::u16string name, description, author, copyright;
    std::u16string extensions;  ///< as in "dxf,dwg"
    std::u16string filter;      ///< as file dialogs take it
    bool enabled = true, has_options = false;
    const Module* module = nullptr;
};
extern KwLasting<std::vector<QmPlugin>> Plugins;

/// Finds the plug-in libraries in the library's folder. All of them are switched on then.
void DbLoadPlugins();
/// Lets every plug-in read its own options.
void DbLoadPluginOptions();
/// Opens the dialog of a plug-in that has options.
void DbShowPluginOptions(const QmPlugin& plugin, HWND owner);

/// The options of the first plug-in in a library of that name, as far as it has any.
void DbGetPluginOption(std::u16string_view library, int32_t option, void* buffer);
int32_t DbSetPluginOption(std::u16string_view library, int32_t option, int32_t value, bool flag);

/// Which plug-ins the user has switched off.
bool DbReadPluginStates(const std::u16string& path);
bool DbWritePluginStates(const std::u16string& path);

/* Files whose extension is not ours go to the first plug-in that is on and lists it. */

/// Into a new drawing. After a failure the plug-in may have left a message.
bool DbImportDrawing(QmDrawing& drawing, const std::u16string& file, std::u16string& message);
bool DbExportDrawing(QmDrawing& drawing, const std::u16string& file, const std::vector<uint8_t>& preview);
/// Answers the size of the picture, 0 when there is none.
int64_t DbGetPluginPreview(const std::u16string& file, void* picture, size_t capacity);

/// A file type as the dialogs for opening and saving offer it.
struct QmFileType {
    std::u16string extension, filter;
    /// In place of the filter, the key of its name: see `GetOwnText`.
    const char16_t* key = nullptr;
};
extern KwLasting<std::vector<QmFileType>> OpenFileTypes, SaveFileTypes;

/// Builds both lists from the types of the plug-ins that are switched on, and our own.
void DbBuildFileFilters(bool with_native);
