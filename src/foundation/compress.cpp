#include "foundation/compress.h"

#include <zlib.h>

int64_t KwUncompress(void* out, size_t capacity, const void* data, size_t size) {
    uLongf length = capacity;
    const int result = uncompress(static_cast<Bytef*>(out), &length, static_cast<const Bytef*>(data), size);
    return result == Z_OK ? static_cast<int64_t>(length) : -1;
}
