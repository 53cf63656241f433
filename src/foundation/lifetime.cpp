#include "foundation/lifetime.h"

#include "foundation/handle.h"
#include "foundation/lasting.h"
#include "foundation/memory.h"

#include <utility>
#include <vector>

static constinit KwLasting<std::vector<CKwHandled*>> Retired;

void KwDelete(CKwHandled* object) {
    if (!object) return;
    KwFrame::EndObject(object);
    if (!KwFrame::IsNested()) {
        delete object;
        return;
    }
    object->Retire();
    // Without memory for that it stays for good: somebody may be reading it.
    KwWithMemory([=] { Retired->push_back(object); });
    KwFrame::retired = true;
}

void KwFrame::FreeRetired() {
    // A destructor may delete further ones.
    while (!Retired->empty())
        for (CKwHandled* object : std::exchange(*Retired, {})) delete object;
    retired = false;
}

bool KwFrame::HasLostObject() const { return object && !KwIsHandle(object, what); }
