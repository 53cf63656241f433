// rectangle.cpp: RECT: by two corners, by a side and the height over it, or by centre, size and angle.
#include "entities/rectangle.h"
#include "commands/create.h"
#include "commands/prompt.h"
#include "commands/table.h"
#include "foundation/engine.h"
#include "foundation/language.h"
#include "foundation/text.h"
#include "foundation/units.h"

#include <cmath>

namespace {

// Draws a rectangle in one of three ways, each a list of steps in `Ways`. Clicks and typed values
// go through the handlers in `Steps`, which work out centre, width, height and angle from `points`
// and hand them to `Set`, the one place that fills the new entity. A handler that returns false
// has refused its input. Corner style, last side and last size are members, so they carry over to
// the next rectangle.
class Rect : public QmShapeCommand {
public:
    explicit Rect(QmWindow& window);

    void ChooseWay(int32_t id) override {
        // Choosing the way that is already in use must not start it again.
        if (IsWay(id)) return;
        // A corner that was given counts for the other way with corners, too.
        const std::vector<CGePoint> given = points;
        QmShapeCommand::ChooseWay(id);
        // The way by centre begins at `Center`, so a corner given earlier is dropped there.
        // Between the two ways with corners it is kept: after one corner, changing from way 5 to
        // way 4 goes on with `Opposite`.
        if (given.empty() || step != First) return;
        KeepPoint(given[0]);
        Next();
    }
    void OnLButtonDown(const CGePoint& at) override {
        // The angle may well be that of the corner that has shown the size.
        if (step == Angle) points.resize(1);
        QmShapeCommand::OnLButtonDown(at);
    }

private:
    enum Step { First = 1, Opposite = 2, SideEnd = 3, Third = 4, Center = 5, Size = 6, Angle = 7 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];
    static const QmCmdWay Ways[];

    // These stay for the next run.
    bool chamfer = false;
    // Fillet radius or chamfer size; 0 means sharp corners, whatever `chamfer` says.
    double corner = 0;
    /// How far the cursor was from the first side when it was shown last; positive to the right.
    double side = 0;
    // `size` is the last width and height from `SetSize` or the dialog. `first` is where the last
    // finished rectangle began, for `ChooseSize` when no point has been given yet.
    CGePoint size, first;

    // The sizes are checked before the entity is touched, so a width or height too small to see
    // leaves it as it was. The angle is in radians.
    bool Set(const CGePoint& center, double width, double height, double angle) {
        if (!GeIsVisibleSize(width) || !GeIsVisibleSize(height)) return false;
        auto& rect = GetNew<QmDbRect>();
        // Sharp corners are no size that `Set` would take.
        if (corner == 0 && rect.GetValue().radius != 0) rect.SetRadius(0);
        rect.Set(center, width, height, corner, chamfer, angle);
        return true;
    }

    // From (2, 1) to (6, 4) the centre is (4, 2.5), the width 4 and the height 3. The absolute
    // values let the second corner lie in any direction from the first.
    bool SetOpposite(const CGePoint& at) {
        const CGePoint from = points[0], way = at - from;
        return Set(GeMidPoint(from, at), std::fabs(way.x), std::fabs(way.y), 0);
    }
    bool SetThird(const CGePoint& at) {
        const double distance = GeSignedDistToLine({points[0], points[1]}, at);
        // A point on the line of the first side gives no height and is refused; `side` then keeps
        // its last sign, which a typed height still needs.
        if (distance != 0) side = distance;
        return distance != 0 && SetHeight(std::fabs(distance));
    }
    /// On the side where the cursor was.
    bool SetHeight(double height) {
        const CGeLine base(points[0], points[1]);
        // At right angles to the first side, to the right of it unless `side` is negative. With
        // (0, 0), (4, 0), a positive `side` and height 3, the far corner is (4, -3) and the centre
        // (2, -1.5).
        const double up = base.GetAngle() + (side < 0 ? HalfPi : -HalfPi);
        return Set(GeMidPoint(points[0], GePolarPoint(points[1], up, height)), base.GetLength(), height,
                   base.GetAngle());
    }
    bool SetSize(const CGePoint& at) {
        // The cursor marks a corner as seen from the centre, so its distances are doubled: centre
        // (1, 1) and cursor (3, 2) give 4 by 2.
        const CGePoint across{2 * std::fabs(at.x - points[0].x), 2 * std::fabs(at.y - points[0].y)};
        if (!Set(points[0], across.x, across.y, 0)) return false;
        // Stored after `Set` has accepted it, because `SetAngle` builds the rectangle from it
        // again.
        size = across;
        return true;
    }
    // Takes less than a full turn either way; a NaN fails the comparison and is refused, too.
    bool SetAngle(double angle) { return std::fabs(angle) < TwoPi && Set(points[0], size.x, size.y, angle); }

    // Ends the command or, while `Repeats` holds, finishes this rectangle and starts the next one
    // within the same run. It stops if the window has no block to draw in or `Start` refuses.
    void Done() override {
        if (!points.empty()) first = points[0];
        if (!Repeats(0)) return Complete();
        complete = true;
        Finish();
        CmdClearBasePoint(window);
        if (!window.GetBlock() || !Start(0)) Stop();
    }

    std::u16string DescribeWay() const override {
        std::u16string text = FormatText(u"%s \"%s\"", KwTranslate(u"RECT_MODE"), KwTranslate(Ways[way].name));
        if (corner != 0) text += (chamfer ? u", Chamfer=" : u", Fillet=") + KwFormatFloat(corner, 5);
        return text;
    }

    /* The menu. */

    bool Repeats(int32_t) const { return KwEngine().swap_mouse_buttons; }
    // Once the second point of a side or the centre is fixed, the way can't change. The id is
    // ignored, so `AsksSize` may pass 0.
    bool CanChooseWay(int32_t) const { return step == First || step == Opposite || step == SideEnd || step == Center; }
    bool HasCorners(int32_t) const { return step != Angle; }
    // Id 8 is the chamfer and 7 the fillet; with sharp corners neither is ticked.
    bool HasCorner(int32_t id) const { return corner != 0 && chamfer == (id == 8); }
    void ChooseCorner(int32_t id) {
        chamfer = id == 8;
        std::u16string text = KwFormatFloat(corner, 5);
        if (!AskText(u"RECT_VAL_TITLE", chamfer ? u"RECT_VAL_CHAMFER" : u"RECT_VAL_FILLER", text)) return;
        // 0 is accepted and makes the corners sharp again; a negative value leaves the size as it
        // was.
        if (const double value = ParseFloat(WithDecimalPoint(text)); value >= 0) corner = value;
    }

    bool AsksSize(int32_t) const { return step == Size || (CanChooseWay(0) && IsWay(4)); }
    void ChooseSize(int32_t) {
        CGePoint given = size;
        const QmDbView* const view = window.view;
        const bool answered = DgInputSize(window.hwnd, given, size);
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
        // While the dialog was open the command may have ended or the view changed. Written as a
        // negation, the size check also refuses NaN.
        if (!answered || done || window.view != view || !FindNew() || !(given.x > 0 && given.y > 0)) return;
        size = given;
        if (step == Size) return Next();
        // From the lower left corner; without one, from where the last rectangle began.
        const CGePoint from = points.empty() ? first : points[0];
        if (Set(from + size * 0.5, size.x, size.y, 0)) Done();
    }

    bool AsksHeight(int32_t) const { return step == Third; }
    void ChooseHeight(int32_t) {
        // The sign of `side` says where the cursor was and is no part of the height, so the dialog
        // shows the absolute value.
        std::u16string text = KwFormatFloat(std::fabs(side), 5);
        if (AskText(u"RECT_VAL_TITLE", u"RECT_VAL_HEIGHT", text))
            TakeValue(*GetStep(), ParseFloat(WithDecimalPoint(text)));
    }
};

const QmCmdStep Rect::Steps[] = {
    {First, u"RECT_POINT_1C"},
    {Opposite, u"RECT_POINT_2C", &Rect::SetOpposite},
    {SideEnd, u"RECT_POINT_2P"},
    QmCmdStep{Third, u"RECT_POINT_3P", &Rect::SetThird}.Or(AskLength, &Rect::SetHeight),
    {Center, u"RECT_CENTER"},
    {Size, u"RECT_SIZE", &Rect::SetSize},
    {Angle, u"RECT_ANGLE", AskDirection, &Rect::SetAngle, 0, u"RECT_MENU_ANGLE", u"RECT_VAL_ANGLE"},
};

// The numbers are the ids of the `WayItem` entries in `Menu` and what `IsWay` is asked for, so
// they have to change together.
const QmCmdWay Rect::Ways[] = {
    {4, u"RECT_MODE_2P", {First, Opposite}},
    {5, u"RECT_MODE_3P", {First, SideEnd, Third}},
    {6, u"RECT_MODE_CSA", {Center, Size, Angle}},
};

const QmCmdItem Rect::Menu[] = {
    ExitItem(1).If(&Rect::Repeats),
    Separator,
    InputItem(3),
    SnapItems,
    Separator,
    WayItem(4).If(&Rect::CanChooseWay),
    WayItem(5).If(&Rect::CanChooseWay),
    WayItem(6).If(&Rect::CanChooseWay),
    Separator,
    {10, u"RECT_MENU_HEIGHT", &Rect::ChooseHeight, nullptr, &Rect::AsksHeight},
    AngleItem(11),
    Separator,
    {7, u"RECT_MENU_FILLET", &Rect::ChooseCorner, &Rect::HasCorner, &Rect::HasCorners},
    {8, u"RECT_MENU_CHAMFER", &Rect::ChooseCorner, &Rect::HasCorner, &Rect::HasCorners},
    {9, u"RECT_MENU_DIMS", &Rect::ChooseSize, nullptr, &Rect::AsksSize},
};

Rect::Rect(QmWindow& window) : QmShapeCommand(window, {EntRect, u"RECT_MODE", u"RECT_VAL_TITLE"}, Steps, Menu, Ways) {
    ortho_allowed = false;
}

}  // namespace

QmCommand* CmdMakeRect(QmWindow& window) { return new Rect(window); }
