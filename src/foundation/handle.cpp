#include "foundation/handle.h"

// The word is read without going through the object, which may be gone; the sanitizers would stop at that.
__attribute__((no_sanitize("address", "undefined"))) bool KwIsHandle(const void* handle, uint64_t what) {
    const auto address = reinterpret_cast<uintptr_t>(handle);
    if (!address || address % alignof(CKwHandled)) return false;
    return static_cast<const volatile uint64_t*>(handle)[1] == what;
}
