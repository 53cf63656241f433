// ellipse.cpp: ELLIPSE: by the ends of its longer axis, or by its centre and both radii.
#include "entities/ellipse.h"
#include "commands/create.h"
#include "commands/table.h"

#include <algorithm>
#include <cmath>

namespace {

// Both ways to draw end in Set, which rebuilds the whole shape from a centre, two radii and an
// angle. The axis way reads its centre and longer radius from two clicked ends; the centre way
// gathers them step by step in major and minor.
class EllipseCommand : public QmShapeCommand {
public:
    explicit EllipseCommand(QmWindow& window);

private:
    enum Step { AxisStart = 1, AxisEnd = 2, Across = 3, Center = 11, Major = 12, Minor = 13, Rotation = 14 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];
    static const QmCmdWay Ways[];

    // As they were entered, for the later steps of the centre way. Here minor may be larger than
    // major, since only Set cuts it down.
    double major = 1, minor = 1;

    /// Ellipses are shown without a word to the host.
    bool Set(const CGePoint& center, double radius1, double radius2, double rotation) {
        auto& entity = GetNew<QmDbEllipse>();
        CGeEllipse shape = entity.GetValue();
        // The second radius never exceeds the first: with 5 and 8 it becomes 5, a circle, and with
        // 5 and 3 it stays 3. If the shape refuses the values, the entity keeps those it had,
        // because only this copy was touched.
        if (!shape.Set(center, radius1, std::min(radius1, radius2), rotation, 0, 0)) return false;
        entity.SetValue(shape);
        return true;
    }

    CGeLine GetAxis() const { return {points[0], points[1]}; }
    // The distance of the point from the centre counts, not its direction. With the axis from
    // (0,0) to (10,0) and a point at (5,3), the centre is (5,0), the radii are 5 and 3, and the
    // angle is 0.
    bool SetAcross(const CGePoint& at) {
        const CGeLine axis = GetAxis();
        const CGePoint center = axis.GetMidPoint();
        return Set(center, axis.GetLength() / 2, GeDistance(center, at), axis.GetAngle());
    }
    void ShowAxes(const CGePoint& cursor) {
        DrawLine(points[0], points[1]);
        DrawLine(GetAxis().GetMidPoint(), cursor);
    }

    // Until the second radius is given, the ellipse is a circle of this one.
    bool SetMajor(double radius) { return Set(points[0], major = radius, radius, 0); }
    bool SetMinor(double radius) { return Set(points[0], major, minor = radius, 0); }
    // A full turn or more, either way round, is refused before the shape is touched, and so is a
    // NaN, as it fails the comparison.
    bool SetRotation(double angle) { return std::fabs(angle) < TwoPi && Set(points[0], major, minor, angle); }
};

const QmCmdStep EllipseCommand::Steps[] = {
    {AxisStart, u"ELL_AXISPT1"},
    {AxisEnd, u"ELL_AXISPT2"},
    {Across, u"ELL_R2", &EllipseCommand::SetAcross, &EllipseCommand::ShowAxes},
    {Center, u"ELL_CENTER"},
    {Major, u"ELL_R1", AskLength, &EllipseCommand::SetMajor, 0, u"ELL_MENU_IN_R1", u"ELL_R1_PROMPT"},
    {Minor, u"ELL_R2", AskLength, &EllipseCommand::SetMinor, 0, u"ELL_MENU_IN_R2", u"ELL_R2_PROMPT"},
    {Rotation, u"ELL_ANG", AskDirection, &EllipseCommand::SetRotation, 0, u"ELL_MENU_IN_ANG", u"ELL_ANG_PROMPT"},
};

// The numbers 101 and 102 tie these to the two WayItem entries in Menu, so change them in both
// places.
const QmCmdWay EllipseCommand::Ways[] = {
    {101, u"ELL_MENU_AX", {AxisStart, AxisEnd, Across}},
    {102, u"ELL_MENU_CEN", {Center, Major, Minor, Rotation}},
};

const QmCmdItem EllipseCommand::Menu[] = {
    AngleItem(4), LengthItem(5), Separator, InputItem(3), SnapItems, Separator, WayItem(101), WayItem(102),
};

EllipseCommand::EllipseCommand(QmWindow& window)
    : QmShapeCommand(window, {EntEllipse, u"ELL_MODE", u"ELL_VAL_TITLE"}, Steps, Menu, Ways) {}

}  // namespace

QmCommand* CmdMakeEllipse(QmWindow& window) { return new EllipseCommand(window); }
