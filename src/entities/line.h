// line.h: the straight segment of a drawing.
#pragma once

#include "entities/figure.h"
#include "geometry/line.h"

class QmDbLine : public QmDbFigure<QmDbLine, CGeLine, EntLine> {
public:
    /// Carried for the host; no computation in the plane uses them.
    double start_z = 0, end_z = 0;

    using QmDbFigure::QmDbFigure;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const char16_t* GetTypeName() const override { return u"Line"; }
    QmDbEntity* CloneTo(QmDbBlock& target) const override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    bool GetSnapPoint(QmSnapRequest& request) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    void Stretch(const CGePoint& by) override;
    bool OffsetDistanceTo(const CGePoint& point, double& distance) const override;

    void SetStart(const CGePoint& point) { Store(start, point, 3132); }
    void SetEnd(const CGePoint& point) { Store(end, point, 3133); }
    void SetStartX(double value) { Store(start.x, value, 3121); }
    void SetStartY(double value) { Store(start.y, value, 3122); }
    void SetStartZ(double value) { Store(start_z, value, 3123); }
    void SetEndX(double value) { Store(end.x, value, 3124); }
    void SetEndY(double value) { Store(end.y, value, 3125); }
    void SetEndZ(double value) { Store(end_z, value, 3126); }
    /// These two keep the start.
    void SetAngle(double value) {
        CGeLine::SetAngle(value);
        Changed(3130);
    }
    void SetLength(double value) {
        CGeLine::SetLength(value);
        Changed(3131);
    }
};
