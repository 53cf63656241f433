// text_layout.cpp: text in a rectangle, on one line or several.
#include "platform/graphics/text_font.h"

#include <string>

namespace {

/// Without the "&" that marks the next letter; "&&" stands for one. The last letter marked is underlined.
struct MarkedText {
    std::u16string text;
    size_t marked = std::u16string::npos;

    // "Save &As && go" becomes "Save As & go" with `marked` at 5, a place in the new text. A "&"
    // at the very end marks nothing and stays.
    MarkedText(std::u16string_view given, bool has_marks) {
        for (size_t i = 0; i < given.size(); ++i) {
            if (has_marks && given[i] == u'&' && i + 1 < given.size() && given[++i] != u'&') marked = text.size();
            text += given[i];
        }
    }
};

struct Line {
    size_t begin, length;
};

// 0 when the text can't be measured.
int GetTextWidth(HDC dc, std::u16string_view text) {
    SIZE size{};
    GetTextExtentPoint32W(dc, text.data(), static_cast<int>(text.size()), &size);
    return size.cx;
}

/// Cuts at line ends, and between words where `width` is not enough; a negative one always is.
std::vector<Line> Split(HDC dc, std::u16string_view text, int width) {
    std::vector<Line> lines;
    size_t begin = 0;
    while (true) {
        const size_t end = std::min(text.find_first_of(u"\r\n", begin), text.size());
        size_t from = begin;
        // If five letters fit, "aa bb cc" gives "aa bb" and "cc". The space at the cut belongs to
        // neither line.
        for (size_t next = begin; width >= 0 && next < end;) {
            const size_t word_end = std::min(text.find(u' ', next), end);
            // All at once, as it will be drawn: its words alone would come out wider.
            if (next > from && GetTextWidth(dc, text.substr(from, word_end - from)) > width) {
                lines.push_back({from, next - from - 1});
                from = next;
            }
            next = std::min(word_end + 1, end);
            if (word_end == end) break;
        }
        lines.push_back({from, end - from});
        if (end == text.size()) return lines;
        // "\r\n" is one line end. A text that ends with one gets an empty last line.
        begin = end + (text.substr(end, 2) == u"\r\n" ? 2 : 1);
    }
}

}  // namespace

int DrawTextW(HDC handle, const WCHAR* given, int length, RECT* rect, UINT format) {
    DeviceContext* const dc = FindContext(handle);
    const SizedFont* const font = dc ? GetSelectedFont(*dc) : nullptr;
    if (!font || !given || !rect || length < -1) return 0;
    const size_t count = length < 0 ? std::char_traits<char16_t>::length(given) : static_cast<size_t>(length);
    const MarkedText text({given, count}, !(format & DT_NOPREFIX));
    const std::u16string_view all = text.text;
    // On a single line, line ends are not looked for, and a negative width of the rectangle is
    // taken as 0, since Split would read it as no limit.
    const std::vector<Line> lines = format & DT_SINGLELINE
                                        ? std::vector<Line>{{0, all.size()}}
                                        : Split(handle, all, format & DT_WORDBREAK ? std::max(GetWidth(*rect), 0) : -1);
    const int height = font->height, total = height * static_cast<int>(lines.size());
    // Only measures: left and top stay, right and bottom are moved to fit.
    if (format & DT_CALCRECT) {
        int widest = 0;
        for (const Line& line : lines)
            widest = std::max(widest, GetTextWidth(handle, all.substr(line.begin, line.length)));
        rect->right = rect->left + widest;
        rect->bottom = rect->top + total;
        return total;
    }

    int y = rect->top;
    if (format & DT_SINGLELINE && format & DT_VCENTER) y += (GetHeight(*rect) - height) / 2;
    if (format & DT_SINGLELINE && format & DT_BOTTOM) y = rect->bottom - height;
    // Alignment and clipping are changed for the drawing below, and RestoreDC undoes both.
    SaveDC(handle);
    SetTextAlign(handle, TA_LEFT | TA_TOP);
    if (!(format & DT_NOCLIP)) IntersectClipRect(handle, rect->left, rect->top, rect->right, rect->bottom);
    for (const Line& line : lines) {
        const std::u16string_view part = all.substr(line.begin, line.length);
        // Negative when the line is wider than the rectangle, which then starts left of it.
        const int room = format & (DT_CENTER | DT_RIGHT) ? GetWidth(*rect) - GetTextWidth(handle, part) : 0;
        const int x = rect->left + (format & DT_CENTER ? room / 2 : room);
        TextOutW(handle, x, y, part.data(), static_cast<int>(part.size()));
        // The subtraction has no sign, so a mark before this line, or none at all, becomes a huge
        // number and fails the test.
        if (text.marked - line.begin < line.length) {
            // The mark starts where the text before it ends.
            const int left = x + GetTextWidth(handle, part.substr(0, text.marked - line.begin));
            const RECT mark{left, y + font->ascent + 1, left + GetTextWidth(handle, all.substr(text.marked, 1)),
                            y + font->ascent + 2};
            const HGDIOBJ brush = CreateSolidBrush(dc->state.text_color);
            FillRect(handle, &mark, brush);
            DeleteObject(brush);
        }
        y += height;
    }
    RestoreDC(handle, -1);
    // Counts from the top of the rectangle, so space left above a centred or bottom line is
    // included.
    return y - rect->top;
}
