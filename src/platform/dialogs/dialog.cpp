#include "platform/dialogs/dialog.h"

const char16_t* GetOwnText(const char16_t* key, const char16_t* english) {
    const char16_t* const text = TranslateText(key);
    return std::u16string_view(text) == key ? english : text;
}

std::u16string InsertText(std::u16string_view text, std::u16string_view what) {
    std::u16string out(text);
    const size_t at = out.find(u"%s");
    return at == out.npos ? out : out.replace(at, 2, what);
}
