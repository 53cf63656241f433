/*
 * Keeps the loaded fonts and a list of those available in the font folder and the system, and
 * finds fonts by name or file. A lookup tries the loaded fonts first and then goes through the
 * available ones, loading those that match until one works. New fonts enter through Append, which
 * gives them an id and returns the font already there if it is the same. The list of available
 * fonts is built by GetAvaFonts on first use and again after TxtScanFonts.
 */
#include "fonts/registry.h"

#include "fonts/vector.h"
#include "foundation/engine.h"
#include "foundation/paths.h"
#include "foundation/remembered.h"
#include "foundation/text.h"
#include "platform/graphics/font.h"
#include "platform/system/resources.h"

#include <algorithm>
#include <unordered_set>

/// In the order in which they were added; the first one stands in for what is missing.
using FontList = std::vector<std::unique_ptr<QmFont>>;
static constinit KwRemembered<FontList> LoadedFontList;
static constinit KwRemembered<std::vector<QmAvaFont>> AvaFontList;
/// Many hosts never need them, so the list is made when it is first looked at.
static constinit KwRemembered<bool> AvaFontsListed;

const FontList& TxtGetLoadedFonts() { return *LoadedFontList; }

static uint64_t FontIdCounter = 0;

template <class Test>
static QmFont* FindLoaded(Test test) {
    const auto found =
        std::find_if(LoadedFontList->begin(), LoadedFontList->end(), [&](auto& font) { return test(*font); });
    return found == LoadedFontList->end() ? nullptr : found->get();
}

/// One that is there already stays the only one.
static QmFont* Append(std::unique_ptr<QmFont> font) {
    // The new font is dropped in this case, so callers have to go on with the pointer returned.
    if (QmFont* known = FindLoaded([&](const QmFont& one) { return one.IsSameAs(*font); })) return known;
    font->id = ++FontIdCounter;
    // The list holds pointers, so a font keeps its address when others are added.
    return LoadedFontList->emplace_back(std::move(font)).get();
}

static QmFont* FindByName(std::u16string_view name) {
    return FindLoaded([=](const QmFont& font) { return EqualNoCase(font.name, name); });
}

/* Fonts that are added. */

QmFont* TxtAddFontMem(const void* data, size_t size, std::u16string_view name) {
    auto font = std::make_unique<QmFont>();
    // Replaces the name found in the data, and does so before Append, which compares names.
    if (font->LoadMem(data, size) && !name.empty()) font->name = CutText(name, QmFont::MaxName);
    return Append(std::move(font));
}

QmFont* TxtAddFontFile(std::u16string_view path, std::u16string_view name) {
    // A font of that name is read anew in place, so pointers to it stay valid. If that fails, it
    // keeps its old content but the caller gets null.
    if (QmFont* font = name.empty() ? nullptr : FindByName(name)) return font->LoadFile(path, true) ? font : nullptr;
    auto font = std::make_unique<QmFont>();
    // Set before loading, because Take fills in the font's own name only where there is none.
    font->name = CutText(name, QmFont::MaxName);
    return font->LoadFile(path, true) ? Append(std::move(font)) : nullptr;
}

void TxtAddBuiltInFont(uint32_t id, const char16_t* name) {
    const std::string_view data = FindResource("BINARY", id);
    // A font that already has this name, perhaps one of the host's, takes precedence over the
    // built-in one.
    if (!data.empty() && !FindByName(name)) TxtAddFontMem(data.data(), data.size(), name);
}

/* Fonts that are there to be loaded. */

static void ListFontFolder(std::vector<QmAvaFont>& fonts) {
    const std::u16string& folder = KwEngine().font_folder;
    if (folder.empty()) return;
    for (const FileInfo& info : ListFiles(folder, u"qmf")) {
        QmAvaFont font{.file = info.name, .path = KwJoinPath(folder, info.name), .size = info.size};
        uint8_t head[QmVectorFont::HeaderSize];
        File file(font.path, File::Read);
        // Only the header is read here. A file too short for one is still listed, under its file
        // name, and is found to be broken when it is loaded.
        font.name = file.IsOpen() && file.Get(head, sizeof head) ? QmVectorFont::GetNameIn(head)
                                                                 : KwGetFileName(info.name, false);
        fonts.push_back(std::move(font));
    }
}

static void ListSystemFonts(std::vector<QmAvaFont>& fonts) {
    std::unordered_set<std::u16string> names;
    // The engine's own fonts go in first, so a system font of exactly the same name is left out.
    for (const QmAvaFont& font : fonts) names.insert(font.name);
    for (const InstalledFont& installed : ListInstalledFonts()) {
        const std::u16string file = LowerCase(KwGetFileName(installed.path, true));
        if (file.size() < 5 || !(file.ends_with(u"ttf") || file.ends_with(u"ttc"))) continue;
        if (names.insert(installed.name).second)
            fonts.push_back({.is_truetype = true,
                             .name = installed.name,
                             .file = file,
                             .path = installed.path,
                             .size = installed.size});
    }
}

// Nothing is read yet; the next look at the list rebuilds it.
void TxtScanFonts() { *AvaFontsListed = false; }

static std::vector<QmAvaFont>& GetAvaFonts() {
    if (!*AvaFontsListed) {
        // The marks for broken files go too, so these get another try after a scan.
        AvaFontList->clear();
        ListFontFolder(*AvaFontList);
        ListSystemFonts(*AvaFontList);
        *AvaFontsListed = true;
    }
    return *AvaFontList;
}

const std::vector<QmAvaFont>& TxtGetAvaFonts() { return GetAvaFonts(); }

/// Null for a file that proved to be no font; it isn't tried again.
static QmFont* Load(QmAvaFont& available) {
    if (available.font || available.is_broken) return available.font;
    auto font = std::make_unique<QmFont>();
    if (available.is_truetype)
        font->OpenOutlines(available.name, available.file, available.size);
    else
        available.is_broken = !font->LoadFile(available.path, false);
    // Remembered in the entry, so that the next request returns this font without opening it
    // again.
    if (!available.is_broken) available.font = Append(std::move(font));
    return available.font;
}

template <class Test>
static QmFont* LoadFirst(Test test) {
    for (QmAvaFont& available : GetAvaFonts())
        if (QmFont* font = test(available) ? Load(available) : nullptr) return font;
    return nullptr;
}

/* Looking fonts up. */

/// Only the part up to the first dot counts: other programs' fonts have other extensions.
static bool TxtMatchAvaFile(std::u16string_view file, const QmAvaFont& font) {
    // The dot stays in the stem, so "abc.shx" finds "abc.qmf" but not "abcd.qmf". The text must
    // contain a dot: without one, npos + 1 is 0 and the empty stem would match every font.
    const std::u16string stem = LowerCase(file.substr(0, file.find(u'.') + 1));
    return LowerCase(font.file).starts_with(stem) || LowerCase(font.name + u'.').starts_with(stem);
}

static QmFont* FindByFile(std::u16string_view name, std::u16string_view extension) {
    std::u16string file(name);
    // Both extensions have three letters, so "abc.shx" becomes "abc.qmf" by replacing the last
    // three.
    if (extension == u"shx" || extension == u"shp") file.replace(file.size() - 3, 3, u"qmf");
    if (QmFont* font = FindLoaded([&](const QmFont& one) { return EqualNoCase(one.file_name, file); })) return font;
    return LoadFirst([&](const QmAvaFont& available) { return TxtMatchAvaFile(file, available); });
}

QmFont* TxtFindFont(std::u16string_view name) {
    const auto find = [&](auto is_meant) {
        QmFont* font = FindLoaded([&](const QmFont& one) { return is_meant(one.name, name); });
        return font ? font : LoadFirst([&](const QmAvaFont& available) { return is_meant(available.name, name); });
    };
    QmFont* font = nullptr;
    if (const std::u16string extension = KwGetFileExt(name); !extension.empty()) {
        font = FindByFile(name, extension);
    } else {
        // Exact names are tried among loaded and available fonts before similar ones, so an exact
        // match that still has to be loaded beats a similar one already there.
        font = find(EqualNoCase);
        if (!font) font = find(KwNamesSimilar);
    }
    // Null is returned only if nothing was found and no font is loaded at all; otherwise the first
    // loaded font steps in.
    return font || LoadedFontList->empty() ? font : LoadedFontList->front().get();
}
