/*
 * Shows a folder's contents as rows, folders before files, and reports what the user picks. Fill
 * reads the folder, drops what is hidden or fits no pattern, and sorts the rest into `entries`,
 * whose indices are the row numbers everywhere else. A click, the first focus and Choose all lead
 * to GoTo, which sets `chosen` before it notifies, so the receiver can already ask for the new
 * choice.
 */
#include "platform/dialogs/file_list.h"

#include "platform/system/clock.h"
#include "platform/system/utf.h"

#include <cstdio>

namespace {

constexpr int IconRoom = 24;

bool FitsOne(std::u16string_view name, std::u16string_view pattern) {
    // Where the last star stands, and how far it reaches so far.
    size_t star = pattern.npos, reach = 0, at = 0;
    // Only the last star is ever tried again. With "*.qmd" and "a.b.qmd", the first dot fits but
    // "b" does not fit "q"; the star then takes in that dot as well, and the comparison goes on
    // from "b" until the second dot fits.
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
    // The name is used up, so only stars may be left: "abc*" fits "abc", while "abc?" does not.
    return pattern.find_first_not_of(u'*', at) == pattern.npos;
}

/// In the order of letters, whatever their case.
bool ComesBefore(const FileInfo& a, const FileInfo& b) {
    // A name that begins another comes first. Digits count as letters, so "map10" stands before
    // "map2". Names that differ only in case are equal here and may come in either order.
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

void DrawIcon(HDC dc, POINT at, bool is_folder) {
    // Each icon is an outline with a smaller shape laid over it, so the outline has to be drawn
    // first.
    if (is_folder) {
        Look::DrawShape(dc, at, {{1, 3}, {6, 3}, {7.5, 5}, {15, 5}, {15, 13.5}, {1, 13.5}}, Look::Line);
        Look::DrawShape(dc, at, {{2, 6}, {14, 6}, {14, 12.5}, {2, 12.5}}, Look::Folder);
    } else {
        Look::DrawShape(dc, at, {{3, 1}, {10, 1}, {13, 4}, {13, 15}, {3, 15}}, Look::Line);
        Look::DrawShape(dc, at, {{4, 2}, {9, 2}, {9, 5}, {12, 5}, {12, 14}, {4, 14}}, Look::Field);
    }
}

const bool HasFileList = RegisterControl<FileList>(FileList::ClassName);

}  // namespace

bool FitsPattern(std::u16string_view name, std::u16string_view patterns) {
    while (!patterns.empty()) {
        // The last pattern has no semicolon behind it, so its end is held to the length. For
        // "*.qmd; *.qmt" the end is 5, six letters go, and the space before the second is skipped.
        const size_t end = std::min(patterns.find(u';'), patterns.size());
        std::u16string_view pattern = patterns.substr(0, end);
        while (pattern.substr(0, 1) == u" ") pattern.remove_prefix(1);
        // Names without a dot count, too.
        if (pattern == u"*.*" || FitsOne(name, pattern)) return true;
        patterns.remove_prefix(std::min(end + 1, patterns.size()));
    }
    return false;
}

void FileList::Fill(std::u16string_view folder, std::u16string_view patterns) {
    entries = ListFolders(folder);
    std::vector<FileInfo> files;
    if (!patterns.empty()) files = ListFiles(folder);
    std::erase_if(entries, [](const FileInfo& entry) { return entry.is_hidden; });
    std::erase_if(files, [&](const FileInfo& file) { return file.is_hidden || !FitsPattern(file.name, patterns); });
    // Sorted apart and joined afterwards; one sort over both would mix folders with files.
    std::sort(entries.begin(), entries.end(), ComesBefore);
    std::sort(files.begin(), files.end(), ComesBefore);
    entries.insert(entries.end(), files.begin(), files.end());
    // The old index would point into other entries. Nothing is notified here.
    chosen = -1;
    ScrollTo(0);
}

void FileList::GoTo(int row) {
    chosen = row;
    Show(row);
    Notify(FLN_CHOSEN);
}

// Compares with case, unlike the patterns. If no entry has the name, the choice stays as it was.
void FileList::Choose(std::u16string_view name) {
    for (size_t i = 0; i < entries.size(); ++i)
        if (entries[i].name == name) return GoTo(static_cast<int>(i));
}

void FileList::PaintRow(HDC dc, const RECT& place, int row) {
    const FileInfo& entry = entries[static_cast<size_t>(row)];
    const COLORREF color = PaintBack(dc, place, row == chosen);
    DrawIcon(dc, {place.left + 4, (place.top + place.bottom - 16) / 2}, entry.is_folder);
    const std::u16string time = FormatTime(entry.change_time);
    const int time_width = Look::Measure(time).cx + 2 * Look::Gap;
    // The name matters more.
    const int name_end = GetWidth(place) > 3 * time_width ? place.right - time_width : place.right;
    Look::DrawLine(dc, {place.left + IconRoom, place.top, name_end, place.bottom}, entry.name, color);
    if (name_end != place.right)
        Look::DrawLine(dc, {name_end, place.top, place.right - Look::Gap, place.bottom}, time, color, DT_RIGHT);
}

LRESULT FileList::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    // Chooses the first row, then still goes on to RowList, since this is no mouse message.
    if (message == WM_SETFOCUS && chosen < 0 && !entries.empty()) GoTo(0);
    if (message != WM_LBUTTONDOWN && message != WM_LBUTTONDBLCLK) return RowList::Handle(message, wparam, lparam);
    SetFocus(window);
    const int row = FindRow(GetY(lparam));
    if (row < 0) return 0;
    GoTo(row);
    // Comes after GoTo, so GetChosen already gives the entry to be opened.
    if (message == WM_LBUTTONDBLCLK) Notify(FLN_OPENED);
    return 0;
}
