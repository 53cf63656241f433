// temporary.h: values that hold only for a while.
#pragma once

#include <utility>

/// Until the end of the block, also when memory runs out meanwhile, the place has another value.
template <class T>
class KwTemporary {
public:
    template <class Value>
    KwTemporary(T& place, Value value) : place(place), before(std::exchange(place, value)) {}
    ~KwTemporary() { place = std::move(before); }
    KwTemporary(const KwTemporary&) = delete;

private:
    T& place;
    T before;
};
