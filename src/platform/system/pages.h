// pages.h: memory for what there can be a million of.
#pragma once

#include <cstddef>
#include <cstdint>

#include <sys/mman.h>

/// For memory that is used from one end to the other: in pages of 2 MB, where there are any. Else the system is called for
/// every 4 KB that are used for the first time.
inline void UseLargePages(void* memory, size_t bytes) {
    constexpr uintptr_t page = 1 << 12, large = 1 << 21;
    const uintptr_t start = reinterpret_cast<uintptr_t>(memory) & ~(page - 1);
    if (bytes >= large) madvise(reinterpret_cast<void*>(start), bytes, MADV_HUGEPAGE);
}
