// dialog_file.cpp: files to open or save, and folders.
#include "platform/controls/dialog_keys.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/dialog_box.h"
#include "platform/dialogs/file_list.h"
#include "platform/screen/presenter.h"
#include "platform/system/utf.h"

#include <filesystem>
#include <optional>

namespace {

// Asks for a file to open, a file to save or a folder, through an answer prepared beforehand or in
// a dialog. The constructor turns the caller's structure into types, a folder and a name; Run
// picks the way to ask, and both ways end in Accept, which completes and checks the path and
// writes it to the caller's buffer. In the dialog, Finish decides whether the input is a folder to
// look into, which goes to Enter and Show, or a choice for Accept. The last folder is shared by
// all calls in the process and changes with each accepted choice.
constexpr int FolderId = 101, UpId = 102, ListId = 103, PreviewId = 104, NameId = 105, TypeId = 106;
constexpr int ListWidth = 440, ListHeight = 260;

struct FileType {
    std::u16string name, patterns;
};

// ---- Paths

std::u16string Join(std::u16string_view folder, std::u16string_view name) {
    std::u16string path(folder);
    if (!path.ends_with(u'/')) path += u'/';
    return path += name;
}

/// The whole path of what somebody typed in a folder, with "/" between its parts.
std::u16string Resolve(const std::u16string& folder, std::u16string text) {
    std::replace(text.begin(), text.end(), u'\\', u'/');
    // Done before the test for a leading slash, since the home folder makes the path absolute. A
    // "~name" stays an ordinary name.
    if (text == u"~" || text.starts_with(u"~/")) text.replace(0, 1, GetEnvironment("HOME"));
    const std::filesystem::path path = ToUtf8(text.starts_with(u'/') ? text : Join(folder, text));
    // Works on the text alone and follows no links. In "/data/old", typing "..\new//" gives
    // "/data/new"; empty text gives the folder itself. The loop drops closing slashes but leaves
    // the root as "/".
    std::string whole = path.lexically_normal().string();
    while (whole.size() > 1 && whole.ends_with('/')) whole.pop_back();
    return ToUtf16(whole);
}

bool IsFolder(const std::u16string& path) {
    const std::optional<FileInfo> info = GetFileInfo(path);
    return info && info->is_folder;
}

// Without a slash, npos + 1 wraps to 0 and the whole text is the name. The view lasts only as long
// as the path it was taken from.
std::u16string_view GetName(std::u16string_view path) { return path.substr(path.find_last_of(u'/') + 1); }
std::u16string GetFolder(const std::u16string& path) {
    // At least one character stays: "/a" gives "/", and so does "/", which makes going up stop at
    // the root.
    return path.substr(0, std::max<size_t>(path.find_last_of(u'/'), 1));
}

// ---- The dialog

enum class Purpose { Open, Save, Folder };

class FileDialog {
public:
    FileDialog(Purpose purpose, OPENFILENAMEW& dialog);
    bool Run();

private:
    const Purpose purpose;
    OPENFILENAMEW& dialog;
    std::vector<FileType> types;
    std::u16string folder, name;
    // Counts from 0, unlike nFilterIndex, which counts from 1. It is 0 without types too, so they
    // are checked for before it is used as an index.
    int type = 0;
    HWND window = nullptr;
    /// Stays as long as the dialog, also when the host destroys its window.
    FileList* list = nullptr;

    std::u16string Describe() const;
    std::u16string GetExtension() const;
    bool Accept(std::u16string path, HWND owner);
    DialogTemplate Make() const;

    std::u16string GetText(int id) const;
    void Open();
    void Enter(const std::u16string& path);
    void Show();
    void Finish();
    void Draw(const DRAWITEMSTRUCT& item) const;
    intptr_t Handle(UINT message, WPARAM wparam, LPARAM lparam);
};

/// Where the last file was chosen, unless the caller knows better.
std::u16string& GetLastFolder() {
    static auto& folder = *new std::u16string;
    return folder;
}

FileDialog::FileDialog(Purpose purpose, OPENFILENAMEW& dialog) : purpose(purpose), dialog(dialog) {
    // The filter is a run of zero-terminated pairs, label then patterns, closed by an empty label.
    // Each view ends at its zero, so one more step leads to the next text. A null filter leaves no
    // types.
    for (const char16_t* at = dialog.lpstrFilter; at && *at;) {
        const std::u16string_view label = at, patterns = at + label.size() + 1;
        types.push_back({std::u16string(label), std::u16string(patterns)});
        at = patterns.data() + patterns.size() + 1;
    }
    // An index of 0 becomes the first type and one too high the last; the inner max keeps the
    // range valid when there are none.
    type = std::clamp(static_cast<int>(dialog.nFilterIndex) - 1, 0, std::max(static_cast<int>(types.size()) - 1, 0));
    folder = dialog.lpstrInitialDir && *dialog.lpstrInitialDir ? dialog.lpstrInitialDir : GetLastFolder();
    folder = Resolve(GetCurrentFolder(), folder);
    // A given path is taken relative to the initial folder, but its own folder then replaces that
    // one: "/data/a.txt" starts in "/data" with "a.txt" proposed.
    const std::u16string given = *dialog.lpstrFile ? Resolve(folder, dialog.lpstrFile) : u"";
    if (purpose == Purpose::Folder && IsFolder(given)) {
        folder = given;
    } else if (!given.empty()) {
        name = GetName(given);
        folder = GetFolder(given);
    }
    if (!IsFolder(folder)) folder = Resolve(GetCurrentFolder(), u"");
}

/// The file proposed, then a line for each type: name, tab, pattern.
std::u16string FileDialog::Describe() const {
    std::u16string text = dialog.lpstrFile;
    for (const FileType& known : types) text += u'\n' + known.name + u'\t' + known.patterns;
    return text;
}

/// For names without one: that of the chosen type, if it has just one.
std::u16string FileDialog::GetExtension() const {
    // The first pattern decides, even when more follow: "*.htm;*.html" gives "htm", while "*" and
    // "*.*" leave it to lpstrDefExt, which Accept has checked for null.
    const std::u16string patterns = types.empty() ? u"" : types[static_cast<size_t>(type)].patterns;
    const std::u16string first = patterns.substr(0, patterns.find(u';'));
    const bool is_plain = first.size() > 2 && first.starts_with(u"*.") && first.find_first_of(u"*?", 2) == first.npos;
    return is_plain ? first.substr(2) : dialog.lpstrDefExt;
}

/// Tells what is wrong with a choice, or hands it to the caller.
bool FileDialog::Accept(std::u16string path, HWND owner) {
    if (purpose != Purpose::Folder) {
        // The name is completed before the checks below, so that they look at the file that will
        // really be used. A leading dot counts as an extension. When saving, the caller's finish
        // takes over if there is one; otherwise an existing file without an extension is taken as
        // typed.
        const bool has_extension = GetName(path).find(u'.') != path.npos;
        if (purpose == Purpose::Save && dialog.finish)
            path = dialog.finish(path, type + 1);
        else if (!has_extension && dialog.lpstrDefExt && *dialog.lpstrDefExt && !FileExists(path))
            (path += u'.') += GetExtension();
    }
    // A folder must exist. For a file the flags decide: it must exist itself, or only its folder
    // must, or nothing is asked.
    const bool is_there = purpose == Purpose::Folder ? IsFolder(path)
                          : dialog.Flags & OFN_FILEMUSTEXIST
                              ? FileExists(path)
                              : !(dialog.Flags & OFN_PATHMUSTEXIST) || IsFolder(GetFolder(path));
    // nMaxFile includes the closing zero, so a path of 259 characters needs 260. A longer one is
    // refused rather than cut.
    if (!is_there || path.size() >= dialog.nMaxFile) {
        const char16_t* const complaint =
            purpose == Purpose::Save ? GetOwnText(u"APP_CANT_SAVE_FILE") : GetOwnText(u"APP_CANT_OPEN_FILE");
        MessageBoxW(owner, InsertText(complaint, path).c_str(), dialog.lpstrTitle, MB_ICONWARNING);
        return false;
    }
    // The flag alone decides, whatever the purpose. Anything but a yes counts as a refusal, so the
    // dialog stays open for another name.
    if (dialog.Flags & OFN_OVERWRITEPROMPT && FileExists(path)) {
        const char16_t* const question = GetOwnText(u"APP_FILE_EXIST");
        if (MessageBoxW(owner, InsertText(question, path).c_str(), dialog.lpstrTitle, MB_YESNO | MB_ICONWARNING) !=
            IDYES)
            return false;
    }
    dialog.lpstrFile[path.copy(dialog.lpstrFile, dialog.nMaxFile - 1)] = 0;
    dialog.nFilterIndex = static_cast<DWORD>(type + 1);
    GetLastFolder() = purpose == Purpose::Folder ? path : GetFolder(path);
    return true;
}

DialogTemplate FileDialog::Make() const {
    using enum ControlKind;
    const bool folders = purpose == Purpose::Folder;
    const char16_t* const ok = folders                    ? GetOwnText(u"DG_OK")
                               : purpose == Purpose::Open ? GetOwnText(u"DG_OPEN")
                                                          : GetOwnText(u"DG_OPT_SAVE");
    DialogTemplate made{0, dialog.lpstrTitle ? dialog.lpstrTitle : u"", {}, true};
    if (made.title.empty()) made.title = ok;
    made.items = {{Label, 0, GetOwnText(u"DG_FOLDER")},
                  {Edit, FolderId, u"", {}, DialogItem::Usual, true},
                  {Button, UpId, GetOwnText(u"DG_FOLDER_UP"), {}, DialogItem::Beside},
                  {Custom,
                   ListId,
                   FileList::ClassName,
                   {ListWidth, ListHeight},
                   DialogItem::Below,
                   true,
                   WS_BORDER | WS_VSCROLL}};
    // The only item that Draw paints, so Draw calls preview without testing it.
    if (dialog.preview)
        made.items.push_back({Picture, PreviewId, u"", {ListHeight + 1, ListHeight + 1}, DialogItem::Beside});
    if (!folders) {
        made.items.push_back({Label, 0, GetOwnText(u"DG_DPR_FILENAME")});
        made.items.push_back({Edit, NameId, u"", {}, DialogItem::Usual, true});
    }
    if (!types.empty()) {
        made.items.push_back({Label, 0, GetOwnText(u"DG_FILETYPE")});
        made.items.push_back({Choice, TypeId, u"", {}, DialogItem::Beside, true});
    }
    made.items.push_back({DefaultButton, IDOK, ok});
    made.items.push_back({Button, IDCANCEL, GetOwnText(u"DG_CANCEL")});
    return made;
}

std::u16string FileDialog::GetText(int id) const {
    const Control* const control = Control::Find(GetDlgItem(window, id));
    return control ? control->GetValue() : u"";
}

void FileDialog::Open() {
    // Comes first, because Show fills the list. The types must be in their box before one can be
    // selected.
    list = static_cast<FileList*>(Control::Find(GetDlgItem(window, ListId)));
    if (dialog.position && dialog.position->x >= 0 && dialog.position->y >= 0)
        SetWindowPos(window, nullptr, dialog.position->x, dialog.position->y, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    for (const FileType& known : types)
        SendDlgItemMessageW(window, TypeId, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(known.name.c_str()));
    SendDlgItemMessageW(window, TypeId, CB_SETCURSEL, type, 0);
    Show();
    SetDlgItemTextW(window, NameId, name.c_str());
    FocusControl(GetDlgItem(window, purpose == Purpose::Folder ? FolderId : NameId));
}

void FileDialog::Show() {
    SetDlgItemTextW(window, FolderId, folder.c_str());
    std::u16string patterns = purpose == Purpose::Folder ? u"" : u"*";
    if (purpose != Purpose::Folder && !types.empty()) patterns = types[static_cast<size_t>(type)].patterns;
    list->Fill(folder, patterns);
    InvalidateRect(GetDlgItem(window, PreviewId), nullptr, true);
}

/// The folder that was left is chosen in the one around it.
void FileDialog::Enter(const std::u16string& path) {
    const std::u16string old = std::exchange(folder, path);
    Show();
    // Going up from "/data/old" to "/data" chooses "old" there. At the root, old and new are the
    // same and nothing is chosen.
    if (old != path && GetFolder(old) == path) list->Choose(GetName(old));
}

/// What is typed or chosen may be a folder to look into.
void FileDialog::Finish() {
    // The Enter key leaves the focus where it was, so the focus tells which input is meant. With
    // the focus on neither the list nor the folder field, both fields count.
    const HWND focus = GetFocus();
    const FileInfo* const entry = list->GetChosen();
    if (purpose != Purpose::Folder) {
        if (focus == GetDlgItem(window, ListId) && entry && entry->is_folder) return Enter(Join(folder, entry->name));
        // The folder may have been typed over, and the name after it.
        const std::u16string around = Resolve(folder, GetText(FolderId));
        // Enter in the folder field means only that folder, so the name is left out of it.
        const std::u16string typed = focus == GetDlgItem(window, FolderId) ? u"" : GetText(NameId);
        if (typed.empty() && around == folder) return;
        const std::u16string path = typed.empty() ? around : Resolve(around, typed);
        // The name is emptied, or the next Enter would look for the same name inside the new
        // folder.
        if (IsFolder(path)) return SetDlgItemTextW(window, NameId, u""), Enter(path);
        if (!Accept(path, window)) return;
    } else if (!Accept(Resolve(folder, GetText(FolderId)), window)) {
        return;
    }
    RECT place{};
    GetWindowRect(window, &place);
    if (dialog.position) *dialog.position = {place.left, place.top};
    EndDialog(window, IDOK);
}

void FileDialog::Draw(const DRAWITEMSTRUCT& item) const {
    const RECT& rect = item.rcItem;
    Look::DrawBox(item.hDC, rect, Look::Face, Look::SoftLine);
    const int line = Look::GetLineHeight(), edge = (line + 3) / 3;
    Look::DrawLine(item.hDC, {rect.left, rect.top, rect.right, rect.top + line + edge}, GetOwnText(u"DG_OF_PREVIEW"),
                   Look::Text, DT_CENTER);
    const FileInfo* const entry = list->GetChosen();
    if (!entry || entry->is_folder) return;
    const RECT inside{rect.left + edge, rect.top + 3 * edge, rect.right - edge, rect.bottom - 2 * edge};
    dialog.preview(item.hDC, inside, Join(folder, entry->name).c_str());
}

intptr_t FileDialog::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    if (message == WM_INITDIALOG) return Open(), false;
    if (message == WM_DRAWITEM) return Draw(*reinterpret_cast<const DRAWITEMSTRUCT*>(lparam)), true;
    if (message != WM_COMMAND) return false;
    const int code = HighWord(wparam);
    switch (LowWord(wparam)) {
        case IDOK:
            Finish();
            break;
        case IDCANCEL:
            EndDialog(window, IDCANCEL);
            break;
        case UpId:
            Enter(GetFolder(folder));
            break;
        case TypeId:
            if (code != CBN_SELCHANGE) break;
            type = static_cast<int>(SendDlgItemMessageW(window, TypeId, CB_GETCURSEL, 0, 0));
            Show();
            break;
        case ListId: {
            const FileInfo* const entry = list->GetChosen();
            if (!entry) break;
            if (code == FLN_OPENED && entry->is_folder) {
                Enter(Join(folder, entry->name));
            } else if (code == FLN_OPENED) {
                // Finish takes the name from its field, where choosing the entry has put it.
                Finish();
            } else if (purpose == Purpose::Folder) {
                SetDlgItemTextW(window, FolderId, Join(folder, entry->name).c_str());
            } else if (!entry->is_folder) {
                SetDlgItemTextW(window, NameId, entry->name.c_str());
            }
            InvalidateRect(GetDlgItem(window, PreviewId), nullptr, true);
            break;
        }
    }
    return true;
}

bool FileDialog::Run() {
    // Must stand in the order of Purpose, whose value is the index.
    const int kinds[] = {ASK_OPEN_FILE, ASK_SAVE_FILE, ASK_FOLDER}, kind = kinds[static_cast<int>(purpose)];
    const HWND owner = dialog.hwndOwner;
    Answer answer =
        Ask(kind, static_cast<int>(dialog.Flags), owner, dialog.lpstrTitle ? dialog.lpstrTitle : u"", Describe());
    if (answer.prepared || !GetPresenter().HasScreen()) {
        const ModalFocus focus(owner);
        // Each refused answer gives way to the next one; an empty or missing one counts as
        // cancelling. Without a screen no window is opened, even if nothing was prepared.
        for (; answer.prepared && !answer.text.empty(); answer = TakeAnswer(kind)) {
            // The answer counts types from 1; anything out of range keeps the current one.
            if (answer.result > 0 && answer.result <= static_cast<int>(types.size())) type = answer.result - 1;
            if (Accept(Resolve(folder, answer.text), owner)) return true;
        }
        return false;
    }
    const auto procedure = [](HWND window, UINT message, WPARAM wparam, LPARAM lparam) -> intptr_t {
        if (message == WM_INITDIALOG) {
            SetWindowLongPtrW(window, DWLP_USER, lparam);
            // Handle uses window, so it has to be set before WM_INITDIALOG is passed on.
            reinterpret_cast<FileDialog*>(lparam)->window = window;
        }
        FileDialog* const made = reinterpret_cast<FileDialog*>(GetWindowLongPtrW(window, DWLP_USER));
        return made && made->Handle(message, wparam, lparam);
    };
    return RunDialog(Make(), owner, procedure, reinterpret_cast<LPARAM>(this), false) == IDOK;
}

bool AskFile(Purpose purpose, OPENFILENAMEW* dialog) {
    // The checks must precede the constructor, which reads lpstrFile, and Accept, which subtracts
    // 1 from nMaxFile. A missing buffer counts like a cancelled dialog.
    return dialog && dialog->lpstrFile && dialog->nMaxFile && FileDialog(purpose, *dialog).Run();
}

}  // namespace

// The next dialog without a folder of its own then starts in the current folder.
void ForgetLastFolder() { GetLastFolder().clear(); }

BOOL GetOpenFileNameW(OPENFILENAMEW* dialog) { return AskFile(Purpose::Open, dialog); }

BOOL GetSaveFileNameW(OPENFILENAMEW* dialog) { return AskFile(Purpose::Save, dialog); }

BOOL BrowseForFolder(OPENFILENAMEW* dialog) { return AskFile(Purpose::Folder, dialog); }
