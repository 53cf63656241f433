#include "foundation/engine.h"

#include <dlfcn.h>

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

static QmEngineState* state;

/// Where the library's file lies. Tests link the engine into their own program, which then counts as the library.
static std::u16string FindLibraryFolder() {
    Dl_info library{};
    std::error_code error;
    fs::path file;
    if (dladdr(reinterpret_cast<void*>(&KwEngine), &library) && library.dli_fname) file = library.dli_fname;
    // A program found through PATH is known by its bare name.
    if (!file.has_parent_path()) file = fs::read_symlink("/proc/self/exe", error);
    return fs::canonical(file.parent_path(), error).u16string();
}

static std::u16string FindInLibraryFolder(std::u16string_view name) {
    std::u16string path = state->library_folder + u'/';
    path += name;
    std::error_code error;
    return fs::exists(path, error) && !fs::is_directory(path, error) ? path : u"";
}

void KwFindDefaultLinetypeFile() { state->linetype_file = FindInLibraryFolder(u"acadiso.lin"); }
void KwFindDefaultHatchFile() { state->hatch_file = FindInLibraryFolder(u"hatches.pat"); }

void KwOnProcessAttach(std::u16string_view library_folder) {
    // Never destroyed: a host may stop the engine from its last exit handler.
    if (!state) state = new QmEngineState;
    *state = {};
    KwSetBaseName(u"Morvelant");
    state->version = u"" MORVELANT_VERSION ".0";
    state->library_folder = library_folder;
    KwSetAppFolder(u".\\Fonts", FolderFonts);
    KwSetAppFolder(u".\\Languages", FolderLanguages);
    KwSetAppFolder(u".\\Templates", FolderTemplates);
    KwSetAppFolder(u".\\Config", FolderConfig);
    KwFindDefaultLinetypeFile();
    KwFindDefaultHatchFile();
    state->font_extension = u"qmf";
    state->language_name = u"English";
}

QmEngineState& KwEngine() {
    if (!state) KwOnProcessAttach(FindLibraryFolder());
    return *state;
}

void KwSetBaseName(std::u16string_view name) {
    QmEngineState& engine = KwEngine();
    engine.base_name = name.substr(0, QmEngineState::MaxBaseName);
    engine.settings_file = engine.base_name + u".cfg";
    engine.recent_file = engine.base_name + u".mru";
    engine.font_map_file = engine.base_name + u".fmp";
    engine.plugin_file = engine.base_name + u".plc";
}

static std::u16string* GetAppFolder(int32_t which) {
    QmEngineState& engine = KwEngine();
    switch (which) {
        case FolderFonts: return &engine.font_folder;
        case FolderLanguages: return &engine.language_folder;
        case FolderTemplates: return &engine.template_folder;
        case FolderConfig: return &engine.config_folder;
        default: return nullptr;
    }
}

static bool IsHidden(std::u16string_view path) {
    while (path.ends_with(u'/')) path.remove_suffix(1);
    path.remove_prefix(path.rfind(u'/') + 1);
    return path.starts_with(u'.') && path != u"." && path != u"..";
}

static bool IsUsableFolder(const std::u16string& path, bool writable) {
    if (IsHidden(path)) return false;
    std::error_code error;
    const fs::file_status status = fs::status(path, error);
    if (!fs::is_directory(status)) return false;
    constexpr auto write = fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write;
    return !writable || (status.permissions() & write) != fs::perms::none;
}

bool KwSetAppFolder(std::u16string_view path, int32_t which) {
    constexpr size_t most_relative = 60, most = 254;
    std::u16string* folder = GetAppFolder(which);
    if (!folder || path.empty()) return false;

    std::u16string full;
    if (path.starts_with(u".\\") || path.starts_with(u"./")) {
        full = KwEngine().library_folder + u'/';
        full += path.substr(2, most_relative);
        if (full.size() > QmEngineState::MaxPath) return false;
    } else {
        full = path.substr(0, most);
    }
    std::replace(full.begin(), full.end(), u'\\', u'/');
    if (!IsUsableFolder(full, which == FolderConfig)) return false;
    *folder = full;
    return true;
}

std::u16string KwGetConfigPath(std::u16string_view file) {
    const std::u16string& folder = KwEngine().config_folder;
    return folder.empty() ? folder : (folder + u'/').append(file);
}
