// object.h: the root of everything that a host can hold a handle to, and of almost every engine object.
#pragma once

#include <cstddef>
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

/// What the four kinds of handle carry that are no list elements. Their low halves equal no class tag.
enum QmHandleSignature : uint32_t {
    SignDrawing = 20090213,
    SignWindow = 38450127,
    SignCmdwin = 32410915,
    SignPropwin = 23957397,
};

/// Right behind the virtual table stands one word that tells what the object is: a class tag or a signature.
class CKwHandled {
public:
    CKwHandled(const CKwHandled&) = delete;
    CKwHandled& operator=(const CKwHandled&) = delete;
    // A host may still hold the handle, so the word goes with the object.
    virtual ~CKwHandled() { word = 0; }

    /// Objects that hosts know live in places of their own; see places.cpp.
    static void* operator new(size_t size);
    static void operator delete(void* place, size_t size);
    static void* operator new(size_t, void* place) noexcept { return place; }

    uint64_t GetHandleWord() const { return word; }
    /// Ends the handle of an object whose memory stays for a while, and those of its parts; see lifetime.h.
    virtual void Retire() { word = 0; }
    /// For whoever holds a pointer to it while a host is called.
    bool IsGone() const { return word == 0; }

protected:
    explicit CKwHandled(uint64_t word) : word(word) {}
    void SetHandleWord(uint64_t value) { word = value; }

private:
    // Volatile, or the compiler would drop the last write to a dying object.
    volatile uint64_t word;
};

class CKwObject : public CKwHandled {
public:
    CKwObject() : CKwHandled(TagNone) {}

    /// Entity type, table kind or display kind; 0 where a class sets none.
    uint16_t kind = 0;
    /// Where it stands in an order that its owner keeps beside the list.
    uint32_t place = 0;
    /// 0: no id. Inside a list it marks the object for `CKwList::DeleteWithoutId`.
    uint64_t id = 0;
    CKwObject* next = nullptr;
    CKwObject* prev = nullptr;

    QmClassTag GetTag() const { return static_cast<QmClassTag>(GetHandleWord()); }
    void SetTag(QmClassTag tag) { SetHandleWord(tag); }
};
