// line.h: the straight segment of a drawing.
#pragma once

#include "entities/figure.h"
#include "geometry/line.h"

// Being a CGeLine itself, it can be passed to the plane's functions directly.
struct QmLineValue : CGeLine {
    /// Carried for the host; no computation in the plane uses them.
    double start_z = 0, end_z = 0;

    /// The parallel has no heights at its ends.
    bool Offset(double distance) {
        start_z = end_z = 0;
        return CGeLine::Offset(distance);
    }
};

// The setters are the way to change a line with notice: each passes the id under which the change
// is known.
class QmDbLine : public QmDbFigure<QmDbLine, QmLineValue, EntLine> {
public:
    using QmDbFigure::QmDbFigure;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    bool GetSnapPoint(QmSnapRequest& request) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    void Stretch(const CGePoint& by) override;
    bool OffsetDistanceTo(const CGePoint& point, double& distance) const override;

    // The ids of whole points, 3132 and 3133, have no row of their own in GetProps; single
    // coordinates use the id of their row.
    void SetStart(const CGePoint& point) { Put(start, point, 3132); }
    void SetEnd(const CGePoint& point) { Put(end, point, 3133); }
    void SetStartX(double value) { Put(start.x, value, 3121); }
    void SetStartY(double value) { Put(start.y, value, 3122); }
    void SetStartZ(double value) { Put(start_z, value, 3123); }
    void SetEndX(double value) { Put(end.x, value, 3124); }
    void SetEndY(double value) { Put(end.y, value, 3125); }
    void SetEndZ(double value) { Put(end_z, value, 3126); }
    /// These two keep the start.
    void SetAngle(double value) {
        // The base has to be named, since the plain name would call this method again without end.
        // SetLength needs it for the same reason.
        CGeLine::SetAngle(value);
        Reshaped(3130);
    }
    void SetLength(double value) {
        CGeLine::SetLength(value);
        Reshaped(3131);
    }
};
