// write.cpp: MTEXT and LEADER: two points, and then a text of several lines.
#include "annotation/leader.h"
#include "commands/create.h"
#include "commands/prompt.h"
#include "commands/table.h"
#include "foundation/language.h"
#include "foundation/units.h"
#include "text/mtext.h"

namespace {

// Collects two points through its base, then asks for the lines and puts them into the new entity.
// The classes below set it up from the points in Place.
class WriteCommand : public QmShapeCommand {
protected:
    WriteCommand(QmWindow& window, QmEntType type, int32_t content, std::span<const QmCmdStep> steps,
                 std::span<const QmCmdItem> menu, std::span<const QmCmdWay> ways)
        : QmShapeCommand(window, {type}, steps, menu, ways), content(content) {}

    /// Two points are there.
    virtual void Place() {}
    // Called when the points are complete. The dialog begins with the lines of the last text and
    // writes the new ones over them.
    void Done() override {
        const bool answered =
            DgTextInput(window.hwnd, KwTranslate(u"MTEXT_INPUT"), lines, QmDbStyledText::MaxText, true);
        // Without a letter there would be nothing to be seen.
        if (!answered || done || !FindNew() || lines.find_first_not_of(u" \r\n") == lines.npos) return Stop();
        // The entity is set up from the points before it gets its lines, and is looked up again
        // after that, as Place may be overridden.
        Place();
        if (QmDbEntity* const text = FindNew()) text->SetPropValue(content, lines);
        Complete();
    }

private:
    /// The id of the property.
    const int32_t content;
    // They stay even when the command was stopped for want of a visible letter.
    std::u16string lines;  // the next text begins with them
};

/* MTEXT: a box, at whose sides the lines break. */

class MText : public WriteCommand {
public:
    explicit MText(QmWindow& window);

    // Finish has to bring the crosshair back, which was hidden after the first corner.
    void Finish() override {
        hides_crosshair = false;
        WriteCommand::Finish();
    }
    bool OnText(std::u16string_view) override { return false; }
    void OnLButtonDown(const CGePoint& at) override {
        WriteCommand::OnLButtonDown(at);
        // Between the corners the box is drawn instead. The base has to handle the click first,
        // since it is what adds the point.
        hides_crosshair = !points.empty();
    }
    void OnRButtonDown(const CGePoint&) override {}

private:
    static const QmCmdStep Steps[];
    static const QmCmdWay Ways[];

    void Begin() override {
        auto& text = GetNew<QmDbMText>();
        text.TakeStyle();
        // A style may leave the height to its texts.
        constexpr double usual = 2.77;
        // Without this a style of height 0 would give a text that cannot be seen. It has to come
        // before the prompt below, which shows the height.
        if (text.GetShownHeight() == 0) text.SetHeight(usual);
        CmdSetPromptText(window, KwTranslateFormat(u"MTEXT_INFO", text.style ? text.style->GetName() : u"",
                                                   KwFormatNumber(text.GetShownHeight(), 3, true, false)));
        WriteCommand::Begin();
    }
    void ShowBox(const CGePoint& cursor) { DrawRect({points[0], cursor}); }
    void Place() override {
        auto& text = GetNew<QmDbMText>();
        const CGeRect box(points[0], points[1]);
        // It hangs from the top, and stands at the side where texts of the style do.
        constexpr int32_t top = 6;
        // The remainder is the side: 0 left, 1 middle, 2 right. Attachment 4 gives 1, so the text
        // is aligned 7, and in a box from x 10 with a width of 40 it stands at 10 + 40 * 1 / 2 =
        // 30. Sides 0 and 2 would give 10 and 50.
        const int32_t side = text.GetValue().attachment % 3;
        text.SetAlign(top + side);
        text.SetPosition({box.xmin + box.GetWidth() * side / 2, box.ymax});
        text.SetWrapWidth(box.GetWidth());
    }
};

const QmCmdStep MText::Steps[] = {
    {1, u"MTEXT_CORNER_1"},
    {2, u"MTEXT_CORNER_2", nullptr, &MText::ShowBox},
};
const QmCmdWay MText::Ways[] = {{0, nullptr, {1, 2}}};

// 3452 is the id of the property that takes the lines.
MText::MText(QmWindow& window) : WriteCommand(window, EntMText, 3452, Steps, {}, Ways) {}

/* LEADER: from the arrow to the text, or the other way. */

class Leader : public WriteCommand {
public:
    explicit Leader(QmWindow& window);

private:
    static const QmCmdStep Steps[];
    static const QmCmdWay Ways[];
    static const QmCmdItem Menu[];

    /// Else the user begins at the arrow.
    bool BeginsAtText() const { return way == 1; }
    // Draws the preview while the second point is sought. A leader shorter than its arrow is a
    // plain line, as the head would reach past the text. With size 6, arrow (0,0) and text (20,0),
    // the tail is (6,0) and side is (0,1): the line runs from (6,0) to (20,0), and the head has
    // its corners at (0,0), (6,1) and (6,-1).
    void DrawLeader(const CGePoint& arrow, const CGePoint& text) const {
        const double size = GetNew<QmDbLeader>().style->set.arrow_size;
        if (GeDistance(arrow, text) < size) return DrawLine(arrow, text);
        const double direction = GeAngleOfLine(arrow, text);
        const CGePoint tail = GePolarPoint(arrow, direction, size), side = GeVector(direction + HalfPi, size / 6);
        DrawLine(tail, text);
        DrawLine(arrow, tail + side);
        DrawLine(tail + side, tail - side);
        DrawLine(tail - side, arrow);
    }
    void ShowText(const CGePoint& cursor) { DrawLeader(points[0], cursor); }
    void ShowArrow(const CGePoint& cursor) { DrawLeader(cursor, points[0]); }
    void Place() override {
        auto& leader = GetNew<QmDbLeader>();
        leader.SetLandingDistance(leader.style->set.arrow_size);
        // The truth value serves as an index. Begun at the arrow, the origin is points[0] and the
        // text point points[1]; begun at the text, it is the other way round.
        leader.SetOrigin(points[BeginsAtText()]);
        leader.SetTextPoint(points[!BeginsAtText()]);
    }
};

// The variants ask for the same two points in the other order, so the prompts change places and
// the preview swaps its ends.
const QmCmdStep Leader::Steps[] = {
    {1, u"LDR_PT0"},
    {2, u"LDR_TEXTPT", nullptr, &Leader::ShowText},
    {1 + StepVariant, u"LDR_TEXTPT"},
    {2 + StepVariant, u"LDR_PT0", nullptr, &Leader::ShowArrow},
};
// The order counts: BeginsAtText takes way 1, the second entry, for the one that begins at the
// text. The menu goes by the ids 5 and 4 instead.
const QmCmdWay Leader::Ways[] = {
    {5, u"LDR_MENU_FPT0", {1, 2}},
    {4, u"LDR_MENU_FTEXT", {1 + StepVariant, 2 + StepVariant}},
};
const QmCmdItem Leader::Menu[] = {CancelItem(1), Separator, WayItem(5), WayItem(4), Separator, InputItem(3), SnapItems};

Leader::Leader(QmWindow& window) : WriteCommand(window, EntLeader, 4503, Steps, Menu, Ways) { least_distance = 10; }

}  // namespace

QmCommand* CmdMakeMText(QmWindow& window) { return new MText(window); }
QmCommand* CmdMakeLeader(QmWindow& window) { return new Leader(window); }
