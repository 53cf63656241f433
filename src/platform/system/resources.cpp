/*
 * Finds a built-in file by walking a table from its first entry to the symbol that marks its end;
 * the view returned points at the built-in bytes, not at a copy.
 */
#include "platform/system/resources.h"

struct BuiltInResource {
    const char* type;
    int64_t id;
    const char* content;
    uint64_t size;
};

// The build writes this table.
extern "C" __attribute__((visibility("hidden"))) const BuiltInResource BuiltInResources[], BuiltInResourcesEnd[];

std::string_view FindResource(std::string_view type, int64_t id) {
    for (const BuiltInResource* resource = BuiltInResources; resource != BuiltInResourcesEnd; ++resource)
        if (resource->id == id && resource->type == type) return {resource->content, resource->size};
    return {};
}
