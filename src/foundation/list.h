// list.h: the doubly linked list that owns its elements and whose order means something.
#pragma once

#include "foundation/object.h"

#include <vector>

/// Every way of removing an element deletes it, as lifetime.h tells. Elements given to the list must not be in another one.
class CKwList {
public:
    CKwObject* head = nullptr;
    CKwObject* tail = nullptr;
    /// Where an iteration or the last operation stands.
    CKwObject* cursor = nullptr;

    /// Answers 1 or more when the two, the earlier one first, are out of order.
    using Compare = int32_t (*)(CKwObject* earlier, CKwObject* later);

    CKwList() = default;
    CKwList(const CKwList&) = delete;
    CKwList& operator=(const CKwList&) = delete;
    virtual ~CKwList() { DeleteAll(); }

    CKwObject* Append(CKwObject* item);
    CKwObject* Prepend(CKwObject* item);

    uint32_t GetCount() const { return count; }
    CKwObject* FindById(uint64_t id) const;
    uint64_t GetMaxId() const;

    void DeleteAll();
    uint32_t DeleteById(uint64_t id);
    uint32_t DeleteWithoutId() { return DeleteById(0); }
    bool DeleteItem(CKwObject* item);
    bool DeleteLast();

    void SwapWithPrev(CKwObject* item);
    /// Equal elements keep their order. Elements that `fixed` names keep their place, and the runs between them are
    /// sorted each for itself.
    void Sort(Compare compare, bool (*fixed)(const CKwObject* item) = nullptr);
    void Retire() {
        for (CKwObject* item = head; item; item = item->next) item->Retire();
    }
    /// Takes all elements, each once, in their new order.
    void SetOrder(const std::vector<CKwObject*>& items);
    bool MoveToTail(CKwObject* item);
    bool MoveToHead(CKwObject* item);
    bool MoveAfter(CKwObject* item, CKwObject* other);
    bool MoveBefore(CKwObject* item, CKwObject* other);

protected:
    /// Takes an element out without deleting it; the cursor stays as it is.
    void Unlink(CKwObject* item);
    /// Puts an unlinked element behind `before`, or first when that is null.
    void LinkAfter(CKwObject* item, CKwObject* before);

private:
    uint32_t count = 0;
};
