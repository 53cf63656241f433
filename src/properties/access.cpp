#include "properties/access.h"

#include "foundation/handle.h"

#include <algorithm>

namespace {

/// Which objects a range of numbers belongs to.
struct Family {
    int32_t first, last;
    bool (*get)(void* handle, int32_t id, QmPropExchange& value);
    bool (*put)(void* handle, int32_t id, const QmPropExchange& value);
};

bool GetEntityProp(void* handle, int32_t id, QmPropExchange& value) {
    const auto* entity = KwFromHandle<QmDbEntity>(handle, TagEntity);
    return entity && entity->GetTypedProp(id, value);
}
bool PutEntityProp(void* handle, int32_t id, const QmPropExchange& value) {
    auto* entity = KwFromHandle<QmDbEntity>(handle, TagEntity);
    return entity && entity->PutTypedProp(id, value);
}

constexpr Family Families[] = {
    {3001, 4999, GetEntityProp, PutEntityProp},
};

}  // namespace

static const Family* FindFamily(int32_t id) {
    const auto found = std::find_if(std::begin(Families), std::end(Families),
                                    [=](const Family& family) { return family.first <= id && id <= family.last; });
    return found == std::end(Families) ? nullptr : found;
}

bool GetPropById(void* handle, int32_t id, QmPropExchange& value) {
    value.Clear();
    const Family* family = FindFamily(id);
    return family && family->get(handle, id, value);
}

bool PutPropById(void* handle, int32_t id, const QmPropExchange& value) {
    const Family* family = FindFamily(id);
    return family && family->put(handle, id, value);
}
