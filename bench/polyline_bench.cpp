// polyline_bench.cpp: contour maps, shown, crossed and offset.
#include "api/arguments.h"
#include "database/view.h"
#include "entities/intersect.h"
#include "entities/polyline.h"
#include "morvelant.h"
#include "ratio.h"

#include <numbers>

namespace {

// Times three kinds of work on contour polylines. A million vertices are shown against as many
// separate lines along the same curves; then two close rings are tested for crossings and one is
// offset, both against merely reading the vertices. Each Drawing deletes itself at the end of its
// scope, so the two large ones are gone before the rings are made.
constexpr int Lines = 5'000, Vertices = 200, Size = 1000;

struct Drawing {
    // Comes before the block and the view, which are looked up through it in the order of
    // declaration.
    void* const handle = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(handle, TableBlock));
    void* const view = qmDrwGetFirstObject(handle, TableView);
    ~Drawing() { qmDeleteDrawing(handle); }

    void Show(std::vector<char>& picture) const {
        // Regenerates before it paints, so that both count in the time.
        qmDrwRegenViews(handle, nullptr);
        qmViewRasterizeMem(view, picture.data(), 0, 0, Size, Size, 1);
    }
};

/// A point of the contour with that number.
CGePoint GetPoint(int line, int vertex) {
    return {vertex * double(Size) / Vertices, line * double(Size) / Lines + 5 * std::sin(vertex * 0.1 + line * 0.01)};
}

/// A ring that winds a little, as contours do.
QmDbPolyline& AddContour(void* model, double radius, int count) {
    void* const line = qmBlockAddPolyline(model, 0, 1, 0);
    for (int i = 0; i < count; ++i) {
        // The reach swings 40 times in a turn, by 1 to either side of the radius.
        const double turn = i * 2 * std::numbers::pi / count, at = radius + std::sin(turn * 40);
        qmPlineAddVer(line, nullptr, at * std::cos(turn), at * std::sin(turn));
    }
    return static_cast<QmDbPolyline&>(*AsEntity(line));
}

}  // namespace

int main() {
    qmInitialize();
    bool fast = true;
    {
        Drawing contours, lines;
        for (int i = 0; i < Lines; ++i) {
            void* const line = qmBlockAddPolyline(&contours.model, 0, 0, 0);
            for (int k = 0; k < Vertices; ++k) {
                // The end of each line is the next vertex, so the lines join up along the
                // polyline.
                const CGePoint from = GetPoint(i, k), to = GetPoint(i, k + 1);
                qmPlineAddVer(line, nullptr, from.x, from.y);
                qmBlockAddLine(&lines.model, from.x, from.y, to.x, to.y);
            }
        }
        // Called without a buffer, the function answers how many bytes the picture takes.
        std::vector<char> picture(static_cast<size_t>(qmViewRasterizeMem(lines.view, nullptr, 0, 0, Size, Size, 1)));
        fast &= PrintRatio(
            "a million vertices, shown, to as many lines", 1.5, [&] { contours.Show(picture); },
            [&] { lines.Show(picture); }, 5);
    }

    Drawing drawing;
    constexpr int count = 10'000;
    // Both rings wind in step, so a gap of 0.2 stays between them all around, although their
    // extents overlap almost entirely.
    QmDbPolyline &inner = AddContour(&drawing.model, 100, count), &outer = AddContour(&drawing.model, 100.2, count);
    std::vector<CGePoint> points;
    double sum = 0;
    const auto read = [&] {
        for (const QmDbPolyline* line : {&inner, &outer})
            for (const CGePlineVertex& v : line->GetValue().vertices) sum += v.point.x + v.point.y;
        // Makes the compiler take the sum as read, so that the additions stay.
        asm volatile("" ::"g"(&sum) : "memory");
    };
    fast &= PrintRatio(
        "two contours that don't meet, to reading both", 20, [&] { EntIntersect(inner, outer, ExtendNone, points); },
        read, 101);
    std::vector<QmDbEntity*> made;
    fast &= PrintRatio(
        "parallel of a contour, to reading two", 100, [&] { inner.Offset(0.01, made); }, read, 31);
    return !fast;
}
