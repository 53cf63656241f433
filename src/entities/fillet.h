// fillet.h: the rounded corner of two lines.
#pragma once

#include "entities/line.h"

/// Erases the lines for others that end where an arc of that radius joins them, or without one where they meet. False,
/// and nothing changed, when they don't, are too short, or one of them has to stay. The new ones go into `made`.
bool EntFilletLines(QmDbLine& first, QmDbLine& second, double radius, std::vector<QmDbEntity*>& made);
