// list.h: the display list of a view: what its entities look like, how it is drawn, and what lies where.
#pragma once

#include "display/arena.h"
#include "display/object.h"
#include "display/settings.h"
#include "display/text.h"
#include "display/transform.h"
#include "display/tree.h"
#include "geometry/box.h"
#include "geometry/line.h"

#include <map>
#include <memory>
#include <set>
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

class CDispArc;
class CDispCircle;
class CDispImage;
class CDispLinetype;
class CDispPens;
class CDispPoint;
class CDispShape;
class CDispVport;
class CDispWidseg;
class CDispXline;
class CGeArc;
class CGeTrace;
class CGeVertexList;
class CKwDib;
struct DispPlace;

class CDispList {
public:
    /// Copied into what is added next, so that parts of an entity can have colours of their own. `EndGroup` sets it to
    /// 0.
    int32_t part = 0;
    /// What is added next goes with these. See `MakeNested`.
    const CDispNested* nested = nullptr;
    /// One more around what is added while it is `nested`.
    const CDispNested* MakeNested(const CDispDbEnt* reference) {
        return new (memory->Take(sizeof(CDispNested))) CDispNested{reference, nested};
    }

    CDispList() = default;
    CDispList(const CDispList&) = delete;
    CDispList& operator=(const CDispList&) = delete;

    void Clear();
    uint32_t GetCount() const { return count; }
    /// Grows with each group that is begun, and is never set back.
    uint32_t GetBegun() const { return begun; }

    /// Makes the group that objects are added to: a new one on top, or the entity's own, emptied but in its place. What
    /// other entities add to it is a part of this one, a block reference, whose colours ByBlock stands for.
    void BeginGroup(CDispDbEnt* entity);
    bool ReuseGroup(CDispDbEnt* entity);
    void EndGroup();
    /// Before the entity is deleted: its group, if there is one, shows nothing any more.
    void LetGo(CDispDbEnt* entity);

    /// Of everything that is shown.
    const CGeRect& GetExtents() const;
    bool GetEntityExtents(const CDispDbEnt* entity, CGeRect& box) const;
    /// Calls `visit(group)` for each one, in drawing order.
    template <class Visit>
    void ForEachGroup(Visit visit) const {
        for (const Bunch& bunch : bunches)
            for (const CDispGroup& group : bunch) visit(group);
    }

    /* Each adds one object to the current group, in the entity's colours. Without a group they add nothing and answer
     * null. */

    CDispObj* AddDot(CDispDbEnt* entity, const CGePoint& at);
    /// A patterned line, unless it has to be continuous.
    CDispObj* AddLine(CDispDbEnt* entity, const CGePoint& start, const CGePoint& end, bool continuous);
    /// Continuous lines that the caller fills in at once. A dot ends where it starts.
    std::span<CGeLine> AddHatchLines(CDispDbEnt* entity, size_t count);
    CDispPoint* AddPoint(CDispDbEnt* entity, const CGePoint& at, int32_t mode, double size);
    CDispXline* AddXline(CDispDbEnt* entity, const CGePoint& base, double angle, bool ray);
    /// Without a linetype the entity's own is taken.
    CDispShape* AddShape(CDispDbEnt* entity, uint32_t points, uint32_t parts, bool filled, bool outline,
                         const CDispLinetype* linetype = nullptr, double scale = 1);
    /// A line with bends; `sizes` tells how many points each of its parts has.
    CDispShape* AddTrace(CDispDbEnt* entity, const CGeTrace& trace, std::span<const uint32_t> sizes, bool filled,
                         bool outline, const CDispLinetype* linetype = nullptr, double scale = 1);
    CDispShape* AddShapeFromVertices(CDispDbEnt* entity, const CGeVertexList& vertices, bool filled,
                                     const CDispLinetype* linetype = nullptr, double scale = 1);
    CDispWidseg* AddWidseg(CDispDbEnt* entity, const CGePoint& start, const CGePoint& end, const CGePoint (&corners)[4],
                           double width);
    /// A curved one: the cubics in the middle and on both sides, each by four points.
    CDispWidseg* AddWideBend(CDispDbEnt* entity, const CGePoint* const (&curves)[3], double width);
    CDispCircle* AddCircle(CDispDbEnt* entity, const CGePoint& center, double radius, bool filled, bool outline);
    /// Only a sector can be filled.
    CDispArc* AddArc(CDispDbEnt* entity, const CGeArc& arc, bool filled, bool outline);
    CDispImage* AddImage(CDispDbEnt* entity, const CKwDib* bitmap, const CGePoint& at, double width, double height,
                         double angle);
    CDispVport* AddViewport(CDispDbEnt* entity, const CGeRect& frame, const CGePoint& center, CDispList* model,
                            double scale, double twist);
    CDispChar* AddChar(CDispDbEnt* entity, uint32_t points, uint32_t parts, double size, bool filled);
    /// Without a style the first one that was made is taken. See `CDispText` for the alignment and the offset.
    CDispText* AddText(CDispDbEnt* entity, std::u16string_view text, const CGePoint& at, int32_t alignment,
                       const CDispTStyle* style, POINT pixel_offset = {});
    CDispObj* AddCustom(CDispDbEnt* entity, const CGeRect& box);

    /// A negative height is one in pixels: the text keeps its size on the screen. The angle is in degrees.
    const CDispTStyle* GetTStyle(std::u16string_view face, bool bold, bool italic, bool underline, bool strike_out,
                                 double height, double width_factor, double angle);
    /// False when there is nothing to draw on, or waiting input has ended the drawing.
    bool Draw(const CDispDrawParams& request);
    /// What shows where on the picture that was drawn last.
    const CDispTransform& GetPicture() const { return picture; }

    /* What lies in a box or a polygon. Entities on locked layers are never found. */

    CDispDbEnt* PickEntity(const CGeRect& box, bool current_layer_only, bool inside_for_all) const;
    /// In drawing order.
    std::vector<CDispDbEnt*> PickInWindow(const CGeRect& box, bool crossing, bool current_layer_only,
                                          bool inside_for_all) const;
    std::vector<CDispDbEnt*> PickInPolygon(const CGeVertexList& polygon, bool crossing, bool current_layer_only) const;

    /* What can be seen in a small box, for snapping: also on locked layers. This takes no longer in a large drawing. */

    /// The first in drawing order.
    std::vector<CDispDbEnt*> GetShownInBox(const CGeRect& box, size_t most) const;
    /// What of a block reference lies there: each reference on the way, with what lies there of its block.
    using Parts = std::set<std::pair<const CDispDbEnt*, const CDispDbEnt*>>;
    Parts GetPartsInBox(const CDispDbEnt& reference, const CGeRect& box) const;
    /// Where the segment crosses the first of them that it does cross.
    bool IntersectSegment(const CGeLine& segment, const CGeRect& box, CGePoint& point) const;

private:
    /// Groups that follow one another mostly lie near each other, too, so that many can be passed over at once.
    struct Reach {
        CGeRect extents;
        bool any = false, unbounded = false;

        void Add(const CDispGroup& group);
        bool CanTouch(const CGeRect& box) const { return unbounded || box.Overlaps(extents); }
    };
    struct Bunch : Reach {
        static constexpr uint32_t Size = 64;
        uint32_t count = 0;
        std::unique_ptr<CDispGroup[]> groups = std::make_unique<CDispGroup[]>(Size);

        const CDispGroup* begin() const { return groups.get(); }
        const CDispGroup* end() const { return begin() + count; }
    };

    const CDispGroup& GetGroup(uint32_t place) const {
        return bunches[place / Bunch::Size].groups[place % Bunch::Size];
    }
    /// The place of an entity's group, or `NoGroup`.
    uint32_t FindGroup(const CDispDbEnt* entity) const;
    /// Memory that is only the current group's, and goes when the entity is shown anew.
    CDispArena& GetOwnMemory() { return own_memory[current]; }
    void AddExtents(const CDispGroup& group) const;
    template <class Visit>
    void ForEachTouching(const CGeRect& box, Visit visit) const;
    /// Until `visit(entity)` answers false.
    template <class Visit>
    void ForEachShown(const CGeRect& box, Visit visit) const;
    void UpdateTree() const;
    /// What an object takes from its entity besides the colour.
    struct Stamp {
        bool border = false;  // the border colour instead, because the object is filled with the other
        bool fill = false, weighted = false;
    };
    template <class T>
    T* Append(T* object);
    template <class T>
    T* AddObject(T* object, Stamp stamp);
    /// For objects that are no part of their entity but all of it.
    template <class T>
    T* AddWhole(T* object);

    class PixelPainter;
    struct Pass;
    /// False when waiting input has ended it. Tells when it has left out selected entities.
    bool DrawGroups(const CDispCanvas& canvas, CDispPens* pens, bool& skipped_selected);
    bool DrawObjects(Pass& run, const CDispGroup& group, bool whole);

    std::vector<Bunch> bunches;
    /// Of so many bunches each; they never shrink.
    static constexpr size_t ShelfSize = 64;
    std::vector<Reach> shelves;
    uint32_t count = 0, begun = 0;
    /// Filled when the hints of entities fail, which happens when several lists show them.
    mutable std::unordered_map<const CDispDbEnt*, uint32_t> places;

    CDispArena all_memory;
    std::unordered_map<const CDispGroup*, CDispArena> own_memory;
    /// Where the current group takes its objects from.
    CDispArena* memory = &all_memory;
    std::map<DispTextLooks, CDispTStyle> text_styles;
    const CDispTStyle* first_text_style = nullptr;

    CDispGroup* current = nullptr;
    Bunch* current_bunch = nullptr;
    /// Of the current group.
    CDispObj* last = nullptr;

    mutable CGeRect extents;
    mutable bool extents_valid = true;
    mutable uint32_t extents_time = 0;
    CDispTransform picture;

    /// Where the first groups lie, but for those that have changed since or have no end.
    mutable CDispTree tree;
    mutable uint32_t tree_count = 0;
    mutable std::vector<uint32_t> loose;
    /// So many more are soon looked through.
    static constexpr size_t MostLoose = 1000;
    mutable size_t loose_limit = MostLoose;

    bool drawing = false;
};
