// mirror.cpp: MIRROR: about a line through two points.
#include "commands/edit.h"
#include "commands/edit_selection.h"
#include "commands/table.h"
#include "view/paint.h"

namespace {

// Takes two points for the axis. The selection is mirrored in the drawing only at the second one;
// until then a preview follows the cursor.
class Mirror : public QmEditCommand {
public:
    explicit Mirror(QmWindow& window);

private:
    enum Step { First = 1, Second = 2 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    bool copy = false;  // stays for the next run
    CGePoint from;

    void Begin() override { Ask(First); }
    void TakeFirst(const CGePoint& at) {
        // Kept twice: from is the start of the axis here, and the base point serves the input of
        // the next point.
        SetBasePoint(from = at);
        Ask(Second);
    }
    void TakeSecond(const CGePoint& at) {
        // Two equal points give no direction for an axis, so the click is ignored and the step
        // stays.
        if (IsSame(from, at)) return;
        CmdMirrorSelection(GetSpace(), {from, at}, copy, false);
        Stop();
    }
    void ShowMirrored(const CGePoint& cursor) {
        DrawCross(from);
        if (cursor == from) return;
        const HDC dc = GetRubber();
        {
            const QmPaintTool pen(dc, CreatePen(PS_DOT, 1, GetView().GetColor(ColorCursor)));
            // Without this the gaps of the dotted pen would be filled with the background colour.
            const int mode = SetBkMode(dc, TRANSPARENT);
            GetView().DrawGuideLine(dc, from, cursor, false);
            SetBkMode(dc, mode);
        }
        CmdMirrorDragPreview(GetSpace(), {from, cursor}, dc, GetView());
    }
    void ChooseCopy(int32_t) { copy = !copy; }
    bool Copies(int32_t) const { return copy; }
};

const QmCmdStep Mirror::Steps[] = {
    {First, u"MIRROR_PT1", &Mirror::TakeFirst},
    {Second, u"MIRROR_PT2", &Mirror::TakeSecond, &Mirror::ShowMirrored},
};

const QmCmdItem Mirror::Menu[] = {
    {4, u"MIRROR_MENU_COPY", &Mirror::ChooseCopy, &Mirror::Copies},
    Separator,
    InputItem(3),
    SnapItems,
};

// Stands below the tables because their sizes are known only from their definitions.
Mirror::Mirror(QmWindow& window) : QmEditCommand(window, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakeMirror(QmWindow& window) { return new Mirror(window); }
