/*
 * Shows the folders and files of one directory as rows with an icon, a name and a time, and lets
 * the user pick one by mouse, wheel, scroll bar or keyboard. Filling the list reads, filters and
 * sorts the entries and drops the former choice. Input messages arrive in one handler, which turns
 * them into a row to choose or a row to scroll to. Choosing goes on to scrolling, so the scroll
 * bar, the first visible row and the picture are brought up to date in one place. The owner hears
 * of a choice or a double click through notifications.
 */
#include "platform/file_list.h"

#include "platform/clock.h"
#include "platform/utf.h"

#include <cstdio>

namespace {

constexpr uint64_t TypingPause = 1000;
constexpr int IconRoom = 24, WheelRows = 3, WheelNotch = 120;

// Matches without regard to case; the star is the one special sign, so a question mark stands for
// itself. On a mismatch only the last star is retried with one more character. For "a.txt.bak" and
// "*.bak", the first dot fits, "t" does not fit "b", and the star grows until it covers "a.txt".
bool FitsOne(std::u16string_view name, std::u16string_view pattern) {
    // Where the last star stands, and how far it reaches so far.
    size_t star = pattern.npos, reach = 0, at = 0;
    for (size_t i = 0; i < name.size();) {
        if (at < pattern.size() && pattern[at] == u'*') {
            star = at++;
            reach = i;
        } else if (at < pattern.size() && ToLower(pattern[at]) == ToLower(name[i])) {
            ++at;
            ++i;
        } else if (star != pattern.npos) {
            at = star + 1;
            i = ++reach;
        } else {
            return false;
        }
    }
    // The name is used up here, so what is left of the pattern may consist of stars alone.
    return pattern.find_first_not_of(u'*', at) == pattern.npos;
}

/// In the order of letters, whatever their case.
bool ComesBefore(const FileInfo& a, const FileInfo& b) {
    return std::lexicographical_compare(a.name.begin(), a.name.end(), b.name.begin(), b.name.end(),
                                        [](char16_t x, char16_t y) { return ToLower(x) < ToLower(y); });
}

std::u16string FormatTime(int64_t seconds) {
    const LocalTime time = GetLocalTime(seconds);
    char text[40];
    std::snprintf(text, sizeof text, "%04d-%02d-%02d %02d:%02d", time.year, time.month, time.day, time.hour,
                  time.minute);
    return ToUtf16(text);
}

// Each icon is a shape in the line color with a smaller one laid over it, which leaves an outline.
// The order of the two calls matters.
void DrawIcon(HDC dc, POINT at, bool is_folder) {
    if (is_folder) {
        Look::DrawShape(dc, at, {{1, 3}, {6, 3}, {7.5, 5}, {15, 5}, {15, 13.5}, {1, 13.5}}, Look::Line);
        Look::DrawShape(dc, at, {{2, 6}, {14, 6}, {14, 12.5}, {2, 12.5}}, Look::Folder);
    } else {
        Look::DrawShape(dc, at, {{3, 1}, {10, 1}, {13, 4}, {13, 15}, {3, 15}}, Look::Line);
        Look::DrawShape(dc, at, {{4, 2}, {9, 2}, {9, 5}, {12, 5}, {12, 14}, {4, 14}}, Look::Field);
    }
}

// The constant exists for its initializer, which registers the control class while the program
// starts.
const bool Registered = RegisterControl<FileList>(FileList::ClassName);

}  // namespace

// Patterns are separated by semicolons and may have spaces before them, as in "*.txt; *.md". One
// that fits is enough, and an empty list fits nothing.
bool FitsPattern(std::u16string_view name, std::u16string_view patterns) {
    while (!patterns.empty()) {
        const size_t end = std::min(patterns.find(u';'), patterns.size());
        std::u16string_view pattern = patterns.substr(0, end);
        while (pattern.substr(0, 1) == u" ") pattern.remove_prefix(1);
        // Names without a dot count, too.
        if (pattern == u"*.*" || FitsOne(name, pattern)) return true;
        // The last pattern has no semicolon after it, so the step is held to what is left.
        patterns.remove_prefix(std::min(end + 1, patterns.size()));
    }
    return false;
}

// Without patterns only folders are listed. Patterns apply to files alone, and both groups are
// sorted apart so that the folders stay in front.
void FileList::Fill(std::u16string_view folder, std::u16string_view patterns) {
    entries = ListFolders(folder);
    std::vector<FileInfo> files;
    if (!patterns.empty()) files = ListFiles(folder);
    std::erase_if(entries, [](const FileInfo& entry) { return entry.is_hidden; });
    std::erase_if(files, [&](const FileInfo& file) { return file.is_hidden || !FitsPattern(file.name, patterns); });
    std::sort(entries.begin(), entries.end(), ComesBefore);
    std::sort(files.begin(), files.end(), ComesBefore);
    entries.insert(entries.end(), files.begin(), files.end());
    // The old index would point into the former entries. No notification is sent for this.
    chosen = -1;
    ScrollTo(0);
}

void FileList::ScrollTo(int row) {
    const int count = static_cast<int>(entries.size()), visible = GetVisibleRows();
    // With 50 entries and 10 visible rows the first row can be 0 to 40; a list that fits entirely
    // stays at 0.
    top = std::clamp(row, 0, std::max(count - visible, 0));
    // The range of a scroll bar includes its last position, hence one less than the count. The bar
    // stays visible but disabled when there is nothing to scroll.
    SCROLLINFO info{sizeof info,
                    SIF_RANGE | SIF_PAGE | SIF_POS | SIF_DISABLENOSCROLL,
                    0,
                    std::max(count - 1, 0),
                    static_cast<UINT>(visible),
                    top};
    SetScrollInfo(window, SB_VERT, &info, true);
    Repaint();
}

void FileList::Choose(int row) {
    if (entries.empty()) return;
    chosen = std::clamp(row, 0, static_cast<int>(entries.size()) - 1);
    // Scrolls no further than needed: with 10 visible rows from 0 on, choosing row 12 makes row 3
    // the first, while choosing row 5 moves nothing.
    ScrollTo(std::clamp(top, chosen - GetVisibleRows() + 1, chosen));
    Notify(FLN_CHOSEN);
}

// The name must match exactly, including case; if none does, the choice stays as it was.
void FileList::Choose(std::u16string_view name) {
    for (size_t i = 0; i < entries.size(); ++i)
        if (entries[i].name == name) return Choose(static_cast<int>(i));
}

/// To the next name that begins so.
void FileList::Type(char16_t letter) {
    const uint64_t now = GetTickCount();
    if (now - typed_at > TypingPause) typed.clear();
    typed_at = now;
    typed += letter;
    // A first letter starts the search after the chosen row, so that typing it again after a pause
    // moves on. Further letters start at the chosen row itself, which may still fit the longer
    // text.
    const int count = static_cast<int>(entries.size()), from = chosen + (typed.size() == 1);
    for (int i = 0; i < count; ++i) {
        // Wraps past the end, so the chosen row is tried last after a first letter.
        const int row = (std::max(from, 0) + i) % count;
        if (EqualNoCase(std::u16string_view(entries[static_cast<size_t>(row)].name).substr(0, typed.size()), typed))
            return Choose(row);
    }
}

void FileList::PaintRow(HDC dc, const RECT& place, const FileInfo& entry, bool is_chosen) const {
    if (is_chosen) Look::Fill(dc, place, HasFocus() ? Look::Accent : Look::Resting);
    const COLORREF color = is_chosen && HasFocus() ? Look::AccentText : Look::Text;
    DrawIcon(dc, {place.left + 4, (place.top + place.bottom - 16) / 2}, entry.is_folder);
    const std::u16string time = FormatTime(entry.change_time);
    const int time_width = Look::Measure(time).cx + 2 * Look::Gap;
    // The name matters more.
    const int name_end = GetWidth(place) > 3 * time_width ? place.right - time_width : place.right;
    Look::DrawLine(dc, {place.left + IconRoom, place.top, name_end, place.bottom}, entry.name, color);
    if (name_end != place.right)
        Look::DrawLine(dc, {name_end, place.top, place.right - Look::Gap, place.bottom}, time, color, DT_RIGHT);
}

void FileList::Paint(HDC dc, const RECT& client) {
    Look::Fill(dc, client, Look::Field);
    const int height = GetRowHeight();
    for (int row = top, y = 0; row < static_cast<int>(entries.size()) && y < client.bottom; ++row, y += height)
        PaintRow(dc, {client.left, y, client.right, y + height}, entries[static_cast<size_t>(row)], row == chosen);
}

LRESULT FileList::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS;
        case WM_SIZE:
            ScrollTo(top);
            return 0;
        case WM_SETFOCUS:
            if (chosen < 0) Choose(0);
            break;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: {
            SetFocus(window);
            // Read after the focus has changed, because gaining focus can choose the first row and
            // thereby scroll.
            const int row = top + GetY(lparam) / GetRowHeight();
            if (row >= static_cast<int>(entries.size())) return 0;
            Choose(row);
            if (message == WM_LBUTTONDBLCLK) Notify(FLN_OPENED);
            return 0;
        }
        case WM_MOUSEWHEEL:
            // Multiplying before dividing keeps parts of a notch: 120 gives three rows and 40
            // still gives one.
            ScrollTo(top - WheelRows * HighWord(wparam) / WheelNotch);
            return 0;
        case WM_VSCROLL: {
            const int code = LowWord(wparam), page = GetVisibleRows();
            if (code == SB_THUMBTRACK || code == SB_THUMBPOSITION) return ScrollTo(HighWord(wparam)), 0;
            // In the order of the scroll codes: line up, line down, page up, page down.
            const int steps[] = {-1, 1, -page, page};
            if (code <= SB_PAGEDOWN) ScrollTo(top + steps[code]);
            return 0;
        }
        case WM_KEYDOWN: {
            const int page = GetVisibleRows(), last = static_cast<int>(entries.size()) - 1;
            // From page up to down.
            const int rows[] = {chosen - page, chosen + page, last, 0, -1, chosen - 1, -1, chosen + 1};
            if (wparam >= VK_PRIOR && wparam <= VK_DOWN && wparam != VK_LEFT && wparam != VK_RIGHT)
                Choose(rows[wparam - VK_PRIOR]);
            return 0;
        }
        case WM_CHAR:
            // Control characters and the space do not take part in the search.
            if (wparam > u' ') Type(static_cast<char16_t>(wparam));
            return 0;
    }
    return Control::Handle(message, wparam, lparam);
}
