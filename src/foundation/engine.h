// engine.h: what the engine knows about itself: its names, its folders and the files that belong to them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

struct QmEngineState {
    static constexpr size_t MaxBaseName = 26, MaxPath = 259;

    /// Outstanding calls of `qmInitialize`.
    uint32_t start_count = 0;

    /// The caption of every message box, and the first part of the names of the files kept between runs.
    std::u16string base_name;
    std::u16string settings_file, recent_file, font_map_file, plugin_file;

    std::u16string version;
    std::u16string library_folder;
    /// Empty when there is none. `KwSetAppFolder` sets them.
    std::u16string font_folder, language_folder, template_folder, config_folder;

    /// The linetypes and hatch patterns that dialogs offer; empty when there are none.
    std::u16string linetype_file, hatch_file;
    std::u16string font_extension;
    /// Kept for the host; no language is loaded from it.
    std::u16string language_name;
    /// Where the file dialogs were used last.
    std::u16string last_folder;

    /// The file dialogs offer nothing but the types of plug-ins. Counts at start-up.
    bool hide_native_types = false;
    /// The list of recent files is written whenever a drawing joins it.
    bool save_recent_at_once = true;
    /// The middle button opens the menus, and the right one those of object snap.
    bool swap_mouse_buttons = false;
    /// Of the host, for the engine's dialogs: 16 and 32 pixels wide, or null.
    void *small_icon = nullptr, *large_icon = nullptr;
};

/// The one state of the engine. The first call fills it in, whichever function of the library makes it.
QmEngineState& KwEngine();

/// Sets everything to what it is before the first `qmInitialize`, for a library that lies in this folder.
void KwOnProcessAttach(std::u16string library_folder);

/// Keeps the first 26 characters and names the files after them; existing files stay where they are.
void KwSetBaseName(std::u16string_view name);

enum QmAppFolder : int32_t { FolderFonts = 13, FolderLanguages = 14, FolderTemplates = 16, FolderConfig = 17 };

/// Sets one of the four folders: a path, or one below the library's folder when it begins with ".\". False when there
/// is no such folder, or it is hidden, or the configuration could not be written to it.
bool KwSetAppFolder(std::u16string_view path, int32_t which);

/// Take a file beside the library, or none when there is no such file.
void KwFindDefaultLinetypeFile();
void KwFindDefaultHatchFile();

/// Where settings are kept between runs: in the folder for the configuration, else in one of the user's, which may not
/// be there yet. Empty when there is no place for them.
std::u16string KwGetConfigFolder();
/// Makes the user's folder when it is the one. Call it before saving anything there.
void KwMakeConfigFolder();
/// The path of a file kept between runs; empty when there is no place for it.
std::u16string KwGetConfigPath(std::u16string_view file);
/// The path of a drawing that new ones begin as. A name that begins with "\" lies in the Templates folder; the path is
/// empty when there is none.
std::u16string KwGetTemplatePath(std::u16string_view name);
