// load_linetypes.cpp: linetypes out of a library file, for the user to choose from.
#include "dialogs/dialog.h"
#include "dialogs/grid.h"
#include "dialogs/linetypes.h"
#include "dialogs/questions.h"
#include "foundation/engine.h"
#include "foundation/questions.h"
#include "foundation/remembered.h"
#include "platform/system/files.h"
#include "platform/system/utf.h"

namespace {

// One entry of a library: the first two members come from its heading, the text from the line
// below.
struct Definition {
    std::u16string name, description, text;
};

/// A definition stands right behind its heading, which begins with a star.
std::vector<Definition> ReadLibrary(std::u16string_view path) {
    std::vector<Definition> all;
    File file(path, File::ReadText);
    // Carries the heading over to the next turn of the loop, where its definition is read.
    Definition next;
    bool has_heading = false;
    for (std::string bytes; file.GetLine(bytes);) {
        const std::u16string line = ToUtf16(bytes);
        // Cuts off the end of the line. Without one, the search answers npos and the whole line
        // stays.
        const std::u16string_view text = std::u16string_view(line).substr(0, line.find_first_of(u"\r\n"));
        const size_t comma = text.find(u',');
        if (text.starts_with(u'*')) {
            if (comma == text.npos) continue;
            // Takes what is between star and comma: in "*DASHED,Dashed line" the comma is at 7, so
            // 6 characters from position 1 give DASHED.
            next.name = CutText(text.substr(1, comma - 1), 63);
            next.description = CutText(text.substr(comma + 1), 255);
            has_heading = true;
            continue;
        }
        // The flag is cleared whatever the line holds, so only the line right behind a heading can
        // be a definition. One with fewer than 3 characters is dropped with its heading, and lines
        // further down are ignored.
        if (std::exchange(has_heading, false) && text.size() >= 3) {
            next.text = CutText(text, 1023);
            all.push_back(next);
        }
    }
    return all;
}

/// Where a library was looked for last.
constinit KwRemembered<std::u16string> LastFolder;

bool ChooseLibrary(HWND owner) {
    KwFileQuestion question{owner, KwFileType(u"TYPE_LINETYPES", u"lin"), *LastFolder};
    question.extension = u"lin";
    if (!KwOpenFileDialog(question)) return false;
    *LastFolder = question.folder;
    // Kept in the engine, so the next dialog starts with the same library. Cancel leaves both
    // folder and file as they were.
    KwEngine().linetype_file = question.file;
    return true;
}

struct Library {
    std::vector<Definition> all;
    // Copies, filled by Accept, that can still be used when the dialog and its grid are gone.
    std::vector<Definition> chosen;
    CKwGrid* grid = nullptr;

    std::u16string GetPath() const { return KwEngine().linetype_file; }
    void Read() {
        // A file that is missing leaves the list as it is.
        if (!FileExists(GetPath())) return;
        all = ReadLibrary(GetPath());
        std::vector<uint64_t> rows(all.size());
        // Ids are positions plus one: the first definition has id 1, and all that look one up
        // subtract it again.
        for (size_t i = 0; i < rows.size(); ++i) rows[i] = i + 1;
        // What was marked before was in another file.
        grid->Fill({});
        grid->Fill(rows);
    }
    void Open(HWND control) {
        using D = Definition;
        const DgColumns<D> columns = {{0, u"DG_LLT_H_NAME", 100, &D::name},
                                      {1, u"DG_LLT_H_DESCR", 150, &D::description, Unsorted},
                                      {2, u"DG_LLT_H_FORMAT", 150, &D::text, Unsorted}};
        grid = static_cast<CKwGrid*>(Control::Find(control));
        // The rows hold ids only, and their definitions are looked up in the member each time, so
        // the grid keeps working when Read replaces the vector.
        grid->SetColumns({columns.begin(), columns.end()}, Settings->dialogs[DialogLoadLinetypes].column_widths,
                         [this](uint64_t id) { return id <= all.size() ? &all[id - 1] : nullptr; });
        grid->SortRows(0);
        Read();
    }
    void ChooseFile(DgDialog& dialog) {
        if (ChooseLibrary(dialog.window)) Read();
    }
    bool Accept(DgDialog&) {
        // Has to run while the grid exists, since the marks are kept there.
        for (const uint64_t id : grid->GetMarked()) chosen.push_back(all[id - 1]);
        return true;
    }
    void Hear(DgDialog& dialog) {
        // Acts like the OK button, so the marked rows go through Accept here, too.
        if (dialog.event == GRN_DBLCLK) SendMessageW(dialog.window, WM_COMMAND, IDOK, 0);
    }
};

}  // namespace

bool DgLoadLtypes(HWND owner, QmDrawing& drawing, DgLoaded& loaded) {
    using enum ControlKind;
    using D = Library;
    static const DgTable<D> table({.number = 1926,
                                   .title = u"DG_LOADLTYPES",
                                   .help = 15,
                                   .resizable = true,
                                   .least = {399, 199},
                                   .settings = DialogLoadLinetypes},
                                  {{Button, 111, u"DG_LLT_FILE", &D::ChooseFile},
                                   {Label, 112, &D::GetPath, Beside, Wide},
                                   {Label, 113, u"DG_LLT_AVAILABLE"},
                                   {Custom, 105, CKwGrid::ClassName, SIZE{360, 90}, Wide, First,
                                    DgStyle{WS_BORDER | WS_TABSTOP}, DgOpen{&D::Open}, &D::Hear},
                                   {DefaultButton, IDOK, u"DG_OK", &D::Accept}});
    // Without a library the list would be empty, so a file is asked for first, and Cancel there
    // ends it all.
    if (!FileExists(KwEngine().linetype_file) && !ChooseLibrary(owner)) return false;
    Library library;
    if (!DgRun(table, library, owner, &drawing)) return false;

    // Declared outside the loop, so that it lasts from one question to the next.
    int answer = 0;
    for (const Definition& definition : library.chosen) {
        QmDbLinetype* linetype = drawing.linetypes->FindByName(definition.name);
        if (linetype) {
            // Who declines keeps the linetype as it is, and it does not count as loaded.
            if (!DgAskForEach(answer, owner, KwTranslate(u"DG_LLT_RELOAD"),
                              KwTranslateFormat(u"DG_LLT_LOADED", u'"' + definition.name + u'"')))
                continue;
            // The host may have deleted it meanwhile.
            linetype = drawing.linetypes->FindByName(definition.name);
            if (!linetype) continue;
            linetype->SetDefinition(definition.text);
            loaded.again = true;
        } else {
            linetype = drawing.linetypes->Add(definition.name, definition.text, definition.description);
        }
        // Add may answer null, and then the id of the one before stays.
        if (linetype) loaded.last = linetype->id;
    }
    // Any id but zero is true. If two of three are declined and the third gets id 57, the answer
    // is true; if all are declined, last is still zero and the answer false.
    return loaded.last;
}
