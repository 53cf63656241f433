// tin.h: a terrain as a net of triangles, and what can be asked of it.
#pragma once

#include "foundation/lifetime.h"
#include "foundation/list.h"
#include "geometry/box_tree.h"
#include "geometry/line.h"
#include "terrain/shape.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

class CKwStream;
class CKwTIN;
class CTinTrian;
template <class Root>
class QmPropTable;

class CTinPoint : public CKwObject {
public:
    static constexpr size_t MaxName = 99;
    static constexpr int32_t NoType = 255;

    CKwTIN& model;
    CGePoint3 at;
    /// Its place among the points when the model was last written.
    int32_t index = 0;
    int32_t type = NoType;
    /// One of the triangles with this corner; `CTinTrian::GetNextAt` leads to the others.
    CTinTrian* triangles = nullptr;

    CTinPoint(CKwTIN& model, const CGePoint3& at) : model(model), at(at) { SetTag(TagTerrainPoint); }

    CGePoint InPlan() const { return {at.x, at.y}; }
    CGeRect GetBox() const { return {InPlan(), InPlan()}; }
    std::u16string_view GetName() const { return texts ? texts->name : std::u16string_view(); }
    std::u16string_view GetCode() const { return texts ? texts->code : std::u16string_view(); }
    /// One that is too long leaves the point without a name.
    void SetName(std::u16string_view name);
    void SetCode(std::u16string_view code);
    void MoveTo(const CGePoint& to);
    void SetZ(double z);

private:
    struct Texts {
        std::u16string name, code;
    };
    // Most points have neither, and there are millions of them.
    std::unique_ptr<Texts> texts;

    Texts& MakeTexts();
};

class CTinTrian : public CKwObject {
public:
    /// Free for the host.
    int32_t flags = 0;

    explicit CTinTrian(CTinPoint* const (&corners)[3]);

    CKwTIN& GetModel() const { return corners[0]->model; }
    CTinPoint* GetCorner(int i) const { return corners[i]; }
    bool Has(const CTinPoint* point) const { return corners[0] == point || corners[1] == point || corners[2] == point; }
    CTinShape GetShape() const { return {{corners[0]->at, corners[1]->at, corners[2]->at}}; }
    CGeRect GetBox() const { return GetShape().GetBox(); }
    CTinTrian* GetNextAt(const CTinPoint* corner) const { return next_at[IndexOf(corner)]; }

    void ReplaceCorner(const CTinPoint* old, CTinPoint* corner);
    /// So that they run the other way round.
    void SwapCorners();
    void LeaveCorners();

private:
    CTinPoint* corners[3];
    /// For each corner, another triangle there.
    CTinTrian* next_at[3];

    int IndexOf(const CTinPoint* corner) const { return corners[0] == corner ? 0 : corners[1] == corner ? 1 : 2; }
    void Join(int i, CTinPoint* corner);
    void Leave(int i);
};

/// The points or the triangles of a model. When first asked it learns what lies where, and forgets it with the next edit.
template <class T>
class CTinList : public CKwList {
public:
    uint32_t GetCount() const { return count; }
    T* GetFirst() const { return static_cast<T*>(head); }
    static T* GetNext(const T* item) { return static_cast<T*>(item->next); }

    void Add(T* item) {
        Append(item);
        ++count;
        Forget();
    }
    void Remove(T* item) {
        Unlink(item);
        cursor = nullptr;
        --count;
        if (!tree.IsEmpty()) items[item->place] = nullptr;
        KwDelete(item);
    }
    void Clear() {
        DeleteAll();
        count = 0;
        Forget();
    }
    void Forget() {
        if (tree.IsEmpty()) return;
        tree.Clear();
        items = std::vector<T*>();
    }

    /// Calls `visit(item)` for those whose boxes pass, in no order; see `CGeBoxTree`. Their `place` tells which is first.
    template <class Passes, class Visit>
    void ForEach(Passes passes, Visit visit) const {
        if (tree.IsEmpty() && count) BuildTree();
        tree.ForEach(passes, [&](uint32_t i) {
            if (items[i]) visit(*items[i]);
        });
    }
    /// The first one whose box overlaps and that the test accepts; null for none.
    template <class Accepts>
    T* FindFirst(const CGeRect& box, Accepts accepts) const {
        T* found = nullptr;
        ForEach([&](const CGeRect& b) { return box.Overlaps(b); },
                [&](T& item) {
                    if ((!found || item.place < found->place) && accepts(item)) found = &item;
                });
        return found;
    }

private:
    uint32_t count = 0;
    mutable CGeBoxTree tree;
    mutable std::vector<T*> items;

    void BuildTree() const {
        std::vector<CGeRect> boxes;
        boxes.reserve(count);
        items.clear();
        items.reserve(count);
        for (T* item = GetFirst(); item; item = GetNext(item)) {
            item->place = static_cast<uint32_t>(items.size());
            items.push_back(item);
            boxes.push_back(item->GetBox());
        }
        tree.Build(boxes);
    }
};

/// How a model looks, as its file keeps it. What begins with "stored" has no meaning here.
struct CTinLook {
    bool show_points = true, show_point_type = true, stored_flag1 = false, show_point_index = true, show_point_z = true;
    bool show_triangles = true, show_triangle_index = true, fill_triangles = false, show_triangle_vector = false;
    bool show_isolines = true, stored_flag2 = true;
    int32_t min_vector_pixels = 10;
    double vector_scale = 30;
    double isoline_step = 1;
    double stored_real = 0;
    int8_t stored_count = 5;
    uint32_t triangle_color = 0xFF0000, stored_color1 = 0x646464, triangle_index_color = 0xFF0000;
    uint32_t triangle_vector_color = 0xFF0000, isoline_color = 0x009B00;
    uint32_t stored_color2 = 0x00FF00, stored_color3 = 0x00FFFF;
};

class CKwTIN {
public:
    static constexpr size_t MaxText = 1024, MaxBoundary = 3003;

    /// Change these through the functions below.
    CTinList<CTinPoint> points;
    CTinList<CTinTrian> triangles;
    std::u16string name, description;
    CTinLook look;

    /* Kept for the file. */
    CGeRect stored_box;
    std::vector<CTinPoint*> boundary;
    double boundary_real = 0;

    CKwTIN() = default;
    CKwTIN(const CKwTIN&) = delete;
    CKwTIN& operator=(const CKwTIN&) = delete;

    /// Points and triangles; the look and the texts stay.
    void Clear();
    void ClearTriangles();
    CTinPoint* AddPoint(const CGePoint3& at);
    /// Null when two corners are the same one, or one is missing or of another model.
    CTinTrian* AddTriangle(CTinPoint* a, CTinPoint* b, CTinPoint* c);
    /// With the triangles that use it.
    void DeletePoint(CTinPoint& point);
    void DeleteTriangle(CTinTrian& triangle);
    /// Makes all triangles run clockwise.
    void Normalize();
    /// For numbers above 0.
    bool SetIsolineStep(double step);

    struct Range {
        CGeRect plan;
        double zmin = 0, zmax = 0;
    };
    /// What the points fill; without points the heights stay as they were.
    const Range& GetRange() const {
        if (is_edited) CalcRange();
        return range;
    }
    void ForgetRange() { is_edited = true; }

    /* The first in the list counts. */

    CTinPoint* FindPoint(const CGePoint& at, double half_size) const;
    /// That the point lies inside of; an edge or a corner belongs to no triangle.
    CTinTrian* FindTriangle(const CGePoint& at) const;
    bool GetZ(const CGePoint& at, double& z) const;

    /// Where a segment crosses the edges, along its way. Answers the number of crossings.
    size_t IntersectLine(const CGePoint& from, const CGePoint& to);
    /// Of the last segment; null beyond them.
    const CGePoint3* GetProfilePoint(size_t index) const {
        return index < profile.size() ? &profile[index].at : nullptr;
    }

    struct Edge {
        CTinPoint *start = nullptr, *end = nullptr;
        CTinTrian *triangle = nullptr, *neighbour = nullptr;
    };
    /// Of the edges that meet the box, the nearest to its middle; without a triangle when there is none.
    Edge PickEdge(const CGeRect& box) const;
    /// Turns the edge between two triangles into the other diagonal. False when that would not lie well inside both.
    bool SwapEdge(CTinTrian& one, CTinTrian& other);

    /* Files; see tin_file.cpp. */

    bool Write(CKwStream& stream) const;
    /// Adds what is read to what is there.
    bool Read(CKwStream& stream);
    /// The extension tells the form: "tin" for all, "pnt" for the points as text.
    bool Load(std::u16string_view file);
    bool Save(std::u16string_view file) const;

private:
    struct ProfilePoint {
        CGePoint3 at;
        double distance;
    };
    std::vector<ProfilePoint> profile;
    mutable Range range;
    mutable bool is_edited = false;

    void CalcRange() const;

    void ReadBoundary(CKwStream& stream);
    bool ReadPoints(std::u16string_view file);
    bool WritePoints(std::u16string_view file) const;
};

/// One line of equal height through a triangle.
struct CTinContour {
    CGeLine line;
    double level;
};
/// Adds those of one triangle, at most 50.
void TinAddContours(const CTinShape& triangle, double step, std::vector<CTinContour>& contours);

/* What hosts read and write of them by numbers. */
const QmPropTable<CTinPoint>& GetTinPointProps();
const QmPropTable<CTinTrian>& GetTinTrianProps();
