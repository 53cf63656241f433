// handle.h: the check that every handle from a host passes before it is used.
#pragma once

#include "foundation/object.h"

/// Whether a host's handle stands for a living object of the kind that `what` names: a `QmClassTag` or a
/// `QmHandleSignature`. The handle may be null, anything else of ours, or one whose object is gone.
bool KwIsHandle(const void* handle, uint64_t what);

/// The object behind a handle, or null when it is of another kind: `KwFromHandle<QmDbEntity>(h, TagEntity)`.
template <class T>
T* KwFromHandle(void* handle, uint64_t what) {
    return KwIsHandle(handle, what) ? static_cast<T*>(static_cast<CKwHandled*>(handle)) : nullptr;
}

/// What a host gets for an object. Null stays null.
inline void* KwToHandle(CKwHandled* object) { return object; }
