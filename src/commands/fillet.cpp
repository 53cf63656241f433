// fillet.cpp: FILLET rounds the corner of two lines, or one of a polyline.
#include "entities/fillet.h"
#include "commands/pick.h"
#include "commands/table.h"
#include "entities/polyline.h"
#include "foundation/language.h"
#include "foundation/text.h"
#include "foundation/units.h"
#include "platform/dialogs/dialog.h"

namespace {

constexpr int32_t Digits = 5;

// A click on a corner of a polyline does the work at once, while two lines need two clicks, with
// the first line kept in picked between them.
class Fillet : public QmPickCommand {
public:
    explicit Fillet(QmWindow& window);

    bool Start(int32_t) override {
        BeginPicking();
        CmdSetPromptText(window, KwTranslateFormat(u"FILLET_START", KwFormatFloat(radius, Digits).c_str()));
        Ask(First);
        return true;
    }

private:
    enum Step { First = 1, Second = 2 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    double radius = 0;  // stays for the next run

    static bool HasCorners(const QmDbEntity& entity) {
        return entity.kind == EntPolyline && static_cast<const QmDbPolyline&>(entity).GetValue().fit == FitBulge;
    }

    void PickFirst(const CGePoint& at) {
        QmDbEntity* const entity = PickAt(at);
        if (!entity) return;
        if (HasCorners(*entity)) {
            auto& polyline = static_cast<QmDbPolyline&>(*entity);
            // The pickbox is the reach of the search. An index equal to or above the number of
            // vertices means that no corner is near the click.
            const size_t corner = polyline.FindVertexAt(at, CmdGetPickboxSize(window));
            if (corner < polyline.GetCount()) {
                if (radius > 0 && !polyline.FilletVertex(corner, radius)) return Refuse(u"FILLET_NOVER");
                return Show({entity});
            }
        } else if (entity->kind != EntLine) {
            return Refuse(u"FILLET_NOOBJ");
        }
        // Kept as a reference and looked up again by FindPicked, since the entity may be gone
        // before the second click.
        picked = QmEntityRef(entity);
        Select(entity);
        Ask(Second);
    }
    // The step goes back to First before the message box opens: MessageBoxW runs its own message
    // loop, and whatever arrives meanwhile finds the command waiting for a first pick.
    void Refuse(const char16_t* reason) {
        CmdSetPrompt(window, reason);
        Ask(First);
        const QmWindowUse use(window);
        MessageBoxW(window.hwnd, KwTranslate(u"FILLET_NOOBJ"), KwTranslate(u"FILLET_VAL_TITLE"), MB_ICONERROR);
        ViewWndSetFocus(window);
    }

    void PickSecond(const CGePoint& at) {
        QmDbEntity *const second = PickAt(at), *const first = FindPicked();
        // Without the first entity there is nothing to join the second to, so picking begins
        // again.
        if (!first) return Ask(First);
        // A click on empty space or on the first entity again changes nothing, and the second is
        // still asked for.
        if (!second || second == first) return;
        if (second->kind != EntLine && !HasCorners(*second)) {
            CmdSetPrompt(window, u"FILLET_NOOBJ");
            return Ask(Second);
        }
        std::vector<QmDbEntity*> changed;
        // The kinds are tested before the casts, which hold only for lines. When EntFilletLines
        // fails, the command stays at the second pick, so another line can be tried with the same
        // first one.
        if (first->kind != EntLine || second->kind != EntLine ||
            !EntFilletLines(static_cast<QmDbLine&>(*first), static_cast<QmDbLine&>(*second), radius, changed))
            return;
        // The two lines join whatever EntFilletLines has put into the list, so that one call shows
        // them all.
        changed.insert(changed.end(), {first, second});
        Show(changed);
        // Goes on with the next pair, with the same radius, until the user ends the command.
        Ask(First);
    }

    void AskRadius(int32_t) {
        constexpr size_t most = 30;
        std::u16string text = KwFormatNumber(radius, Digits, true, true);
        // A cancelled dialog, a negative number or a NaN leaves the radius as it was; 0 is
        // accepted. The step is not touched, so a first line already picked stays picked.
        if (DgInputValue(window.hwnd, CmdGetCursorPixel(window), KwTranslate(u"FILLET_VAL_TITLE"),
                         KwTranslate(u"FILLET_VAL_RADIUS"), text, most))
            if (const double value = ParseFloat(WithDecimalPoint(text)); value >= 0) radius = value;
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
    }
};

const QmCmdStep Fillet::Steps[] = {
    {First, u"FILLET_SELOBJ1", &Fillet::PickFirst, &Fillet::ShowPickbox},
    {Second, u"FILLET_SELOBJ2", &Fillet::PickSecond, &Fillet::ShowPickbox},
};

const QmCmdItem Fillet::Menu[] = {
    {3, u"FILLET_MENU_RADIUS", &Fillet::AskRadius},
    Separator,
    ExitItem(1),
};

Fillet::Fillet(QmWindow& window) : QmPickCommand(window, Steps, Menu) { wants_points = false; }

}  // namespace

QmCommand* CmdMakeFillet(QmWindow& window) { return new Fillet(window); }
