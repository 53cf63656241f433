// font.h: what fonts are installed.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct InstalledFont {
    std::u16string name;  ///< of the family
    std::u16string path;
    uint64_t size;  ///< of the file
};

/// The TrueType families by name, each with the file of its most regular style. No font is opened for it. Well-known
/// families that are missing are there too, with the file of one whose letters are as wide.
std::vector<InstalledFont> ListInstalledFonts();
