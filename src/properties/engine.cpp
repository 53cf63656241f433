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
static QmProp<O> Folder(QmAppFolder which, const char* name) {
    // `which` is both the number of the property and the folder that KwSetAppFolder is told to
    // set, so changing a value of QmAppFolder changes the number that hosts use. The text lives in
    // KwEngine(), which is why the options handed in go unused.
    return {which, name, [](auto&) { return KwEngine().*folder; },
            [=](O&, const std::u16string& text) { return KwSetAppFolder(text, which); }};
}

/// A number that keeps to the bounds that the options have.
static QmProp<O> Ranged(int32_t id, const char* name, int32_t O::*option) {
    // The bounds are read once, when the table is built, from the place where the options have
    // them; a host's write is thus held to the same range. The third part of the answer is not
    // needed here.
    const auto& [least, most, in_files] = KwGetRange(option);
    return {id, name, option, Between(least, most)};
}

/// A text of which so much is kept.
template <class Get>
static QmProp<O> Text(int32_t id, const char* name, size_t most, Get get) {
    // `get` serves for reading and as the target of the write, so it has to return a plain
    // reference that can be assigned to. A text that is too long is cut and not refused: of 300
    // characters for property 20 at most 255 are kept.
    return {id, name, get, [=](O& options, const std::u16string& text) { get(options) = CutText(text, most); }};
}

/// An icon as a handle, or as the name of a file to load it from.
template <void* QmEngineState::*icon, int size>
static QmProp<O> Icon(int32_t id, const char* name) {
    return {id, name,
            [](auto&) {
                void* const handle = KwEngine().*icon;
                // The handle is given whole and also as a number, of which only the lowest 32 bits
                // remain.
                return std::pair(handle, static_cast<int32_t>(reinterpret_cast<intptr_t>(handle)));
            },
            [](O&, const Exchange& in) {
                // Stays null when an empty text comes in, which takes the icon away; the number 0
                // or a null handle does the same.
                void* value = nullptr;
                if (in.cell == in.Handle)
                    value = in.handle;
                else if (in.cell == in.Int)
                    value = reinterpret_cast<void*>(intptr_t{in.number});
                else if (in.cell != in.Text)
                    return false;
                else if (!in.text.empty()) {
                    // The file is loaded at the size given to the template, 16 or 32 pixels square
                    // for the two icons below. The null module goes with LR_LOADFROMFILE: the text
                    // is a path, not the name of a resource.
                    value = LoadImageW(nullptr, in.text.c_str(), IMAGE_ICON, size, size, LR_LOADFROMFILE);
                    // Leaves before the assignment, so when a file cannot be loaded the icon that
                    // was there stays.
                    if (!value) return false;
                }
                KwEngine().*icon = value;
                return true;
            }};
}

/// Whether the next insertion leaves something to the screen.
template <uint32_t thing>
static QmProp<O> IsOnScreen(int32_t id, const char* name) {
    // Several things share the bits of `on_screen`; this line looks at those of `thing` alone.
    return {id, name, [](auto&) { return (InsertSettings->on_screen & thing) != 0; },
            [](O&, bool on) {
                uint32_t& things = InsertSettings->on_screen;
                // Changes only the bits of `thing`: with 6 in `things` and 2 as `thing`, off
                // leaves 4 and on gives 6 again.
                things = on ? things | thing : things & ~thing;
            }};
}

// A null entry reads as an empty text, so 252 and 253 also answer when LangPositions points to no
// text.
static std::u16string GetText(const CKwLangStr* entry) { return entry ? entry->text : std::u16string(); }

static std::vector<QmProp<O>> GetLines() {
    // A member, or a lambda that returns a reference, is written in place when Stored or a range
    // stands behind it. A setter stands where a write needs a check, a conversion or a call, and a
    // line with neither can only be read. Many lambdas ignore the options they get and reach for
    // KwEngine(), Settings or InsertSettings, so writing those changes state outside KwOptions.
    return {
        {2, "version of the library", [](auto&) { return std::pair(KwEngine().version, true); }},
        {11, "folder of the library", [](auto&) { return KwEngine().library_folder; }},
        Folder<&QmEngineState::font_folder>(FolderFonts, "folder of fonts"),
        Folder<&QmEngineState::language_folder>(FolderLanguages, "folder of languages"),
        Folder<&QmEngineState::template_folder>(FolderTemplates, "folder of templates"),
        Folder<&QmEngineState::config_folder>(FolderConfig, "folder of settings"),
        {18, "the list of recent files is saved with every change",
         [](auto&) -> bool& { return KwEngine().save_recent_at_once; }, Stored},
        {19, "drawing that new ones begin with", &O::template_drawing,
         [](O&, const std::u16string& text) { KwSetTemplateDrawing(text); }},
        Text(20, "file of hatch patterns", 255, [](auto&) -> std::u16string& { return KwEngine().hatch_file; }),
        Text(21, "file of linetypes", 255, [](auto&) -> std::u16string& { return KwEngine().linetype_file; }),
        {22, "recent files are offered at the start", [](auto&) -> bool& { return Settings->show_recent; }, Stored},
        {23, "drawings that the host loads are recent files", &O::add_to_recent, Stored},
        {31, "the cursor is an arrow; as a number or handle, its shape",
         [](auto& o) { return std::pair(o.cursor_arrow, static_cast<void*>(ViewGetCursor())); },
         [](O& o, const Exchange& in) {
             // A number or a handle chooses the shape, and ViewSetCursorShape decides whether it
             // is accepted; `cursor_arrow` is not touched here.
             if (in.cell == in.Int) return ViewSetCursorShape(static_cast<uint32_t>(in.number));
             // Unlike the number, which has 32 bits, a handle is passed on at the full width of a
             // pointer.
             if (in.cell == in.Handle) return ViewSetCursorShape(reinterpret_cast<uintptr_t>(in.handle));
             // Only a flag switches the arrow. Any other cell that gets this far, such as a text,
             // changes nothing and is refused by the next line.
             if (in.cell == in.Bool) o.cursor_arrow = in.flag;
             return in.cell == in.Bool;
         }},
        {32, "the cursor is a cross", &O::cursor_cross, Stored},
        Ranged(33, "size of the cross: percent of the screen, pixels below 0", &O::cross_size),
        {34, "prompt beside the cursor: 0 none, 2 without the command", &O::cursor_prompt, Stored},
        {41, "entities are selected while no command runs", &O::auto_select, Stored},
        {42, "nothing stays selected after a command", &O::unselect_after, Stored},
        {43, "commands take what is selected", &O::pick_first, Stored},
        {44, "a click on nothing opens a window", &O::pick_auto, Stored},
        {45, "the button is held while a window is drawn", &O::pick_drag, Stored},
        {46, "clicks add to the selection", &O::pick_add, Stored},
        Ranged(47, "size of the pickbox in pixels", &O::pick_box),
        {48, "only the current layer is picked", &O::select_by_layer, Stored},
        {49, "areas are picked by a point inside", &O::select_in_polygon, Stored},
        {50, "colour of what is selected", &O::select_pen_color, Stored},
        {51, "colour of what is dragged", &O::drag_pen_color, Stored},
        {61, "grips are shown", &O::grips, Stored},
        Ranged(62, "size of grips in pixels", &O::grip_size),
        {63, "colour of grips", &O::grip_color, Stored},
        Ranged(64, "entities that are selected at most with grips", &O::grip_object_limit),
        {65, "vertices are numbered", &O::mark_vertices, Stored},
        Ranged(71, "pixels that a dragged view moves at once", &O::pan_step),
        {72, "dragged views show fillings", &O::pan_filling, Stored},
        {73, "dragged views show hatches", &O::pan_hatch, Stored},
        {74, "dragged views show widths of polylines", &O::pan_pline_width, Stored},
        {75, "dragged views show lineweights", &O::pan_lineweight, Stored},
        {76, "dragged views show linetypes", &O::pan_linetype, Stored},
        {77, "dragged views fill letters", &O::pan_fill_chars, Stored},
        Ranged(78, "pixels below which texts of dragged views are rectangles", &O::pan_rect_chars),
        {79, "dragged views are drawn coarsely", &O::pan_low_resolution, Stored},
        {81, "pixels below which letters are boxes", [](auto& o) { return static_cast<int32_t>(o.char_box_size); },
         [](O&, int32_t value) { KwSetOption(&O::char_box_size, value); }},
        {82, "pixels below which letters are not filled",
         [](auto& o) { return static_cast<int32_t>(o.char_fill_size); },
         [](O&, int32_t value) { KwSetOption(&O::char_fill_size, value); }},
        Ranged(83, "how finely letters are drawn", &O::char_quality),
        Ranged(84, "lines that a curve is drawn with", &O::spline_segments),
        {85, "entities as small as a pixel are shown", &O::pixel_entities, Stored},
        {91, "object snap pulls the cursor", &O::snap_magnet, Stored},
        {92, "object snap marks its point", &O::snap_mark, Stored},
        {93, "object snap shows its aperture", &O::snap_aperture_box, Stored},
        {94, "the middle button opens the menu of object snaps", &O::snap_menu, Stored},
        Ranged(95, "size of snap marks in pixels", &O::snap_mark_size),
        Ranged(96, "size of the snap aperture in pixels", &O::snap_aperture_size),
        {97, "colour of snap marks", &O::snap_mark_color, Stored},
        Text(101, "font of the command line", KwSettings::MaxFontName,
             [](auto&) -> std::u16string& { return Settings->command_font; }),
        {102, "size of that font", [](auto&) { return Settings->command_font_size; },
         [](O&, int32_t size) {
             // Both bounds are allowed. A size outside them is refused and the old one stays,
             // whereas a font name that is too long is cut.
             const bool valid = KwSettings::LeastFontSize <= size && size <= KwSettings::MostFontSize;
             if (valid) Settings->command_font_size = size;
             return valid;
         }},
        {111, "walks through a block leave out erased entities", &O::skip_erased, Stored},
        {112, "what stands behind degrees, minutes and seconds", &O::dms_separators,
         [](O&, const std::u16string& text) { KwSetDmsSeparators(text); }},
        Icon<&QmEngineState::small_icon, 16>(113, "small icon of dialogs"),
        Icon<&QmEngineState::large_icon, 32>(114, "large icon of dialogs"),
        {115, "pages are measured in inches", &O::print_in_inches, Stored},
        {116, "language files replace the whole translation", &O::rebuild_language, Stored},
        {117, "circles and arcs are exploded to polylines", &O::explode_arcs, Stored},
        {131, "value that the host keeps in the settings", [](auto&) -> int32_t& { return Settings->window_style; },
         Stored},
        {132, "calls of qmInitialize that are still open", [](auto&) { return KwEngine().start_count; }},
        {133, "terms of clothoids", [](auto&) -> int& { return GeClothoidTerms; }, Between(0, 2)},
        {134, "right and middle mouse button change places",
         [](auto&) -> bool& { return KwEngine().swap_mouse_buttons; }, Stored},
        {135, "drawing files have no filter in dialogs", [](auto&) -> bool& { return KwEngine().hide_native_types; },
         Stored},
        {136, "name of the settings files; can only be written", [](auto&) { return std::u16string(); },
         [](O&, const std::u16string& text) { KwSetBaseName(text); }},
        {251, "text that qmStrSet has reached: its key",
         [](auto&) { return LangPositions.built_in ? LangPositions.built_in->key : std::u16string(); }},
        {252, "that text in the current language", [](auto&) { return GetText(LangPositions.current); }},
        {253, "that text in English", [](auto&) { return GetText(LangPositions.built_in); }},
        Text(255, "language file of the next start", KwLangTable::MaxName,
             [](auto&) -> std::u16string& { return KwEngine().language_name; }),

        // How the next block is inserted.
        {5301, "block to insert", [](auto&) { return KwFromHandle<QmDbTableRecord>(InsertSettings->block, TagRecord); },
         [](O&, const Exchange& in) {
             // Only a handle is taken, not a name or a number; any other cell leaves `record` null
             // and is refused below.
             const auto* record = in.cell == in.Handle ? KwFromHandle<QmDbTableRecord>(in.handle, TagRecord) : nullptr;
             // Records of other tables carry TagRecord as well, so the tag alone does not tell
             // that this one is a block.
             const bool valid = record && record->kind == TableBlock;
             // The handle is kept, not the pointer found from it; each read of 5301 puts it
             // through KwFromHandle again.
             if (valid) InsertSettings->block = in.handle;
             return valid;
         }},
        {5302, "where it is inserted X", [](auto&) -> double& { return InsertSettings->point.x; }, Stored},
        {5303, "where it is inserted Y", [](auto&) -> double& { return InsertSettings->point.y; }, Stored},
        {5304, "its scale, above 0", [](auto&) { return InsertSettings->scale_x; },
         [](O&, double scale) {
             // One number sets the scale in both directions, and reading gives that of x. A scale
             // of 0 or below is refused and leaves both as they were.
             if (scale > 0) InsertSettings->scale_x = InsertSettings->scale_y = scale;
             return scale > 0;
         }},
        {5305, "its rotation", [](auto&) -> double& { return InsertSettings->angle; }, Stored},
        IsOnScreen<PlaceOnScreen>(5306, "the user is asked for its place"),
        IsOnScreen<SizeOnScreen>(5307, "the user is asked for its scale"),
        IsOnScreen<TurnOnScreen>(5308, "the user is asked for its rotation"),
        {5309, "last reference that a command has inserted",
         [](auto&) { return KwFromHandle<QmDbEntity>(InsertSettings->last_reference, TagEntity); }},
    };
}

// GetPropById and PutPropById come here when the handle is null, and pass `Options` as the object
// the lines work on.
const QmPropTable<KwOptions>& GetEngineProps() {
    // Built at the first call, so the ranges taken from KwGetRange are fixed from then on.
    static const QmProps<KwOptions> props(GetLines());
    return props;
}
