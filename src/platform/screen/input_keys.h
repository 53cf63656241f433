// input_keys.h: the keys of a keyboard, and how they are named.
#pragma once

#include <cstdint>

/// Stands for keys that no keyboard here has, but that write something. Remote desktops make such.
constexpr int KeyOfText = 0xE7;

/// One key of a US keyboard.
struct KeyPosition {
    uint8_t key;         ///< virtual key
    uint16_t scan_code;  ///< as in the key data of messages; 0x100 marks the keys added to the first keyboards
    uint8_t linux_code;  ///< as Linux counts keys; an X11 key code is 8 more
    char16_t plain = 0;  ///< the character, and the one with Shift; 0: none
    char16_t shifted = 0;
    uint8_t unlocked = 0;  ///< numeric pad: the key it is while Num Lock is off

    bool IsOnNumericPad() const;
};

/// Null for a key that no keyboard here has.
const KeyPosition* FindKey(int virtual_key);
/// The key at a place. Both numeric pad and cursor block have their own.
const KeyPosition* FindKeyAt(int linux_code);

/// The virtual key there on the user's own layout, where it writes `plain`, and with Shift `shifted` (0: nothing, or no
/// ASCII). Keys are named by their letter, digit or sign; the place counts where they write none of these.
int GetKeyByText(const KeyPosition& position, char16_t plain, char16_t shifted);

/// The character of a key on a US keyboard, 0 for none.
char16_t GetKeyCharacter(int virtual_key, bool shift, bool caps_lock);
