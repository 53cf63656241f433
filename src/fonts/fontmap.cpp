/*
 * Keeps the list of font replacements and its file, which has one "name;replacement" on each line.
 * Reading empties the list and remembers the path even if the file can't be opened, so a later
 * write goes to that path.
 */
#include "fonts/fontmap.h"

#include "foundation/text.h"
#include "platform/system/files.h"

constinit KwLasting<std::vector<QmRepFont>> RepFontList;
static constinit KwLasting<std::u16string> FontMapPath;

bool TxtAddFontReplacement(std::u16string_view name, std::u16string_view replacement) {
    if (name.empty() || replacement.empty()) return false;
    RepFontList->push_back({std::u16string(name), std::u16string(replacement)});
    return true;
}

bool TxtReadFontMap(const std::u16string& path) {
    RepFontList->clear();
    *FontMapPath = path;
    File file(path, File::ReadText);
    if (!file.IsOpen()) return false;
    for (std::string line; file.GetLine(line);) {
        if (line.ends_with('\n')) line.pop_back();
        std::u16string pair = ToUtf16(line);
        // "a;b" gives the name "a" and, once the semicolon is erased, the replacement "b". A line
        // without a semicolon leaves the replacement empty and isn't added.
        const size_t end = std::min(pair.find(u';'), pair.size());
        const std::u16string name = pair.substr(0, end);
        pair.erase(0, end);
        std::erase(pair, u';');
        TxtAddFontReplacement(name, pair);
    }
    return true;
}

bool TxtWriteFontMap() {
    File file(*FontMapPath, File::WriteText);
    for (const QmRepFont& font : *RepFontList) file.Put(ToUtf8(font.name + u';' + font.replacement + u'\n'));
    return file.Close();
}
