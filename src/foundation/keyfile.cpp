#include "foundation/keyfile.h"

#include "platform/system/files.h"

#include <algorithm>

bool CKwKeyFile::Load(std::u16string_view path, std::string_view signature) {
    Clear();
    File file(path, File::ReadText);
    if (!file.IsOpen()) return false;
    std::string line;
    bool more = file.GetLine(line);
    if (!line.starts_with(signature)) return false;
    for (size_t pairs = 0; more && pairs < MaxPairs; more = file.GetLine(line)) {
        const size_t equals = line.find('=');
        if (!line.ends_with('\n') || equals == line.npos) continue;
        line.pop_back();
        values.try_emplace(ToUtf16(std::string_view(line).substr(0, equals)),
                           ToUtf16(std::string_view(line).substr(equals + 1)));
        ++pairs;
    }
    return true;
}

const std::u16string* CKwKeyFile::Find(std::u16string_view key) const {
    const auto found = values.find(key);
    return found == values.end() ? nullptr : &found->second;
}

void CKwKeyFile::Get(std::u16string_view key, bool& value) const {
    if (const std::u16string* text = Find(key)) value = ParseInt(*text) != 0;
}

void CKwKeyFile::Get(std::u16string_view key, int32_t& value) const {
    if (const std::u16string* text = Find(key)) value = ParseInt(*text);
}

void CKwKeyFile::Get(std::u16string_view key, std::u16string& value, size_t most) const {
    if (const std::u16string* text = Find(key)) value = CutText(*text, most);
}

void CKwKeyFile::GetString(std::u16string_view key, std::u16string& value, size_t most) const {
    if (!IsEmpty()) value.clear();
    Get(key, value, most);
}

double CKwKeyFile::GetReal(std::u16string_view key, double otherwise, double least, double most) const {
    const std::u16string* text = Find(key);
    const double value = text ? ParseFloat(*text) : otherwise;
    return least >= most || (value >= least && value <= most) ? value : otherwise;
}

void PutPair(File& file, std::u16string_view key, std::u16string_view value) {
    // A value that went on in the next line would be a key there.
    value = value.substr(0, value.find_first_of(u"\r\n"));
    file.Put(ToUtf8(key) + '=' + ToUtf8(value) + '\n');
}
