// text_line.h: what the two kinds of single-line text have in common.
#pragma once

#include "database/block.h"
#include "database/entity_value.h"
#include "database/property.h"
#include "database/text_style.h"

#include <string>
#include <string_view>

enum QmTextAlign : int8_t {
    /// The codes from 0 to 8 run over left, centre and right on the base line, then through the middle, then at the
    /// top.
    AlignLeft = 0,
    /// Between two points, with the height that fits or with the width factor that fits.
    AlignAligned = 11,
    AlignFit = 12,
};

/// The same property has a number of its own in each kind.
struct QmTextIds {
    int32_t style, text, align, position, height, width_factor, angle;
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

class QmDbTextLine : public QmDbValued<QmTextValue> {
public:
    static constexpr size_t MaxText = 4095;

    QmDbTextStyle* style;
    /// As it was given; see `ExpandCodes`.
    std::u16string text;

    /// In the current style.
    QmDbTextLine(QmDbBlock* block, QmEntType type, uint64_t id);

    /// What is shown of a text: "%%c" is a diameter sign, "%%d" a degree, "%%p" plus and minus, "%%065" the character
    /// 65 and "%%%" a percent sign; "\U+2205" is a character of Unicode, and "\M+182A0" one of an Asian code page.
    static std::u16string ExpandCodes(std::u16string_view text);

    double GetShownHeight() const { return height == 0 && style ? style->height : height; }
    double GetShownWidthFactor() const { return width_factor == 0 && style ? style->width_factor : width_factor; }
    bool IsBetweenPoints() const { return alignment == AlignAligned || alignment == AlignFit; }

    void SetPosition(const CGePoint& point);
    void SetPositionX(double x) { SetPosition({x, position.y}); }
    void SetPositionY(double y) { SetPosition({position.x, y}); }
    void SetText(std::u16string_view value);
    /// Begins with the values of its style.
    void TakeStyle();
    bool SetStyle(QmDbTextStyle* value);
    bool SetStyleBySerial(int32_t serial);
    bool SetStyleByName(std::u16string_view name);
    bool SetAlign(int32_t value);
    void SetAngle(double angle);
    bool SetWidthFactor(double value);

    /// With text and style, which previews and undo leave as they are.
    void CopyValue(const QmDbEntity& source) override;
    void CopyRefs(const QmDbEntity& source, QmDrawing& target) override;
    void ForEachRecord(const std::function<void(QmDbTableRecord*)>& visit) const override;
    bool UsesTextStyle(const QmDbTextStyle* other) const override { return !other || other == style; }
    bool GetSnapPoint(QmSnapRequest& request) override;
    void Stretch(const CGePoint& by) override { Move(by); }

protected:
    virtual const QmTextIds& GetIds() const = 0;
    /// The position of a text that is dragged, and all that moves with it.
    virtual void MovePosition(const CGePoint& to) { position = to; }

    /// Ends an edit: the text has to be laid out anew.
    void Edited(int32_t property) {
        flags |= EntNeedsUpdate;
        Reshaped(property);
    }
    void Edited() {
        flags |= EntNeedsUpdate;
        Reshaped();
    }
    /// Takes the text without its control characters.
    void StoreText(std::u16string_view value);
    /// The style, and from the position to the rotation.
    void WritePlacing(CKwStream& stream) const;
    /// An id that no style has is an error; a text without a style gets the first one.
    void ReadStyle(CKwStream& stream);
    void ReadPlacing(CKwStream& stream);
};

/// Rows that show "By Style" in place of a 0.
extern const QmPropFormat AsStyledLength;
extern const QmPropFormat AsTextAlign;
