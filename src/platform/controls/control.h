// control.h: how a class of controls is made. One control is an object that lives as long as its window:
//
//     class Lamp : public Control {
//         void Paint(HDC dc, const RECT& client) override { Look::Fill(dc, client, Look::Accent); }
//         LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override {
//             if (message == WM_LBUTTONDOWN) return Notify(LN_CLICKED), 0;
//             return Control::Handle(message, wparam, lparam);
//         }
//     };
//     const bool HasLamp = RegisterControl<Lamp>(u"LAMP");
#pragma once

#include "platform/controls/control_messages.h"
#include "platform/graphics/look.h"
#include "platform/windows/window.h"

#include <string>

class Control {
public:
    virtual ~Control() = default;
    /// Null for a window that is no control.
    static Control* Find(HWND window);

    /// What a prepared answer says of it, and changing it so, as a person does: with all that is reported then.
    virtual std::u16string GetValue() const { return GetText(); }
    virtual void ChooseValue(std::u16string_view) {}

protected:
    HWND window = nullptr;
    HGDIOBJ font = nullptr;  ///< null: that of all controls
    bool is_hot = false;     ///< the pointer is over it

    /// All of the client area. The font is selected, and texts have no background.
    virtual void Paint(HDC dc, const RECT& client) = 0;
    /// What it does not handle itself it leaves to this one: the font, painting, and being painted again when text,
    /// focus or anything else that shows has changed. Its window may be gone behind any call; the object is still there.
    virtual LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam);

    DWORD GetStyle() const { return static_cast<DWORD>(GetWindowLongPtrW(window, GWL_STYLE)); }
    int GetId() const { return static_cast<int>(GetWindowLongPtrW(window, GWLP_ID)); }
    std::u16string GetText() const;
    RECT GetClient() const;
    bool HasFocus() const { return GetFocus() == window; }
    /// False also inside of something that is disabled, but not while a dialog keeps the whole window waiting.
    bool IsEnabled() const;
    HGDIOBJ GetFont() const { return font ? font : Look::GetFont(); }
    void Repaint() const { InvalidateRect(window, nullptr, true); }

    /// Tells the parent by WM_COMMAND; or by WM_NOTIFY, with a structure that begins with an NMHDR.
    LRESULT Notify(int code) const;
    LRESULT Notify(int code, NMHDR& header) const;
    /// Lets the parent paint by WM_DRAWITEM; `item` is filled but for kind, window and id.
    void AskToDraw(UINT kind, DRAWITEMSTRUCT item) const;

private:
    friend LRESULT HandleControl(HWND, UINT, WPARAM, LPARAM, Control* (*)());
};

LRESULT HandleControl(HWND window, UINT message, WPARAM wparam, LPARAM lparam, Control* (*make)());
bool RegisterControl(const char16_t* name, WNDPROC procedure, UINT style, int cursor);

/// While the library is loaded. `cursor` is that of a system cursor.
template <class T>
bool RegisterControl(const char16_t* name, UINT style = CS_DBLCLKS, int cursor = IDC_ARROW) {
    return RegisterControl(
        name,
        [](HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
            return HandleControl(window, message, wparam, lparam, []() -> Control* { return new T; });
        },
        style, cursor);
}

inline int GetX(LPARAM point) { return static_cast<int16_t>(point & 0xFFFF); }
inline int GetY(LPARAM point) { return static_cast<int16_t>(point >> 16 & 0xFFFF); }
