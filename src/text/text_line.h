// text_line.h: what the two kinds of single-line text have in common.
#pragma once

#include "text/styled_text.h"

enum QmTextAlign : int8_t {
    /// The codes from 0 to 8 run over left, centre and right on the base line, then through the middle, then at the
    /// top.
    AlignLeft = 0,
    /// Between two points, with the height that fits or with the width factor that fits.
    AlignAligned = 11,
    AlignFit = 12,
};

/// Where a text stands, and how. What the system's own text output draws has no use for some of it.
struct QmTextValue {
    CGePoint position;
    /// Where the first letter stands on the base line.
    CGePoint start;
    /// Where the base line ends: given for a text between points, else laid out.
    CGePoint second;
    /// 0 stands for the style's value.
    double height = 1, width_factor = 1, oblique = 0;
    double rotation = 0;
    /// Added to every advance, in text heights.
    double char_spacing = 0;
    /// Of the base line, as it was laid out.
    double width = 0;
    /// Pixels by which a label stands beside its position. Not saved.
    int32_t label_x = 0, label_y = 0;
    int8_t alignment = AlignLeft;
    bool backward = false, upside_down = false;
};

class QmDbTextLine : public QmDbValued<QmTextValue, QmDbStyledText> {
public:
    using QmDbValued::QmDbValued;

    double GetShownHeight() const { return height == 0 && style ? style->height : height; }
    double GetShownWidthFactor() const { return width_factor == 0 && style ? style->width_factor : width_factor; }
    bool IsBetweenPoints() const { return alignment == AlignAligned || alignment == AlignFit; }

    void SetPosition(const CGePoint& point);
    void SetPositionX(double x) { SetPosition({x, position.y}); }
    void SetPositionY(double y) { SetPosition({position.x, y}); }
    void TakeStyle() override;
    bool SetAlign(int32_t value);
    void SetAngle(double angle);
    virtual bool SetHeight(double value) = 0;
    bool SetWidthFactor(double value);

    void CopyValue(const QmDbEntity& source) override;
    bool GetSnapPoint(QmSnapRequest& request) override;
    void Stretch(const CGePoint& by) override { Move(by); }

protected:
    /// The position of a text that is dragged, and all that moves with it.
    virtual void MovePosition(const CGePoint& to) { position = to; }

    /// The style, and from the position to the rotation.
    void WritePlacing(CKwStream& stream) const;
    void ReadPlacing(CKwStream& stream);
};
