// engine.cpp: the properties of the engine itself, which hosts reach without a handle.
#include "foundation/engine.h"
#include "commands/insert.h"
#include "foundation/language.h"
#include "foundation/settings.h"
#include "geometry/clothoid.h"
#include "properties/tables.h"
#include "view/cursor.h"

using O = KwOptions;
using Exchange = QmPropExchange;

/// One of the folders in which the engine finds its files.
template <std::u16string QmEngineState::*folder>
static QmProp<O> Folder(QmAppFolder which) {
    return {which, [](auto&) { return KwEngine().*folder; },
            [=](O&, const std::u16string& text) { return KwSetAppFolder(text, which); }};
}

/// A text of which so much is kept.
template <class Get>
static QmProp<O> Text(int32_t id, size_t most, Get get) {
    return {id, get, [=](O& options, const std::u16string& text) { get(options) = CutText(text, most); }};
}

/// An icon as a handle, or as the name of a file to load it from.
template <void* QmEngineState::*icon, int size>
static QmProp<O> Icon(int32_t id) {
    return {id,
            [](auto&, Exchange& out) {
                out.handle = KwEngine().*icon;
                out.number = static_cast<int32_t>(reinterpret_cast<intptr_t>(out.handle));
            },
            [](O&, const Exchange& in) {
                void* value = nullptr;
                if (in.cell == in.Handle)
                    value = in.handle;
                else if (in.cell == in.Int)
                    value = reinterpret_cast<void*>(intptr_t{in.number});
                else if (in.cell != in.Text)
                    return false;
                else if (!in.text.empty()) {
                    value = LoadImageW(nullptr, in.text.c_str(), IMAGE_ICON, size, size, LR_LOADFROMFILE);
                    if (!value) return false;
                }
                KwEngine().*icon = value;
                return true;
            }};
}

static std::u16string GetText(const CKwLangStr* entry) { return entry ? entry->text : std::u16string(); }

static std::vector<QmProp<O>> GetLines() {
    return {
        {2, [](auto&, Exchange& out) { out.text = KwEngine().version, out.flag = true; }},
        {11, [](auto&) { return KwEngine().library_folder; }},
        Folder<&QmEngineState::font_folder>(FolderFonts),
        Folder<&QmEngineState::language_folder>(FolderLanguages),
        Folder<&QmEngineState::template_folder>(FolderTemplates),
        Folder<&QmEngineState::config_folder>(FolderConfig),
        {18, [](auto&) -> bool& { return KwEngine().save_recent_at_once; }, Stored},
        {19, &O::template_drawing, [](O&, const std::u16string& text) { KwSetTemplateDrawing(text); }},
        Text(20, 255, [](auto&) -> std::u16string& { return KwEngine().hatch_file; }),
        Text(21, 255, [](auto&) -> std::u16string& { return KwEngine().linetype_file; }),
        {22, [](auto&) -> bool& { return Settings->show_recent; }, Stored},
        {23, &O::add_to_recent, Stored},
        {31, [](auto& o, Exchange& out) { out.flag = o.cursor_arrow, out.handle = ViewGetCursor(); },
         [](O& o, const Exchange& in) {
             if (in.cell == in.Int) return ViewSetCursorShape(static_cast<uint32_t>(in.number));
             if (in.cell == in.Handle) return ViewSetCursorShape(reinterpret_cast<uintptr_t>(in.handle));
             if (in.cell == in.Bool) o.cursor_arrow = in.flag;
             return in.cell == in.Bool;
         }},
        {32, &O::cursor_cross, Stored},
        {33, &O::cross_size, Between(-200, 100)},
        {34, &O::cursor_prompt, Stored},
        {41, &O::auto_select, Stored},
        {42, &O::unselect_after, Stored},
        {43, &O::pick_first, Stored},
        {44, &O::pick_auto, Stored},
        {45, &O::pick_drag, Stored},
        {46, &O::pick_add, Stored},
        {47, &O::pick_box, Between(2, 30)},
        {48, &O::select_by_layer, Stored},
        {49, &O::select_in_polygon, Stored},
        {50, &O::select_pen_color, Stored},
        {51, &O::drag_pen_color, Stored},
        {61, &O::grips, Stored},
        {62, &O::grip_size, Between(2, 30)},
        {63, &O::grip_color, Stored},
        {64, &O::grip_object_limit, Between(1, 1000)},
        {65, &O::mark_vertices, Stored},
        {71, &O::pan_step, Between(0, 50)},
        {72, &O::pan_filling, Stored},
        {73, &O::pan_hatch, Stored},
        {74, &O::pan_pline_width, Stored},
        {75, &O::pan_lineweight, Stored},
        {76, &O::pan_linetype, Stored},
        {77, &O::pan_fill_chars, Stored},
        {78, &O::pan_rect_chars, Between(0, 50)},
        {79, &O::pan_low_resolution, Stored},
        {81, [](auto& o) { return static_cast<int32_t>(o.char_box_size); },
         [](O&, int32_t value) { KwSetCharBoxSize(value); }},
        {82, [](auto& o) { return static_cast<int32_t>(o.char_fill_size); },
         [](O&, int32_t value) { KwSetCharFillSize(value); }},
        {83, &O::char_quality, Between(1, 7)},
        {84, &O::spline_segments, Between(2, 50)},
        {85, &O::pixel_entities, Stored},
        {91, &O::snap_magnet, Stored},
        {92, &O::snap_mark, Stored},
        {93, &O::snap_aperture_box, Stored},
        {94, &O::snap_menu, Stored},
        {95, &O::snap_mark_size, Between(2, 30)},
        {96, &O::snap_aperture_size, Between(2, 30)},
        {97, &O::snap_mark_color, Stored},
        Text(101, KwSettings::MaxFontName, [](auto&) -> std::u16string& { return Settings->command_font; }),
        {102, [](auto&) { return Settings->command_font_size; },
         [](O&, int32_t size) {
             const bool valid = KwSettings::LeastFontSize <= size && size <= KwSettings::MostFontSize;
             if (valid) Settings->command_font_size = size;
             return valid;
         }},
        {111, &O::skip_erased, Stored},
        {112, &O::dms_separators, [](O&, const std::u16string& text) { KwSetDmsSeparators(text); }},
        Icon<&QmEngineState::small_icon, 16>(113),
        Icon<&QmEngineState::large_icon, 32>(114),
        {115, &O::print_in_inches, Stored},
        {116, &O::rebuild_language, Stored},
        {117, &O::explode_arcs, Stored},
        {131, [](auto&) -> int32_t& { return Settings->window_style; }, Stored},
        {132, [](auto&) { return KwEngine().start_count; }},
        {133, [](auto&) -> int& { return GeClothoidTerms; }, Between(0, 2)},
        {134, [](auto&) -> bool& { return KwEngine().swap_mouse_buttons; }, Stored},
        {135, [](auto&) -> bool& { return KwEngine().hide_native_types; }, Stored},
        {136, [](auto&) { return std::u16string(); }, [](O&, const std::u16string& text) { KwSetBaseName(text); }},
        {251, [](auto&) { return LangPositions.built_in ? LangPositions.built_in->key : std::u16string(); }},
        {252, [](auto&) { return GetText(LangPositions.current); }},
        {253, [](auto&) { return GetText(LangPositions.built_in); }},
        Text(255, KwLangTable::MaxName, [](auto&) -> std::u16string& { return KwEngine().language_name; }),

        // How the next block is inserted.
        {5301, [](auto&) { return KwFromHandle<QmDbTableRecord>(InsertSettings->block, TagRecord); },
         [](O&, const Exchange& in) {
             const auto* record = in.cell == in.Handle ? KwFromHandle<QmDbTableRecord>(in.handle, TagRecord) : nullptr;
             const bool valid = record && record->kind == TableBlock;
             if (valid) InsertSettings->block = in.handle;
             return valid;
         }},
        {5302, [](auto&) -> double& { return InsertSettings->point.x; }, Stored},
        {5303, [](auto&) -> double& { return InsertSettings->point.y; }, Stored},
        {5304, [](auto&) { return InsertSettings->scale_x; },
         [](O&, double scale) {
             if (scale > 0) InsertSettings->scale_x = InsertSettings->scale_y = scale;
             return scale > 0;
         }},
        {5305, [](auto&) -> double& { return InsertSettings->rotation; }, Stored},
        {5306, [](auto&) -> bool& { return InsertSettings->ask_point; }, Stored},
        {5307, [](auto&) -> bool& { return InsertSettings->ask_scale; }, Stored},
        {5308, [](auto&) -> bool& { return InsertSettings->ask_rotation; }, Stored},
        {5309, [](auto&) { return KwFromHandle<QmDbEntity>(InsertSettings->last_reference, TagEntity); }},
    };
}

const QmPropTable<KwOptions>& GetEngineProps() {
    static const QmProps<KwOptions> props(GetLines());
    return props;
}
