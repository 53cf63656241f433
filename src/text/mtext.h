// mtext.h: texts of several lines, with letters of different fonts, heights and colours.
#pragma once

#include "text/mtext_layout.h"
#include "text/styled_text.h"

struct QmMTextValue : QmMTextFormat {
    CGePoint position;
};

class QmDbMText : public QmDbValued<QmMTextValue, QmDbStyledText> {
public:
    QmDbMText(QmDbBlock* block, uint64_t id) : QmDbValued(block, EntMText, id) {}

    /// As it was laid out last.
    const QmMTextLayout& GetLayout() const { return layout; }
    double GetShownHeight() const { return height == 0 && style ? style->height : height; }
    /// Where lines break, from the lower left corner clockwise. False when they don't.
    bool GetFrame(CGePoint (&corners)[4]) const;

    /* Moving and turning a text does not lay it out anew. */
    void SetPosition(const CGePoint& to) { Put(position, to, 3468); }
    void SetPositionX(double x) { Put(position.x, x, 3455); }
    void SetPositionY(double y) { Put(position.y, y, 3456); }
    void SetAngle(double angle) { Put(rotation, GeNormalizeAngle(angle), 3460); }

    bool SetAlign(int32_t value);
    bool SetWrapWidth(double value) { return value >= 0 && PutLaidOut(wrap_width, value, 3464); }
    bool SetHeight(double value) { return value >= 0 && PutLaidOut(height, value, 3458); }
    bool SetWidthFactor(double value) { return TxtIsWidthFactor(value) && PutLaidOut(width_factor, value, 3459); }
    bool SetOblique(double angle) { return std::fabs(angle) <= TxtMaxOblique && PutLaidOut(oblique, angle, 3461); }
    void SetMirror(bool on) { PutLaidOut(mirrored, on, 3467); }
    bool SetLineSpacing(double value) { return 0.25 <= value && value <= 4 && PutLaidOut(line_spacing, value, 3465); }
    bool SetLineSpacingDist(double distance) { return SetLineSpacing(distance / GetShownHeight() * 0.6); }
    double GetLineSpacingDist() const { return GetShownHeight() * line_spacing / 0.6; }
    bool SetCharSpacing(double value) { return 0 <= value && value <= 3 && PutLaidOut(char_spacing, value, 3466); }
    void TakeStyle() override;

    void CopyValue(const QmDbEntity& source) override;
    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;
    uint32_t GetPartColor(int32_t part) const override;

    void Update() override { layout.LayOut(text, GetValue(), style); }
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    /// The position, the direction, and the corners of the frame, which change its width.
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    bool Explode(std::vector<QmDbEntity*>& made) override;

    void Move(const CGePoint& by) override;
    void Scale(const CGePoint& base, double sx, double sy) override;
    void Rotate(const CGePoint& center, double angle) override;
    void Mirror(const CGePoint& a, const CGePoint& b) override;
    void Stretch(const CGePoint& by) override { Move(by); }
    const QmTextIds& GetIds() const override;

private:
    QmMTextLayout layout;

    /// Answers true.
    template <class T>
    bool PutLaidOut(T& field, std::type_identity_t<T> value, int32_t property) {
        field = value;
        Edited(property);
        return true;
    }
};
