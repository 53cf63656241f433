// circle.cpp: CIRCLE: by its centre and size, or through two or three points.
#include "entities/circle.h"
#include "commands/create.h"
#include "commands/table.h"
#include "entities/arc.h"
#include "foundation/language.h"
#include "foundation/units.h"

namespace {

// Each way is a list of steps, and the step that ends it works out the circle from the points
// gathered before. What points[0] means depends on the way: the centre for the first two, a point
// on the outline for the others.
class Circle : public QmShapeCommand {
public:
    explicit Circle(QmWindow& window);

    void Finish() override {
        // Only ways that begin with Center have a centre in points[0]; in the others it lies on
        // the outline and must not be offered as the last centre.
        if (ways[way].steps[0] == Center && !points.empty()) last_center = points[0];
        QmShapeCommand::Finish();
    }

private:
    // StepVariant keeps Diameter apart from Radius, and Second apart from Opposite, although each
    // pair shares a base number.
    enum Step {
        Center = 1,
        Radius = 2,
        Diameter = 2 + StepVariant,
        First = 3,
        Opposite = 4,
        Second = 4 + StepVariant,
        Third = 5
    };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];
    static const QmCmdWay Ways[];

    // These stay for the next run.
    CGePoint last_center;
    // Always a radius, also after a typed diameter. Until it is above 0, nothing is offered.
    double last_radius = 0;

    // Every way ends here. The centre is set before the radius is tried, and the answer is that of
    // the radius alone.
    bool Set(const CGePoint& center, double radius) {
        auto& circle = GetNew<QmDbCircle>();
        circle.SetCenter(center);
        return circle.SetRadius(radius);
    }
    bool SetRadius(double radius) { return Set(points[0], radius); }
    bool SetDiameter(double diameter) { return SetRadius(diameter / 2); }
    bool SetDiameterTo(const CGePoint& at) {
        // The two points are the ends of a diameter: (0,0) and (6,8) give the centre (3,4) and the
        // radius 5.
        return Set(CGeLine(points[0], at).GetMidPoint(), GeDistance(points[0], at) / 2);
    }
    bool SetThird(const CGePoint& at) {
        CGeCircle circle;
        // When no circle runs through the three points, the entity is left untouched and the
        // answer is false.
        return GeCircleFromThreePoints(points[0], points[1], at, circle) && Set(circle.center, circle.radius);
    }
    void ShowPoints(const CGePoint& cursor) {
        DrawLine(points[0], points[1]);
        DrawLine(points[1], cursor);
    }

    /// Only a typed radius is offered again.
    bool TakeValue(const QmCmdStep& asked, double value) override {
        // A diameter of 10 is remembered as the radius 5.
        const double radius = asked.number == Diameter ? value / 2 : value;
        // What the dialog gives ends the command in any case: the circle is as the mouse has left it.
        if (!QmShapeCommand::TakeValue(asked, value)) {
            if (!in_dialog) return false;
            Complete();
        }
        // A refused value from the dialog can get here too, even 0 or less, which is why the
        // readers of this field test for more than 0.
        last_radius = radius;
        return true;
    }
    // Serves both size steps, since what is remembered is a radius in either case.
    void TakeLastRadius() { last_radius > 0 && SetRadius(last_radius) ? Complete() : Refuse(); }
    bool AsksRadius(int32_t) const { return step == Radius; }
    bool AsksDiameter(int32_t) const { return step == Diameter; }

    std::u16string GetPrompt(const QmCmdStep& asked) const override {
        constexpr int32_t digits = 4;
        const auto format = [](double value) { return KwFormatFloat(value, digits); };
        if (asked.number == Center)
            return KwTranslateFormat(u"CIRCLE_CENTER", format(last_center.x) + u',' + format(last_center.y));
        // The diameter prompt shows twice what is kept: a radius of 2.5 is offered as 5. With
        // nothing to offer, the plain prompt of the step table is used.
        if (last_radius > 0 && asked.number == Radius) return KwTranslateFormat(u"CIRCLE_RADIUS", format(last_radius));
        if (last_radius > 0 && asked.number == Diameter)
            return KwTranslateFormat(u"CIRCLE_DIAMETER", format(last_radius * 2));
        return QmShapeCommand::GetPrompt(asked);
    }
};

const QmCmdStep Circle::Steps[] = {
    {Center, u"CIRCLE_CENTER", u"CIRCLE_CP_CENTER"},
    QmCmdStep{Radius, u"CIRCLE_RADIUS2", AskLength, &Circle::SetRadius, 0, u"CIRCLE_MENU_RAD", u"CIRCLE_VAL_RADIUS",
              u"CIRCLE_CP_RADIUS"}
        .OrEnter(&Circle::TakeLastRadius),
    QmCmdStep{Diameter, u"CIRCLE_DIAMETER2", AskLength, &Circle::SetDiameter, 0, u"CIRCLE_MENU_DIAM",
              u"CIRCLE_VAL_DIAM", u"CIRCLE_CP_DIAMETER"}
        .OrEnter(&Circle::TakeLastRadius),
    {First, u"CIRCLE_1P", u"CIRCLE_CP_P1"},
    {Opposite, u"CIRCLE_2P", &Circle::SetDiameterTo, nullptr, u"CIRCLE_CP_P2"},
    {Second, u"CIRCLE_2P", u"CIRCLE_CP_P2"},
    {Third, u"CIRCLE_3P", &Circle::SetThird, &Circle::ShowPoints, u"CIRCLE_CP_P3"},
};

// The first number is the id by which WayItem puts the way into the menu, so the two tables must
// agree.
const QmCmdWay Circle::Ways[] = {
    {4, u"CIRCLE_MENU_CR", {Center, Radius}},
    {5, u"CIRCLE_MENU_CD", {Center, Diameter}},
    {6, u"CIRCLE_MENU_2P", {First, Opposite}},
    {7, u"CIRCLE_MENU_3P", {First, Second, Third}},
};

const QmCmdItem Circle::Menu[] = {
    LengthItem(8).If(&Circle::AsksRadius),
    LengthItem(9).If(&Circle::AsksDiameter),
    InputItem(3),
    SnapItems,
    Separator,
    WayItem(4),
    WayItem(5),
    WayItem(6),
    WayItem(7),
};

Circle::Circle(QmWindow& window)
    : QmShapeCommand(window, {EntCircle, u"CIRCLE_MODE", u"CIRCLE_VAL_TITLE"}, Steps, Menu, Ways) {}

}  // namespace

QmCommand* CmdMakeCircle(QmWindow& window) { return new Circle(window); }
