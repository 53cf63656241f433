#include "database/plugins.h"

#include "platform/files.h"

constinit KwLasting<std::vector<QmFileType>> OpenFileTypes, SaveFileTypes;

// No plug-in can be loaded yet, so none has options, and the list of their states stays empty.
void DbLoadPlugins() {}
void DbLoadPluginOptions() {}
bool DbReadPluginStates(const std::u16string& path) { return File(path, File::ReadText).IsOpen(); }
bool DbWritePluginStates(const std::u16string& path) { return File(path, File::WriteText).Close(); }

void DbBuildFileFilters(const QmFileType& binary, const QmFileType& text) {
    OpenFileTypes->clear();
    SaveFileTypes->clear();
    if (!binary.extension.empty()) {
        OpenFileTypes->push_back(binary);
        SaveFileTypes->push_back(binary);
    }
    if (!text.extension.empty()) SaveFileTypes->push_back(text);
}
