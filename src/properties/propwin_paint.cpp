// propwin_paint.cpp: where everything stands in the property window, and what it looks like.
#include "dialogs/dialog.h"
#include "foundation/color.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "platform/controls/control.h"
#include "properties/propwin.h"

#include <algorithm>

// Lays out the property window, finds what lies under a point and paints the window. LayOut sizes
// the list and the grid, PlaceRows then gives the rows their places and decides on the scroll bar,
// and ScrollTo bounds the offset and asks for a repaint. Painting and hit tests share grid, scroll
// and row.top through GetRowPlace, so that a click meets what was drawn. PlaceRows has to run
// again when the rows, the closed headings or the size of the window change.
static constexpr int Left = 5, Top = 6, Gap = 8, ButtonsWidth = 85, ButtonGap = 4, Indent = 6, SignWidth = 19;
/// Of the toolbar: whether another entity is added to the selection, and what hosts make of the other two.
enum Picture { PickReplaces = 102, PickAdds = 103, PictureOptions = 104, PictureFilter = 106 };

static int GetDescriptionHeight(int row_height) { return 2 * row_height + 4; }

void QmPropWnd::LayOut() {
    RECT client{}, list{};
    GetClientRect(frame, &client);
    constexpr int dropped = 370;
    MoveWindow(kind_list, Left, Top, std::max<int>(client.right - ButtonsWidth - 10, 0), dropped, true);
    GetWindowRect(kind_list, &list);
    // With a list 23 pixels high the grid starts at 38, 8 below the buttons, which end at 6 + 24.
    // With rows of 18, below is 2 * 18 + 4 + 17 = 57, of which Paint leaves 8 over and 6 under the
    // description.
    const int top = GetHeight(list) + 15, below = GetDescriptionHeight(GetRowHeight()) + 17;
    // The right edge is provisional, as PlaceRows sets it again. A window that is too low gives a
    // grid of height 0, not a negative one.
    grid = {Left, top, client.right - Left - 4, std::max<int>(client.bottom - below, top)};
    PlaceRows();
}

// Row tops count from the top of the content, not of the window. With rows of 18, an open first
// heading at 0 has its two rows at 18 and 36, and the next heading stands at 54 + 8 = 62. When it
// is closed, the rows get -1 and the next heading moves up to 26.
void QmPropWnd::PlaceRows() {
    int y = 0;
    bool is_open = true;
    for (size_t i = 0; i < rows.size(); ++i) {
        Row& row = rows[i];
        const bool is_heading = row.kind == PropCategory;
        if (is_heading && i > 0) y += Gap;
        if (is_heading) is_open = !closed.contains(row.name);
        row.top = is_heading || is_open ? y : -1;
        if (row.top >= 0) y += GetRowHeight();
    }
    content_height = y;
    RECT client{};
    GetClientRect(frame, &client);
    const bool scrolls = content_height > GetHeight(grid);
    const int bar = scrolls ? GetSystemMetrics(SM_CXVSCROLL) + 2 : 0;
    // With a bar 17 wide the grid gives up 19 pixels, so that the bar, 2 to its right, ends where
    // the grid would end without it.
    grid.right = std::max<int>(client.right - Left - bar, grid.left);
    MoveWindow(scroll_bar, grid.right + 2, grid.top, GetSystemMetrics(SM_CXVSCROLL), GetHeight(grid), true);
    ShowWindow(scroll_bar, scrolls ? SW_SHOWNA : SW_HIDE);
    ScrollTo(scroll);
}

void QmPropWnd::ScrollTo(int to) {
    const int page = GetHeight(grid);
    scroll = std::clamp(to, 0, std::max(content_height - page, 0));
    // Windows counts the range inclusively: for 500 pixels of content and a page of 200, the last
    // position is 499 - 200 + 1 = 300, the same bound as that of the clamp.
    const SCROLLINFO info{sizeof info,
                          SIF_RANGE | SIF_PAGE | SIF_POS,
                          0,
                          content_height - 1,
                          static_cast<UINT>(std::max(page, 0)),
                          scroll,
                          0};
    SetScrollInfo(scroll_bar, SB_CTL, &info, true);
    InvalidateRect(frame, nullptr, false);
}

int QmPropWnd::GetSplitterX() const { return grid.left + static_cast<int>(splitter * GetWidth(grid)); }

// Only for rows with a top of 0 or more; the -1 of a hidden row would give a place over the first
// rows.
RECT QmPropWnd::GetRowPlace(const Row& row) const {
    const int top = grid.top + row.top - scroll;
    return {grid.left, top, grid.right, top + GetRowHeight()};
}

RECT QmPropWnd::GetValuePlace(const Row& row) const {
    RECT place = GetRowPlace(row);
    place.left = GetSplitterX() + 1;
    return place;
}

// With a list of 23 the buttons are 24 wide and begin 85, 57 and 29 pixels before the right edge,
// which leaves 5 pixels free.
RECT QmPropWnd::GetButtonPlace(int button) const {
    RECT client{}, list{};
    GetClientRect(frame, &client);
    GetWindowRect(kind_list, &list);
    const int size = GetHeight(list) + 1, left = client.right - ButtonsWidth + button * (size + ButtonGap);
    return {left, Top, left + size, Top + size};
}

int QmPropWnd::FindButton(POINT at) const {
    for (const int button : {0, 1, 2})
        if (IsInside(GetButtonPlace(button), at)) return button;
    return -1;
}

const QmPropWnd::Row* QmPropWnd::FindRowAt(POINT at) const {
    // Rows scrolled partly out of the grid still have a place that reaches outside it, so the grid
    // is tested first.
    if (!IsInside(grid, at)) return nullptr;
    const auto found = std::find_if(rows.begin(), rows.end(),
                                    [&](const Row& row) { return row.top >= 0 && IsInside(GetRowPlace(row), at); });
    return found == rows.end() ? nullptr : &*found;
}

bool QmPropWnd::IsOnSplitter(POINT at) const {
    const Row* const row = FindRowAt(at);
    return row && row->kind != PropCategory && std::abs(at.x - GetSplitterX()) <= 2;
}

/* Painting. */

int32_t QmPropWnd::Row::GetChoice() const { return ParseInt(value); }

std::u16string QmPropWnd::Row::GetText() const {
    if (disabled) return {};
    // Shown as it stands, and not read as a choice or a colour.
    if (varies) return value;
    const int32_t choice = GetChoice();
    switch (kind) {
        case PropHatchPattern:
            return value.empty() ? u"SOLID" : value;
        case PropAssociativity:
        case PropState:
            return 0 <= choice && choice <= 2 ? value_labels[choice] : u"";
        case PropRgb: {
            const auto rgb = static_cast<KwColor>(choice);
            return FormatText(u"%d, %d, %d", GetRed(rgb), GetGreen(rgb), GetBlue(rgb));
        }
        default: {
            std::u16string line = value;
            std::replace(line.begin(), line.end(), u'\n', u' ');
            return line;
        }
    }
}

void QmPropWnd::PaintValue(HDC dc, const RECT& place, const Row& row, const QmPropOwner& owner) const {
    Look::Fill(dc, place, row.read_only ? Look::Face : Look::Field);
    const bool is_choice = row.kind == PropList && !row.varies && !row.disabled && row.format;
    SetTextColor(dc, Look::Text);
    if (is_choice && row.format->draw) return row.format->draw(dc, place, row.GetChoice(), owner);
    const std::u16string text =
        is_choice && row.format->name ? row.format->name(row.GetChoice(), owner) : row.GetText();
    Look::DrawLine(dc, {place.left + Indent, place.top, place.right - 2, place.bottom}, text, Look::Text);
}

void QmPropWnd::PaintRow(HDC dc, const Row& row, const QmPropOwner& owner) const {
    const RECT place = GetRowPlace(row);
    if (row.kind == PropCategory) {
        Look::Fill(dc, place, Look::SoftLine);
        const HGDIOBJ before = SelectObject(dc, bold);
        Look::DrawLine(dc, {place.left + Indent, place.top, place.right - SignWidth, place.bottom}, row.name,
                       Look::Text);
        SelectObject(dc, before);
        return Look::DrawArrow(dc, {place.right - SignWidth, place.top, place.right - 4, place.bottom},
                               closed.contains(row.name) ? Look::Arrow::Right : Look::Arrow::Down, Look::Text);
    }
    // An open editor counts like the focus, so that the current row keeps its accent while the
    // frame itself lacks the focus.
    const bool is_current = row.id == current, is_active = GetFocus() == frame || editor;
    const RECT name{place.left, place.top, GetSplitterX(), place.bottom - 1};
    const COLORREF color = is_current && is_active ? Look::AccentText : row.disabled ? Look::DimText : Look::Text;
    Look::Fill(dc, name, !is_current ? Look::Face : is_active ? Look::Accent : Look::Resting);
    Look::DrawLine(dc, {name.left + Indent, name.top, name.right - 2, name.bottom}, row.name, color);
    // A format's own draw can then neither paint over the name nor leave its settings in the dc.
    SaveDC(dc);
    const RECT value{name.right + 1, name.top, place.right, name.bottom};
    IntersectClipRect(dc, value.left, value.top, value.right, value.bottom);
    PaintValue(dc, value, row, owner);
    RestoreDC(dc, -1);
    Look::Fill(dc, {name.right, name.top, name.right + 1, place.bottom}, Look::SoftLine);
    Look::Fill(dc, {place.left, name.bottom, place.right, place.bottom}, Look::SoftLine);
}

void QmPropWnd::Paint(HDC dc) const {
    RECT client{};
    GetClientRect(frame, &client);
    SelectObject(dc, Look::GetFont());
    SetBkMode(dc, TRANSPARENT);
    Look::Fill(dc, client, Look::Face);
    QmDbView* const view = GetView();
    if (!view) return;

    const int pictures[] = {Options->pick_add ? PickAdds : PickReplaces, PictureOptions, PictureFilter};
    for (const int button : {0, 1, 2}) {
        const RECT place = GetButtonPlace(button);
        const bool is_enabled = IsEnabled(button), is_hot = is_enabled && button == hot;
        Look::DrawBox(dc, place,
                      is_hot && button == pressed ? Look::Pressed
                      : is_hot                    ? Look::Hover
                                                  : Look::Field,
                      is_enabled ? Look::Line : Look::SoftLine);
        Look::DrawPicture(dc, place, DgGetPicture(pictures[button]), is_enabled);
    }

    // Built anew for each painting, as it holds pointers to entities. Only the owner is taken from
    // it; the values are already in the rows.
    QmSelRows selection(*view);
    selection.Choose(GetChosenKind());
    const QmPropOwner owner = selection.GetOwner();
    SaveDC(dc);
    IntersectClipRect(dc, grid.left, grid.top, grid.right, grid.bottom);
    // Rows partly in view are painted too: with rows of 18 and an offset of 30, the one at 18
    // reaches to 36, and the clip cuts off its upper 12 pixels.
    for (const Row& row : rows)
        if (row.top >= 0 && row.top + GetRowHeight() > scroll && row.top < scroll + GetHeight(grid))
            PaintRow(dc, row, owner);
    RestoreDC(dc, -1);
    Look::DrawFrame(dc,
                    {grid.left - 1, grid.top - 1, grid.right + 1,
                     std::min<int>(grid.bottom, grid.top + content_height - scroll) + 1},
                    Look::SoftLine);

    RECT description{Left, grid.bottom + Gap, client.right - Left, client.bottom - Top};
    const Row* const row = FindRow(current);
    if (!row) return;
    SetTextColor(dc, Look::Text);
    DrawTextW(dc, row->description.c_str(), -1, &description, DT_WORDBREAK | DT_NOPREFIX);
}
