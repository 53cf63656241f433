#include "foundation/language.h"

#include "foundation/lasting.h"
#include "platform/dialog.h"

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

static constinit KwLasting<KwLangTable> built_in_strings, current_strings;

KwLangTable& KwBuiltInStrings() { return *built_in_strings; }
KwLangTable& KwCurrentStrings() { return *current_strings; }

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

const char16_t* TranslateText(const char16_t* key) { return KwTranslate(key); }

const char16_t* KwGetFormat(const char16_t* key) {
    const char16_t* text = KwTranslate(key);
    const CKwLangStr* english = key ? KwBuiltInStrings().Find(key) : nullptr;
    return !english || HaveSameConversions(text, english->text) ? text : english->text.c_str();
}
