#include "platform/system/files.h"

#include "platform/system/utf.h"

#include <dirent.h>
#include <limits.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>

static bool Exists(const std::string& path) {
    struct stat ignored;
    return lstat(path.c_str(), &ignored) == 0;
}

void ForEachName(const std::string& folder, const std::function<void(std::string_view, bool)>& use) {
    DIR* names = opendir(folder.empty() ? "." : folder.c_str());
    if (!names) return;
    while (const dirent* entry = readdir(names)) {
        const std::string_view name = entry->d_name;
        if (name != "." && name != "..") use(name, entry->d_type != DT_REG);
    }
    closedir(names);
}

std::string GetNativeFolder(const std::string& path) { return path.substr(0, path.rfind('/') + 1); }

static std::string FindRegardlessOfCase(const std::string& path) {
    if (path.empty() || Exists(path)) return path;
    const std::string as_written = GetNativeFolder(path), name = path.substr(as_written.size());
    std::string folder = as_written;
    if (folder.find_first_not_of('/') != folder.npos) {
        folder.erase(folder.find_last_not_of('/') + 1);
        folder = FindRegardlessOfCase(folder) + '/';
    }
    // Several may differ in case alone: take the same one each time.
    std::string found;
    const std::u16string wanted = ToUtf16(name);
    ForEachName(folder, [&](std::string_view other, bool) {
        if (EqualNoCase(ToUtf16(other), wanted) && (found.empty() || other < found)) found = other;
    });
    return folder + (found.empty() ? name : found);
}

static std::string WithSlashes(std::u16string_view path) {
    std::string bytes = ToUtf8(path);
    std::replace(bytes.begin(), bytes.end(), '\\', '/');
    // What follows a 0 would be invisible to the system.
    bytes.resize(std::min(bytes.find('\0'), bytes.size()));
    return bytes;
}

std::string NativePath(std::u16string_view path) {
    std::string bytes = WithSlashes(path);
    while (bytes.size() > 1 && bytes.ends_with('/')) bytes.pop_back();
    return bytes.size() < PATH_MAX ? FindRegardlessOfCase(bytes) : bytes;
}

static std::string GetName(const std::string& path) { return path.substr(GetNativeFolder(path).size()); }

std::string NativeNewPath(std::u16string_view path) {
    const std::string found = NativePath(path), name = GetName(WithSlashes(path));
    return ToUtf16(GetName(found)) == ToUtf16(name) ? found : GetNativeFolder(found) + name;
}

std::u16string GetRealPath(std::u16string_view path) {
    const std::string found = NativePath(path);
    if (found == WithSlashes(path)) return std::u16string(path);
    // Each name has an encoding of its own.
    std::u16string real;
    for (size_t from = 0, end; from <= found.size(); from = end + 1) {
        end = std::min(found.find('/', from), found.size());
        real += (from ? u"/" : u"") + ToUtf16(found.substr(from, end - from));
    }
    return real;
}

static std::optional<FileInfo> GetInfo(const std::string& path) {
    struct stat found;
    if (path.empty() || stat(path.c_str(), &found) != 0) return {};
    const std::string name = GetName(path);
    FileInfo info;
    info.name = ToUtf16(name);
    info.is_folder = S_ISDIR(found.st_mode);
    info.is_hidden = name.starts_with('.') && name != "." && name != "..";
    info.is_read_only = (found.st_mode & (S_IWUSR | S_IWGRP | S_IWOTH)) == 0;
    info.size = info.is_folder ? 0 : found.st_size;
    info.change_time = found.st_mtime;
    return info;
}

std::optional<FileInfo> GetFileInfo(std::u16string_view path) { return GetInfo(NativePath(path)); }

bool FileExists(std::u16string_view path) {
    const auto info = GetFileInfo(path);
    return info && !info->is_folder;
}

bool IsSameFile(std::u16string_view path, std::u16string_view other) {
    struct stat a, b;
    return stat(NativePath(path).c_str(), &a) == 0 && stat(NativePath(other).c_str(), &b) == 0 &&
           a.st_dev == b.st_dev && a.st_ino == b.st_ino;
}

static std::vector<FileInfo> List(std::u16string_view folder, std::u16string_view extension, bool folders) {
    std::vector<FileInfo> list;
    const std::string path = NativePath(folder) + '/';
    ForEachName(path, [&](std::string_view name, bool may_be_folder) {
        if (folders && !may_be_folder) return;
        const std::u16string wide = ToUtf16(name);
        const size_t dot = wide.rfind(u'.');
        if (!extension.empty() && (dot == wide.npos || !EqualNoCase(wide.substr(dot + 1), extension))) return;
        if (auto info = GetInfo(path + std::string(name)); info && info->is_folder == folders)
            list.push_back(std::move(*info));
    });
    std::sort(list.begin(), list.end(), [](const FileInfo& a, const FileInfo& b) { return a.name < b.name; });
    return list;
}

std::vector<FileInfo> ListFiles(std::u16string_view folder, std::u16string_view extension) {
    return List(folder, extension, false);
}

std::vector<FileInfo> ListFolders(std::u16string_view folder) { return List(folder, {}, true); }

bool RenameFile(std::u16string_view from, std::u16string_view to) {
    return rename(NativePath(from).c_str(), NativeNewPath(to).c_str()) == 0;
}

void MakeFolder(std::u16string_view path) {
    const std::string name = NativeNewPath(path);
    for (size_t end = 0; end < name.size();) {
        end = std::min(name.find('/', end + 1), name.size());
        mkdir(name.substr(0, end).c_str(), S_IRWXU);
    }
}

bool DeleteFile(std::u16string_view path) { return unlink(NativePath(path).c_str()) == 0; }

std::u16string GetCurrentFolder() {
    char path[PATH_MAX];
    return getcwd(path, sizeof path) ? ToUtf16(path) : std::u16string();
}

std::u16string GetMachineFolder() { return u"/usr/local/share/morvelant"; }
std::u16string GetSystemFolder() { return u"/usr/share/morvelant"; }

std::u16string GetEnvironment(const char* name) {
    const char* value = std::getenv(name);
    return value ? ToUtf16(value) : std::u16string();
}
