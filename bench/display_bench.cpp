// display_bench.cpp: a million lines: made, painted, passed over and picked.
#include "api/arguments.h"
#include "database/view.h"
#include "display/lines.h"
#include "morvelant.h"
#include "platform/graphics/device.h"
#include "ratio.h"

#include <cmath>
#include <cstring>
#include <memory>
#include <random>

static constexpr int Count = 1000000, Width = 1920, Height = 1080;

/// Lines of fifty pixels all over a picture.
struct Plan {
    // The members depend on those above them: model on drawing, view on model, list on view, and
    // dc on surface.
    void* const drawing = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(drawing, TableBlock));
    QmDbView& view = *model.drawing->views->GetFirst();
    CDispList& list = view.list;
    std::vector<QmDbEntity*> entities;
    std::vector<CGeLine> lines;
    std::shared_ptr<Surface> surface = CreateSurface(Width, Height);
    HDC dc = CreateSurfaceDC(surface, {}, Region(RECT{0, 0, Width, Height}));
    CDispDrawParams request;

    // Keeps each line twice, as plain geometry for DrawBare and as an entity in the model. Starts
    // lie within the picture, while ends may reach up to 50 beyond it.
    Plan() {
        std::mt19937 random(1);
        std::uniform_real_distribution<double> x(0, Width), y(0, Height), angle(0, TwoPi);
        for (int i = 0; i < Count; ++i) {
            const CGePoint start(x(random), y(random)), end = GePolarPoint(start, angle(random), 50);
            lines.emplace_back(start, end);
            entities.push_back(AsEntity(qmBlockAddLine(&model, start.x, start.y, end.x, end.y)));
        }
        request.dc = dc;
        // The last row and column are included, hence 1919 and 1079.
        request.pixels = {0, 0, Width - 1, Height - 1};
    }
    ~Plan() {
        DeleteDC(dc);
        qmDeleteDrawing(drawing);
    }

    // At one unit per pixel and no shift the picture covers exactly the area in which the lines
    // start.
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
            // Rows count downwards while y grows upwards. For y = 100 this is 540 - 100 + 0.5, cut
            // to 440, plus 540: row 980.
            int y = static_cast<int>(Height / 2 - line.start.y + 0.5) + Height / 2;
            const int x1 = static_cast<int>(line.end.x - Width / 2 + 0.5) + Width / 2;
            const int y1 = static_cast<int>(Height / 2 - line.end.y + 0.5) + Height / 2;
            const int dx = std::abs(x1 - x), dy = std::abs(y1 - y), sx = x < x1 ? 1 : -1, sy = y < y1 ? 1 : -1;
            // Bresenham's steps, with twice taken before error changes. For dx = 3 and dy = 1
            // error starts at 2: x moves, then x and y, then x. The loop ends on reaching the end
            // point, which stays unpainted.
            for (int error = dx - dy; x != x1 || y != y1;) {
                // Tested per pixel, because lines that leave the picture would otherwise write
                // outside the surface.
                if (x >= 0 && x < Width && y >= 0 && y < Height) pixels[y * Width + x] = 0xFFFFFF;
                const int twice = 2 * error;
                if (twice > -dy) error -= dy, x += sx;
                if (twice < dx) error += dx, y += sy;
            }
        }
    }
    // Touches the box of each group and does nothing else. This is the yardstick for the
    // measurements that should cost little more than looking at the boxes.
    double ReadBoxes() const {
        double sum = 0;
        list.ForEachGroup([&](const CDispGroup& group) { sum += group.extents.xmin + group.extents.ymax; });
        return sum;
    }
};

/// What a list has to keep of a line at least: a group with its object.
struct Record {
    // Only the size counts; the bytes hold nothing meaningful.
    char bytes[sizeof(CDispGroup) + sizeof(CDispLine)];
};

int main() {
    qmInitialize();
    const auto plan = std::make_unique<Plan>();
    volatile double sum;
    const auto walk = [&] { sum = plan->ReadBoxes(); };

    bool fast = PrintRatio(
        "a million lines regenerated", 4, [&] { plan->view.RegenAll(); },
        [&] {
            // The memory is left unset, so that memset below is the only write to it.
            const auto records = std::make_unique_for_overwrite<Record[]>(Count);
            for (int i = 0; i < Count; ++i) std::memset(&records[i], i, sizeof(Record));
            // Reading one byte back into a volatile keeps the writes from being dropped.
            sum = records[Count / 2].bytes[7];
        });
    fast &= PrintRatio(
        "all of them painted", 3, [&] { plan->Draw(1); }, [&] { plan->DrawBare(); });
    // The centre moves to x = 100,960, while no line reaches beyond 1970, so nothing is to be
    // painted.
    fast &= PrintRatio(
        "a picture beside them", 2, [&] { plan->Draw(0.001, 1e5); }, walk);
    // At 0.001 units per pixel the picture covers 1.92 x 1.08 units, so few of the lines can touch
    // it.
    fast &= PrintRatio(
        "a picture of a corner", 2, [&] { plan->Draw(0.001); }, walk);
    // A line of 50 units is 50 / 30, about 1.7 pixels long.
    fast &= PrintRatio(
        "all of them below two pixels", 2, [&] { plan->Draw(30); }, walk);
    fast &= PrintRatio(
        "one picked by a point", 2,
        [&] { sum = plan->list.PickEntity(CGeRect(900, 500, 900.01, 500.01), false, false) != nullptr; }, walk);
    fast &= PrintRatio(
        "a hundred moved one by one", 1,
        [&] {
            // A hundred neighbours from the middle of the list are moved and regenerated singly.
            // Together they may take no longer than one walk over the boxes, which leaves no room
            // for a walk per line.
            for (int i = 0; i < 100; ++i) {
                QmDbEntity& line = *plan->entities[Count / 2 + i];
                line.Move({1, 1});
                plan->view.Regen(line);
            }
        },
        walk);
    return !fast;
}
