// plugins.cpp: the libraries that read and write other formats, and switches for each of what they can do.
#include "database/plugins.h"

#include "commands/dialogs.h"
#include "dialogs/dialog.h"
#include "dialogs/files.h"
#include "dialogs/grid.h"
#include "platform/system/clock.h"

namespace {

// The settings know columns 0 to 3, so the switches take the next number although they are shown
// first.
enum : int { SwitchColumn = 4, GridId = 102 };

/// The one chosen last.
uint64_t Chosen = 1;

// Plugins are found by id each time instead of being held by pointer. The result is null for an id
// that is not in the list, and it points into Plugins, so it must not outlive a change to that
// list.
QmPlugin* FindPlugin(uint64_t id) {
    const auto found = std::find_if(Plugins->begin(), Plugins->end(), [=](auto& plugin) { return plugin.id == id; });
    return found == Plugins->end() ? nullptr : &*found;
}

std::u16string DescribeVersion(const QmPlugin& plugin) {
    const auto& [major, minor, build, revision] = plugin.version;
    return FormatText(u"%d.%d.%d.%d", major, minor, build, revision);
}
// Without a library the text is empty, rather than a bare extension.
std::u16string DescribeFile(const QmPlugin& plugin) {
    return plugin.library.empty() ? std::u16string() : plugin.library + u".qmplug";
}
std::u16string DescribeSize(const QmPlugin& plugin) {
    // Whole kilobytes, rounded down: 2047 bytes show as 1 K and 1023 as 0 K.
    return FormatText(u"%d K", static_cast<int>(plugin.file_size / 1024));
}
std::u16string DescribeTime(const QmPlugin& plugin) {
    const LocalTime time = GetLocalTime(plugin.file_time);
    return FormatText(u"%d.%d.%d  %02d:%02d", time.day, time.month, time.year, time.hour, time.minute);
}

void PaintSwitch(const QmPlugin& plugin, const DgCell& cell) {
    const int size = Look::GetMarkSize(), left = cell.place.left + CKwGrid::Indent;
    // Centres the box in the height of the cell. With a cell from 100 to 120 and a mark of 12, the
    // top is at 104.
    const int top = (cell.place.top + cell.place.bottom - size) / 2;
    const RECT box{left, top, left + size, top + size};
    Look::DrawBox(cell.dc, box, Look::Field, Look::Line);
    if (plugin.enabled) Look::DrawCheckMark(cell.dc, box, Look::Text);
}

/// Of the switches, and of the columns that the settings know.
int32_t Widths[5];

// Has no state of its own. The methods work on the global Plugins through Chosen, which is how the
// grid, the details and the buttons agree on one plugin.
struct PluginList {
    void Open(HWND control) {
        const DgColumns<QmPlugin> columns = {
            {SwitchColumn, u"", 26, &PaintSwitch, Unsorted},
            {0, u"DG_PLG_HFUNC", 250, &QmPlugin::name, Unsorted},
            {1, u"DG_PLG_HVER", 100, &DescribeVersion, Unsorted},
            {2, u"DG_PLG_HFILENAME", 100, &DescribeFile, ToRight, Unsorted},
            {3, u"DG_PLG_HFILESIZE", 100, &DescribeSize, ToRight, Unsorted},
        };
        auto& grid = static_cast<CKwGrid&>(*Control::Find(control));
        // Widths follows the order of the columns on screen, not their numbers, so its first entry
        // belongs to the switches.
        grid.SetColumns({columns.begin(), columns.end()}, Widths, FindPlugin);
        std::vector<uint64_t> ids;
        for (const QmPlugin& plugin : *Plugins) ids.push_back(plugin.id);
        grid.Fill(ids);
        // If the plugin chosen last is gone, the first one is taken. Reading the choice back from
        // the grid afterwards keeps Chosen in step with what it really selected.
        if (!grid.Select(Chosen) && !ids.empty()) grid.Select(ids.front());
        Chosen = grid.GetCurrent();
    }
    void Hear(DgDialog& dialog) {
        const auto& grid = static_cast<const CKwGrid&>(*Control::Find(GetDlgItem(dialog.window, GridId)));
        if (dialog.event == GRN_SELCHANGE) Chosen = grid.GetCurrent();
        // Switch acts on Chosen and not on the row that was clicked, so the grid has to report a
        // new selection before the click.
        if (dialog.event == GRN_CLICK && grid.GetClicked().column == SwitchColumn) Switch(dialog);
    }
    void Switch(DgDialog&) {
        // Takes effect in Plugins at once, and closing the dialog does not undo it.
        if (QmPlugin* const plugin = FindPlugin(Chosen)) plugin->enabled = !plugin->enabled;
    }
    void ShowOptions(DgDialog& dialog) {
        if (const QmPlugin* const plugin = FindPlugin(Chosen)) DbShowPluginOptions(*plugin, dialog.window);
    }

    bool HasNone() const { return !FindPlugin(Chosen); }
    // HasNone is asked first, which keeps the second lookup from following a null pointer.
    bool HasNoOptions() const { return HasNone() || !FindPlugin(Chosen)->has_options; }
    std::u16string GetSwitchText() const {
        // With no plugin chosen the button reads as for an enabled one, but it is grey then.
        return KwTranslate(HasNone() || FindPlugin(Chosen)->enabled ? u"DG_PLG_DISABLE" : u"DG_PLG_ENABLE");
    }
};

/// What there is to say of the chosen one.
template <class Get>
auto Detail(Get get) {
    // std::invoke lets `get` be either a function or a pointer to a member. Chosen is read when
    // the text is asked for, so a label follows the selection.
    return [=](const PluginList&) {
        const QmPlugin* const plugin = FindPlugin(Chosen);
        return plugin ? std::u16string(std::invoke(get, *plugin)) : std::u16string();
    };
}

}  // namespace

void DgPlugins(HWND owner) {
    using enum ControlKind;
    using L = PluginList;
    static const DgTable<L> table(
        {.number = 1950, .title = u"DG_PLUGINS", .has_own_buttons = true, .settings = DialogPlugins},
        {{Custom, GridId, CKwGrid::ClassName, SIZE{600, 200}, Wide, First, DgStyle{WS_BORDER}, DgOpen{&L::Open},
          &L::Hear},
         {Group, 110, u"DG_PLG_DETAILS"},
         {Label, 111, u"DG_PLG_FILENAME"},
         {Label, 112, Detail(DescribeFile), Beside, Wide},
         {Label, 113, u"DG_PLG_VER"},
         {Label, 114, Detail(DescribeVersion), Beside, Wide},
         {Label, 115, u"DG_PLG_TIME"},
         {Label, 116, Detail(DescribeTime), Beside, Wide},
         {Label, 117, u"DG_PLG_DESC"},
         {Edit, 118, Detail(&QmPlugin::description), Wide, DgStyle{ES_READONLY}},
         {Label, 119, u"DG_PLG_AUTHOR"},
         {Label, 120, Detail(&QmPlugin::author), Beside, Wide},
         {Label, 121, u"DG_PLG_COPYRIGHT"},
         {Label, 122, Detail(&QmPlugin::copyright), Beside, Wide},
         {End},
         {Button, 131, u"DG_PLG_DISABLE", &L::GetSwitchText, &L::Switch, GreyIf(&L::HasNone)},
         {Button, 132, u"DG_PLG_OPTIONS", &L::ShowOptions, GreyIf(&L::HasNoOptions)}});
    int32_t* const kept = Settings->dialogs[DialogPlugins].column_widths;
    L values;
    // The settings keep four widths and not that of the switches, hence the step of one here and
    // on the way back.
    std::copy_n(kept, 4, Widths + 1);
    DgRun(table, values, owner);
    std::copy_n(Widths + 1, 4, kept);
    // How the dialog was closed does not matter, since the switches have already worked. The
    // filters are built again to match the plugins now enabled, and the type last used for
    // opening, picked from the old filters, is forgotten.
    DbBuildFileFilters(true);
    DgForgetOpenType();
    InvalidateRect(owner, nullptr, true);
}
