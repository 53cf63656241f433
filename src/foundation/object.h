// object.h: the root of almost every engine object.
#pragma once

#include <cstdint>

/// Which family an object belongs to. Exported functions check it before they trust a handle.
enum QmClassTag : uint16_t {
    TagNone = 0,
    TagRoadElement = 1411,
    TagRecord = 2009,
    TagFont = 3241,
    TagCommand = 8426,
    TagHostCommand = 8427,
    TagTerrainPoint = 11351,
    TagTerrainTriangle = 11352,
    TagVertex = 13852,
    TagEntity = 15349,
};

class CKwObject {
public:
    CKwObject() = default;
    CKwObject(const CKwObject&) = delete;
    CKwObject& operator=(const CKwObject&) = delete;
    virtual ~CKwObject() { tag = TagNone; }

private:
    // A handle's word stands right behind the virtual table: the tag in its low 16 bits, the rest 0.
    volatile uint64_t tag = TagNone;

public:
    /// Entity type, table kind or display kind; 0 where a class sets none.
    uint16_t kind = 0;
    /// 0: no id. Inside a list it marks the object for `CKwList::DeleteWithoutId`.
    uint64_t id = 0;
    CKwObject* next = nullptr;
    CKwObject* prev = nullptr;

    QmClassTag GetTag() const { return static_cast<QmClassTag>(tag); }
    void SetTag(QmClassTag value) { tag = value; }
};
