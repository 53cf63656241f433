// offset.h: parallel copies, as hosts and commands ask for them.
#pragma once

#include "database/entity.h"

/// Whether the kind has parallels. Lines have, too, but those who ask offer them anyway.
bool EntIsOffsetType(uint16_t type);

/// Makes the copies, and while the block records, one step that takes them back.
bool EntOffsetWithUndo(QmDbEntity& entity, double distance, std::vector<QmDbEntity*>& made);
