// edit.cpp: fields that are typed into, of one line or several.
#include "platform/controls/control.h"
#include "platform/controls/edit_text.h"
#include "platform/screen/clipboard.h"
#include "platform/screen/presenter.h"

namespace {

constexpr UINT BlinkTime = 530;
constexpr uintptr_t BlinkTimer = 1;
constexpr int WheelLines = 3, WheelNotch = 120;

// The keys that a field with ES_INPLACE hands to its parent and does not act on.
constexpr bool EndsEditing(WPARAM key) {
    return key == VK_RETURN || key == VK_ESCAPE || key == VK_TAB || key == VK_UP || key == VK_DOWN;
}

// The text and its selection, from anchor to caret, live in EditText; lines holds offsets into
// that text and is stale after a change of text, font or width until LayOut has run. Edits by
// keys, clipboard and ChooseValue all go through Type, which checks whether they are allowed,
// replaces the selection, reports to the parent and brings the caret into sight.
class Edit : public Control {
public:
    std::u16string GetValue() const override { return text.Get(); }
    // Selects everything so that Type replaces it. A field that is read-only or disabled thus
    // keeps its text, and the parent is told as if a person had typed.
    void ChooseValue(std::u16string_view value) override {
        text.Select(0, text.Get().size());
        Type(value, false);
    }

private:
    struct Line {
        size_t begin, end;  ///< without what ends it
    };

    EditText text;
    // Never empty outside of LayOut, which adds at least one line even for an empty text; FindLine
    // and the painting count on it.
    std::vector<Line> lines = {{0, 0}};
    int scroll = 0;   ///< pixels across
    int top = 0;      ///< the first line to be seen
    int column = -1;  ///< where Up and Down stay below each other, in pixels
    size_t limit = 0x7FFFFFFF;
    bool is_changed = false, is_blinked_off = false;

    bool IsMemo() const { return GetStyle() & ES_MULTILINE; }
    bool CanType() const { return !(GetStyle() & ES_READONLY) && IsEnabled(); }
    // Hides the function of the same name that measures a RECT, which is why that one is called as
    // ::GetWidth here.
    int GetWidth(size_t from, size_t to) const {
        return Look::Measure(std::u16string_view(text.Get()).substr(from, to - from), -1, GetFont()).cx;
    }
    int GetLineHeight() const { return Look::Measure(u"", -1, GetFont()).cy; }
    /// Where text may stand. In a frame it keeps away from it.
    RECT GetInside() const;
    // Rounded down, but at least 1, so that paging moves on even in a field lower than one line.
    int GetVisibleLines() const { return std::max(GetHeight(GetInside()) / GetLineHeight(), 1); }

    void LayOut();
    size_t FindLine(size_t at) const;
    size_t FindPosition(POINT point) const;
    size_t FindInLine(const Line& line, int x) const;
    void ShowCaret();
    void ScrollTo(int line);

    void Report();
    void Type(std::u16string_view value, bool is_typed);
    void Move(size_t to, bool select);
    void MoveLines(int count, bool select);
    void Blink(bool restart);

    bool HandleKey(WPARAM key);
    void HandleCharacter(char16_t character);
    void PaintLine(HDC dc, const Line& line, int x, int y) const;
    void Paint(HDC dc, const RECT& client) override;
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;
};

// ---- Where everything stands

RECT Edit::GetInside() const {
    const RECT client = GetClient();
    const bool framed = GetStyle() & WS_BORDER;
    // Only a framed memo keeps away from the top and bottom; a single line is centred by Paint.
    const int across = framed ? Look::Padding - 1 : 1, down = IsMemo() && framed ? Look::Padding - 2 : 0;
    return {client.left + across, client.top + down, client.right - across, client.bottom - down};
}

void Edit::LayOut() {
    const std::u16string_view all = text.Get();
    const int width = ::GetWidth(GetInside());
    lines.clear();
    size_t begin = 0;
    while (IsMemo()) {
        const size_t end = std::min(all.find_first_of(u"\r\n", begin), all.size());
        const std::u16string_view rest = all.substr(begin, end - begin);
        // With ES_AUTOHSCROLL lines are not wrapped but scrolled across, so all of the rest counts
        // as fitting.
        const size_t room = GetStyle() & ES_AUTOHSCROLL ? rest.size() : Look::Fit(rest, width, GetFont());
        if (room < rest.size()) {
            // Between words, or where a word is too long for a line.
            const size_t space = rest.rfind(u' ', room);
            // For "one two three" with room for 9 characters, the last space at or before 9 is at
            // 7: the line is "one two", and the next begins at 8, behind the space. Without a
            // space at least one character is taken, or a very narrow field would loop here for
            // ever.
            const size_t count = space == rest.npos ? std::max<size_t>(room, 1) : space;
            lines.push_back({begin, begin + count});
            begin += count + (space != rest.npos);
            continue;
        }
        lines.push_back({begin, end});
        if (end == all.size()) break;
        // A text that ends with a line end gets one more, empty line, where the caret can stand.
        begin = text.GetNext(end);
    }
    if (!IsMemo()) lines.push_back({0, all.size()});
    if (!IsMemo() || !(GetStyle() & WS_VSCROLL)) return;
    SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE | SIF_DISABLENOSCROLL, 0, static_cast<int>(lines.size()) - 1,
                    static_cast<UINT>(GetVisibleLines())};
    SetScrollInfo(window, SB_VERT, &info, true);
}

size_t Edit::FindLine(size_t at) const {
    // Searches from the end for the last line that does not begin behind the position. With lines
    // from 0 to 7 and 8 to 13, position 7 is the end of the first and 8 the start of the second.
    size_t line = lines.size() - 1;
    while (line && lines[line].begin > at) --line;
    return line;
}

size_t Edit::FindInLine(const Line& line, int x) const {
    const std::u16string_view shown = std::u16string_view(text.Get()).substr(line.begin, line.end - line.begin);
    const size_t before = line.begin + Look::Fit(shown, x, GetFont());
    const size_t behind = std::min(text.GetNext(before), line.end);
    // Takes the nearer edge of the character under x. If it reaches from 10 to 18, x = 13 gives
    // the place before it and x = 15 the one behind. Beyond the end of the line both are the end.
    return x - GetWidth(line.begin, before) < GetWidth(line.begin, behind) - x ? before : behind;
}

size_t Edit::FindPosition(POINT point) const {
    const RECT inside = GetInside();
    int line = 0;
    if (IsMemo()) {
        // Above and below, the text goes on.
        const int height = GetLineHeight(), y = point.y - inside.top;
        line = top + (y < 0 ? -1 : y / height);
    }
    const size_t found = static_cast<size_t>(std::clamp(line, 0, static_cast<int>(lines.size()) - 1));
    return FindInLine(lines[found], point.x - inside.left + scroll);
}

void Edit::ScrollTo(int line) {
    // The last page stays full: with 20 lines and 6 of them visible, top is at most 14.
    top = std::clamp(line, 0, std::max(static_cast<int>(lines.size()) - GetVisibleLines(), 0));
    SCROLLINFO info{sizeof info, SIF_POS | SIF_DISABLENOSCROLL, 0, 0, 0, top};
    if (GetStyle() & WS_VSCROLL) SetScrollInfo(window, SB_VERT, &info, true);
    Repaint();
}

void Edit::ShowCaret() {
    const size_t line = FindLine(text.caret);
    if (IsMemo()) {
        const int at = static_cast<int>(line), visible = GetVisibleLines();
        ScrollTo(std::clamp(top, at - visible + 1, at));
        // Wrapped lines fit the width, so there is nothing to scroll across.
        if (!(GetStyle() & ES_AUTOHSCROLL)) return;
    }
    const int x = GetWidth(lines[line].begin, text.caret), room = ::GetWidth(GetInside()) - 1;
    // A few letters beyond the caret stay in sight.
    const int more = std::min(room / 4, 30);
    if (x < scroll) scroll = std::max(x - more, 0);
    // With a room of 100, more is 25; a caret at 150 sets scroll to 75, and the caret is then seen
    // at 75 with 25 pixels free behind it.
    if (x > scroll + room) scroll = x - room + more;
    // Nothing is gained by empty room behind the end.
    scroll = std::clamp(scroll, 0, std::max(GetWidth(lines[line].begin, lines[line].end) - room, 0));
    Repaint();
}

// ---- What changes

/// The window's own text follows, and the parent hears of it.
void Edit::Report() {
    // Goes straight to the default procedure: a WM_SETTEXT sent to the window would end up in
    // Handle, which calls Report again.
    DefWindowProcW(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text.Get().c_str()));
    // Lines are laid out before the parent is told, as its handler may send messages that need
    // them. It may also end the window, so callers check IsWindow before they go on.
    LayOut();
    Notify(EN_UPDATE);
    Repaint();
    Notify(EN_CHANGE);
}

void Edit::Type(std::u16string_view value, bool is_typed) {
    // All or nothing: a text that is too long is refused, not cut. What is selected makes room, so
    // with a limit of 10 and 10 characters, 3 of them selected, 3 new ones still fit.
    if (!CanType() || text.Get().size() - text.GetSelected().size() + value.size() > limit) return;
    if (!IsMemo()) value = value.substr(0, value.find_first_of(u"\r\n"));
    // Nothing to insert and nothing to remove, so nobody is told of a change.
    if (value.empty() && text.caret == text.anchor) return;
    text.Replace(value, is_typed);
    is_changed = true;
    column = -1;
    Report();
    if (!IsWindow(window)) return;
    ShowCaret();
    Blink(true);
}

void Edit::Move(size_t to, bool select) {
    // The anchor stays when selecting; otherwise it goes along with the caret and the selection is
    // empty.
    text.Select(select ? text.anchor : to, to);
    column = -1;
    ShowCaret();
    Blink(true);
}

void Edit::MoveLines(int count, bool select) {
    const size_t line = FindLine(text.caret);
    // The first move notes the pixel position and later ones keep it: from 80 through a line only
    // 20 wide, the caret comes back to 80 in the next long line.
    const int x = column < 0 ? GetWidth(lines[line].begin, text.caret) : column;
    const int next = std::clamp(static_cast<int>(line) + count, 0, static_cast<int>(lines.size()) - 1);
    Move(FindInLine(lines[static_cast<size_t>(next)], x), select);
    // Set after Move, which has just reset it.
    column = x;
}

/// Without a screen nobody sees it, and nothing should keep a loop awake.
void Edit::Blink(bool restart) {
    if (!HasFocus() || !GetPresenter().HasScreen()) return;
    // A restart shows the caret at once and begins the interval anew, so it stays visible while
    // somebody types or moves.
    is_blinked_off = !restart && !is_blinked_off;
    if (restart) SetTimer(window, BlinkTimer, BlinkTime, nullptr);
    Repaint();
}

bool Edit::HandleKey(WPARAM key) {
    const bool shift = GetKeyState(VK_SHIFT) < 0, control = GetKeyState(VK_CONTROL) < 0, memo = IsMemo();
    const size_t caret = text.caret, size = text.Get().size();
    // Refers into lines and is valid only until the next LayOut, so it must not be used after an
    // edit.
    const Line& line = lines[FindLine(caret)];
    const bool selected = text.caret != text.anchor;
    // An existing selection is what gets removed; only without one does the key decide how far to
    // go.
    const auto remove = [&](size_t to) {
        if (!selected) text.Select(caret, to);
        Type(u"", false);
        return true;
    };
    const auto move = [&](size_t to) { return Move(to, shift), true; };
    switch (key) {
        case VK_LEFT:
            // Left and Right alone drop a selection and go to its edge: with 3 to 7 selected, Left
            // leads to 3 and Right to 7.
            if (selected && !shift && !control) return move(text.GetFirst());
            return move(control ? text.GetWordStart(caret) : text.GetPrevious(caret));
        case VK_RIGHT:
            if (selected && !shift && !control) return move(text.GetLast());
            return move(control ? text.GetNextWord(caret) : text.GetNext(caret));
        case VK_HOME:
            return move(control ? 0 : line.begin);
        case VK_END:
            return move(control ? size : line.end);
        case VK_UP:
        case VK_DOWN:
            // In a single line the key is left unused, and WM_KEYDOWN passes it to the parent.
            if (!memo) return false;
            MoveLines(key == VK_UP ? -1 : 1, shift);
            return true;
        case VK_PRIOR:
        case VK_NEXT:
            if (!memo) return false;
            MoveLines(GetVisibleLines() * (key == VK_PRIOR ? -1 : 1), shift);
            return true;
        case VK_DELETE:
            if (shift) return SendMessageW(window, WM_CUT, 0, 0), true;
            return remove(control ? text.GetNextWord(caret) : text.GetNext(caret));
        case VK_BACK:
            // Alone, it comes as a character.
            return control && remove(text.GetWordStart(caret));
        case VK_INSERT:
            if (control || shift) SendMessageW(window, control ? WM_COPY : WM_PASTE, 0, 0);
            return true;
    }
    if (!control) return false;
    switch (key) {
        case 'A':
            text.Select(0, size);
            // ShowCaret is not called, so the view stays where it was.
            Repaint();
            return true;
        case 'C':
            return SendMessageW(window, WM_COPY, 0, 0), true;
        case 'X':
            return SendMessageW(window, WM_CUT, 0, 0), true;
        case 'V':
            return SendMessageW(window, WM_PASTE, 0, 0), true;
        case 'Z':
            return SendMessageW(window, WM_UNDO, 0, 0), true;
    }
    return false;
}

void Edit::HandleCharacter(char16_t character) {
    if (character == VK_BACK) {
        // Without a selection, the character before the caret is selected first, and Type then
        // removes it like any other selection.
        if (text.caret == text.anchor) text.Select(text.caret, text.GetPrevious(text.caret));
        Type(u"", false);
    } else if (character == VK_RETURN) {
        if (IsMemo() && GetStyle() & ES_WANTRETURN) Type(u"\r\n", true);
    } else if (character >= u' ' && character != 0x7F) {
        // Control characters, such as those that come with Ctrl+C, do not get here; HandleKey has
        // already dealt with their keys.
        Type({&character, 1}, true);
    }
}

// ---- What it looks like

void Edit::PaintLine(HDC dc, const Line& line, int x, int y) const {
    const int length = static_cast<int>(line.end - line.begin);
    const char16_t* const shown = text.Get().data() + line.begin;
    SetTextColor(dc, IsEnabled() ? Look::Text : Look::DimText);
    TextOutW(dc, x, y, shown, length);
    // A selected line end is seen as a little room behind the line.
    const size_t from = std::max(text.GetFirst(), line.begin), to = std::min(text.GetLast(), line.end);
    // from equals to where only the end of this line is selected, as with an empty line in the
    // middle of a selection; it still gets the 4 pixels. When from is greater, the selection does
    // not touch the line.
    if (!HasFocus() || from > to || text.GetFirst() == text.GetLast()) return;
    const int left = x + GetWidth(line.begin, from);
    const int right = x + GetWidth(line.begin, to) + (text.GetLast() > line.end ? 4 : 0);
    SaveDC(dc);
    IntersectClipRect(dc, left, y, right, y + GetLineHeight());
    Look::Fill(dc, {left, y, right, y + GetLineHeight()}, Look::Accent);
    SetTextColor(dc, Look::AccentText);
    // The whole line is drawn again from the same x and clipped to the selection, so letters do
    // not shift when the selection grows.
    TextOutW(dc, x, y, shown, length);
    RestoreDC(dc, -1);
}

void Edit::Paint(HDC dc, const RECT& client) {
    Look::Fill(dc, client, CanType() ? Look::Field : Look::Face);
    const RECT inside = GetInside();
    const int height = GetLineHeight();
    const int y = IsMemo() ? inside.top : inside.top + (GetHeight(inside) - height) / 2;
    // Keeps text that is scrolled across out of the margins at the sides.
    IntersectClipRect(dc, inside.left, client.top, inside.right, client.bottom);
    const size_t end = std::min(lines.size(), static_cast<size_t>(top + GetVisibleLines()));
    for (size_t i = static_cast<size_t>(top); i < end; ++i)
        PaintLine(dc, lines[i], inside.left - scroll, y + (static_cast<int>(i) - top) * height);
    if (!HasFocus() || is_blinked_off) return;
    const size_t line = FindLine(text.caret);
    const int x = inside.left - scroll + GetWidth(lines[line].begin, text.caret);
    const int caret = y + (static_cast<int>(line) - top) * height;
    Look::Fill(dc, {x, caret, x + 1, caret + height}, Look::Text);
}

LRESULT Edit::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    const POINT point{GetX(lparam), GetY(lparam)};
    switch (message) {
        case WM_CREATE:
            text.Set(reinterpret_cast<const CREATESTRUCTW*>(lparam)->lpszName
                         ? reinterpret_cast<const CREATESTRUCTW*>(lparam)->lpszName
                         : u"");
            break;
        case WM_SIZE:
        case WM_SETFONT:
            // The base class goes first, since it stores the font that LayOut measures with.
            Control::Handle(message, wparam, lparam);
            LayOut();
            scroll = 0;
            ScrollTo(top);
            return 0;
        case WM_GETDLGCODE: {
            if (GetStyle() & ES_INPLACE) return DLGC_WANTALLKEYS | DLGC_WANTCHARS;
            // IsDialogMessageW sends the pressed key in wparam, so Enter is claimed only while it
            // is the key in question, and Esc still closes the dialog.
            const bool returns = IsMemo() && wparam == VK_RETURN && GetStyle() & ES_WANTRETURN;
            return DLGC_WANTCHARS | DLGC_WANTARROWS | (IsMemo() ? 0 : DLGC_HASSETSEL) |
                   (returns ? DLGC_WANTALLKEYS : 0);
        }
        case WM_SETTEXT: {
            text.Set(reinterpret_cast<const char16_t*>(lparam));
            is_changed = false;
            scroll = top = 0;
            // A single line tells its parent of the new text by EN_UPDATE and EN_CHANGE; a memo
            // takes it without a report.
            if (!IsMemo()) return Report(), true;
            DefWindowProcW(window, message, wparam, lparam);
            LayOut();
            ScrollTo(0);
            return true;
        }
        case WM_SETFOCUS:
            Control::Handle(message, wparam, lparam);
            Blink(true);
            Notify(EN_SETFOCUS);
            return 0;
        case WM_KILLFOCUS:
            KillTimer(window, BlinkTimer);
            is_blinked_off = false;
            Control::Handle(message, wparam, lparam);
            Notify(EN_KILLFOCUS);
            return 0;
        case WM_TIMER:
            Blink(false);
            return 0;
        case WM_LBUTTONDOWN:
            SetFocus(window);
            // With the capture, moves outside of the window still arrive and go on selecting.
            SetCapture(window);
            Move(FindPosition(point), GetKeyState(VK_SHIFT) < 0);
            return 0;
        case WM_LBUTTONDBLCLK:
            // The capture is not taken here, so moving the pointer afterwards leaves the word
            // selected as it is.
            text.SelectWord(FindPosition(point));
            Repaint();
            return 0;
        case WM_MOUSEMOVE:
            if (GetCapture() == window) Move(FindPosition(point), true);
            return 0;
        case WM_LBUTTONUP:
            if (GetCapture() == window) ReleaseCapture();
            return 0;
        case WM_MOUSEWHEEL:
            // Multiplied before dividing, so that parts of a notch count: 120 scrolls 3 lines up,
            // 40 scrolls one.
            ScrollTo(top - WheelLines * HighWord(wparam) / WheelNotch);
            return 0;
        case WM_VSCROLL: {
            const int page = GetVisibleLines(), code = LowWord(wparam);
            if (code == SB_THUMBTRACK || code == SB_THUMBPOSITION) return ScrollTo(HighWord(wparam)), 0;
            // Indexed by the codes from SB_LINEUP (0) to SB_PAGEDOWN (3); codes above that do
            // nothing.
            const int steps[] = {-1, 1, -page, page};
            if (code <= SB_PAGEDOWN) ScrollTo(top + steps[code]);
            return 0;
        }
        case WM_KEYDOWN:
            // The key travels in the code: Enter, which is 13, arrives at the parent as 0x400D.
            if (GetStyle() & ES_INPLACE && EndsEditing(wparam))
                Notify(EN_ENDKEY + static_cast<int>(wparam));
            else if (!HandleKey(wparam) &&
                     ((wparam >= VK_PRIOR && wparam <= VK_DOWN) || wparam == VK_F4 || GetStyle() & ES_READONLY))
                // The list or the window that it belongs to may have a use for it.
                SendMessageW(GetParent(window), message, wparam, lparam);
            return 0;
        case WM_SYSKEYDOWN:
            return SendMessageW(GetParent(window), message, wparam, lparam);
        case WM_CHAR:
            HandleCharacter(static_cast<char16_t>(wparam));
            return 0;
        case WM_COPY:
        case WM_CUT:
            // Without a selection the clipboard keeps what it has.
            if (text.caret == text.anchor) return 0;
            SetClipboardText(text.GetSelected());
            // Type refuses in a read-only field, so cutting only copies there.
            if (message == WM_CUT) Type(u"", false);
            return 0;
        case WM_PASTE: {
            const std::u16string pasted = GetClipboardText();
            // What is marked only goes for a text. One line takes nothing from behind a line's end.
            if (!pasted.empty() && (IsMemo() || pasted.find_first_of(u"\r\n"))) Type(pasted, false);
            return 0;
        }
        case WM_CLEAR:
            Type(u"", false);
            return 0;
        case WM_UNDO:
            // Does not pass through Type, so permission, report and the check of the window are
            // repeated here.
            if (CanType() && text.Undo()) {
                Report();
                if (IsWindow(window)) ShowCaret();
            }
            return 0;
        case EM_GETSEL:
            if (wparam) *reinterpret_cast<DWORD*>(wparam) = static_cast<DWORD>(text.GetFirst());
            if (lparam) *reinterpret_cast<DWORD*>(lparam) = static_cast<DWORD>(text.GetLast());
            // From 3 to 7 gives 0x00070003. The start has only 16 bits here; callers with longer
            // texts need the pointers.
            return static_cast<LRESULT>(text.GetLast() << 16 | (text.GetFirst() & 0xFFFF));
        case EM_SETSEL:
            // A start of -1 drops the selection and leaves the caret in its place.
            if (static_cast<intptr_t>(wparam) < 0)
                text.Select(text.caret, text.caret);
            else
                text.Select(wparam, lparam < 0 ? text.Get().size() : static_cast<size_t>(lparam));
            Repaint();
            return 0;
        case EM_REPLACESEL:
            Type(reinterpret_cast<const char16_t*>(lparam), false);
            return 0;
        case EM_GETMODIFY:
            return is_changed;
        case EM_SETMODIFY:
            is_changed = wparam != 0;
            return 0;
        case EM_LIMITTEXT:
            // 0 lifts the limit. Only Type checks it, so text that is already there or set by
            // WM_SETTEXT may be longer.
            limit = wparam ? wparam : 0x7FFFFFFF;
            return 0;
        case EM_SETREADONLY:
            // CanType reads the style at each call, so this works at once, and the repaint shows
            // the other background.
            SetWindowLongPtrW(window, GWL_STYLE, (GetStyle() & ~ES_READONLY) | (wparam ? ES_READONLY : 0));
            Repaint();
            return true;
    }
    return Control::Handle(message, wparam, lparam);
}

// Its initialiser registers the window class while the library is being loaded.
const bool HasEdit = RegisterControl<Edit>(u"EDIT", CS_DBLCLKS, IDC_IBEAM);

}  // namespace
