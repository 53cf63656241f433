// border.h: what every call of a host passes on its way into the engine; cmake/border.cmake puts it there.
#pragma once

#include "foundation/lifetime.h"
#include "foundation/memory.h"

#include <type_traits>

#define MORVELANT_EXPORT __attribute__((visibility("default")))

/// Answers 0 when memory runs out, and when the call's own object has been deleted from a callback.
template <class Call>
auto KwGuarded(Call call) {
    using Result = decltype(call());
    const KwFrame frame;
    if constexpr (std::is_void_v<Result>) {
        KwWithMemory(call);
    } else {
        const Result result = KwWithMemory(call);
        return frame.HasLostObject() ? Result() : result;
    }
}
