// make_block.h: blocks that are made of what is selected.
#pragma once

#include "geometry/point.h"

#include <cstdint>
#include <string>

class CDorvaView;
class QmDbBlock;
class QmDbEntity;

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

/// Puts copies of what is selected into a block: a new one, or in place of what was in another one. Null when there is
/// none to be had.
QmDbBlock* CmdMakeBlockFromSelection(QmDbBlock& block, const QmBlockRequest& request, QmDbBlock& space,
                                     QmDbEntity** reference);
/// Whether such a block would contain itself, or is none that can be made anew.
bool CmdSelectionHasBlockRef(const QmDbBlock& block, const QmDbBlock& redefined);
/// Adds what is selected to the display list of a view of its own.
void CmdRegenSelectionPreview(const QmDbBlock& block, CDorvaView& view);
