// files.cpp: the files that drawings are opened from and saved in.
#include "dialogs/files.h"

#include "commands/dialogs.h"
#include "database/file.h"
#include "database/plugins.h"
#include "dialogs/preview.h"
#include "foundation/engine.h"
#include "foundation/language.h"
#include "foundation/paths.h"
#include "foundation/questions.h"
#include "foundation/remembered.h"
#include "foundation/text.h"

#include <algorithm>

/* What is in a drawing. */

void DgPaintFilePreview(HDC dc, const RECT& place, const char16_t* path) {
    // Larger ones are not made.
    constexpr size_t most = 512000;
    Look::Fill(dc, place, Look::Face);
    std::vector<uint8_t> file(most);
    const int64_t size = DbReadFilePreview(path, file.data(), file.size());
    CKwDib picture;
    if (size > 0 && picture.LoadFromMemory(file.data(), static_cast<size_t>(size))) DgPaintPicture(dc, place, picture);
}

/* Their types. The one used last stands first in the dialogs, and counts from 1 there. */

static size_t GetType(size_t position, size_t first) {
    return position == 1 ? first : position - 1 - (position - 1 <= first);
}

/// As many as a dialog takes.
static std::u16string ListTypes(const std::vector<QmFileType>& types, size_t first) {
    constexpr size_t most = 2040;
    std::u16string list;
    for (size_t i = 1; i <= types.size(); ++i) {
        const QmFileType& type = types[GetType(i, first)];
        const std::u16string filter = type.key ? KwFileType(type.key, type.extension) : type.filter;
        if (list.size() + filter.size() > most) break;
        list += filter;
    }
    return list;
}

static size_t FindType(const std::vector<QmFileType>& types, std::u16string_view file) {
    const std::u16string extension = KwGetFileExt(file);
    const auto found = std::find_if(types.begin(), types.end(),
                                    [&](const QmFileType& type) { return EqualNoCase(type.extension, extension); });
    return static_cast<size_t>(found - types.begin());
}

bool DgCanOpen(std::u16string_view file) {
    return KwGetFileExt(file) == u"qmd" || FindType(*OpenFileTypes, file) < OpenFileTypes->size();
}

/// The extension of the type that files were opened by last.
static constinit KwRemembered<std::u16string> LastOpenType;

void DgForgetOpenType() { LastOpenType->clear(); }

/// The first type when there is none for the extension.
static size_t FindTypeOrFirst(const std::vector<QmFileType>& types, std::u16string_view file) {
    const size_t type = FindType(types, file);
    return type < types.size() ? type : 0;
}

bool DgOpenFile(HWND owner, std::u16string& file) {
    static constinit KwRemembered<POINT, -1, -1> position;
    const std::vector<QmFileType>& types = *OpenFileTypes;
    const size_t first = FindTypeOrFirst(types, u"x." + *LastOpenType);
    const std::u16string list = ListTypes(types, first);
    KwFileQuestion question{owner, list, KwEngine().last_folder, {}};
    if (!types.empty()) question.extension = types[first].extension.c_str();
    question.title = KwTranslate(u"DG_OPENFILE");
    question.preview = DgPaintFilePreview;
    question.position = &*position;
    if (!KwOpenFileDialog(question)) return false;
    KwEngine().last_folder = question.folder;
    if (const size_t type = GetType(static_cast<size_t>(question.type), first); type < types.size())
        *LastOpenType = types[type].extension;
    file = question.file;
    return true;
}

/// While files are saved: the type that stands first.
static size_t FirstSaveType = 0;

/// Names without an extension that we know get that of the type, so that the user is asked about the file that is written.
static std::u16string CompleteName(std::u16string_view path, int type) {
    const std::vector<QmFileType>& types = *SaveFileTypes;
    std::u16string name(path);
    const size_t chosen = GetType(static_cast<size_t>(type), FirstSaveType);
    if (FindType(types, path) < types.size() || chosen >= types.size()) return name;
    while (name.ends_with(u'.') || name.ends_with(u' ')) name.pop_back();
    return (name += u'.') += types[chosen].extension;
}

bool DgSaveFile(HWND owner, std::u16string& file) {
    const std::vector<QmFileType>& types = *SaveFileTypes;
    FirstSaveType = FindTypeOrFirst(types, file);
    const std::u16string list = ListTypes(types, FirstSaveType);
    KwFileQuestion question{owner, list, KwEngine().last_folder, file};
    // The type tells the extension.
    if (!KwGetFileExt(file).empty()) question.file.resize(file.find_last_of(u'.'));
    question.finish = CompleteName;
    if (!KwSaveFileDialog(question)) return false;
    KwEngine().last_folder = question.folder;
    file = question.file;
    return true;
}
