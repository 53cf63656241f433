// snap_test.cpp: the points that each kind offers to the cursor.
#include "tests/entities/scene.h"

#include <functional>
#include <numbers>
#include <optional>

using std::numbers::pi;

TEST_F(Scene, EntitiesOfferTheirPoints) {
    const std::function<void*()> line = [&] { return qmBlockAddLine(model, 0, 0, 10, 0); };
    const auto circle = [&] { return qmBlockAddCircle(model, 0, 0, 5, 0); };
    const auto quarter = [&] { return qmBlockAddArc(model, 0, 0, 5, 0, pi / 2); };
    const auto ellipse = [&] { return qmBlockAddEllipse(model, 0, 0, 5, 2, pi / 2, 0, 0); };
    const auto elliptic_arc = [&] { return qmBlockAddEllipse(model, 0, 0, 5, 2, 0, 0, pi / 2); };
    const auto xline = [&] { return qmBlockAddXline(model, 0, 0, pi / 4, 0); };
    const auto ray = [&] { return qmBlockAddXline(model, 0, 0, pi / 4, 1); };
    const auto waves = [&] {
        void* const two = qmBlockAddPolyline(model, 0, 0, 0);
        for (const double x : {0.0, 10.0, 20.0}) qmPlineAddVer2(two, nullptr, x, 0, -1, 0, 0);
        return two;
    };
    const auto rounded = [&] { return qmBlockAddRect2(model, -10, -10, 20, 20, 2, 0); };
    const auto point = [&] { return qmBlockAddPoint(model, 3, 4); };
    const auto face = [&] { return qmBlockAddFace(model, 0, 0, 0, 100, 10, 0, 0, 0, 10, 0); };
    constexpr uint32_t perp = SnapPerpendicular;

    const struct {
        const char* name;
        std::function<void*()> make;
        uint32_t modes;
        CGePoint cursor;
        std::optional<CGePoint> base;
        uint32_t kind;  // 0 for none
        CGePoint point;
    } cases[] = {
        {"of two ends equally near, the end", line, SnapEnd, {5, 1}, {}, SnapEnd, {10, 0}},
        {"an end before a nearest point at the same place", line, SnapEnd | SnapNear, {12, 0}, {}, SnapEnd, {10, 0}},
        {"middle of a line", line, SnapEnd | SnapMid, {6, 0}, {}, SnapMid, {5, 0}},
        {"beyond a line's end", line, perp, {0, 0}, CGePoint{15, 3}, perp, {15, 0}},
        {"a base on the line has no foot", line, perp, {0, 0}, CGePoint{5, 0}, 0, {}},
        {"a circle has no end", circle, SnapEnd, {5, 0}, {}, 0, {}},
        {"first of four equal quadrants", circle, SnapQuadrant, {0, 0}, {}, SnapQuadrant, {5, 0}},
        {"nearest on a circle", circle, SnapNear, {0, 9}, {}, SnapNear, {0, 5}},
        {"from a circle's centre only the far foot", circle, perp, {5, 0}, CGePoint{0, 0}, perp, {-5, 0}},
        {"far side of a circle", circle, perp, {-4, 0}, CGePoint{9, 0}, perp, {-5, 0}},
        {"tangent to a circle", circle, SnapTangent, {0, 5}, CGePoint{10, 0}, SnapTangent, {2.5, 4.33012701892}},
        {"no tangent from inside", circle, SnapTangent, {0, 5}, CGePoint{1, 0}, 0, {}},
        {"of an arc's ends equally near, the start", quarter, SnapEnd, {0, 0}, {}, SnapEnd, {5, 0}},
        {"only quadrants on the arc", quarter, SnapQuadrant, {-5, 0}, {}, SnapQuadrant, {5, 0}},
        {"an arc's end too far off", quarter, SnapNear, {-9, -9}, {}, 0, {}},
        {"nearest on an arc", quarter, SnapNear, {4, 4}, {}, SnapNear, {3.5355339059, 3.5355339059}},
        {"middle of an arc", quarter, SnapMid | SnapCenter, {3, 3}, {}, SnapMid, {3.5355339059, 3.5355339059}},
        {"a turned ellipse", ellipse, SnapQuadrant, {0, 9}, {}, SnapQuadrant, {0, 5}},
        {"an ellipse has no end", ellipse, SnapEnd, {0, 5}, {}, 0, {}},
        {"end of an elliptic arc", elliptic_arc, SnapEnd, {0, 3}, {}, SnapEnd, {0, 2}},
        {"foot on an ellipse", ellipse, perp, {0, 5}, CGePoint{0, 9}, perp, {0, 5}},
        {"the far side of an ellipse", ellipse, perp, {-2, 0}, CGePoint{9, 0}, perp, {-2, 0}},
        {"no foot where the arc does not run", elliptic_arc, perp, {-5, 0}, CGePoint{-20, 0}, perp, {5, 0}},
        {"beside the corner between two arcs", waves, SnapNear, {10, -1}, {}, SnapNear, {10, 0}},
        {"foot on a round corner", rounded, perp, {9, 9}, CGePoint{}, perp, {9.41421356, 9.41421356}},
        {"nearest on a round corner", rounded, SnapNear, {11, 11}, {}, SnapNear, {9.41421356, 9.41421356}},
        {"a construction line has no end", xline, SnapEnd, {0, 0}, {}, 0, {}},
        {"behind a construction line's base", xline, SnapNear, {-4, -4}, {}, SnapNear, {-4, -4}},
        {"behind a ray", ray, SnapNear, {-4, -4}, {}, SnapNear, {0, 0}},
        {"a ray's base", ray, SnapEnd, {1, 0}, {}, SnapEnd, {0, 0}},
        {"a foot behind a ray", ray, perp, {0, 0}, CGePoint{-4, 0}, perp, {-2, -2}},
        {"a point is a node", point, SnapNode | SnapEnd, {0, 0}, {}, SnapNode, {3, 4}},
        {"and nothing else", point, SnapEnd | SnapNear, {3, 4}, {}, 0, {}},
        {"a corner high up is far away", face, SnapEnd, {1, 1}, {}, SnapEnd, {10, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        QmSnapRequest request;
        request.modes = c.modes;
        request.cursor = c.cursor;
        request.aperture = 2;
        request.base_valid = c.base.has_value();
        if (c.base) request.base = *c.base;
        ASSERT_EQ(Entity(c.make()).GetSnapPoint(request), c.kind != 0);
        EXPECT_EQ(request.kind, c.kind);
        if (c.kind) ExpectNear(request.point, c.point);
    }
}

TEST_F(Scene, WithoutABasePointSomeSnapsAreFinishedLater) {
    void* const circle = qmBlockAddCircle(model, 0, 0, 5, 0);
    for (const uint32_t mode : {SnapPerpendicular, SnapTangent}) {
        QmSnapRequest request;
        request.modes = mode;
        request.cursor = {5, 1};
        EXPECT_FALSE(Entity(circle).GetSnapPoint(request));
        EXPECT_EQ(request.kind, mode);
        EXPECT_EQ(request.deferred, &Entity(circle));
        EXPECT_EQ(request.point, CGePoint(5, 1));
    }
}
