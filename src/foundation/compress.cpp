/*
 * Wraps zlib's one-call functions, turning their status into an empty vector or -1.
 */
#include "foundation/compress.h"

#include <zlib.h>

std::vector<uint8_t> KwCompress(const std::vector<uint8_t>& data, int level) {
    // The bound covers the worst case, so data that does not shrink still fits.
    std::vector<uint8_t> packed(compressBound(data.size()));
    uLongf length = packed.size();
    const bool done = !data.empty() && compress2(packed.data(), &length, data.data(), data.size(), level) == Z_OK;
    packed.resize(done ? length : 0);
    return packed;
}

int64_t KwUncompress(void* out, size_t capacity, const void* data, size_t size) {
    // Goes in as the room there is and comes back as the bytes written.
    uLongf length = capacity;
    const int result = uncompress(static_cast<Bytef*>(out), &length, static_cast<const Bytef*>(data), size);
    return result == Z_OK ? static_cast<int64_t>(length) : -1;
}
