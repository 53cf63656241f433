// menu_popup.cpp: menus on the screen, one beside the other, while a person chooses.
#include "platform/controls/control.h"
#include "platform/dialogs/menu.h"
#include "platform/windows/input.h"

namespace {

constexpr int MarkRoom = 24, ArrowRoom = 20, KeyGap = 24, Border = 4, SeparatorHeight = 7;
// Milliseconds from the pointer's arrival on an item until the menus beside follow it.
constexpr UINT HoverDelay = 200;

/// One menu that is open.
struct Level {
    HWND window = nullptr;
    // A copy, so the open menu stays whole if the table's own is changed or destroyed meanwhile.
    // `places` has one entry for each item, in the same order.
    std::vector<MenuItem> items;
    std::vector<RECT> places;  ///< in the window
    int selected = -1;
    int opener = -1;  ///< the item that this one belongs to, in the menu before

    const MenuItem* GetSelected() const { return selected < 0 ? nullptr : &items[static_cast<size_t>(selected)]; }
    /// -1 for none.
    int FindItem(POINT screen) const {
        ScreenToClient(window, &screen);
        for (size_t i = 0; i < places.size(); ++i)
            if (IsInside(places[i], screen)) return static_cast<int>(i);
        return -1;
    }
    SIZE LayOut(int most_height);
};

// A stack of open menus, the first at index 0 and each later one opened from an item of the one
// before. Keys act on the last of them, the mouse on whichever it is over. Run takes the messages
// until something is chosen or given up.
class Tracking {
public:
    Tracking();
    ~Tracking();
    int Run(HMENU menu, POINT at, HWND owner);
    void Paint(HWND window, HDC dc, const RECT& client) const;
    void HandleRest(HWND window);

private:
    std::vector<Level> levels;
    HWND owner = nullptr;
    bool is_done = false;
    bool was_pressed = false;  ///< in a menu. The release of the press that opened it chooses nothing.
    // Where the pointer was last seen. Run sets it at the start, so a move message without any
    // movement selects nothing.
    POINT pointer{};
    int result = 0;

    void Open(HMENU menu, POINT at, const RECT* beside);
    void CloseFrom(size_t level);
    void Select(size_t level, int item);
    void Step(int direction);
    void Enter(size_t level, bool by_key);
    Level* FindLevel(POINT screen);
    void HandleKey(WPARAM key);
    void HandleMouse(UINT message, POINT screen);
};

// Set for as long as a Tracking exists. The windows find it here to paint and to handle their
// timers, and ShowMenu takes it as the sign that a menu is open.
Tracking* tracking = nullptr;

Tracking::Tracking() { tracking = this; }
Tracking::~Tracking() {
    CloseFrom(0);
    tracking = nullptr;
}

class MenuWindow : public Control {
    void Paint(HDC dc, const RECT& client) override {
        if (tracking) tracking->Paint(window, dc, client);
    }
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override {
        if (message == WM_TIMER && tracking) tracking->HandleRest(window);
        return Control::Handle(message, wparam, lparam);
    }
};

constexpr char16_t ClassName[] = u"#32768";
const bool HasMenuWindow = RegisterControl<MenuWindow>(ClassName, 0);

std::u16string_view GetLabel(const MenuItem& item) {
    // Without a tab, find gives npos and the whole text is the label. "Save\tCtrl+S" gives "Save"
    // here and "Ctrl+S" in GetKey.
    return std::u16string_view(item.text).substr(0, item.text.find(u'\t'));
}
std::u16string_view GetKey(const MenuItem& item) {
    const size_t tab = item.text.find(u'\t');
    return tab == item.text.npos ? std::u16string_view() : std::u16string_view(item.text).substr(tab + 1);
}

/// What is too much for the screen's height goes on in a column beside.
SIZE Level::LayOut(int most_height) {
    int label = 0, key = 0;
    for (const MenuItem& item : items) {
        label = std::max<int>(label, Look::Measure(GetLabel(item)).cx);
        if (!GetKey(item).empty()) key = std::max<int>(key, Look::Measure(GetKey(item)).cx + KeyGap);
    }
    // All columns share one width, from the widest label and the widest key. A label of 80 and a
    // key of 40 make 24 + 80 + (40 + 24) + 20 = 188.
    const int width = MarkRoom + label + key + ArrowRoom, height = Look::GetLineHeight() + 2 * Look::Padding;
    int x = Border, y = Border, bottom = 0;
    for (const MenuItem& item : items) {
        const int needed = item.flags & MF_SEPARATOR ? SeparatorHeight : height;
        // With rows of 20 and a height of 100, the fourth ends at 84; a fifth would need 108 with
        // the border, so it begins a new column. The first test keeps an item that is too high by
        // itself from leaving an empty column behind.
        if (y > Border && y + needed + Border > most_height) {
            x += width;
            y = Border;
        }
        places.push_back({x, y, x + width, y + needed});
        // Moves on to the next row and remembers the deepest column, which need not be the last.
        bottom = std::max(bottom, y += needed);
    }
    return {x + width + Border, bottom + Border};
}

void Tracking::Open(HMENU menu, POINT at, const RECT* beside) {
    const std::vector<MenuItem>* const items = FindMenuItems(menu);
    // Nothing is opened for a menu that is gone or empty, so callers look at `levels` afterwards.
    if (!items || items->empty()) return;
    // The opener is whatever is selected in the last level. Enter therefore closes the deeper ones
    // before it calls this.
    Level level{nullptr, *items, {}, -1, levels.empty() ? -1 : levels.back().selected};
    const SIZE screen = GetPresenter().GetScreenSize(), size = level.LayOut(screen.cy);
    // On the other side of the point where there is no room on this one.
    if (at.x + size.cx > screen.cx) at.x = beside ? beside->left - size.cx : screen.cx - size.cx;
    // A submenu is pushed up until it ends at the screen's edge. The first menu opens upwards
    // instead if it fits above: at 550 on a screen of 600, a menu 200 high starts at 350.
    if (at.y + size.cy > screen.cy) at.y = beside || at.y < size.cy ? screen.cy - size.cy : at.y - size.cy;
    // Held to 0 for a menu larger than the screen. The window must not become active, or the loop
    // in Run would end.
    level.window = CreateWindowExW(WS_EX_TOPMOST | WS_EX_NOACTIVATE, ClassName, u"", WS_POPUP, std::max(at.x, 0),
                                   std::max(at.y, 0), size.cx, size.cy, owner, nullptr, nullptr, nullptr);
    levels.push_back(std::move(level));
    ShowWindow(levels.back().window, SW_SHOWNA);
}

void Tracking::CloseFrom(size_t level) {
    while (levels.size() > level) {
        const HWND window = levels.back().window;
        // Taken off the stack first, so messages sent while the window is destroyed find no level
        // for it.
        levels.pop_back();
        DestroyWindow(window);
    }
}

void Tracking::Select(size_t at, int item) {
    Level& level = levels[at];
    // Separators and greyed items count as nothing selected, so Enter never meets one.
    if (item >= 0 && !level.items[static_cast<size_t>(item)].CanChoose()) item = -1;
    if (level.selected == item) return;
    level.selected = item;
    InvalidateRect(level.window, nullptr, false);
}

void Tracking::Step(int direction) {
    const Level& level = levels.back();
    const int count = static_cast<int>(level.items.size());
    // Down from -1 reaches 0 by itself. Up has to start from 0 to wrap round to the last item;
    // from -1 it would land on the one before that.
    int item = level.selected < 0 && direction < 0 ? 0 : level.selected;
    // One round at most: if nothing can be chosen, the selection stays.
    for (int i = 0; i < count; ++i) {
        item = (item + direction + count) % count;
        if (level.items[static_cast<size_t>(item)].CanChoose()) return Select(levels.size() - 1, item);
    }
}

/// Opens the menu behind the selected item, or chooses it.
void Tracking::Enter(size_t at, bool by_key) {
    const Level& level = levels[at];
    const MenuItem* const item = level.GetSelected();
    if (!item) return;
    if (!item->GetInner()) {
        result = static_cast<int>(item->id);
        is_done = true;
        return;
    }
    CloseFrom(at + 1);
    RECT window{};
    GetWindowRect(level.window, &window);
    // Raised by the border, so that the first inner item is level with its opener: a window at 100
    // and an item at 30 put the submenu at 126 and its first item at 130.
    const int top = window.top + level.places[static_cast<size_t>(level.selected)].top;
    Open(item->GetInner(), {window.right, top - Border}, &window);
    // Open may have moved the levels in memory, so `level` must not be used any more, only the
    // index. By key, the first item that can be chosen is selected at once.
    if (by_key && levels.size() > at + 1) Step(1);
}

Level* Tracking::FindLevel(POINT screen) {
    // From the last one back, since a later menu may cover an earlier one.
    for (auto level = levels.rbegin(); level != levels.rend(); ++level) {
        RECT place{};
        GetWindowRect(level->window, &place);
        if (IsInside(place, screen)) return &*level;
    }
    return nullptr;
}

void Tracking::HandleKey(WPARAM key) {
    const MenuItem* const item = levels.back().GetSelected();
    switch (key) {
        case VK_DOWN:
            return Step(1);
        case VK_UP:
            return Step(-1);
        case VK_RIGHT:
            if (item && item->GetInner()) Enter(levels.size() - 1, true);
            return;
        case VK_RETURN:
            return Enter(levels.size() - 1, true);
        case VK_LEFT:
            // Closes a submenu but never the first menu; that is left to Escape.
            if (levels.size() > 1) CloseFrom(levels.size() - 1);
            return;
        case VK_ESCAPE:
            CloseFrom(levels.size() - 1);
            // Closing the last level has to end the loop, as the next key would look for
            // levels.back().
            is_done = levels.empty();
            return;
    }
}

void Tracking::HandleMouse(UINT message, POINT screen) {
    Level* const level = FindLevel(screen);
    const bool press = message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN;
    if (!level) {
        // A press outside gives up with 0. Moves and releases there change nothing.
        is_done |= press;
        return;
    }
    const size_t at = static_cast<size_t>(level - levels.data());
    const int item = level->FindItem(screen);
    was_pressed |= press;
    if (message == WM_MOUSEMOVE) {
        // The pointer may have stayed where it was while a key chose something else.
        if (pointer.x == screen.x && pointer.y == screen.y) return;
        pointer = screen;
        // On its way into the menu beside, it may have crossed other items.
        for (size_t i = 0; i < at; ++i) {
            // Otherwise the timer of a crossed item would run out and close the very menu that the
            // pointer has reached. The opener is selected again in its place.
            KillTimer(levels[i].window, 1);
            Select(i, levels[i + 1].opener);
        }
        // Small moves on the same item do not start the wait anew.
        if (level->selected == item) return;
        Select(at, item);
        SetTimer(level->window, 1, HoverDelay, nullptr);
    } else if (message == WM_LBUTTONUP && was_pressed) {
        // On a greyed item or the border this selects nothing, Enter returns, and the menu stays
        // open.
        Select(at, item);
        Enter(at, false);
    }
}

/// The pointer stays on an item: now the menus beside follow it.
void Tracking::HandleRest(HWND window) {
    // Timers repeat until they are killed; this one is to come once.
    KillTimer(window, 1);
    for (size_t at = 0; at < levels.size(); ++at) {
        const Level& level = levels[at];
        if (level.window != window) continue;
        // The right submenu is open already; opening it again would lose what is selected in it.
        if (at + 1 < levels.size() && levels[at + 1].opener == level.selected) return;
        CloseFrom(at + 1);
        if (level.GetSelected() && level.GetSelected()->GetInner()) Enter(at, false);
        return;
    }
}

int Tracking::Run(HMENU menu, POINT at, HWND window) {
    owner = window;
    pointer = GetInputState().pointer;
    const HWND active = GetActiveWindow();
    Open(menu, at, nullptr);
    if (levels.empty()) return 0;
    const HWND first = levels.front().window;
    // Mouse messages now come to the first window wherever the pointer is, so the loop turns their
    // points into screen coordinates and HandleMouse looks for the menu itself.
    SetCapture(first);
    MSG message;
    // Whoever takes the pointer or the focus wants something else done.
    while (!is_done && GetCapture() == first && GetActiveWindow() == active && GetModalMessage(&message)) {
        if (message.message >= WM_KEYDOWN && message.message <= WM_SYSKEYUP) {
            // Releases, characters and system keys end here too, so the focused window gets no
            // part of the typing.
            if (message.message == WM_KEYDOWN) HandleKey(message.wParam);
        } else if (message.message >= WM_MOUSEMOVE && message.message < WM_MOUSEWHEEL) {
            POINT point{GetX(message.lParam), GetY(message.lParam)};
            ClientToScreen(message.hwnd, &point);
            HandleMouse(message.message, point);
        } else {
            // Painting and the hover timers come by this way.
            DispatchMessageW(&message);
        }
    }
    // Still 0 if the loop ended for any reason but a choice.
    return result;
}

void Tracking::Paint(HWND window, HDC dc, const RECT& client) const {
    const auto level = std::find_if(levels.begin(), levels.end(), [=](const Level& l) { return l.window == window; });
    if (level == levels.end()) return;
    Look::Fill(dc, client, Look::Line);
    // One pixel smaller on each side, which leaves the first fill as a frame.
    Look::Fill(dc, {1, 1, client.right - 1, client.bottom - 1}, Look::Field);
    for (size_t i = 0; i < level->items.size(); ++i) {
        const MenuItem& item = level->items[i];
        const RECT& place = level->places[i];
        if (item.flags & MF_SEPARATOR) {
            const int y = (place.top + place.bottom) / 2;
            Look::Fill(dc, {place.left + Border, y, place.right - Border, y + 1}, Look::SoftLine);
            continue;
        }
        const bool selected = static_cast<int>(i) == level->selected;
        if (selected) Look::DrawBox(dc, place, Look::Accent, Look::Accent);
        const COLORREF color = selected ? Look::AccentText : item.CanChoose() ? Look::Text : Look::DimText;
        if (item.flags & MF_CHECKED) {
            const int y = (place.top + place.bottom - 13) / 2;
            Look::DrawCheckMark(dc, {place.left + 6, y, place.left + 19, y + 13}, color);
        }
        // Label and key share this rectangle, one from the left and one from the right; LayOut has
        // made room for both.
        const RECT text{place.left + MarkRoom, place.top, place.right - ArrowRoom, place.bottom};
        Look::DrawLine(dc, text, GetLabel(item), color);
        Look::DrawLine(dc, text, GetKey(item), color, DT_RIGHT);
        if (item.GetInner())
            Look::DrawArrow(dc, {text.right, place.top, place.right, place.bottom}, Look::Arrow::Right, color);
    }
}

}  // namespace

int ShowMenu(HMENU menu, POINT at, HWND owner) {
    // One at a time: a timer may ask for another.
    if (tracking) return 0;
    // The temporary lives until Run has returned its result; its destructor then closes the
    // windows and clears `tracking` for the next menu.
    return Tracking().Run(menu, at, owner);
}
