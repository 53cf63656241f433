// circle.h: circles, which can be filled and have a border.
#pragma once

#include "entities/figure.h"
#include "geometry/circle.h"

class CGeVertexList;

// The setters store through Put with the number of the property that changes, which loading avoids
// by writing to the base class.
class QmDbCircle : public QmDbFigure<QmDbCircle, CGeCircle, EntCircle> {
public:
    using QmDbFigure::QmDbFigure;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    bool GetSnapPoint(QmSnapRequest& request) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    bool Explode(std::vector<QmDbEntity*>& made) override;
    bool OffsetDistanceTo(const CGePoint& point, double& distance) const override;
    /// The outline for hatches, with the first point again at its end.
    void GetBoundary(CGeVertexList& outline) const;

    // 3210 stands for both coordinates at once and has no row in GetProps; 3201 and 3202 are the
    // rows of a single one.
    void SetCenter(const CGePoint& point) { Put(center, point, 3210); }
    void SetCenterX(double value) { Put(center.x, value, 3201); }
    void SetCenterY(double value) { Put(center.y, value, 3202); }
    /// These refuse what is next to nothing.
    bool SetRadius(double value) { return StoreRadius(value, value); }
    // SetDiameter(10) stores a radius of 5, and SetArea(78.54) about 5 as well.
    bool SetDiameter(double value) { return StoreRadius(value, value / 2); }
    bool SetCircumference(double value) { return StoreRadius(value, value / TwoPi); }
    bool SetArea(double value) { return StoreRadius(value, std::sqrt(value / Pi)); }

private:
    // `given` is what the caller passed and `value` the radius it leads to. The size check looks
    // at the former, and every accepted change goes out as one of the radius, 3204. False means
    // that nothing was stored.
    bool StoreRadius(double given, double value) {
        if (GeIsVisibleSize(given)) Put(radius, value, 3204);
        return GeIsVisibleSize(given);
    }
};
