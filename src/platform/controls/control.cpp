/*
 * Ties each control window to one object. HandleControl makes the object when WM_NCCREATE arrives,
 * stores it in the window's record and from then on passes messages to its virtual Handle;
 * Control::Handle does what controls have in common and leaves the rest to DefWindowProcW. An
 * object whose window has ended is only put on a list, which the outermost ControlFrame empties,
 * so code further up the stack can still read it.
 */
#include "platform/controls/control.h"

#include "platform/controls/control_frame.h"
#include "platform/windows/window_frame.h"
#include "platform/windows/window_paint.h"

#include <utility>
#include <vector>

bool RegisterControl(const char16_t* name, WNDPROC procedure, UINT style, int cursor) {
    WNDCLASSW made{};
    made.style = style;
    made.lpfnWndProc = procedure;
    // For what dialogs keep.
    made.cbWndExtra = 3 * sizeof(intptr_t);
    made.hCursor = LoadCursorW(nullptr, MAKEINTRESOURCEW(cursor));
    made.lpszClassName = name;
    return RegisterClassW(&made);
}

/// Never destroyed: a host may end its windows from its last exit handlers.
static std::vector<Control*>& Gone = *new std::vector<Control*>;

// The list is swapped for an empty one before anything is deleted: a destructor that ends further
// controls then adds to the new list, not to the one being walked.
ControlFrame::~ControlFrame() {
    if (--depth) return;
    for (Control* const control : std::exchange(Gone, {})) delete control;
}

void ControlFrame::Delete(Control* control) { Gone.push_back(control); }

LRESULT HandleControl(HWND window, UINT message, WPARAM wparam, LPARAM lparam, Control* (*make)()) {
    Control* control = Control::Find(window);
    if (!control) {
        // Messages before WM_NCCREATE and after WM_NCDESTROY find no object and get the default
        // answer.
        if (message != WM_NCCREATE) return DefWindowProcW(window, message, wparam, lparam);
        control = make();
        control->window = window;
        // Stored before Handle runs, so that messages sent from inside WM_NCCREATE find this
        // object and do not make a second one.
        FindWindowRecord(window)->control = control;
    }
    const ControlFrame frame;
    const LRESULT result = control->Handle(message, wparam, lparam);
    // It has a frame of its own, now that it is known.
    WindowRecord* const record = FindWindowRecord(window);
    // The record was looked up again because Handle may have ended the window, and the record with
    // it.
    if (message == WM_NCCREATE && record) LayOutFrame(*record);
    if (message == WM_NCDESTROY) {
        if (record) record->control = nullptr;
        ControlFrame::Delete(control);
    }
    return result;
}

Control* Control::Find(HWND window) {
    const WindowRecord* const record = FindWindowRecord(window);
    return record ? record->control : nullptr;
}

LRESULT Control::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    switch (message) {
        case WM_PAINT: {
            PAINTSTRUCT paint;
            const HDC dc = BeginPaint(window, &paint);
            SelectObject(dc, GetFont());
            SetBkMode(dc, TRANSPARENT);
            Paint(dc, GetClient());
            EndPaint(window, &paint);
            return 0;
        }
        case WM_ERASEBKGND:
            // Claims that the background is done, which avoids flicker; so Paint has to fill the
            // whole client area itself.
            return true;
        case WM_SETFONT:
            font = reinterpret_cast<HGDIOBJ>(wparam);
            if (lparam) Repaint();
            return 0;
        case WM_GETFONT:
            return reinterpret_cast<LRESULT>(font);
        case WM_SETTEXT:
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
        case WM_ENABLE:
            // A list that is edited in has the ring of the focus, too.
            for (WindowRecord* record = FindWindowRecord(window); record && record->control; record = record->parent)
                InvalidateFrame(*record);
            Repaint();
            break;
        case WM_MOUSEMOVE:
            // TME_LEAVE reports just once, so tracking is asked for anew each time the pointer
            // enters.
            if (!is_hot) {
                is_hot = true;
                Repaint();
                TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, window, 0};
                TrackMouseEvent(&track);
            }
            return 0;
        case WM_MOUSELEAVE:
            is_hot = false;
            Repaint();
            return 0;
    }
    return DefWindowProcW(window, message, wparam, lparam);
}

std::u16string Control::GetText() const {
    // The length does not count the closing null, hence the + 1 below: for "Lamp", 4 units are
    // allocated and 5 are offered. The string is then cut to what was really copied.
    std::u16string text(static_cast<size_t>(SendMessageW(window, WM_GETTEXTLENGTH, 0, 0)), u'\0');
    text.resize(static_cast<size_t>(GetWindowTextW(window, text.data(), static_cast<int>(text.size()) + 1)));
    return text;
}

RECT Control::GetClient() const {
    RECT client{};
    GetClientRect(window, &client);
    return client;
}

bool Control::IsEnabled() const {
    const WindowRecord* record = FindWindowRecord(window);
    if (!record) return false;
    // Stops before the topmost window, whose own WS_DISABLED is therefore not looked at.
    for (; record->parent; record = record->parent)
        if (record->style & WS_DISABLED) return false;
    return true;
}

LRESULT Control::Notify(int code) const {
    // The code goes into the upper word, the id into the lower: EN_CHANGE (0x300) from id 5 is
    // 0x03000005.
    return SendMessageW(GetParent(window), WM_COMMAND, static_cast<uint32_t>(code) << 16 | (GetId() & 0xFFFF),
                        reinterpret_cast<LPARAM>(window));
}

LRESULT Control::Notify(int code, NMHDR& header) const {
    header = {window, static_cast<uintptr_t>(GetId()), static_cast<UINT>(code)};
    return SendMessageW(GetParent(window), WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

void Control::AskToDraw(UINT kind, DRAWITEMSTRUCT item) const {
    item.CtlType = kind;
    item.CtlID = static_cast<UINT>(GetId());
    item.hwndItem = window;
    // Whatever font, colour or clipping the parent sets is undone afterwards.
    SaveDC(item.hDC);
    SendMessageW(GetParent(window), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
    RestoreDC(item.hDC, -1);
}
