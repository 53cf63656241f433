// face.h: triangles and quadrilaterals in space, drawn from above as the lines of their visible edges.
#pragma once

#include "entities/figure.h"

class CGeFace {
public:
    CGePoint3 corners[4];
    /// 3 for a triangle, whose last corner is the third one again.
    int32_t count = 0;
    /// Bit 0 for the edge between the first two corners, and so on.
    uint8_t hidden_edges = 0;

    /// The heights stay.
    void Move(double dx, double dy);
    void Rotate(const CGePoint& center, double angle);
    void Scale(const CGePoint& base, double sx, double sy);
    void Mirror(const CGePoint& a, const CGePoint& b);

private:
    template <class Change>
    void ForEachCorner(Change change);
};

class QmDbFace : public QmDbFigure<QmDbFace, CGeFace, EntFace> {
public:
    using QmDbFigure::QmDbFigure;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    bool GetSnapPoint(QmSnapRequest& request) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;

    void Set3(int32_t edges, const CGePoint3& a, const CGePoint3& b, const CGePoint3& c);
    void Set4(int32_t edges, const CGePoint3& a, const CGePoint3& b, const CGePoint3& c, const CGePoint3& d);
    void SetEdgeFlags(int32_t edges);
    /// False for a corner that the face does not have.
    bool SetCorner(int corner, double CGePoint3::*axis, double value);
};
