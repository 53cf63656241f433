// input_cursor.cpp: the shapes of the pointer.
#include "platform/graphics/gdi.h"
#include "platform/system/resources.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "platform/windows/window_tree.h"

#include <charconv>
#include <map>
#include <vector>

namespace {

// Keeps the shapes in one table for the whole program, keyed by handle, and tells the presenter
// which one to show. LoadCursorW fills the table, either with the number of a system shape or with
// a picture read from a resource; SetCursor takes only null or handles found there.
// SetDefaultCursor chooses between them for a window, after the windows around it have been asked.
struct Cursor {
    PointerShape shape;
    std::vector<uint32_t> pixels;
};

/// Each shape is made once and stays, for hosts keep cursors as they like.
struct Cursors {
    // The picture of an entry points into its own pixels, so entries must stay where they are; a
    // map never moves them.
    std::map<HCURSOR, Cursor> made;
    HCURSOR current = nullptr;
};

Cursors& GetCursors() {
    static Cursors& cursors = *new Cursors;
    return cursors;
}

bool IsSystemCursor(int id) {
    for (int known : {IDC_ARROW, IDC_IBEAM, IDC_WAIT, IDC_CROSS, IDC_SIZEALL, IDC_NO, IDC_HAND, IDC_HELP})
        if (id == known) return true;
    return false;
}

/// The resource begins with the hot spot; then comes a line for each row: # is black, o white, . nothing.
bool ReadPicture(std::string_view text, Cursor& cursor) {
    const char* at = text.data();
    const char* const end = at + text.size();
    at = std::from_chars(at, end, cursor.shape.hot.x).ptr;
    if (at == end) return false;
    at = std::from_chars(at + 1, end, cursor.shape.hot.y).ptr;
    WindowPicture& picture = cursor.shape.picture;
    // The line break after the second number counts the first row, and one at the very end counts
    // none. So "1 0" followed by the rows "#o" and ".#" gives height 2, four pixels and width 2.
    for (; at != end; ++at) {
        if (*at == '\n')
            picture.height += at + 1 != end;
        else
            cursor.pixels.push_back(*at == '#' ? 0xFF000000 : *at == 'o' ? 0xFFFFFFFF : 0);
    }
    if (!picture.height || cursor.pixels.empty()) return false;
    picture.width = picture.stride = static_cast<int>(cursor.pixels.size()) / picture.height;
    // Taken only after the last push_back, for growing would move the pixels elsewhere.
    picture.pixels = cursor.pixels.data();
    return true;
}

}  // namespace

HCURSOR LoadCursorW(HMODULE module, const WCHAR* name) {
    const uintptr_t id = reinterpret_cast<uintptr_t>(name);
    // Larger values are pointers to names, which are not looked up.
    if (id > 0xFFFF || (!module && !IsSystemCursor(static_cast<int>(id)))) return nullptr;
    // Small values have a meaning of their own where hosts choose a cursor.
    const HCURSOR handle = reinterpret_cast<HCURSOR>((module ? 0x20000 : 0x10000) + id);
    auto& made = GetCursors().made;
    if (made.contains(handle)) return handle;
    Cursor& cursor = made[handle];
    if (!module) {
        cursor.shape.system = static_cast<int>(id);
    } else if (!ReadPicture(FindResource("CURSOR", id), cursor)) {
        // Otherwise the next call would find the entry and return a handle without a picture.
        made.erase(handle);
        return nullptr;
    }
    return handle;
}

void* LoadImageW(HMODULE module, const char16_t* name, UINT type, int, int, UINT) {
    if (type == IMAGE_BITMAP) return LoadBitmapW(module, name);
    if (type == IMAGE_ICON) return LoadIconW(module, name);
    return type == IMAGE_CURSOR ? LoadCursorW(module, name) : nullptr;
}

HCURSOR SetCursor(HCURSOR cursor) {
    Cursors& cursors = GetCursors();
    const HCURSOR old = cursors.current;
    const auto found = cursors.made.find(cursor);
    // An unknown handle changes nothing; null goes on and shows a default PointerShape.
    if (cursor == old || (cursor && found == cursors.made.end())) return old;
    cursors.current = cursor;
    GetPresenter().SetPointer(cursor ? found->second.shape : PointerShape{});
    return old;
}

HCURSOR GetCursor() { return GetCursors().current; }

bool SetDefaultCursor(const WindowRecord& window, HWND under_pointer, int area) {
    // Each window around may have its own idea first.
    const HWND handle = window.handle;
    if (window.parent &&
        SendMessageW(window.parent->handle, WM_SETCURSOR, reinterpret_cast<WPARAM>(under_pointer), area))
        return true;
    // Looked up anew, for the procedure of the parent may have destroyed the window.
    const WindowRecord* const record = FindWindowRecord(handle);
    if (!record || under_pointer != handle) return false;
    if (area != HTCLIENT)
        SetCursor(LoadCursorW(nullptr, MAKEINTRESOURCEW(IDC_ARROW)));
    else if (const HCURSOR cursor = record->window_class->info.hCursor)
        SetCursor(cursor);
    return false;
}
