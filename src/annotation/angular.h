// angular.h: dimensions of an angle, between two points seen from a centre or between two lines.
#pragma once

#include "annotation/dim.h"
#include "geometry/arc.h"

class QmDbDimAng : public QmDbDim {
public:
    QmDbDimAng(QmDbBlock* block, uint64_t id) : QmDbDim(block, EntDimAng, id) {}

    bool HasTwoLines() const { return Is(DimTwoLines); }
    /// Between two lines the centre follows from them.
    bool SetCenter(const CGePoint& point) { return !HasTwoLines() && SetPoint(&QmDimValue::center, point, 4041); }
    void SetDef1(const CGePoint& point) { SetPoint(&QmDimValue::def1, point, 4042); }
    void SetDef2(const CGePoint& point) { SetPoint(&QmDimValue::def2, point, 4043); }
    void SetDef3(const CGePoint& point) { SetPoint(&QmDimValue::def3, point, 4044); }
    void SetDef4(const CGePoint& point) { SetPoint(&QmDimValue::def4, point, 4045); }
    void SetArcPoint(const CGePoint& point) { SetPoint(&QmDimValue::arc_point, point, 4046); }
    /// Each line from its end, which is `def3` or `def4`, to its start.
    void SetLines(const CGeLine& one, const CGeLine& other);
    bool SetTextPos(double value);
    /// A text that comes close to the middle of the arc is caught there.
    bool SetTextPosFromPoint(const CGePoint& point, double tolerance = UsualCatch);
    void SetExtension1(bool on) { ShowExtension(DimNoExtension1, on, 4031); }
    void SetExtension2(bool on) { ShowExtension(DimNoExtension2, on, 4032); }

    std::u16string GetShownText() const override { return Compose(FormatAngle()); }
    const QmPropTable<QmDbEntity>& GetProps() const override;
    void Update() override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    void Scale(const CGePoint& base, double sx, double sy) override;
    void Mirror(const CGePoint& a, const CGePoint& b) override;
    void Stretch(const CGePoint& by) override;

protected:
    void SavePoints(CKwStream& stream) const override;
    void LoadPoints(CKwStream& stream) override;

private:
    /// What follows from the points.
    struct Arc : CGeArc {
        /// Where the extension lines begin.
        CGePoint base1, base2;
        /// Counter-clockwise it comes from the side of `def2` to that of `def1`.
        bool from_second = false;
    };
    /// False when there is no angle.
    bool FindArc(Arc& arc) const;
    bool FindArcBetweenLines(Arc& arc) const;
    bool FindArcBetweenPoints(Arc& arc) const;

    bool FindCenter();

    /// Edits points. Where the centre or a side moves, the arc stays between the same sides.
    template <class Edit>
    void EditSides(Edit edit);
    void SwapEnds();
    bool SetPoint(CGePoint QmDimValue::*which, const CGePoint& point, int32_t property);
    void ShowExtension(QmDimMark hidden, bool on, int32_t property);
    std::span<CGePoint QmDimValue::*const> GetGripPoints() const;
    QmDimLabel PlaceLabel(const Arc& arc) const;
    void LoadOldPoints(CKwStream& stream);
};
