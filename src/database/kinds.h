// kinds.h: the one table through which entity kinds join the engine.
#pragma once

#include "database/entity.h"

#include <span>

/// A kind of entity: its type code, its name, and how one with default values is made.
struct QmEntKind {
    QmEntType type;
    const char16_t* name;
    QmDbEntity* (*create)(QmDbBlock* block);
};

std::span<const QmEntKind> DbGetKinds();
/// Null for a code that no kind has.
const QmEntKind* DbFindKind(uint16_t type);

/// Whether entities in files may carry the code; the kind can still be missing here.
bool DbIsKnownCode(uint16_t type);
