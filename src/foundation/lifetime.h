// lifetime.h: when objects go that hosts hold handles to, and the guard of every call that comes from a host.
//
// A host may call anything from its callbacks, and so delete what the engine is working on. What is deleted while another
// call of ours is under way leaves its lists at once, and its handle is dead at once; the memory stays until the outermost
// call is over. So a pointer held across a callback can always be read, and only has to be looked up again before it is
// changed.
#pragma once

#include "foundation/object.h"

/// Lives as long as a call from outside: of an exported function, or of a window procedure of ours.
class KwFrame {
public:
    KwFrame() : outer(innermost) { innermost = this; }
    ~KwFrame() {
        innermost = outer;
        if (!outer && retired) FreeRetired();
    }
    KwFrame(const KwFrame&) = delete;

    /// Whether a call runs inside another one.
    static bool IsNested() { return innermost && innermost->outer; }
    /// Whether the object that the call is about has been deleted meanwhile, by another call.
    bool HasLostObject() const;
    /// To be told by a call that deletes its object itself.
    static void EndObject(const void* object) {
        if (innermost && innermost->object == object) innermost->object = nullptr;
    }

private:
    friend bool KwIsHandle(const void* handle, uint64_t what);
    friend void KwDelete(CKwHandled* object);

    static void FreeRetired();

    static inline KwFrame* innermost = nullptr;
    static inline bool retired = false;

    KwFrame* const outer;
    /// The first handle that the call was given, and what it has to be.
    const void* object = nullptr;
    uint64_t what = 0;
};

/// The one way to delete what a host may hold a handle to. Null is nothing.
void KwDelete(CKwHandled* object);
