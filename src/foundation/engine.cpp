/*
 * Owns the engine's single state and the paths derived from it. KwEngine is the way in: its first
 * call finds the library's folder and lets KwOnProcessAttach fill in the defaults, unless that has
 * already run. The setters for names and folders go through KwEngine too, and the functions at the
 * end build paths for settings and templates from what they stored.
 */
#include "foundation/engine.h"

#include "foundation/lasting.h"
#include "foundation/options.h"
#include "foundation/remembered.h"
#include "foundation/settings.h"
#include "foundation/text.h"
#include "platform/dialogs/dialog.h"
#include "platform/system/files.h"
#include "platform/system/module.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <utility>

static constinit KwLasting<QmEngineState> state;
static constinit bool attached = false;

static std::u16string FindBesideLibrary(std::u16string_view name) {
    const std::u16string path = (state->library_folder + u'/').append(name);
    return FileExists(path) ? path : std::u16string();
}

void KwFindDefaultLinetypeFile() {
    // The second name is tried only when the first is not there; if both are missing the path ends
    // up empty.
    state->linetype_file = FindBesideLibrary(u"acadiso.lin");
    if (state->linetype_file.empty()) state->linetype_file = FindBesideLibrary(u"linetypes.lin");
}
void KwFindDefaultHatchFile() { state->hatch_file = FindBesideLibrary(u"hatches.pat"); }

void KwOnProcessAttach(std::u16string library_folder) {
    // Comes first because KwSetBaseName and KwSetAppFolder below call KwEngine, which would
    // otherwise start this function again without end.
    attached = true;
    *state = {};
    *Settings = {};
    ++KwEngineStart;
    ForgetLastFolder();
    KwInitOptions();
    KwSetBaseName(u"Morvelant");
    state->version = u"" MORVELANT_VERSION ".0";
    // Has to be set before the folders and default files, which are looked up below it.
    state->library_folder = std::move(library_folder);
    // The results are not needed: a folder that is missing stays empty from the reset above.
    KwSetAppFolder(u".\\Fonts", FolderFonts);
    KwSetAppFolder(u".\\Languages", FolderLanguages);
    KwSetAppFolder(u".\\Templates", FolderTemplates);
    KwSetAppFolder(u".\\Config", FolderConfig);
    KwFindDefaultLinetypeFile();
    KwFindDefaultHatchFile();
    state->font_extension = u"qmf";
    state->language_name = u"English";
    state->small_icon = LoadImageW(OwnPictures, MAKEINTRESOURCEW(106), IMAGE_ICON, 16, 16, 0);
    state->large_icon = LoadImageW(OwnPictures, MAKEINTRESOURCEW(105), IMAGE_ICON, 32, 32, 0);
}

QmEngineState& KwEngine() {
    if (!attached) {
        const std::u16string library = GetLibraryPath();
        // Cuts off the file name: "/opt/cad/lib.so" gives "/opt/cad".
        KwOnProcessAttach(library.substr(0, library.rfind(u'/')));
    }
    return *state;
}

void KwSetBaseName(std::u16string_view name) {
    QmEngineState& engine = KwEngine();
    engine.base_name = CutText(name, QmEngineState::MaxBaseName);
    // These names are derived only here, so a base name assigned directly would leave them behind.
    // "Demo" gives "Demo.cfg".
    engine.settings_file = engine.base_name + u".cfg";
    engine.recent_file = engine.base_name + u".mru";
    engine.font_map_file = engine.base_name + u".fmp";
    engine.plugin_file = engine.base_name + u".plc";
}

// Gives the field itself, for the caller to write to; null for a number that is none of the four,
// such as 15.
static std::u16string* GetAppFolder(int32_t which) {
    QmEngineState& engine = KwEngine();
    switch (which) {
        case FolderFonts:
            return &engine.font_folder;
        case FolderLanguages:
            return &engine.language_folder;
        case FolderTemplates:
            return &engine.template_folder;
        case FolderConfig:
            return &engine.config_folder;
        default:
            return nullptr;
    }
}

// The stored folder changes only after all checks have passed, so a refused path leaves the former
// one in force.
bool KwSetAppFolder(std::u16string_view path, int32_t which) {
    constexpr size_t most_relative = 60, most = 254;
    std::u16string* folder = GetAppFolder(which);
    if (!folder || path.empty()) return false;

    std::u16string full;
    if (path.starts_with(u".\\") || path.starts_with(u"./")) {
        // Both prefixes are two characters long. With the library in "/opt/cad", ".\Fonts" becomes
        // "/opt/cad/Fonts" once the slashes are turned below.
        full = (KwEngine().library_folder + u'/').append(CutText(path.substr(2), most_relative));
        if (full.size() > QmEngineState::MaxPath) return false;
    } else {
        full = CutText(path, most);
    }
    std::replace(full.begin(), full.end(), u'\\', u'/');
    const std::optional<FileInfo> info = GetFileInfo(full);
    // Being read-only matters for the configuration alone, as settings are written there.
    if (!info || !info->is_folder || info->is_hidden || (which == FolderConfig && info->is_read_only)) return false;
    *folder = full;
    return true;
}

/// Where the settings are kept that have no folder of their host's or beside the library.
static std::u16string GetUserFolder() {
    const std::u16string config = GetEnvironment("XDG_CONFIG_HOME"), home = GetEnvironment("HOME");
    // A relative or empty value is passed over in favour of the home folder.
    if (config.starts_with(u'/')) return config + u"/morvelant";
    return home.empty() ? home : home + u"/.config/morvelant";
}

std::u16string KwGetConfigFolder() {
    const std::u16string& folder = KwEngine().config_folder;
    return folder.empty() ? GetUserFolder() : folder;
}

void KwMakeConfigFolder() {
    // A configuration folder that was set needs no making, since KwSetAppFolder takes only
    // existing ones.
    if (KwEngine().config_folder.empty()) MakeFolder(GetUserFolder());
}

std::u16string KwGetConfigPath(std::u16string_view file) {
    const std::u16string folder = KwGetConfigFolder();
    // Without this test a missing folder would give "/" and the file name, a path in the root.
    return folder.empty() ? folder : (folder + u'/').append(file);
}

std::u16string KwGetTemplatePath(std::u16string_view name) {
    if (!name.starts_with(u'\\')) return std::u16string(name);
    const std::u16string& folder = KwEngine().template_folder;
    // The leading backslash is dropped: "\a.dwg" becomes the folder, a slash and "a.dwg".
    return folder.empty() ? folder : (folder + u'/').append(name.substr(1));
}
