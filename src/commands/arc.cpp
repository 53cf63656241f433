// arc.cpp: ARC: through three points, or from its start or centre on in one of many ways.
#include "entities/arc.h"
#include "commands/create.h"
#include "commands/table.h"

#include <cmath>

namespace {

class ArcCommand : public QmShapeCommand {
public:
    explicit ArcCommand(QmWindow& window);

private:
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];
    static const QmCmdWay Ways[];
    enum : int32_t { Direction = 112, GoOn = 150 };

    /// Arcs are shown without a word to the host.
    template <class MakeArc>
    bool Set(MakeArc make) {
        auto& entity = GetNew<QmDbArc>();
        CGeArc arc = entity.GetValue();
        if (!make(arc)) return false;
        entity.SetValue(arc);
        return true;
    }

    bool ThroughThree(const CGePoint& end) {
        return Set([&](CGeArc& arc) { return GeArcFromThreePoints(points[0], points[1], end, arc); });
    }
    /* The points are the centre and the start. */
    bool ToEnd(const CGePoint& center, const CGePoint& start, const CGePoint& end) {
        return Set([&](CGeArc& arc) { return GeArcFromCenterStartEnd(center, start, end, false, arc); });
    }
    bool ByAngle(const CGePoint& center, const CGePoint& start, double angle) {
        return Set([&](CGeArc& arc) { return GeArcFromCenterStartSweep(center, start, angle, arc); });
    }
    bool ByChord(const CGePoint& center, const CGePoint& start, double length) {
        return Set([&](CGeArc& arc) { return GeArcFromCenterStartChord(center, start, length, arc); });
    }
    /// Whether the centre came behind the start, or in front.
    template <bool behind>
    bool CenterToEnd(const CGePoint& end) {
        return ToEnd(points[behind], points[!behind], end);
    }
    template <bool behind>
    bool CenterByAngle(double angle) {
        return ByAngle(points[behind], points[!behind], angle);
    }
    template <bool behind>
    bool CenterByChord(double length) {
        return ByChord(points[behind], points[!behind], length);
    }
    /* The points are the start and the end. */
    bool EndByAngle(double angle) {
        return Set([&](CGeArc& arc) { return GeArcFromStartEndSweep(points[0], points[1], angle, arc); });
    }
    bool EndByDirection(double angle) {
        return Set([&](CGeArc& arc) { return GeArcFromStartTangentEnd(points[0], points[1], angle, arc); });
    }
    bool EndByRadius(double radius) {
        return Set([&](CGeArc& arc) { return GeArcFromStartEndRadius(points[0], points[1], radius, true, arc); });
    }
    /// From where the last line or arc ended, the same way.
    bool GoOnTo(const CGePoint& end) {
        return Set(
            [&](CGeArc& arc) { return GeArcFromStartTangentEnd(points[0], end, GetView().last_direction, arc); });
    }

    void ShowPoints(const CGePoint& cursor) {
        DrawLine(points[0], points[1]);
        DrawLine(points[1], cursor);
    }

    void Begin() override {
        QmShapeCommand::Begin();
        if (step == GoOn) KeepPoint(GetView().last_point);
    }
    void Done() override {
        const CGeArc& arc = GetNew<QmDbArc>().GetValue();
        GoOnFrom(arc.GetEndPoint(), arc.GetEndTangentAngle());
        Complete();
    }
    bool TakeValue(const QmCmdStep& asked, double value) override {
        // A direction of 0 that is typed rather than chosen is taken for a slip.
        if (value == 0 && !(in_dialog && asked.number == Direction)) return false;
        if (asked.value_kind != AskLength && !(std::fabs(value) < TwoPi)) return false;
        return QmShapeCommand::TakeValue(asked, value);
    }
};

const QmCmdStep ArcCommand::Steps[] = {
    {1, u"ARC_START"},
    {2, u"ARC_MIDDLE"},
    {3, u"ARC_END", &ArcCommand::ThroughThree, &ArcCommand::ShowPoints},

    {101, u"ARC_START"},
    {102, u"ARC_CENTER"},
    {103, u"ARC_END", &ArcCommand::CenterToEnd<true>},
    {104, u"ARC_INCANG", AskTurn, &ArcCommand::CenterByAngle<true>, 1, u"ARC_MENU_IN_IANG", u"ARC_IANG_PROMPT"},
    {105, u"ARC_CHORDLEN", AskLength, &ArcCommand::CenterByChord<true>, 0, u"ARC_MENU_IN_LEN", u"ARC_LEN_PROMPT"},

    {110, u"ARC_END"},
    {111, u"ARC_INCANG", AskTurn, &ArcCommand::EndByAngle, 0, u"ARC_MENU_IN_IANG", u"ARC_IANG_PROMPT"},
    {Direction, u"ARC_DIRANG", AskDirection, &ArcCommand::EndByDirection, 0, u"ARC_MENU_IN_TANG", u"ARC_TANG_PROMPT"},
    {113, u"ARC_RADIUS", AskLength, &ArcCommand::EndByRadius, 1, u"ARC_MENU_IN_RAD", u"ARC_RAD_PROMPT"},

    {121, u"ARC_CENTER"},
    {122, u"ARC_START"},
    {131, u"ARC_END", &ArcCommand::CenterToEnd<false>},
    {132, u"ARC_INCANG", AskTurn, &ArcCommand::CenterByAngle<false>, 0, u"ARC_MENU_IN_IANG", u"ARC_IANG_PROMPT"},
    {133, u"ARC_CHORDLEN", AskLength, &ArcCommand::CenterByChord<false>, 1, u"ARC_MENU_IN_LEN", u"ARC_LEN_PROMPT"},

    {GoOn, u"ARC_END", &ArcCommand::GoOnTo},
};

const QmCmdWay ArcCommand::Ways[] = {
    {101, u"ARC_MENU_3P", {1, 2, 3}},        {102, u"ARC_MENU_SCE", {101, 102, 103}},
    {103, u"ARC_MENU_SCA", {101, 102, 104}}, {104, u"ARC_MENU_SCL", {101, 102, 105}},
    {105, u"ARC_MENU_SEA", {101, 110, 111}}, {106, u"ARC_MENU_SED", {101, 110, Direction}},
    {107, u"ARC_MENU_SER", {101, 110, 113}}, {108, u"ARC_MENU_CSE", {121, 122, 131}},
    {109, u"ARC_MENU_CSA", {121, 122, 132}}, {110, u"ARC_MENU_CSL", {121, 122, 133}},
    {111, u"ARC_MENU_CONT", {GoOn}},
};

const QmCmdItem ArcCommand::Menu[] = {
    AngleItem(4), LengthItem(5), Separator,    InputItem(3), SnapItems,    Separator,    WayItem(101),
    Separator,    WayItem(102),  WayItem(103), WayItem(104), Separator,    WayItem(105), WayItem(106),
    WayItem(107), Separator,     WayItem(108), WayItem(109), WayItem(110), Separator,    WayItem(111),
};

ArcCommand::ArcCommand(QmWindow& window)
    : QmShapeCommand(window, {EntArc, u"ARC_MODE", u"ARC_VAL_TITLE"}, Steps, Menu, Ways) {}

}  // namespace

QmCommand* CmdMakeArc(QmWindow& window) { return new ArcCommand(window); }
