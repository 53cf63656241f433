// property.cpp: hosts read and write the properties of every object by number.
#include "api/arguments.h"
#include "foundation/lasting.h"
#include "foundation/text.h"
#include "properties/access.h"

#include "morvelant.h"

#include <cstring>
#include <new>

/// Keeps the last text for the host.
static KwLasting<QmPropExchange> Value;

static QmPropExchange& Read(void* object, int32_t id) {
    GetPropById(object, id, *Value);
    return *Value;
}

int32_t qmPropGetBool(void* object, int32_t id) { return Read(object, id).flag; }
int32_t qmPropGetInt(void* object, int32_t id) { return Read(object, id).number; }
void* qmPropGetHandle(void* object, int32_t id) { return Read(object, id).handle; }
double qmPropGetFloat(void* object, int32_t id) { return Read(object, id).real; }

const char16_t* qmPropGetStr(void* object, int32_t id) {
    std::u16string& text = Read(object, id).text;
    text.resize(CutText(text, QmPropExchange::MaxText).size());
    return text.c_str();
}

int32_t qmPropGetStrA(void* object, int32_t id, char* buffer, int32_t size) {
    const std::string text = ToUtf8(qmPropGetStr(object, id));
    if (!buffer || size <= 0) return 0;
    size_t length = std::min(text.size(), static_cast<size_t>(std::min(size - 1, 4095)));
    // Half a character would be none.
    while (length && length < text.size() && (text[length] & 0xC0) == 0x80) --length;
    std::memset(buffer, 0, size);
    std::memcpy(buffer, text.data(), length);
    return static_cast<int32_t>(length);
}

/// Objects may tell the host of the change, which then reads further values.
template <class T>
static int32_t Write(void* object, int32_t id, QmPropExchange::Cell cell, T QmPropExchange::*member, const T& given) {
    QmPropExchange value;
    value.cell = cell;
    value.*member = given;
    try {
        return PutPropById(object, id, value);
    } catch (const std::bad_alloc&) {
        // Hosts may ask for more room for their data than there is.
        return 0;
    }
}

int32_t qmPropPutBool(void* object, int32_t id, int32_t value) {
    return Write(object, id, QmPropExchange::Bool, &QmPropExchange::flag, value != 0);
}
int32_t qmPropPutInt(void* object, int32_t id, int32_t value) {
    return Write(object, id, QmPropExchange::Int, &QmPropExchange::number, value);
}
int32_t qmPropPutHandle(void* object, int32_t id, void* value) {
    return Write(object, id, QmPropExchange::Handle, &QmPropExchange::handle, value);
}
int32_t qmPropPutFloat(void* object, int32_t id, double value) {
    return Write(object, id, QmPropExchange::Real, &QmPropExchange::real, value);
}
int32_t qmPropPutStr(void* object, int32_t id, const char16_t* value) {
    return Write(object, id, QmPropExchange::Text, &QmPropExchange::text,
                 std::u16string(CutText(AsText(value), QmPropExchange::MaxText)));
}
