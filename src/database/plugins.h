// plugins.h: libraries beside ours that read and write other drawing formats.
#pragma once

#include "foundation/lasting.h"

#include <string>
#include <vector>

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

/// Builds both lists from the two native types, either of which may be empty, and those of the plug-ins.
void DbBuildFileFilters(const QmFileType& binary, const QmFileType& text);
