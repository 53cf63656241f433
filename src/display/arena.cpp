#include "display/arena.h"

#include <algorithm>

void CDispArena::Clear() {
    // Whoever clears twice has not used it in between.
    if (used_blocks == 0) return;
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
        const size_t size = std::max(bytes, blocks.empty() ? 0 : std::min(2 * blocks.back().size, LargestBlock));
        blocks.push_back({std::make_unique_for_overwrite<std::byte[]>(size), size});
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
