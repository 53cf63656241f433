// startup.cpp: the counted start and shut-down of the engine.
#include "foundation/engine.h"
#include "foundation/hotkeys.h"
#include "foundation/language.h"

#include "morvelant.h"

// The first use of the state would fill it in as well, but by then the host may have changed its current folder.
__attribute__((constructor)) static void OnLoad() { KwEngine(); }

int32_t qmInitialize() {
    if (++KwEngine().start_count > 1) return 0;
    KwSetDefaultHotKeys();
    KwSetDefaultAliases();
    return 1;
}

int32_t qmUninitialize(int32_t save) {
    uint32_t& count = KwEngine().start_count;
    if (count == 0) return 0;
    return --count == 0;
}
