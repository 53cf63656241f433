#include "foundation/language.h"

KwLangPositions LangPositions;

CKwLangStr* KwLangTable::Add(std::u16string_view key, std::u16string_view text) {
    auto* entry = new CKwLangStr(key, text);
    strings.Append(entry);
    index.try_emplace(entry->key, entry);
    return entry;
}

CKwLangStr* KwLangTable::Find(std::u16string_view key) const {
    const auto found = index.find(key);
    return found == index.end() ? nullptr : found->second;
}

void KwLangTable::Empty() {
    LangPositions = {};
    index.clear();
    strings.DeleteAll();
}

// Never destroyed: a host may ask for texts until its very end.
KwLangTable& KwBuiltInStrings() {
    static auto& table = *new KwLangTable;
    return table;
}

KwLangTable& KwCurrentStrings() {
    static auto& table = *new KwLangTable;
    return table;
}

void KwLangReset() {
    KwBuiltInStrings().Empty();
    KwBuiltInStrings().SetName(u"English");
    KwCurrentStrings().Empty();
    KwCurrentStrings().SetName(u"unknown");
}

void KwLangAdd(std::u16string_view key, std::u16string_view text) {
    KwBuiltInStrings().Add(key, text);
    KwCurrentStrings().Add(key, {});
}

const char16_t* KwTranslate(const char16_t* key) {
    if (!key) return u"";
    const CKwLangStr* entry = KwCurrentStrings().Find(key);
    if (entry && entry->text.empty()) entry = KwBuiltInStrings().Find(key);
    return entry ? entry->text.c_str() : key;
}

/// The placeholders of a format, one after another: "%s of %.2f %%" gives "%s%.2f".
static std::u16string GetPlaceholders(std::u16string_view format) {
    std::u16string found;
    for (size_t at = 0; (at = format.find(u'%', at)) != format.npos;) {
        if (format.substr(at, 2) == u"%%") {
            at += 2;
            continue;
        }
        const size_t last = format.find_first_not_of(u"0123456789.*+-# lh", at + 1);
        const size_t end = last == format.npos ? last : last + 1;
        found += format.substr(at, end - at);
        if (end == format.npos) break;
        at = end;
    }
    return found;
}

const char16_t* KwTranslateFormat(const char16_t* key) {
    const char16_t* text = KwTranslate(key);
    const CKwLangStr* own = KwBuiltInStrings().Find(key ? key : u"");
    if (!own || own->text == text) return text;
    return GetPlaceholders(text) == GetPlaceholders(own->text) ? text : own->text.c_str();
}
