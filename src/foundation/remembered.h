// remembered.h: what commands and dialogs remember from one run to the next.
#pragma once

#include "foundation/lasting.h"

/// Forgets all of it. For the start of an engine, which begins as if it were the first.
void KwForgetAll();
void KwOnForget(void (*forget)());

/// One value for all drawings. It lives as long as the library, and begins as a new `T` with each start of the engine:
///
///     constinit KwRemembered<std::u16string> Folder;
///     question.folder = *Folder;
template <class T>
class KwRemembered {
public:
    constexpr KwRemembered() = default;
    T& operator*() {
        if (!noted) Note();
        return *value;
    }
    T* operator->() { return &**this; }

private:
    KwLasting<T> value;
    bool noted = false;
    KwRemembered* before = nullptr;
    static inline KwRemembered* last = nullptr;

    void Note() {
        noted = true;
        if (!last)
            KwOnForget([] {
                for (KwRemembered* one = last; one; one = one->before) *one->value = T();
            });
        before = last;
        last = this;
    }
};
