// places.cpp: the memory of objects that hosts hold handles to.
#include "foundation/object.h"

#include <array>
#include <new>

#include <sys/mman.h>

// Under the address sanitizer the ordinary allocator tells of every use after the end.
#ifdef __SANITIZE_ADDRESS__
void* CKwHandled::operator new(size_t size) { return ::operator new(size); }
void CKwHandled::operator delete(void* place, size_t) { ::operator delete(place); }
#else

namespace {

/// Places of one size. They hold nothing but such objects and are never given back to the system, so the word behind the
/// virtual table of a dead object stays 0 until another object takes its place.
class Places {
public:
    void* Take(size_t size) {
        if (free) {
            void* place = free;
            free = *static_cast<void**>(place);
            return place;
        }
        if (static_cast<size_t>(end - next) < size) Grow(size);
        void* place = next;
        next += size;
        return place;
    }
    /// The first word, which was the virtual table, leads to the next free place.
    void GiveBack(void* place) {
        *static_cast<void**>(place) = free;
        free = place;
    }

private:
    void Grow(size_t size) {
        constexpr size_t smallest = 1 << 16, largest = 1 << 22;
        // A few objects of a kind take little, and a million of them few calls of the system.
        chunk = chunk < smallest ? smallest : chunk < largest ? chunk * 2 : largest;
        const size_t bytes = chunk < size ? size : chunk;
        void* made = mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        if (made == MAP_FAILED) throw std::bad_alloc();
        // Pages of 2 MB: else the system is called for every 4 KB that are used for the first time.
        if (bytes >= 1 << 21) madvise(made, bytes, MADV_HUGEPAGE);
        next = static_cast<char*>(made);
        end = next + bytes;
    }

    void* free = nullptr;
    char *next = nullptr, *end = nullptr;
    size_t chunk = 0;
};

constexpr size_t Step = 16, Largest = 1 << 15;
constinit std::array<Places, Largest / Step + 1> BySize;

constexpr size_t RoundUp(size_t size) { return (size + Step - 1) / Step * Step; }

}  // namespace

void* CKwHandled::operator new(size_t size) {
    size = RoundUp(size);
    return size > Largest ? ::operator new(size) : BySize[size / Step].Take(size);
}

void CKwHandled::operator delete(void* place, size_t size) {
    size = RoundUp(size);
    size > Largest ? ::operator delete(place) : BySize[size / Step].GiveBack(place);
}

#endif
