// keyfile.h: text files that hold a key and its value on each line, as in "GRIPSIZE=4".
#pragma once

#include "foundation/text.h"

#include <string>
#include <string_view>
#include <unordered_map>

class File;

class CKwKeyFile {
public:
    static constexpr size_t MaxPairs = 1000;

    /// With a signature, the file has to begin with it. A last line without its end is not read.
    bool Load(std::u16string_view path, std::string_view signature = {});
    void Clear() { values.clear(); }
    bool IsEmpty() const { return values.empty(); }

    /// Null when there is none. Case does not count, and of several keys the first holds.
    const std::u16string* Find(std::u16string_view key) const;

    // These change the value only when the file holds the key.
    void Get(std::u16string_view key, bool& value) const;
    void Get(std::u16string_view key, int32_t& value) const;
    void Get(std::u16string_view key, std::u16string& value, size_t most) const;
    /// This one empties it when the file holds other keys.
    void GetString(std::u16string_view key, std::u16string& value, size_t most) const;
    /// The value when it lies in the range, or when there is none; else, and without the key, the one given.
    double GetReal(std::u16string_view key, double otherwise, double least, double most) const;

private:
    std::unordered_map<std::u16string, std::u16string, NoCaseHash, NoCaseEqual> values;
};

/// Writes a line of such a file.
void PutPair(File& file, std::u16string_view key, std::u16string_view value);
