// options.cpp: the options as lines of the settings file and of profiles.
#include "foundation/options.h"

#include "foundation/angle.h"
#include "foundation/engine.h"
#include "foundation/keyfile.h"
#include "foundation/paths.h"
#include "platform/system/files.h"

#include <algorithm>

// At load there is only the empty holder. The KwOptions with its defaults is made when something
// first reaches through it.
constinit KwLasting<KwOptions> Options;

namespace {

using O = KwOptions;
// Stands for no limit. KwGetRange hands out a reference to it, so it has to outlast the call, as a
// constant at this level does.
constexpr KwOption::Range Any;

/// In the order of the files.
constexpr KwOption Lines[] = {
    {u"TPLDRWNEW", &O::template_drawing},
    {u"TPLDIR", &O::template_folder},
    {u"SHOWBLOCKBP", &O::show_block_base},
    {u"SHOWHIDBLOCKS", &O::show_hidden_blocks},
    {u"AUTOSEL", &O::auto_select},
    {u"PICKFIRST", &O::pick_first, 3001, u"DG_OPT_SEL_PICKFIRST", Any, KwOption::Inverted},
    {u"PICKAUTO", &O::pick_auto, 3003, u"DG_OPT_SEL_IMPWIN"},
    {u"PICKDRAG", &O::pick_drag, 3004, u"DG_OPT_SEL_PDRAG"},
    {u"PICKADD", &O::pick_add, 3005, u"DG_OPT_SEL_SHIFTADD", Any, KwOption::Inverted},
    {u"PICKBOX", &O::pick_box, 2001, u"DG_OPT_SEL_PBOXSIZE", {2, 30}},
    {u"UNSELAFTER", &O::unselect_after, 3002, u"DG_OPT_SEL_UNSELAFTER"},
    {u"SELINPGON", &O::select_in_polygon, 3006, u"DG_OPT_SEL_PGONIP"},
    {u"SELBYLAYER", &O::select_by_layer, 3007, u"DG_OPT_SEL_CURLAYER"},
    {u"SELPENSTYLE", &O::select_pen_style, 2003, u"DG_OPT_SEL_PENSTYLE", Any, KwOption::Pen},
    {u"SELPENSIZE", &O::select_pen_size, 2004, u"DG_OPT_SEL_PENSIZE", {1, 5}},
    {u"SELPENCOLOR", &O::select_pen_color, 2002, u"DG_OPT_SEL_PENCOLOR"},
    {u"DRAGPENSTYLE", &O::drag_pen_style, 2006, u"DG_OPT_SEL_DRAGSTYLE", Any, KwOption::Pen},
    {u"DRAGPENSIZE", &O::drag_pen_size, 2007, u"DG_OPT_SEL_DRAGSIZE", {1, 5}},
    {u"DRAGPENCOLOR", &O::drag_pen_color, 2005, u"DG_OPT_SEL_DRAGCOLOR"},
    {u"GRIPS", &O::grips, 4002, u"DG_OPT_GRIP_ON"},
    {u"GRIPSIZE", &O::grip_size, 4001, u"DG_OPT_GRIP_SIZE", {2, 30}},
    {u"GRIPCOLOR", &O::grip_color, 4003, u"DG_OPT_GRIP_COLOR"},
    {u"GRIPOBJLIM", &O::grip_object_limit, 4004, u"DG_OPT_GRIP_LIMIT", {1, 1000}},
    {u"MARKPLINEVER", &O::mark_vertices, 4005, u"DG_OPT_GRIP_VERTEX"},
    {u"ZOOMSTEP", &O::zoom_step, 6006, u"DG_OPT_RES_ZOOMSTEP", {1.01, 3}},
    {u"PANHORSTEP", &O::pan_horizontal_step, 6007, u"DG_OPT_RES_PANHSTEP", {0.01, 1}},
    {u"PANVERSTEP", &O::pan_vertical_step, 6008, u"DG_OPT_RES_PANVSTER", {0.01, 1}},
    {u"RTSCROLLBAR", &O::realtime_scrollbar, 6009, u"DG_OPT_RES_RTSCROLLB"},
    {u"CURSORARROW", &O::cursor_arrow, 1001, u"DG_OPT_CUR_SHOWARROW"},
    {u"CURSORCROSS", &O::cursor_cross, 1002, u"DG_OPT_CUR_SHOWCROSS"},
    {u"SIZECROSS", &O::cross_size, 1003, u"DG_OPT_CUR_SIZECROSS", {-200, 100}},
    {u"SPLINESEGS", &O::spline_segments, 6001, u"DG_OPT_RES_CURVE", {2, 50, true}},
    {u"PIXENT", &O::pixel_entities, 6002, u"DG_OPT_RES_PIXENT"},
    {u"CHARBOXSIZE", &O::char_box_size, 6003, u"DG_OPT_RES_CHARBOXSIZE", {3, 30}},
    {u"CHARFILLSIZE", &O::char_fill_size, 6004, u"DG_OPT_RES_CHARFILLSIZE", {3, 100}},
    {u"CHARQUALITY", &O::char_quality, 6005, u"DG_OPT_RES_CHARQUALITY", {1, 7, true}},
    {u"PANSTEP", &O::pan_step, 7001, u"DG_OPT_PAN_STEP", {0, 50}},
    {u"PANLOWRES", &O::pan_low_resolution, 7009, u"DG_OPT_PAN_LOWRES"},
    {u"PANFILLING", &O::pan_filling, 7002, u"DG_OPT_PAN_FILLING"},
    {u"PANHATCH", &O::pan_hatch, 7003, u"DG_OPT_PAN_HATCH"},
    {u"PANPLWIDTH", &O::pan_pline_width, 7004, u"DG_OPT_PAN_PLINEWIDTH"},
    {u"PANLWEIGHT", &O::pan_lineweight, 7005, u"DG_OPT_PAN_LWEIGHT"},
    {u"PANLTYPE", &O::pan_linetype, 7006, u"DG_OPT_PAN_LTYPE"},
    {u"PANFILLCHAR", &O::pan_fill_chars, 7007, u"DG_OPT_PAN_FILLCHAR"},
    {u"PANRECTCHAR", &O::pan_rect_chars, 7008, u"DG_OPT_PAN_RECTCHAR", {0, 50}},
    {u"ANGSEPDMS", &O::dms_separators},
    {u"CURSORPROMPT", &O::cursor_prompt, 1004, u"DG_OPT_CUR_SHOWPROMPT", Any, KwOption::Switch},
    {u"COLORBACKM", &O::color_back_model},
    {u"COLORBACKP", &O::color_back_paper},
    {u"COLORFOREM", &O::color_fore_model},
    {u"COLORFOREP", &O::color_fore_paper},
    {u"COLORCURSORM", &O::color_cursor_model},
    {u"COLORCURSORP", &O::color_cursor_paper},
    {u"COLORPAPER", &O::color_paper},
    {u"COLORPAPER2", &O::color_paper_shadow},
    {u"LUNITS", &O::lunits, 0, nullptr, {1, 5, true}},
    {u"LUPREC", &O::luprec, 0, nullptr, {0, 8, true}},
    {u"INSUNITS", &O::insunits, 0, nullptr, {0, 20, true}},
    {u"AUNITS", &O::aunits, 0, nullptr, {0, 4, true}},
    {u"ANGBASE", &O::angbase, 0, nullptr, Any, KwOption::Usual, 5},
    {u"ANGDIR", &O::angdir},
    {u"AUPREC", &O::auprec, 0, nullptr, {0, 8, true}},
    {u"PDMODE", &O::pdmode},
    {u"PDSIZE", &O::pdsize, 0, nullptr, Any, KwOption::Usual, 5},
    {u"MEASCOLORPNT", &O::measure_point_color, 8001, u"DG_OPT_MEAS_POINTCOLOR"},
    {u"MEASCOLORLINE", &O::measure_line_color, 8002, u"DG_OPT_MEAS_LINECOLOR"},
    {u"MEASLINESIZE", &O::measure_line_size, 8003, u"DG_OPT_MEAS_LINESIZE", {1, 5}},
    {u"MEASFILLAREA", &O::measure_fill_area, 8004, u"DG_OPT_MEAS_AREAFILL"},
    {u"OSMAGNET", &O::snap_magnet, 5003, u"DG_OPT_OS_MAGNET"},
    {u"OSMARK", &O::snap_mark, 5001, u"DG_OPT_OS_MARKER"},
    {u"OSAPERBOX", &O::snap_aperture_box, 5002, u"DG_OPT_OS_APERBOX"},
    {u"OSMBMENU", &O::snap_menu, 5004, u"DG_OPT_OS_MBMENU"},
    {u"OSMARKSIZE", &O::snap_mark_size, 5007, u"DG_OPT_OS_MARKSIZE", {2, 30}},
    {u"OSAPERSIZE", &O::snap_aperture_size, 5006, u"DG_OPT_OS_APERSIZE", {2, 30}},
    {u"OSMARKCOLOR", &O::snap_mark_color, 5005, u"DG_OPT_OS_COLOR"},
    {u"EXPLODEARC", &O::explode_arcs, 9001, u"DG_OPT_OTH_EXPLARC"},
};

// The first line of a written profile, and what CKwKeyFile::Load is given when one is read. Both
// sides have to use the same text.
constexpr std::string_view ProfileSignature = "Quenmar profile";

}  // namespace

// Assigns over the existing object, so references to it stay good. Units, templates and the flags
// for this run go back to their defaults too.
void KwInitOptions() { *Options = {}; }

void KwSetDefaultOptions() {
    // Starts from the defaults and copies back what is to survive. An option added to KwOptions is
    // therefore reset here unless it gets a line of its own.
    KwOptions fresh;
    // Assigning through the base class copies the KwUnits part alone, and leaves the rest of fresh
    // at its defaults.
    static_cast<KwUnits&>(fresh) = *Options;
    fresh.template_drawing = Options->template_drawing;
    fresh.template_folder = Options->template_folder;
    *Options = fresh;
}

// What a value is read into depends on its type. Texts have to be set with care, and are left to the caller.
static void Take(std::u16string_view value, const KwOption&, bool& option) { option = ParseInt(value) != 0; }
static void Take(std::u16string_view value, const KwOption&, KwColor& option) { option = ParseInt(value); }
// Taken as parsed, whatever the range of the line says. KwReadOptions looks at zoom_step and
// angbase once all lines are read.
static void Take(std::u16string_view value, const KwOption&, double& option) { option = ParseFloat(value); }
// Empty, but needed: std::visit has to compile for each type a Place can hold. KwReadOptions
// passes the texts to their setters afterwards.
static void Take(std::u16string_view, const KwOption&, std::u16string&) {}
static void Take(std::u16string_view value, const KwOption& line, int32_t& option) {
    const int32_t number = ParseInt(value);
    const auto& [least, most, in_files] = line.range;
    // The range binds a file only where in_files is set. LUPREC=12 is outside 0 to 8 and leaves
    // the old value, while PICKBOX=50 is taken although its range ends at 30.
    if (!in_files || (least <= number && number <= most)) option = number;
}

void KwReadOptions(const CKwKeyFile& settings) {
    KwOptions& options = *Options;
    // Kept from before the file is read, so that ZOOMSTEP=0.5 falls back to the step in force and
    // not to the default of 1.3.
    const double zoom_step = options.zoom_step;
    // Goes by the table and not by the file: unknown keys are passed over, and an option whose key
    // is missing keeps its value. The type of the member pointer picks the Take that parses the
    // text.
    for (const KwOption& line : Lines)
        if (const std::u16string* value = settings.Find(line.key))
            std::visit([&](auto option) { Take(*value, line, options.*option); }, line.place);
    // Zooming by no more than 1 leads nowhere.
    if (options.zoom_step <= 1) options.zoom_step = zoom_step;
    options.angbase = GeNormalizeAngle(options.angbase);

    // The setters run only for keys that the file holds. A key that names a missing drawing or
    // folder still empties the option.
    if (const std::u16string* name = settings.Find(u"TPLDRWNEW")) KwSetTemplateDrawing(*name);
    if (const std::u16string* path = settings.Find(u"TPLDIR")) KwSetTemplateFolder(*path);
    if (const std::u16string* text = settings.Find(u"ANGSEPDMS")) KwSetDmsSeparators(*text);
}

bool KwReadOptions(std::u16string_view profile) {
    CKwKeyFile file;
    // Nothing has been changed yet when this fails, so the options in force stay whole.
    if (!file.Load(profile, ProfileSignature)) return false;
    KwReadOptions(file);
    return true;
}

// The GetText functions are the counterparts of Take, one for each type of option. What they write
// has to be readable there: a flag becomes 1 or 0, and Take tests for not 0.
static std::u16string GetText(const KwOption&, bool option) { return option ? u"1" : u"0"; }
static std::u16string GetText(const KwOption&, int32_t option) { return FormatText(u"%d", option); }
static std::u16string GetText(const KwOption&, KwColor option) {
    return FormatText(u"%d", static_cast<int32_t>(option));
}
static std::u16string GetText(const KwOption& line, double option) {
    // Digits beyond the decimals of the line are lost in the file. With the usual 3, a pan step of
    // 0.3333 is written as 0.333; ANGBASE and PDSIZE keep 5.
    return FormatText(u"%.*f", line.decimals, option);
}
static std::u16string GetText(const KwOption&, const std::u16string& option) { return option; }

// Writes the options of the table in its order, texts included. Members without a line there, such
// as skip_erased, do not reach the file.
void KwWriteOptions(File& settings) {
    for (const KwOption& line : Lines)
        std::visit([&](auto option) { PutPair(settings, line.key, GetText(line, (*Options).*option)); }, line.place);
}

bool KwWriteOptions(std::u16string_view profile) {
    File file(profile, File::WriteText);
    file.Put(ProfileSignature);
    file.Put("\n");
    KwWriteOptions(file);
    // The Put calls are not checked one by one; the caller learns from Close whether it worked.
    return file.Close();
}

void KwSetTemplateDrawing(std::u16string_view name) {
    // Cleared before the name is looked at, so the name must not be a view of this very option.
    Options->template_drawing.clear();
    name = CutText(name, KwOptions::MaxTemplateDrawing);
    // The check is made with the name already cut to its limit, so what is stored is what was
    // found.
    if (FileExists(KwGetTemplatePath(name))) Options->template_drawing = name;
}

void KwSetTemplateFolder(std::u16string_view path) {
    // "C:\" is not worth a template.
    constexpr size_t longest_root = 3;
    Options->template_folder.clear();
    path = CutText(path, KwOptions::MaxTemplateFolder);
    const std::optional<FileInfo> info = GetFileInfo(path);
    // The path needs at least 4 characters and has to be a folder; otherwise the option stays
    // empty. The test of info has to come before is_folder is read.
    if (path.size() > longest_root && info && info->is_folder) Options->template_folder = path;
}

void KwSetDmsSeparators(std::u16string_view text) {
    text = text.substr(0, KwOptions::MaxSeparators);
    // Counts up to the first blank or control character. A text of d, blank, m gives just d, and
    // one that begins with a blank empties the option.
    size_t size = 0;
    while (size < text.size() && text[size] > u' ') ++size;
    Options->dms_separators = text.substr(0, size);
}

// The span looks into the constant table, so callers may keep it.
std::span<const KwOption> KwGetOptions() { return Lines; }

// Finds the line by its member pointer. Two places are equal only if type and member both agree,
// so an int32_t option is never taken for a double one. An option without a line gets Any.
const KwOption::Range& KwGetRange(const KwOption::Place& place) {
    const auto* const line =
        std::find_if(std::begin(Lines), std::end(Lines), [&](const KwOption& known) { return known.place == place; });
    return line == std::end(Lines) ? Any : line->range;
}

void KwSetOption(double KwOptions::*option, double value) {
    const auto& [least, most, in_files] = KwGetRange(option);
    // Both ends belong to the range, and in_files plays no part here. For zoom_step, with 1.01 to
    // 3, a value of 3 is set and 5 is ignored. NaN fails the comparison and is ignored too.
    if (least <= value && value <= most) (*Options).*option = value;
}
