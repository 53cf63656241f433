#include "foundation/settings.h"

#include "foundation/engine.h"
#include "foundation/keyfile.h"
#include "foundation/options.h"
#include "foundation/paths.h"
#include "platform/system/files.h"

constinit KwLasting<KwSettings> Settings;

namespace {

struct DialogKeys {
    const char16_t* prefix;
    int columns;
    int32_t width = 0, height = 0;  // as the dialog is at first; 0 when it keeps no place
    int32_t pane_width = 0;         // 0: no pane
    const char16_t* option = nullptr;
};

/// In the order of `KwDialog` and of the file.
const DialogKeys Dialogs[DialogCount] = {
    {u"DGLAY", 11, 600, 400, 190, u"_FILTERS"},
    {u"DGLAY2", 11, 600, 400},
    {u"DGLT", 7, 600, 400},
    {u"DGSLT", 2},
    {u"DGLOADLT", 3, 600, 400},
    {u"DGTS", 10, 600, 400},
    {u"DGIMG", 6, 600, 400},
    {u"DGPLUG", 4},
    {u"DGOPT", 2, 550, 400, 180},
    {u"DGLO", 4, 600, 400},
    {u"DGSF", 4, 550, 500, 0, u"_SEP"},
    {u"DGDPR", 2, 500, 400},
};

constexpr size_t MaxFolder = 254, MaxFile = 255, MaxLanguage = 31;

}  // namespace

KwSettings::KwSettings() {
    for (int i = 0; i < DialogCount; ++i) {
        dialogs[i].width = Dialogs[i].width;
        dialogs[i].height = Dialogs[i].height;
        dialogs[i].pane_width = Dialogs[i].pane_width;
    }
}

/// Calls `each` with every key of a dialog and the number or flag that belongs to it.
template <class Each>
static void ForEachKey(KwDialog dialog, Each each) {
    const DialogKeys& keys = Dialogs[dialog];
    KwDialogState& state = Settings->dialogs[dialog];
    const std::u16string prefix = keys.prefix;
    if (keys.width) {
        each(prefix + u"_X", state.x);
        each(prefix + u"_Y", state.y);
        each(prefix + u"_W", state.width);
        each(prefix + u"_H", state.height);
    }
    if (keys.pane_width) each(prefix + u"_FW", state.pane_width);
    if (keys.option) each(prefix + keys.option, state.option);
    for (int i = 0; i < keys.columns; ++i) each(prefix + FormatText(u"_COLW%d", i), state.column_widths[i]);
}

/// The file may have come with a library that has moved since, or has come with none yet: then takes that of this one.
static void ReadPath(const CKwKeyFile& keys, std::u16string_view key, std::u16string& file, void (*find_default)()) {
    keys.GetString(key, file, MaxFile);
    if (FileExists(file) || FileExists(KwJoinPath(KwEngine().library_folder, file))) return;
    const std::u16string kept = file;
    find_default();
    if (file.empty()) file = kept;
}

void KwReadSettingsFile(std::u16string_view path) {
    CKwKeyFile keys;
    if (!keys.Load(path)) return;
    QmEngineState& engine = KwEngine();
    keys.Get(u"SHOWRECENT", Settings->show_recent);
    keys.Get(u"WNDSTYLE", Settings->window_style);
    keys.GetString(u"CMDFONT", Settings->command_font, KwSettings::MaxFontName);
    Settings->command_font_size = static_cast<int32_t>(
        keys.GetReal(u"CMDFONTSIZE", Settings->command_font_size, KwSettings::LeastFontSize, KwSettings::MostFontSize));
    keys.Get(u"LASTDIR", engine.last_folder, MaxFolder);
    KwReadOptions(keys);
    for (int i = 0; i < DialogCount; ++i)
        ForEachKey(KwDialog(i), [&](const std::u16string& key, auto& value) { keys.Get(key, value); });
    keys.GetString(u"DGTS_TEXT", Settings->sample_text, KwSettings::MaxSampleText);
    ReadPath(keys, u"LINETYPES", engine.linetype_file, KwFindDefaultLinetypeFile);
    ReadPath(keys, u"HATCHES", engine.hatch_file, KwFindDefaultHatchFile);
    keys.Get(u"DEFAULT_LNG", engine.language_name, MaxLanguage);
}

static void PutPair(File& file, std::u16string_view key, int32_t value) {
    PutPair(file, key, FormatText(u"%d", value));
}

bool KwWriteSettingsFile(File& file) {
    const QmEngineState& engine = KwEngine();
    PutPair(file, u"SHOWRECENT", Settings->show_recent);
    PutPair(file, u"WNDSTYLE", Settings->window_style);
    PutPair(file, u"CMDFONT", Settings->command_font);
    PutPair(file, u"CMDFONTSIZE", Settings->command_font_size);
    PutPair(file, u"LASTDIR", engine.last_folder);
    KwWriteOptions(file);
    for (int i = 0; i < DialogCount; ++i) {
        ForEachKey(KwDialog(i), [&](const std::u16string& key, int32_t value) { PutPair(file, key, value); });
        if (i == DialogTextStyle) PutPair(file, u"DGTS_TEXT", Settings->sample_text);
    }
    PutPair(file, u"LINETYPES", engine.linetype_file);
    PutPair(file, u"HATCHES", engine.hatch_file);
    PutPair(file, u"DEFAULT_LNG", engine.language_name);
    return file.Close();
}
