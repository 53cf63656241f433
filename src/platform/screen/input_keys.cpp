/*
 * Translates between virtual keys, places on the keyboard and characters, based on one table of a
 * US keyboard. FindKey and FindKeyAt search it from the top by virtual key or by Linux code.
 * GetKeyByText names a key by what the user's own layout writes there and falls back to the place,
 * while GetKeyCharacter goes the other way, from a virtual key to the US character. The table is
 * constant, so calls do not depend on each other.
 */
#include "platform/screen/input_keys.h"

#include "morvelant_windows.h"

/// The 5 of the numeric pad without Num Lock; the key beside the left Shift that most keyboards outside the US have.
enum { VK_CLEAR = 0x0C, VK_OEM_102 = 0xE2 };

// The order of the rows matters where a virtual key occurs twice: Return, Control, Shift and Menu
// have two places, and FindKey gives the upper row. Linux codes occur once. Up to Linux code 88
// the low byte of the scan code is the same number; after that the two differ. Rows that end early
// have no characters.
static const KeyPosition Keys[] = {
    {VK_ESCAPE, 0x01, 1, 27, 27},
    {'1', 0x02, 2, '1', '!'},
    {'2', 0x03, 3, '2', '@'},
    {'3', 0x04, 4, '3', '#'},
    {'4', 0x05, 5, '4', '$'},
    {'5', 0x06, 6, '5', '%'},
    {'6', 0x07, 7, '6', '^'},
    {'7', 0x08, 8, '7', '&'},
    {'8', 0x09, 9, '8', '*'},
    {'9', 0x0A, 10, '9', '('},
    {'0', 0x0B, 11, '0', ')'},
    {VK_OEM_MINUS, 0x0C, 12, '-', '_'},
    {VK_OEM_PLUS, 0x0D, 13, '=', '+'},
    {VK_BACK, 0x0E, 14, 8, 8},
    {VK_TAB, 0x0F, 15, 9, 9},
    {'Q', 0x10, 16, 'q', 'Q'},
    {'W', 0x11, 17, 'w', 'W'},
    {'E', 0x12, 18, 'e', 'E'},
    {'R', 0x13, 19, 'r', 'R'},
    {'T', 0x14, 20, 't', 'T'},
    {'Y', 0x15, 21, 'y', 'Y'},
    {'U', 0x16, 22, 'u', 'U'},
    {'I', 0x17, 23, 'i', 'I'},
    {'O', 0x18, 24, 'o', 'O'},
    {'P', 0x19, 25, 'p', 'P'},
    {VK_OEM_4, 0x1A, 26, '[', '{'},
    {VK_OEM_6, 0x1B, 27, ']', '}'},
    {VK_RETURN, 0x1C, 28, 13, 13},
    {VK_CONTROL, 0x1D, 29},
    {'A', 0x1E, 30, 'a', 'A'},
    {'S', 0x1F, 31, 's', 'S'},
    {'D', 0x20, 32, 'd', 'D'},
    {'F', 0x21, 33, 'f', 'F'},
    {'G', 0x22, 34, 'g', 'G'},
    {'H', 0x23, 35, 'h', 'H'},
    {'J', 0x24, 36, 'j', 'J'},
    {'K', 0x25, 37, 'k', 'K'},
    {'L', 0x26, 38, 'l', 'L'},
    {VK_OEM_1, 0x27, 39, ';', ':'},
    {VK_OEM_7, 0x28, 40, '\'', '"'},
    {VK_OEM_3, 0x29, 41, '`', '~'},
    {VK_SHIFT, 0x2A, 42},
    {VK_OEM_5, 0x2B, 43, '\\', '|'},
    {'Z', 0x2C, 44, 'z', 'Z'},
    {'X', 0x2D, 45, 'x', 'X'},
    {'C', 0x2E, 46, 'c', 'C'},
    {'V', 0x2F, 47, 'v', 'V'},
    {'B', 0x30, 48, 'b', 'B'},
    {'N', 0x31, 49, 'n', 'N'},
    {'M', 0x32, 50, 'm', 'M'},
    {VK_OEM_COMMA, 0x33, 51, ',', '<'},
    {VK_OEM_PERIOD, 0x34, 52, '.', '>'},
    {VK_OEM_2, 0x35, 53, '/', '?'},
    {VK_SHIFT, 0x36, 54},
    {VK_MULTIPLY, 0x37, 55, '*', '*'},
    {VK_MENU, 0x38, 56},
    {VK_SPACE, 0x39, 57, ' ', ' '},
    {VK_CAPITAL, 0x3A, 58},
    {VK_F1, 0x3B, 59},
    {VK_F1 + 1, 0x3C, 60},
    {VK_F1 + 2, 0x3D, 61},
    {VK_F1 + 3, 0x3E, 62},
    {VK_F1 + 4, 0x3F, 63},
    {VK_F1 + 5, 0x40, 64},
    {VK_F1 + 6, 0x41, 65},
    {VK_F1 + 7, 0x42, 66},
    {VK_F1 + 8, 0x43, 67},
    {VK_F1 + 9, 0x44, 68},
    {VK_NUMLOCK, 0x145, 69},
    {VK_NUMPAD0 + 7, 0x47, 71, '7', '7', VK_HOME},
    {VK_NUMPAD0 + 8, 0x48, 72, '8', '8', VK_UP},
    {VK_NUMPAD0 + 9, 0x49, 73, '9', '9', VK_PRIOR},
    {VK_SUBTRACT, 0x4A, 74, '-', '-'},
    {VK_NUMPAD0 + 4, 0x4B, 75, '4', '4', VK_LEFT},
    {VK_NUMPAD0 + 5, 0x4C, 76, '5', '5', VK_CLEAR},
    {VK_NUMPAD0 + 6, 0x4D, 77, '6', '6', VK_RIGHT},
    {VK_ADD, 0x4E, 78, '+', '+'},
    {VK_NUMPAD0 + 1, 0x4F, 79, '1', '1', VK_END},
    {VK_NUMPAD0 + 2, 0x50, 80, '2', '2', VK_DOWN},
    {VK_NUMPAD0 + 3, 0x51, 81, '3', '3', VK_NEXT},
    {VK_NUMPAD0, 0x52, 82, '0', '0', VK_INSERT},
    {VK_DECIMAL, 0x53, 83, '.', '.', VK_DELETE},
    {VK_OEM_102, 0x56, 86},
    {VK_F1 + 10, 0x57, 87},
    {VK_F1 + 11, 0x58, 88},
    {VK_RETURN, 0x11C, 96, 13, 13},
    {VK_CONTROL, 0x11D, 97},
    {VK_DIVIDE, 0x135, 98, '/', '/'},
    {VK_MENU, 0x138, 100},
    {VK_HOME, 0x147, 102},
    {VK_UP, 0x148, 103},
    {VK_PRIOR, 0x149, 104},
    {VK_LEFT, 0x14B, 105},
    {VK_RIGHT, 0x14D, 106},
    {VK_END, 0x14F, 107},
    {VK_DOWN, 0x150, 108},
    {VK_NEXT, 0x151, 109},
    {VK_INSERT, 0x152, 110},
    {VK_DELETE, 0x153, 111},
    {VK_PAUSE, 0x45, 119},
    {VK_F1 + 12, 0x64, 183},
    {VK_F1 + 13, 0x65, 184},
    {VK_F1 + 14, 0x66, 185},
    {VK_F1 + 15, 0x67, 186},
    {VK_F1 + 16, 0x68, 187},
    {VK_F1 + 17, 0x69, 188},
    {VK_F1 + 18, 0x6A, 189},
    {VK_F1 + 19, 0x6B, 190},
    {VK_F1 + 20, 0x6C, 191},
    {VK_F1 + 21, 0x6D, 192},
    {VK_F1 + 22, 0x6E, 193},
    {VK_F1 + 23, 0x76, 194},
};

// Looks at `key` alone, not at `unlocked`: VK_HOME finds the key of the cursor block, and
// VK_CLEAR, which has no row of its own, gives null.
const KeyPosition* FindKey(int virtual_key) {
    for (const KeyPosition& key : Keys)
        if (key.key == virtual_key) return &key;
    return nullptr;
}

// Codes between the rows, such as 70, give null.
const KeyPosition* FindKeyAt(int linux_code) {
    for (const KeyPosition& key : Keys)
        if (key.linux_code == linux_code) return &key;
    return nullptr;
}

// The range holds the digits and the signs for reckoning. Enter and Num Lock on the pad lie
// outside it, as Enter shares its virtual key with the main one.
bool KeyPosition::IsOnNumericPad() const { return key >= VK_NUMPAD0 && key <= VK_DIVIDE; }

int GetKeyByText(const KeyPosition& position, char16_t plain, char16_t shifted) {
    // Some layouts have the digits where Shift is needed.
    if (shifted >= u'0' && shifted <= u'9') return shifted;
    // The search below would not find it: in the table + is the shifted sign of VK_OEM_PLUS, and
    // plain only on the numeric pad, which is passed over.
    if (plain == u'+') return VK_OEM_PLUS;
    // On a German layout the key at the place of Y writes z and so becomes 'Z'. Rows without a
    // character have 0, and control characters and the space are left to the place, hence the test
    // against u' '.
    for (const KeyPosition& other : Keys)
        if (other.plain == plain && plain > u' ' && !other.IsOnNumericPad()) return other.key;
    // These are named by their signs, and another key may write them.
    const bool by_sign = position.key >= VK_OEM_PLUS && position.key <= VK_OEM_PERIOD;
    // The range is plus, comma, minus and period. The German ß lies at the place of minus; it must
    // not pass for VK_OEM_MINUS, which another key there writes, and becomes KeyOfText. Keys
    // outside the range, such as VK_OEM_1, keep the name of their place.
    return by_sign ? KeyOfText : position.key;
}

char16_t GetKeyCharacter(int virtual_key, bool shift, bool caps_lock) {
    const KeyPosition* const key = FindKey(virtual_key);
    if (!key) return 0;
    const bool letter = virtual_key >= 'A' && virtual_key <= 'Z';
    // Caps Lock turns Shift around, but for letters alone: 'A' with both gives a, and '1' with
    // Caps Lock stays 1. Num Lock plays no part, so the numeric pad gives its digits.
    return shift != (letter && caps_lock) ? key->shifted : key->plain;
}
