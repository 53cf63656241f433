// options.cpp: what the user prefers, by categories. Every change counts at once; Cancel takes all of them back.
#include "foundation/options.h"
#include "commands/dialogs.h"
#include "database/drawing.h"
#include "database/text_style.h"
#include "dialogs/values.h"
#include "foundation/engine.h"
#include "foundation/paths.h"
#include "foundation/questions.h"
#include "foundation/remembered.h"
#include "platform/controls/tree_view.h"

namespace {

// An option's row divided by this gives its category plus one. Rows 1000 to 1999 fall under the
// first category and 2000 to 2999 under the second, while a row below 1000 is listed nowhere.
constexpr int32_t RowsInCategory = 1000;
// The place of a key here is the number of its category, which ties it to the rows of the options.
// Changing the order, or inserting a key anywhere but at the end, moves options under another
// heading.
constexpr const char16_t* Categories[] = {
    u"DG_OPT_CURSOR",     u"DG_OPT_SELECTION", u"DG_OPT_SELMODE", u"DG_OPT_GRIPS",  u"DG_OPT_OSNAP",
    u"DG_OPT_RESOLUTION", u"DG_OPT_PANRT",     u"DG_OPT_MEASURE", u"DG_OPT_OTHERS",
};

/* How the value of an option is shown and changed. */

DgValueRow MakeSwitch(std::function<bool()> get, std::function<void(bool)> put, const char16_t* on = u"PROP_YES",
                      const char16_t* off = u"PROP_NO") {
    // The value is read again whenever it is shown or flipped, so the row holds no copy that could
    // grow stale when a profile or the defaults replace the options.
    return {{}, [=] { return KwTranslate(get() ? on : off); }, nullptr, [=](HWND) { put(!get()); }};
}

// Comparing with `inverted` negates the value for inverted options and leaves others alone, in
// both directions. An inverted option stored as true shows as No; switching it to Yes stores
// false.
DgValueRow MakeRow(const KwOption& line, bool KwOptions::*option) {
    const bool inverted = line.form == KwOption::Inverted;
    return MakeSwitch([=] { return (*Options).*option != inverted; },
                      [=](bool on) { (*Options).*option = on != inverted; });
}

// One stored number can be a switch, a choice of two pens or a plain number, depending on the form
// of the line.
DgValueRow MakeRow(const KwOption& line, int32_t KwOptions::*option) {
    const auto get = [=] { return (*Options).*option; };
    // Whatever is above zero counts as on, but only 1 or 0 is written. A stored 2 shows as Yes,
    // and flipping it twice leaves 1.
    if (line.form == KwOption::Switch)
        return MakeSwitch([=] { return get() > 0; }, [=](bool on) { (*Options).*option = on; });
    // Any style but PS_DOT shows as solid, and flipping it then stores PS_DOT.
    if (line.form == KwOption::Pen)
        return MakeSwitch([=] { return get() == PS_DOT; },
                          [=](bool dotted) { (*Options).*option = dotted ? PS_DOT : PS_SOLID; }, u"DG_OPT_SEL_DOT",
                          u"DG_OPT_SEL_SOLID");
    return {{},
            [=] { return FormatText(u"%d", get()); },
            [=, range = line.range](std::u16string_view text) {
                // Both ends of the range are allowed. A number outside it is dropped and the
                // option keeps its old value. The range is copied into the function, which
                // therefore does not depend on `line` later.
                const int32_t value = ParseInt(text);
                if (range.least <= value && value <= range.most) (*Options).*option = value;
            }};
}

DgValueRow MakeRow(const KwOption&, double KwOptions::*option) {
    // Unlike the other kinds, this one is stored through KwSetOption, and no range is checked
    // here. The text passes through WithDecimalPoint before it is parsed.
    return {{},
            [=] { return KwFormatFloat((*Options).*option, 5); },
            [=](std::u16string_view text) { KwSetOption(option, ParseFloat(WithDecimalPoint(text))); }};
}

DgValueRow MakeRow(const KwOption& line, KwColor KwOptions::*option) {
    return DgColorRow(
        line.label, [=] { return (*Options).*option; }, [=](KwColor color) { (*Options).*option = color; });
}

/// No text is among them.
DgValueRow MakeRow(const KwOption&, std::u16string KwOptions::*option) {
    // This overload has to exist because std::visit in ListRows must compile for every type that a
    // place can have. The row gets no function to change it.
    return {{}, [=] { return (*Options).*option; }};
}

std::vector<DgValueRow> ListRows(int32_t category) {
    // The pointers outlive the loop that collects them, so KwGetOptions has to hand out a list
    // that stays in memory.
    std::vector<const KwOption*> options;
    for (const KwOption& option : KwGetOptions())
        if (option.row / RowsInCategory == category + 1) options.push_back(&option);
    // Options with equal rows come in no certain order, as std::sort does not keep the one they
    // had.
    std::sort(options.begin(), options.end(), [](auto* a, auto* b) { return a->row < b->row; });
    std::vector<DgValueRow> rows;
    for (const KwOption* option : options) {
        // The type of the member pointer picks the MakeRow overload, so a new type of option needs
        // an overload of its own.
        rows.push_back(std::visit([&](auto place) { return MakeRow(*option, place); }, option->place));
        rows.back().name = KwTranslate(option->label);
    }
    return rows;
}

/* The dialog. */

enum : int { TreeId = 101, GridId = 102, SplitterId = 103 };

/// Where profiles were loaded or saved last. The settings stay in a folder of their own.
constinit KwRemembered<std::u16string> ProfileFolder;
/// The one shown last.
constinit KwRemembered<int32_t> Category;

// Holds nothing but the rows. The values live in the global Options, where the rows write
// directly, so anything that replaces Options as a whole has to be followed by Fill.
struct OptionsDialog {
    DgValueList values;

    void OpenTree(HWND control) {
        auto& tree = static_cast<TreeView&>(*Control::Find(control));
        for (const char16_t* key : Categories) tree.Add(KwTranslate(key), 0, -1, 0);
        tree.Select(*Category);
    }
    void OpenGrid(HWND control) {
        values.Open(control, {u"DG_OPT_H_NAME", 210}, {u"DG_OPT_H_VALUE", 110}, DialogOptions);
        Fill();
    }
    void Fill() { values.Fill(ListRows(*Category)); }

    void HearTree(DgDialog& dialog) {
        const auto& tree = static_cast<const TreeView&>(*Control::Find(GetDlgItem(dialog.window, TreeId)));
        // A negative selection means that nothing is selected. Stored as the category, -1 would
        // list the rows from 0 to 999.
        if (dialog.event != TVN_SELCHANGED || tree.GetSelected() < 0) return;
        *Category = tree.GetSelected();
        Fill();
    }
    void HearGrid(DgDialog& dialog) { values.Hear(dialog); }

    /// A file of options, with what is to be done with it.
    void UseProfile(DgDialog& dialog, bool (*ask)(KwFileQuestion&), bool (*use)(std::u16string_view),
                    const char16_t* complaint) {
        // The question starts in the configuration folder until a profile has been loaded or saved
        // somewhere.
        KwFileQuestion question{dialog.window,
                                KwFileType(u"TYPE_PROFILE", u"qpr"),
                                ProfileFolder->empty() ? KwEngine().config_folder : *ProfileFolder,
                                {}};
        question.extension = u"qpr";
        if (!ask(question)) return;
        *ProfileFolder = question.folder;
        // By now the folder is remembered, even if the file turns out to be unusable. The rows are
        // filled again in either case, since reading may have changed the options.
        if (!use(question.file)) dialog.Ask(KwTranslateFormat(complaint, question.file), MB_ICONERROR);
        Fill();
    }
    void Load(DgDialog& dialog) { UseProfile(dialog, KwOpenFileDialog, KwReadOptions, u"DG_OPT_ERR_LOAD"); }
    void Save(DgDialog& dialog) { UseProfile(dialog, KwSaveFileDialog, KwWriteOptions, u"DG_OPT_ERR_SAVE"); }
    void Reset(DgDialog& dialog) {
        const int answer = MessageBoxW(dialog.window, KwTranslate(u"DG_OPT_ASKDEFAULT"), KwTranslate(u"DG_OPTIONS"),
                                       MB_YESNO | MB_ICONQUESTION);
        if (answer != IDYES) return;
        // Cancel still takes this back, because DgOptions holds a copy from before the dialog
        // opened.
        KwSetDefaultOptions();
        Fill();
    }
};

}  // namespace

bool DgOptions(HWND owner, QmDrawing& drawing) {
    using enum ControlKind;
    using D = OptionsDialog;
    static const DgTable<D> table({.number = 1997,
                                   .title = u"DG_OPTIONS",
                                   .help = 6,
                                   .resizable = true,
                                   .least = {520, 200},
                                   .settings = DialogOptions},
                                  {{Custom, TreeId, TreeView::ClassName, SIZE{180, 300}, Pane, DgStyle{WS_BORDER},
                                    DgOpen{&D::OpenTree}, &D::HearTree},
                                   {Custom, SplitterId, SplitterClass, SIZE{5, 300}, Beside},
                                   {Custom, GridId, CKwGrid::ClassName, SIZE{300, 300}, Beside, Wide,
                                    DgStyle{WS_BORDER}, DgOpen{&D::OpenGrid}, &D::HearGrid},
                                   {Button, 907, u"DG_OPT_LOAD", &D::Load},
                                   {Button, 908, u"DG_OPT_SAVE", &D::Save},
                                   {Button, 1038, u"DG_OPT_DEFAULT", &D::Reset},
                                   {DefaultButton, 901, u"DG_OK"}});
    // The copy has to be made before the dialog runs, as the rows change Options at once. It
    // covers loaded profiles and defaults too, but not a profile file that was saved meanwhile.
    const KwOptions before = *Options;
    D values;
    if (!DgRun(table, values, owner, &drawing)) {
        *Options = before;
        return false;
    }
    // The fonts are resolved before the views are regenerated, so that the new display is built
    // with them. After Cancel neither is needed.
    drawing.text_styles->ResolveFonts();
    drawing.RegenViews();
    return true;
}
