// font.cpp: the list of installed fonts, and which of them a text gets.
#include "platform/graphics/font.h"

#include "platform/graphics/font_face.h"
#include "platform/system/utf.h"

#include <fontconfig/fontconfig.h>
#include <sys/stat.h>

#include <algorithm>
#include <cstdlib>
#include <map>
#include <unordered_map>

namespace {

/// A style of a family, in one file.
struct FontRecord {
    // Belongs to fontconfig, like `letters`; both last because `FontTable` keeps its
    // configuration.
    const char* path;
    int index;  ///< in the file
    FontStyle style;
    int width;                 ///< 100 is normal
    // A view of a key in `FontTable::names`.
    std::u16string_view name;  ///< of the family
    const FcCharSet* letters = nullptr;

    int GetDistance(FontStyle wanted) const {
        // Slant weighs most, then width, then weight. For a normal upright style of weight 400, a
        // bold one is 300 away, one of width 75 is 250, and an italic is 2000.
        return std::abs(style.weight - wanted.weight) + std::abs(width - 100) * 10 +
               (style.is_italic != wanted.is_italic) * 2000;
    }
};

// Families are looked up without regard to case, so each access to `families` has to go through
// this.
std::u16string GetKey(std::u16string_view family) {
    std::u16string key(family);
    std::transform(key.begin(), key.end(), key.begin(), FoldCase);
    return key;
}

const char* GetText(FcPattern* font, const char* property, int index = 0) {
    FcChar8* text = nullptr;
    // The text still belongs to the pattern and must be copied before that is destroyed. Null also
    // when `index` is past the last value, which is how `Add` ends its loop over the names.
    return FcPatternGetString(font, property, index, &text) == FcResultMatch ? reinterpret_cast<const char*>(text)
                                                                             : nullptr;
}

int GetNumber(FcPattern* font, const char* property, int otherwise) {
    int number = otherwise;
    // The fallback also serves when the value is there but is not a plain number, such as a range.
    return FcPatternGetInteger(font, property, 0, &number) == FcResultMatch ? number : otherwise;
}

bool IsTrue(FcPattern* font, const char* property) {
    FcBool value = FcFalse;
    return FcPatternGetBool(font, property, 0, &value) == FcResultMatch && value == FcTrue;
}

bool IsTrueTypeFile(std::string_view path) {
    // Shorter paths are taken whole, as `substr` would throw if it began before the start.
    const std::u16string end = ToUtf16(path.substr(path.size() - std::min<size_t>(path.size(), 4)));
    return EqualNoCase(end, u".ttf") || EqualNoCase(end, u".ttc");
}

/// Families that nearly every drawing names, and others that were made to take exactly the same room.
constexpr std::u16string_view Twins[][2] = {
    {u"Arial", u"Liberation Sans"},
    {u"Arial Narrow", u"Liberation Sans Narrow"},
    {u"Times New Roman", u"Liberation Serif"},
    {u"Courier New", u"Liberation Mono"},
    {u"Helvetica", u"Arial"},
    {u"Times", u"Times New Roman"},
    {u"Courier", u"Courier New"},
    {u"Calibri", u"Carlito"},
    {u"Cambria", u"Caladea"},
    {u"Georgia", u"Gelasio"},
};

/// What fontconfig knows, read from its cache.
class FontTable {
public:
    // `families` refers to these by index, and callers get pointers to them, so nothing may be
    // added or moved once the constructor is done.
    std::vector<FontRecord> fonts;
    /// Families that are not installed, but found as their twins.
    std::vector<std::u16string_view> missing;

    FontTable() : config(FcInitLoadConfigAndFonts()) {
        for (const FcSetName which : {FcSetSystem, FcSetApplication}) {
            // Without a configuration the table stays empty and lookups find nothing. A set that
            // does not exist is null as well.
            const FcFontSet* const set = config ? FcConfigGetFonts(config, which) : nullptr;
            for (int i = 0; set && i < set->nfont; ++i) Add(set->fonts[i]);
        }
        // The order of the pairs matters: where Arial itself is only found as Liberation Sans,
        // Helvetica can still become Arial, because that has been entered by then.
        for (const auto& [name, twin] : Twins) {
            // A family that is there only in other formats is treated as missing, and its entry is
            // replaced below.
            if (HasTrueType(name)) continue;
            std::vector<std::u16string> equals = AskForEquals(name);
            // The built-in twin comes last, so the system's own settings win.
            equals.emplace_back(twin);
            const auto equal = std::find_if(equals.begin(), equals.end(), [&](auto& one) { return HasTrueType(one); });
            if (equal == equals.end()) continue;
            const std::vector<size_t> members = families[GetKey(*equal)];
            families[GetKey(name)] = members;
            missing.push_back(name);
        }
    }

    const FontRecord* Find(std::u16string_view family, FontStyle style) const {
        const auto found = families.find(GetKey(family));
        if (found == families.end()) return nullptr;
        // A family in the map has at least one member, so there is a least one to take. Among
        // equals the first listed wins.
        return &fonts[*std::min_element(found->second.begin(), found->second.end(), [&](size_t a, size_t b) {
            return fonts[a].GetDistance(style) < fonts[b].GetDistance(style);
        })];
    }

    /// The most fitting font that has a character, the usual sans before others.
    const FontRecord* FindWith(char32_t character, FontStyle style) const {
        const std::u16string_view sans = GetSansFamily();
        // Pairs compare their first part first: any style of the usual sans beats a perfectly
        // fitting style of another family.
        const auto rate = [&](const FontRecord& font) { return std::pair(font.name != sans, font.GetDistance(style)); };
        const FontRecord* best = nullptr;
        for (const FontRecord& font : fonts)
            if (font.letters && FcCharSetHasChar(font.letters, character) && (!best || rate(font) < rate(*best)))
                best = &font;
        return best;
    }

    /// What every unknown family becomes.
    std::u16string_view GetSansFamily() const {
        if (families.contains(GetKey(u"DejaVu Sans"))) return u"DejaVu Sans";
        // Asked only once, and static so that the returned view stays valid.
        static const std::u16string other = AskForSansFamily();
        return other;
    }

private:
    FcConfig* config;  // keeps the texts
    // Only the keys matter. A map leaves its nodes in place when it grows, so the views in
    // `FontRecord::name` hold; a vector would move short strings.
    std::map<std::u16string, int> names;
    // From the key of a family to places in `fonts`. A font with several family names is listed
    // under each of them.
    std::unordered_map<std::u16string, std::vector<size_t>> families;

    void Add(FcPattern* font) {
        const char* const path = GetText(font, FC_FILE);
        // A variable font is also listed by its named styles.
        if (!path || !IsTrue(font, FC_OUTLINE) || IsTrue(font, FC_VARIABLE)) return;
        FontRecord record{path, GetNumber(font, FC_INDEX, 0), {}, GetNumber(font, FC_WIDTH, FC_WIDTH_NORMAL), {}};
        FcCharSet* letters = nullptr;
        // Without this set the font is still found by name, but never for a single character.
        if (FcPatternGetCharSet(font, FC_CHARSET, 0, &letters) == FcResultMatch) record.letters = letters;
        // fontconfig has a scale of its own, where regular is 80 and bold 200; here they become
        // 400 and 700.
        record.style.weight = FcWeightToOpenType(GetNumber(font, FC_WEIGHT, FC_WEIGHT_REGULAR));
        // Oblique styles count as italic too.
        record.style.is_italic = GetNumber(font, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN;
        // The last English name tells narrow and light styles apart from their family.
        for (int i = 0; const char* const family = GetText(font, FC_FAMILY, i); ++i) {
            const std::u16string name = ToUtf16(family);
            if (name.empty()) continue;
            std::vector<size_t>& members = families[GetKey(name)];
            // `fonts.size()` is the place this record gets when it is added below. Two names may
            // have the same key, and then the place must not be entered twice; looking at the last
            // member is enough, as places only grow.
            if (members.empty() || members.back() != fonts.size()) members.push_back(fonts.size());
            // The first name stands in until an English one comes, and each later English one
            // replaces it: with Arial and then Arial Narrow, the record is called Arial Narrow.
            const char* const language = GetText(font, FC_FAMILYLANG, i);
            if (record.name.empty() || (language && std::string_view(language).starts_with("en")))
                record.name = names.try_emplace(name).first->first;
        }
        // A record that was entered into `families` has a name, so no place there is left without
        // its font.
        if (!record.name.empty()) fonts.push_back(record);
    }

    bool HasTrueType(std::u16string_view family) const {
        const auto found = families.find(GetKey(family));
        return found != families.end() && std::any_of(found->second.begin(), found->second.end(),
                                                      [&](size_t i) { return IsTrueTypeFile(fonts[i].path); });
    }

    /// Families that the system's settings put in the place of another; weaker bonds are only resemblances.
    std::vector<std::u16string> AskForEquals(std::u16string_view family) const {
        std::vector<std::u16string> equals;
        if (!config) return equals;
        FcPattern* const wanted = FcPatternCreate();
        FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>(ToUtf8(family).c_str()));
        // Works on the pattern itself: the settings add their substitutes to its list of families.
        // The family asked for may be among the answers, which does no harm, as the caller only
        // takes one with a TrueType file.
        FcConfigSubstitute(config, wanted, FcMatchPattern);
        FcValue value;
        FcValueBinding bond;
        for (int i = 0; FcPatternGetWithBinding(wanted, FC_FAMILY, i, &value, &bond) == FcResultMatch; ++i)
            if (bond != FcValueBindingWeak && value.type == FcTypeString)
                equals.push_back(ToUtf16(reinterpret_cast<const char*>(value.u.s)));
        FcPatternDestroy(wanted);
        return equals;
    }

    std::u16string AskForSansFamily() const {
        FcPattern* const wanted = FcNameParse(reinterpret_cast<const FcChar8*>("sans-serif"));
        // `FcFontMatch` expects a pattern that has been through both substitutions.
        FcConfigSubstitute(config, wanted, FcMatchPattern);
        FcDefaultSubstitute(wanted);
        FcResult result;
        FcPattern* const best = config ? FcFontMatch(config, wanted, &result) : nullptr;
        const char* const family = best ? GetText(best, FC_FAMILY) : nullptr;
        std::u16string name = family ? ToUtf16(family) : u"";
        // The match may be a font that `Add` has left out, such as a variable one. Then the first
        // font of the table has to do, so that the name can be found whenever there are fonts at
        // all.
        if (!families.contains(GetKey(name)) && !fonts.empty()) name = fonts.front().name;
        if (best) FcPatternDestroy(best);
        FcPatternDestroy(wanted);
        return name;
    }
};

/// Never destroyed: texts may be drawn while the program ends.
const FontTable& GetFonts() {
    static const FontTable& fonts = *new FontTable;
    return fonts;
}

std::shared_ptr<FontFace> Open(const FontRecord& record, FontStyle style) {
    // What the style asks for and the file lacks. Weight 700 from a file of 400 sets `bold`; from
    // one of 600 it does not.
    const bool bold = style.weight >= 600 && record.style.weight < 600,
               italic = style.is_italic && !record.style.is_italic;
    // Weak, so that a face is shared while somebody uses it and its file is closed afterwards. The
    // key may be a view, since the paths last as long as the table.
    static auto& opened = *new std::map<std::tuple<std::string_view, int, bool, bool>, std::weak_ptr<FontFace>>;
    std::weak_ptr<FontFace>& place = opened[{record.path, record.index, bold, italic}];
    std::shared_ptr<FontFace> face = place.lock();
    FT_Face file;
    // FreeType returns zero for success, so this leaves with the shared face, or with null if the
    // file can't be opened.
    if (face || FT_New_Face(GetFreeType(), record.path, record.index, &file)) return face;
    if (FT_IS_SCALABLE(file) && file->units_per_EM > 0)
        return (place = face = std::make_shared<FontFace>(file, record.path, bold, italic)), face;
    // Only a refused file is closed here; otherwise the new `FontFace` has been given it.
    FT_Done_Face(file);
    return nullptr;
}

}  // namespace

std::vector<InstalledFont> ListInstalledFonts() {
    std::map<std::u16string_view, const FontRecord*> best;
    for (const FontRecord& font : GetFonts().fonts) {
        if (!IsTrueTypeFile(font.path)) continue;
        const FontRecord*& place = best[font.name];
        // One entry for each family, whichever of its styles is nearest to the default one.
        if (!place || font.GetDistance({}) < place->GetDistance({})) place = &font;
    }
    // Twins are listed under the missing name, but with the path and size of the file that stands
    // in. `Find` has an answer for each, because the constructor gave them members.
    for (const std::u16string_view name : GetFonts().missing) best.emplace(name, GetFonts().Find(name, {}));
    std::vector<InstalledFont> list;
    for (const auto& [name, font] : best) {
        struct stat info;
        // A file that has vanished since the fonts were read is left out.
        if (stat(font->path, &info) == 0)
            list.push_back({std::u16string(name), ToUtf16(font->path), static_cast<uint64_t>(info.st_size)});
    }
    return list;
}

std::shared_ptr<FontFace> FontFace::Find(std::u16string_view family, FontStyle style) {
    const FontTable& fonts = GetFonts();
    const FontRecord* record = fonts.Find(family, style);
    std::shared_ptr<FontFace> face = record ? Open(*record, style) : nullptr;
    if (face) return face;
    // Reached for an unknown family and also for a known one whose file would not open.
    record = fonts.Find(fonts.GetSansFamily(), style);
    return record ? Open(*record, style) : nullptr;
}

std::shared_ptr<FontFace> FontFace::FindWith(char32_t character, FontStyle style) {
    const FontRecord* const record = GetFonts().FindWith(character, style);
    std::shared_ptr<FontFace> face = record ? Open(*record, style) : nullptr;
    // The set of letters came from the cache, so the opened file has the last word. No second font
    // is tried.
    return face && face->GetGlyph(character) ? face : nullptr;
}
