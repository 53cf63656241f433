// x11_keys.h: the keys of an X11 display: which is where, what the user's own layout writes, what is held down.
#pragma once

#include "platform/screen/input_keys.h"
#include "platform/screen/x11_display.h"

#include <string>

class X11Keys {
public:
    explicit X11Keys(X11Display& x11);
    ~X11Keys();
    X11Keys(const X11Keys&) = delete;

    /// The MK_ flags of a state that came with an event.
    static UINT GetHeld(unsigned state);
    /// Turns a key event into a report. False for keys that mean nothing to us.
    bool Read(XKeyEvent& key, DeviceEvent& event);
    /// The keys that are down go up unseen: somebody else has the keyboard.
    void Forget();

private:
    X11Display& x11;
    const Window input;  ///< never shown; what is typed before a letter is complete belongs to it
    XIM method = nullptr;
    XIC context = nullptr;
    uint8_t down[256]{};  ///< as which virtual key each went down
    bool caps_lock = false;

    int GetCode(const XKeyEvent& key, const KeyPosition& position) const;
    std::u16string ReadText(XKeyEvent& key, KeySym& symbol);
    bool IsDown(int virtual_key) const;
};
