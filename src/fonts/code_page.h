// code_page.h: text of other systems, whose characters are single or double bytes.
#pragma once

#include <string>
#include <string_view>

/// Up to `most` characters of the text. The numbers of the code pages are the engine's own:
///
///      0  the system's            4  1253, Greek     8  1257, Baltic              13  932, Japanese
///      1  1250, Central European  5  1254, Turkish   9  862, Hebrew               14  936, Simplified Chinese
///      2  1251, Cyrillic          6  1255, Hebrew   10  keys of a Hebrew keyboard 15  949, Korean
///      3  1252, Western European  7  1256, Arabic   11  874, Thai                 16  950, Traditional Chinese
///
/// Any other number gives nothing. A single byte without a character becomes a 0; a wrong pair ends the text.
std::u16string KwMultiByteToWide(std::string_view bytes, int page, size_t most);
