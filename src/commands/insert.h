// insert.h: how blocks are inserted: remembered from one insertion to the next.
#pragma once

#include "foundation/lasting.h"
#include "geometry/point.h"

struct QmInsertSettings {
    /// Handles of the block to insert and of the reference that came last. Either may be gone by now.
    void* block = nullptr;
    void* last_reference = nullptr;
    CGePoint point;
    double scale_x = 1, scale_y = 1;
    double rotation = 0;
    /// The user points on the screen; else the values above count.
    bool ask_point = true, ask_scale = false, ask_rotation = false;
    bool explode = false;
};

/// One for all drawings.
extern KwLasting<QmInsertSettings> InsertSettings;
