#include "fonts/registry.h"

#include "foundation/lasting.h"
#include "foundation/text.h"
#include "platform/resources.h"

#include <memory>
#include <vector>

/// In the order in which they were added; the first one stands in for what is missing.
using FontList = std::vector<std::unique_ptr<QmFont>>;
static constinit KwLasting<FontList> LoadedFontList;

static uint64_t FontIdCounter = 0;

static QmFont* FindLoaded(std::u16string_view name) {
    for (const auto& font : *LoadedFontList)
        if (EqualNoCase(font->name, name)) return font.get();
    return nullptr;
}

QmFont* TxtAddFontMem(const void* data, size_t size, std::u16string_view name) {
    auto font = std::make_unique<QmFont>();
    if (font->LoadMem(data, size) && !name.empty()) font->name = name;
    font->id = ++FontIdCounter;
    return LoadedFontList->emplace_back(std::move(font)).get();
}

QmFont* TxtAddFontFile(std::u16string_view path, std::u16string_view name) {
    if (QmFont* font = name.empty() ? nullptr : FindLoaded(name)) return font->LoadFile(path, true) ? font : nullptr;
    auto font = std::make_unique<QmFont>();
    font->name = name;
    if (!font->LoadFile(path, true)) return nullptr;
    font->id = ++FontIdCounter;
    return LoadedFontList->emplace_back(std::move(font)).get();
}

QmFont* TxtFindFont(std::u16string_view name) {
    if (QmFont* font = FindLoaded(name)) return font;
    return LoadedFontList->empty() ? nullptr : LoadedFontList->front().get();
}

void TxtAddBuiltInFont(uint32_t id, const char16_t* name) {
    const std::string_view data = FindResource("BINARY", id);
    if (!data.empty() && !FindLoaded(name)) TxtAddFontMem(data.data(), data.size(), name);
}

void TxtScanFonts() {}
