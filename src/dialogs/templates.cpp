// templates.cpp: the drawings that new ones can begin as.
#include "commands/dialogs.h"
#include "database/file.h"
#include "dialogs/dialog.h"
#include "dialogs/grid.h"
#include "foundation/engine.h"
#include "foundation/options.h"
#include "foundation/paths.h"
#include "foundation/questions.h"
#include "foundation/remembered.h"
#include "platform/system/files.h"

#include <array>

namespace {

// NoTemplate is the number of a button and also the result by which DgTemplate knows that it was
// pressed.
constexpr int GridId = 104, NoTemplate = 103;

struct Template {
    std::u16string file, description;

    std::u16string GetTitle() const { return KwGetFileName(file, true); }
};

struct Templates {
    // Shared with the function that looks up rows for the grid, so that function sees whatever
    // Fill puts here later.
    std::shared_ptr<std::vector<Template>> found = std::make_shared<std::vector<Template>>();
    CKwGrid* grid = nullptr;
    std::u16string chosen;

    const std::u16string& GetChosen() const { return chosen; }
    void Open(HWND control) {
        static constinit KwRemembered<std::array<int32_t, 2>> widths;
        const DgColumns<Template> columns = {{0, u"DG_TPL_H_FILE", 150, &Template::GetTitle},
                                             {1, u"DG_TPL_H_DESCR", 300, &Template::description}};
        grid = static_cast<CKwGrid*>(Control::Find(control));
        // Rows count from 1.
        grid->SetColumns({columns.begin(), columns.end()}, widths->data(),
                         [all = found](uint64_t id) { return id - 1 < all->size() ? &(*all)[id - 1] : nullptr; });
        Fill();
    }

    /// `prefix` stands before the names of the files.
    void Add(const std::u16string& folder, const std::u16string& prefix) {
        for (const FileInfo& file : ListFiles(folder, u"qmd")) {
            QmFileInfo info;
            // A file whose information cannot be read is left out of the list.
            if (DbReadFileInfo(KwJoinPath(folder, file.name), info))
                found->push_back({prefix + file.name, info.comment});
        }
    }
    // Builds the list anew: first the common folder, then its Template folder, then the folder
    // from the options. A folder that is not set is passed over.
    void Fill() {
        const std::u16string &common = KwEngine().template_folder, &own = Options->template_folder;
        // The rows go before the entries they are looked up in.
        grid->Fill({});
        found->clear();
        if (!common.empty()) {
            // The prefix becomes part of the stored name, which is also what the dialog returns:
            // a.qmd of the common folder is kept as \a.qmd, while files of the other folder carry
            // its path.
            Add(common, u"\\");
            Add(KwJoinPath(common, u"Template"), u"\\Template\\");
        }
        if (!own.empty()) Add(own, KwJoinPath(own, u""));
        std::vector<uint64_t> ids;
        for (size_t i = 1; i <= found->size(); ++i) ids.push_back(i);
        grid->Fill(ids);
        grid->Select(1);
        // Called here directly, so `chosen` fits the new list without waiting for an event, also
        // when the list is empty.
        Choose();
    }
    void Choose() {
        // With no current row, 0 - 1 wraps to the largest index, which fails the test below and
        // leaves `chosen` empty.
        const size_t index = grid->GetCurrent() - 1;
        chosen = index < found->size() ? (*found)[index].file : std::u16string();
    }
    /// By mouse or keys.
    bool Hear(DgDialog& dialog) {
        if (dialog.event == GRN_SELCHANGE) Choose();
        // True only for a double click on a row, since row 0 stands for none.
        return dialog.event == GRN_DBLCLK && grid->GetClicked().row;
    }
    void ChooseFolder(DgDialog& dialog) {
        std::u16string folder = KwEngine().template_folder;
        // After Cancel both the setting and the list stay as they were.
        if (!KwBrowseFolder(dialog.window, folder, KwTranslate(u"DG_TPL_DGDIR"))) return;
        KwSetTemplateFolder(folder);
        // Fill reads the folders again, so it has to come after the new one is set.
        Fill();
    }
};

}  // namespace

bool DgTemplate(HWND owner, std::u16string& file) {
    using enum ControlKind;
    using T = Templates;
    static const DgTable<T> table({.number = 2012, .title = u"DG_TEMPLATE", .resizable = true, .least = {400, 200}},
                                  {{Custom, GridId, CKwGrid::ClassName, SIZE{460, 260}, Wide, First, DgStyle{WS_BORDER},
                                    DgOpen{&T::Open}, &T::Hear},
                                   {Edit, 101, &T::GetChosen, Wide, DgStyle{ES_READONLY}},
                                   {Button, 102, u"DG_TPL_DIR", &T::ChooseFolder},
                                   {Button, NoTemplate, u"DG_TPL_NONE"}});
    // Emptied before the dialog runs, so the caller finds no old name after Cancel.
    file.clear();
    Templates values;
    const int button = DgRun(table, values, owner);
    // Button 0 is Cancel. NoTemplate gives the marker in place of a path, and any other button
    // gives the chosen file, which is empty when the list has none.
    if (button) file = button == NoTemplate ? u"<NoTemplate>" : values.chosen;
    return button;
}
