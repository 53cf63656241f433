// polygon.cpp: POLYGON: a regular one, from a dialog. What this leaves open the user shows with the mouse.
#include "commands/create.h"
#include "commands/table.h"
#include "entities/polyline.h"

namespace {

class PolygonCommand : public QmShapeCommand {
public:
    explicit PolygonCommand(QmWindow& window);

    bool Start(int32_t) override { return Make(EntPolyline) && AskChoice(); }
    /// The dialog again, for what is still open.
    void OnRButtonDown(const CGePoint&) override {
        choice.asks_center &= points.empty();
        choice.asks_radius &= step != Rotation;
        AskChoice();
    }

private:
    enum Step { Center = 1, Radius = 1 + StepVariant, Rotation = 1 + 2 * StepVariant, Both = 1 + 3 * StepVariant };
    static const QmCmdStep Steps[];

    QmPolygonChoice choice{.vertices = 5};  // stays for the next run

    bool AskChoice() {
        const bool answered = DgPolygon(window.hwnd, choice);
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
        if (!answered || !FindNew()) return Stop(), false;
        Set();
        points.clear();
        if (!choice.asks_center) KeepPoint(choice.center);
        std::vector<int32_t> open;
        if (choice.asks_center) open.push_back(Center);
        if (choice.asks_radius || choice.asks_rotation)
            open.push_back(!choice.asks_rotation ? Radius : choice.asks_radius ? Both : Rotation);
        Follow(open);
        return !done;
    }

    bool Set() {
        return GetNew<QmDbPolyline>().SetPolygon(choice.vertices, choice.center, choice.inscribed, choice.radius,
                                                 choice.rotation);
    }
    bool SetCenter(const CGePoint& at) {
        choice.center = at;
        return Set();
    }
    bool SetRadius(double radius) {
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
        choice.rotation = GeAngleOfLine(points[0], at);
        return SetRadius(GeDistance(points[0], at));
    }
    bool TakeValue(const QmCmdStep& asked, double value) override {
        if (asked.number != Both) return QmShapeCommand::TakeValue(asked, value);
        if (!SetRadius(value)) return false;
        Follow({Rotation});
        return true;
    }
};

const QmCmdStep PolygonCommand::Steps[] = {
    {Center, u"PGON_CENTER", &PolygonCommand::SetCenter},
    {Radius, u"PGON_RADIUS", AskLength, &PolygonCommand::SetRadius, 0},
    {Rotation, u"PGON_ANGLE", AskDirection, &PolygonCommand::SetRotation, 0},
    QmCmdStep{Both, u"PGON_RADIUS", &PolygonCommand::SetBoth}.Or(AskLength, &PolygonCommand::SetRadius),
};

PolygonCommand::PolygonCommand(QmWindow& window) : QmShapeCommand(window, {EntPolyline}, Steps, {}) {}

}  // namespace

QmCommand* CmdMakePolygon(QmWindow& window) { return new PolygonCommand(window); }
