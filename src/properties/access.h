// access.h: properties of any object by handle and number. The number alone tells what kind of object it has to be.
#pragma once

#include "database/property.h"

/// Clears the value and fills the cells that the property has. False when it has none, or the handle does not fit.
bool GetPropById(void* handle, int32_t id, QmPropExchange& value);
/// False when the property cannot be written or refuses the value.
bool PutPropById(void* handle, int32_t id, const QmPropExchange& value);
