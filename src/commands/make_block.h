// make_block.h: what the user wants when he makes a block of what is selected.
#pragma once

#include "geometry/point.h"

#include <cstdint>
#include <string>

class QmDbBlock;

struct QmBlockRequest {
    enum Objects : uint8_t { Retain, Convert, Delete };

    std::u16string name, description;
    CGePoint base;
    double base_z = 0;
    /// What becomes of the selected entities.
    Objects objects = Convert;
    /// The block that has the name already. It loses what it holds.
    QmDbBlock* redefined = nullptr;
};
