// text.h: one line of text, drawn as the strokes and outlines of its letters.
#pragma once

#include "text/text_line.h"

#include <functional>
#include <span>

class QmDbText : public QmDbTextLine {
public:
    QmDbText(QmDbBlock* block, uint64_t id) : QmDbText(block, EntText, id) {}
    /// Also with those that only drawn letters have.
    void TakeStyle() override;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    void Update() override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;

    void Move(const CGePoint& by) override;
    void Scale(const CGePoint& base, double sx, double sy) override;
    void Rotate(const CGePoint& center, double angle) override;
    void Mirror(const CGePoint& a, const CGePoint& b) override;
    /// Into the outlines of its letters.
    bool Explode(std::vector<QmDbEntity*>& made) override;
    /// Calls `visit` for each stroke of the letters, as it is drawn, with whether it is closed.
    void ForEachStroke(const std::function<void(std::span<const CGePoint> points, bool closed)>& visit);

    void SetSecondPoint(const CGePoint& point);
    void SetSecondPointX(double x) { SetSecondPoint({x, second.y}); }
    void SetSecondPointY(double y) { SetSecondPoint({second.x, y}); }
    bool SetHeight(double value) override;
    bool SetOblique(double angle);
    bool SetCharSpace(double value);
    void SetBackward(bool on);
    void SetUpsideDown(bool on);
    const QmTextIds& GetIds() const override;

protected:
    QmDbText(QmDbBlock* block, QmEntType type, uint64_t id) : QmDbTextLine(block, type, id) {}

    virtual std::u16string GetShownText() const { return ExpandCodes(text); }
    void MovePosition(const CGePoint& to) override;
    /// With the second point and the mirror flags.
    void WriteAlignment(CKwStream& stream) const;
    void ReadAlignment(CKwStream& stream);

private:
    /// Of the letters from the first one's start to the last one's end.
    double Measure(std::u16string_view shown, double letter_height, double factor) const;
    void FitBetweenPoints(std::u16string_view shown);
    void PlaceAtPosition();
    QmTextPlacement GetPlacement() const;
    template <class Visit>
    void ForEachLetter(std::u16string_view shown, Visit visit) const;
};
