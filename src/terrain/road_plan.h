// road_plan.h: the plan of a road: straight lines, and where they meet, arcs that are entered and left through clothoids.
#pragma once

#include "database/entity_value.h"
#include "geometry/clothoid.h"

#include <vector>

class CGeTrace;
class QmDbRPlan;

/// Where two straight lines meet, and the curve there.
struct QmRPlanVertex {
    CGePoint point;
    /// 0 for no curve.
    double radius = 0;
    /// Lengths of the clothoids before and behind the arc; 0 for none.
    double clothoid1 = 0, clothoid2 = 0;

    bool operator==(const QmRPlanVertex&) const = default;
};

struct QmRPlanValue {
    std::vector<QmRPlanVertex> vertices;
    /// Without a meaning here.
    int32_t stored_flags = 0;
    /// Cross lines where a curve and its parts begin and end.
    bool shows_markers = true;
    double marker_size = 15;
};

/// Stands for a vertex, as hosts hold it.
class QmRPlanRec : public CKwHandled {
public:
    QmDbRPlan& plan;
    size_t index;

    QmRPlanRec(QmDbRPlan& plan, size_t index) : CKwHandled(TagRoadElement), plan(plan), index(index) {}
};

/// What follows from the vertices.
struct QmRPlanLayout {
    struct Vertex {
        CGeTransCurve curve;
        /// How far along the road the curve begins and ends.
        double station1 = 0, station2 = 0;
        /// The curve, or a line beside it, does not fit. Then only the vertex is drawn.
        bool invalid = false;
    };
    std::vector<Vertex> vertices;
    double length = 0;
    bool valid = true;
};

class QmDbRPlan : public QmDbValued<QmRPlanValue> {
public:
    static constexpr size_t None = static_cast<size_t>(-1);

    QmDbRPlan(QmDbBlock* block, uint64_t id) : QmDbValued(block, EntRPlan, id) {}
    ~QmDbRPlan() override { SetRecords(0, records.size(), 0); }

    /// The vertex whose values the property window shows; `None` when there is none.
    size_t GetCurrent() const { return current; }
    bool SetCurrent(int32_t index);

    size_t GetCount() const { return vertices.size(); }
    size_t CountVertices() const override { return GetCount(); }
    /// Null beyond the last one.
    QmRPlanRec* GetRecord(size_t index);

    /* Edits. A vertex goes by its index. */

    void AddVertex(const QmRPlanVertex& vertex) { InsertVertex(vertices.size(), vertex); }
    void InsertVertex(size_t before, const QmRPlanVertex& vertex);
    /// The last one that is left can't be deleted. Curves that don't fit any more go, too.
    bool DeleteVertex(size_t index);
    void Clear();
    /// These two refuse what does not fit.
    bool SetCurve(size_t index, double radius, double clothoid1, double clothoid2);
    bool SetPoint(size_t index, const CGePoint& point);

    /* The road; see road_layout.cpp. */

    const QmRPlanLayout& GetLayout() const {
        if (!is_laid_out) Lay();
        return layout;
    }
    struct Place {
        CGePoint point;
        double direction = 0;
        /// Of a curve: 1 to the left, -1 to the right; 0 on a straight line.
        int32_t side = 0;
    };
    bool GetPlaceAt(double station, Place& place) const;
    /// The nearest point of the road, how far along the road it is, and how far away.
    bool GetNearest(const CGePoint& from, CGePoint& point, double& station, double& distance) const;
    /// These answer `None` when there is nothing; a straight line goes by the vertex before it.
    size_t FindVertexAt(const CGePoint& point, double half_size) const;
    size_t FindStraightAt(const CGePoint& point, double tolerance, CGePoint& foot) const;

    void Retire() override;
    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;
    bool GetTypedProp(int32_t id, QmPropExchange& value) const override;

    void CopyValue(const QmDbEntity& source) override;
    void PutValue(const QmEntValue& kept) override;
    void SwapValue(QmEntValue& kept) override;

    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;

private:
    size_t current = None;
    /// Of those vertices that a host has asked for. Those at the end can be missing.
    std::vector<QmRPlanRec*> records;
    mutable bool is_laid_out = false;
    mutable QmRPlanLayout layout;

    /// From the first one on, so many vertices have gone and so many others have come.
    void SetRecords(size_t first, size_t gone, size_t come);
    /// The drawing has to be saved, but nobody hears of it.
    void ChangedSilently();

    bool IsInner(size_t index) const { return 0 < index && index + 1 < vertices.size(); }
    /// How much the road turns there, to the left when positive.
    double GetTurn(size_t index) const;
    double GetDirectionTo(size_t index) const {
        return GeAngleOfLine(vertices[index - 1].point, vertices[index].point);
    }
    bool HasCurve(size_t index) const;
    CGePoint GetCurvePoint(size_t index, double along, double* direction = nullptr) const;
    void Lay() const;
    /// Adds the points that the road is drawn through, so many for each radian of its curves.
    void AddAxis(double per_radian, CGeTrace& axis) const;
    void DrawMarkers(size_t index, CDorvaView& view, const CGeInsertLink* chain);
};
