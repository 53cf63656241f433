// dim.h: what dimensions and leaders have in common: a style, a text of their own, and the parts that they are drawn of.
#pragma once

#include "annotation/label.h"
#include "database/block.h"
#include "database/dim_style.h"
#include "database/entity_value.h"
#include "database/property.h"

#include <string>
#include <string_view>

struct QmDimArrow;

/// As files keep them.
enum QmDimMark : uint32_t {
    /// The text stands in the middle of its line and stays there.
    DimCentered = 0x1,
    /// Of an ordinate dimension: it tells X, not Y.
    DimAlongX = 0x2,
    /// Inside the circle, or on the arc.
    DimTextInside = 0x4,
    /// These are of angular dimensions.
    DimFacesCenter = 0x8,
    DimTwoLines = 0x10,
    DimDegenerate = 0x20,
    DimNoExtension1 = 0x40,
    DimNoExtension2 = 0x80,
    /// And these of leaders: the landing runs upwards, and meets the text at a corner.
    DimVertical = 0x100,
    DimAtCorner = 0x200,
};

/// Each kind uses some of the points.
struct QmDimValue {
    uint32_t marks = 0;
    /// In drawing units, or an angle.
    double measurement = 0;
    /// The middle of the text.
    CGePoint text_point;
    /// What is measured. With a circle, `def1` is the point on it.
    CGePoint def1, def2, def3, def4, center;
    /// The dimension arc passes through it.
    CGePoint arc_point;
    /// Of the dimension line.
    double angle = 0;
    /// Of the text along the arc: 0 at its start and 1 at its end.
    double text_pos = 0.5;
    /// Of a leader: how long the line beside the text is.
    double landing = 0;

    static constexpr CGePoint QmDimValue::*Points[] = {&QmDimValue::text_point, &QmDimValue::def1, &QmDimValue::def2,
                                                       &QmDimValue::def3,       &QmDimValue::def4, &QmDimValue::center,
                                                       &QmDimValue::arc_point};
};

class QmDbDim : public QmDbValued<QmDimValue> {
public:
    /// Stands for half the height of the text: what is put so close to a middle or a line goes there.
    static constexpr double UsualCatch = -1;

    QmDbDimStyle* style = nullptr;
    /// Shown in place of the measurement, for which "<>" stands in it. Empty: just the measurement.
    std::u16string text;

    QmDbDim(QmDbBlock* block, QmEntType type, uint64_t id);

    bool Is(QmDimMark mark) const { return marks & mark; }
    /// At the start and the end of the dimension line, and of a leader. Their lengths are in drawing units.
    const QmDimArrow& GetArrow(int which) const;
    double GetArrowPull(int which) const;
    double GetArrowRoom(int which) const;
    /// A style without one means the drawing's first.
    QmDbTextStyle* GetTextStyle() const;

    bool SetStyle(QmDbDimStyle* value);
    /// An empty text leaves the old one.
    void SetText(std::u16string_view value);
    /// As it is shown.
    virtual std::u16string GetShownText() const = 0;

    void CopyValue(const QmDbEntity& source) override;
    void CopyRefs(const QmDbEntity& source, QmDrawing& target) override;
    void ForEachRecord(const std::function<void(QmDbTableRecord*)>& visit) const override;
    bool UsesTextStyle(const QmDbTextStyle* other) const override { return !other || other == GetTextStyle(); }
    uint32_t GetPartColor(int32_t part) const override;
    int32_t GetPartLineweight(int32_t part) const override;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;

    /* All points take part. */
    void Move(const CGePoint& by) override;
    void Scale(const CGePoint& base, double sx, double sy) override;
    void Rotate(const CGePoint& about, double by) override;
    void Mirror(const CGePoint& a, const CGePoint& b) override;
    void Stretch(const CGePoint& by) override;

protected:
    void Mark(QmDimMark mark, bool on) { marks = on ? marks | mark : marks & ~mark; }
    /// Ends an edit: what follows from the points is derived anew.
    void Edited(int32_t property = 0);
    double GetCatch(double tolerance) const { return tolerance < 0 ? style->set.text_height / 2 : tolerance; }

    /// What files keep between the flags and the text. Old ones have the entity's height behind the points.
    virtual void SavePoints(CKwStream& stream) const = 0;
    virtual const char* GetTextLabel() const { return "Text override (Unicode)"; }
    virtual void LoadPoints(CKwStream& stream) = 0;
    void LoadOldZ(CKwStream& stream);

    virtual void StoreText(std::u16string_view value);
    template <class Edit>
    void EditPoints(Edit edit);
    /// Moves those that lie in a stretch window. The edit is not ended.
    void StretchPoints(const CGePoint& by);

    /* Defined in format.cpp. */

    /// The number between prefix and suffix, or in the text of the dimension's own.
    std::u16string Compose(std::u16string_view number, std::u16string_view usual_prefix = {}) const;
    /// A whole number of units keeps a 0 behind the point if `keep_zero` is set.
    std::u16string FormatLength(bool keep_zero) const;
    /// The measurement as an angle.
    std::u16string FormatAngle() const;

    /// The text in its style, not yet placed.
    QmDimLabel MakeLabel() const;
    /// The same around the text point, above a line in that direction or on it.
    QmDimLabel MakeLabel(double direction) const;
};

void DimSavePoint(CKwStream& stream, const char* label_x, const char* label_y, const CGePoint& point);
void DimLoadPoints(CKwStream& stream, std::initializer_list<CGePoint*> points);

/* Lines that the tables of most kinds have. */

QmPropLine<QmDbEntity> DimStyleRow();
QmPropLine<QmDbEntity> DimMeasureRow();
QmPropLine<QmDbEntity> DimTextRow();

/// One coordinate of a point.
template <class Kind, class Set>
QmProp<Kind> DimRow(int32_t id, const char16_t* key, CGePoint QmDimValue::*point, double CGePoint::*axis, Set set) {
    return {id, AsReal, key, [=](auto& dim) { return dim.GetValue().*point.*axis; },
            [=](Kind& dim, double value) {
                CGePoint at = dim.GetValue().*point;
                at.*axis = value;
                std::invoke(set, dim, at);
            }};
}
