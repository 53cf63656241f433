// device.h: pixels in memory, device contexts that draw on them, and the tools that they draw with.
#pragma once

#include "platform/graphics/region.h"

#include <memory>
#include <vector>

/// Pixels 0x00RRGGBB, the top row first.
struct Surface {
    int width = 0, height = 0;
    ptrdiff_t stride = 0;  ///< pixels from one row to the next; negative where the bottom row comes first in memory
    uint32_t* pixels = nullptr;
    std::vector<uint32_t> memory;

    uint32_t* GetRow(int y) const { return pixels + y * stride; }
};

/// The pixel for a colour whose red is in the low byte, and back.
constexpr uint32_t GetPixelOf(COLORREF color) { return (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF); }

/// All white. Null when there is not that much memory.
std::shared_ptr<Surface> CreateSurface(int width, int height);

struct GdiObject {
    enum Kind { Pen, Brush, Font, Bitmap, Area };
    const Kind kind;
    bool is_stock = false;
    /// In how many device contexts it is selected; then it can't be deleted.
    int selected = 0;

    virtual ~GdiObject() = default;

protected:
    explicit GdiObject(Kind kind) : kind(kind) {}
};

struct PenObject : GdiObject {
    int style, width;
    COLORREF color;

    PenObject(int style, int width, COLORREF color) : GdiObject(Pen), style(style), width(width), color(color) {}
};

struct BrushObject : GdiObject {
    enum Look { Nothing = -2, Solid = -1 };
    int hatch;  ///< a `Look`, or one of the hatches
    COLORREF color;

    BrushObject(int hatch, COLORREF color) : GdiObject(Brush), hatch(hatch), color(color) {}
};

struct BitmapObject : GdiObject {
    std::shared_ptr<Surface> surface;

    explicit BitmapObject(std::shared_ptr<Surface> surface) : GdiObject(Bitmap), surface(std::move(surface)) {}
};

struct RegionObject : GdiObject {
    RECT box;
    std::vector<POINT> corners;  ///< of a polygon; a box has none

    explicit RegionObject(const RECT& box) : GdiObject(Area), box(box) {}
    explicit RegionObject(std::vector<POINT> corners) : GdiObject(Area), box(), corners(std::move(corners)) {}
};

/// What `SaveDC` keeps.
struct DrawState {
    std::shared_ptr<GdiObject> pen, brush, font;
    std::shared_ptr<GdiObject> bitmap;  ///< null unless it draws in memory
    HGDIOBJ pen_token{}, brush_token{}, font_token{}, bitmap_token{};
    COLORREF text_color = 0, back_color = 0xFFFFFF;
    int back_mode = OPAQUE, fill_mode = ALTERNATE, rop = R2_COPYPEN, stretch_mode = COLORONCOLOR;
    UINT text_align = 0;
    POINT position{};
    /// What the caller has chosen to draw in, in the context's own coordinates; all of them apply.
    std::vector<std::shared_ptr<const RegionObject>> clips;
};

/// Closed, one after the other.
struct Outlines {
    std::vector<POINT> points;
    std::vector<size_t> ends;  ///< behind the last point of each
    /// Inside is what any of them winds around, or else what lies inside an odd number of them.
    bool winding = false;
};

class PrinterPage;

struct DeviceContext {
    std::shared_ptr<Surface> surface;
    POINT origin{};
    Region bounds;  ///< what may be drawn on at all, in pixels of the surface
    /// A printer takes lines, areas, texts and pictures as such; null for pixels.
    std::shared_ptr<PrinterPage> printer;

    DrawState state;
    std::vector<DrawState> saved;

    /// Both clips together, in pixels of the surface, and the box around them.
    Region area;
    RECT area_box{};
    bool is_simple = true;      ///< the box is all there is to the area
    std::vector<RECT> parts;    ///< of one that is not simple, from top to bottom and from left to right
    unsigned area_version = 0;  ///< another one whenever the area has changed

    enum { NoPath, OpenPath, ClosedPath } path_state = NoPath;
    Outlines path;
    bool line_goes_on = false;  ///< the next `LineTo` adds to the path's last figure

    const PenObject& GetPen() const { return static_cast<const PenObject&>(*state.pen); }
    const BrushObject& GetBrush() const { return static_cast<const BrushObject&>(*state.brush); }
    void UpdateArea();

    /// A box given in the context's own coordinates.
    RECT GetBox(int64_t left, int64_t top, int64_t right, int64_t bottom) const {
        return MakeRect(left + origin.x, top + origin.y, right + origin.x, bottom + origin.y);
    }
    /// Calls `take(part)` for the parts of the area that reach into the rows from `top` to `bottom`.
    template <class Take>
    void ForEachPart(int64_t top, int64_t bottom, Take take) const {
        auto part = std::partition_point(parts.begin(), parts.end(), [=](const RECT& p) { return p.bottom <= top; });
        for (; part != parts.end() && part->top <= bottom; ++part) take(*part);
    }
};

/// Null for a token that is none, or dead.
DeviceContext* FindContext(HDC dc);
/// Null also for an object of another kind.
std::shared_ptr<GdiObject> FindObject(HGDIOBJ token, GdiObject::Kind kind);
HGDIOBJ AddObject(std::shared_ptr<GdiObject> object);

/// Draws only inside `clip`, given in pixels of the surface; its own coordinates begin at `origin`.
HDC CreateSurfaceDC(std::shared_ptr<Surface> surface, POINT origin, const Region& clip);
/// Draws nothing, but measures.
HDC CreateScreenDC();
