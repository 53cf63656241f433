// list_items.h: what is in a list, or behind a field that drops one down.
#pragma once

#include "platform/controls/control_messages.h"

#include <optional>
#include <string>
#include <vector>

struct ListItem {
    std::u16string text;
    intptr_t data = 0;
};

struct ListItems {
    std::vector<ListItem> all;
    int selected = -1;

    int GetCount() const { return static_cast<int>(all.size()); }
    const ListItem* GetSelected() const { return Get(selected); }
    /// Null: there is none.
    const ListItem* Get(int64_t item) const;
    /// By its whole text; -1: none.
    int Find(std::u16string_view text) const;

    /// The answer to LB_ADDSTRING and the others up to LB_SETITEMDATA; nothing for other messages.
    std::optional<LRESULT> Handle(UINT message, WPARAM wparam, LPARAM lparam);
};
