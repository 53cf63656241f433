// memory.h: what happens when memory runs out: the call at hand answers 0, and the host goes on.
#pragma once

#include "foundation/errors.h"

#include <new>
#include <stdexcept>

/// Answers what the call does, or 0 with an error code.
template <class Call>
auto KwWithMemory(Call call) {
    using Result = decltype(call());
    try {
        return call();
    } catch (const std::bad_alloc&) {
        LastErrorCode = ErrMemory;
    } catch (const std::length_error&) {
        // A size that no memory has room for.
        LastErrorCode = ErrMemory;
    }
    return Result();
}
