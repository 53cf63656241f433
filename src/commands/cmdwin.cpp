/*
 * Shows a history box with a single prompt line below it, both children of one frame window. The
 * object hangs on the frame's user data, where Find and the message handler look it up, and it is
 * deleted when the frame is destroyed. Prompt and input are kept apart, and each change of either
 * writes the joined text to the lower child, which paints itself from it. Keys that reach the
 * frame are passed on to the drawing window.
 */
#include "commands/cmdwin.h"

#include "foundation/handle.h"
#include "foundation/lifetime.h"
#include "foundation/settings.h"
#include "platform/controls/control.h"
#include "view/window.h"

#include <algorithm>

/* The line that is asked now. */

namespace {

class PromptLine : public Control {
    void Paint(HDC dc, const RECT& client) override {
        Look::Fill(dc, client, Look::Field);
        const std::u16string text = GetText();
        RECT place{client.left + 1, client.top, client.right - 1, client.bottom};
        SetTextColor(dc, Look::Text);
        // Whoever types more than there is room for sees the end of it.
        const bool fits = Look::Measure(text, -1, GetFont()).cx <= place.right - place.left;
        // Aligned to the right, a text that is too long loses its beginning instead of its end.
        // DT_NOPREFIX shows an ampersand as typed.
        DrawTextW(dc, text.c_str(), -1, &place, (fits ? DT_LEFT : DT_RIGHT) | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    }
};

// Runs during static initialisation, so the class is known before a constructor creates a window
// of it by the same name.
const bool HasPromptLine = RegisterControl<PromptLine>(u"WClassCmdLine");

constexpr char16_t FrameClass[] = u"WClassCmdFrame";

}  // namespace

/* The window. */

QmCmdwin* QmCmdwin::Create(HWND parent, const RECT& place) {
    KnowWindowClass(FrameClass, HandleFrame);
    const HWND frame =
        CreateWindowExW(0, FrameClass, u"", WS_CHILD | WS_VISIBLE, place.left, place.top, place.right - place.left,
                        place.bottom - place.top, parent, nullptr, nullptr, nullptr);
    return frame ? new QmCmdwin(frame) : nullptr;
}

QmCmdwin::QmCmdwin(HWND frame) : CKwHandled(SignCmdwin), frame(frame) {
    // Messages sent while the frame was being created found no object here and went to the default
    // handling.
    SetWindowLongPtrW(frame, GWLP_USERDATA, reinterpret_cast<intptr_t>(this));
    if (!Settings->command_font.empty())
        own_font = CreateFontW(Settings->command_font_size, 0, 0, 0, 400, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0,
                               Settings->command_font.c_str());
    // The stock font is not put into own_font, as the destructor deletes what is there.
    const HGDIOBJ font = own_font ? own_font : GetStockObject(DEFAULT_GUI_FONT);
    line_height = Look::Measure(u"", -1, font).cy + 3;
    const auto add = [=](const char16_t* class_name, DWORD style) {
        const HWND made = CreateWindowExW(WS_EX_STATICEDGE, class_name, u"", WS_CHILD | WS_VISIBLE | style, 0, 0, 0, 0,
                                          frame, nullptr, nullptr, nullptr);
        SendMessageW(made, WM_SETFONT, reinterpret_cast<WPARAM>(font), 0);
        return made;
    };
    history = add(u"EDIT", WS_VSCROLL | ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN | ES_READONLY);
    line = add(u"WClassCmdLine", 0);
    // Both children start with no size. This needs their handles and the line height, so it comes
    // after them.
    LayOut();
    SetPrompt();
}

QmCmdwin::~QmCmdwin() { DeleteObject(own_font); }

QmCmdwin* QmCmdwin::Find(HWND frame) { return reinterpret_cast<QmCmdwin*>(GetWindowLongPtrW(frame, GWLP_USERDATA)); }

LRESULT QmCmdwin::HandleFrame(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    const KwFrame call;
    if (QmCmdwin* const cmdwin = Find(window)) {
        if (message == WM_SIZE) cmdwin->LayOut();
        if (message == WM_KEYDOWN) ViewWndTakeKey(ViewFindWndOfLine(window), cmdwin->history, wparam, lparam);
        if (message == WM_DESTROY) {
            // Cleared before the object goes, because the frame still gets messages after
            // WM_DESTROY, and those must find nothing.
            SetWindowLongPtrW(window, GWLP_USERDATA, 0);
            KwDelete(cmdwin);
        }
    }
    return DefWindowProcW(window, message, wparam, lparam);
}

void QmCmdwin::LayOut() const {
    RECT client{};
    GetClientRect(frame, &client);
    // The prompt line keeps its height and the history gets the rest: 100 pixels with a line of 20
    // leave 80. In a frame lower than the line the history shrinks to 0.
    const int width = client.right, height = client.bottom, above = std::max(height - line_height, 0);
    if (width <= 0 || height <= 0) return;
    MoveWindow(history, 0, 0, width, above, true);
    MoveWindow(line, 0, above, width, line_height, true);
    ShowEnd();
}

/* What it shows. */

static constexpr size_t MaxText = 250, MaxLine = 255;

void QmCmdwin::SetPrompt(std::u16string_view text) {
    prompt = CutText(text, MaxText);
    // Clearing the input also writes the new prompt to the window.
    SetInput({});
}

void QmCmdwin::SetInput(std::u16string_view text) {
    input = CutText(text, MaxText);
    SetWindowTextW(line, GetLine().c_str());
}

// Two parts of 250 and the space make up to 501 characters, so the joined text is cut once more.
std::u16string QmCmdwin::GetLine() const { return std::u16string(CutText(prompt + u' ' + input, MaxLine)); }

void QmCmdwin::SetHistory(const std::u16string& text) {
    SetWindowTextW(history, text.c_str());
    ShowEnd();
}

// The high word is the position to scroll to. The largest positive 16-bit number stands for the
// end of the text.
void QmCmdwin::ShowEnd() const { SendMessageW(history, WM_VSCROLL, SB_THUMBPOSITION | INT16_MAX << 16, 0); }

void QmCmdwin::Show(bool on) {
    visible = on;
    ShowWindow(frame, on ? SW_SHOW : SW_HIDE);
}
