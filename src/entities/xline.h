// xline.h: construction lines, which never end, and rays, which begin at their base.
#pragma once

#include "entities/figure.h"
#include "geometry/line.h"

// Adds to the shared figure code what is special to lines without end. The setters go through the
// inherited `Put`, each with the number of the property it changes, so writing a field directly
// would bypass that. The direction has no field of its own and is derived from the angle.
class QmDbXline : public QmDbFigure<QmDbXline, CGeXline, EntXline> {
public:
    using QmDbFigure::QmDbFigure;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    bool GetSnapPoint(QmSnapRequest& request) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    bool OffsetDistanceTo(const CGePoint& point, double& distance) const override;

    /// Of length 1.
    CGePoint GetDirection() const { return GeDirFromAngle(angle); }

    // Both coordinates change in one step under a number of their own.
    void SetBasePoint(const CGePoint& point) { Put(base, point, 3148); }
    void SetBaseX(double value) { Put(base.x, value, 3141); }
    void SetBaseY(double value) { Put(base.y, value, 3142); }
    // Only the angle of the vector is kept, its length is lost.
    void SetDirection(const CGePoint& vector) { SetAngle(vector.GetAngle()); }
    void SetAngle(double value) { Put(angle, value, 3144); }
    void SetRay(bool on) { Put(ray, on, 3147); }
};
