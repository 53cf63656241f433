// plugins.h: libraries beside ours that read and write other drawing formats.
#pragma once

#include "foundation/lasting.h"
#include "morvelant_windows.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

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
};
extern KwLasting<std::vector<QmPlugin>> Plugins;

/// Opens the dialog of a plug-in that has options.
void DbShowPluginOptions(const QmPlugin& plugin, HWND owner);

/// Finds the plug-in libraries in the library's folder; those already loaded stay as they are.
void DbLoadPlugins();
/// Lets every plug-in read its own options.
void DbLoadPluginOptions();

/// Which plug-ins the user has switched off.
bool DbReadPluginStates(const std::u16string& path);
bool DbWritePluginStates(const std::u16string& path);

/// A file type as the dialogs for opening and saving offer it.
struct QmFileType {
    std::u16string extension, filter;
};
extern KwLasting<std::vector<QmFileType>> OpenFileTypes, SaveFileTypes;

/// Builds both lists from the types of the plug-ins that are switched on, and our own.
void DbBuildFileFilters(bool with_native);
