// compress.h: compressed data inside drawings.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

/// Empty only for no data; a little longer than it where there is nothing to gain.
std::vector<uint8_t> KwCompress(const std::vector<uint8_t>& data, int level = 6);

/// The size of the data once decompressed; -1 when it is damaged or larger than the capacity.
int64_t KwUncompress(void* out, size_t capacity, const void* data, size_t size);
