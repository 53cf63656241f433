// scene.h: a new drawing with its model, and short ways to ask its entities.
#pragma once

#include "database/block.h"
#include "database/drawing.h"
#include "database/property.h"
#include "database/view.h"
#include "display/shape.h"
#include "tests/engine.h"

#include "morvelant.h"

#include <gtest/gtest.h>

struct Scene : ::testing::Test {
    TestEngine engine;
    void* const drawing = qmCreateDrawing();
    void* const model = qmDrwGetFirstObject(drawing, 5);
    void* const view = qmDrwGetFirstObject(drawing, 7);

    ~Scene() override { qmDeleteDrawing(drawing); }

    static QmDbEntity& Entity(void* handle) { return *KwFromHandle<QmDbEntity>(handle, TagEntity); }
    QmDbBlock& Block() const { return *static_cast<QmDbBlock*>(KwFromHandle<QmDbTableRecord>(model, TagRecord)); }
    /// The drawing's first, also after another file was loaded into it.
    CDorvaView& View() const {
        return *static_cast<QmDbView*>(KwFromHandle<QmDbTableRecord>(qmDrwGetFirstObject(drawing, 7), TagRecord));
    }

    /// What makes the host ask before it closes the drawing.
    bool& IsModified() const { return KwFromHandle<QmDrawing>(drawing, SignDrawing)->modified; }

    static double Get(void* entity, int32_t id) { return qmPropGetFloat(entity, id); }
    static CGePoint GetPoint(void* entity, int32_t id) { return {Get(entity, id), Get(entity, id + 1)}; }
    /// The text of a row of the property window.
    static std::u16string Row(void* entity, int32_t id) {
        std::u16string text;
        return Entity(entity).GetPropValue(id, text) ? text : u"none";
    }
    /// Where the entity is drawn, through an insertion if one is given.
    CGeRect Show(void* entity, const CGeInsertLink* chain = nullptr) const {
        CDispList& list = View().list;
        list.Clear();
        list.BeginGroup(&Entity(entity));
        Entity(entity).Regen(View(), chain, false);
        list.EndGroup();
        return list.GetExtents();
    }
};

inline void ExpectNear(const CGePoint& a, const CGePoint& b, double tolerance = 1e-9) {
    EXPECT_NEAR(a.x, b.x, tolerance);
    EXPECT_NEAR(a.y, b.y, tolerance);
}
inline void ExpectNear(const CGeRect& a, const CGeRect& b, double tolerance = 1e-9) {
    ExpectNear(a.GetLowerLeft(), b.GetLowerLeft(), tolerance);
    ExpectNear(a.GetUpperRight(), b.GetUpperRight(), tolerance);
}
