// registry.h: the fonts that texts can be drawn with.
#pragma once

#include <cstdint>
#include <string>

/// Adds a vector font from the library's own resources, unless one of this name is loaded.
void TxtAddBuiltInFont(uint32_t resource, const char16_t* name);
/// Lists the fonts that can be loaded when they are asked for: those of the font folder and those of the system.
void TxtScanFonts();
