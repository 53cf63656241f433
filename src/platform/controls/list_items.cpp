#include "platform/controls/list_items.h"

#include <algorithm>

const ListItem* ListItems::Get(int64_t item) const {
    return item < 0 || item >= GetCount() ? nullptr : &all[static_cast<size_t>(item)];
}

int ListItems::Find(std::u16string_view text) const {
    const auto found = std::find_if(all.begin(), all.end(), [=](const ListItem& item) { return item.text == text; });
    return found == all.end() ? -1 : static_cast<int>(found - all.begin());
}

std::optional<LRESULT> ListItems::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    const ListItem* const item = Get(static_cast<int32_t>(wparam));
    switch (message) {
        case LB_ADDSTRING:
            all.push_back({lparam ? reinterpret_cast<const char16_t*>(lparam) : u"", 0});
            return GetCount() - 1;
        case LB_RESETCONTENT:
            all.clear();
            selected = -1;
            return 0;
        case LB_GETCOUNT:
            return GetCount();
        case LB_GETCURSEL:
            return selected;
        case LB_SETCURSEL:
            selected = item ? static_cast<int>(wparam) : -1;
            return selected;
        case LB_GETTEXTLEN:
            return item ? static_cast<LRESULT>(item->text.size()) : LB_ERR;
        case LB_GETTEXT:
            if (!item) return LB_ERR;
            std::copy_n(item->text.c_str(), item->text.size() + 1, reinterpret_cast<char16_t*>(lparam));
            return static_cast<LRESULT>(item->text.size());
        case LB_GETITEMDATA:
            return item ? item->data : LB_ERR;
        case LB_SETITEMDATA:
            if (!item) return LB_ERR;
            all[wparam].data = lparam;
            return 0;
    }
    return {};
}
