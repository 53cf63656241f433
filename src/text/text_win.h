// text_win.h: one line of text that the system's own text output draws.
#pragma once

#include "text/text_line.h"

/// An entity flag: the height is in pixels, so that the text keeps its size on the screen.
constexpr QmEntFlag EntLabel = EntOfKind;

class QmDbTextWin : public QmDbTextLine {
public:
    QmDbTextWin(QmDbBlock* block, uint64_t id) : QmDbTextLine(block, EntTextWin, id) {}

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;

    void Move(const CGePoint& by) override;
    void Scale(const CGePoint& base, double sx, double sy) override;
    void Rotate(const CGePoint& center, double angle) override;
    void Mirror(const CGePoint& a, const CGePoint& b) override;

    /// A negative height makes a label of so many pixels.
    bool SetHeight(double value) override;
    void SetLabel(bool on);
    void SetLabelOffsetX(int32_t value) { Put(label_x, value, 3440); }
    void SetLabelOffsetY(int32_t value) { Put(label_y, value, 3441); }
    const QmTextIds& GetIds() const override;
};
