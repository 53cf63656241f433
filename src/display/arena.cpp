#include "display/arena.h"

#include <algorithm>

#include <sys/mman.h>

void CDispArena::Clear() {
    // What the last use did not need, the next one will hardly need either.
    blocks.resize(used_blocks);
    used_blocks = 0;
    next = nullptr;
    left = 0;
}

void* CDispArena::TakeSlowly(size_t bytes) {
    while (used_blocks < blocks.size() && blocks[used_blocks].size < bytes) ++used_blocks;
    if (used_blocks == blocks.size()) {
        // Many lists of objects are short: each block is twice as large as the one before.
        constexpr size_t page = 1 << 12, large = 1 << 21;
        const size_t size = std::max(bytes, blocks.empty() ? 0 : std::min(2 * blocks.back().size, 4 * large));
        blocks.push_back({std::make_unique_for_overwrite<std::byte[]>(size), size});
        // Pages of 2 MB: else the system is called for every 4 KB that are used for the first time.
        const uintptr_t start = reinterpret_cast<uintptr_t>(blocks.back().bytes.get()) & ~(page - 1);
        if (size >= large) madvise(reinterpret_cast<void*>(start), size, MADV_HUGEPAGE);
    }
    const Block& block = blocks[used_blocks++];
    std::byte* const place = block.bytes.get();
    // After a large object the block before it may have more room.
    if (block.size - bytes > left) {
        next = place + bytes;
        left = block.size - bytes;
    }
    return place;
}
