/*
 * Shows a short text near the pointer once it has rested on a tool, which is a window or a part of
 * one. FollowPointer passes each pointer message to every living tooltip, and Follow finds the
 * tool and starts a timer anew. When the timer runs out, Show gets the text, places the window and
 * makes it visible. A press, another tool or switching the tooltip off hides it again.
 */
#include "platform/controls/control.h"
#include "platform/screen/presenter.h"
#include "platform/windows/input.h"

#include <optional>

namespace {

// In milliseconds, until TTM_SETDELAYTIME says otherwise.
constexpr UINT UsualDelay = 500;
constexpr int BelowPointer = 20, Across = 6, Down = 4;

struct Tool {
    HWND window;  ///< that the pointer rests on
    uintptr_t id;
    RECT place;                          ///< in it; empty: all of it
    // No text and an empty text differ: the first asks the window each time, the second shows
    // nothing.
    std::optional<std::u16string> text;  ///< none: the window is asked

    bool Holds(HWND under, POINT at) const { return under == window && (IsEmpty(place) || IsInside(place, at)); }
};

class Tooltip;
std::vector<Tooltip*>& GetTooltips() {
    // Made at first use and never destroyed, so a tooltip that ends while the program shuts down
    // can still take itself off the list.
    static auto& tooltips = *new std::vector<Tooltip*>;
    return tooltips;
}

class Tooltip : public Control {
public:
    Tooltip() { GetTooltips().push_back(this); }
    ~Tooltip() override { std::erase(GetTooltips(), this); }

    void Follow(HWND under, UINT message, POINT at);

private:
    std::vector<Tool> tools;
    // An index into tools. It stays valid because tools are only ever added, at the end.
    int current = -1;  ///< the tool under the pointer
    UINT delay = UsualDelay;
    bool is_active = true;
    std::u16string text;

    // Starting over with every move is what makes the pointer rest for the whole delay. Without a
    // tool, or when switched off, this merely stops the timer.
    void Wait() {
        KillTimer(window, 1);
        if (current >= 0 && is_active) SetTimer(window, 1, delay, nullptr);
    }
    void Hide() {
        KillTimer(window, 1);
        ShowWindow(window, SW_HIDE);
    }
    std::u16string FindText() const;
    void Show();
    void Paint(HDC dc, const RECT& client) override;
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;
};

const bool HasTooltip = RegisterControl<Tooltip>(u"tooltips_class32", 0);

// The first tool that holds the point wins, in the order they were added.
void Tooltip::Follow(HWND under, UINT message, POINT at) {
    const auto found =
        std::find_if(tools.begin(), tools.end(), [=](const Tool& tool) { return tool.Holds(under, at); });
    const int next = found == tools.end() ? -1 : static_cast<int>(found - tools.begin());
    // A text that can be seen stays where it is while the pointer moves within its tool.
    if (next == current && message == WM_MOUSEMOVE && IsWindowVisible(window)) return;
    const bool pressed = message != WM_MOUSEMOVE;
    if (next != current || pressed) Hide();
    current = next;
    // Who presses knows already what it is for.
    if (!pressed) Wait();
}

// Needs a current tool; Show checks that before the call.
std::u16string Tooltip::FindText() const {
    const Tool& tool = tools[static_cast<size_t>(current)];
    if (tool.text) return *tool.text;
    NMTTDISPINFOW info{{window, tool.id, static_cast<UINT>(TTN_GETDISPINFOW)}, nullptr, {}};
    // The window that is asked may write into the buffer or put a pointer of its own here. Either
    // way the text is copied before the buffer goes.
    info.lpszText = info.szText;
    SendMessageW(tool.window, WM_NOTIFY, tool.id, reinterpret_cast<LPARAM>(&info));
    return info.lpszText ? info.lpszText : u"";
}

void Tooltip::Show() {
    // Timers repeat, so without this the text would be fetched and placed again after each delay.
    KillTimer(window, 1);
    text = current < 0 || !is_active ? u"" : FindText();
    if (text.empty()) return Hide();
    const SIZE needed = Look::Measure(text, -1, GetFont()), screen = GetPresenter().GetScreenSize();
    const int width = needed.cx + 2 * Across, height = needed.cy + 2 * Down;
    const POINT pointer = GetLatestInputState().pointer;
    const int below = pointer.y + BelowPointer;
    // On a screen of 1000 by 768, a text of 200 by 30 at the pointer 900, 750 moves left to 800;
    // below it would end at 770 + 30, so it goes above, to 750 - 30 - 4 = 716. One wider than the
    // screen starts at 0. The focus stays where it was.
    SetWindowPos(window, HWND_TOPMOST, std::max(std::min<int>(pointer.x, screen.cx - width), 0),
                 below + height > screen.cy ? pointer.y - height - Down : below, width, height, SWP_NOACTIVATE);
    ShowWindow(window, SW_SHOWNA);
    Repaint();
}

void Tooltip::Paint(HDC dc, const RECT& client) {
    Look::Fill(dc, client, Look::Line);
    // One pixel of the first fill is left all around as the border.
    Look::Fill(dc, {1, 1, client.right - 1, client.bottom - 1}, Look::Field);
    SetTextColor(dc, Look::Text);
    RECT place{Across, Down, client.right, client.bottom};
    DrawTextW(dc, text.c_str(), -1, &place, DT_NOPREFIX);
}

LRESULT Tooltip::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    switch (message) {
        case TTM_ADDTOOLW: {
            const TOOLINFOW& info = *reinterpret_cast<const TOOLINFOW*>(lparam);
            // With TTF_IDISHWND the id is itself the window of the tool.
            Tool tool{
                info.uFlags & TTF_IDISHWND ? reinterpret_cast<HWND>(info.uId) : info.hwnd, info.uId, info.rect, {}};
            if (info.lpszText != LPSTR_TEXTCALLBACKW) tool.text = info.lpszText ? info.lpszText : u"";
            tools.push_back(std::move(tool));
            return true;
        }
        case TTM_SETDELAYTIME:
            if (wparam == TTDT_INITIAL) delay = static_cast<UINT>(lparam);
            return 0;
        case TTM_ACTIVATE:
            is_active = wparam != 0;
            if (!is_active) Hide();
            return 0;
        case TTM_UPDATE:
            // A visible text is fetched and measured anew at once; otherwise the delay starts
            // over.
            if (IsWindowVisible(window))
                Show();
            else
                Wait();
            return 0;
        case WM_TIMER:
            Show();
            return 0;
    }
    return Control::Handle(message, wparam, lparam);
}

}  // namespace

// The point counts from the client area of the window, as do the places of the tools.
void FollowPointer(HWND window, UINT message, POINT client) {
    // Showing a text asks its window, which may end any of them.
    const std::vector<Tooltip*> tooltips = GetTooltips();
    for (Tooltip* const tooltip : tooltips) tooltip->Follow(window, message, client);
}
