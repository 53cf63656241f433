// kinds_test.cpp: what holds for every kind of entity.
#include "tests/entities/kinds.h"
#include "database/snap.h"
#include "foundation/options.h"
#include "foundation/stream.h"
#include "foundation/text.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <set>

namespace {

struct AnyKind : Scene, testing::WithParamInterface<Kind> {
    void* const entity = GetParam().make(model);

    /// Whether it is written beside things, in a size that the style or the screen gives it.
    static bool HasOwnSize() { return IsDimension(static_cast<uint16_t>(GetParam().type)) || GetParam().type == 111; }
    /// All that the property window shows.
    static std::string ListRows(void* of) {
        QmDbEntity& e = Entity(of);
        e.UpdateIfNeeded();
        std::string all;
        QmPropDesc row;
        std::u16string text;
        for (int i = 1; e.GetPropDesc(i, row); ++i)
            if (e.GetPropValue(row.id, text)) {
                // Records go by numbers that change.
                if (row.format && row.format->name) text = row.format->name(ParseInt(text), {e.GetDrawing(), &e});
                all += std::to_string(row.id) + ": " + ToUtf8(text) + "\n";
            }
        return all;
    }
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

/// A picture of all that the model shows, and what is in it.
struct Picture {
    static constexpr int Side = 480;
    std::vector<uint8_t> file;

    explicit Picture(const Scene& scene) : file(Side * Side * 3 + 54) {
        qmDrwRegenViews(scene.drawing, nullptr);
        constexpr double half = 30, pixels = Side / (2 * half);
        EXPECT_EQ(qmViewRasterizeMem(scene.view, file.data(), -half, -half, half, half, pixels),
                  static_cast<int32_t>(file.size()));
    }
    const uint8_t* At(int x, int y) const { return &file[static_cast<size_t>(54 + (y * Side + x) * 3)]; }
    bool IsInk(int x, int y) const { return std::memcmp(At(x, y), At(0, 0), 3) != 0; }
    int CountInk() const {
        int count = 0;
        for (int i = 0; i < Side * Side; ++i) count += IsInk(i % Side, i / Side);
        return count;
    }
    /// How much of it the other picture has nowhere near.
    int CountOthers(const Picture& other) const {
        int count = 0;
        constexpr int near = 2, across = 2 * near + 1;
        for (int y = near; y < Side - near; ++y)
            for (int x = near; x < Side - near; ++x) {
                bool found = !IsInk(x, y);
                for (int i = 0; i < across * across && !found; ++i)
                    found = std::memcmp(At(x, y), other.At(x + i % across - near, y + i / across - near), 3) == 0;
                count += !found;
            }
        return count;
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
        // What is written in place of a measure, and where a text that is not fitted between two points ends.
        const std::set<int32_t> can_be_empty = {4004, 3419, 3420};
        EXPECT_TRUE(row.kind == PropCategory || (e.GetPropValue(row.id, text) && !text.empty()) ||
                    can_be_empty.contains(row.id))
            << row.id;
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

TEST_P(AnyKind, ShowsTheSameValuesAfterBothFileForms) {
    qmPropPutFloat(drawing, 427, HalfPi);
    qmPropPutInt(drawing, 428, 1);
    // Otherwise its colour is not stored.
    qmPropPutBool(entity, 3019, 1);
    const std::string before = ListRows(entity);
    const uint32_t flags = Entity(entity).flags;
    // Of which vertex values are shown is not stored.
    constexpr int32_t current[] = {1, 3782};
    const std::u16string vertex[] = {Row(entity, current[0]), Row(entity, current[1])};
    for (const char16_t* const name : {u"plan.qmt", u"plan.qmd"}) {
        const std::u16string file = engine.folder.u16string() + u"/" + name;
        ASSERT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
        ASSERT_EQ(qmDrwLoad(drawing, file.c_str(), nullptr, nullptr), 1);
        void* const read = qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5));
        for (int i = 0; i < 2; ++i) Entity(read).SetPropValue(current[i], vertex[i]);
        EXPECT_EQ(ListRows(read), before);
        EXPECT_EQ(Entity(read).flags, flags);
    }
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
    // What is written beside things keeps its size, and roads stay where they are.
    if (HasOwnSize() || GetParam().type == 141) return;
    const struct { double x, y, turn; } placements[] = {{1, 1, 0.4}, {3, 3, 0}, {-1, 1, 0}, {1, -1, 1}, {-2, -2, 2}};
    Entity(entity).UpdateIfNeeded();
    for (const auto& p : placements) {
        SCOPED_TRACE(testing::Message() << p.x << " " << p.y << " " << p.turn);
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
        Entity(copy).UpdateIfNeeded();
        // Its ends are directed by points that stand beside them.
        const bool is_directed = GetParam().type == 102 && qmPropGetInt(entity, 3301) == 99;
        ExpectNear(Show(copy), shown, is_directed ? 1e-3 : 1e-6);
    }
}

/// Exploding a reference leaves the picture as it was, whatever it makes of its block.
TEST_P(AnyKind, LooksAsBeforeWhenItsReferenceIsExploded) {
    if (HasOwnSize() || GetParam().type == 141 || GetParam().type == 120) return;
    void* const symbol = qmDrwAddBlock(drawing, u"Around", 2, 1);
    ASSERT_NE(qmBlockAddClone(symbol, entity), nullptr);
    qmEntErase(entity, 1);
    const struct { double x, y, turn; } placements[] = {{1, 1, 0.4}, {2, 2, 0}, {-1, 1, 0}, {1, -1, 1}, {-2, -2, 2}};
    for (const auto& p : placements) {
        SCOPED_TRACE(testing::Message() << p.x << " " << p.y << " " << p.turn);
        if (GetParam().type == 123 && p.x * p.y < 0) continue;
        void* const reference = qmBlockAddBlockRef(model, symbol, 3, -2, 1, p.turn);
        qmPropPutFloat(reference, 3536, p.x);
        qmPropPutFloat(reference, 3537, p.y);
        const Picture before(*this);
        ASSERT_EQ(qmEntExplode(reference, 0), 1);
        qmEntErase(reference, 1);
        const Picture after(*this);
        EXPECT_GT(before.CountInk(), 10);
        EXPECT_EQ(before.CountOthers(after), 0);
        EXPECT_EQ(after.CountOthers(before), 0);
        qmEntErase(qmBlockGetLastEnt(model), 1);
    }
}

/// A mirror turns things over as a negative scale does.
TEST_P(AnyKind, LooksMirroredAfterAMirror) {
    const int32_t type = GetParam().type;
    if (type == 141 || type == 120) return;
    void* const block = qmDrwAddBlock(drawing, u"Other", 0, 0);
    void* const other = qmBlockAddClone(block, entity);
    Entity(entity).Mirror({0, 0}, {1, 0});
    const Picture mirrored(*this);
    EXPECT_GT(mirrored.CountInk(), 10);
    qmEntErase(entity, 1);
    Entity(other).Scale({0, 0}, 1, -1);
    qmBlockAddClone(model, other);
    const Picture scaled(*this);
    EXPECT_EQ(mirrored.CountOthers(scaled), 0);
    EXPECT_EQ(scaled.CountOthers(mirrored), 0);
}

TEST_P(AnyKind, LooksAsBeforeWhenItIsExploded) {
    Options->explode_arcs = true;
    // Lines and arcs have no widths, and nothing inside.
    if (GetParam().type == 102) {
        qmPropPutFloat(entity, 3305, 0);
        qmPropPutBool(entity, 3311, 0);
    }
    const Picture before(*this);
    if (!qmEntExplode(entity, 0)) return;
    qmEntErase(entity, 1);
    const Picture after(*this);
    EXPECT_EQ(before.CountOthers(after), 0);
    EXPECT_EQ(after.CountOthers(before), 0);
}

TEST_P(AnyKind, IsMovedByAStretchAroundAllOfIt) {
    void* const block = qmDrwAddBlock(drawing, u"Other", 0, 0);
    void *const moved = qmBlockAddClone(block, entity), *const stretched = qmBlockAddClone(block, entity);
    Entity(moved).block->selection.AddStretchRect({-1e6, -1e6, 1e6, 1e6});
    Entity(moved).Move({3, -2});
    Entity(stretched).Stretch({3, -2});
    EXPECT_EQ(ListRows(stretched), ListRows(moved));
}

/// Where angles are counted from the north, clockwise.
TEST_P(AnyKind, StaysAsItIsWhenItsOwnValuesAreTyped) {
    qmPropPutFloat(drawing, 427, HalfPi);
    qmPropPutInt(drawing, 428, 1);
    // More digits are typed than are compared.
    const auto show_digits = [this](int32_t count) {
        for (const int32_t id : {423, 426}) qmPropPutInt(drawing, id, count);
    };
    show_digits(2);
    QmDbEntity& e = Entity(entity);
    const std::string before = ListRows(entity);
    QmPropDesc row;
    for (int i = 1; e.GetPropDesc(i, row); ++i) {
        std::u16string text;
        show_digits(8);
        if (row.read_only || !e.GetPropValue(row.id, text)) continue;
        e.SetPropValue(row.id, text);
        show_digits(2);
        EXPECT_EQ(ListRows(entity), before) << row.id;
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
    const std::string before = ListRows(entity);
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
        EXPECT_EQ(ListRows(entity), before);
    }
}

/// The sides are where the offset was asked for, and so are cut and rounded corners.
TEST_P(AnyKind, EachSideOfAnOffsetIsAsFarAway) {
    const int32_t type = GetParam().type;
    const bool has_sides = type == 101 || type == 118 || (type == 102 && qmPropGetInt(entity, 3301) % 101 == 0);
    if (!has_sides) return;
    for (const double distance : {0.2, -0.15}) {
        SCOPED_TRACE(distance);
        std::vector<QmDbEntity*> made;
        ASSERT_TRUE(Entity(entity).Offset(distance, made));
        EXPECT_EQ(made.size(), 1u);
        for (size_t i = 0; i < made.size(); ++i) {
            QmDbEntity* const side = made[i];
            if (side->Explode(made)) continue;
            QmGrip middle;
            // Of an arc it is the grip between the ends.
            side->GetGrip(side->kind == EntLine ? 2 : 1, middle);
            QmSnapRequest request;
            request.modes = SnapNear;
            request.cursor = middle.point;
            EXPECT_TRUE(Entity(entity).GetSnapPoint(request));
            EXPECT_NEAR(GeDistance(request.point, middle.point), std::fabs(distance), 0.001);
        }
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
