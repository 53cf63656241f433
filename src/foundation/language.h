// language.h: the texts that the engine shows: its own English ones and their translation.
#pragma once

#include "foundation/list.h"
#include "foundation/text.h"

#include <string>
#include <string_view>
#include <unordered_map>

class File;

class CKwLangStr : public CKwObject {
public:
    const std::u16string key;
    std::u16string text;

    CKwLangStr(std::u16string_view key, std::u16string_view text) : key(key), text(text) {}
    CKwLangStr* GetNext() const { return static_cast<CKwLangStr*>(next); }
};

/// Keys and their texts, in order. A key may stand there twice; then the first one counts.
class KwLangTable {
public:
    static constexpr size_t MaxName = 31;

    int32_t id = 1;

    const std::u16string& GetName() const { return name; }
    /// Keeps the first 31 characters.
    void SetName(std::u16string_view value) { name = CutText(value, MaxName); }

    CKwLangStr* Add(std::u16string_view key, std::u16string_view text);
    CKwLangStr* Find(std::u16string_view key) const;
    CKwLangStr* GetFirst() const { return static_cast<CKwLangStr*>(strings.head); }
    uint32_t GetCount() const { return strings.GetCount(); }

    /// Also takes the host's enumeration off the entries that go.
    void Empty();

private:
    std::u16string name;
    CKwList strings;
    std::unordered_map<std::u16string_view, CKwLangStr*> index;
};

/// The two tables: English as built in, and the translation. An empty translation stands for the English text.
KwLangTable& KwBuiltInStrings();
KwLangTable& KwCurrentStrings();

/// Where the host's enumeration of keys stands in both tables; null at the end.
struct KwLangPositions {
    CKwLangStr *built_in, *current;
};
extern KwLangPositions LangPositions;

/// Empties both tables.
void KwLangReset();
/// Adds a key to both tables, without looking for it.
void KwLangAdd(std::u16string_view key, std::u16string_view text);
/// The entry to translate. Texts of our own (`GetOwnText`) get one with their first translation: the tables begin with the
/// keys that hosts know.
CKwLangStr* KwLangFindToSet(KwLangTable& table, std::u16string_view key);
inline CKwLangStr* KwLangFind(const KwLangTable& table, std::u16string_view key) { return table.Find(key); }

/// The text to show for a key; the key itself when it is not known. Never null. The text lives until it is changed.
const char16_t* KwTranslate(const char16_t* key);

/// The text of a key that is a format. A translation has to take the same values as the English text to be used.
const char16_t* KwGetFormat(const char16_t* key);

/// The translated text with these values filled in.
template <class... Values>
std::u16string KwTranslateFormat(const char16_t* key, const Values&... values) {
    return FormatText(KwGetFormat(key), values...);
}

/// Calls `add(key, text)` for each text of a file that is built in.
void KwReadTexts(int resource, void (*add)(std::u16string_view key, std::u16string_view text));
/// Fills both tables with the built-in English texts, and lets the host add its own.
void KwLoadDefaultStrings();

/// Reads a language file. With `rebuild` the table holds nothing but the file's entries afterwards, else only the texts
/// of known keys change. A damaged file answers false and leaves what came before the damage.
bool KwLangRead(KwLangTable& table, bool rebuild, File& file);
/// Writes a language file and closes it; with `keys_only` every text is empty.
bool KwLangWrite(const KwLangTable& table, bool keys_only, File& file);
