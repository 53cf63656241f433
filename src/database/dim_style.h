// dim_style.h: how dimensions and leaders look.
#pragma once

#include "database/drawing.h"
#include "database/record.h"
#include "database/table.h"

class QmDbTextStyle;

/// The values that a dialog edits.
struct QmDimSettings {
    static constexpr size_t MaxTemplate = 15;

    int16_t angle_precision = 0;
    double arrow_size = 2.5;
    /// 0 degrees, 1 degrees, minutes and seconds, 2 grads, 3 radians.
    int16_t angle_format = 0;
    /// With bit 1 trailing zeros go.
    int16_t angle_zeros = 2;
    /// 0 none; negative: centre lines of that size.
    double center_mark = 2.5;
    /// 0 ByBlock, 1 to 255 the palette, 256 ByLayer.
    int16_t line_color = 0, extension_color = 0, text_color = 0;
    int16_t precision = 2;
    char16_t separator = u',';
    double extension_beyond = 1.25, extension_offset = 0.625;
    /// Negative: the text is framed.
    double text_gap = 0.625;
    double measure_scale = 1;
    int16_t line_lineweight = -2, extension_lineweight = -2;
    /// "<" and ">" enclose the place of the measurement.
    std::u16string text_template;
    double round_off = 0;
    double overall_scale = 1;
    uint8_t text_above = 1, text_horizontal = 0;
    double text_height = 2.5;
    /// 1 scientific, 2 decimal, 3 engineering, 4 architectural, 5 fractional.
    int16_t format = 2;
    /// With bit 3 trailing zeros go.
    uint8_t zeros = 8;
    /// Kinds of arrowheads.
    int64_t arrow1 = 0, arrow2 = 0, leader_arrow = 0;

    void SplitTemplate(std::u16string& prefix, std::u16string& suffix) const;
    bool operator==(const QmDimSettings&) const = default;
};

constexpr int32_t DbArrowKinds = 20;
/// Null for a number that is no kind; kind 0 has an empty name.
const char16_t* DbArrowBlockName(int64_t kind);
/// -1 for a name that no kind has.
int32_t DbArrowKind(std::u16string_view name);

class QmDbDimStyle : public QmDbTableRecord {
public:
    QmDimSettings set;
    /// Null stands for the drawing's first one.
    QmDbTextStyle* text_style = nullptr;

    explicit QmDbDimStyle(QmDrawing* drawing) : QmDbTableRecord(drawing, TableDimStyle) {}

    QmDbDimStyle* GetNext() const { return static_cast<QmDbDimStyle*>(next); }

    void OnNameSet() override;
    bool SaveRecord(CKwStream& stream) const override;
    bool LoadRecord(CKwStream& stream) override;

    void SetTextStyle(QmDbTextStyle* value);
    void SetTemplate(std::u16string_view text);
    /// The values only; the text style is found by name or copied.
    void CopyValues(const QmDbDimStyle& other);

private:
    void LoadOldSettings(CKwStream& stream);
    void LoadSettings(CKwStream& stream);
};

class QmDbDimStyleTable : public QmDbTableOf<QmDbDimStyle, TableDimStyle> {
public:
    using QmDbTableOf::QmDbTableOf;

    /// An empty name takes the next free one. Null when the name is taken.
    QmDbDimStyle* Add(std::u16string_view name);
};
