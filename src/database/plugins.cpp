#include "database/plugins.h"

#include "platform/files.h"

constinit KwLasting<std::vector<QmPlugin>> Plugins;
constinit KwLasting<std::vector<QmFileType>> OpenFileTypes, SaveFileTypes;

// No plug-in can be loaded yet, so none has options, and the list of their states stays empty.
void DbLoadPlugins() {}
void DbLoadPluginOptions() {}
void DbShowPluginOptions(const QmPlugin&, HWND) {}
bool DbReadPluginStates(const std::u16string& path) { return File(path, File::ReadText).IsOpen(); }
bool DbWritePluginStates(const std::u16string& path) { return File(path, File::WriteText).Close(); }

/// One for each extension.
static void AddTypes(const QmPlugin& plugin, std::vector<QmFileType>& types) {
    for (std::u16string_view rest = plugin.extensions; !rest.empty();) {
        const size_t end = std::min(rest.find(u','), rest.size());
        if (end) types.push_back({std::u16string(rest.substr(0, end)), plugin.filter});
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
}

void DbBuildFileFilters(bool with_native) {
    const QmFileType binary{u"qmd", u"Morvelant drawing  (*.qmd)|*.qmd|"};
    const QmFileType text{u"qmt", u"Morvelant drawing (text mode)  (*.qmt)|*.qmt|"};
    OpenFileTypes->clear();
    SaveFileTypes->clear();
    if (with_native) {
        *OpenFileTypes = {binary};
        *SaveFileTypes = {binary, text};
    }
    for (const QmPlugin& plugin : *Plugins) {
        if (!plugin.enabled) continue;
        if (plugin.type == PluginImport) AddTypes(plugin, *OpenFileTypes);
        if (plugin.type == PluginExport) AddTypes(plugin, *SaveFileTypes);
    }
}
