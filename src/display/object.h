// object.h: what entities are turned into to be drawn and picked: groups of simple objects in drawing units.
#pragma once

#include "display/dbent.h"
#include "geometry/box.h"
#include "geometry/line.h"

#include <cstdint>
#include <functional>

struct DispDrawSettings;

enum CDispKind : uint8_t {
    DispPoint = 1,
    DispLine = 2,
    DispXline = 3,
    DispShape = 4,
    DispChar = 5,
    DispImage = 6,
    DispVport = 7,
    DispText = 8,
    DispWidseg = 9,
    DispCircle = 10,
    DispArc = 11,
    DispTIN = 12,
    DispUnknown = 101,
};

/// A reference that stands in a block itself, and the one around it if that does, too.
struct CDispNested {
    const CDispDbEnt* reference;
    const CDispNested* outer;
};

/// Lives in the memory of its display list and is never destroyed by itself. Colours can be `ForegroundColor`.
class CDispObj {
public:
    CDispObj* next = nullptr;
    CDispDbEnt* const entity;
    /// It goes with these.
    const CDispNested* nested = nullptr;
    CGeRect extents;
    /// The larger side of the extents, or the size that decides whether the object can be made out.
    double size = 0;
    uint32_t color = 0, fill_color = 0;
    /// Pixels.
    int32_t lineweight = 0;
    /// Hundredths of a millimetre, for printing.
    int16_t raw_lineweight = 0;
    const CDispKind kind;
    /// A line of a hatch pattern, which is left out while the user pans.
    bool hatch_line = false;

    /// What a block reference shows belongs to the entities of its block, and to the references there: one of them may be
    /// hidden or not printed.
    bool IsLeftOut(const CDispDbEnt& shown, bool printing) const;

    virtual void CalcExtents() = 0;
    /// An object without finite extents is never left out because of them.
    virtual bool IsUnbounded() const { return false; }
    virtual void Draw(const CDispCanvas& canvas) const = 0;

    /// Whether a test answers true for a line of what is drawn. Those that can't touch the box may be left out.
    using LineTest = std::function<bool(const CGeLine&)>;
    virtual bool AnyLine(const CGeRect& near, const CDispTransform& picture, const LineTest& test) const {
        return false;
    }
    /// Crosses a polygon, or lies inside; touches or crosses a box, in the picture that was drawn last; lies inside a
    /// polygon.
    virtual bool HitFence(const CGeVertexList& polygon, const CDispTransform& picture) const;
    virtual bool HitRect(const CGeRect& box, const CDispTransform& picture) const;
    virtual bool InsideRegion(const CGeVertexList& polygon) const { return false; }
    /// An area that is also picked by a point inside it, and whether the point is.
    virtual bool IsFilled() const { return false; }
    virtual bool HitPoint(const CGePoint& point) const { return false; }

    virtual bool UsesPen() const { return true; }
    virtual bool UsesBrush() const { return false; }

    virtual uint32_t GetPenColor(const DispDrawSettings&) const { return color; }

    /// For when all of it is one pixel.
    uint32_t GetMainColor() const { return UsesPen() ? color : fill_color; }

protected:
    CDispObj(CDispKind kind, CDispDbEnt* entity) : entity(entity), kind(kind) {}
    ~CDispObj() = default;

    void SetExtents(const CGeRect& box) {
        extents = box;
        size = std::max(box.GetWidth(), box.GetHeight());
    }
};

/// Whether a test answers true for a side of something with four corners.
inline bool DispAnySide(const CGePoint (&corners)[4], const CDispObj::LineTest& test) {
    for (int i = 0; i < 4; ++i)
        if (test({corners[i], corners[(i + 1) % 4]})) return true;
    return false;
}

/// All objects of one entity. Most groups of a large drawing lie outside the picture or are too small to be made out;
/// then nothing but the group is read, which is one line of the processor's cache.
class alignas(64) CDispGroup {
public:
    CGeRect extents;
    CDispDbEnt* entity = nullptr;
    /// The others follow it in drawing order.
    CDispObj* first = nullptr;
    /// The main colour of the first object.
    uint32_t color = 0;
    /// Holds an unbounded object.
    bool unbounded = false;

    void Clear();
    void CalcExtents();
    double GetSize() const { return std::max(extents.GetWidth(), extents.GetHeight()); }
    bool CanTouch(const CGeRect& box) const { return unbounded || box.Overlaps(extents); }

    /// Bits of `CDispState`.
    uint8_t GetState() const {
        if (state_time != DispStateChanges) AskState();
        return state;
    }

    bool HitRect(const CGeRect& box, const CDispTransform& picture) const;
    bool HitFence(const CGeVertexList& polygon, const CDispTransform& picture) const;
    bool InsideRegion(const CGeVertexList& polygon) const;

private:
    mutable uint8_t state = 0;
    /// `DispStateChanges` when the entity was asked.
    mutable uint32_t state_time = DispStateChanges - 1;

    void AskState() const;
};
static_assert(sizeof(CDispGroup) == 64);

/// An object that its entity draws and tests.
class CDispUnknown : public CDispObj {
public:
    CDispUnknown(CDispDbEnt* entity, const CGeRect& box) : CDispObj(DispUnknown, entity), box(box) {}

    void CalcExtents() override { SetExtents(box); }
    void Draw(const CDispCanvas& canvas) const override { entity->Draw(canvas); }
    bool HitFence(const CGeVertexList& polygon, const CDispTransform&) const override {
        return entity->HitFence(polygon);
    }
    bool HitRect(const CGeRect& r, const CDispTransform& picture) const override { return entity->HitRect(r, picture); }
    bool InsideRegion(const CGeVertexList& polygon) const override { return entity->InsideRegion(polygon); }
    bool IsFilled() const override { return entity->IsFilled(); }
    bool HitPoint(const CGePoint& point) const override { return entity->HitPoint(point); }
    bool UsesPen() const override { return entity->UsesPen(); }
    bool UsesBrush() const override { return entity->UsesBrush(); }

private:
    CGeRect box;
};
