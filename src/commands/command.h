// command.h: what commands are made of: steps, a menu, and what leads from points to entities.
//
// A command is a class with two tables, and a line in commands/table.cpp:
//
//     const QmCmdStep Line::Steps[] = {
//         {First, u"LINE_POINT_1", &Line::Begin},
//         {Next, u"LINE_POINT_NEXT", &Line::Draw, &Line::ShowRubber},
//     };
//     const QmCmdItem Line::Menu[] = {ExitItem(1), Separator, {4, u"LINE_MENU_SERIAL", &Line::Choose, &Line::IsChosen}};
#pragma once

#include "commands/dialogs.h"
#include "database/block.h"
#include "view/command.h"
#include "view/window.h"

#include <span>
#include <type_traits>

class QmStepCommand;

/// Added to a step that hosts know by the same number as another one.
constexpr int32_t StepVariant = 0x10000;

/// How a number is read that a step takes. A direction counts from where the drawing has its 0, a turn does not.
enum QmCmdValueKind : uint8_t { AskLength, AskTurn, AskDirection };

/// One thing that is asked for.
struct QmCmdStep {
    using Take = void (QmStepCommand::*)(const CGePoint& at);
    using Shape = bool (QmStepCommand::*)(const CGePoint& at);
    using Value = bool (QmStepCommand::*)(double value);
    using Enter = void (QmStepCommand::*)();
    /// Of a command, or of what it is derived from.
    struct AnyTake {
        Take function = nullptr;
        constexpr AnyTake(std::nullptr_t = nullptr) {}
        template <class T>
        constexpr AnyTake(void (T::*function)(const CGePoint&)) : function(static_cast<Take>(function)) {}
    };

    /// As hosts see and set it.
    int32_t number;
    const char16_t* prompt;
    /// The point was clicked or typed; the mouse is on its way.
    Take click, move;
    /// Beside the cursor, where it differs from the prompt.
    const char16_t* tooltip;
    /// Enter on an empty line.
    Enter enter;
    /// A number in place of a point; see `Or`.
    Value value = nullptr;
    QmCmdValueKind value_kind = AskLength;

    /* For commands that shape a new entity; see create.h. */

    /// What the entity becomes with the point.
    Shape shape = nullptr;
    /// The point given before from which the mouse measures a value, and leads a line; negative: the last one.
    int32_t origin = -1;
    /// Of the line in the menu that opens a dialog for the value, and what that asks.
    const char16_t *item = nullptr, *question = nullptr;

    constexpr QmCmdStep(int32_t number, const char16_t* prompt, AnyTake click, AnyTake move = nullptr,
                        const char16_t* tooltip = nullptr)
        : number(number),
          prompt(prompt),
          click(click.function),
          move(move.function),
          tooltip(tooltip ? tooltip : prompt),
          enter(nullptr) {}

    /// A point that the following steps use.
    constexpr QmCmdStep(int32_t number, const char16_t* prompt, const char16_t* tooltip = nullptr)
        : QmCmdStep(number, prompt, nullptr, nullptr, tooltip) {}
    /// A point that shapes the entity. `move` draws other lines with it than the one from the last point.
    template <class T>
    constexpr QmCmdStep(int32_t number, const char16_t* prompt, bool (T::*shape)(const CGePoint&),
                        AnyTake move = nullptr, const char16_t* tooltip = nullptr)
        : QmCmdStep(number, prompt, nullptr, move, tooltip) {
        this->shape = static_cast<Shape>(shape);
    }
    /// A value that shapes the entity, whether it is shown with the mouse, typed, or comes from a dialog.
    template <class T>
    constexpr QmCmdStep(int32_t number, const char16_t* prompt, QmCmdValueKind kind, bool (T::*take)(double),
                        int32_t origin, const char16_t* item = nullptr, const char16_t* question = nullptr,
                        const char16_t* tooltip = nullptr)
        : QmCmdStep(number, prompt, tooltip) {
        value = static_cast<Value>(take);
        value_kind = kind;
        this->origin = origin;
        this->item = item;
        this->question = question;
    }

    /// The same step, which also takes a number or an angle, typed or from a dialog; see `AskValue`. The function
    /// answers false for one that makes no sense.
    template <class T>
    constexpr QmCmdStep Or(QmCmdValueKind kind, bool (T::*take)(double), const char16_t* item = nullptr,
                           const char16_t* question = nullptr) const {
        QmCmdStep step = *this;
        step.item = item;
        step.question = question;
        step.value = static_cast<Value>(take);
        step.value_kind = kind;
        return step;
    }
    template <class T>
    constexpr QmCmdStep OrEnter(void (T::*take)()) const {
        QmCmdStep step = *this;
        step.enter = static_cast<Enter>(take);
        return step;
    }
};

/// One line of the menu that a right click opens.
struct QmCmdItem {
    using Choose = void (QmStepCommand::*)(int32_t id);
    using Ask = bool (QmStepCommand::*)(int32_t id) const;
    enum Kind : uint8_t { Plain, Line, Snaps, OpenSnaps };

    int32_t id;
    const char16_t* key;
    Choose choose;
    /// Whether it is ticked, and whether it is there at all; null: no, and yes.
    Ask is_checked = nullptr, is_there = nullptr;
    Kind kind = Plain;

    template <class T>
    constexpr QmCmdItem(int32_t id, const char16_t* key, void (T::*choose)(int32_t),
                        std::type_identity_t<bool (T::*)(int32_t) const> is_checked = nullptr,
                        std::type_identity_t<bool (T::*)(int32_t) const> is_there = nullptr)
        : id(id),
          key(key),
          choose(static_cast<Choose>(choose)),
          is_checked(static_cast<Ask>(is_checked)),
          is_there(static_cast<Ask>(is_there)) {}
    constexpr explicit QmCmdItem(Kind kind) : id(0), key(u"SNAP_MENU_OVERRIDES"), choose(nullptr), kind(kind) {}

    /// The same line with a condition.
    template <class T>
    constexpr QmCmdItem If(bool (T::*test)(int32_t) const) const {
        QmCmdItem item = *this;
        item.is_there = static_cast<Ask>(test);
        return item;
    }
};

/// An entity that a command remembers from one message to the next. The host may delete it meanwhile.
class QmEntityRef {
public:
    QmEntityRef() = default;
    explicit QmEntityRef(QmDbEntity* entity) : handle(KwToHandle(entity)), id(entity ? entity->id : 0) {}
    /// Null when it is gone.
    QmDbEntity* Find() const;

private:
    void* handle = nullptr;
    uint64_t id = 0;
};

/// A command that goes by steps.
class QmStepCommand : public QmCommand {
public:
    bool OnText(std::u16string_view text) override;
    void OnLButtonDown(const CGePoint& at) override;
    void OnRButtonDown(const CGePoint& at) override;
    void OnMouseMove(HDC dc, const CGePoint& at) override;

    /* Ready-made choices. */
    void ChooseExit(int32_t) { Stop(); }
    void ChooseInput(int32_t);

protected:
    QmStepCommand(QmWindow& window, std::span<const QmCmdStep> steps, std::span<const QmCmdItem> menu)
        : QmCommand(window), steps(steps), menu(menu) {
        wants_points = tells_where = true;
    }

    const std::span<const QmCmdStep> steps;
    /// A value came from the dialog.
    bool in_dialog = false;

    /// For items and prompts that show a value.
    virtual std::u16string GetItemText(const QmCmdItem& item) const;
    virtual std::u16string GetPrompt(const QmCmdStep& asked) const;
    /// What a value does that was typed or came from the dialog. False when it makes no sense.
    virtual bool TakeValue(const QmCmdStep& asked, double value) { return (this->*asked.value)(value); }
    /// What follows the mouse.
    virtual void Show(const QmCmdStep& asked, const CGePoint& at) {
        if (asked.move) (this->*asked.move)(at);
    }
    const QmCmdStep* GetStep() const { return FindStep(step); }
    /// Goes to a step and shows its prompt.
    void Ask(int32_t number);
    /// Says that the value makes no sense, and asks again.
    void Refuse();

    /// Whether there is still what the command works on, in the block that the window shows. Else it ends with the next
    /// input. A host may have ended it from any callback.
    virtual bool CanGoOn() const { return window.GetBlock(); }

    /// There while one of the command's own functions begins.
    QmDbView& GetView() const { return *window.view; }
    QmDbBlock& GetSpace() const { return *window.GetBlock(); }

    /// Asks for the number or the angle that a step takes, in a dialog that begins with the last one under its title.
    void AskValue(int32_t number, const char16_t* title, const char16_t* prompt);
    /// The same for any text. False when the user cancelled it, or there is nothing left to use it for.
    bool AskText(const char16_t* title, const char16_t* prompt, std::u16string& text);

    /// Relative input refers to it from now on.
    void SetBasePoint(const CGePoint& at);
    /// How far apart clicks may be that mean one point. What was typed is meant exactly.
    double GetReach(double pixels) const { return takes_typed_point ? GeTolerance : pixels * window.GetPixelSize(); }
    /// Two clicks that close together mean one point.
    bool IsSame(const CGePoint& a, const CGePoint& b) const;
    /// What lies on top. A hatch leaves it to the outline where its lines end.
    QmDbEntity* PickAt(const CGePoint& at) const;

    /// Where, and in which direction, the next arc or polyline can go on.
    void GoOnFrom(const CGePoint& end, double direction);
    /// A new entity is complete: the host hears of it, it can be undone, and all views show it.
    void Commit(QmDbEntity* entity, bool tells_host = true);

    /* For what follows the mouse. Who draws there in another way tells `window.touched` where. */
    void DrawLine(const CGePoint& a, const CGePoint& b) const;
    void DrawCross(const CGePoint& at) const;
    /// Around what a click would pick.
    void DrawPickbox(const CGePoint& at) const;
    void DrawRect(const CGeRect& rect) const;
    /// For what draws there by itself.
    HDC GetRubber() const {
        window.touched.AddAll();
        return rubber;
    }

private:
    const std::span<const QmCmdItem> menu;
    HDC rubber = nullptr;
    bool takes_typed_point = false;

    void TakeTypedPoint(const CGePoint& at);
    const QmCmdStep* FindStep(int32_t number) const;
    bool TakeText(const QmCmdStep& asked, std::u16string_view text);
    int32_t AskMenu();
};

/// The kinds of snap for the next point stand in a menu of their own, or else open among the other items.
inline constexpr QmCmdItem Separator(QmCmdItem::Line), SnapItems(QmCmdItem::Snaps), OpenSnapItems(QmCmdItem::OpenSnaps);
constexpr QmCmdItem ExitItem(int32_t id) { return {id, u"ENT_MENU_EXIT", &QmStepCommand::ChooseExit}; }
constexpr QmCmdItem CancelItem(int32_t id) { return {id, u"ENT_MENU_CANCEL", &QmStepCommand::ChooseExit}; }
constexpr QmCmdItem InputItem(int32_t id) { return {id, u"ENT_MENU_INPUT", &QmStepCommand::ChooseInput}; }

/// Sets the snap for the next point as an item of the menu of snaps tells. False for another id.
bool CmdChooseSnap(QmWindow& window, int32_t id);
