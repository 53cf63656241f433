/*
 * Runs and paints a strip of tabs that can be scrolled. Tabs keep their places as in an unscrolled
 * row, and the offset is subtracted when they are painted or looked up under the mouse, so LayOut
 * has to follow a change of the tabs or of the current one. Mouse messages first go through
 * Follow, which notes the tab and the button under the cursor; the presses then act on those
 * notes. Selecting and closing ask the owner, who may change the row meanwhile, so tabs are looked
 * up again after such a call.
 */
#include "view/tab_strip.h"

#include "foundation/text.h"
#include "view/paint.h"

#include <algorithm>
#include <utility>

/* Sizes and colours. */

/// Of the row, from its top edge; the current tab reaches deeper by the gap.
static constexpr int32_t TabHeight = 17, Gap = 3;
// The row starts 13 pixels from the left edge, and the last 50 on the right are kept for the
// buttons.
static constexpr int32_t FirstTab = 13, ButtonsWidth = 50, FontHeight = 13;

// A COLORREF has blue in the high byte and red in the low one, so 0xE9F0F7 is a warm tone with red
// F7.
static constexpr COLORREF Background = 0xFFFFFF, TabFill = 0xE9F0F7, HotFill = 0xF6FCFF, Outline = 0x9A9A9A,
                          CurrentFill = 0xF0F0F0, FrameLine = 0x808080, TextColor = 0x000000;

// A positive height is that of the whole character cell. The caller has to delete the font.
static HGDIOBJ MakeFont(int32_t weight) {
    return CreateFontW(FontHeight, 0, 0, 0, weight, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, u"Tahoma");
}

CKwCtrlTabs::CKwCtrlTabs() : offset(-FirstTab), normal(MakeFont(FW_NORMAL)), bold(MakeFont(FW_BOLD)) {}

CKwCtrlTabs::~CKwCtrlTabs() {
    DeleteObject(normal);
    DeleteObject(bold);
}

/* The row. */

CKwBaseTab* CKwCtrlTabs::Find(uint64_t object) {
    const auto found = std::find_if(tabs.begin(), tabs.end(), [=](auto& tab) { return tab.object == object; });
    // The pointer leads into the vector and holds only until a tab is added or removed.
    return found == tabs.end() ? nullptr : &*found;
}

void CKwCtrlTabs::Clear() {
    tabs.clear();
    // 0 stands for no tab, so an owner must not use it for an object.
    current = hot = 0;
    Repaint();
}

void CKwCtrlTabs::Add(std::u16string_view text, uint64_t object) {
    text = CutText(text, CKwBaseTab::MaxText);
    // Both widths are measured once here, so that LayOut can switch between them without a device.
    // The margins are whole numbers, 130 / 8 = 16 and 130 / 7 = 18: a text of 40, or 44 in bold,
    // gives 56 and 44 + 18 + 3 = 65.
    const auto measure = [&](HGDIOBJ font) { return static_cast<int32_t>(Look::Measure(text, -1, font).cx); };
    tabs.push_back({std::u16string(text), object, FontHeight * 10 / 8 + measure(normal),
                    FontHeight * 10 / 7 + measure(bold) + Gap});
    LayOut();
}

void CKwCtrlTabs::LayOut() {
    int32_t x = 0;
    for (CKwBaseTab& tab : tabs) {
        tab.left = x;
        // Each tab begins where the one before ends, so all behind the current one move when
        // another becomes current.
        tab.right = x += tab.object == current ? tab.bold_width : tab.width;
    }
    // The current one can be seen.
    const CKwBaseTab* const shown = Find(current);
    const int32_t limit = GetLimit();
    // Moves the row no further than needed, and not at all while the strip is too narrow for tabs.
    // With a limit of 300, a right edge at 400 makes the offset 115 and stands at 285; a left edge
    // at 56 under an offset of 100 makes it 43 and stands at 13.
    if (shown && limit > 0) {
        constexpr int32_t margin = 15;
        if (shown->right - offset > limit - margin)
            offset = shown->right - limit + margin;
        else if (shown->left - offset < FirstTab)
            offset = shown->left - FirstTab;
    }
    Repaint();
}

void CKwCtrlTabs::Show(uint64_t object) {
    current = Find(object) ? object : 0;
    LayOut();
}

bool CKwCtrlTabs::Select(uint64_t object) {
    // Looked up after the question, since the owner may have dropped the tab while answering.
    if (!OnSelectTab(object) || !Find(object)) return false;
    Show(object);
    return true;
}

bool CKwCtrlTabs::Remove(uint64_t object) {
    if (!Find(object) || !OnCloseTab(object)) return false;
    const CKwBaseTab* const tab = Find(object);
    if (!tab) return false;
    const bool is_last = tab == &tabs.back(), was_current = object == current;
    // The tab to the right takes over, or the one to the left of the last: of 1, 2, 3, closing 2
    // leads to 3 and closing 3 to 2. Noted before Drop, which moves the tabs in memory.
    const uint64_t neighbour = tabs.size() < 2 ? 0 : is_last ? tab[-1].object : tab[1].object;
    Drop(object);
    // The owner may refuse this one. Then no tab is current, but the removal still counts.
    if (was_current && neighbour) Select(neighbour);
    return true;
}

void CKwCtrlTabs::Drop(uint64_t object) {
    std::erase_if(tabs, [=](const CKwBaseTab& tab) { return tab.object == object; });
    if (object == current) current = 0;
    LayOut();
}

/* The buttons. */

int32_t CKwCtrlTabs::GetLimit() const { return GetClient().right - ButtonsWidth; }

// The button is used as an index, so NoButton must not come here. In a strip 300 wide, Close
// reaches from 282 to 295, and all three from 4 to 18 in height.
RECT CKwCtrlTabs::GetPlace(Button which) const {
    static constexpr int32_t from_right[] = {46, 33, 18};
    const int left = GetClient().right - from_right[which], top = (Height - 15) / 2;
    return {left, top, left + 13, top + 14};
}

bool CKwCtrlTabs::CanScroll(Button way) const {
    // To the left until the first tab is back at its margin, to the right as long as the last one
    // ends beyond the limit.
    return way == ScrollLeft ? offset > -FirstTab : !tabs.empty() && GetLimit() < tabs.back().right - offset;
}

bool CKwCtrlTabs::IsShown(Button which) const {
    // The arrows come and go together, so one of them may be there without being usable;
    // DrawButton gives it a softer colour.
    return which == Close || CanScroll(ScrollLeft) || CanScroll(ScrollRight);
}

void CKwCtrlTabs::Scroll() {
    constexpr int32_t fastest = 50;
    if (CanScroll(button)) offset = button == ScrollLeft ? std::max(offset - step, -FirstTab) : offset + step;
    // Each tick goes one pixel further than the last, up to 50: three ticks move the row by 1 + 2
    // + 3 = 6. Release sets the step back to 1.
    step = std::min(step + 1, fastest);
    Repaint();
}

/* The mouse. */

uint64_t CKwCtrlTabs::FindTabAt(int x) const {
    if (x >= GetLimit()) return 0;
    // The edges themselves belong to no tab, so a point between two neighbours hits neither.
    const auto found = std::find_if(tabs.begin(), tabs.end(),
                                    [=, this](auto& tab) { return tab.left - offset < x && x < tab.right - offset; });
    return found == tabs.end() ? 0 : found->object;
}

CKwCtrlTabs::Button CKwCtrlTabs::FindButtonAt(POINT at) const {
    for (const Button which : {ScrollLeft, ScrollRight, Close})
        if (IsShown(which) && IsInside(GetPlace(which), at)) return which;
    return NoButton;
}

void CKwCtrlTabs::Follow(POINT at) {
    const Button under = FindButtonAt(at);
    const uint64_t tab = FindTabAt(at.x);
    // Most moves change nothing, and without this each would repaint the strip.
    if (under == button && tab == hot) return;
    hot = tab;
    // The whole strip is a single tool for the tip, which would not notice by itself that another
    // button is under the cursor.
    if (std::exchange(button, under) != under) SendMessageW(tip, TTM_UPDATE, 0, 0);
    Repaint();
}

void CKwCtrlTabs::Press() {
    if (button == Close) {
        Remove(current);
    } else if (button != NoButton) {
        is_pressed = true;
        // Windows raises so short a period to its own minimum. The row begins to move with the
        // first tick, not with the press.
        SetTimer(window, 1, 1, nullptr);
    } else if (hot && hot != current) {
        Select(hot);
    }
    Repaint();
}

void CKwCtrlTabs::Release() {
    KillTimer(window, 1);
    is_pressed = false;
    step = 1;
    Repaint();
}

void CKwCtrlTabs::PressRight() {
    if (button != NoButton) return;
    // The tab becomes current before the menu opens, so that the menu is about it. The menu comes
    // with the release of the button, even if the owner refused the selection.
    if (hot && hot != current) Select(hot);
    opens_menu = true;
}

void CKwCtrlTabs::MakeTip() {
    tip = CreateWindowExW(WS_EX_TOPMOST, u"tooltips_class32", u"", WS_POPUP | TTS_ALWAYSTIP | TTS_NOPREFIX, 0, 0, 0, 0,
                          window, nullptr, nullptr, nullptr);
    // With the callback in place of a text, the tip asks by TTN_GETDISPINFOW, and Handle answers
    // for the button of that moment.
    TOOLINFOW tool{sizeof tool, TTF_SUBCLASS, window, 0, {}, nullptr, LPSTR_TEXTCALLBACKW};
    SendMessageW(tip, TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&tool));
}

// Messages that end with break also reach the base class; those that return 0 do not.
LRESULT CKwCtrlTabs::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    const POINT at{GetX(lparam), GetY(lparam)};
    switch (message) {
        case WM_CREATE:
            MakeTip();
            break;
        case WM_DESTROY:
            DestroyWindow(tip);
            break;
        case WM_SIZE:
            LayOut();
            return 0;
        case WM_MOUSEMOVE:
            Follow(at);
            break;
        case WM_MOUSELEAVE:
            Follow({-1, -1});
            Release();
            break;
        case WM_LBUTTONDOWN:
        // Windows can send the second of two quick presses as a double click; it must count as a
        // press, or fast clicking on an arrow would lose every other one.
        case WM_LBUTTONDBLCLK:
            Follow(at);
            Press();
            return 0;
        case WM_LBUTTONUP:
            Release();
            return 0;
        case WM_RBUTTONDOWN:
            Follow(at);
            PressRight();
            return 0;
        case WM_RBUTTONUP: {
            POINT screen = at;
            ClientToScreen(window, &screen);
            // The flag is cleared before the menu opens, and a release without a press on the
            // strip opens none.
            if (std::exchange(opens_menu, false)) OnContextMenu(screen);
            return 0;
        }
        case WM_TIMER:
            Scroll();
            return 0;
        case WM_COMMAND:
            OnCommand(static_cast<int32_t>(wparam & 0xFFFF));
            return 0;
        case WM_NOTIFY: {
            auto& info = *reinterpret_cast<NMTTDISPINFOW*>(lparam);
            if (info.hdr.code != static_cast<UINT>(TTN_GETDISPINFOW)) break;
            // An empty text shows no tip. The copy leaves room for the closing zero, so a text
            // that is too long is cut.
            const std::u16string text = button == NoButton ? std::u16string() : GetTip(button);
            *std::copy_n(text.begin(), std::min(text.size(), std::size(info.szText) - 1), info.szText) = 0;
            return 0;
        }
    }
    return Control::Handle(message, wparam, lparam);
}

/* Painting. */

static void DrawOutline(HDC dc, const std::vector<POINT>& points, COLORREF fill, COLORREF line) {
    const QmPaintTool pen(dc, CreatePen(PS_SOLID, 1, line)), brush(dc, CreateSolidBrush(fill));
    // Polygon joins the last point to the first by itself.
    Polygon(dc, points.data(), static_cast<int>(points.size()));
}

void CKwCtrlTabs::DrawTab(HDC dc, const CKwBaseTab& tab) const {
    const int l = tab.left - offset, r = tab.right - offset;
    if (r <= 0 || l >= GetLimit()) return;
    const bool is_current = tab.object == current;
    // Row 16 for an ordinary tab, 19 for the current one.
    const int bottom = TabHeight - 1 + (is_current ? Gap : 0);
    if (is_current)
        // It opens towards what it stands for.
        DrawOutline(dc,
                    {{r + 3, -1},
                     {r, 2},
                     {r, bottom - 2},
                     {r - 2, bottom},
                     {l + 2, bottom},
                     {l, bottom - 2},
                     {l, 2},
                     {l - 3, -1}},
                    CurrentFill, FrameLine);
    else
        DrawOutline(dc, {{r, 0}, {r, bottom - 2}, {r - 2, bottom}, {l + 2, bottom}, {l, bottom - 2}, {l, 0}},
                    tab.object == hot ? HotFill : TabFill, Outline);
    SelectObject(dc, is_current ? bold : normal);
    SetTextColor(dc, TextColor);
    SetTextAlign(dc, TA_CENTER | TA_TOP);
    TextOutW(dc, (l + r) / 2 + 1, is_current ? 3 : 1, tab.text.c_str(), static_cast<int>(tab.text.size()));
    // Set back, since the same device context goes on to the other tabs and the buttons.
    SetTextAlign(dc, TA_LEFT | TA_TOP);
}

void CKwCtrlTabs::DrawButton(HDC dc, Button which) const {
    if (!IsShown(which)) return;
    RECT place = GetPlace(which);
    const bool is_usable = which == Close || CanScroll(which);
    if (which == button && is_usable) Look::Fill(dc, place, is_pressed ? Look::Pressed : Look::Hover);
    const COLORREF color = is_usable ? TextColor : Look::SoftLine;
    if (which != Close)
        return Look::DrawArrow(dc, place, which == ScrollLeft ? Look::Arrow::Left : Look::Arrow::Right, color);
    const QmPaintTool pen(dc, CreatePen(PS_SOLID, 1, color));
    // The cross is drawn twice, one pixel apart, for a stroke of double width. Polyline leaves out
    // the last point, so both strokes fill the same six rows.
    for (const int shift : {0, 1}) {
        const int x = place.left + 3 + shift, y = place.top + 4;
        const POINT falling[] = {{x, y}, {x + 6, y + 6}}, rising[] = {{x, y + 5}, {x + 6, y - 1}};
        Polyline(dc, falling, 2);
        Polyline(dc, rising, 2);
    }
}

void CKwCtrlTabs::Paint(HDC dc, const RECT& client) {
    Look::Fill(dc, client, Background);
    // From right to left, so that each tab lies over the edge of its right neighbour.
    for (auto tab = tabs.rbegin(); tab != tabs.rend(); ++tab)
        if (tab->object != current) DrawTab(dc, *tab);
    Look::Fill(dc, {0, 0, client.right, 1}, FrameLine);
    // After the frame line, which it covers along its width and so looks open at the top.
    if (const CKwBaseTab* const shown = Find(current)) DrawTab(dc, *shown);
    // Covers what tabs reach past the limit, so it must come after them and before the buttons. It
    // starts at 1 to spare the frame line.
    Look::Fill(dc, {GetLimit(), 1, client.right, client.bottom}, Background);
    for (const Button which : {ScrollLeft, ScrollRight, Close}) DrawButton(dc, which);
    Look::Fill(dc, {0, 0, 1, client.bottom}, FrameLine);
    Look::Fill(dc, {client.right - 1, 0, client.right, client.bottom}, FrameLine);
    Look::Fill(dc, {0, client.bottom - 1, client.right, client.bottom}, FrameLine);
}
