// Terrains: what lies where, edits, and files.
#include "terrain/tin_entity.h"
#include "tests/entities/scene.h"
#include "tests/window_scene.h"

#include <cstring>
#include <fstream>

// Checks terrains made of points and triangles: heights, crossings with a segment, edits, contour
// lines, files, and the mouse commands that turn edges and delete triangles. Most tests fill one
// with the same square, whose heights are z = x + y, so that expected values can be worked out in
// the head. They edit it through handles or through the entity, then look for what is left by
// position, count or handle. Files are written into the engine's folder and read into other
// terrains, so that a result cannot come from the one that was saved.
struct Terrain : Scene {
    void* const tin = qmBlockAddTIN(model);
    const std::u16string folder = engine.folder.u16string() + u"/";

    QmDbTIN& Tin() const { return static_cast<QmDbTIN&>(Entity(tin)); }
    /// A square of 10 units on a slope.
    static std::vector<void*> Fill(void* tin) {
        std::vector<void*> p;
        for (const auto& [x, y] : {std::pair(0, 0), {10, 0}, {10, 10}, {0, 10}})
            p.push_back(qmTinAddPoint(tin, 0, x, y, x + y));
        EXPECT_NE(qmTinAddTrian(tin, p[0], p[1], p[2]), nullptr);
        EXPECT_NE(qmTinAddTrian(tin, p[0], p[2], p[3]), nullptr);
        return p;
    }
    static int32_t CountPoints(void* tin) { return qmPropGetInt(tin, 3841); }
    static int32_t CountTriangles(void* tin) { return qmPropGetInt(tin, 3842); }

    // Binary, so that line ends and zero bytes arrive as they are in the file.
    std::string ReadAll(const std::u16string& name) const {
        std::ifstream file(std::filesystem::path(folder + name), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void WriteAll(const std::u16string& name, const std::string& bytes) const {
        // The stream is a temporary and closes the file at the end of the statement, before
        // anything loads it.
        std::ofstream(std::filesystem::path(folder + name), std::ios::binary) << bytes;
    }
};

TEST_F(Terrain, Heights) {
    Fill(tin);
    struct Case {
        const char* name;
        double x, y;
        int32_t found;
    };
    // Points on an edge or a corner belong to no triangle here, not even on the diagonal inside
    // the square.
    const Case cases[] = {{"inside", 3, 4, 1},       {"on the diagonal", 5, 5, 0}, {"on an edge", 5, 0, 0},
                          {"on a corner", 10, 0, 0}, {"outside", 11, 5, 0},        {"no number", std::nan(""), 5, 0}};
    for (const Case& c : cases) {
        double z = 0;
        EXPECT_EQ(qmTinGetZ(tin, c.x, c.y, &z), c.found) << c.name;
        if (c.found) {
            EXPECT_NEAR(z, c.x + c.y, 1e-12) << c.name;
        }
    }
    // An edited height counts at once, and a triangle that stands upright has no inside.
    void* const point = qmTinPointGetByPos(tin, 10, 0, 1);
    double z = 0;
    // The corner at (10, 0) rises from 10 to 20. The first triangle then has z = 2x, which is 12
    // at x = 6.
    qmPropPutFloat(point, 5054, 20);
    qmTinGetZ(tin, 6, 2, &z);
    EXPECT_NEAR(z, 12, 1e-12);
    // Now the corner has the same x and y as the one at (10, 10), and the first triangle has no
    // area left. The second does not use this corner and is still found.
    qmPropPutFloat(point, 5053, 10);
    EXPECT_EQ(qmTinGetZ(tin, 6, 2, &z), 0);
    EXPECT_EQ(qmTinGetZ(tin, 2, 6, &z), 1);
}

TEST_F(Terrain, ASegmentCrossesEdges) {
    Fill(tin);
    // The segment meets the left side, the diagonal and the right side. The diagonal belongs to
    // both triangles but counts once.
    ASSERT_EQ(qmTinInterLine(tin, -1, 5, 11, 5), 3);
    double x, y, z;
    for (int32_t i = 0; i < 3; ++i) {
        EXPECT_EQ(qmTinInterGetPoint(tin, i, &x, &y, &z), 1);
        ExpectNear({x, y}, {5.0 * i, 5});
        EXPECT_NEAR(z, 5 + 5 * i, 1e-12);
    }
    for (int32_t i : {3, -1}) {
        EXPECT_EQ(qmTinInterGetPoint(tin, i, &x, &y, &z), 0);
        // The outputs still hold the last crossing, so the call has to set them to 0 when there is
        // none with that index.
        EXPECT_EQ(x + y + z, 0);
    }
    EXPECT_EQ(qmTinInterLine(tin, 5, 9, 9, 5), 1) << "the other way along the diagonal";
    // The segment lies in line with the diagonal, but beyond its end.
    EXPECT_EQ(qmTinInterLine(tin, 20, 20, 30, 30), 0);
}

TEST_F(Terrain, PointsAndTrianglesComeAndGo) {
    const std::vector<void*> p = Fill(tin);
    void* const first = qmTinTrianGetFirst(tin);
    void* const second = qmTinTrianGetNext(tin, first);
    EXPECT_EQ(qmPropGetHandle(first, 5063), p[1]);
    EXPECT_EQ(qmTinTrianGetByPos(tin, 2, 6), second);
    EXPECT_EQ(qmTinPointGetNext(tin, qmTinPointGetFirst(tin)), p[1]);

    void* const other = qmBlockAddTIN(model);
    void* const foreign = qmTinAddPoint(other, 0, 5, 5, 0);
    // A triangle in place of a point, a point of another terrain, the same corner twice, and null.
    // The cast gives the list one type.
    for (void* wrong : {first, foreign, p[1], static_cast<void*>(nullptr)})
        EXPECT_EQ(qmTinAddTrian(tin, p[0], p[1], wrong), nullptr);
    EXPECT_EQ(qmTinDelPoint(other, p[0]), 0);
    // The call returns 1 although the triangle is not in that terrain, so the count below has to
    // show that nothing was deleted.
    EXPECT_EQ(qmTinDelTrian(other, first), 1);
    EXPECT_EQ(CountTriangles(tin), 2) << "it belongs to another terrain";

    // The first triangle goes with its corner; the second does not use it and keeps its handle.
    EXPECT_EQ(qmTinDelPoint(tin, p[1]), 1);
    EXPECT_EQ(CountPoints(tin), 3);
    EXPECT_EQ(qmTinTrianGetFirst(tin), second);
    EXPECT_EQ(qmTinTrianGetByPos(tin, 6, 2), nullptr);
    EXPECT_EQ(qmTinTrianGetByPos(tin, 2, 6), second);
    EXPECT_EQ(qmTinDelTrian(tin, first), 0) << "it has gone";
    // With 1 the triangles go and the points stay; with 0, further below, the points go as well.
    EXPECT_EQ(qmTinClear(tin, 1), 1);
    EXPECT_EQ(CountPoints(tin), 3);
    EXPECT_EQ(qmTinDelPoint(tin, p[0]), 1);
    EXPECT_EQ(qmTinClear(tin, 0), 1);
    EXPECT_EQ(CountPoints(tin), 0);

    // The first point in reach, not the nearest.
    void* const far = qmTinAddPoint(tin, 0, 1, 0, 0);
    void* const near = qmTinAddPoint(tin, 0, 0, 0, 0);
    EXPECT_EQ(qmTinPointGetByPos(tin, 0, 0, 2), far);
    // The first point is exactly 1 away and thus out of reach, so the second one is found.
    EXPECT_EQ(qmTinPointGetByPos(tin, 0, 0, 1), near);
}

TEST_F(Terrain, TurnsTheEdgeBetweenTwoTriangles) {
    const std::vector<void*> p = Fill(tin);
    CGeRect box;
    // Outer edges are in reach, too.
    box.SetCenterHalf({0.9, 1}, 1.5);
    EXPECT_TRUE(Tin().PickEdge(box).neighbour) << "the nearest one";
    box.SetCenterHalf({5.2, 5}, 0.5);
    // An outer edge has no neighbour, and then nothing is turned. The edge is picked anew each
    // time, as the last turn has changed it.
    const auto turn = [&] {
        const CKwTIN::Edge edge = Tin().PickEdge(box);
        return edge.triangle && edge.neighbour && Tin().SwapEdge(*edge.triangle, *edge.neighbour);
    };
    const auto get_corners = [&](void* triangle) {
        return std::vector{qmPropGetHandle(triangle, 5062), qmPropGetHandle(triangle, 5063),
                           qmPropGetHandle(triangle, 5064)};
    };
    void* const first = qmTinTrianGetFirst(tin);
    void* const second = qmTinTrianGetNext(tin, first);
    EXPECT_TRUE(turn());
    // Both triangles keep their handles and exchange corners: the first gets p[3] for p[0], the
    // second p[1] for p[2]. The new diagonal joins p[1] and p[3] and also passes through (5, 5),
    // so the same box finds it again.
    EXPECT_EQ(get_corners(first), (std::vector{p[3], p[1], p[2]}));
    EXPECT_EQ(get_corners(second), (std::vector{p[0], p[1], p[3]}));
    EXPECT_TRUE(turn());
    EXPECT_EQ(qmTinTrianGetByPos(tin, 2, 6) != nullptr, true);
    // Also between triangles that run in different ways.
    qmTinDelTrian(tin, qmTinTrianGetByPos(tin, 2, 6));
    // The corners p[0], p[3], p[2] run clockwise, while those of the other triangle run
    // counterclockwise.
    qmTinAddTrian(tin, p[0], p[3], p[2]);
    EXPECT_TRUE(turn());
    double z = 0;
    // One point beside each side of the square. All must be found, or the turn has left a hole.
    for (const auto& [x, y] : {std::pair(1, 5), {5, 1}, {9, 5}, {5, 9}}) EXPECT_EQ(qmTinGetZ(tin, x, y, &z), 1);
    // Not where the new edge would leave the two.
    qmPropPutFloat(p[1], 5052, 4);
    qmPropPutFloat(p[1], 5053, 3.9);
    qmTinClear(tin, 1);
    qmTinAddTrian(tin, p[0], p[1], p[2]);
    qmTinAddTrian(tin, p[0], p[2], p[3]);
    EXPECT_FALSE(turn());
}

TEST_F(Terrain, FilesAddWhatTheyHold) {
    Fill(tin);
    // The ending of the name selects the format, in capitals or not. An unknown one is refused
    // before a file is created.
    EXPECT_EQ(qmTinSave(tin, (folder + u"m.xyz").c_str(), 0), 0);
    EXPECT_FALSE(std::filesystem::exists(std::filesystem::path(folder + u"m.xyz")));
    EXPECT_EQ(qmTinSave(tin, (folder + u"m.TIN").c_str(), 0), 1);
    const std::string file = ReadAll(u"m.TIN");
    EXPECT_EQ(file.size(), 346u);
    // The length has to be given, since the string would otherwise end at the first zero byte.
    EXPECT_EQ(file.substr(0, 10), std::string("KWTIN008\0\0", 10));

    void* const other = qmBlockAddTIN(model);
    // Loading adds to what is there, so the second time doubles the 4 points and 2 triangles. The
    // corners of the added triangles must be found among the added points.
    for (int time = 0; time < 2; ++time) EXPECT_EQ(qmTinLoad(other, (folder + u"m.TIN").c_str(), 1), 1);
    EXPECT_EQ(CountPoints(other), 8);
    EXPECT_EQ(CountTriangles(other), 4);
    double z = 0;
    EXPECT_EQ(qmTinGetZ(other, 3, 4, &z), 1);

    EXPECT_EQ(qmTinSave(tin, (folder + u"m.pnt").c_str(), 0), 1);
    EXPECT_EQ(ReadAll(u"m.pnt"), ",0.0,0.0,0.0\r\n,10.0,0.0,10.0\r\n,10.0,10.0,20.0\r\n,0.0,10.0,10.0\r\n");
    // A line needs a name, which may be empty, and three numbers; what follows them is ignored.
    // The line with three fields and the empty one are skipped, which leaves two points.
    WriteAll(u"n.pnt", "Höhe,100.5,200,12.25\r\n1,2,3\n\n" + std::string(300, 'x') + ",0,1234.5,-2,more\n");
    qmTinClear(other, 0);
    EXPECT_EQ(qmTinLoad(other, (folder + u"n.pnt").c_str(), 1), 1);
    EXPECT_EQ(CountPoints(other), 2);
    static_cast<QmDbTIN&>(Entity(other)).points.GetFirst()->SetName(u"Höhe, alt");
    EXPECT_EQ(qmTinSave(other, (folder + u"n.pnt").c_str(), 0), 1);
    // The comma parts the fields, so the one in the name is written as a blank. The name of 300
    // letters comes out empty.
    EXPECT_EQ(ReadAll(u"n.pnt"), "Höhe  alt,100.5,200.0,12.25\r\n,0.0,1234.5,-2.0\r\n");
    EXPECT_EQ(qmTinLoad(other, (folder + u"missing.tin").c_str(), 1), 0);
}

TEST_F(Terrain, DamagedFilesEndSoon) {
    Fill(tin);
    qmTinSave(tin, (folder + u"m.tin").c_str(), 0);
    const std::string good = ReadAll(u"m.tin");
    // The type of the value decides how many bytes are replaced: one for a character, four for an
    // int, eight for a double.
    const auto with = [&](size_t at, auto value) {
        std::string file = good;
        std::memcpy(&file[at], &value, sizeof value);
        return file;
    };
    // Offsets in the 346 bytes of this file. The count of points at 158 is followed by 4 * 34
    // bytes up to 298, the count of triangles by 2 * 20 bytes up to 342, where the count of the
    // boundary ends the file.
    constexpr size_t step = 65, points = 158, triangles = 298, boundary = 342;
    struct Case {
        const char* name;
        std::string file;
        int32_t loaded;
    };
    // The points have the indices 0 to 3, so 4 is none. Byte 7 is the 8 of the version. Cut off at
    // 330, the file ends within the second triangle, which begins at 322. A useless step between
    // the isolines does not stop the loading.
    const Case cases[] = {
        {"a corner that is no point", with(triangles + 8, 4), 0},
        {"the same corner twice", with(triangles + 8, 1), 0},
        {"points without end", with(points, 0x7FFFFFFF), 0},
        {"fewer than no points", with(points, -1), 0},
        {"too many points on the boundary", with(boundary, 3004), 0},
        {"another kind of file", with(0, 'X'), 0},
        {"a later version", with(7, '9'), 0},
        {"a step backwards between the isolines", with(step, -1.0), 1},
        {"a step of no size", with(step, 0.0), 1},
        {"cut off", good.substr(0, 330), 0},
    };
    for (const Case& c : cases) {
        void* const other = qmBlockAddTIN(model);
        WriteAll(u"d.tin", c.file);
        EXPECT_EQ(qmTinLoad(other, (folder + u"d.tin").c_str(), 1), c.loaded) << c.name;
        // The step is 1 after each of the files, whether it was loaded or refused.
        EXPECT_EQ(Get(other, 3844), 1) << c.name;
    }
    EXPECT_EQ(qmTinLoad(tin, std::u16string(300, u'x').append(u".tin").c_str(), 1), 0);
    EXPECT_EQ(CountPoints(tin), 4);
}

TEST_F(Terrain, KeepsABoundary) {
    Fill(tin);
    CTinPoint* const p = Tin().points.GetFirst();
    Tin().boundary = {p, CTinList<CTinPoint>::GetNext(p)};
    qmTinSave(tin, (folder + u"b.tin").c_str(), 0);
    QmDbTIN& other = static_cast<QmDbTIN&>(Entity(qmBlockAddTIN(model)));
    EXPECT_TRUE(other.Load(folder + u"b.tin"));
    ASSERT_EQ(other.boundary.size(), 2u);
    // The boundary holds pointers to points. After loading they must lead to the points of the new
    // terrain, here to the second one.
    EXPECT_EQ(other.boundary[1]->at.x, 10);
    other.DeletePoint(*other.boundary[0]);
    // A deleted point has to leave the boundary, too, or its pointer would lead to nothing.
    EXPECT_EQ(other.boundary.size(), 1u);
}

TEST_F(Terrain, InDrawings) {
    Fill(tin);
    const std::u16string file = folder + u"m.tin", plan = folder + u"plan.qmd", again = folder + u"again.qmd";
    qmTinSave(tin, file.c_str(), 0);
    void* const linked = qmBlockAddTIN(model);
    // With 0 the terrain stays linked to its file, so the drawing depends on that file when it is
    // opened.
    EXPECT_EQ(qmTinLoad(linked, file.c_str(), 0), 1);
    EXPECT_EQ(qmDrwSave(drawing, plan.c_str(), 0, nullptr), 1);
    // Loading replaces what the drawing holds, and the handles from before are of no more use; the
    // terrains are fetched again by their index in the block.
    const auto open = [&](const std::u16string& name) {
        EXPECT_EQ(qmDrwLoad(drawing, name.c_str(), nullptr, nullptr), 1);
        void* const block = qmDrwGetFirstObject(drawing, 5);
        return std::pair(CountPoints(qmBlockGetTIN(block, 0)), CountPoints(qmBlockGetTIN(block, 1)));
    };
    EXPECT_EQ(open(plan), std::pair(4, 4));
    // What stands in for a file that is missing is not saved.
    std::filesystem::rename(std::filesystem::path(file), std::filesystem::path(file + u"x"));
    // The first terrain is stored in the drawing and still has its 4 points. The linked one shows
    // 3 others while its file is away.
    EXPECT_EQ(open(plan), std::pair(4, 3));
    qmDrwSave(drawing, again.c_str(), 0, nullptr);
    std::filesystem::rename(std::filesystem::path(file + u"x"), std::filesystem::path(file));
    EXPECT_EQ(open(again), std::pair(4, 4));
}

TEST_F(Terrain, LinesOfEqualHeight) {
    struct Case {
        const char* name;
        double z[3];
        double step;
        size_t count;
    };
    // The slope crosses the levels 1, 2 and 3. A flat triangle on a level gives its three edges,
    // and an edge on a level gives itself. No more than 50 lines are made. At 1e17 neighbouring
    // doubles are 16 apart, so adding a step of 1 to a level would not move it on.
    const Case cases[] = {{"a slope", {0.5, 0.5, 3.5}, 1, 3},    {"a corner touches a level", {0, 0.5, 0.5}, 1, 0},
                          {"flat on a level", {2, 2, 2}, 1, 3},  {"flat beside one", {2.5, 2.5, 2.5}, 1, 0},
                          {"too many", {0.5, 0.5, 99}, 1, 50},   {"an edge on a level", {1, 1, 1.5}, 1, 1},
                          {"high up", {1e17, 1e17, 2e17}, 1, 50}};
    for (const Case& c : cases) {
        std::vector<CTinContour> lines;
        TinAddContours({{{0, 0, c.z[0]}, {10, 0, c.z[1]}, {0, 10, c.z[2]}}}, c.step, lines);
        EXPECT_EQ(lines.size(), c.count) << c.name;
    }
    // -3.3 + (0.1 + 3.3) is not 0.1.
    std::vector<CTinContour> through_a_corner;
    // The level 2 passes through the second corner and the middle of the side opposite, (1, 4.7).
    // It must give one line, though two sides meet in that corner.
    TinAddContours({{{-3.3, 0.7, 1}, {0.1, 0.3, 2}, {5.3, 8.7, 3}}}, 2, through_a_corner);
    ASSERT_EQ(through_a_corner.size(), 1u);
    ExpectNear(through_a_corner[0].line.end, {1, 4.7});

    EXPECT_EQ(qmPropPutFloat(tin, 3844, 0), 0);
    // Here the call returns true, but the step stays 1.
    EXPECT_TRUE(Entity(tin).SetPropValue(3844, u"0"));
    EXPECT_EQ(Get(tin, 3844), 1);
}

TEST_F(Terrain, IsShownAsFarAsItGoes) {
    Fill(tin);
    ExpectNear(Show(tin), {0, 0, 10, 10});
    // The point belongs to no triangle, but counts for the extents.
    qmTinAddPoint(tin, 0, 30, 5, 1);
    ExpectNear(Show(tin), {0, 0, 30, 10});
    EXPECT_EQ(Get(tin, 3832), 30);
    EXPECT_EQ(Entity(tin).GetPropCount(), 20);
    // In a call of a host's callback, the handles of what is deleted are dead at once.
    EXPECT_EQ(qmBlockAddClone(model, tin), nullptr);
}

/* The commands, used with the mouse. */

struct TerrainCommands : WindowScene {
    void* const tin = qmBlockAddTIN(model);

    TerrainCommands() {
        Zoom();
        void* p[4];
        // A square from 10 to 110 in both directions, in the same order as in Fill, with the
        // diagonal from p[0] to p[2].
        for (int i = 0; i < 4; ++i) p[i] = qmTinAddPoint(tin, 0, i == 1 || i == 2 ? 110 : 10, i > 1 ? 110 : 10, i);
        qmTinAddTrian(tin, p[0], p[1], p[2]);
        qmTinAddTrian(tin, p[0], p[2], p[3]);
        qmDrwRegenViews(drawing, nullptr);
    }
};

TEST_F(TerrainCommands, SwapEdgesAndDeleteTriangles) {
    // The diagonal runs upwards to the right, and then downwards.
    const auto is_upwards = [this] { return qmTinTrianGetByPos(tin, 30, 60) != qmTinTrianGetByPos(tin, 60, 30); };
    EXPECT_TRUE(is_upwards());
    // The steps run while the command below is at work, so each checks what the click of the step
    // before has done. (60, 110) is the middle of the upper side, (60, 60) that of the diagonal.
    Plan({[this] { Click(60, 110); },
          [&] {
              EXPECT_TRUE(is_upwards()) << "an outer edge";
              Click(60, 60);
          },
          [&] {
              EXPECT_FALSE(is_upwards());
              RightClick(5, 5);
          }});
    EXPECT_EQ(qmWndExeCommand(window, 332, 0), 1);
    EXPECT_FALSE(is_upwards());

    // The diagonal now follows x + y = 120. The first click lies on it and meets no triangle, the
    // second lies in the lower left one, and the third is outside, so one triangle goes. Escape
    // ends the command without bringing it back.
    Plan({[this] { Click(60, 60); }, [this] { Click(30, 80); }, [this] { Click(200, 80); },
          [this] { Press(VK_ESCAPE); }});
    EXPECT_EQ(qmWndExeCommand(window, 333, 0), 1);
    EXPECT_EQ(Int(tin, 3842), 1);
    EXPECT_EQ(qmTinTrianGetByPos(tin, 30, 40), nullptr);
    EXPECT_FALSE(qmPropGetBool(tin, 3028));
}
