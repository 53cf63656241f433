// linear.h: dimensions along a line: rotated ones have an angle of their own, aligned ones run from point to point.
#pragma once

#include "annotation/dim.h"

class QmDbDimLinear : public QmDbDim {
public:
    using QmDbDim::QmDbDim;

    bool IsAligned() const { return kind == EntDimAli; }
    void SetDef1(const CGePoint& point) { SetDef(&QmDimValue::def1, point); }
    void SetDef2(const CGePoint& point) { SetDef(&QmDimValue::def2, point); }
    /// The dimension line follows the text, unless that comes so close to it that it is caught. `along` moves it only
    /// along the line.
    void SetTextPoint(const CGePoint& point, double tolerance = UsualCatch, bool along = false);
    void PutTextPoint(const CGePoint& point) { SetTextPoint(point); }
    void SetAngle(double value);

    std::u16string GetShownText() const override;
    const QmPropTable<QmDbEntity>& GetProps() const override;
    void Update() override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    void Stretch(const CGePoint& by) override;

protected:
    void SavePoints(CKwStream& stream) const override;
    void LoadPoints(CKwStream& stream) override;

private:
    /// The dimension line between the extension lines.
    CGeLine GetLine() const;
    void SetDef(CGePoint QmDimValue::*which, const CGePoint& point);
};

class QmDbDimRot : public QmDbDimLinear {
public:
    QmDbDimRot(QmDbBlock* block, uint64_t id) : QmDbDimLinear(block, EntDimRot, id) {}
};
class QmDbDimAli : public QmDbDimLinear {
public:
    QmDbDimAli(QmDbBlock* block, uint64_t id) : QmDbDimLinear(block, EntDimAli, id) {}
};
