// arc.h: circular arcs, which can be closed to a filled sector.
#pragma once

#include "entities/figure.h"
#include "geometry/arc.h"

class CGeVertexList;

class CGeCircle;

class QmDbArc : public QmDbFigure<QmDbArc, CGeArc, EntArc> {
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
    bool Explode(std::vector<QmDbEntity*>& made) override;
    bool OffsetDistanceTo(const CGePoint& point, double& distance) const override;
    void GetBoundary(CGeVertexList& outline) const;

    void SetCenter(const CGePoint& point) { Put(center, point, 3251); }
    void SetCenterX(double value) { Put(center.x, value, 3231); }
    void SetCenterY(double value) { Put(center.y, value, 3232); }
    bool SetRadius(double value);
    void SetStartAngle(double value);
    void SetArcAngle(double value);
    void SetSector(bool on) { Put(sector, on, 3250); }

    /* For the command that draws arcs: without a word to the host. False when there is no such arc. */

    bool SetCenterStartEnd(const CGePoint& at, const CGePoint& from, const CGePoint& to) {
        return GeArcFromCenterStartEnd(at, from, to, false, *this);
    }
    bool SetStartCenterAngle(const CGePoint& from, const CGePoint& at, double angle) {
        return GeArcFromCenterStartSweep(at, from, angle, *this);
    }
    bool SetStartEndDir(const CGePoint& from, const CGePoint& to, double tangent) {
        return GeArcFromStartTangentEnd(from, to, tangent, *this);
    }
    bool SetStartEndRadius(const CGePoint& from, const CGePoint& to, double value) {
        return GeArcFromStartEndRadius(from, to, value, true, *this);
    }
};

/// Of which an entity is all or a part. False for one that is no circle and no arc, and for none.
bool EntGetCircle(const QmDbEntity* entity, CGeCircle& circle);
