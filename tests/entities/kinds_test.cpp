// kinds_test.cpp: what holds for every kind of entity.
#include "foundation/stream.h"
#include "foundation/text.h"
#include "tests/entities/scene.h"

#include <filesystem>
#include <fstream>
#include <set>

namespace {

struct Kind {
    const char* name;
    int32_t type;
    const char16_t* type_name;
    int rows;
    void* (*make)(void* block);
};

void* Change(void* entity, std::initializer_list<int32_t> flags) {
    for (int32_t id : flags) qmPropPutBool(entity, id, 1);
    return entity;
}

void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.name; }

void* MakePolyline(void* block, int32_t fit, bool closed, std::initializer_list<int32_t> flags = {}) {
    void* const line = qmBlockAddPolyline(block, fit, closed, 0);
    const double points[][2] = {{1, 2}, {7, 3}, {8, 9}, {2, 6}};
    for (const auto& [x, y] : points) qmPlineAddVer2(line, nullptr, x, y, fit == 101 ? 0.5 : 1, 0, 0);
    // The first vertex has a segment behind it, so that all rows have values.
    KwFromHandle<QmDbEntity>(line, TagEntity)->SetPropValue(1, u"0");
    return Change(line, flags);
}

/// Of a block that looks different from every side, and holds another one.
void* MakeReference(void* block) {
    void* const drawing = KwToHandle(KwFromHandle<QmDbTableRecord>(block, TagRecord)->drawing);
    void* symbol = qmDrwGetObjectByName(drawing, 5, u"Symbol");
    if (!symbol) {
        void* const dot = qmDrwAddBlock(drawing, u"Dot", 0, 0);
        qmBlockAddCircle(dot, 1, 1, 1, 0);
        symbol = qmDrwAddBlock(drawing, u"Symbol", 1, 1);
        qmBlockAddLine(symbol, 0, 0, 5, 2);
        qmBlockAddBlockRef(symbol, dot, 7, 3, 0.5, 0.2);
    }
    return qmBlockAddBlockRef(block, symbol, 3, 4, 2, 0.7);
}

void* MakeAttribute(void* block) {
    void* const attribute = qmBlockAddAttDef(block, 0, u"TAG", u"Which?", u"none", 1, 2, 12, 1, 1, 0, 0);
    qmPropPutFloat(attribute, 3516, 5);
    qmPropPutFloat(attribute, 3517, 5);
    return attribute;
}

const Kind Kinds[] = {
    {"Line", 101, u"Line", 12, [](void* b) { return qmBlockAddLine(b, 1, 2, 4, 6); }},
    {"Polyline", 102, u"Polyline", 30, [](void* b) { return MakePolyline(b, 0, false); }},
    {"ClosedPolyline", 102, u"Polyline", 30, [](void* b) { return MakePolyline(b, 0, true, {3311}); }},
    {"QuadraticSpline", 102, u"Polyline", 17, [](void* b) { return MakePolyline(b, 5, false); }},
    {"CubicSpline", 102, u"Polyline", 17, [](void* b) { return MakePolyline(b, 6, true); }},
    {"FitSpline", 102, u"Polyline", 20, [](void* b) { return MakePolyline(b, 99, false); }},
    {"LinearQuadratic", 102, u"Polyline", 18, [](void* b) { return MakePolyline(b, 102, true); }},
    {"Rectangle", 118, u"Rectangle", 14, [](void* b) { return qmBlockAddRect(b, 3, 4, 5, 2, 0.7, 1); }},
    {"RoundRectangle", 118, u"Rectangle", 14, [](void* b) { return qmBlockAddRect2(b, 3, 4, 5, 2, 0.5, 0); }},
    {"Multiline", 127, u"MLine", 25,
     [](void* b) {
         void* const line = qmBlockAddMline(b, 0, 1);
         for (const double x : {1, 5, 9}) qmMlineAddVer(line, nullptr, x, x * x / 9);
         KwFromHandle<QmDbEntity>(line, TagEntity)->SetPropValue(1, u"0");
         return line;
     }},
    {"Image", 115, u"Image", 14,
     [](void* b) {
         void* const drawing = qmPropGetHandle(b, 1004);
         void* image = qmDrwGetObjectByName(drawing, 6, u"plan");
         if (!image) image = qmDrwAddImage2(drawing, u"plan", 8, 4, 24);
         qmPropPutStr(image, 1405, u"plan.bmp");
         void* const ref = qmBlockAddImageRef(b, image, 1, 2, 8, 3, 1);
         qmPropPutFloat(ref, 3561, 0.5);
         return ref;
     }},
    {"Hatch", 124, u"Hatch", 5,
     [](void* b) {
         void* const hatch = qmBlockAddHatch(b, nullptr, nullptr, 1, 0);
         qmPropPutBool(hatch, 3636, 0);
         qmHatchBoundStart(hatch);
         for (const double x : {1, 6, 4}) qmHatchBoundPoint(hatch, x, x * x / 9);
         qmHatchBoundEndLoop(hatch);
         qmHatchBoundEnd(hatch);
         // Without strokes the whole area is shown.
         qmHatchSetPattern(hatch, nullptr, u"0,0,0,0,0", 1, 0.3);
         return hatch;
     }},
    {"Circle", 103, u"Circle", 11, [](void* b) { return qmBlockAddCircle(b, 3, 4, 2, 1); }},
    {"Arc", 104, u"Arc", 19, [](void* b) { return qmBlockAddArc(b, 3, 4, 2, 0.3, 1.9); }},
    {"Sector", 104, u"Arc", 19,
     [](void* b) {
         return Change(qmBlockAddArc(b, 3, 4, 2, 1, -2.5), {3248, 3250});
     }},
    {"Point", 107, u"Point", 13, [](void* b) { return qmBlockAddPoint(b, 3, 4); }},
    {"StyledPoint", 107, u"Point", 13, [](void* b) { return qmBlockAddPoint2(b, 3, 4, 34, 1.5); }},
    {"Xline", 108, u"Xline", 8, [](void* b) { return qmBlockAddXline(b, 3, 4, 0.7, 0); }},
    {"Ray", 108, u"Xline", 8, [](void* b) { return qmBlockAddXline(b, 3, 4, 2.7, 1); }},
    {"Ellipse", 109, u"Ellipse", 21, [](void* b) { return qmBlockAddEllipse(b, 3, 4, 3, 1, 0.5, 0, 0); }},
    {"EllipticArc", 109, u"Ellipse", 21, [](void* b) { return qmBlockAddEllipse(b, 3, 4, 3, 1, 0.5, 0.4, 2.1); }},
    {"EllipticSector", 109, u"Ellipse", 21,
     [](void* b) {
         return Change(qmBlockAddEllipse(b, 3, 4, 3, 1, 0.5, 6, -1.2), {3280, 3282});
     }},
    {"Bezier", 125, u"Bezier curve", 11, [](void* b) { return qmBlockAddBezier(b, 1, 2, 0.2, 7, 9, 1.4); }},
    {"BlockReference", 105, u"Block Reference", 10, MakeReference},
    {"AttributeDefinition", 120, u"Attribute Definition", 24, MakeAttribute},
    {"MText", 122, u"MText", 19,
     [](void* b) { return qmBlockAddMText(b, u"Two {\\H2x;lines}\\Pand \\S1/2;", 3, 4, 9, 7, 0.4, 1, 1); }},
    {"ArcText", 123, u"Arc Text", 15, [](void* b) { return qmBlockAddArcText(b, u"around", 3, 4, 9, 1, 1, 2, 1, 1); }},
    {"Triangle", 126, u"3D Face", 13, [](void* b) { return qmBlockAddFace(b, 2, 0, 0, 0, 1, 0, 0, 0, 1, 5); }},
    {"Quadrilateral", 126, u"3D Face", 17,
     [](void* b) { return qmBlockAddFace4(b, 5, 0, 0, 0, 4, 0, 1, 3, 3, 2, 0, 2, 3); }},
};

struct AnyKind : Scene, testing::WithParamInterface<Kind> {
    void* const entity = GetParam().make(model);

    /// The entity's own record, in text form.
    std::string Record(void* of) const {
        const std::filesystem::path file = engine.folder / "record.txt";
        CKwStream stream;
        stream.text_mode = true;
        stream.Open(file.u16string(), true);
        EXPECT_TRUE(Entity(of).SaveData(stream));
        stream.Close();
        std::ifstream in(file);
        return {std::istreambuf_iterator<char>(in), {}};
    }
};

INSTANTIATE_TEST_SUITE_P(All, AnyKind, testing::ValuesIn(Kinds),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_P(AnyKind, SaysWhatItIs) {
    EXPECT_EQ(qmPropGetInt(entity, 3025), GetParam().type);
    EXPECT_EQ(std::u16string(Entity(entity).GetTypeName()), GetParam().type_name);
}

TEST_P(AnyKind, EveryRowHasANameAndAValue) {
    QmDbEntity& e = Entity(entity);
    EXPECT_EQ(e.GetPropCount(), GetParam().rows);
    QmPropDesc row;
    std::u16string text;
    for (int i = 0; i < GetParam().rows; ++i) {
        ASSERT_TRUE(e.GetPropDesc(i, row)) << i;
        // A key without a text is shown as itself.
        EXPECT_FALSE(row.name.empty() || row.name.starts_with(u"PROP_")) << i;
        EXPECT_TRUE(row.kind == PropCategory || (e.GetPropValue(row.id, text) && !text.empty())) << row.id;
    }
    EXPECT_FALSE(e.GetPropDesc(GetParam().rows, row));
    EXPECT_FALSE(e.GetPropValue(3999, text));
    EXPECT_FALSE(e.SetPropValue(3999, u"1"));
}

TEST_P(AnyKind, ComesBackFromAFileAsItWas) {
    const std::string record = Record(entity);
    char memory[1000];
    CKwStream stream;
    stream.OpenMemory(memory, sizeof memory);
    ASSERT_TRUE(Entity(entity).SaveBase(stream));
    stream.OpenMemory(memory, sizeof memory);
    QmDbEntity* read = Block().New(static_cast<QmEntType>(GetParam().type));
    ASSERT_TRUE(read->LoadBase(stream));
    EXPECT_EQ(Record(KwToHandle(read)), record);
    EXPECT_EQ(read->flags, Entity(entity).flags);
}

TEST_P(AnyKind, ACopyIsTheSame) {
    // In the same block an attribute would get another tag.
    void* copy = qmBlockAddClone(qmDrwAddBlock(drawing, u"Other", 0, 0), entity);
    ASSERT_NE(copy, nullptr);
    EXPECT_EQ(Record(copy), Record(entity));
    EXPECT_NE(qmPropGetInt(copy, 3001), qmPropGetInt(entity, 3001));
}

TEST_P(AnyKind, ADragChangesNothingForGood) {
    QmDbEntity& e = Entity(entity);
    const std::string before = Record(entity);
    const std::unique_ptr<QmEntValue> kept = e.TakeValue();
    const auto drag = [&] {
        e.Move({3, 1});
        e.Rotate({1, 1}, 1);
        e.Scale({2, 0}, 2, 3);
        e.Mirror({0, 0}, {1, 3});
        QmGrip grip;
        for (int i = 0; e.GetGrip(i, grip); ++i) e.PutGrip(i, grip.point + CGePoint(1, 2), 1, false);
        e.Update();
    };
    drag();
    const std::string after = Record(entity);
    EXPECT_NE(after, before);
    e.PutValue(*kept);
    EXPECT_EQ(Record(entity), before);

    // Undo and redo.
    drag();
    e.KeepDifference(*kept);
    e.SwapValue(*kept);
    EXPECT_EQ(Record(entity), before);
    e.SwapValue(*kept);
    EXPECT_EQ(Record(entity), after);
}

/// A block that is exploded has to look as it did: the insertion's picture and the edited copy are the same.
TEST_P(AnyKind, IsEditedAsAnInsertionShowsIt) {
    const struct { double x, y, turn; } placements[] = {{1, 1, 0.4}, {3, 3, 0}, {-1, 1, 0}, {1, -1, 1}, {-2, -2, 2}};
    for (const auto& p : placements) {
        SCOPED_TRACE(testing::Message() << p.x << " " << p.y << " " << p.turn);
        // The distance between its lines is a value of its own.
        if (GetParam().type == 127 && std::fabs(p.x) != 1) continue;
        // Not to be seen there, and never in mirror writing.
        if (GetParam().type == 120 || (GetParam().type == 123 && p.x * p.y < 0)) continue;
        CGeInsertLink link;
        link.base = {1, -1};
        link.insertion = {20, 30};
        link.scale_x = p.x;
        link.scale_y = p.y;
        link.SetRotation(p.turn);
        const CGeRect shown = Show(entity, &link);
        void* copy = KwToHandle(Entity(entity).CloneTransformed(nullptr, &link));
        ExpectNear(Show(copy), shown, 1e-6);
    }
}

TEST_P(AnyKind, EveryGripStaysWhereItIsPut) {
    QmDbEntity& e = Entity(entity);
    QmGrip grip;
    int count = 0;
    while (e.GetGrip(count, grip)) ++count;
    EXPECT_GT(count, 0);
    EXPECT_FALSE(e.PutGrip(count, {}, 0, true));
    EXPECT_FALSE(e.GetGrip(-1, grip));
    const std::string before = Record(entity);
    for (int i = 0; i < count; ++i) {
        SCOPED_TRACE(i);
        ASSERT_TRUE(e.GetGrip(i, grip));
        const CGePoint at = grip.point;
        const double angle = grip.angle;
        IsModified() = false;
        EXPECT_TRUE(e.PutGrip(i, at, angle, true));
        EXPECT_TRUE(IsModified()) << "the host would close without asking";
        ASSERT_TRUE(e.GetGrip(i, grip));
        ExpectNear(grip.point, at);
    }
}

TEST_P(AnyKind, EveryRowThatCanBeEditedMarksTheDrawing) {
    QmDbEntity& e = Entity(entity);
    QmPropDesc row;
    for (int i = 1; e.GetPropDesc(i, row); ++i) {
        if (row.read_only) continue;
        std::u16string text;
        e.GetPropValue(row.id, text);
        IsModified() = false;
        EXPECT_TRUE(e.SetPropValue(row.id, text));
        // What stands for a number that is not there, the border of what is not filled, the fit that a multiline has, and a pattern that no
        // file knows change nothing.
        const std::set<int32_t> idle = {3249, 3281, 3356, 3380, 3631};
        EXPECT_TRUE(IsModified() || text == u"*" || text == u"By Style" || idle.contains(row.id)) << row.id;
    }
}

TEST_F(Scene, AllKindsTogetherComeBackFromATextFile) {
    for (const Kind& kind : Kinds) kind.make(model);
    const auto image = [&] {
        std::string bytes(qmDrwSaveMem(drawing, nullptr, 0), '\0');
        qmDrwSaveMem(drawing, bytes.data(), static_cast<int32_t>(bytes.size()));
        // Every loaded drawing has a GUID of its own.
        return bytes.substr(86);
    };
    const std::u16string files[] = {(engine.folder / "a.qmt").u16string(), (engine.folder / "b.qmt").u16string()};
    ASSERT_EQ(qmDrwSave(drawing, files[0].c_str(), 0, nullptr), 1);
    ASSERT_EQ(qmDrwLoad(drawing, files[0].c_str(), nullptr, nullptr), 1);
    // The text form rounds; from then on nothing changes any more.
    const std::string once = image();
    ASSERT_EQ(qmDrwSave(drawing, files[1].c_str(), 0, nullptr), 1);
    ASSERT_EQ(qmDrwLoad(drawing, files[1].c_str(), nullptr, nullptr), 1);
    EXPECT_TRUE(image() == once);
    EXPECT_EQ(qmDrwRegenViews(drawing, nullptr), 1);
}

}  // namespace
