// exploded_test.cpp: drawings saved as lines, arcs, circles and points.
#include "database/layer.h"
#include "entities/arc.h"
#include "platform/system/utf.h"
#include "tests/entities/scene.h"

#include <filesystem>
#include <map>

namespace {

class Exploded : public Scene {
protected:
    const std::u16string file = (engine.folder / "plain.qmd").u16string();
    void* const read = qmCreateDrawing();
    void* const block = qmDrwAddBlock(drawing, u"part", 0, 0);

    ~Exploded() override { qmDeleteDrawing(read); }

    void* Insert(double scale_x, double scale_y, double x = 0) {
        void* const reference = qmBlockAddBlockRef(model, block, x, 0, 1, 0);
        qmPropPutFloat(reference, 3536, scale_x);
        qmPropPutFloat(reference, 3537, scale_y);
        return reference;
    }
    /// The model of the file, in its order.
    std::vector<void*> Save() {
        EXPECT_EQ(qmDrwSaveExploded(drawing, file.c_str(), 0, nullptr), 1);
        EXPECT_EQ(qmDrwLoad(read, file.c_str(), nullptr, nullptr), 1);
        std::vector<void*> entities;
        void* const saved = qmDrwGetFirstObject(read, 5);
        for (void* e = qmBlockGetFirstEnt(saved); e; e = qmBlockGetNextEnt(saved, e)) entities.push_back(e);
        return entities;
    }
    /// How many of which kind, as in "101: 29".
    std::string Count() {
        std::map<int32_t, int> kinds;
        for (void* e : Save()) ++kinds[qmPropGetInt(e, 3025)];
        std::string text;
        for (const auto& [kind, count] : kinds)
            text += (text.empty() ? "" : ", ") + std::to_string(kind) + ": " + std::to_string(count);
        return text;
    }
};

}  // namespace

TEST_F(Exploded, CurvesStayRoundWhereTheirInsertionsLetThem) {
    const auto circle = [](void* to) { return qmBlockAddCircle(to, 5, 0, 10, 0); };
    const auto quarter = [](void* to) { return qmBlockAddArc(to, 0, 0, 10, 0, HalfPi); };
    const auto top = [](void* to) { return qmBlockAddArc(to, 0, 0, 10, HalfPi / 2, HalfPi); };
    const auto turned = [&](void* to) {
        void* const inner = qmDrwAddBlock(drawing, u"inner", 0, 0);
        qmBlockAddCircle(inner, 0, 0, 10, 0);
        return qmBlockAddBlockRef(to, inner, 0, 0, 1, HalfPi / 2);
    };
    const struct {
        const char* name;
        std::function<void*(void*)> add;
        double scale_x, scale_y;
        const char* kinds;
    } cases[] = {
        {"circle, larger", circle, 2, 2, "103: 1"},
        {"circle, stretched", circle, 2, 1, "101: 120"},
        {"circle, turned and stretched", turned, 2, 1, "101: 120"},
        {"quarter, larger", quarter, 2, 2, "104: 1"},
        {"quarter, stretched", quarter, 2, 1, "101: 29"},
        {"quarter at the top, stretched", top, 2, 1, "101: 29"},
        {"quarter, mirrored", quarter, -1, 1, "104: 1"},
    };
    for (const auto& c : cases) {
        c.add(block);
        Insert(c.scale_x, c.scale_y);
        EXPECT_EQ(Count(), c.kinds) << c.name;
        Block().ClearEntities();
        static_cast<QmDbBlock*>(KwFromHandle<QmDbTableRecord>(block, TagRecord))->ClearEntities();
    }

    qmBlockAddCircle(block, 5, 0, 10, 0);
    qmBlockAddArc(block, 0, 0, 10, 0, HalfPi);
    Insert(2, 2, 100);
    Insert(-1, 1);
    const std::vector<void*> made = Save();
    ASSERT_EQ(made.size(), 4u);
    ExpectNear(GetPoint(made[0], 3201), {110, 0});
    EXPECT_NEAR(Get(made[0], 3204), 20, 1e-9);
    const CGeArc& arc = static_cast<QmDbArc&>(Entity(made[3])).GetValue();
    EXPECT_NEAR(std::fabs(arc.sweep), HalfPi, 1e-9);
    ExpectNear(arc.GetStartPoint(), {-10, 0});
    ExpectNear(arc.GetEndPoint(), {0, 10});
}

TEST_F(Exploded, OtherShapesBecomeLines) {
    struct Vertex {
        double x, y, bulge = 0;
    };
    const auto polyline = [&](int32_t fit, bool closed, std::vector<Vertex> vertices) {
        void* const line = qmBlockAddPolyline(block, fit, closed, 0);
        for (const Vertex& v : vertices) qmPlineAddVer2(line, nullptr, v.x, v.y, v.bulge, 0, 0);
    };
    const struct {
        const char* name;
        std::function<void()> add;
        const char* kinds;
    } cases[] = {
        {"two half circles",
         [&] {
             polyline(0, true, {{0, 0, 1}, {4, 0, 1}});
         },
         "103: 1"},
        {"one of them the other way",
         [&] {
             polyline(0, true, {{0, 0, 1}, {4, 0, -1}});
         },
         "104: 2"},
        {"closed, with a line, an arc and next to none",
         [&] {
             polyline(0, true, {{0, 0}, {4, 0, 0.5}, {4, 4, 0.0005}});
         },
         "101: 2, 104: 1"},
        {"a curve from end to end",
         [&] {
             polyline(6, false, {{0, 0}, {4, 0}, {4, 4}, {0, 4}});
         },
         "101: 91"},
        {"an ellipse", [&] { qmBlockAddEllipse(block, 0, 0, 4, 2, 0, 0, 0); }, "101: 121"},
        {"half of one, not closed by a line", [&] { qmBlockAddEllipse(block, 0, 0, 4, 2, 0, 0, Pi); }, "101: 60"},
        {"a slice", [&] { qmPropPutBool(qmBlockAddArc(block, 0, 0, 4, 0, 1), 3250, 1); }, "101: 2, 104: 1"},
        {"a point", [&] { qmBlockAddPoint(block, 1, 2); }, "107: 1"},
        {"what has no simple shape", [&] { qmBlockAddXline(block, 0, 0, 1, 0); }, ""},
    };
    Insert(2, 2, 100);
    for (const auto& c : cases) {
        c.add();
        EXPECT_EQ(Count(), c.kinds) << c.name;
        static_cast<QmDbBlock*>(KwFromHandle<QmDbTableRecord>(block, TagRecord))->ClearEntities();
    }

    // The letters are as large as those of the text.
    void* const text = qmBlockAddText(model, u"HH", 10, 20);
    const std::vector<void*> lines = Save();
    ASSERT_FALSE(lines.empty());
    CGeRect box(GetPoint(lines[0], 3121), GetPoint(lines[0], 3121));
    for (void* line : lines)
        for (const int32_t end : {3121, 3124}) box.AddPoint(GetPoint(line, end));
    ExpectNear(box, Show(text), 1e-6);
}

TEST_F(Exploded, LayersAndColoursStayAndTheDrawingDoesToo) {
    qmPropPutStr(qmDrwGetObjectByName(drawing, 1, u"0"), 1125, u"10, 20, 30");
    void* const walls = qmDrwAddLayer(drawing, u"Walls", u"red", nullptr, 50);
    void* const notes = qmDrwAddLayer(drawing, u"Notes", u"red", nullptr, 50);
    qmPropPutBool(walls, 1135, 0);
    qmPropPutBool(notes, 1134, 1);
    for (void* const layer : {walls, notes, walls}) {
        void* const line = qmBlockAddLine(block, 0, 0, 3, 4);
        qmPropPutHandle(line, 3013, layer);
        qmPropPutStr(line, 3003, u"40, 50, 60");
        if (layer == notes) qmEntErase(qmBlockAddLine(block, 0, 0, 3, 4), 1);
    }
    Insert(1, 1);
    IsModified() = true;
    const std::vector<void*> made = Save();
    ASSERT_EQ(made.size(), 2u);
    void* const saved = qmPropGetHandle(made[1], 3013);
    EXPECT_EQ(std::u16string(qmPropGetStr(saved, 1002)), u"Walls");
    EXPECT_EQ(qmPropGetInt(saved, 1132), 50);
    EXPECT_EQ(qmPropGetBool(saved, 1135), 0);
    EXPECT_EQ(std::u16string(qmPropGetStr(made[1], 3003)), u"40, 50, 60");
    EXPECT_EQ(std::u16string(qmPropGetStr(qmDrwGetObjectByName(read, 1, u"0"), 1125)), u"10, 20, 30");
    EXPECT_EQ(qmDrwCountObjects(read, 1), 2);
    EXPECT_TRUE(IsModified());

    // Over the drawing's own file, which is kept if the host wants that.
    const std::u16string own = (engine.folder / "plan.qmd").u16string();
    ASSERT_EQ(qmDrwSave(drawing, own.c_str(), 0, nullptr), 1);
    const auto size = std::filesystem::file_size(own);
    EXPECT_EQ(qmDrwSaveExploded(drawing, own.c_str(), 1, nullptr), 1);
    EXPECT_EQ(std::filesystem::file_size(engine.folder / "plan.bak"), size);
    EXPECT_EQ(qmDrwSaveExploded(drawing, u"", 1, nullptr), 0);
    EXPECT_EQ(qmGetErrorCode(), 3);
}

TEST_F(Exploded, SymbolsLookAsTheyDid) {
    void* const inner = qmDrwAddBlock(drawing, u"inner", 0, 0);
    void* const shafts = qmDrwAddLayer(drawing, u"Shafts", u"red", nullptr, 50);
    void* const pipes = qmDrwAddLayer(drawing, u"Pipes", u"green", nullptr, 50);
    const auto draw = [&](const char16_t* color, void* layer) {
        void* const line = qmBlockAddLine(inner, 0, 0, 3, 4);
        qmPropPutStr(line, 3003, color);
        if (layer) qmPropPutHandle(line, 3013, layer);
    };
    draw(u"ByLayer", nullptr);
    draw(u"ByBlock", nullptr);
    draw(u"ByBlock", pipes);
    draw(u"ByLayer", pipes);
    qmPropPutHandle(qmBlockAddBlockRef(block, inner, 0, 0, 1, 0), 3013, pipes);
    void* const reference = Insert(1, 1);
    qmPropPutHandle(reference, 3013, shafts);
    const auto describe = [&] {
        std::string text;
        for (void* const line : Save()) {
            const QmDbEntity& entity = Entity(line);
            char color[20];
            std::snprintf(color, sizeof color, " %06x; ", entity.GetColor(nullptr, 0, entity));
            text += ToUtf8(entity.layer->GetName()) + color;
        }
        return text;
    };
    EXPECT_EQ(describe(), "Shafts 0000ff; Shafts 0000ff; Pipes 0000ff; Pipes 00ff00; ");
    qmPropPutStr(reference, 3003, u"blue");
    qmPropPutBool(qmDrwGetObjectByName(drawing, 1, u"0"), 1134, 1);
    EXPECT_EQ(describe(), "Shafts 0000ff; Shafts ff0000; Pipes ff0000; Pipes 00ff00; ") << "none is on layer 0";
}
