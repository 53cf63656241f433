// rectangle.h: rectangles with sharp, round or cut corners.
#pragma once

#include "entities/figure.h"
#include "geometry/rectangle.h"

class CGeVertexList;

class QmDbRect : public QmDbFigure<QmDbRect, CGeRectangle, EntRect> {
public:
    using QmDbFigure::QmDbFigure;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    bool GetSnapPoint(QmSnapRequest& request) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    /// The middle to move and to turn it, then its corners and sides, which change its size about the middle.
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    bool Explode(std::vector<QmDbEntity*>& made) override;
    bool OffsetDistanceTo(const CGePoint& point, double& distance) const override;
    void GetBoundary(CGeVertexList& outline, int steps) const;

    /// A size next to nothing leaves the old one.
    void Set(const CGePoint& middle, double across, double along, double corner, bool cut, double turn);
    void SetCenterX(double value) { Put(center.x, value, 3371); }
    void SetCenterY(double value) { Put(center.y, value, 3372); }
    bool SetWidth(double value) { return SetSide(width, value, 3374); }
    bool SetHeight(double value) { return SetSide(height, value, 3375); }
    void SetAngle(double value) { Put(angle, GeNormalizeAngle(value), 3376); }
    void SetRadius(double value) {
        CGeRectangle::SetRadius(value);
        Reshaped(3377);
    }
    void SetChamfer(bool on) { Put(chamfer, on, 3378); }

private:
    bool SetSide(double& side, double value, int32_t property);
};
