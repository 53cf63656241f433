// startup.cpp: the counted start and shut-down of the engine.
#include "morvelant.h"

static int32_t StartCount = 0;

int32_t qmInitialize() { return ++StartCount == 1; }

int32_t qmUninitialize(int32_t save) {
    if (StartCount == 0) return 0;
    return --StartCount == 0;
}
