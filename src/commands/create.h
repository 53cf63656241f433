// create.h: the commands that make one new entity, which stands in its block from the start.
//
// Most shape it with a row of points and values. One function serves the mouse on its way, the click and the keyboard:
//     const QmCmdStep Arc::Steps[] = {
//         {101, u"ARC_START"},
//         {102, u"ARC_CENTER"},
//         {103, u"ARC_END", &Arc::FromStartToEnd},
//         {104, u"ARC_INCANG", AskDirection, &Arc::ByAngle, 1, u"ARC_MENU_IN_IANG", u"ARC_IANG_PROMPT"}, ...
//     };
//     const QmCmdWay Arc::Ways[] = {{102, u"ARC_MENU_SCE", {101, 102, 103}}, {103, u"ARC_MENU_SCA", {101, 102, 104}}, ...};
#pragma once

#include "commands/command.h"

#include <functional>
#include <vector>

/// Keeps the entity in the end, or takes it out again.
class QmNewCommand : public QmStepCommand {
public:
    void Finish() override;

protected:
    QmEntityRef made;
    /// The entity is as the user wants it.
    bool complete = false;

    using QmStepCommand::QmStepCommand;

    /// Null when the host has deleted it, or the window shows another block by now.
    QmDbEntity* FindNew() const;
    bool CanGoOn() const override { return FindNew(); }
    /// There while one of the command's own functions begins.
    template <class T>
    T& GetNew() const {
        return static_cast<T&>(*made.Find());
    }
    /// Puts an entity into the block that the window shows.
    QmDbEntity* Make(QmEntType type);
    /// Takes one that is there already. In the end it is changed in one step, or as it was.
    void GoOnWith(QmDbEntity& old);
    void Complete() {
        complete = true;
        Stop();
    }
    /// Once: from then on an undo takes it away.
    void RecordNew();
    /// Draws it as it is at the moment, or as the change would leave it.
    virtual void ShowNew(const std::function<void()>& change = {}) const;

private:
    /// The old entity as it was.
    QmUndoStep before;
    bool recorded = false;

    void FinishOld(QmDbEntity& entity);
    void CommitNew(QmDbEntity& entity);
};

/// Steps that lead to the entity.
struct QmCmdWay {
    /// Of its line in the menu.
    int32_t item;
    const char16_t* name;
    /// Ends with 0.
    int32_t steps[5];
};

class QmShapeCommand : public QmNewCommand {
public:
    /// The parameter chooses the way, from 1 on.
    bool Start(int32_t parameter) override;
    void OnLButtonDown(const CGePoint& at) override;

    /* Ready-made choices. */
    virtual void ChooseWay(int32_t id);
    bool IsWay(int32_t id) const { return ways[way].item == id; }
    bool IsAtStart(int32_t) const { return ways[way].steps[0] == step; }
    void ChooseValue(int32_t);
    bool AsksAngle(int32_t) const { return AsksValue() && GetStep()->value_kind != AskLength; }
    bool AsksLength(int32_t) const { return AsksValue() && GetStep()->value_kind == AskLength; }

protected:
    struct Kind {
        QmEntType type;
        /// The text in front of the way's name, if the user is to read it, and the title of dialogs.
        const char16_t *mode, *title;
    };

    const Kind kind_of_entity;
    const std::span<const QmCmdWay> ways;
    size_t way = 0;  // stays for the next run
    /// Clicks that are nearer to an earlier point, in pixels, don't count.
    double least_distance = 2;
    /// Given in this run.
    std::vector<CGePoint> points;
    /// Those where the next one must not be.
    virtual std::span<const CGePoint> GetTaken() const { return points; }
    bool IsTaken(const CGePoint& at) const;

    QmShapeCommand(QmWindow& window, const Kind& kind, std::span<const QmCmdStep> steps,
                   std::span<const QmCmdItem> menu, std::span<const QmCmdWay> ways = {})
        : QmNewCommand(window, steps, menu), kind_of_entity(kind), ways(ways) {}

    /// Tells the way, and asks for its first point.
    virtual void Begin();
    virtual std::u16string DescribeWay() const;
    /// Asks for one after the other. Behind the last one the entity is complete.
    void Follow(std::vector<int32_t> numbers);
    void Next();
    /// What the user has made is complete.
    virtual void Done() { Complete(); }
    /// For the steps that follow.
    void KeepPoint(const CGePoint& at);
    /// From where the mouse measures a value.
    const CGePoint& GetOrigin(const QmCmdStep& asked) const {
        return asked.origin < 0 ? points.back() : points[static_cast<size_t>(asked.origin)];
    }

    std::u16string GetItemText(const QmCmdItem& item) const override;
    bool TakeValue(const QmCmdStep& asked, double value) override;
    void Show(const QmCmdStep& asked, const CGePoint& at) override;
    /// False, and the entity as it was, when there is none like that.
    bool Shape(const QmCmdStep& asked, const CGePoint& at);

private:
    std::vector<int32_t> left;

    bool AsksValue() const { return GetStep() && GetStep()->item; }
    bool ShapeBy(const QmCmdStep& asked, double value);
};

constexpr QmCmdItem WayItem(int32_t id) {
    return {id, nullptr, &QmShapeCommand::ChooseWay, &QmShapeCommand::IsWay, &QmShapeCommand::IsAtStart};
}
constexpr QmCmdItem AngleItem(int32_t id) {
    return {id, nullptr, &QmShapeCommand::ChooseValue, nullptr, &QmShapeCommand::AsksAngle};
}
constexpr QmCmdItem LengthItem(int32_t id) {
    return {id, nullptr, &QmShapeCommand::ChooseValue, nullptr, &QmShapeCommand::AsksLength};
}
