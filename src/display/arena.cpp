#include "display/arena.h"

#include <algorithm>

void CDispArena::Clear() {
    // Blocks made for one large object are of no use to others.
    std::erase_if(blocks, [](const Block& block) { return block.size != BlockSize; });
    used_blocks = 0;
    next = nullptr;
    left = taken = 0;
}

void* CDispArena::TakeSlowly(size_t bytes) {
    if (bytes > BlockSize / 4) {
        const size_t at = used_blocks++;
        blocks.insert(blocks.begin() + static_cast<ptrdiff_t>(at), {std::make_unique_for_overwrite<std::byte[]>(bytes), bytes});
        taken += bytes;
        return blocks[at].bytes.get();
    }
    if (used_blocks == blocks.size()) blocks.push_back({std::make_unique_for_overwrite<std::byte[]>(BlockSize), BlockSize});
    next = blocks[used_blocks++].bytes.get();
    left = BlockSize;
    taken += BlockSize;
    return Take(bytes);
}
