// leader.h: texts of several lines with an arrow to what they speak of.
#pragma once

#include "annotation/dim.h"
#include "text/mtext_layout.h"

/// The arrow's tip is `def1`. From there a line runs to the landing, a short one beside the text.
class QmDbLeader : public QmDbDim {
public:
    QmDbLeader(QmDbBlock* block, uint64_t id) : QmDbDim(block, EntLeader, id) {}

    void SetOrigin(const CGePoint& point);
    void SetTextPoint(const CGePoint& point);
    bool SetLandingDistance(double value);
    /// So that the landing begins beside the point.
    void SetLandingFromPoint(const CGePoint& point);
    void SetContent(std::u16string_view value);
    /// 0 centred, 1 left, 2 right. Others change nothing.
    void SetAlignment(int32_t value);
    void SetVertical(bool on) { SetLandingMark(DimVertical, on); }
    void SetAtCorner(bool on) { SetLandingMark(DimAtCorner, on); }

    /// From the leader's line to the text.
    CGeLine GetLanding() const;

    std::u16string GetShownText() const override { return text; }
    void CopyValue(const QmDbEntity& source) override;
    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;
    uint32_t GetPartColor(int32_t part) const override;
    void Update() override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    void Scale(const CGePoint& base, double sx, double sy) override;

protected:
    void StoreText(std::u16string_view value) override;
    void SavePoints(CKwStream& stream) const override;
    const char* GetTextLabel() const override { return "Text (Unicode)"; }
    void LoadPoints(CKwStream& stream) override;

private:
    int32_t alignment = 0;
    QmMTextLayout layout;
    using Letters = std::pair<double, const QmDbTextStyle*>;
    /// That the layout was made of. The dimension style may have others by now.
    Letters laid_out;

    Letters GetLetters() const { return {style->set.text_height, GetTextStyle()}; }
    void SetLandingMark(QmDimMark mark, bool on);
    /// Between the text and the landing.
    double GetGap() const { return text.empty() ? 0 : std::fabs(style->set.text_gap); }
    QmMTextFormat GetFormat() const;
    CGePoint GetTextPosition() const;
};
