// remembered.h: what commands and dialogs remember from one run to the next.
#pragma once

#include "foundation/lasting.h"

#include <cstdint>

/// Changes with each start of the engine, which begins as if it were the first.
inline uint32_t KwEngineStart = 1;

/// One value for all drawings. It lives as long as the library, and begins anew, as `T{first}`, with the engine:
///
///     constinit KwRemembered<std::u16string> Folder;
///     question.folder = *Folder;
template <class T, auto... first>
class KwRemembered {
public:
    constexpr KwRemembered() = default;
    T& operator*() {
        if (start != KwEngineStart) *value = T{first...};
        start = KwEngineStart;
        return *value;
    }
    T* operator->() { return &**this; }

private:
    KwLasting<T> value;
    uint32_t start = 0;
};
