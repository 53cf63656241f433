// presenter.h: what shows the pictures of top-level windows and brings the input of devices: an X11 screen, or nothing.
#pragma once

#include "morvelant_windows.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A window of the surrounding system, as another toolkit or a window manager knows it; 0 is none.
using NativeWindow = uint64_t;

/// How a top-level window is to be made. It is hidden until Show.
struct PresentedWindow {
    HWND window = nullptr;
    RECT place{};                    ///< on the screen, without what a window manager adds
    HWND owner = nullptr;            ///< the window it stays in front of
    NativeWindow native_parent = 0;  ///< a window of another toolkit that it is a part of
    bool managed = true;             ///< false for menus, lists and tips, which no window manager touches
    bool framed = true;              ///< with a caption and a border around it
    bool modal = false;              ///< its owner waits until it is closed
    bool resizable = true;
    bool topmost = false;
    bool transparent = false;  ///< to the pointer, which finds what lies below
    POINT origin{};            ///< of native_parent on the screen when `place` was reckoned
};

/// Pixels 0x00RRGGBB, the top row first.
struct WindowPicture {
    const uint32_t* pixels = nullptr;
    int width = 0, height = 0;
    int stride = 0;  ///< pixels from one row to the next
};

struct PointerShape {
    int system = 0;           ///< the number of a system cursor, IDC_ARROW and so on; 0 for a shape of its own
    WindowPicture picture{};  ///< 0xAARRGGBB, colours multiplied by alpha; no pixels and no system cursor: no pointer
    POINT hot{};
};

/// Something that happened outside. The window manager takes these one after the other and makes messages of them;
/// injected input has the same form.
struct DeviceEvent {
    enum Kind {
        Exposed,       ///< `area` of the picture has to be shown again
        Moved,         ///< the user or the window manager gave the window the place `area` on the screen
        CloseAsked,    ///< by the user
        Gone,          ///< the foreign window around it was closed
        Activated,     ///< it became the active window
        Deactivated,   ///< it is no longer that
        ScreenLost,    ///< nothing will ever be shown or reported again
        PointerMoved,  ///< from here on, `at` and `held` count
        PointerLeft,   ///< it is over none of our windows
        ButtonDown,    ///< `code` is MK_LBUTTON, MK_RBUTTON or MK_MBUTTON
        ButtonUp,      ///< likewise
        Wheel,         ///< `code` is 120 for a notch away from the user, -120 towards him
        KeyDown,       ///< `code` is the virtual key, as the user's own keyboard layout names it
        KeyUp          ///< likewise
    };
    Kind kind;
    HWND window = nullptr;  ///< top-level; for a pointer that is held captive, the one that holds it
    RECT area{};
    POINT at{};  ///< the pointer, from the top left corner of the window's picture
    int code = 0;
    UINT held = 0;  ///< the MK_ flags of buttons and keys that are down after this event
    bool caps_lock = false;
    bool alt = false;
    bool repeated = false;  ///< KeyDown: the key was down already
    uint16_t scan_code = 0;
    char16_t text[4] = {};  ///< KeyDown: the characters that the layout gives without Ctrl
    uint64_t time = 0;      ///< on the scale of GetTickCount()
};

/// Where top-level windows appear. All calls come from one thread, and none of them may call back.
class Presenter {
public:
    virtual ~Presenter() = default;

    /// Somebody can see the windows, and answer questions.
    virtual bool HasScreen() { return true; }
    virtual SIZE GetScreenSize() = 0;
    /// Where the picture of a framed window can lie and nothing of it, nor of the frame, is hidden by panels.
    virtual RECT GetFreeArea() { return {0, 0, GetScreenSize().cx, GetScreenSize().cy}; }
    /// Where a foreign window lies on the screen; nothing when there is no such window.
    virtual std::optional<POINT> GetOrigin(NativeWindow) { return POINT{}; }

    virtual void Open(const PresentedWindow& window) = 0;
    virtual void Close(HWND window) = 0;
    /// Moves and resizes. What the screen makes of it comes back as Moved only when it differs.
    virtual void Place(HWND window, const RECT& place) = 0;
    virtual void Show(HWND window, bool visible) = 0;
    /// To the front, also when the user has put it away.
    virtual void Raise(HWND window) = 0;
    virtual void SetTitle(HWND window, std::u16string_view title) = 0;
    /// The least size that the user can give the window.
    virtual void SetMinimumSize(HWND window, SIZE size) = 0;
    /// Makes the window the active one, to which keys go. It may be that already. Null: none of ours; a part of a
    /// foreign window gives the keys back to that.
    virtual void Activate(HWND window) = 0;

    /// Shows the part `area` of the picture. The pixels may change as soon as the call returns.
    virtual void Present(HWND window, const WindowPicture& picture, const RECT& area) = 0;
    /// The pointer's shape over our windows.
    virtual void SetPointer(const PointerShape& shape) = 0;
    /// From now on all events of the pointer go to this window, wherever it is; null ends that.
    virtual void HoldPointer(HWND window) = 0;

    /// Other programs get from now on what our clipboard holds, until one of them copies.
    virtual void OwnClipboard() { owns_clipboard = true; }
    virtual bool OwnsClipboard() { return owns_clipboard; }
    /// What another program has copied, by the name of its form. Nothing when it has none in that form.
    virtual std::optional<std::string> ReadClipboard(const std::string&) { return {}; }

    /// Appends what happened. When nothing has, waits for at most `milliseconds`, without end when there is no value.
    /// False when nothing can ever happen, so that waiting without end would be for ever.
    virtual bool Wait(std::optional<int> milliseconds, std::vector<DeviceEvent>& events) = 0;
    /// Something happened already, of which the connection says nothing any more.
    virtual bool HasReports() { return false; }
    /// A file descriptor that becomes readable when something happens; -1 when nothing can.
    virtual int GetConnection() { return -1; }
    virtual NativeWindow GetNativeWindow(HWND) { return 0; }

private:
    bool owns_clipboard = false;
};

/// The presenter in use. Made at the first call: the screen named by DISPLAY, else one without a screen.
Presenter& GetPresenter();
/// Replaces it while no window exists; null: the one for DISPLAY is made again at the next call.
void SetPresenter(std::unique_ptr<Presenter> presenter);

/// Windows live, keep their pictures and have the focus as elsewhere, but nothing is shown and no device reports.
std::unique_ptr<Presenter> MakeOffscreenPresenter();
/// Null when the display cannot be reached.
std::unique_ptr<Presenter> MakeX11Presenter();

/* Defined in windows/message.cpp. */

/// One round of the host's own loop, which ends after that time at the latest. False when there is none.
bool LetHostRun(int milliseconds);
