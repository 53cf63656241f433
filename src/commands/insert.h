// insert.h: how blocks are inserted: remembered from one insertion to the next.
#pragma once

#include "commands/dialogs.h"
#include "entities/block_ref.h"
#include "foundation/remembered.h"

/// What the dialog of an insertion edits.
struct QmInsertChoice : QmInsertion {
    /// Serial number of the block.
    int32_t inserted = 0;
    double z = 0;
    /// What the user points at on the screen; bits of `QmOnScreen`. The values above count for the rest.
    uint32_t on_screen = PlaceOnScreen;
    bool is_uniform = false;
    bool explode = false;
};

struct QmInsertSettings : QmInsertChoice {
    /// Handles of the block to insert and of the reference that came last. Either may be gone by now.
    void* block = nullptr;
    void* last_reference = nullptr;
};

/// One for all drawings.
extern KwRemembered<QmInsertSettings> InsertSettings;
