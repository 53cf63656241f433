// language_file.cpp: translations as files, and the built-in English texts.
#include "foundation/language.h"

#include "foundation/events.h"
#include "platform/system/files.h"
#include "platform/system/resources.h"

#include <algorithm>
#include <charconv>

static constexpr std::string_view Signature = "QMLNG";
static constexpr size_t HeaderSize = 16;
static constexpr size_t MaxFileName = 511, MaxKey = 40, MaxText = 250;
static constexpr uint16_t EndMark = 31333;

static bool Take(File& file, uint16_t& value) {
    uint8_t bytes[2];
    if (!file.Get(bytes, sizeof bytes)) return false;
    value = bytes[0] | bytes[1] << 8;
    return true;
}

/// Takes a text of so many characters. A character 0 ends it early.
static bool Take(File& file, std::u16string& text, size_t count, size_t most) {
    if (count > most) return false;
    text.resize(count);
    uint16_t unit;
    for (char16_t& to : text) {
        if (!Take(file, unit)) return false;
        to = unit;
    }
    text.resize(std::min(text.find(u'\0'), count));
    return true;
}

static bool Take(File& file, std::u16string& text, size_t most) {
    uint16_t count;
    return Take(file, count) && Take(file, text, count, most);
}

bool KwLangRead(KwLangTable& table, bool rebuild, File& file) {
    char header[HeaderSize];
    if (!file.Get(header, HeaderSize) || !std::string_view(header, HeaderSize).starts_with(Signature)) return false;
    int32_t id = 0;
    std::from_chars(header + Signature.size(), header + HeaderSize, id);
    table.id = id;

    std::u16string key, text;
    if (!Take(file, text, MaxFileName)) return false;
    table.SetName(text);

    if (rebuild) table.Empty();
    for (uint16_t count; Take(file, count);) {
        if (count == EndMark) return true;
        if (!Take(file, key, count, MaxKey) || !Take(file, text, MaxText)) return false;
        if (rebuild)
            table.Add(key, text);
        else if (CKwLangStr* known = KwLangFindToSet(table, key))
            known->text = text;
    }
    return false;
}

static void Put(File& file, uint16_t value) {
    const char bytes[] = {static_cast<char>(value), static_cast<char>(value >> 8)};
    file.Put(bytes, sizeof bytes);
}

static void Put(File& file, std::u16string_view text) {
    Put(file, static_cast<uint16_t>(text.size()));
    for (char16_t unit : text) Put(file, unit);
}

bool KwLangWrite(const KwLangTable& table, bool keys_only, File& file) {
    std::string header(Signature);
    if (table.id >= 0 && table.id < 10) header += '0';
    header += std::to_string(table.id);
    header.resize(HeaderSize, '\0');
    file.Put(header);
    Put(file, table.GetName());
    for (const CKwLangStr* entry = table.GetFirst(); entry; entry = entry->GetNext()) {
        // What the reader would refuse is left out or cut.
        if (entry->key.size() > MaxKey) continue;
        Put(file, entry->key);
        Put(file, keys_only ? u"" : CutText(entry->text, MaxText));
    }
    Put(file, EndMark);
    return file.Close();
}

/// Resolves "\n", "\t" and "\\".
static std::u16string ReadEscapes(std::u16string text) {
    size_t size = 0;
    for (size_t at = 0; at < text.size(); ++at) {
        char16_t unit = text[at];
        if (unit == u'\\' && at + 1 < text.size()) {
            unit = text[++at];
            if (unit == u'n') unit = u'\n';
            if (unit == u't') unit = u'\t';
        }
        text[size++] = unit;
    }
    text.resize(size);
    return text;
}

void KwReadTexts(int resource, void (*add)(std::u16string_view key, std::u16string_view text)) {
    std::string_view rest = FindResource("TEXT", resource);
    while (!rest.empty()) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        const size_t tab = line.find('\t');
        if (line.starts_with('#') || tab == line.npos) continue;
        add(ToUtf16(line.substr(0, tab)), ReadEscapes(ToUtf16(line.substr(tab + 1))));
    }
}

void KwLoadDefaultStrings() {
    KwLangReset();
    KwReadTexts(1, KwLangAdd);
    HostEvents.AddStr.Fire();
}
