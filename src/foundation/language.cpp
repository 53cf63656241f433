#include "foundation/language.h"

#include "foundation/lasting.h"
#include "platform/dialogs/dialog.h"

#include <algorithm>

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

CKwLangStr* KwLangFindToSet(KwLangTable& table, std::u16string_view key) {
    static constexpr std::u16string_view own[] = {u"DG_OPEN",     u"DG_FOLDER",   u"DG_FOLDER_UP",
                                                  u"DG_FILETYPE", u"DG_COL_OWN",  u"DG_COL_KEEP",
                                                  u"DG_PRN_PDF",  u"PRINT_ERROR", u"FACE_POINT_4"};
    CKwLangStr* const known = table.Find(key);
    return known || std::find(std::begin(own), std::end(own), key) == std::end(own) ? known : table.Add(key, {});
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
