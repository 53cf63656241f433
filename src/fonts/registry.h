// registry.h: the fonts that texts can be drawn with.
#pragma once

#include "fonts/font.h"

#include <cstdint>
#include <string>
#include <string_view>

/// Adds a vector font from the library's own resources, unless one of this name is loaded.
void TxtAddBuiltInFont(uint32_t resource, const char16_t* name);
/// Lists the fonts that can be loaded when they are asked for: those of the font folder and those of the system.
void TxtScanFonts();

/// The font that a style or a drawing names, loaded if need be. A name that stands for none gets a similar or the first
/// font; null only when there is no font at all.
QmFont* TxtFindFont(std::u16string_view name);

/// Read a font from memory or a file. An existing font of that name takes over what was read.
QmFont* TxtAddFontMem(const void* data, size_t size, std::u16string_view name);
QmFont* TxtAddFontFile(std::u16string_view path, std::u16string_view name);
