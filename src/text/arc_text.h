// arc_text.h: a line of text along a circle.
#pragma once

#include "text/styled_text.h"

struct QmArcTextValue {
    CGePoint center;
    double radius = 1;
    /// Where the text stands on the circle.
    double angle = 0;
    /// 0 stands for the style's value.
    double height = 1, width_factor = 1;
    /// Added to every advance, as a part of it.
    double char_spacing = 0;
    /// The text begins at the angle, has its middle there, or ends there.
    int8_t alignment = 0;
    /// Over the circle; else it runs under it.
    bool clockwise = true;
};

class QmDbArcText : public QmDbValued<QmArcTextValue, QmDbStyledText> {
public:
    QmDbArcText(QmDbBlock* block, uint64_t id) : QmDbValued(block, EntArcText, id) {}

    double GetShownHeight() const { return height == 0 && style ? style->height : height; }
    double GetShownWidthFactor() const { return width_factor == 0 && style ? style->width_factor : width_factor; }
    CGePoint GetPositionPoint() const { return GePolarPoint(center, angle, radius); }
    /// Between which the text was laid out.
    double GetStartAngle() const;
    double GetEndAngle() const;

    void TakeStyle() override;
    void SetCenter(const CGePoint& to) { Put(center, to, 3496); }
    void SetCenterX(double x) { Put(center.x, x, 3485); }
    void SetCenterY(double y) { Put(center.y, y, 3486); }
    bool SetRadius(double value) { return GeIsVisibleSize(value) && PutValid(radius, value, 3487); }
    void SetAngle(double value) { Put(angle, GeNormalizeAngle(value), 3488); }
    void SetClockwise(bool on) { Put(clockwise, on, 3491); }
    bool SetHeight(double value) { return value >= 0 && PutValid(height, value, 3492); }
    bool SetWidthFactor(double value) { return TxtIsWidthFactor(value) && PutValid(width_factor, value, 3493); }
    bool SetCharSpacing(double value) { return 0 <= value && value <= 10 && PutValid(char_spacing, value, 3494); }
    bool SetAlign(int32_t value);

    void CopyValue(const QmDbEntity& source) override;
    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    /// The centre, then the place on the circle, for the radius and for the angle.
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double turn, bool final) override;
    bool Explode(std::vector<QmDbEntity*>& made) override;

    void Move(const CGePoint& by) override;
    void Scale(const CGePoint& base, double sx, double sy) override;
    void Rotate(const CGePoint& about, double turn) override;
    void Mirror(const CGePoint& a, const CGePoint& b) override;
    void Stretch(const CGePoint& by) override { Move(by); }
    const QmTextIds& GetIds() const override;

private:
    /// The circle that the letters stand on. With text under it, only their tops touch the radius.
    double GetBaseRadius() const { return clockwise ? radius : radius + GetShownHeight(); }
    /// Letters stand apart as they would on the circle itself.
    double GetStretch() const { return GetBaseRadius() / radius; }
    /// The direction so far along the text.
    double AngleAt(double way) const { return angle + (clockwise ? -way : way) / GetBaseRadius(); }
    /// From the first letter's start to the last one's end, without the spacing between them.
    double Measure(std::u16string_view shown) const;
    /// What lies before the angle.
    double GetOffset(std::u16string_view shown) const { return Measure(shown) * GetStretch() * alignment / 2; }

    /// Answers true.
    bool PutValid(double& field, double value, int32_t property) {
        Put(field, value, property);
        return true;
    }
    template <class Visit>
    void ForEachLetter(Visit visit) const;
};
