/*
 * Keeps the program's clipboard as one global block for each format, and passes it to and from
 * other programs through the presenter. Calls go in the order open, empty, set, close: changes are
 * marked while it is open, and closing then claims the clipboard from the other programs. Reading
 * takes a block already held, or else fetches the bytes from the owner outside and keeps them.
 * Text is UTF-16 with CR LF in here, and UTF-8 with LF outside.
 */
#include "platform/screen/clipboard.h"

#include "platform/screen/presenter.h"
#include "platform/system/utf.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <utility>

namespace {

struct Clipboard {
    std::map<UINT, HGLOBAL> data;  ///< our own, or what others gave since it was opened
    std::vector<std::string> formats;
    // `is_changed` is set while the clipboard is open and tells CloseClipboard to claim it.
    bool is_open = false, is_changed = false;
};

/// Never destroyed: a host may copy from its last exit handlers.
Clipboard& GetClipboard() {
    static Clipboard& clipboard = *new Clipboard;
    return clipboard;
}

constexpr UINT FirstPrivateFormat = 0xC000;
const std::string TextName = "UTF8_STRING";

std::string GetName(UINT format) {
    const auto& formats = GetClipboard().formats;
    if (format == CF_UNICODETEXT) return TextName;
    // An empty name means an unknown format. The subtraction is unsigned, so a number below 0xC000
    // wraps to a huge one and fails the comparison as well.
    return format - FirstPrivateFormat < formats.size() ? formats[format - FirstPrivateFormat] : std::string();
}

HGLOBAL MakeBlock(const void* bytes, size_t size) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, size);
    // A movable block is a handle, not an address, and has to be locked before its bytes can be
    // reached.
    if (void* const memory = GlobalLock(block)) {
        std::memcpy(memory, bytes, size);
        GlobalUnlock(block);
    }
    return block;
}

std::string GetBytes(HGLOBAL block) {
    const void* const memory = GlobalLock(block);
    if (!memory) return {};
    const std::string bytes(static_cast<const char*>(memory), GlobalSize(block));
    GlobalUnlock(block);
    return bytes;
}

std::u16string ToText(const std::string& bytes) {
    // An odd last byte is dropped: 5 bytes make 2 units.
    std::u16string text(bytes.size() / sizeof(char16_t), u'\0');
    std::memcpy(text.data(), bytes.data(), text.size() * sizeof(char16_t));
    // The text ends at the first zero, as a block may be longer than its text. Without a zero,
    // find gives npos and the whole size counts.
    text.resize(std::min(text.find(u'\0'), text.size()));
    return text;
}

HGLOBAL MakeTextBlock(const std::u16string& text) {
    // One unit more for the closing zero: two characters take 6 bytes.
    return MakeBlock(text.c_str(), (text.size() + 1) * sizeof(char16_t));
}

/// Other programs here end their lines with LF alone.
std::u16string WithLineEnds(std::u16string_view text) {
    std::u16string out;
    for (const char16_t unit : text)
        if (unit == u'\n')
            out += u"\r\n";
        else if (unit != u'\r')
            out += unit;
    return out;
}

void Drop() {
    // The map is emptied before the blocks are freed, so it holds no dead handles.
    for (const auto& [format, block] : std::exchange(GetClipboard().data, {})) GlobalFree(block);
}

}  // namespace

UINT RegisterClipboardFormatW(const char16_t* name) {
    auto& formats = GetClipboard().formats;
    auto found = std::find(formats.begin(), formats.end(), ToUtf8(name));
    // Names are added at the end and not removed, so a number stays good. The first name gets
    // 0xC000, the second 0xC001, and the first one asked for again 0xC000.
    if (found == formats.end()) found = formats.insert(found, ToUtf8(name));
    return FirstPrivateFormat + static_cast<UINT>(found - formats.begin());
}

BOOL OpenClipboard(HWND) {
    Clipboard& clipboard = GetClipboard();
    // A second call fails and leaves the clipboard open for the first.
    if (std::exchange(clipboard.is_open, true)) return false;
    // What others have may be something else by now.
    if (!GetPresenter().OwnsClipboard()) Drop();
    return true;
}

BOOL CloseClipboard() {
    Clipboard& clipboard = GetClipboard();
    if (std::exchange(clipboard.is_changed, false)) GetPresenter().OwnClipboard();
    return std::exchange(clipboard.is_open, false);
}

BOOL EmptyClipboard() {
    Clipboard& clipboard = GetClipboard();
    if (!clipboard.is_open) return false;
    Drop();
    // Marked as changed even if nothing follows, so that closing claims an empty clipboard.
    return clipboard.is_changed = true;
}

HGLOBAL SetClipboardData(UINT format, HGLOBAL data) {
    Clipboard& clipboard = GetClipboard();
    if (!clipboard.is_open || !data || GetName(format).empty()) return nullptr;
    HGLOBAL& kept = clipboard.data[format];
    // Setting the same block again must not free it.
    if (kept && kept != data) GlobalFree(kept);
    clipboard.is_changed = true;
    return kept = data;
}

HGLOBAL GetClipboardData(UINT format) {
    Clipboard& clipboard = GetClipboard();
    const std::string name = GetName(format);
    if (!clipboard.is_open || name.empty()) return nullptr;
    const auto found = clipboard.data.find(format);
    if (found != clipboard.data.end()) return found->second;
    // Once we own or have changed the clipboard, what is missing in `data` does not exist; what
    // others had no longer counts.
    if (clipboard.is_changed || GetPresenter().OwnsClipboard()) return nullptr;
    const std::optional<std::string> bytes = GetPresenter().ReadClipboard(name);
    if (!bytes) return nullptr;
    // Kept in `data`, since the caller does not own the block. Drop frees it at a later opening,
    // unless the clipboard has become ours.
    return clipboard.data[format] = format == CF_UNICODETEXT ? MakeTextBlock(WithLineEnds(ToUtf16(*bytes)))
                                                             : MakeBlock(bytes->data(), bytes->size());
}

std::vector<std::string> GetClipboardNames() {
    std::vector<std::string> names;
    for (const auto& [format, block] : GetClipboard().data) names.push_back(GetName(format));
    return names;
}

std::string GetClipboardBytes(const std::string& name) {
    for (const auto& [format, block] : GetClipboard().data) {
        if (GetName(format) != name) continue;
        if (format != CF_UNICODETEXT) return GetBytes(block);
        std::u16string text = ToText(GetBytes(block));
        // The way back from WithLineEnds: CR LF becomes LF.
        std::erase(text, u'\r');
        return ToUtf8(text);
    }
    return {};
}

void SetClipboardText(std::u16string_view text) {
    if (!OpenClipboard(nullptr)) return;
    // Takes away the other formats too, which would belong to an older copy.
    EmptyClipboard();
    SetClipboardData(CF_UNICODETEXT, MakeTextBlock(std::u16string(text)));
    CloseClipboard();
}

std::u16string GetClipboardText() {
    if (!OpenClipboard(nullptr)) return {};
    const std::u16string text = ToText(GetBytes(GetClipboardData(CF_UNICODETEXT)));
    CloseClipboard();
    return text;
}
