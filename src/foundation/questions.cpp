#include "foundation/questions.h"

#include "foundation/paths.h"
#include "platform/controls/control.h"

static bool Choose(KwFileQuestion& question, BOOL (*ask)(OPENFILENAMEW*), DWORD flags) {
    // With its end. No drawing keeps a longer name.
    constexpr DWORD most = 255;
    char16_t path[most];
    CopyText(path, question.file);
    const std::u16string types = KwPrepareFilter(question.types);
    OPENFILENAMEW dialog{sizeof dialog};
    dialog.hwndOwner = question.owner;
    if (!question.types.empty()) dialog.lpstrFilter = types.c_str();
    dialog.nFilterIndex = static_cast<DWORD>(question.type);
    dialog.lpstrFile = path;
    dialog.nMaxFile = most;
    dialog.lpstrInitialDir = question.folder.c_str();
    dialog.lpstrTitle = question.title;
    dialog.Flags = OFN_HIDEREADONLY | flags;
    dialog.lpstrDefExt = question.extension;
    dialog.preview = question.preview;
    dialog.finish = question.finish;
    dialog.position = question.position;
    if (!ask(&dialog)) return false;
    question.file = path;
    question.folder = KwGetFileFolder(question.file, true);
    question.type = static_cast<int32_t>(dialog.nFilterIndex);
    return true;
}

std::u16string KwFileType(const char16_t* key, std::u16string_view extension) {
    return FormatText(u"%s  (*.%s)|*.%s|", GetOwnText(key), extension, extension);
}

bool KwOpenFileDialog(KwFileQuestion& question) { return Choose(question, GetOpenFileNameW, OFN_FILEMUSTEXIST); }
bool KwSaveFileDialog(KwFileQuestion& question) {
    return Choose(question, GetSaveFileNameW, OFN_OVERWRITEPROMPT | OFN_PATHMUSTEXIST);
}

bool KwBrowseFolder(HWND owner, std::u16string& path, const char16_t* title) {
    KwFileQuestion question{owner, {}, path, path};
    question.title = title;
    if (!Choose(question, BrowseForFolder, 0)) return false;
    path = question.file;
    return true;
}

bool KwChooseColor(HWND owner, KwColor& color, const POINT* position) {
    constexpr COLORREF white = 0xFFFFFF;
    static COLORREF own[16] = {white, white, white, white, white, white, white, white,
                               white, white, white, white, white, white, white, white};
    CHOOSECOLORW dialog{sizeof dialog, owner, color & 0xFFFFFF, own, CC_RGBINIT | CC_FULLOPEN, position};
    if (!ChooseColorW(&dialog)) return false;
    color = dialog.rgbResult & 0xFFFFFF;
    return true;
}

bool KwDlgScanf(HWND dialog, int id, std::u16string& text) {
    const Control* const control = Control::Find(GetDlgItem(dialog, id));
    text = control ? control->GetValue() : u"";
    return !text.empty();
}

template <class Number>
static bool ReadNumber(HWND dialog, int id, Number& value, bool (*take)(std::u16string_view&, Number&)) {
    std::u16string text;
    KwDlgScanf(dialog, id, text);
    std::u16string_view rest = text;
    value = 0;
    return take(rest, value);
}

bool KwDlgScanf(HWND dialog, int id, int32_t& value) { return ReadNumber<int32_t>(dialog, id, value, TakeInt); }
bool KwDlgScanf(HWND dialog, int id, double& value) { return ReadNumber<double>(dialog, id, value, TakeFloat); }
