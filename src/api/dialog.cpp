// dialog.cpp: dialogs that hosts open themselves.
#include "api/arguments.h"
#include "commands/dialogs.h"
#include "foundation/lasting.h"
#include "foundation/text.h"

#include "morvelant.h"

#include <algorithm>

// Opens dialogs for the host and brings back a file name or a typed value. Two calls return a
// pointer to text kept here between calls, which holds until the next call of the same function
// replaces it; qmDgGetValue2 writes into the host's own buffer instead.
static constinit KwLasting<std::u16string> Answer;

static void AskFileName(HWND owner, int32_t type, std::u16string& file) {
    if (type == 2) return void(DgTemplate(owner, file));
    const QmRecentAnswer answer = type == 1 ? DgRecent(owner, file) : RecentBrowse;
    // Type 0 comes straight here, and type 1 when the user chose to browse.
    if (answer == RecentBrowse) DgOpenFile(owner, file);
    if (answer == RecentNew) file = u"<New>";
}

const char16_t* qmDgGetFileName(void* parent, int32_t type) {
    static constinit KwLasting<std::u16string> name;
    const HWND owner = AsWindowOrActive(parent);
    std::u16string file;
    if (0 <= type && type <= 2) {
        AskFileName(owner, type, file);
        InvalidateRect(owner, nullptr, true);
        SetFocus(owner);
    }
    *name = std::move(file);
    // A type outside 0 to 2 opens nothing and gives an empty text.
    return name->c_str();
}

const char16_t* qmDgGetValue(void* parent, int32_t x, int32_t y, const char16_t* title, const char16_t* prompt,
                             const char16_t* text) {
    constexpr size_t shown = 254, most = 255;
    // Only the start text is cut to 254 characters; the user may type up to 255.
    std::u16string value(CutText(AsText(text), shown));
    if (!DgInputValue(AsWindow(parent), {x, y}, AsText(title), AsText(prompt), value, most)) value.clear();
    *Answer = std::move(value);
    return Answer->c_str();
}

int32_t qmDgGetValue2(void* parent, int32_t x, int32_t y, const char16_t* title, const char16_t* prompt, char16_t* text,
                      int32_t size) {
    if (!text || size <= 0) return 0;
    const auto capacity = static_cast<size_t>(size);
    // The search stops at the capacity, so a buffer without a null character is not read past its
    // end.
    std::u16string value(text, std::find(text, text + capacity, u'\0'));
    // One place is kept for the closing null, so a size of 10 allows 9 characters. On cancel the
    // buffer stays as it was.
    if (!DgInputValue(AsWindow(parent), {x, y}, AsText(title), AsText(prompt), value, capacity - 1)) return 0;
    CopyText(text, capacity, value);
    return 1;
}
