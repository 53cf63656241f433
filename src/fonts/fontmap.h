// fontmap.h: which fonts the host uses in place of others, kept in a file between runs.
#pragma once

#include "foundation/lasting.h"

#include <string>
#include <string_view>
#include <vector>

struct QmRepFont {
    std::u16string name, replacement;
};

/// In the order of the file.
extern KwLasting<std::vector<QmRepFont>> RepFontList;

/// Replaces the list by that of the file and remembers the path. False when the file cannot be opened.
bool TxtReadFontMap(const std::u16string& path);
/// Writes the list to the path last read.
bool TxtWriteFontMap();
/// False when one of the names is empty.
bool TxtAddFontReplacement(std::u16string_view name, std::u16string_view replacement);
