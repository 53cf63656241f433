// bezier.h: smooth curves between two points, shaped by the directions at their ends.
#pragma once

#include "entities/figure.h"
#include "geometry/bezier.h"

struct QmBezierValue : CGeBezier {
    /// For nothing but files.
    uint8_t file_flags = 0;
};

class QmDbBezier2 : public QmDbFigure<QmDbBezier2, QmBezierValue, EntBezier> {
public:
    using QmDbFigure::QmDbFigure;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    void Stretch(const CGePoint& by) override;

    /// Two angles of 0 make a straight line.
    void Set(const CGePoint& from, const CGePoint& to, double from_angle, double to_angle);
    /// Of the points that are drawn.
    double GetLength() const;

private:
    /// Replaces the list by the points that are drawn.
    void GetOutline(std::vector<CGePoint>& points) const;
};
