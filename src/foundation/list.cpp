/*
 * Chains elements through their own next and prev fields, so an element can stand in one list at a
 * time. Insertions and moves go through Unlink and LinkAfter, which keep head, tail and count in
 * step and leave the cursor to their callers. Deleting unlinks first and then hands the element to
 * KwDelete, which may put off freeing it.
 */
#include "foundation/list.h"

#include "foundation/lifetime.h"

#include <algorithm>
#include <vector>

void CKwList::Unlink(CKwObject* item) {
    (item->prev ? item->prev->next : head) = item->next;
    (item->next ? item->next->prev : tail) = item->prev;
    item->next = item->prev = nullptr;
    --count;
}

void CKwList::LinkAfter(CKwObject* item, CKwObject* before) {
    item->prev = before;
    item->next = before ? before->next : head;
    (item->next ? item->next->prev : tail) = item;
    (before ? before->next : head) = item;
    ++count;
}

CKwObject* CKwList::Append(CKwObject* item) {
    LinkAfter(item, tail);
    return cursor = item;
}

CKwObject* CKwList::Prepend(CKwObject* item) {
    LinkAfter(item, nullptr);
    return cursor = item;
}

CKwObject* CKwList::FindById(uint64_t id) const {
    for (CKwObject* item = head; item; item = item->next)
        if (item->id == id) return item;
    return nullptr;
}

uint64_t CKwList::GetMaxId() const {
    uint64_t most = 0;
    for (const CKwObject* item = head; item; item = item->next) most = std::max(most, item->id);
    return most;
}

void CKwList::DeleteAll() {
    while (tail) {
        CKwObject* last = tail;
        Unlink(last);
        KwDelete(last);
    }
    cursor = nullptr;
}

uint32_t CKwList::DeleteById(uint64_t id) {
    uint32_t deleted = 0;
    for (CKwObject *item = head, *after; item; item = after) {
        // Read ahead, because Unlink clears the next pointer of the element.
        after = item->next;
        if (item->id != id) continue;
        Unlink(item);
        KwDelete(item);
        ++deleted;
    }
    cursor = head;
    return deleted;
}

bool CKwList::DeleteItem(CKwObject* item) {
    // Those who delete many begin at either end.
    CKwObject *found = head, *back = tail;
    // Both pointers step together, so back is valid as long as found is. If back meets the element
    // first, found stands on some other one; only its not being null counts.
    for (; found && found != item && back != item; back = back->prev) found = found->next;
    cursor = nullptr;
    if (!found) return false;
    cursor = item->next ? item->next : item->prev;
    Unlink(item);
    KwDelete(item);
    return true;
}

bool CKwList::DeleteLast() {
    if (!tail) return false;
    CKwObject* last = tail;
    if (cursor == last) cursor = last->prev;
    Unlink(last);
    KwDelete(last);
    return true;
}

void CKwList::SwapWithPrev(CKwObject* item) {
    CKwObject* before = item->prev;
    if (!before) return;
    Unlink(item);
    // With A B C, moving C takes it out and links it behind A: A C B.
    LinkAfter(item, before->prev);
}

void CKwList::Sort(Compare compare, bool (*fixed)(const CKwObject*)) {
    std::vector<CKwObject*> items;
    for (CKwObject* item = head; item; item = item->next) items.push_back(item);

    const auto is_fixed = [=](const CKwObject* item) { return fixed && fixed(item); };
    // The arguments are swapped: a goes first only if b before a would be out of order. An answer
    // of 0 leaves both where they are.
    const auto before = [=](CKwObject* a, CKwObject* b) { return compare(b, a) >= 1; };
    for (auto run = items.begin(); run != items.end();) {
        const auto end = std::find_if(run, items.end(), is_fixed);
        std::stable_sort(run, end, before);
        // Steps over the fixed element. With F fixed, C B F D A becomes B C F A D.
        run = end == items.end() ? end : end + 1;
    }

    SetOrder(items);
}

void CKwList::SetOrder(const std::vector<CKwObject*>& items) {
    // The old links need no clearing, since LinkAfter overwrites both. An element missing from the
    // vector would drop out undeleted.
    head = tail = nullptr;
    count = 0;
    for (CKwObject* item : items) LinkAfter(item, tail);
}

bool CKwList::MoveToTail(CKwObject* item) {
    if (!item) return false;
    if (item == tail) return true;
    Unlink(item);
    LinkAfter(item, tail);
    cursor = item;
    return true;
}

bool CKwList::MoveToHead(CKwObject* item) {
    if (!item) return false;
    if (item == head) return true;
    Unlink(item);
    LinkAfter(item, nullptr);
    cursor = item;
    return true;
}

bool CKwList::MoveAfter(CKwObject* item, CKwObject* other) {
    if (!item || !other || item == other) return false;
    // An element already in place answers false here, but true in MoveToTail and MoveToHead.
    if (other->next == item) return false;
    Unlink(item);
    LinkAfter(item, other);
    cursor = item;
    return true;
}

bool CKwList::MoveBefore(CKwObject* item, CKwObject* other) {
    if (!item || !other || item == other) return false;
    if (other->prev == item) return false;
    Unlink(item);
    LinkAfter(item, other->prev);
    cursor = item;
    return true;
}
