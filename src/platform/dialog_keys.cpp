/*
 * Goes through the siblings in order and starts the list anew at each WS_GROUP until the control
 * has turned up; the next WS_GROUP then ends it.
 */
#include "platform/dialog_keys.h"

#include "platform/control_messages.h"
#include "platform/window_tree.h"

std::vector<HWND> GetControlGroup(HWND control) {
    const WindowRecord* const record = FindWindowRecord(control);
    std::vector<HWND> group;
    if (!record || !record->parent) return group;
    bool is_inside = false;
    for (const WindowRecord* const other : record->parent->children) {
        if (other->style & WS_GROUP) {
            // With A and C as group starts in A, B, C, D, asking for B gives A and B.
            if (is_inside) break;
            group.clear();
        }
        group.push_back(other->handle);
        is_inside |= other == record;
    }
    return group;
}
