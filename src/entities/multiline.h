// multiline.h: several parallel lines along one chain of vertices, as a multiline style tells.
#pragma once

#include "entities/chain.h"

class QmDbMlineStyle;

enum QmMlineJustification : int32_t {
    /// Which line of the style runs through the vertices: the highest, the middle, the lowest.
    JustifyTop = 0,
    JustifyMiddle = 1,
    JustifyBottom = 2,
};

struct QmMlineValue : CGePolyline {
    int32_t justification = JustifyMiddle;
    /// Of the distances between the lines.
    double scale = 1;
};

class QmDbMline : public QmDbChainOf<QmDbMline, QmMlineValue, EntMline> {
public:
    using QmDbChainOf::QmDbChainOf;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;
    void CopyValue(const QmDbEntity& source) override;
    void CopyRefs(const QmDbEntity& source, QmDrawing& target) override;
    void ForEachRecord(const std::function<void(QmDbTableRecord*)>& visit) const override;
    uint32_t GetPartColor(int32_t part) const override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    void Mirror(const CGePoint& a, const CGePoint& b) override;
    void Scale(const CGePoint& base, double sx, double sy) override;

    /// The drawing's current one where it has none of its own; null in a drawing without any.
    QmDbMlineStyle* GetStyle() const;
    void SetStyle(QmDbMlineStyle* value);
    /// A new one gets the style, the scale and the justification that are current in its drawing, and keeps them.
    void TakeCurrent();
    /* These answer false for a value out of range. */
    bool SetJustification(int32_t value);
    bool SetScale(double value);
    bool SetFitType(int32_t code);
    void SetClosed(bool on) override;

    /// Along the vertices.
    double GetLength() const;
    double GetArea() const;

protected:
    void TellVertex(int32_t) override { ChangedSilently(); }

private:
    QmDbMlineStyle* style = nullptr;

    /// What lay to the right of the way along the vertices is to lie to the left of it.
    void ChangeSides();
    void RegenEnds(CDorvaView& view, const CGeInsertLink* chain, const std::vector<CGePoint>& highest,
                   const std::vector<CGePoint>& lowest);
};
