// styled_text.h: what all texts have in common: a style, and what is written.
#pragma once

#include "database/block.h"
#include "database/entity_value.h"
#include "database/property.h"
#include "database/text_style.h"

#include <string>
#include <string_view>

constexpr double TxtMaxOblique = 1.2217304763960306;
/// 0 stands for the style's.
constexpr bool TxtIsWidthFactor(double value) { return value == 0 || (0.05 <= value && value <= 20); }
/// Behind "%%" in a text of at least three characters: what the code stands for. Answers how many characters it takes in
/// all; 0 when it is none.
size_t TxtExpandPercent(std::u16string_view code, std::u16string& out);

/// The same property has a number of its own in each kind. Not every kind has all.
struct QmTextIds {
    int32_t style, text;
    int32_t align = 0, position = 0, x = 0, y = 0, height = 0, width_factor = 0, angle = 0;
    int32_t second = 0, oblique = 0, upside_down = 0, backward = 0, label = 0;
};

class QmDbStyledText : public QmDbEntity {
public:
    static constexpr size_t MaxText = 4095;

    QmDbTextStyle* style;
    /// As it was given; see `ExpandCodes`.
    std::u16string text;

    /// In the current style.
    QmDbStyledText(QmDbBlock* block, QmEntType type, uint64_t id);

    /// What is shown of a line: "%%c" is a diameter sign, "%%d" a degree, "%%p" plus and minus, "%%065" the character
    /// 65 and "%%%" a percent sign; "\U+2205" is a character of Unicode, and "\M+182A0" one of an Asian code page.
    static std::u16string ExpandCodes(std::u16string_view text);
    /// As texts are kept: not too long, and without control characters, for lines end by codes.
    static std::u16string CleanText(std::u16string_view text);

    /// Begins with the values of its style.
    virtual void TakeStyle() = 0;
    void SetText(std::u16string_view value);
    bool SetStyle(QmDbTextStyle* value);
    bool SetStyleBySerial(int32_t serial);
    bool SetStyleByName(std::u16string_view name);

    void CopyRefs(const QmDbEntity& source, QmDrawing& target) override;
    void ForEachRecord(const std::function<void(QmDbTableRecord*)>& visit) const override;
    bool UsesTextStyle(const QmDbTextStyle* other) const override { return !other || other == style; }

    virtual const QmTextIds& GetIds() const = 0;

protected:
    /// Ends an edit: the text has to be laid out anew.
    void Edited(int32_t property = 0) {
        flags |= EntNeedsUpdate;
        Reshaped(property);
    }
    void StoreText(std::u16string_view value) { text = CleanText(value); }
    /// What is no part of the value, which previews and undo leave as it is.
    void CopyText(const QmDbEntity& source);
    /// An id that no style has is an error; a text without a style gets the first one.
    void ReadStyle(CKwStream& stream);
};

/// Rows that show "By Style" in place of a 0.
extern const QmPropFormat AsStyledLength;
/// In degrees.
extern const QmPropFormat AsOblique;
extern const QmPropFormat AsTextAlign;
