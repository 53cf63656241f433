// registry.h: the fonts that texts can be drawn with.
#pragma once

#include "fonts/font.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// A font that is loaded when a name asks for it.
struct QmAvaFont {
    bool is_truetype = false;
    std::u16string name;
    /// Without its folder.
    std::u16string file;
    std::u16string path;
    uint64_t size = 0;
    /// Once it was asked for.
    QmFont* font = nullptr;
    bool is_broken = false;
};

/// Adds a vector font from the library's own resources, unless one of this name is loaded.
void TxtAddBuiltInFont(uint32_t resource, const char16_t* name);

/// In the order in which they were loaded.
const std::vector<std::unique_ptr<QmFont>>& TxtGetLoadedFonts();

/// From now on the fonts that can be loaded are those that are there now: in the font folder, then the system's.
void TxtScanFonts();
const std::vector<QmAvaFont>& TxtGetAvaFonts();

/// The font that a style or a drawing names, loaded if need be. A name that stands for none gets a similar or the first
/// font; null only when there is no font at all.
QmFont* TxtFindFont(std::u16string_view name);

/// Adds a font from memory, even if there is none in it: then it has no name and no glyphs.
QmFont* TxtAddFontMem(const void* data, size_t size, std::u16string_view name);
/// Null, and nothing changed, when the file is no font. A loaded font of that name takes over what was read.
QmFont* TxtAddFontFile(std::u16string_view path, std::u16string_view name);
