// grow.h: the commands that lay one vertex behind the other: for a new entity, or behind the last one of an old entity.
#pragma once

#include "commands/create.h"

class QmGrowCommand : public QmNewCommand {
public:
    /// With 1 goes on with the entity that the menu of a right click was opened on.
    bool Start(int32_t parameter) override;
    void Finish() override;

    void ChooseCancel(int32_t);
    void ChooseUndo(int32_t);
    bool HasVertex(int32_t) const { return step != First; }

protected:
    enum Step { First = 1, Next = 2 };

    const QmEntType type;
    /// Whether views show what there is already; else the command does.
    bool shown_in_views = true;

    QmGrowCommand(QmWindow& window, QmEntType type, std::span<const QmCmdStep> steps, std::span<const QmCmdItem> menu)
        : QmNewCommand(window, steps, menu), type(type) {}

    virtual QmDbEntity* FindOld() const = 0;
    /// A new entity is there, still without vertices.
    virtual void Prepare() {}
    virtual size_t GetCount() const = 0;
    virtual CGePoint GetPoint(size_t index) const = 0;
    virtual void Add(const CGePoint& at) = 0;
    /// False for the last one that is left.
    virtual bool DeleteLast() = 0;
    /// In which the entity arrives at its end. There are two vertices.
    virtual double GetEndDirection() const { return GeAngleOfLine(GetPoint(GetCount() - 2), GetEnd()); }

    /// The host may take out all vertices at any time, and others erase it: then there is nothing to go on from.
    bool HasEnd() const { return FindNew() && !FindNew()->IsErased() && GetCount(); }
    bool CanGoOn() const override { return step == First ? FindNew() != nullptr : HasEnd(); }
    CGePoint GetEnd() const { return GetPoint(GetCount() - 1); }
    void TakePoint(const CGePoint& at);
    void ShowSegment(const CGePoint& cursor) { DrawLine(GetEnd(), cursor); }
    virtual void AskNext() { Ask(Next); }

private:
    bool cancelled = false;
    /// Vertices that were there before.
    size_t known = 0;

    /// The next point goes on from there.
    void GoOnFromEnd();
    void ShowChange();
};
