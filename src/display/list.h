// list.h: the display list of a view: what its entities look like, how it is drawn, and what lies where.
#pragma once

#include "display/arena.h"
#include "display/object.h"
#include "display/settings.h"
#include "geometry/box.h"

#include <cmath>
#include <deque>
#include <vector>

class CDispArc;
class CDispChar;
class CDispCircle;
class CDispImage;
class CDispLinetype;
class CDispPens;
class CDispPoint;
class CDispShape;
class CDispText;
class CDispTStyle;
class CDispVport;
class CDispWidseg;
class CDispXline;
class CGeVertexList;
class CKwDib;

enum class DispPass { Normal, Highlight, Drag, DrawAll };

class CDispList {
public:
    /// What was drawn last, for picking near the cursor.
    static constexpr size_t MaxDrawn = 3000;

    /// Copied into what is added next, so that parts of an entity can have colours of their own. `EndGroup` sets it to 0.
    int32_t part = 0;
    /// Fills the pixels with the background colour first.
    bool fill_background = false;
    /// Draws what is selected in a pass of its own, in the highlight colour.
    bool highlight_selected = true;
    bool paper_mode = false;

    CDispList() = default;
    CDispList(const CDispList&) = delete;
    CDispList& operator=(const CDispList&) = delete;

    void Clear();
    size_t GetCount() const { return groups.size(); }

    /// Makes the group that objects are added to: a new one on top, or the entity's own, emptied but in its place.
    void BeginGroup(CDispDbEnt* entity);
    bool ReuseGroup(CDispDbEnt* entity);
    void EndGroup();

    /// Of everything that is shown.
    const CGeRect& GetExtents() const;
    /// To be called when entities were erased, hidden or brought back.
    void ForgetExtents() { extents_valid = false; }
    bool GetEntityExtents(const CDispDbEnt* entity, CGeRect& box) const;
    /// Calls `visit(group)` for each one, in drawing order.
    template <class Visit>
    void ForEachGroup(Visit visit) const {
        for (const CDispGroup& group : groups) visit(group);
    }

    /* Each adds one object to the current group, in the entity's colours. Without a group they add nothing and answer
     * null. */

    CDispObj* AddDot(CDispDbEnt* entity, const CGePoint& at);
    /// A patterned line, unless it has to be continuous.
    CDispObj* AddLine(CDispDbEnt* entity, const CGePoint& start, const CGePoint& end, bool continuous);
    CDispPoint* AddPoint(CDispDbEnt* entity, const CGePoint& at, int32_t mode, double size);
    CDispXline* AddXline(CDispDbEnt* entity, const CGePoint& base, double angle, bool ray);
    /// Without a linetype the entity's own is taken.
    CDispShape* AddShape(CDispDbEnt* entity, uint32_t points, uint32_t parts, bool filled, bool outline,
                         const CDispLinetype* linetype = nullptr, double scale = 1);
    CDispShape* AddShapeFromVertices(CDispDbEnt* entity, const CGeVertexList& vertices, bool filled,
                                     const CDispLinetype* linetype = nullptr, double scale = 1);
    CDispWidseg* AddWidseg(CDispDbEnt* entity, const CGePoint& start, const CGePoint& end, const CGePoint (&corners)[4],
                           double width);
    CDispCircle* AddCircle(CDispDbEnt* entity, const CGePoint& center, double radius, bool filled, bool outline);
    CDispArc* AddArc(CDispDbEnt* entity, const CGePoint& center, double radius, double start, double sweep, bool sector,
                     bool filled, bool outline);
    CDispImage* AddImage(CDispDbEnt* entity, const CKwDib* bitmap, const CGePoint& at, double width, double height,
                         double angle);
    CDispVport* AddViewport(CDispDbEnt* entity, const CGeRect& frame, const CGePoint& center, CDispList* model,
                            double scale, double twist);
    CDispChar* AddChar(CDispDbEnt* entity, uint32_t points, uint32_t parts, double size, bool filled);
    CDispText* AddText(CDispDbEnt* entity, const char16_t* text, const CGePoint& at, int32_t alignment,
                       CDispTStyle* style, const POINT* pixel_offset);
    CDispObj* AddCustom(CDispDbEnt* entity, const CGeRect& box);

    CDispTStyle* GetTStyle(const char16_t* face, bool bold, bool italic, bool underline, bool strike_out, double height,
                           double width_factor, double angle);

    /// False when there is nothing to draw on, or waiting input has ended the drawing.
    bool Draw(const CDispDrawParams& request);
    /// For the next drawing only.
    void SetPrintMode(bool scale_lineweights, bool force_black, double lineweight_scale);

    /* Where things are, while and after drawing. */

    void SetView(const RECT& pixels, const CGePoint& center, double units_per_pixel, double rotation);
    double GetUnitsPerPixel() const { return units_per_pixel; }
    const CGeRect& GetVisibleBox() const { return visible; }
    const RECT& GetPixelRect() const { return pixels; }
    const CGePoint& GetOrigin() const { return origin; }
    double GetRotation() const { return rotation; }
    DispPass GetPass() const { return pass; }
    bool IsPanning() const { return pan; }
    bool IsInsideViewport() const { return inside_viewport; }
    /// The pixel that holds a drawing point. Far outside the picture it is the nearest that a pixel can be.
    POINT ToPixel(const CGePoint& point) const;
    CGePoint ToWorld(POINT pixel) const;

    /// Draws through points of the drawing with the current pen, or fills what they enclose.
    void DrawPolyline(HDC dc, const CGePoint* points, size_t count, bool close) const;
    void FillPolygon(HDC dc, const CGePoint* points, size_t count) const;
    /// One outline of an area that a path is made of.
    void AddToPath(HDC dc, const CGePoint* points, size_t count) const;
    /// Fills what lies within half the width of a line, with mitred corners.
    void FillBand(HDC dc, const CGePoint* points, size_t count, double width) const;

    /* What lies in a box or a polygon. Entities on locked layers are never found. */

    CDispDbEnt* PickEntity(const CGeRect& box, bool current_layer_only, bool inside_for_all) const;
    /// Sets the pick mark on what they find and answer how many.
    int32_t PickInWindow(const CGeRect& box, bool crossing, bool current_layer_only, bool inside_for_all);
    int32_t PickInPolygon(const CGeVertexList& polygon, bool crossing, bool current_layer_only);

    struct Drawn {
        CDispDbEnt* entity;
        const CDispGroup* group;
    };
    /// Among what was drawn last.
    std::vector<Drawn> GetDrawnInBox(const CGeRect& box, size_t most) const;
    bool IntersectSegment(const CGeLine& segment, const CGeRect& box, CGePoint& point) const;

private:
    friend class CDispPens;

    CDispGroup* FindGroup(const CDispDbEnt* entity) const;
    /// What an object takes from its entity besides the colour.
    struct Stamp {
        bool border = false;  // the border colour instead, because the object is filled with the other
        bool fill = false, weighted = false;
    };
    template <class T>
    T* AddObject(T* object, Stamp stamp);
    bool DrawGroups(HDC dc, CDispPens* pens, HWND window, bool* skipped_selected);
    bool IsInputWaiting(HWND window) const;

    std::deque<CDispGroup> groups;
    CDispArena arena;
    CDispGroup* current = nullptr;
    mutable CGeRect extents;
    mutable bool extents_valid = true;
    std::vector<Drawn> drawn;

    RECT pixels{};
    POINT pixel_center{};
    CGePoint origin;
    double units_per_pixel = 1, lineweight_units_per_pixel = 1;
    double rotation = 0, cosine = 1, sine = 0;
    CGeRect visible;

    DispPass pass = DispPass::Normal;
    bool pan = false, inside_viewport = false;
    bool printing = false, force_black = false, scale_lineweights = false;
    double lineweight_scale = 1;
};
