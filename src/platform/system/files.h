// files.h: files and folders, by the names that hosts and drawings give them.
#pragma once

#include "platform/system/draft.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/* Folders are separated by "/" or "\". What is not there as written is looked for without regard to case, folder by
 * folder, since drawings from other systems name files that way. */

/// The name by which the system knows a file or folder that is there.
std::string NativePath(std::u16string_view path);
/// The same for a file to be written: no other one is taken for it that differs in case.
std::string NativeNewPath(std::u16string_view path);
/// The folder with its separator, so that a name can follow; empty when the path has none.
std::string GetNativeFolder(const std::string& path);
/// The path with the names that the folders and the file on it really have, as far as they are there.
std::u16string GetRealPath(std::u16string_view path);

struct FileInfo {
    std::u16string name;  // without its folder
    bool is_folder = false;
    bool is_hidden = false;     // begins with a dot
    bool is_read_only = false;  // nobody may write to it
    uint64_t size = 0;
    int64_t change_time = 0;  // seconds since 1970
};

std::optional<FileInfo> GetFileInfo(std::u16string_view path);
/// Whether there is a file, and not a folder, of that name.
bool FileExists(std::u16string_view path);
/// Whether both paths lead to one file that is there, however they are written.
bool IsSameFile(std::u16string_view path, std::u16string_view other);

/// Calls `use` with each name in a folder but "." and "..", and whether it may be a folder.
void ForEachName(const std::string& folder, const std::function<void(std::string_view name, bool may_be_folder)>& use);
/// The files of a folder with this extension, or all when it is empty, by name.
std::vector<FileInfo> ListFiles(std::u16string_view folder, std::u16string_view extension = {});
std::vector<FileInfo> ListFolders(std::u16string_view folder);

/// Makes the folder and those above it, as far as they are missing: for this user alone.
void MakeFolder(std::u16string_view path);

/// Replaces an existing file, for good. The copy may be read and written by the same people as the file.
bool CopyFile(std::u16string_view from, std::u16string_view to);
/// Replaces an existing file.
bool RenameFile(std::u16string_view from, std::u16string_view to);
bool DeleteFile(std::u16string_view path);

std::u16string GetCurrentFolder();
/// Where an administrator puts files for everyone: one folder for this machine's own, one for those of the system.
std::u16string GetMachineFolder();
std::u16string GetSystemFolder();
/// A variable of the environment; empty when it is not set.
std::u16string GetEnvironment(const char* name);

/// One open file. The first failure is remembered, so that it is enough to ask `Close` in the end.
///
/// What is written takes the place of the old file in `Close`, if all went well. Without `Close`, or after a failure, the
/// old file is still there, untouched.
class File {
public:
    /// Text is kept with CR LF, and read and written with LF. Any bytes survive that.
    enum Mode { Read, Write, ReadText, WriteText };

    File() = default;
    File(std::u16string_view path, Mode mode) { Open(path, mode); }
    ~File() { Discard(); }
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    bool Open(std::u16string_view path, Mode mode);
    bool IsOpen() const { return handle >= 0; }
    bool Failed() const { return failed; }

    /// True when everything since `Open` went well. What is `lasting` is there even if the power fails now.
    bool Close(bool lasting = false);
    /// Closes the file and forgets what was written.
    void Discard();

    bool Put(const void* bytes, size_t count) {
        if (count > room) return PutSlowly(static_cast<const char*>(bytes), count);
        std::copy_n(static_cast<const char*>(bytes), count, next);
        next += count;
        room -= count;
        return true;
    }
    bool Put(std::string_view bytes) { return Put(bytes.data(), bytes.size()); }

    /// Too few bytes left is a failure.
    bool Get(void* bytes, size_t count) {
        if (count > left) return GetSome(bytes, count) == count || Fail();
        std::copy_n(next, count, static_cast<char*>(bytes));
        next += count;
        left -= count;
        return true;
    }
    /// As many bytes as there are, up to `most`.
    size_t GetSome(void* bytes, size_t most);
    /// The next line with its "\n", which the last one may lack. False at the end.
    bool GetLine(std::string& line);
    /// All that is left.
    std::string GetRest();

    /// Only while reading, and not as text.
    bool Seek(uint64_t position);
    uint64_t GetSize() const;

private:
    int handle = -1;
    bool failed = false, writing = false, text = false;

    std::unique_ptr<char[]> buffer;
    char* next = nullptr;
    size_t left = 0;           // bytes at `next` to be read
    size_t room = 0;           // bytes that may be put at `next` as they are
    uint64_t read_to = 0;      // where in the file the bytes left end
    bool held_return = false;  // a CR was the last byte read: what follows decides whether it stays

    FileDraft draft;

    friend bool CopyFile(std::u16string_view from, std::u16string_view to);

    bool Fail();
    bool Fill();
    bool Flush();
    void Store(const char* bytes, size_t count);
    bool PutSlowly(const char* bytes, size_t count);
    bool ReadInto(char* bytes, size_t most, size_t& count);
};
