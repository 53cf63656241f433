/*
 * Checks that a pointer passes as a handle only while it points at the start of a living object
 * that carries the asked tag or sign. Two small types stand for the two bases, CKwObject and
 * CKwHandled.
 */
#include "foundation/handle.h"

#include <gtest/gtest.h>

#include <memory>
#include <new>

namespace {

struct Entity : CKwObject {
    Entity() { SetTag(TagEntity); }
};

struct Drawing : CKwHandled {
    Drawing() : CKwHandled(SignDrawing) {}
};

}  // namespace

TEST(Handle, OnlyALivingObjectOfTheAskedKindPasses) {
    Entity entity;
    Drawing drawing;
    EXPECT_EQ(KwFromHandle<Entity>(KwToHandle(&entity), TagEntity), &entity);
    EXPECT_EQ(KwFromHandle<Drawing>(KwToHandle(&drawing), SignDrawing), &drawing);

    EXPECT_FALSE(KwIsHandle(nullptr, TagEntity));
    EXPECT_FALSE(KwIsHandle(&entity, TagRecord));
    EXPECT_FALSE(KwIsHandle(&entity, SignDrawing));
    // Its low half alone must not pass for a class tag.
    EXPECT_FALSE(KwIsHandle(&drawing, SignDrawing & 0xFFFF));
    EXPECT_FALSE(KwIsHandle(reinterpret_cast<char*>(&entity) + 1, TagEntity));
}

TEST(Handle, ADeletedObjectNoLongerPasses) {
    // The object lives in a local buffer, so its memory can still be read after the destructor has
    // run; with delete the last check would touch freed memory.
    alignas(Entity) char room[sizeof(Entity)];
    auto* entity = new (room) Entity;
    ASSERT_TRUE(KwIsHandle(room, TagEntity));
    std::destroy_at(entity);
    EXPECT_FALSE(KwIsHandle(room, TagEntity));
}
