// kinds.h: the one table through which entity kinds join the engine.
#pragma once

#include "database/entity.h"

#include <span>

/// A kind of entity: its type code, its name in files and to hosts, the key of what the user reads (see `GetOwnText`), and
/// how one with default values is made.
struct QmEntKind {
    QmEntType type;
    const char16_t *name = nullptr, *key = nullptr;
    /// Null for a kind that files can have, but that is still missing here.
    QmDbEntity* (*create)(QmDbBlock* block) = nullptr;
};

/* Defined in entities/. */

std::span<const QmEntKind> DbGetKinds();
/// Null for a code that no kind has.
const QmEntKind* DbFindKind(uint16_t type);
