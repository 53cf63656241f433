// hatch.cpp: hatches, as hosts give them patterns and boundaries.
#include "annotation/hatch.h"
#include "api/arguments.h"

#include "morvelant.h"

// Hosts build and read hatches here through handles, and an entity of another kind is treated like
// a handle without one. Patterns and boundaries are given piece by piece: a start call, then lines
// or points, then an end call, while the hatch itself keeps the pieces in between. Each loop of a
// boundary is closed by its own call before the area is ended.
static const QmDbHatch* AsHatch(void* handle) { return AsKind<QmDbHatch>(AsEntity(handle), EntHatch); }
template <class... Reals>
static QmDbHatch* EditHatch(void* handle, Reals... reals) {
    return AsKind<QmDbHatch>(EditEntity(handle, reals...), EntHatch);
}

void* qmBlockAddHatch(void* handle, const char16_t* name, const char16_t* source, double scale, double angle) {
    QmDbBlock* block = EditBlock(handle, scale, angle);
    return block ? KwToHandle(block->AddHatch(AsText(name), AsText(source), scale, angle)) : nullptr;
}

/* Patterns. */

int32_t qmHatchSetPattern(void* handle, const char16_t* file, const char16_t* name, double scale, double angle) {
    QmDbHatch* hatch = EditHatch(handle, scale, angle);
    return hatch && hatch->SetPattern(AsText(file), AsText(name), scale, angle);
}

int32_t qmHatchPatStart(void* handle) {
    QmDbHatch* hatch = EditHatch(handle);
    if (hatch) hatch->StartPattern();
    return hatch != nullptr;
}

int32_t qmHatchPatLine(void* handle, double angle, double x0, double y0, double dx, double dy, int32_t dashes,
                       double dash1, double dash2, double dash3, double dash4, double dash5, double dash6, double dash7,
                       double dash8) {
    const double all[] = {dash1, dash2, dash3, dash4, dash5, dash6, dash7, dash8};
    QmDbHatch* hatch = EditHatch(handle, angle, x0, y0, dx, dy);
    // Tested before the count is narrowed and used for copying: 0 to 8 pass, -1 and 9 do not.
    if (!hatch || dashes < 0 || static_cast<size_t>(dashes) > std::size(all)) return 0;
    QmHatchPatternLine line{angle, x0, y0, dx, dy, static_cast<uint16_t>(dashes)};
    std::copy_n(all, dashes, line.dashes);
    // The dash lengths were not among the numbers given to EditHatch, so an infinite one or a NaN
    // is caught here by the total. Only copied dashes matter: with a count of 2, dash3 to dash8
    // are ignored.
    return std::isfinite(line.GetTotal()) && hatch->AddPatternLine(line);
}

int32_t qmHatchPatEnd(void* handle) {
    QmDbHatch* hatch = EditHatch(handle);
    if (hatch) hatch->EndPattern();
    return hatch != nullptr;
}

/* Boundaries. */

int32_t qmHatchBoundStart(void* handle) {
    QmDbHatch* hatch = EditHatch(handle);
    if (hatch) hatch->StartArea();
    return hatch != nullptr;
}

int32_t qmHatchBoundPoint(void* handle, double x, double y) {
    QmDbHatch* hatch = EditHatch(handle, x, y);
    return hatch && hatch->AddPoint({x, y});
}

int32_t qmHatchBoundEndLoop(void* handle) {
    QmDbHatch* hatch = EditHatch(handle);
    return hatch && hatch->EndLoop();
}

int32_t qmHatchBoundEnd(void* handle) {
    QmDbHatch* hatch = EditHatch(handle);
    if (hatch) hatch->EndArea();
    return hatch != nullptr;
}

int32_t qmHatchGetLoopSize(void* handle, int32_t index) {
    const QmDbHatch* hatch = AsHatch(handle);
    if (!hatch || index < 0) return 0;
    const std::vector<uint32_t>& sizes = hatch->GetValue().sizes;
    const auto loop = static_cast<size_t>(index);
    // A loop that does not exist has size 0.
    return loop < sizes.size() ? static_cast<int32_t>(sizes[loop]) : 0;
}

int32_t qmHatchGetPoint(void* handle, int32_t index, double* x, double* y) {
    const QmDbHatch* hatch = AsHatch(handle);
    // The index runs through the points of all loops in one list and does not restart: after a
    // first loop of 4 points, the second begins at index 4.
    if (!hatch || index < 0 || static_cast<size_t>(index) >= hatch->GetValue().points.size()) return 0;
    const CGePoint& point = hatch->GetValue().points[static_cast<size_t>(index)];
    Put(x, y, point);
    return 1;
}
