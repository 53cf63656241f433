// hotkeys.h: the keys that start commands, and the short names that stand for command names.
#pragma once

#include "foundation/lasting.h"
#include "foundation/list.h"

#include <string>
#include <string_view>

enum QmKeyModifiers : int32_t { KeyShift = 1, KeyCtrl = 2 };

struct QmHotKey {
    int32_t command = 0;
    int32_t parameter = 0;
    /// A character in upper case, or else a virtual key.
    int32_t key = 0;
    bool by_character = false;
    int32_t modifiers = 0;
};

struct HotKeyTable {
    static constexpr int32_t MaxCount = 100;

    QmHotKey entries[MaxCount];
    int32_t count = 0;
};

/// One table for all windows.
extern HotKeyTable HotKeys;

void KwClearHotKeyTable();

/// Each replaces the entry for the same key, or adds one; false when the table is full.
bool CmdAddHotKey(int32_t virtual_key, int32_t command);
bool CmdAddCtrlHotKey(int32_t command, char16_t character);

/// Null when no command hangs on the key.
const QmHotKey* FindHotKey(int32_t key, bool by_character, int32_t modifiers);

/// Adds the engine's own hot keys to the table.
void KwSetDefaultHotKeys();

class QmCmdAlias : public CKwObject {
public:
    static constexpr size_t MaxAlias = 7, MaxCommand = 15;

    const std::u16string alias, command;

    /// Cuts both to their longest.
    QmCmdAlias(std::u16string_view alias, std::u16string_view command)
        : alias(alias.substr(0, MaxAlias)), command(command.substr(0, MaxCommand)) {}
};

/// One list for all windows.
extern KwLasting<CKwList> CommandAliasList;

/// Replaces all aliases by the engine's own.
void KwSetDefaultAliases();
