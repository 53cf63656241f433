// file.h: drawings in files and in memory.
#pragma once

#include <cstdint>

/// How many entities were read or written since the file was opened.
extern int32_t EntityProgress;
