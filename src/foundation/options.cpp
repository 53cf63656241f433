// options.cpp: the options as lines of the settings file and of profiles.
#include "foundation/options.h"

#include "foundation/engine.h"
#include "foundation/keyfile.h"
#include "foundation/paths.h"
#include "platform/files.h"

#include <cmath>
#include <limits>
#include <variant>

constinit KwLasting<KwOptions> Options;

double GeNormalizeAngle(double angle);

namespace {

/// One line. Whole numbers out of their range are ignored when read.
struct Line {
    const char16_t* key;
    std::variant<bool KwOptions::*, int32_t KwOptions::*, KwColor KwOptions::*, double KwOptions::*,
                 std::u16string KwOptions::*>
        option;
    int32_t least = std::numeric_limits<int32_t>::min(), most = std::numeric_limits<int32_t>::max();
    int32_t decimals = 3;
};

using O = KwOptions;

/// In the order of the files.
const Line Lines[] = {
    {u"TPLDRWNEW", &O::template_drawing},
    {u"TPLDIR", &O::template_folder},
    {u"SHOWBLOCKBP", &O::show_block_base},
    {u"SHOWHIDBLOCKS", &O::show_hidden_blocks},
    {u"AUTOSEL", &O::auto_select},
    {u"PICKFIRST", &O::pick_first},
    {u"PICKAUTO", &O::pick_auto},
    {u"PICKDRAG", &O::pick_drag},
    {u"PICKADD", &O::pick_add},
    {u"PICKBOX", &O::pick_box},
    {u"UNSELAFTER", &O::unselect_after},
    {u"SELINPGON", &O::select_in_polygon},
    {u"SELBYLAYER", &O::select_by_layer},
    {u"SELPENSTYLE", &O::select_pen_style},
    {u"SELPENSIZE", &O::select_pen_size},
    {u"SELPENCOLOR", &O::select_pen_color},
    {u"DRAGPENSTYLE", &O::drag_pen_style},
    {u"DRAGPENSIZE", &O::drag_pen_size},
    {u"DRAGPENCOLOR", &O::drag_pen_color},
    {u"GRIPS", &O::grips},
    {u"GRIPSIZE", &O::grip_size},
    {u"GRIPCOLOR", &O::grip_color},
    {u"GRIPOBJLIM", &O::grip_object_limit},
    {u"MARKPLINEVER", &O::mark_vertices},
    {u"ZOOMSTEP", &O::zoom_step},
    {u"PANHORSTEP", &O::pan_horizontal_step},
    {u"PANVERSTEP", &O::pan_vertical_step},
    {u"RTSCROLLBAR", &O::realtime_scrollbar},
    {u"CURSORARROW", &O::cursor_arrow},
    {u"CURSORCROSS", &O::cursor_cross},
    {u"SIZECROSS", &O::cross_size},
    {u"SPLINESEGS", &O::spline_segments, 2, 50},
    {u"PIXENT", &O::pixel_entities},
    {u"CHARBOXSIZE", &O::char_box_size},
    {u"CHARFILLSIZE", &O::char_fill_size},
    {u"CHARQUALITY", &O::char_quality, 1, 7},
    {u"PANSTEP", &O::pan_step},
    {u"PANLOWRES", &O::pan_low_resolution},
    {u"PANFILLING", &O::pan_filling},
    {u"PANHATCH", &O::pan_hatch},
    {u"PANPLWIDTH", &O::pan_pline_width},
    {u"PANLWEIGHT", &O::pan_lineweight},
    {u"PANLTYPE", &O::pan_linetype},
    {u"PANFILLCHAR", &O::pan_fill_chars},
    {u"PANRECTCHAR", &O::pan_rect_chars},
    {u"ANGSEPDMS", &O::dms_separators},
    {u"CURSORPROMPT", &O::cursor_prompt},
    {u"COLORBACKM", &O::color_back_model},
    {u"COLORBACKP", &O::color_back_paper},
    {u"COLORFOREM", &O::color_fore_model},
    {u"COLORFOREP", &O::color_fore_paper},
    {u"COLORCURSORM", &O::color_cursor_model},
    {u"COLORCURSORP", &O::color_cursor_paper},
    {u"COLORPAPER", &O::color_paper},
    {u"COLORPAPER2", &O::color_paper_shadow},
    {u"LUNITS", &O::lunits, 1, 5},
    {u"LUPREC", &O::luprec, 0, 8},
    {u"INSUNITS", &O::insunits, 0, 20},
    {u"AUNITS", &O::aunits, 0, 4},
    {u"ANGBASE", &O::angbase, 0, 0, 5},
    {u"ANGDIR", &O::angdir},
    {u"AUPREC", &O::auprec, 0, 8},
    {u"PDMODE", &O::pdmode},
    {u"PDSIZE", &O::pdsize, 0, 0, 5},
    {u"MEASCOLORPNT", &O::measure_point_color},
    {u"MEASCOLORLINE", &O::measure_line_color},
    {u"MEASLINESIZE", &O::measure_line_size},
    {u"MEASFILLAREA", &O::measure_fill_area},
    {u"OSMAGNET", &O::snap_magnet},
    {u"OSMARK", &O::snap_mark},
    {u"OSAPERBOX", &O::snap_aperture_box},
    {u"OSMBMENU", &O::snap_menu},
    {u"OSMARKSIZE", &O::snap_mark_size},
    {u"OSAPERSIZE", &O::snap_aperture_size},
    {u"OSMARKCOLOR", &O::snap_mark_color},
    {u"EXPLODEARC", &O::explode_arcs},
};

constexpr std::string_view ProfileSignature = "Quenmar profile";

}  // namespace

void KwInitOptions() { *Options = {}; }

void KwSetDefaultOptions() {
    KwOptions fresh;
    static_cast<KwUnits&>(fresh) = *Options;
    fresh.template_drawing = Options->template_drawing;
    fresh.template_folder = Options->template_folder;
    *Options = fresh;
}

// What a value is read into depends on its type. Texts have to be set with care, and are left to the caller.
static void Take(std::u16string_view value, const Line&, bool& option) { option = ParseInt(value) != 0; }
static void Take(std::u16string_view value, const Line&, KwColor& option) { option = ParseInt(value); }
static void Take(std::u16string_view value, const Line&, double& option) { option = ParseFloat(value); }
static void Take(std::u16string_view, const Line&, std::u16string&) {}
static void Take(std::u16string_view value, const Line& line, int32_t& option) {
    const int32_t number = ParseInt(value);
    if (number >= line.least && number <= line.most) option = number;
}

void KwReadOptions(const CKwKeyFile& settings) {
    KwOptions& options = *Options;
    const double zoom_step = options.zoom_step;
    for (const Line& line : Lines)
        if (const std::u16string* value = settings.Find(line.key))
            std::visit([&](auto option) { Take(*value, line, options.*option); }, line.option);
    // Zooming by no more than 1 leads nowhere.
    if (options.zoom_step <= 1) options.zoom_step = zoom_step;
    options.angbase = GeNormalizeAngle(options.angbase);

    if (const std::u16string* name = settings.Find(u"TPLDRWNEW")) KwSetTemplateDrawing(*name);
    if (const std::u16string* path = settings.Find(u"TPLDIR")) KwSetTemplateFolder(*path);
    if (const std::u16string* text = settings.Find(u"ANGSEPDMS")) KwSetDmsSeparators(*text);
}

bool KwReadOptions(std::u16string_view profile) {
    CKwKeyFile file;
    if (!file.Load(profile, ProfileSignature)) return false;
    KwReadOptions(file);
    return true;
}

static std::u16string GetText(const Line&, bool option) { return option ? u"1" : u"0"; }
static std::u16string GetText(const Line&, int32_t option) { return FormatText(u"%d", option); }
static std::u16string GetText(const Line&, KwColor option) { return FormatText(u"%d", static_cast<int32_t>(option)); }
static std::u16string GetText(const Line& line, double option) { return FormatText(u"%.*f", line.decimals, option); }
static std::u16string GetText(const Line&, const std::u16string& option) { return option; }

void KwWriteOptions(File& settings) {
    for (const Line& line : Lines)
        std::visit([&](auto option) { PutPair(settings, line.key, GetText(line, (*Options).*option)); }, line.option);
}

bool KwWriteOptions(std::u16string_view profile) {
    File file(profile, File::WriteText);
    file.Put(ProfileSignature);
    file.Put("\n");
    KwWriteOptions(file);
    return file.Close();
}

void KwSetTemplateDrawing(std::u16string_view name) {
    Options->template_drawing.clear();
    name = CutText(name, KwOptions::MaxTemplateDrawing);
    if (FileExists(KwGetTemplatePath(name))) Options->template_drawing = name;
}

void KwSetTemplateFolder(std::u16string_view path) {
    // "C:\" is not worth a template.
    constexpr size_t longest_root = 3;
    Options->template_folder.clear();
    path = CutText(path, KwOptions::MaxTemplateFolder);
    const std::optional<FileInfo> info = GetFileInfo(path);
    if (path.size() > longest_root && info && info->is_folder) Options->template_folder = path;
}

void KwSetDmsSeparators(std::u16string_view text) {
    text = text.substr(0, KwOptions::MaxSeparators);
    size_t size = 0;
    while (size < text.size() && text[size] > u' ') ++size;
    Options->dms_separators = text.substr(0, size);
}

static void SetWithin(double& option, double value, double least, double most) {
    if (value >= least && value <= most) option = value;
}

void KwSetCharBoxSize(double size) { SetWithin(Options->char_box_size, size, 3, 30); }
void KwSetCharFillSize(double size) { SetWithin(Options->char_fill_size, size, 3, 100); }
void KwSetZoomStep(double step) { SetWithin(Options->zoom_step, step, 1.01, 3); }
