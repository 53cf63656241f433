// resources.h: files that are built into the library. resources/table.txt names them.
#pragma once

#include <cstdint>
#include <string_view>

/// The content of a file by its type, as "BINARY", and id; empty when there is none. A 0 byte follows the last one.
std::string_view FindResource(std::string_view type, int64_t id);
