// ellipse.h: ellipses and parts of them, which can be closed to a filled sector.
#pragma once

#include "entities/figure.h"
#include "geometry/ellipse.h"

class QmDbEllipse : public QmDbFigure<QmDbEllipse, CGeEllipse, EntEllipse> {
public:
    QmDbEllipse(QmDbBlock* block, uint64_t id) : QmDbFigure(block, id) { keep_major = true; }

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    bool GetSnapPoint(QmSnapRequest& request) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    bool Explode(std::vector<QmDbEntity*>& made) override;
    bool OffsetDistanceTo(const CGePoint& point, double& distance) const override;
    /// How many points the outline takes with so many lines for a quarter of it; 0 takes the option.
    int GetPointCount(int quarter) const;
    /// The outline for hatches, with the first point again at its end.
    void GetBoundary(CGeVertexList& outline, int quarter) const;

    void SetCenter(const CGePoint& point) { Put(center, point, 3283); }
    void SetCenterX(double value) { Put(center.x, value, 3261); }
    void SetCenterY(double value) { Put(center.y, value, 3262); }
    bool SetRadius1(double value);
    bool SetRadius2(double value);
    void SetRatio(double value);
    void SetRotation(double value);
    void SetStartAngle(double value);
    void SetArcAngle(double value);
    void SetSector(bool on) { Put(sector, on, 3282); }
};
