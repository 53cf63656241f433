// language_file.cpp: translations as files, and the built-in English texts.
#include "foundation/language.h"

#include <algorithm>
#include <charconv>

static constexpr std::string_view Signature = "QMLNG";
static constexpr size_t HeaderSize = 16;
static constexpr size_t MaxFileName = 511, MaxKey = 40, MaxText = 250;
static constexpr uint16_t EndMark = 31333;

namespace {

/// Takes one field after another from a file; past its end everything fails.
class Reader {
public:
    explicit Reader(std::string_view file) : rest(file) {}

    bool Take(uint16_t& value) {
        if (rest.size() < 2) return false;
        value = TakeUnit();
        return true;
    }

    /// A count and so many characters. A character 0 ends the text early.
    bool Take(std::u16string& text, size_t most) {
        uint16_t count;
        return Take(count) && Take(text, count, most);
    }

    bool Take(std::u16string& text, size_t count, size_t most) {
        if (count > most || rest.size() < 2 * count) return false;
        text.resize(count);
        for (char16_t& unit : text) unit = TakeUnit();
        text.resize(std::min(text.find(u'\0'), count));
        return true;
    }

private:
    std::string_view rest;

    uint16_t TakeUnit() {
        const auto low = static_cast<uint8_t>(rest[0]), high = static_cast<uint8_t>(rest[1]);
        rest.remove_prefix(2);
        return low | high << 8;
    }
};

}  // namespace

bool KwLangRead(KwLangTable& table, bool rebuild, std::string_view file) {
    if (file.size() < HeaderSize || !file.starts_with(Signature)) return false;
    int32_t id = 0;
    std::from_chars(file.data() + Signature.size(), file.data() + HeaderSize, id);
    table.id = id;

    Reader reader(file.substr(HeaderSize));
    std::u16string key, text;
    if (!reader.Take(text, MaxFileName)) return false;
    table.SetName(text);

    if (rebuild) table.Empty();
    for (uint16_t count; reader.Take(count);) {
        if (count == EndMark) return true;
        if (!reader.Take(key, count, MaxKey) || !reader.Take(text, MaxText)) return false;
        if (rebuild)
            table.Add(key, text);
        else if (CKwLangStr* known = table.Find(key))
            known->text = text;
    }
    return false;
}

static void Put(std::string& file, uint16_t value) {
    file += static_cast<char>(value);
    file += static_cast<char>(value >> 8);
}

static void Put(std::string& file, std::u16string_view text) {
    Put(file, static_cast<uint16_t>(text.size()));
    for (char16_t unit : text) Put(file, unit);
}

/// Both limits are those of the reader; a text is never cut inside a character.
static std::u16string_view Cut(std::u16string_view text) {
    if (text.size() <= MaxText) return text;
    const bool inside = (text[MaxText - 1] & 0xFC00) == 0xD800;
    return text.substr(0, inside ? MaxText - 1 : MaxText);
}

std::string KwLangWrite(const KwLangTable& table, bool keys_only) {
    std::string file(Signature);
    if (table.id >= 0 && table.id < 10) file += '0';
    file += std::to_string(table.id);
    file.resize(HeaderSize, '\0');
    Put(file, table.GetName());
    for (const CKwLangStr* entry = table.GetFirst(); entry; entry = entry->GetNext()) {
        if (entry->key.size() > MaxKey) continue;
        Put(file, entry->key);
        Put(file, keys_only ? u"" : Cut(entry->text));
    }
    Put(file, EndMark);
    return file;
}
