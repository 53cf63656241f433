#include "foundation/hotkeys.h"

#include "foundation/command_ids.h"
#include "morvelant_windows.h"

#include <algorithm>

constinit HotKeyTable HotKeys;

void KwClearHotKeyTable() { HotKeys = {}; }

static QmHotKey* Find(int32_t key, bool by_character, int32_t modifiers) {
    QmHotKey* const end = HotKeys.entries + HotKeys.count;
    QmHotKey* const found = std::find_if(HotKeys.entries, end, [=](const QmHotKey& entry) {
        return entry.key == key && entry.by_character == by_character && entry.modifiers == modifiers;
    });
    return found == end ? nullptr : found;
}

static bool Put(const QmHotKey& wanted) {
    QmHotKey* entry = Find(wanted.key, wanted.by_character, wanted.modifiers);
    if (!entry) {
        if (HotKeys.count == HotKeyTable::MaxCount) return false;
        entry = &HotKeys.entries[HotKeys.count++];
    }
    *entry = wanted;
    return true;
}

bool CmdAddHotKey(int32_t virtual_key, int32_t command) { return Put({.command = command, .key = virtual_key}); }

bool CmdAddCtrlHotKey(int32_t command, char16_t character) {
    return Put({.command = command, .key = character, .by_character = true, .modifiers = KeyCtrl});
}

const QmHotKey* FindHotKey(int32_t key, bool by_character, int32_t modifiers) {
    return Find(key, by_character, modifiers);
}

void KwSetDefaultHotKeys() {
    CmdAddCtrlHotKey(IdZoomExtents, u'E');
    CmdAddCtrlHotKey(IdZoomWindow, u'W');
    CmdAddCtrlHotKey(IdSave, u'S');
    CmdAddHotKey(VK_F1, IdHelp);
    CmdAddHotKey(VK_F1 + 1, IdOrthoOn);  // F2
    CmdAddHotKey(VK_F1 + 2, IdOsnapOn);  // F3
    CmdAddHotKey(VK_F1 + 6, IdGridOn);   // F7
    CmdAddHotKey(VK_F1 + 7, IdPolarOn);  // F8
    CmdAddHotKey(VK_F9, IdGridSnapOn);
}

constinit KwLasting<CKwList> CommandAliasList;

void KwSetDefaultAliases() {
    static constexpr std::u16string_view aliases[][2] = {
        {u"Z", u"ZOOM"},      {u"SN", u"SNAP"},     {u"L", u"LINE"},      {u"C", u"CIRCLE"},      {u"A", u"ARC"},
        {u"EL", u"ELLIPSE"},  {u"T", u"TEXT"},      {u"MT", u"MTEXT"},    {u"I", u"INSERT"},      {u"LA", u"LAYER"},
        {u"COL", u"COLOR"},   {u"FC", u"FCOLOR"},   {u"LT", u"LINETYPE"}, {u"LW", u"LINEWEIGHT"}, {u"ST", u"STYLE"},
        {u"B", u"BLOCK"},     {u"E", u"ERASE"},     {u"CO", u"COPY"},     {u"M", u"MOVE"},        {u"RO", u"ROTATE"},
        {u"OPT", u"OPTIONS"}, {u"PLU", u"PLUGINS"}, {u"LIM", u"LIMITS"},  {u"RE", u"REGEN"},      {u"PU", u"PURGE"},
        {u"BEZ", u"BEZIER"},  {u"3DF", u"3DFACE"},
    };
    CommandAliasList->DeleteAll();
    for (const auto& [alias, command] : aliases) CommandAliasList->Append(new QmCmdAlias(alias, command));
}
