/*
 * Searches once and replaces in a copy, so a text without "%s" comes back unchanged and a "%s"
 * inside of `what` stays.
 */
#include "platform/dialogs/dialog.h"

std::u16string InsertText(std::u16string_view text, std::u16string_view what) {
    std::u16string out(text);
    const size_t at = out.find(u"%s");
    return at == out.npos ? out : out.replace(at, 2, what);
}
