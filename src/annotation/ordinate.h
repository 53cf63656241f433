// ordinate.h: dimensions that tell one coordinate of a point.
#pragma once

#include "annotation/dim.h"

class QmDbDimOrd : public QmDbDim {
public:
    QmDbDimOrd(QmDbBlock* block, uint64_t id) : QmDbDim(block, EntDimOrd, id) {}

    void SetDefPoint(const CGePoint& point);
    /// A text that comes close to the line through the point is caught by it.
    void SetTextPoint(const CGePoint& point, double tolerance = UsualCatch);
    void PutTextPoint(const CGePoint& point) { SetTextPoint(point); }
    /// Whether it tells X, and not Y.
    void SetXDatum(bool on);

    std::u16string GetShownText() const override;
    const QmPropTable<QmDbEntity>& GetProps() const override;
    void Update() override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;

protected:
    void SavePoints(CKwStream& stream) const override;
    void LoadPoints(CKwStream& stream) override;

private:
    double CGePoint::*GetAxis() const { return Is(DimAlongX) ? &CGePoint::x : &CGePoint::y; }
};
