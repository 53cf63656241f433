/*
 * Cuts paths into folder, name and extension, joins them and searches for files. The cutting works
 * on the text alone, at positions from GetNameStart and FindExtension, with slash and backslash
 * both as separators. KwFindFile tries the path as given, then its bare name in one folder after
 * another.
 */
#include "foundation/paths.h"

#include "foundation/text.h"
#include "platform/system/files.h"
#include "platform/system/module.h"

#include <algorithm>

// Without a separator, npos + 1 wraps round to 0, the start of the path.
static size_t GetNameStart(std::u16string_view path) { return path.find_last_of(u"/\\") + 1; }

/// Where the dot of the extension is; `npos` when the name has none. A dot in a folder's name does not count.
static size_t FindExtension(std::u16string_view path) {
    const size_t dot = path.rfind(u'.');
    return dot == path.npos || dot < GetNameStart(path) ? path.npos : dot;
}

std::u16string KwGetFileExt(std::u16string_view path) {
    constexpr size_t shortest_path = 3;
    const size_t dot = FindExtension(path);
    // Paths below 3 characters, such as "a.", have no extension.
    if (path.size() < shortest_path || dot == path.npos) return {};
    return LowerCase(path.substr(dot + 1));
}

std::u16string KwGetFileFolder(std::u16string_view path, bool keep_separator) {
    const size_t name = GetNameStart(path);
    // What lies in the root folder must not look like a bare name.
    const bool is_root = name == 1 && path[0] == u'/';
    return std::u16string(path.substr(0, name == 0 || keep_separator || is_root ? name : name - 1));
}

std::u16string KwGetFileName(std::u16string_view path, bool keep_extension) {
    constexpr size_t longest_of_bare_name = 4;
    const size_t start = GetNameStart(path), dot = FindExtension(path);
    // A bare name loses only an extension of up to 4 characters: "plan.dwg" gives "plan", but
    // "v1.backup" stays whole. Behind a folder any length is cut.
    const bool cut =
        !keep_extension && dot != path.npos && (start > 0 || path.size() - dot - 1 <= longest_of_bare_name);
    // The end is cut first, because dot counts from the start of the whole path.
    return std::u16string(path.substr(0, cut ? dot : path.npos).substr(start));
}

std::u16string KwJoinPath(std::u16string_view folder, std::u16string_view name) {
    std::u16string path(folder);
    if (!path.ends_with(u'/') && !path.ends_with(u'\\')) path += u'/';
    return path.append(name);
}

std::u16string KwGetFullPath(std::u16string_view path) {
    const bool is_full = path.empty() || path[0] == u'/' || path[0] == u'\\';
    return is_full ? std::u16string(path) : KwJoinPath(GetCurrentFolder(), path);
}

KwFoundIn KwFindFile(std::u16string_view file, std::u16string* found, std::u16string_view extra_folder) {
    constexpr size_t longest_search_path = 510;
    if (found) found->clear();
    if (file.empty()) return NotFound;
    const auto take = [&](std::u16string path) {
        if (!FileExists(path)) return false;
        if (found) *found = KwGetFullPath(path);
        return true;
    };
    if (take(std::u16string(file))) return FoundAsGiven;

    const std::u16string name = KwGetFileName(file, true);
    const std::u16string host = KwGetFileFolder(GetProgramPath(), false);
    const auto take_from = [&](std::u16string_view folder) {
        // An empty folder is refused, since KwJoinPath would turn it into the root.
        return !folder.empty() && take(KwJoinPath(folder, name));
    };
    // The order decides which file wins when several folders hold the name.
    const std::pair<KwFoundIn, std::u16string> places[] = {
        {FoundInCurrentFolder, GetCurrentFolder()},         {FoundInHostFolder, host},
        {FoundInMachineFolder, GetMachineFolder()},         {FoundInSystemFolder, GetSystemFolder()},
        {FoundInExtraFolder, std::u16string(extra_folder)},
    };
    for (const auto& [place, folder] : places)
        if (take_from(folder)) return place;

    for (const FileInfo& folder : ListFolders(host))
        if (take_from(KwJoinPath(host, folder.name))) return FoundBelowHostFolder;

    const std::u16string all = GetEnvironment("PATH").substr(0, longest_search_path);
    for (std::u16string_view rest = all; !rest.empty();) {
        const size_t end = std::min(rest.find(u':'), rest.size());
        if (take_from(rest.substr(0, end))) return FoundInSearchPath;
        // Skips the colon too, but at the last folder there is none, hence the limit. An empty
        // entry between two colons is passed over by take_from.
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return NotFound;
}

bool KwMakeBackup(std::u16string_view file) {
    // "plan.dwg" is copied to "plan.bak"; without an extension, ".bak" is just added.
    return FileExists(file) && CopyFile(file, std::u16string(file.substr(0, FindExtension(file))) + u".bak");
}

std::u16string KwPrepareFilter(std::u16string_view filter) {
    constexpr size_t most = 2040;
    std::u16string parts(CutText(filter, most));
    // "Drawings|*.dwg" becomes two texts with a null between them, and the loop below adds nulls
    // until two end the list. That view needs its length of 2, or it would stop at the first null.
    std::replace(parts.begin(), parts.end(), u'|', u'\0');
    while (!parts.ends_with(std::u16string_view(u"\0\0", 2))) parts += u'\0';
    return parts;
}
