// slider.cpp: a number chosen by pulling a knob along a line.
#include "platform/controls/control.h"
#include "platform/windows/questions.h"

namespace {

// The odd width gives the knob a middle pixel with 5 more on either side, which is why KnobWidth /
// 2 is the distance from an end of the line to the first possible middle.
constexpr int KnobWidth = 11, KnobHeight = 17, TickHeight = 3, Groove = 3;

class Slider : public Control {
public:
    std::u16string GetValue() const override { return ToDecimal(position); }
    // Takes only the digits, so "50 %" gives 50. The limit stops the sum before it can overflow:
    // 999999 is the largest outcome, and MoveTo then brings it into the range. The parent hears of
    // it as if a person had pulled the knob.
    void ChooseValue(std::u16string_view value) override {
        int number = 0;
        for (const char16_t digit : value)
            if (digit >= u'0' && digit <= u'9' && number < 100000) number = number * 10 + digit - u'0';
        MoveTo(number, TB_THUMBPOSITION);
    }

private:
    // least never exceeds most; std::clamp in Set relies on that.
    int least = 0, most = 100, position = 0;
    int tick_step = 0;  ///< 0: no marks below the line

    // The middle of the knob for a value. In a client 211 wide there is room for 200, so 25 of 0
    // to 100 lies at 5 + 200 * 25 / 100 = 55. An empty range would divide by zero and gives the
    // left end instead.
    int GetX(int value) const {
        const int room = GetWidth(GetClient()) - KnobWidth;
        return KnobWidth / 2 + (most > least ? room * (value - least) / (most - least) : 0);
    }
    // The reverse of GetX, rounded to the nearest value: with the same 211 pixels, x = 56 gives
    // (51 * 100 * 2 + 200) / 400 = 26. Beside the line the result leaves the range, and Set brings
    // it back.
    int FindPosition(int x) const {
        const int room = std::max(GetWidth(GetClient()) - KnobWidth, 1);
        return least + ((x - KnobWidth / 2) * (most - least) * 2 + room) / (2 * room);
    }
    // The high word carries the position for the two thumb codes alone; with other codes the
    // parent has to ask by TBM_GETPOS. The window in lparam tells the parent which control speaks.
    void Tell(int code) const {
        const WPARAM what = static_cast<uint32_t>(code <= TB_THUMBTRACK && code >= TB_THUMBPOSITION ? position : 0)
                                << 16 |
                            static_cast<uint32_t>(code);
        SendMessageW(GetParent(window), WM_HSCROLL, what, reinterpret_cast<LPARAM>(window));
    }
    // Tells nobody, so a parent may set the position while it answers a notice without causing
    // another one.
    void Set(int value) {
        position = std::clamp(value, least, most);
        Repaint();
    }
    /// As a person does.
    void MoveTo(int value, int code) {
        const int before = position;
        Set(value);
        // Compared after clamping: pulling on beyond an end sends nothing more.
        if (position != before) Tell(code);
    }
    void Paint(HDC dc, const RECT& client) override;
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;
};

void Slider::Paint(HDC dc, const RECT& client) {
    Look::Fill(dc, client, Look::Face);
    const bool is_enabled = IsEnabled(), is_held = GetCapture() == window;
    // Knob, a gap of one pixel and marks are centred together. In a height of 30 the knob begins
    // at (30 - 17 - 3 - 1) / 2 = 4, and the line runs through 12.
    const int top = (GetHeight(client) - KnobHeight - TickHeight - 1) / 2, middle = top + KnobHeight / 2;
    const COLORREF line = is_enabled ? Look::Line : Look::SoftLine;
    Look::Fill(dc, {KnobWidth / 2, middle - Groove / 2, client.right - KnobWidth / 2, middle + Groove / 2 + 1}, line);
    // Without the test of tick_step a step of 0 would never end.
    for (int value = least; tick_step > 0 && value <= most; value += tick_step) {
        const int x = GetX(value), y = top + KnobHeight + 1;
        Look::Fill(dc, {x, y, x + 1, y + TickHeight}, line);
    }
    const int x = GetX(position) - KnobWidth / 2;
    const COLORREF fill = !is_enabled ? Look::Face : is_held ? Look::Pressed : is_hot ? Look::Hover : Look::Field;
    Look::DrawBox(dc, {x, top, x + KnobWidth, top + KnobHeight}, fill, HasFocus() ? Look::Accent : line,
                  HasFocus() ? 2 : 1);
}

LRESULT Slider::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    // A fifth of the range, but at least 1, or the page keys would stand still in a range such as
    // 0 to 3.
    const int page = std::max((most - least) / 5, 1);
    switch (message) {
        case TBM_GETPOS:
            return position;
        case TBM_SETPOS:
            Set(static_cast<int>(lparam));
            return 0;
        case TBM_SETRANGE:
            least = LowWord(static_cast<uintptr_t>(lparam));
            // Raised to least where the ends come in the wrong order. The position is then clamped
            // anew without a notice.
            most = std::max(HighWord(static_cast<uintptr_t>(lparam)), least);
            Set(position);
            return 0;
        case TBM_SETTICFREQ:
            tick_step = static_cast<int>(wparam);
            Repaint();
            return 0;
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS;
        case WM_LBUTTONDOWN:
            SetFocus(window);
            // Moves keep coming while the pointer is outside, and the capture is also the only
            // sign that the knob is held.
            SetCapture(window);
            MoveTo(FindPosition(::GetX(lparam)), TB_THUMBTRACK);
            return 0;
        case WM_MOUSEMOVE:
            if (GetCapture() == window) MoveTo(FindPosition(::GetX(lparam)), TB_THUMBTRACK);
            break;
        case WM_LBUTTONUP:
            if (GetCapture() != window) return 0;
            ReleaseCapture();
            Repaint();
            Tell(TB_ENDTRACK);
            return 0;
        case WM_KEYDOWN: {
            // In the order of the key codes from VK_PRIOR on, as the key is the index: Page Down
            // is one behind Page Up and takes the second entry.
            const std::pair<int, int> steps[] = {{position - page, TB_PAGEUP},
                                                 {position + page, TB_PAGEDOWN},
                                                 {most, TB_BOTTOM},
                                                 {least, TB_TOP},
                                                 {position - 1, TB_LINEUP},
                                                 {position + 1, TB_LINEDOWN},
                                                 {position + 1, TB_LINEDOWN},
                                                 {position - 1, TB_LINEUP}};
            if (wparam >= VK_PRIOR && wparam <= VK_DOWN) {
                const auto& [value, code] = steps[wparam - VK_PRIOR];
                MoveTo(value, code);
            }
            return 0;
        }
        case WM_KEYUP:
            // Closes what the key began, even if the position stayed the same.
            if (wparam >= VK_PRIOR && wparam <= VK_DOWN) Tell(TB_ENDTRACK);
            return 0;
    }
    return Control::Handle(message, wparam, lparam);
}

const bool HasSlider = RegisterControl<Slider>(u"msctls_trackbar32");

}  // namespace
