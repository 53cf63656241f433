// handles.h: the tokens that stand for objects of this layer.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

/// Tokens are never pointers, and none is given out twice, whatever it stands for: one that is dead, or of another
/// kind, is known as such.
inline uintptr_t LastToken = 0;

template <class T>
class TokenTable {
public:
    /// Null when there are more than anyone needs.
    void* Add(std::shared_ptr<T> object) {
        if (free_slots.empty() && slots.size() >> SlotBits) return nullptr;
        const size_t slot = free_slots.empty() ? slots.size() : free_slots.back();
        if (free_slots.empty()) {
            slots.emplace_back();
            // Whatever ends needs no memory for it.
            free_slots.reserve(slots.capacity());
        } else {
            free_slots.pop_back();
        }
        slots[slot] = {++LastToken << SlotBits | slot, std::move(object)};
        return reinterpret_cast<void*>(slots[slot].token);
    }
    T* Find(const void* token) const {
        const auto value = reinterpret_cast<uintptr_t>(token);
        const size_t slot = value & ((uintptr_t{1} << SlotBits) - 1);
        return slot < slots.size() && slots[slot].token == value ? slots[slot].object.get() : nullptr;
    }
    std::shared_ptr<T> Share(const void* token) const { return Find(token) ? slots[GetSlot(token)].object : nullptr; }
    bool Remove(const void* token) {
        if (!Find(token)) return false;
        const size_t slot = GetSlot(token);
        const Slot old = std::exchange(slots[slot], Slot());
        free_slots.push_back(slot);
        return true;
    }

private:
    static constexpr int SlotBits = 24;
    struct Slot {
        uintptr_t token = 0;
        std::shared_ptr<T> object;
    };

    static size_t GetSlot(const void* token) {
        return reinterpret_cast<uintptr_t>(token) & ((uintptr_t{1} << SlotBits) - 1);
    }

    std::vector<Slot> slots = std::vector<Slot>(1);
    std::vector<size_t> free_slots;
};
