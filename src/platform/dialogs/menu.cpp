/*
 * Keeps popup menus in a table by their handles and lets one entry be chosen, by a prepared answer
 * or on the screen. A submenu is held as a handle in the `id` of its item, and the functions that
 * go through a menu follow it by GetInner. They have no other guard against going round forever
 * than AppendMenuW, which refuses a submenu that would close a circle.
 */
#include "platform/dialogs/menu.h"

#include "platform/dialogs/dialog.h"
#include "platform/graphics/handles.h"
#include "platform/screen/presenter.h"

namespace {

using Menu = std::vector<MenuItem>;

TokenTable<Menu>& GetMenus() {
    // Not deleted at the end, so destructors of other static objects can still reach their menus.
    static auto& menus = *new TokenTable<Menu>;
    return menus;
}

bool IsOpen(HMENU menu, HMENU inside) {
    if (menu == inside) return true;
    if (const Menu* const items = GetMenus().Find(menu))
        for (const MenuItem& item : *items)
            if (item.GetInner() && IsOpen(item.GetInner(), inside)) return true;
    return false;
}

/// A line for each item, as DriveAsked describes them.
void Describe(HMENU menu, size_t depth, std::u16string& out) {
    const Menu* const items = GetMenus().Find(menu);
    if (!items) return;
    for (const MenuItem& item : *items) {
        out.append(depth, u'\t');
        if (!(item.flags & MF_SEPARATOR)) {
            if (!item.GetInner()) out += ToDecimal(static_cast<intptr_t>(item.id));
            if (item.flags & MF_CHECKED) out += u'*';
            if (item.flags & (MF_GRAYED | MF_DISABLED)) out += u'-';
            out += u'\t';
            out += item.text;
        }
        out += u'\n';
        if (item.GetInner()) Describe(item.GetInner(), depth + 1, out);
    }
}

bool CanChoose(HMENU menu, uintptr_t id) {
    const Menu* const items = GetMenus().Find(menu);
    if (!items) return false;
    for (const MenuItem& item : *items) {
        // A greyed item also bars everything in the menu behind it.
        if (!item.CanChoose()) continue;
        if (item.GetInner() ? CanChoose(item.GetInner(), id) : item.id == id) return true;
    }
    return false;
}

}  // namespace

const std::vector<MenuItem>* FindMenuItems(HMENU menu) { return GetMenus().Find(menu); }

HMENU CreatePopupMenu() { return GetMenus().Add(std::make_shared<Menu>()); }

BOOL AppendMenuW(HMENU menu, UINT flags, uintptr_t id, const char16_t* text) {
    Menu* const items = GetMenus().Find(menu);
    if (!items) return false;
    if (flags & MF_POPUP) {
        const HMENU inner = reinterpret_cast<HMENU>(id);
        // Refuses a menu inside itself as well, since IsOpen counts the menu it starts from.
        if (!GetMenus().Find(inner) || IsOpen(inner, menu)) return false;
    }
    items->push_back({flags, id, text && !(flags & MF_SEPARATOR) ? text : u""});
    return true;
}

BOOL DestroyMenu(HMENU menu) {
    // Keeps the items alive after the removal, so that the inner menus can still be found and
    // destroyed.
    const std::shared_ptr<Menu> items = GetMenus().Share(menu);
    if (!GetMenus().Remove(menu)) return false;
    for (const MenuItem& item : *items)
        if (item.GetInner()) DestroyMenu(item.GetInner());
    return true;
}

int TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int, HWND window, const RECT*) {
    if (!GetMenus().Find(menu) || !IsWindow(window)) return 0;
    std::u16string items;
    Describe(menu, 0, items);
    const Answer answer = Ask(ASK_MENU, static_cast<int>(flags), window, u"", items);
    int chosen = answer.prepared || !GetPresenter().HasScreen() ? answer.result : ShowMenu(menu, {x, y}, window);
    // Whatever the source, an unknown, greyed or separator id becomes 0, which posts nothing.
    if (!CanChoose(menu, chosen)) chosen = 0;
    if (flags & TPM_RETURNCMD) return chosen;
    // Only the low 16 bits are posted: 70000 arrives as 4464. TPM_RETURNCMD gives the whole id.
    if (chosen) PostMessageW(window, WM_COMMAND, chosen & 0xFFFF, 0);
    return true;
}
