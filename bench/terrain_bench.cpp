// terrain_bench.cpp: a terrain of a million points and two million triangles: loading it, and asking heights and profiles.
#include "ratio.h"

#include "terrain/surface.h"
#include "terrain/tin.h"

#include <cmath>
#include <cstdio>
#include <filesystem>
#include <random>
#include <string>

// Builds one grid twice, as a CKwTIN with shared points and as a CSurface of loose triangles, and
// times random questions against rebuilding the index that answers them. The TIN then drops its
// triangles, gets a second million points and is saved to a temporary file, whose loading is timed
// against a copy of as many bytes. Each verdict goes into fast with &=, which, unlike &&, still
// runs the later measurements after a failure. The exit status is 0 only if every ratio held.
constexpr int Side = 1000, Questions = 100'000;

static CGePoint3 GetPoint(int x, int y) { return {x * 10.0, y * 10.0, 100 * std::sin(x * 0.01) * std::cos(y * 0.013)}; }

int main() {
    CKwTIN tin;
    CSurface surface;
    std::vector<CTinPoint*> points;
    for (int y = 0; y < Side; ++y)
        for (int x = 0; x < Side; ++x) points.push_back(tin.AddPoint(GetPoint(x, y)));
    for (int y = 1; y < Side; ++y)
        for (int x = 1; x < Side; ++x) {
            // Both triangles run counter-clockwise and share the diagonal a-c: for x = y = 1 the
            // corners are points 0, 1, 1001 and 1000.
            CTinPoint *const a = points[(y - 1) * Side + x - 1], *const b = points[(y - 1) * Side + x],
                             *const c = points[y * Side + x], *const d = points[y * Side + x - 1];
            tin.AddTriangle(a, b, c);
            tin.AddTriangle(a, c, d);
            surface.AddTriangle({a->at, b->at, c->at});
            surface.AddTriangle({a->at, c->at, d->at});
        }

    std::mt19937 source(1);
    std::uniform_real_distribution<double> place(0, (Side - 1) * 10.0);
    std::vector<CGePoint> places;
    for (int i = 0; i < Questions; ++i) places.push_back({place(source), place(source)});
    double sum = 0;
    // Each question alone, against learning anew what lies where.
    const CGePoint outside(-1, -1);
    double z;
    const auto learn = [&] {
        // The question after Forget is what makes the index be built again; its place lies off the
        // grid, which begins at 0.
        tin.triangles.Forget();
        tin.GetZ(outside, z);
    };
    bool fast = PrintRatio(
        "100,000 heights, against building the index", 2,
        [&] {
            for (const CGePoint& at : places)
                if (tin.GetZ(at, z)) sum += z;
        },
        learn, 5);
    fast &= PrintRatio(
        "100,000 profiles, against building the index", 2,
        [&] {
            for (const CGePoint& at : places) sum += static_cast<double>(tin.IntersectLine(at, at + CGePoint(15, 12)));
        },
        learn, 5);
    fast &= PrintRatio(
        "100,000 heights of a surface, against its index", 2,
        [&] {
            for (const CGePoint& at : places) sum += surface.GetZ(at);
        },
        [&] {
            surface.ForgetTree();
            sum += surface.GetZ(outside);
        },
        5);

    const std::u16string file = (std::filesystem::temp_directory_path() / "terrain_bench.tin").u16string();
    tin.ClearTriangles();
    // At y = 7 these lie between the grid rows at 0 and 10, so none repeats a grid point.
    for (int i = 0; i < Side * Side; ++i) tin.AddPoint({i * 0.5, 7, 7});
    tin.Save(file);
    const auto size = std::filesystem::file_size(std::filesystem::path(file));
    std::vector<char> from(size, 1), to(size);
    CKwTIN read;
    std::vector<CTinPoint*> made(2 * Side * Side);
    fast &= PrintRatio(
        "loading 2,000,000 points, against copying them", 3, [&] { read.Load(file); },
        [&] {
            std::copy(from.begin(), from.end(), to.begin());
            // Copied bytes make no objects, so the baseline also allocates and frees 2,000,000
            // points.
            for (CTinPoint*& point : made) point = new CTinPoint(read, {});
            for (CTinPoint* point : made) delete point;
        },
        5, [&] { read.Clear(); });
    std::filesystem::remove(std::filesystem::path(file));
    // Printing the sum keeps the answers in use, so that the compiler cannot drop the questions.
    std::printf("(%g)\n", sum);
    return !fast;
}
