// paths.h: the parts of a path, and files that are looked for, backed up and asked for. "/" and "\" both separate
// folders.
#pragma once

#include <string>
#include <string_view>

/// The lower-case extension; empty when there is none. A path of 2 characters has none.
std::u16string KwGetFileExt(std::u16string_view path);

/// The path up to its last separator, which stays when `keep_separator` is set; empty for a bare name.
std::u16string KwGetFileFolder(std::u16string_view path, bool keep_separator);

/// The path behind its last separator. Without `keep_extension` a bare name loses only one of at most 4 characters.
std::u16string KwGetFileName(std::u16string_view path, bool keep_extension);

/// The path of a file in a folder.
std::u16string KwJoinPath(std::u16string_view folder, std::u16string_view name);

/// One that leads to the same file from any folder.
std::u16string KwGetFullPath(std::u16string_view path);

enum KwFoundIn {
    NotFound = -1,
    FoundAsGiven,
    FoundInCurrentFolder,
    FoundInHostFolder,
    FoundInMachineFolder,
    FoundInSystemFolder,
    FoundInExtraFolder,
    FoundBelowHostFolder,
    FoundInSearchPath,
};

/// Looks for a file as it is given, then for its name in these places, in this order. `found` becomes its full path.
KwFoundIn KwFindFile(std::u16string_view file, std::u16string* found = nullptr, std::u16string_view extra_folder = {});

/// Copies an existing file to the same name with the extension "bak".
bool KwMakeBackup(std::u16string_view file);

/// The form in which file dialogs take a filter written as "name|pattern|": each part ends with a 0, the last with two.
std::u16string KwPrepareFilter(std::u16string_view filter);
