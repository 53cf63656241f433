// radial.h: dimensions of a circle: its radius or its diameter.
#pragma once

#include "annotation/dim.h"

/// The text stands on the ray from the centre through the point on the circle, and the point follows it round.
class QmDbDimRadial : public QmDbDim {
public:
    using QmDbDim::QmDbDim;

    bool IsDiameter() const { return kind == EntDimDia; }
    void SetCenter(const CGePoint& point) { SetDef(&QmDimValue::center, point); }
    void SetRadialPoint(const CGePoint& point) { SetDef(&QmDimValue::def1, point); }
    /// A text that comes close to the ray is caught by it. With a tolerance of 0 the ray always goes to the text.
    void SetTextPoint(const CGePoint& point, double tolerance = UsualCatch);
    void PutTextPoint(const CGePoint& point) { SetTextPoint(point); }
    /// The other end of the diameter.
    CGePoint GetOppositePoint() const { return center * 2 - def1; }

    std::u16string GetShownText() const override;
    const QmPropTable<QmDbEntity>& GetProps() const override;
    void Update() override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    void Scale(const CGePoint& base, double sx, double sy) override;
    void Stretch(const CGePoint& by) override { Move(by); }

protected:
    void SavePoints(CKwStream& stream) const override;
    void LoadPoints(CKwStream& stream) override;

private:
    double GetRadius() const { return GeDistance(center, def1); }
    void SetDef(CGePoint QmDimValue::*which, const CGePoint& point);
    /// Tells anew on which side of the circle the text is.
    void Place(int32_t property);
};

class QmDbDimRad : public QmDbDimRadial {
public:
    QmDbDimRad(QmDbBlock* block, uint64_t id) : QmDbDimRadial(block, EntDimRad, id) {}
};
class QmDbDimDia : public QmDbDimRadial {
public:
    QmDbDimDia(QmDbBlock* block, uint64_t id) : QmDbDimRadial(block, EntDimDia, id) {}
};
