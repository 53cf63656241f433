// entity_display_test.cpp: what ByLayer and ByBlock come to when an entity is drawn.
#include "database/layer.h"
#include "database/linetype.h"
#include "foundation/color.h"
#include "tests/entities/scene.h"

namespace {

// Both entities are plain lines. The second stands in for a block reference, since only its
// colour, layer and linetype matter here.
struct Shown : Scene {
    void* dashed = qmDrwAddLinetype(drawing, u"Dashed", u"A,5,-3");
    void* layer0 = qmDrwGetFirstObject(drawing, TableLayer);
    void* red = qmDrwAddLayer(drawing, u"Red", u"255,0,0", dashed, 50);
    void* part = qmBlockAddLine(model, 0, 0, 10, 0);
    void* reference = qmBlockAddLine(model, 0, 0, 10, 0);

    // The cast is not checked, so only handles of layers may be passed.
    QmDbLayer* Layer(void* handle) const {
        return static_cast<QmDbLayer*>(KwFromHandle<QmDbTableRecord>(handle, TagRecord));
    }
    // Walks the linetypes to the first of the given kind; null if there is none.
    QmDbLinetype* Linetype(uint32_t kind) const {
        auto* found = static_cast<QmDbLinetype*>(Block().drawing->linetypes->GetFirst());
        while (found && found->GetKind() != kind) found = static_cast<QmDbLinetype*>(found->next);
        return found;
    }
};

TEST_F(Shown, AsAPartOfABlockReference) {
    // The lowest byte is red: blue is 0xFF0000, and the layer made from 255,0,0 gives 0x0000FF.
    constexpr uint32_t blue = 0xFF0000, green = 0x00FF00;
    constexpr uint32_t layer = KwColorByLayer, block = KwColorByBlock;
    struct Case {
        const char* name;
        uint32_t color, reference_color;
        bool on_layer0;
        uint32_t alone, shown;
        bool is_dashed;
    };
    Layer(layer0)->SetColor(green);
    const Case cases[] = {
        {"a colour of its own", blue, layer, true, blue, blue, true},
        {"layer 0 stands for the layer of the reference", layer, blue, true, green, 0x0000FF, true},
        {"another layer does not", layer, blue, false, blue, blue, false},
        {"ByBlock", block, green, true, ForegroundColor, green, true},
        {"ByBlock in a reference that is ByLayer", block, layer, true, ForegroundColor, 0x0000FF, true},
    };
    void* const other = qmDrwAddLayer(drawing, u"Blue", u"0,0,255", nullptr, 25);
    QmDbEntity &one = Entity(part), &whole = Entity(reference);
    whole.SetLayer(Layer(red));
    for (const Case& c : cases) {
        one.SetColor(c.color);
        one.SetLayer(Layer(c.on_layer0 ? layer0 : other));
        whole.SetColor(c.reference_color);
        for (const uint32_t kind : {LtypeByLayer, LtypeByBlock}) {
            one.SetLinetype(Linetype(kind));
            CDispList& list = View().list;
            list.Clear();
            // The same line is drawn twice, first as its own group and then in that of the
            // reference. The group decides what ByBlock and layer 0 come to, so the two objects
            // can differ.
            for (QmDbEntity* group : {&one, &whole}) {
                list.BeginGroup(group);
                one.Regen(View(), nullptr, false);
                list.EndGroup();
            }
            std::vector<CDispObj*> objects;
            list.ForEachGroup([&](const CDispGroup& group) { objects.push_back(group.first); });
            EXPECT_EQ(objects[0]->color, c.alone) << c.name;
            EXPECT_EQ(objects[1]->color, c.shown) << c.name;
            EXPECT_EQ(objects[0]->kind, DispLine) << c.name;
            // A dashed line is a shape and not a line. ByBlock leads through the reference to
            // layer Red and its dashes in all cases; ByLayer does so only from layer 0, as the
            // layer Blue has no dashes.
            EXPECT_EQ(objects[1]->kind == DispShape, kind == LtypeByBlock || c.is_dashed) << c.name;
            // The weight 50 belongs to Red, so it shows up only when layer 0 gives way to the
            // layer of the reference.
            EXPECT_EQ(objects[1]->raw_lineweight == 50, c.on_layer0) << c.name;
        }
    }
}

}  // namespace
