// memory.cpp: the memory blocks that hosts and the engine hand to each other.
#include "morvelant_windows.h"

#include <cstdlib>
#include <memory>
#include <unordered_map>

namespace {

struct Free {
    void operator()(void* memory) const { std::free(memory); }
};

struct Block {
    std::unique_ptr<void, Free> memory;
    size_t size;
    int locks;
};

/// Never destroyed: hosts may free their blocks from their last exit handlers.
auto& Blocks() {
    static auto& blocks = *new std::unordered_map<HGLOBAL, Block>;
    return blocks;
}

Block* Find(HGLOBAL block) {
    const auto found = Blocks().find(block);
    return found == Blocks().end() ? nullptr : &found->second;
}

}  // namespace

HGLOBAL GlobalAlloc(UINT flags, size_t size) {
    // An empty block has a place of its own, too.
    void* const memory = std::calloc(size ? size : 1, 1);
    if (!memory) return nullptr;
    // The handle of a fixed block is its memory. Others get odd numbers, which no memory begins at; small ones are taken
    // for errors by some.
    static uintptr_t last = 0xFFF;
    const HGLOBAL handle = flags & GMEM_MOVEABLE ? reinterpret_cast<HGLOBAL>(last += 2) : memory;
    Blocks()[handle] = {std::unique_ptr<void, Free>(memory), size, 0};
    return handle;
}

void* GlobalLock(HGLOBAL handle) {
    Block* const block = Find(handle);
    if (!block) return nullptr;
    ++block->locks;
    return block->memory.get();
}

BOOL GlobalUnlock(HGLOBAL handle) {
    Block* const block = Find(handle);
    return block && block->locks > 0 && --block->locks > 0;
}

size_t GlobalSize(HGLOBAL handle) {
    const Block* const block = Find(handle);
    return block ? block->size : 0;
}

HGLOBAL GlobalFree(HGLOBAL handle) { return Blocks().erase(handle) ? nullptr : handle; }
