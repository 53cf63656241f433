#include "database/plugins.h"

std::vector<QmFileType> OpenFileTypes, SaveFileTypes;

void DbLoadPlugins() {}
void DbLoadPluginOptions() {}
bool DbReadPluginStates(const std::u16string&) { return false; }

void DbBuildFileFilters(const QmFileType& binary, const QmFileType& text) {
    OpenFileTypes.clear();
    SaveFileTypes.clear();
    if (!binary.extension.empty()) {
        OpenFileTypes.push_back(binary);
        SaveFileTypes.push_back(binary);
    }
    if (!text.extension.empty()) SaveFileTypes.push_back(text);
}
