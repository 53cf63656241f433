/*
 * Keeps a clipboard inside the process: a map from format numbers to memory blocks, and a list of
 * names for the private formats. Blocks are set and read between OpenClipboard and CloseClipboard,
 * and the shared flag `is_open` lets one holder in at a time. The text functions go through that
 * whole sequence themselves.
 */
#include "platform/clipboard.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <utility>
#include <vector>

namespace {

struct Clipboard {
    std::map<UINT, HGLOBAL> data;
    std::vector<std::u16string> formats;
    bool is_open = false;
};

/// Never destroyed: a host may copy from its last exit handlers.
Clipboard& GetClipboard() {
    static Clipboard& clipboard = *new Clipboard;
    return clipboard;
}

constexpr UINT FirstPrivateFormat = 0xC000;

}  // namespace

UINT RegisterClipboardFormatW(const char16_t* name) {
    auto& formats = GetClipboard().formats;
    auto found = std::find(formats.begin(), formats.end(), name);
    // The number follows from the place in the list, so names are added at the end and stay there:
    // the third one gets 0xC002.
    if (found == formats.end()) found = formats.insert(found, name);
    return FirstPrivateFormat + static_cast<UINT>(found - formats.begin());
}

BOOL OpenClipboard(HWND) { return !std::exchange(GetClipboard().is_open, true); }

BOOL CloseClipboard() { return std::exchange(GetClipboard().is_open, false); }

BOOL EmptyClipboard() {
    Clipboard& clipboard = GetClipboard();
    if (!clipboard.is_open) return false;
    for (const auto& [format, block] : std::exchange(clipboard.data, {})) GlobalFree(block);
    return true;
}

HGLOBAL SetClipboardData(UINT format, HGLOBAL data) {
    Clipboard& clipboard = GetClipboard();
    if (!clipboard.is_open || !data) return nullptr;
    HGLOBAL& kept = clipboard.data[format];
    // Setting the block that is already there must not free it.
    if (kept && kept != data) GlobalFree(kept);
    return kept = data;
}

HGLOBAL GetClipboardData(UINT format) {
    const Clipboard& clipboard = GetClipboard();
    const auto found = clipboard.data.find(format);
    return clipboard.is_open && found != clipboard.data.end() ? found->second : nullptr;
}

void SetClipboardText(std::u16string_view text) {
    if (!OpenClipboard(nullptr)) return;
    EmptyClipboard();
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, (text.size() + 1) * sizeof(char16_t));
    if (void* const memory = GlobalLock(block)) {
        std::memcpy(memory, text.data(), text.size() * sizeof(char16_t));
        GlobalUnlock(block);
        SetClipboardData(CF_UNICODETEXT, block);
    }
    CloseClipboard();
}

std::u16string GetClipboardText() {
    std::u16string text;
    if (!OpenClipboard(nullptr)) return text;
    const HGLOBAL block = GetClipboardData(CF_UNICODETEXT);
    if (const void* const memory = GlobalLock(block)) {
        text.resize(GlobalSize(block) / sizeof(char16_t));
        std::memcpy(text.data(), memory, text.size() * sizeof(char16_t));
        // The block can be larger than its text, which ends at the first zero. Without a zero,
        // `find` gives npos and the whole length stays.
        text.resize(std::min(text.find(u'\0'), text.size()));
        GlobalUnlock(block);
    }
    CloseClipboard();
    return text;
}
