// dimension.cpp: DIMROT, DIMALI, DIMORD, DIMRAD, DIMDIA and DIMANG: what is measured, and then where the dimension stands.
#include "annotation/create.h"
#include "commands/create.h"
#include "commands/table.h"
#include "database/drawing.h"
#include "entities/arc.h"
#include "foundation/text.h"
#include "foundation/units.h"

#include <cmath>

namespace {

/// The last step shapes the dimension, with all points that were given.
class DimCommand : public QmShapeCommand {
public:
    bool Start(int32_t) override {
        ortho_allowed = true;
        return QmShapeCommand::Start(0);
    }
    void OnLButtonDown(const CGePoint& at) override {
        QmShapeCommand::OnLButtonDown(at);
        // A place for the dimension is not measured from the last point.
        ortho_allowed = !(GetStep() && GetStep()->shape);
    }

protected:
    DimCommand(QmWindow& window, QmEntType type, std::span<const QmCmdStep> steps, std::span<const QmCmdItem> menu,
               std::span<const QmCmdWay> ways)
        : QmShapeCommand(window, {type, nullptr, nullptr}, steps, menu, ways) {
        least_distance = 10;
    }

    void Show(const QmCmdStep& asked, const CGePoint& at) override {
        if (!asked.shape) return QmShapeCommand::Show(asked, at);
        if (!IsTaken(at) && Shape(asked, at)) ShowNew();
    }
};

constexpr QmCmdItem PlainMenu[] = {CancelItem(1), Separator, InputItem(3), SnapItems};

/* Along a line. */

class DimLinear : public DimCommand {
public:
    DimLinear(QmWindow& window, QmEntType type, std::span<const QmCmdItem> menu = PlainMenu)
        : DimCommand(window, type, Steps, menu, Ways) {}

protected:
    /// Of the dimension line, if it does not run from point to point. It stays for the next run.
    double angle = 0;
    /// Chooses it for a dimension line at this place.
    virtual void Turn(const CGePoint&) {}

private:
    enum Step { First = 1, Second = 2, Place = 3 };
    static const QmCmdStep Steps[3];
    static constexpr QmCmdWay Ways[] = {{0, nullptr, {First, Second, Place}}};

    bool PutLine(const CGePoint& at) {
        Turn(at);
        auto& dim = GetNew<QmDbDimLinear>();
        if (!dim.IsAligned()) dim.SetAngle(angle);
        // The host hears of each change, and may let further clicks through.
        const CGePoint first = points[0], second = points[1];
        return DimPlace(dim, first, second, at);
    }
};

const QmCmdStep DimLinear::Steps[3] = {
    {First, u"DIMROT_POINT_1"},
    {Second, u"DIMROT_POINT_2"},
    {Place, u"DIMROT_POINT_3", &DimLinear::PutLine},
};

class DimRot : public DimLinear {
public:
    explicit DimRot(QmWindow& window) : DimLinear(window, EntDimRot, Menu) {}

private:
    static const QmCmdItem Menu[6];

    /// The angle as it was typed last.
    std::u16string typed;

    /// Level or upright, as the place lies above or beside what is measured. Another angle is one that the user has given.
    void Turn(const CGePoint& at) override {
        if (angle != 0 && angle != HalfPi) return;
        const auto is_between = [&](double CGePoint::*axis) {
            const auto [low, high] = std::minmax(points[0].*axis, points[1].*axis);
            return low <= at.*axis && at.*axis <= high;
        };
        const bool above = is_between(&CGePoint::x), beside = is_between(&CGePoint::y);
        if (points[0].x == points[1].x)
            angle = HalfPi;
        else if (points[0].y == points[1].y)
            angle = 0;
        else if (above != beside)
            angle = above ? 0 : HalfPi;
    }

    void ChooseAngle(int32_t) {
        if (!AskText(u"DIMROT_VAL_TITLE", u"DIMROT_ANG_PROMPT", typed)) return;
        const KwUnits& units = GetView().drawing->header;
        const std::u16string text = WithDecimalPoint(typed);
        const double given = KwParseAngle(text, &units);
        KwIsAngle(text, &units) && std::fabs(given) < TwoPi ? void(angle = given) : Refuse();
    }
};

const QmCmdItem DimRot::Menu[6] = {
    CancelItem(1), Separator, InputItem(3), SnapItems, Separator, {4, u"DIMROT_MENU_ANGLE", &DimRot::ChooseAngle},
};

/* One coordinate. */

class DimOrd : public DimCommand {
public:
    explicit DimOrd(QmWindow& window) : DimCommand(window, EntDimOrd, Steps, PlainMenu, Ways) {}

private:
    enum Step { Feature = 1, Text = 2 };
    static const QmCmdStep Steps[2];
    static constexpr QmCmdWay Ways[] = {{0, nullptr, {Feature, Text}}};

    bool along_x = true;  // stays for the next run

    /// Straight above or below the point it tells X, and straight beside it Y.
    bool PutText(const CGePoint& at) {
        const double near = least_distance * window.GetPixelSize();
        const CGePoint by = at - points[0];
        const bool above = std::fabs(by.x) <= near, beside = std::fabs(by.y) <= near;
        if (above != beside) along_x = above;
        auto& dim = GetNew<QmDbDimOrd>();
        dim.SetXDatum(along_x);
        dim.SetDefPoint(points[0]);
        dim.SetTextPoint(at);
        return true;
    }
};

const QmCmdStep DimOrd::Steps[2] = {
    {Feature, u"DIMROT_POINT_1"},
    {Text, u"DIMROT_POINT_3", &DimOrd::PutText},
};

/* A circle. */

class DimRadial : public DimCommand {
public:
    DimRadial(QmWindow& window, QmEntType type) : DimCommand(window, type, Steps, PlainMenu, Ways) {}

    bool Start(int32_t parameter) override {
        SetPicking(true);
        return DimCommand::Start(parameter);
    }
    void Finish() override {
        SetPicking(false);
        DimCommand::Finish();
    }

private:
    enum Step { Circle = 1, Text = 2 };
    static const QmCmdStep Steps[2];
    static constexpr QmCmdWay Ways[] = {{0, nullptr, {Circle, Text}}};

    CGeCircle circle;

    /// Nothing must draw the cursor away from the outline, least of all its centre.
    void SetPicking(bool on) { hides_crosshair = hides_snaps = on; }
    void ShowPickbox(const CGePoint& cursor) { DrawPickbox(cursor); }
    void Pick(const CGePoint& at) {
        if (!EntGetCircle(PickAt(at), circle)) return;
        SetPicking(false);
        KeepPoint(at);
        Next();
    }
    bool PutText(const CGePoint& at) {
        auto& dim = GetNew<QmDbDimRadial>();
        dim.SetCenter(circle.center);
        dim.SetRadialPoint(GePolarPoint(circle.center, GeAngleOfLine(circle.center, points[0]), circle.radius));
        dim.SetTextPoint(at, 0);
        return true;
    }
};

const QmCmdStep DimRadial::Steps[2] = {
    {Circle, u"DIMRAD_SELARC", &DimRadial::Pick, &DimRadial::ShowPickbox},
    {Text, u"DIMRAD_TPOINT", &DimRadial::PutText},
};

/* An angle. */

class DimAng : public DimCommand {
public:
    explicit DimAng(QmWindow& window) : DimCommand(window, EntDimAng, Steps, Menu, Ways) {}

private:
    enum Step {
        Center = 1,
        FirstRay = 4,
        SecondRay = 5,
        FirstStart = 2,
        FirstEnd = 4 + StepVariant,
        SecondStart = 3,
        SecondEnd = 5 + StepVariant,
        Arc = 6
    };
    static const QmCmdStep Steps[8];
    static const QmCmdItem Menu[7];
    static const QmCmdWay Ways[2];

    /// Lines may begin where others do.
    std::span<const CGePoint> GetTaken() const override { return std::span(points).last(points.empty() ? 0 : 1); }

    void ShowRays(const CGePoint& cursor) {
        if (points.size() > 1) DrawLine(points[0], points[1]);
        DrawLine(points[0], cursor);
    }
    void ShowLines(const CGePoint& cursor) {
        DrawLine(points[0], points[1]);
        if (points.size() > 2) DrawLine(points[2], cursor);
    }

    bool PutArc(const CGePoint& at) {
        auto& dim = GetNew<QmDbDimAng>();
        // The host hears of each change, and may let further clicks through.
        const std::vector<CGePoint> given = points;
        if (given.size() > 3) {
            dim.SetLines({given[0], given[1]}, {given[2], given[3]});
        } else {
            dim.SetCenter(given[0]);
            dim.SetDef1(given[1]);
            dim.SetDef2(given[2]);
        }
        dim.SetArcPoint(at);
        return true;
    }
};

const QmCmdStep DimAng::Steps[8] = {
    {Center, u"DIMANG_CPT"},
    {FirstRay, u"DIMANG_DPT1"},
    {SecondRay, u"DIMANG_DPT2", nullptr, &DimAng::ShowRays},
    {FirstStart, u"DIMANG_LPT11"},
    {FirstEnd, u"DIMANG_LPT12"},
    {SecondStart, u"DIMANG_LPT21", nullptr, &DimAng::ShowLines},
    {SecondEnd, u"DIMANG_LPT22", nullptr, &DimAng::ShowLines},
    {Arc, u"DIMANG_APT", &DimAng::PutArc},
};

const QmCmdWay DimAng::Ways[2] = {
    {5, u"DIMANG_MENU_CENTER", {Center, FirstRay, SecondRay, Arc}},
    {6, u"DIMANG_MENU_4PT", {FirstStart, FirstEnd, SecondStart, SecondEnd, Arc}},
};

const QmCmdItem DimAng::Menu[7] = {
    CancelItem(1), Separator, WayItem(5), WayItem(6), Separator, InputItem(3), SnapItems,
};

}  // namespace

QmCommand* CmdMakeDimRot(QmWindow& window) { return new DimRot(window); }
QmCommand* CmdMakeDimAli(QmWindow& window) { return new DimLinear(window, EntDimAli); }
QmCommand* CmdMakeDimOrd(QmWindow& window) { return new DimOrd(window); }
QmCommand* CmdMakeDimRad(QmWindow& window) { return new DimRadial(window, EntDimRad); }
QmCommand* CmdMakeDimDia(QmWindow& window) { return new DimRadial(window, EntDimDia); }
QmCommand* CmdMakeDimAng(QmWindow& window) { return new DimAng(window); }
