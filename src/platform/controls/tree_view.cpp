/*
 * Keeps a tree as a flat list in which each item is followed by what lies below it, told apart by
 * depth alone. LayOut derives from it the list of items that can be seen, and RowList scrolls and
 * paints those rows; it must run after each change of items or of what is open. Presses, keys and
 * code all choose through Select, which opens what lies above and tells the parent. Names are
 * edited in a small window over the row, and whatever moves rows ends that editing first through
 * EndEdit.
 */
#include "platform/controls/tree_view.h"

#include "platform/controls/cell_editor.h"

#include <utility>

namespace {

// Step is both the indent of a level and the width of the arrow.
constexpr int Step = 16, PictureRoom = 20, EditorId = 102;
constexpr size_t LongestName = 259;
constexpr uintptr_t EditTimer = 1;
constexpr UINT EditDelay = 500;  ///< the second press might be that of a double click

const bool HasTreeView = RegisterControl<TreeView>(TreeView::ClassName);

}  // namespace

// ---- Items

int TreeView::Add(std::u16string_view text, int depth, int picture, intptr_t data) {
    items.push_back({std::u16string(text), depth, picture, data});
    LayOut();
    return static_cast<int>(items.size()) - 1;
}

void TreeView::Clear() {
    // First, while the number of the edited item still means something.
    EndEdit(false);
    items.clear();
    selected = target = -1;
    LayOut();
}

// What lies below an item follows it directly, so the next one tells: of the depths 0, 1, 1, 0
// only the first has inner items.
bool TreeView::HasInner(int item) const {
    const size_t next = static_cast<size_t>(item) + 1;
    return next < items.size() && items[next].depth > Get(item).depth;
}

// The nearest earlier item that is less deep, or -1. With the depths 0, 1, 2, 1 the search from
// the last passes those of depth 2 and 1 and ends at the first.
int TreeView::FindAbove(int item) const {
    int above = item - 1;
    while (above >= 0 && Get(above).depth >= Get(item).depth) --above;
    return above;
}

int TreeView::FindRowOf(int item) const {
    // LayOut fills shown in rising order, which this search needs. A hidden item gives -1, and so
    // does the item -1.
    const auto found = std::lower_bound(shown.begin(), shown.end(), item);
    return found != shown.end() && *found == item ? static_cast<int>(found - shown.begin()) : -1;
}

int TreeView::FindItem(POINT client) const {
    const int row = IsInside(GetClient(), client) ? FindRow(client.y) : -1;
    return row < 0 ? -1 : shown[static_cast<size_t>(row)];
}

void TreeView::LayOut() {
    shown.clear();
    int closed = INT32_MAX;  // what is deeper than this is not to be seen
    for (size_t i = 0; i < items.size(); ++i) {
        // With the depths 0, 1, 2, 0 and the first item closed, closed is 0 and the next two are
        // skipped; the last isn't deeper than 0, so it is shown and sets closed anew.
        if (items[i].depth > closed) continue;
        shown.push_back(static_cast<int>(i));
        closed = items[i].is_open ? INT32_MAX : items[i].depth;
    }
    ScrollTo(top);
}

void TreeView::Expand(int item, bool open) {
    EndEdit(false);
    items[static_cast<size_t>(item)].is_open = open;
    // What is hidden can't be chosen.
    const int row = FindRowOf(item);
    LayOut();
    if (selected >= 0 && FindRowOf(selected) < 0 && row >= 0) Select(item);
}

void TreeView::Select(int item) {
    EndEdit(false);
    for (int above = FindAbove(item); above >= 0; above = FindAbove(above))
        items[static_cast<size_t>(above)].is_open = true;
    const bool is_new = item != std::exchange(selected, item);
    LayOut();
    Show(FindRowOf(item));
    // Last, when rows and choice agree, since the parent may use the tree while it answers.
    // Choosing the same item again tells nothing.
    if (is_new) Tell(TVN_SELCHANGED, item);
}

void TreeView::ShowTarget(int item) {
    target = item;
    Repaint();
}

std::u16string TreeView::GetValue() const { return selected < 0 ? u"" : Get(selected).text; }

// The first item with this text is chosen; without one the choice stays as it is.
void TreeView::ChooseValue(std::u16string_view value) {
    for (size_t i = 0; i < items.size(); ++i)
        if (items[i].text == value) return Select(static_cast<int>(i));
}

LRESULT TreeView::Tell(int code, int item, const char16_t* text, WPARAM key) const {
    // The header is the first member, so the parent can get from it to the whole notice. The
    // notice and its text last only for the call.
    NMTREEVIEW notice{{}, item, text, key};
    return Notify(code, notice.hdr);
}

// ---- Names

void TreeView::EditLabel(int item) {
    EndEdit(false);
    // Opens and scrolls as needed, so that the item has a row for the editor to cover.
    Select(item);
    // The parent may refuse, or end the tree itself while it is asked.
    if (Tell(TVN_BEGINLABELEDIT, item) || !IsWindow(window)) return;
    edited = item;
    const RECT label = GetLabelPlace(FindRowOf(item));
    editor = OpenCellEditor(window, label, EditorId, Get(item).text, LongestName);
}

void TreeView::EndEdit(bool accept) {
    // Even without an editor, since an edit might still be waiting for its timer. This also keeps
    // that timer from repeating once EditLabel has begun.
    KillTimer(window, EditTimer);
    if (!editor) return;
    // Read before the window goes.
    const std::u16string text = GetEditedText(editor);
    const int item = std::exchange(edited, -1);
    // The member is emptied first: destroying an editor with the focus makes it report the loss,
    // and WM_COMMAND then no longer takes it for the current one, so the name isn't ended twice.
    DestroyWindow(std::exchange(editor, nullptr));
    const size_t count = items.size();
    // Whoever hears of it may fill the tree anew.
    if (Tell(TVN_ENDLABELEDIT, item, accept ? text.c_str() : nullptr) && accept && items.size() == count)
        items[static_cast<size_t>(item)].text = text;
    Repaint();
}

// ---- What it looks like

RECT TreeView::GetLabelPlace(int row) const {
    const Item& item = Get(shown[static_cast<size_t>(row)]);
    RECT place = GetRowPlace(row);
    // Room for the levels, the arrow and maybe a picture: at depth 1 with a picture the label
    // starts at 2 * 16 + 20 = 52. The editor opens at the same place.
    place.left += (item.depth + 1) * Step + (item.picture < 0 ? 0 : PictureRoom);
    return place;
}

void TreeView::PaintRow(HDC dc, const RECT& place, int row) {
    const int number = shown[static_cast<size_t>(row)];
    const Item& item = Get(number);
    const COLORREF color = PaintBack(dc, place, number == selected || number == target);
    const int left = place.left + item.depth * Step;
    if (HasInner(number))
        Look::DrawArrow(dc, {left, place.top, left + Step, place.bottom},
                        item.is_open ? Look::Arrow::Down : Look::Arrow::Right, color);
    if (item.picture >= 0 && static_cast<size_t>(item.picture) < pictures.size())
        Look::DrawPicture(dc, {left + Step, place.top, left + Step + 16, place.bottom},
                          pictures[static_cast<size_t>(item.picture)], IsEnabled());
    const RECT label = GetLabelPlace(row);
    Look::DrawLine(dc, {label.left + 1, label.top, label.right - 2, label.bottom}, item.text, color);
}

// ---- What people do

bool TreeView::HandleKey(WPARAM key) {
    // The parent gets the function keys together with the chosen item, and the rows never see
    // them.
    if (key >= VK_F1 && key < VK_F1 + 12) return Tell(TVN_KEYDOWN, selected, nullptr, key), true;
    if (selected < 0 || (key != VK_LEFT && key != VK_RIGHT)) return false;
    // Left closes an open item and otherwise goes to the one above; Right opens a closed one and
    // otherwise goes to its first inner item, which is the next in the list. Both count as handled
    // even when there is nothing to do.
    const bool is_open = HasInner(selected) && Get(selected).is_open;
    if (key == VK_LEFT && is_open)
        Expand(selected, false);
    else if (key == VK_LEFT && FindAbove(selected) >= 0)
        Select(FindAbove(selected));
    else if (key == VK_RIGHT && is_open)
        Select(selected + 1);
    else if (key == VK_RIGHT && HasInner(selected))
        Expand(selected, true);
    return true;
}

void TreeView::Press(POINT at) {
    // Asked before the focus is taken, so that the press which merely brings the focus here
    // doesn't edit a name. Taking it also makes an open editor lose it, which accepts its text.
    const bool had_focus = HasFocus();
    SetFocus(window);
    const int item = FindItem(at);
    if (item < 0) return;
    const int arrow = Get(item).depth * Step;
    // The arrow opens or closes without choosing the item.
    if (HasInner(item) && at.x >= arrow && at.x < arrow + Step) return Expand(item, !Get(item).is_open);
    // Must be known before Select makes every pressed item the chosen one.
    const bool again = item == selected && had_focus && at.x >= GetLabelPlace(FindRowOf(item)).left;
    Select(item);
    // After Select, which would stop the timer through EndEdit.
    if (again && GetStyle() & TVS_EDITLABELS) SetTimer(window, EditTimer, EditDelay, nullptr);
}

LRESULT TreeView::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    const POINT at{GetX(lparam), GetY(lparam)};
    switch (message) {
        case WM_LBUTTONDOWN:
            Press(at);
            return 0;
        case WM_LBUTTONDBLCLK: {
            // The first press may have started the timer, and a double click opens or closes
            // instead of editing.
            KillTimer(window, EditTimer);
            const int item = FindItem(at);
            if (item >= 0 && HasInner(item)) Expand(item, !Get(item).is_open);
            return 0;
        }
        case WM_RBUTTONUP: {
            const int item = FindItem(at);
            if (item >= 0) Tell(NM_RCLICK, item);
            return 0;
        }
        case WM_TIMER:
            if (selected >= 0) EditLabel(selected);
            return 0;
        case WM_COMMAND: {
            const int code = HighWord(wparam);
            if (reinterpret_cast<HWND>(lparam) != editor) return 0;
            if (code == EN_KILLFOCUS) EndEdit(true);
            // Such a code is EN_ENDKEY plus the key that ended the editing: Escape drops the text,
            // other keys accept it.
            if (code > EN_ENDKEY) EndEdit(code != EN_ENDKEY + int{VK_ESCAPE});
            return 0;
        }
        case WM_MOUSEWHEEL:
        case WM_VSCROLL:
        case WM_SIZE:
            // The editor stands at a fixed place and would be left over the wrong row once the
            // rows move.
            EndEdit(false);
            break;
        case WM_KEYDOWN:
            if (HandleKey(wparam)) return 0;
            break;
    }
    return RowList::Handle(message, wparam, lparam);
}
