#include "foundation/remembered.h"

#include <vector>

static constinit KwLasting<std::vector<void (*)()>> Forgetters;

void KwOnForget(void (*forget)()) { Forgetters->push_back(forget); }

void KwForgetAll() {
    for (const auto forget : *Forgetters) forget();
}
