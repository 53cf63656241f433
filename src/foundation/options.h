// options.h: what the user prefers, and keeps between runs.
#pragma once

#include "foundation/color.h"
#include "foundation/lasting.h"
#include "foundation/units.h"

#include <cmath>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

class CKwKeyFile;
class File;

/// The units are for where there is no drawing, as are the ways to draw points. All colours are RGB.
struct KwOptions : KwUnits {
    static constexpr size_t MaxTemplateDrawing = 127, MaxTemplateFolder = 255, MaxSeparators = 3;

    // New drawings begin as a copy of the template. `KwSetTemplateDrawing` and `KwSetTemplateFolder` set these.
    std::u16string template_drawing, template_folder;

    bool show_block_base = true;  // of a block being edited
    bool show_hidden_blocks = true;

    // Selecting.
    bool auto_select = true;  // also while no command runs
    bool pick_first = true;   // a command takes what was selected before it
    bool pick_auto = true;    // a click on nothing opens a window
    bool pick_drag = false;   // the button is held while a window is drawn
    bool pick_add = true;     // a click adds and Shift removes; else a click replaces and Shift adds
    int32_t pick_box = 4;     // pixels
    bool unselect_after = true;
    bool select_in_polygon = true;  // by a click into its inside
    bool select_by_layer = false;   // only on the current one
    int32_t select_pen_style = 2, select_pen_size = 1;
    KwColor select_pen_color = KwRgb(255, 0, 255);
    int32_t drag_pen_style = 0, drag_pen_size = 1;
    KwColor drag_pen_color = KwRgb(205, 50, 205);

    // Grips.
    bool grips = true;
    int32_t grip_size = 4;  // pixels
    KwColor grip_color = KwRgb(0, 63, 255);
    int32_t grip_object_limit = 100;  // with more entities selected there are none
    bool mark_vertices = true;        // with their index

    // Moving the view. Steps are parts of it.
    double zoom_step = 1.3, pan_horizontal_step = 0.333, pan_vertical_step = 0.333;
    bool realtime_scrollbar = true;

    // The cursor.
    bool cursor_arrow = true, cursor_cross = true;
    int32_t cross_size = 0;     // percent of the screen, or pixels when below 0; 0 is all of it
    int32_t cursor_prompt = 1;  // 0 none, 2 without the name of the command

    // How fine things are drawn.
    int32_t spline_segments = 30;  // lines for each curve, 2 to 50
    bool pixel_entities = true;    // show what is as small as a pixel
    double char_box_size = 5;      // pixels; smaller characters are boxes
    double char_fill_size = 15;    // smaller ones are not filled
    int32_t char_quality = 3;      // 1 to 7

    // What is drawn while the view is dragged.
    int32_t pan_step = 10;  // pixels
    bool pan_low_resolution = true;
    bool pan_filling = false, pan_hatch = false, pan_pline_width = false, pan_lineweight = false;
    bool pan_linetype = false, pan_fill_chars = false;
    int32_t pan_rect_chars = 15;  // pixels; smaller texts are rectangles

    /// Behind degrees, minutes and seconds. `KwSetDmsSeparators` sets them.
    std::u16string dms_separators = u"d'\"";

    // The views of model and paper space.
    KwColor color_back_model = KwRgb(0, 0, 0), color_back_paper = KwRgb(169, 169, 169);
    KwColor color_fore_model = KwRgb(255, 255, 255), color_fore_paper = KwRgb(0, 0, 0);
    KwColor color_cursor_model = KwRgb(255, 255, 255), color_cursor_paper = KwRgb(0, 0, 0);
    KwColor color_paper = KwRgb(255, 255, 255), color_paper_shadow = KwRgb(64, 64, 64);

    // Measuring commands.
    KwColor measure_point_color = KwRgb(255, 0, 0), measure_line_color = KwRgb(255, 255, 0);
    int32_t measure_line_size = 2;
    bool measure_fill_area = true;

    // Object snap. Sizes are pixels.
    bool snap_magnet = true, snap_mark = true, snap_aperture_box = true;
    bool snap_menu = false;  // on the middle button
    int32_t snap_mark_size = 6, snap_aperture_size = 8;
    KwColor snap_mark_color = KwRgb(255, 191, 127);

    bool explode_arcs = false;  // and circles, into polylines

    // For this run only.
    bool rebuild_language = false;  // a language file replaces the whole translation, not only texts of known keys
    bool skip_erased = false;       // while the host walks through the entities of a block
    bool print_in_inches = false;   // the dialog begins with them
    bool add_to_recent = true;      // the drawings that the host loads
};

extern KwLasting<KwOptions> Options;

/// Everything as in a new installation.
void KwInitOptions();
/// The same, but for the templates and the units.
void KwSetDefaultOptions();

/// Takes the options that the settings file holds, and leaves the others as they are.
void KwReadOptions(const CKwKeyFile& settings);
void KwWriteOptions(File& settings);
/// The same with a file of their own. False when it is not such a file, or could not be written.
bool KwReadOptions(std::u16string_view profile);
bool KwWriteOptions(std::u16string_view profile);

/// Each empties the option and sets it when there is such a file or folder. A drawing whose name begins with "\" lies
/// in the Templates folder.
void KwSetTemplateDrawing(std::u16string_view name);
void KwSetTemplateFolder(std::u16string_view path);
/// The first 3 characters, up to a blank.
void KwSetDmsSeparators(std::u16string_view text);

/// All there is to know of an option: its name in files, what it may be, and how users see it.
struct KwOption {
    template <class Value>
    using In = Value KwOptions::*;
    using Place = std::variant<In<bool>, In<int32_t>, In<KwColor>, In<double>, In<std::u16string>>;
    struct Range {
        double least = -HUGE_VAL, most = HUGE_VAL;
        /// Files are trusted with other values, unless these would do harm.
        bool in_files = false;
    };
    /// `Inverted`: users read the opposite of the flag. `Switch`: a number above 0 is on. `Pen`: a line is solid or dotted.
    enum Form : uint8_t { Usual, Inverted, Switch, Pen };

    const char16_t* key;
    Place place;
    /// In the Options dialog: thousands count the categories, the rest the lines in them. 0: not there.
    int32_t row = 0;
    const char16_t* label = nullptr;
    Range range{};
    Form form = Usual;
    int32_t decimals = 3;
};
std::span<const KwOption> KwGetOptions();
const KwOption::Range& KwGetRange(const KwOption::Place& place);
/// Leaves the option as it is when the value is out of range.
void KwSetOption(double KwOptions::*option, double value);
