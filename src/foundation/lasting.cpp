/*
 * Chains objects in the order they were made and deletes from the newest back, including those
 * that destructors make meanwhile.
 */
#include "foundation/lasting.h"

#include <utility>

static constinit KwLastingBase* last_made = nullptr;

void KwLastingBase::Keep(void* made, void (*how)(void*)) {
    object = made;
    destroy = how;
    made_before = std::exchange(last_made, this);
}

void KwLastingBase::DeleteAll() {
    while (KwLastingBase* last = last_made) {
        last_made = last->made_before;
        last->destroy(std::exchange(last->object, nullptr));
    }
}
