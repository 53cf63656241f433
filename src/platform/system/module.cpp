/*
 * Loads shared objects with dlopen and tells in which files the program and this code lie. The
 * constructor takes a path either as a library name to search for or as one file, and both ways
 * end in `Open`, which measures a file before the loader sees it. The search begins in the folder
 * that `GetLibraryPath` finds, and that falls back on `GetProgramPath`.
 */
#include "platform/system/module.h"

#include "platform/system/files.h"
#include "platform/system/utf.h"

#include <dlfcn.h>
#include <elf.h>
#include <limits.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

/// Whether the file is as long as its program headers say. The system would end the process over a copy that was broken
/// off.
static bool IsWhole(const std::string& path) {
    File file(ToUtf16(path), File::Read);
    const uint64_t size = file.GetSize();
    Elf64_Ehdr head;
    if (!file.Get(&head, sizeof head) || std::memcmp(head.e_ident, ELFMAG, SELFMAG) != 0 || !file.Seek(head.e_phoff))
        return false;
    for (int i = 0; i < head.e_phnum; ++i) {
        Elf64_Phdr part;
        // The size is compared with what is left after the offset, since a sum of two 64-bit
        // values could wrap. In a file of 1000 bytes, a part of 200 at 900 is refused: 200 > 100.
        if (!file.Get(&part, sizeof part) || part.p_offset > size || part.p_filesz > size - part.p_offset) return false;
    }
    return true;
}

static void* Open(const std::string& name) {
    // A bare name is left to the loader's own search, so there is no file to measure beforehand.
    const bool is_file = name.find('/') != name.npos;
    return is_file && !IsWhole(name) ? nullptr : dlopen(name.c_str(), RTLD_NOW | RTLD_LOCAL);
}

/// Finds libNAME.so. Where its development files are missing, a library is there with a version only.
static void* OpenByName(const std::string& name) {
    constexpr int highest_version = 9;
    std::string lower = name;
    std::transform(lower.begin(), lower.end(), lower.begin(), [](char c) { return static_cast<char>(ToLower(c)); });
    for (const std::string& folder : {GetNativeFolder(ToUtf8(GetLibraryPath())), std::string()}) {
        for (const std::string& spelled : {lower, name}) {
            const std::string file = folder + "lib" + spelled + ".so";
            void* module = Open(file);
            for (int version = highest_version; !module && version >= 0; --version)
                module = Open(file + '.' + std::to_string(version));
            if (module) return module;
        }
    }
    return nullptr;
}

Module::Module(std::u16string_view path) {
    constexpr std::u16string_view foreign = u".dll";
    if (path.size() > foreign.size() && EqualNoCase(path.substr(path.size() - foreign.size()), foreign)) {
        // Without a separator `find_last_of` gives npos, and adding 1 wraps to 0: the whole path
        // is the name. "C:\x\Foo.dll" becomes "Foo", tried as libfoo.so, then libfoo.so.9 down to
        // libfoo.so.0, then the same with libFoo.so.
        const std::u16string_view name = path.substr(path.find_last_of(u"/\\") + 1);
        handle = OpenByName(ToUtf8(name.substr(0, name.size() - foreign.size())));
    } else if (FileExists(path)) {
        const std::string file = NativePath(path);
        // Without a folder the system would look elsewhere.
        handle = Open(file.find('/') == file.npos ? "./" + file : file);
    }
}

Module::~Module() {
    if (handle) dlclose(handle);
}

void* Module::FindSymbol(const char* name) const { return handle ? dlsym(handle, name) : nullptr; }

std::u16string GetProgramPath() {
    char path[PATH_MAX];
    const ssize_t length = readlink("/proc/self/exe", path, sizeof path);
    return length > 0 ? ToUtf16({path, static_cast<size_t>(length)}) : std::u16string();
}

std::u16string GetLibraryPath() {
    Dl_info library{};
    if (!dladdr(reinterpret_cast<void*>(&GetLibraryPath), &library) || !library.dli_fname) return GetProgramPath();
    const std::string file = library.dli_fname;
    // A program is known by the name it was called by.
    if (file.find('/') == file.npos) return GetProgramPath();
    char folder[PATH_MAX];
    // Links are resolved in the folder alone; the file keeps the name it was loaded by.
    if (!realpath(GetNativeFolder(file).c_str(), folder)) return ToUtf16(file);
    return ToUtf16(folder + ('/' + file.substr(GetNativeFolder(file).size())));
}
