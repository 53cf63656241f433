// settings.h: the request for one drawing, and how it is to look.
#pragma once

#include "geometry/box.h"
#include "morvelant_windows.h"

#include <cstdint>
#include <optional>

/// Stands for the colour that a view writes with: white on black, black on white.
constexpr uint32_t ForegroundColor = 0xEFFFFFFE;

struct DispPenStyle {
    int32_t style = PS_SOLID, width = 1;
    uint32_t color = 0;
};

struct DispDrawSettings {
    /// Draw what is smaller than two pixels as one, or not at all.
    bool tiny_as_pixel = true;
    bool low_resolution_pan = false;
    int32_t point_mode = 3;
    double point_size = -3;
    uint32_t foreground = 0xFFFFFF, background = 0;
    DispPenStyle highlight{PS_DOT, 1, 0}, drag{PS_SOLID, 1, 0};
    /// In pixels: glyphs below the first size are boxes, below the second they are not filled.
    double glyph_box_size = 0, glyph_fill_size = 0;
    bool show_lineweights = true;

    /* What is still drawn while the user pans. */
    bool pan_fills = false, pan_hatches = false, pan_wide_lines = false;
    bool pan_lineweights = false, pan_linetypes = false, pan_glyph_fills = false;
    int32_t pan_glyph_boxes = 0;

    uint32_t Resolve(uint32_t color) const { return color == ForegroundColor ? foreground : color; }
};

enum class DispPass {
    Normal,
    /// What is selected, when the normal pass is over.
    Highlight,
    /// Only what is selected, with the drag pen.
    Drag,
    /// Everything, with the pen and brush that the caller has selected.
    DrawAll,
};

struct DispPrintMode {
    /// Lineweights grow with the drawing, or else stay as they are at this scale.
    bool scale_lineweights = false;
    double scale = 1;
    bool all_black = false;
};

struct CDispDrawParams {
    HDC dc = nullptr;
    /// Whose waiting input ends the drawing early; none: nothing does.
    HWND window = nullptr;
    /// Pixels, the right and bottom ones included.
    RECT pixels{};
    /// The drawing point in the middle.
    CGePoint center;
    double units_per_pixel = 1;
    double rotation = 0;
    /// The model inside a viewport of a layout.
    bool inside_viewport = false;
    bool clip = true;
    /// Fills the pixels with the background colour first.
    bool fill_background = false;
    /// The user is moving the view.
    bool pan = false;
    /// For a file or a printer: what lies under the cursor is still asked of the picture before.
    bool aside = false;
    DispPass pass = DispPass::Normal;
    DispDrawSettings settings;
    std::optional<DispPrintMode> print;

    /* Inside a viewport. */

    /// Drawing units per pixel of the paper, by which lineweights are measured.
    double paper_units_per_pixel = 0;
    /// What of the paper is in sight, and with it of the model.
    RECT paper_pixels{};
};
