#include "foundation/handle.h"

#include "foundation/lifetime.h"

// The word is read without going through the object, which may be gone; the sanitizers would stop at that.
__attribute__((no_sanitize("address", "undefined"))) bool KwIsHandle(const void* handle, uint64_t what) {
    const auto address = reinterpret_cast<uintptr_t>(handle);
    if (!address || address % alignof(CKwHandled)) return false;
    if (static_cast<const volatile uint64_t*>(handle)[1] != what) return false;
    if (KwFrame* frame = KwFrame::innermost; frame && !frame->what) {
        frame->object = handle;
        frame->what = what;
    }
    return true;
}
