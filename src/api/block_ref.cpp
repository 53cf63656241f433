// block_ref.cpp: the attributes of block references, as hosts reach them.
#include "entities/block_ref.h"

#include "api/arguments.h"
#include "text/attrib.h"

#include "morvelant.h"

// Null for an entity of another kind, so the functions below need only one test.
static QmDbBlockRef* AsReference(void* handle) { return AsKind<QmDbBlockRef>(AsEntity(handle), EntBlockRef); }

void* qmBlkRefAddAtt(void* handle, const char16_t* tag, const char16_t* value) {
    // Adding changes the drawing, so EditEntity comes first and refuses while the drawing is being
    // read or written. AsReference alone would not.
    QmDbBlockRef* reference = EditEntity(handle) ? AsReference(handle) : nullptr;
    return reference ? KwToHandle(reference->AddAttrib(AsText(tag), AsText(value))) : nullptr;
}

void* qmBlkRefGetFirstAtt(void* handle) {
    const QmDbBlockRef* reference = AsReference(handle);
    return reference ? KwToHandle(reference->GetFirstAttrib()) : nullptr;
}

void* qmBlkRefGetNextAtt(void* handle, void* attribute) {
    const QmDbBlockRef* reference = AsReference(handle);
    const QmDbEntity* attrib = AsEntity(attribute);
    // The owner is compared so that an attribute of another reference cannot lead the walk into
    // that one's list.
    return reference && attrib && attrib->GetOwner() == reference ? KwToHandle(attrib->GetNext()) : nullptr;
}

void* qmBlkRefGetAtt(void* handle, const char16_t* tag) {
    const QmDbBlockRef* reference = AsReference(handle);
    // A null tag is looked up as an empty one.
    return reference ? KwToHandle(reference->FindAttrib(AsText(tag))) : nullptr;
}
