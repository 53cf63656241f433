#include "database/recent.h"

#include "foundation/engine.h"
#include "foundation/paths.h"
#include "foundation/stream.h"
#include "foundation/text.h"
#include "platform/system/files.h"

#include <algorithm>

constinit KwLasting<QmRecentFiles> RecentFiles;

/// The current folder may be another one when the list is used.
static std::u16string MakeFullPath(std::u16string_view path) {
    const bool is_full = path.starts_with(u'/') || path.starts_with(u'\\');
    return std::u16string(
        CutText(is_full ? std::u16string(path) : KwJoinPath(GetCurrentFolder(), path), QmRecentFiles::MaxPath));
}

bool QmRecentFiles::Has(std::u16string_view path) const {
    return std::any_of(files.begin(), files.end(), [=](const std::u16string& one) { return EqualNoCase(one, path); });
}

bool QmRecentFiles::Load(const std::u16string& path) {
    files.clear();
    selected = 0;
    list_file = path;
    CKwStream stream;
    if (!stream.Open(path, false)) return false;
    for (int count = stream.ReadInt2(); count > 0 && files.size() < MaxFiles; --count) {
        const std::u16string name = stream.ReadText(MaxPath);
        if (stream.HasError()) break;
        const std::u16string full = MakeFullPath(name);
        if (FileExists(full) && !Has(full)) files.push_back(full);
    }
    return !stream.HasError();
}

bool QmRecentFiles::Save() const {
    KwMakeConfigFolder();
    CKwStream stream;
    stream.Open(list_file, true);
    stream.WriteInt2(nullptr, static_cast<int16_t>(files.size()));
    for (const std::u16string& file : files) stream.WriteText(nullptr, file);
    stream.Close();
    return !stream.HasError();
}

void QmRecentFiles::Push(std::u16string_view path) {
    const std::u16string full = MakeFullPath(path);
    std::erase_if(files, [&](const std::u16string& one) { return EqualNoCase(one, full); });
    files.insert(files.begin(), full);
    if (files.size() > MaxFiles) files.pop_back();
    selected = 0;
}

std::u16string QmRecentFiles::GetSelected() const {
    return selected < files.size() ? files[selected] : std::u16string();
}

std::u16string QmRecentFiles::GetSelectedTitle() const { return KwGetFileName(GetSelected(), true); }
