// display_bench.cpp: a million lines: made, painted, passed over and picked.
#include "../tests/display/test_entity.h"
#include "platform/device.h"
#include "ratio.h"

#include <cmath>
#include <cstring>
#include <memory>
#include <random>

static constexpr int Count = 1000000, Width = 1920, Height = 1080;

struct Entity : TestEntity {
    /// As much as an entity of the database holds besides.
    char rest[120];

    /// Nothing changes while we measure.
    uint8_t GetState() const override { return TestEntity::GetState() & ~DispUncounted; }
};

struct Plan {
    TestLayer layer;
    std::vector<std::unique_ptr<Entity>> entities;
    std::vector<CGeLine> lines;
    CDispList list;
    HDC dc;
    std::shared_ptr<Surface> surface = CreateSurface(Width, Height);
    CDispDrawParams request;

    Plan() {
        std::mt19937 random(1);
        std::uniform_real_distribution<double> x(0, Width), y(0, Height), angle(0, TwoPi);
        for (int i = 0; i < Count; ++i) {
            entities.push_back(std::make_unique<Entity>());
            entities.back()->layer = &layer;
            const CGePoint start(x(random), y(random));
            lines.emplace_back(start, GePolarPoint(start, angle(random), 50));
        }
        dc = CreateSurfaceDC(surface, {}, Region(RECT{0, 0, Width, Height}));
        request.dc = dc;
        request.pixels = {0, 0, Width - 1, Height - 1};
        request.center = {Width / 2, Height / 2};
    }
    ~Plan() { DeleteDC(dc); }

    void Regenerate() {
        list.Clear();
        for (int i = 0; i < Count; ++i) {
            list.BeginGroup(entities[i].get());
            list.AddLine(entities[i].get(), lines[i].start, lines[i].end, false);
            list.EndGroup();
        }
    }
    void Draw(double units_per_pixel, double shift = 0) {
        request.units_per_pixel = units_per_pixel;
        request.center = {Width / 2 + shift, Height / 2};
        list.Draw(request);
    }
    /// The same lines with nothing around them.
    void DrawBare() {
        uint32_t* const pixels = surface->pixels;
        for (const CGeLine& line : lines) {
            int x = static_cast<int>(line.start.x - Width / 2 + 0.5) + Width / 2;
            int y = static_cast<int>(Height / 2 - line.start.y + 0.5) + Height / 2;
            const int x1 = static_cast<int>(line.end.x - Width / 2 + 0.5) + Width / 2;
            const int y1 = static_cast<int>(Height / 2 - line.end.y + 0.5) + Height / 2;
            const int dx = std::abs(x1 - x), dy = std::abs(y1 - y), sx = x < x1 ? 1 : -1, sy = y < y1 ? 1 : -1;
            for (int error = dx - dy; x != x1 || y != y1;) {
                if (x >= 0 && x < Width && y >= 0 && y < Height) pixels[y * Width + x] = 0xFFFFFF;
                const int twice = 2 * error;
                if (twice > -dy) error -= dy, x += sx;
                if (twice < dx) error += dx, y += sy;
            }
        }
    }
    double ReadBoxes() const {
        double sum = 0;
        list.ForEachGroup([&](const CDispGroup& group) { sum += group.extents.xmin + group.extents.ymax; });
        return sum;
    }
};

/// What a list has to keep of a line at least: a group with its object.
struct Record {
    char bytes[sizeof(CDispGroup) + 120];
};

int main() {
    auto plan = std::make_unique<Plan>();
    volatile double sum;
    const auto walk = [&] { sum = plan->ReadBoxes(); };

    bool fast = PrintRatio("regeneration", 4, [&] { plan->Regenerate(); }, [&] {
        const auto records = std::make_unique_for_overwrite<Record[]>(Count);
        for (int i = 0; i < Count; ++i) std::memset(&records[i], i, sizeof(Record));
        sum = records[Count / 2].bytes[7];
    });
    fast &= PrintRatio("full repaint", 3, [&] { plan->Draw(1); }, [&] { plan->DrawBare(); });
    fast &= PrintRatio("frame beside the plan", 2, [&] { plan->Draw(0.01, 1e5); }, walk);
    fast &= PrintRatio("frame of a corner", 2, [&] { plan->Draw(0.001); }, walk);
    fast &= PrintRatio("frame of lines below two pixels", 2, [&] { plan->Draw(30); }, walk);
    fast &= PrintRatio("picking by point", 2, [&] { sum = plan->list.PickEntity(CGeRect(900, 500, 900.01, 500.01), false, false) != nullptr; }, walk);
    Entity& changed = *plan->entities[Count / 2];
    fast &= PrintRatio("a thousand entities regenerated one by one", 1, [&] {
        for (int i = 0; i < 1000; ++i) {
            plan->list.ReuseGroup(&changed);
            plan->list.AddLine(&changed, {double(i), 0}, {0, 9}, false);
            plan->list.EndGroup();
        }
    }, walk);
    return !fast;
}
