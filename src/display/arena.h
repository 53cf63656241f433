// arena.h: memory for the many small objects of a display list, which all go at once.
#pragma once

#include <cstddef>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>
#include <vector>

/// Nothing made in it is ever destroyed, so its objects own nothing.
class CDispArena {
public:
    void* Take(size_t bytes) {
        bytes = (bytes + 7) & ~size_t{7};
        if (bytes > left) return TakeSlowly(bytes);
        void* place = next;
        next += bytes;
        left -= bytes;
        return place;
    }
    template <class T, class... Args>
    T* Make(Args&&... args) {
        return new (Take(sizeof(T))) T(std::forward<Args>(args)...);
    }
    template <class T>
    T* MakeArray(size_t count) {
        static_assert(std::is_trivially_copyable_v<T>);
        return new (Take(count * sizeof(T))) T[count]();
    }
    /// Holds on to the memory for the next use.
    void Clear();

private:
    static constexpr size_t LargestBlock = 1 << 20;
    struct Block {
        std::unique_ptr<std::byte[]> bytes;
        size_t size;
    };

    void* TakeSlowly(size_t bytes);

    std::vector<Block> blocks;
    size_t used_blocks = 0;
    std::byte* next = nullptr;
    size_t left = 0;
};
