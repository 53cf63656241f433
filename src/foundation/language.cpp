#include "foundation/language.h"

#include "foundation/lasting.h"
#include "platform/dialogs/dialog.h"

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

/// Read when it is first needed: messages can come before anybody has started the engine.
static KwLangTable& GetOwnTexts() {
    static constinit KwLasting<KwLangTable> own;
    // When memory runs out in the midst of them, the next one who asks reads them again.
    static bool is_whole = false;
    if (!is_whole) KwReadTexts(2, [](auto key, auto text) { own->Add(key, text); });
    is_whole = true;
    return *own;
}

CKwLangStr* KwLangFindToSet(KwLangTable& table, std::u16string_view key) {
    CKwLangStr* const known = table.Find(key);
    const bool is_own = !known && GetOwnTexts().Find(key) && !KwBuiltInStrings().Find(key);
    return is_own ? table.Add(key, {}) : known;
}

const char16_t* KwTranslate(const char16_t* key) {
    if (!key) return u"";
    const CKwLangStr* const translated = KwCurrentStrings().Find(key);
    if (translated && !translated->text.empty()) return translated->text.c_str();
    const CKwLangStr* english = KwBuiltInStrings().Find(key);
    // Hosts see a key that their language file lacks. They know nothing of our own.
    if (english && !translated) return key;
    if (!english) english = GetOwnTexts().Find(key);
    return english ? english->text.c_str() : key;
}

const char16_t* GetOwnText(const char16_t* key) {
    const char16_t* const text = KwTranslate(key);
    const CKwLangStr* const own = text == key ? GetOwnTexts().Find(key) : nullptr;
    return own ? own->text.c_str() : text;
}

const char16_t* KwGetFormat(const char16_t* key) {
    const char16_t* text = KwTranslate(key);
    const CKwLangStr* english = key ? KwBuiltInStrings().Find(key) : nullptr;
    return !english || HaveSameConversions(text, english->text) ? text : english->text.c_str();
}
