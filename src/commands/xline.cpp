// xline.cpp: XLINE and RAY: lines without an end, one after the other, through points or at angles.
#include "entities/xline.h"
#include "commands/command.h"
#include "commands/prompt.h"
#include "commands/table.h"
#include "database/drawing.h"
#include "foundation/language.h"
#include "foundation/remembered.h"
#include "foundation/text.h"
#include "foundation/units.h"
#include "platform/dialogs/dialog.h"

#include <cmath>

namespace {

/// What both have in common.
class GuideCommand : public QmStepCommand {
public:
    // Xline::Begin may have hidden the crosshair for a guide that runs through the cursor, so
    // ending the command has to bring it back.
    void Finish() override { hides_crosshair = false; }

protected:
    CGePoint base;
    double direction = 0;

    using QmStepCommand::QmStepCommand;

    // Strictly less than a full turn either way: -359 degrees passes and 360 does not. A NaN fails
    // too, because `<` is false for it.
    static bool IsTurn(double angle) { return std::fabs(angle) < TwoPi; }
    void Add(bool ray) { Commit(GetSpace().AddXline(base, direction, ray)); }
    void ShowGuide(const CGePoint& from, const CGePoint& through, bool ray) {
        GetView().DrawGuideLine(GetRubber(), from, through, ray);
    }
    /// Insists on an angle until there is one, or the user has enough.
    bool AskAngle(const char16_t* title, const char16_t* prompt, std::u16string& text, bool relative, double& angle) {
        const auto& units = KwUnits::AngleUnitKeys;
        // A negative value turns into a huge index by this cast, so the one comparison below
        // covers both ends; outside the table the label goes without a unit.
        const auto unit = static_cast<size_t>(GetView().drawing->header.aunits);
        std::u16string label = KwTranslate(prompt);
        if (unit < std::size(units)) label += std::u16string(u" (") + KwTranslate(units[unit]) + u')';
        while (AskText(title, label.c_str(), text)) {
            // Only a copy gets the decimal point; `text` keeps what the user typed for the next
            // round and, through the callers' remembered strings, for the next time.
            const std::u16string typed = WithDecimalPoint(text);
            const double given = KwParseAngle(typed, &GetView().drawing->header, relative);
            // The text must read as an angle and stay below a full turn. `angle` is written only
            // then, so after a cancelled dialog the caller's value is untouched.
            if (KwIsAngle(typed, &GetView().drawing->header) && IsTurn(given)) return angle = given, true;
            ViewWndAsk(window, KwTranslate(u"INVALID_VALUE"), MB_ICONWARNING);
        }
        return false;
    }
};

class Xline : public GuideCommand {
public:
    explicit Xline(QmWindow& window);

    bool Start(int32_t parameter) override {
        // The angle has to be in `direction` before Begin, which sets it only for horizontal and
        // vertical lines. Cancelling the dialog means that the command doesn't start.
        if (parameter == Slanting && !AskSlant()) return false;
        Begin(parameter);
        return !done;
    }
    bool OnText(std::u16string_view text) override {
        if ((step != Base && step != NextBase) || text.size() != 1) return GuideCommand::OnText(text);
        constexpr std::u16string_view letters = u"HVA";
        // Clearing the bit of the space character turns small letters into capitals: `v` (0x76)
        // becomes `V` (0x56), found at place 1, and 1 + Horizontal is Vertical.
        const size_t chosen = letters.find(text[0] & ~u' ');
        chosen == letters.npos ? Refuse() : Begin(static_cast<int32_t>(chosen) + Horizontal);
        return true;
    }

private:
    // The order matters: modes index `first` in Begin, menu ids 4 to 7 are a mode plus 3, and
    // OnText adds a letter's place to Horizontal.
    enum Mode { General, Horizontal, Vertical, Slanting, Separate };
    enum Step { Base = 1, NextBase = 1 + StepVariant, Through = 2, AtHeight = 11, AtPlace = 12, AtAngle = 13 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    int32_t mode = General;

    void Begin(int32_t chosen) {
        static constexpr int32_t first[] = {Base, AtHeight, AtPlace, AtAngle, NextBase};
        // An unknown number falls back to General, which keeps the index into `first` within its
        // five entries.
        mode = General <= chosen && chosen <= Separate ? chosen : General;
        if (mode == Horizontal) direction = 0;
        if (mode == Vertical) direction = HalfPi;
        hides_crosshair = Horizontal <= mode && mode <= Slanting;
        Ask(first[mode]);
    }

    void TakeBase(const CGePoint& at) {
        SetBasePoint(base = at);
        Ask(Through);
    }
    void DrawThrough(const CGePoint& at) {
        // Two equal points give no direction, so nothing is drawn and the second point is asked
        // for again. The cast to void only gives both branches one type.
        IsSame(base, at) ? Ask(Through) : void(DrawAtAngle(GeAngleOfLine(base, at)));
    }
    bool DrawAtAngle(double angle) {
        if (!IsTurn(angle)) return false;
        direction = angle;
        Add(false);
        // Separate lines each get a new base point. Otherwise the base stays, and the next line
        // goes through it too.
        Ask(mode == Separate ? NextBase : Through);
        return true;
    }
    // `direction` stays as it is and the same step is asked again, so one click after another
    // gives parallel lines.
    void DrawAt(const CGePoint& at) {
        base = at;
        Add(false);
        Ask(step);
    }
    /// Through the middle of what is visible.
    bool DrawAtHeight(double y) { return DrawAt({GetView().GetViewCenter().x, y}), true; }
    bool DrawAtPlace(double x) { return DrawAt({x, GetView().GetViewCenter().y}), true; }

    void ShowThrough(const CGePoint& cursor) {
        DrawCross(base);
        if (!(cursor == base)) ShowGuide(base, cursor, false);
    }
    void ShowFixed(const CGePoint& cursor) { ShowGuide(cursor, cursor + GeVector(direction, 1), false); }

    bool AskSlant() {
        // Being static, the text outlives the command and is shared by Start, the angle mode and
        // the typed angle at the second point.
        static constinit KwRemembered<std::u16string> last;
        return AskAngle(u"XLINE_VAL_TITLE", u"XLINE_ANG_PROMPT", *last, false, direction);
    }

    void ChooseMode(int32_t id) {
        const int32_t chosen = id - 3;
        if (chosen != Slanting || AskSlant()) Begin(chosen);
    }
    void ChoosePlace(int32_t) { AskValue(step, u"XLINE_VAL_TITLE", u"XLINE_VAL_PROMPT"); }
    void ChooseAngle(int32_t) {
        if (AskSlant()) DrawAtAngle(direction);
    }
    bool IsOpen(int32_t) const { return step == Base; }
    bool IsUnderWay(int32_t) const { return step != Base; }
    bool AsksAngle(int32_t) const { return step == Through; }
    // Id 8 asks for an x and belongs to vertical lines, id 9 for a y and to horizontal ones.
    bool AsksPlace(int32_t id) const { return step == (id == 8 ? AtPlace : AtHeight); }
};

const QmCmdStep Xline::Steps[] = {
    {Base, u"XLINE_POINT_1", &Xline::TakeBase, nullptr, u"XLINE_CUR_PT1"},
    {NextBase, u"XLINE_BASE", &Xline::TakeBase, nullptr, u"XLINE_CUR_PT1"},
    QmCmdStep{Through, u"XLINE_POINT_2A", &Xline::DrawThrough, &Xline::ShowThrough, u"XLINE_CUR_PT2"}.Or(
        AskDirection, &Xline::DrawAtAngle),
    QmCmdStep{AtHeight, u"XLINE_POINT_2Y", &Xline::DrawAt, &Xline::ShowFixed, u"XLINE_CUR_PT2"}.Or(
        AskLength, &Xline::DrawAtHeight),
    QmCmdStep{AtPlace, u"XLINE_POINT_2X", &Xline::DrawAt, &Xline::ShowFixed, u"XLINE_CUR_PT2"}.Or(AskLength,
                                                                                                  &Xline::DrawAtPlace),
    {AtAngle, u"XLINE_POINT", &Xline::DrawAt, &Xline::ShowFixed, u"XLINE_CUR_PT2"},
};

const QmCmdItem Xline::Menu[] = {
    {4, u"XLINE_MENU_HOR", &Xline::ChooseMode, nullptr, &Xline::IsOpen},
    {5, u"XLINE_MENU_VER", &Xline::ChooseMode, nullptr, &Xline::IsOpen},
    {6, u"XLINE_MENU_ANG", &Xline::ChooseMode, nullptr, &Xline::IsOpen},
    {7, u"XLINE_MENU_SEP", &Xline::ChooseMode, nullptr, &Xline::IsOpen},
    QmCmdItem{1, u"XLINE_MENU_FINISH", &QmStepCommand::ChooseExit}.If(&Xline::IsUnderWay),
    Separator,
    {9, u"XLINE_MENU_INPY", &Xline::ChoosePlace, nullptr, &Xline::AsksPlace},
    {8, u"XLINE_MENU_INPX", &Xline::ChoosePlace, nullptr, &Xline::AsksPlace},
    {10, u"XLINE_MENU_INPANG", &Xline::ChooseAngle, nullptr, &Xline::AsksAngle},
    Separator,
    InputItem(3),
    SnapItems,
};

Xline::Xline(QmWindow& window) : GuideCommand(window, Steps, Menu) {}

// The start point is asked for once; after it each distinct point or angle gives another ray from
// there, until the user leaves the command.
class Ray : public GuideCommand {
public:
    explicit Ray(QmWindow& window);

    bool Start(int32_t) override {
        has_angle = false;
        Ask(First);
        return true;
    }

private:
    enum Step { First = 1, Through = 2 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    /// The last ray that an angle has given, of this run.
    bool has_angle = false;
    // Valid only while `has_angle` is set. Rays drawn through a point leave it alone, so a
    // relative angle counts from the last angle given, not from the last ray.
    double last_angle = 0;

    void TakeStart(const CGePoint& at) {
        SetBasePoint(base = at);
        Ask(Through);
    }
    void DrawThrough(const CGePoint& at) {
        if (!IsSame(base, at)) {
            direction = GeAngleOfLine(base, at);
            Add(true);
        }
        Ask(Through);
    }
    bool DrawAtAngle(double angle) {
        if (!IsTurn(angle)) return false;
        has_angle = true;
        direction = last_angle = angle;
        Add(true);
        Ask(Through);
        return true;
    }
    void ShowThrough(const CGePoint& cursor) {
        DrawCross(base);
        if (!(cursor == base)) ShowGuide(base, cursor, true);
    }

    void ChooseAngle(int32_t id) {
        static constinit KwRemembered<std::u16string> last;
        const bool relative = id == 5;
        double angle = 0;
        if (!AskAngle(u"RAY_VAL_TITLE", relative ? u"RAY_ANG2_PROMPT" : u"RAY_ANG_PROMPT", *last, relative, angle))
            return;
        // Two angles below a full turn can add up to more, as 300 and 100 degrees do, and
        // DrawAtAngle would refuse the 400; so the sum is normalized first.
        DrawAtAngle(relative ? GeNormalizeAngle(last_angle + angle) : angle);
    }
    // The relative entry, id 5, needs an angle to start from, so it waits for the first one of the
    // run.
    bool AsksAngle(int32_t id) const { return step == Through && (id == 4 || has_angle); }
};

const QmCmdStep Ray::Steps[] = {
    {First, u"RAY_POINT_1", &Ray::TakeStart},
    QmCmdStep{Through, u"RAY_POINT_2", &Ray::DrawThrough, &Ray::ShowThrough}.Or(AskDirection, &Ray::DrawAtAngle),
};

const QmCmdItem Ray::Menu[] = {
    {1, u"RAY_MENU_FINISH", &QmStepCommand::ChooseExit},
    Separator,
    {4, u"RAY_MENU_ANG", &Ray::ChooseAngle, nullptr, &Ray::AsksAngle},
    {5, u"RAY_MENU_ANG2", &Ray::ChooseAngle, nullptr, &Ray::AsksAngle},
    Separator,
    InputItem(3),
    SnapItems,
};

Ray::Ray(QmWindow& window) : GuideCommand(window, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakeXline(QmWindow& window) { return new Xline(window); }
QmCommand* CmdMakeRay(QmWindow& window) { return new Ray(window); }
