// settings.h: what the engine keeps between runs beside the options: above all, how its dialogs were left.
#pragma once

#include "foundation/lasting.h"

#include <cstdint>
#include <string>
#include <string_view>

class File;

enum KwDialog {
    DialogLayerProperties,
    DialogLayers,
    DialogLinetypes,
    DialogSelectLinetype,
    DialogLoadLinetypes,
    DialogTextStyle,
    DialogImages,
    DialogPlugins,
    DialogOptions,
    DialogLayouts,
    DialogSelectFont,
    DialogDrawingInfo,
    DialogCount
};

/// How a dialog was left. The dialogs keep it up to date themselves.
struct KwDialogState {
    static constexpr int MaxColumns = 11;

    int32_t x = -1, y = -1;  // -1: not placed yet
    int32_t width = 0, height = 0;
    int32_t pane_width = 0;
    /// The layer filters are shown; the fonts are shown with their origin.
    bool option = true;
    int32_t column_widths[MaxColumns] = {};  // 0: as the grid likes it
};

struct KwSettings {
    static constexpr size_t MaxFontName = 30, MaxSampleText = 63;
    static constexpr int32_t LeastFontSize = 8, MostFontSize = 24;

    bool show_recent = true;   // the check box of the dialog of recent files
    int32_t window_style = 0;  // the host's own
    /// Of the command window; it has a font of its own when this is empty.
    std::u16string command_font;
    int32_t command_font_size = 15;
    KwDialogState dialogs[DialogCount];
    std::u16string sample_text;  // of the Text Style dialog

    KwSettings();
};

extern KwLasting<KwSettings> Settings;

/// Without such a file everything stays as it is.
void KwReadSettingsFile(std::u16string_view path);
/// Closes the file.
bool KwWriteSettingsFile(File& file);
