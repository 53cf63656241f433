// point.h: points, drawn as marks in the drawing's style or in one of their own.
#pragma once

#include "display/point.h"
#include "entities/figure.h"
#include "geometry/point.h"

/// An entity flag: the point's own mode and size count, not the drawing's.
constexpr QmEntFlag EntOwnPointStyle = EntOfKind;

struct QmPointValue : CGePoint {
    /// Bits of `DispPointMode`.
    int32_t mode = 0;
    /// Drawing units; negative: percent of the view's height; 0: two percent.
    double size = 0;
};

class QmDbPoint : public QmDbFigure<QmDbPoint, QmPointValue, EntPoint> {
public:
    QmDbPoint(QmDbBlock* block, uint64_t id);

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    bool GetSnapPoint(QmSnapRequest& request) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;

    void SetPoint(const CGePoint& point);
    void SetX(double value) { Put(x, value, 3102); }
    void SetY(double value) { Put(y, value, 3103); }
    /// From now on the point has a style of its own.
    void SetStyle(int32_t new_mode, double new_size);
    void SetSize(double value) { Put(size, value, 3106); }
    void SetMode(int32_t value) { Put(mode, value, 3107); }
    /// These change only some bits of the mode.
    void SetMark(int32_t value) { SetModeBits(PointMark, value); }
    void SetCircle(bool on) { SetModeBits(PointCircle, on ? PointCircle : 0); }
    void SetSquare(bool on) { SetModeBits(PointSquare, on ? PointSquare : 0); }
    void SetDiamond(bool on) { SetModeBits(PointDiamond, on ? PointDiamond : 0); }
    void SetFilled(bool on) { SetModeBits(PointFilled, on ? PointFilled : 0); }

private:
    void SetModeBits(int32_t mask, int32_t bits) { SetMode((mode & ~mask) | (bits & mask)); }
};
