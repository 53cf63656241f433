// polygon.cpp: POLYGON: a regular one, from a dialog.
#include "commands/fill_in.h"
#include "commands/table.h"
#include "entities/polyline.h"

namespace {

// The dialog fills in choice, and what it leaves open is asked with the mouse. Each answer changes
// one part of choice, and Set then builds the whole polygon anew from it.
class PolygonCommand : public QmFillInCommand {
public:
    explicit PolygonCommand(QmWindow& window);

private:
    static constexpr int32_t Both = ForOpen(SizeOnScreen | TurnOnScreen);
    static const QmCmdStep Steps[];

    QmPolygonChoice choice{.vertices = 5};  // stays for the next run

    // The open parts go into the dialog and come back from it. False when the user cancels or the
    // new entity is gone after the dialog.
    bool AskAll() override {
        choice.on_screen = open;
        if (!DgPolygon(window.hwnd, choice) || !FindNew()) return false;
        open = choice.on_screen;
        return Set();
    }
    CGePoint GetPlace() const override { return choice.center; }

    bool Set() {
        return GetNew<QmDbPolyline>().SetPolygon(choice.vertices, choice.center, choice.inscribed, choice.radius,
                                                 choice.rotation);
    }
    bool SetCenter(const CGePoint& at) {
        choice.center = at;
        return Set();
    }
    bool SetRadius(double radius) {
        // Refused before it is stored, so that choice keeps its last usable radius.
        if (!GeIsSize(radius)) return false;
        choice.radius = radius;
        return Set();
    }
    bool SetRotation(double angle) {
        choice.rotation = angle;
        return Set();
    }
    /// One click shows both.
    bool SetBoth(const CGePoint& at) {
        // With the centre at (0, 0), a click at (3, 4) gives radius 5 and the direction from the
        // centre to the click.
        choice.rotation = GeAngleOfLine(choice.center, at);
        return SetRadius(GeDistance(choice.center, at));
    }
    /// What is typed there is only the radius.
    bool TakeValue(const QmCmdStep& asked, double value) override {
        if (asked.number != Both) return QmFillInCommand::TakeValue(asked, value);
        if (!SetRadius(value)) return false;
        // Only the size is settled; the angle stays open and has a step of its own.
        Settle(SizeOnScreen);
        return true;
    }
};

const QmCmdStep PolygonCommand::Steps[] = {
    {ForOpen(PlaceOnScreen), u"PGON_CENTER", &PolygonCommand::SetCenter},
    QmCmdStep{Both, u"PGON_RADIUS", &PolygonCommand::SetBoth}.Or(AskLength, &PolygonCommand::SetRadius),
    {ForOpen(SizeOnScreen), u"PGON_RADIUS", AskLength, &PolygonCommand::SetRadius, 0},
    {ForOpen(TurnOnScreen), u"PGON_ANGLE", AskDirection, &PolygonCommand::SetRotation, 0},
};

PolygonCommand::PolygonCommand(QmWindow& window) : QmFillInCommand(window, EntPolyline, Steps) {}

}  // namespace

QmCommand* CmdMakePolygon(QmWindow& window) { return new PolygonCommand(window); }
