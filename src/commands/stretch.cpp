// stretch.cpp: STRETCH: moves what lies inside of windows, and what is drawn towards it follows.
#include "commands/edit.h"
#include "commands/edit_selection.h"
#include "commands/table.h"
#include "foundation/options.h"
#include "foundation/temporary.h"
#include "view/paint.h"

#include <utility>

namespace {

// Selects by crossing windows, as many as are wanted, then moves the selection by a displacement.
// Left clicks alternate between `Corner` and `Opposite` until a right click goes on to the base
// point. The displacement comes from two points, from the base point alone or from a dialog, and
// goes through `StretchBy`. Selection and stretch windows live in the block, so the command clears
// the selection at its start and in `Finish`.
class Stretch : public QmStepCommand {
public:
    explicit Stretch(QmWindow& window);

    bool Start(int32_t) override {
        // A handle, not a pointer, so `Finish` can find out whether the block still exists.
        space = KwToHandle(&GetSpace());
        if (GetSpace().selection.GetCount()) {
            GetSpace().UnselectAll();
            ViewWndRedraw(window);
        }
        // Corners of windows are where the mouse is.
        hides_snaps = true;
        Ask(Corner);
        return true;
    }
    void Finish() override {
        // The window may show another block by now.
        if (auto* const begun = KwFromHandle<QmDbTableRecord>(space, TagRecord))
            static_cast<QmDbBlock*>(begun)->UnselectAll();
        hides_snaps = false;
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
    }
    bool OnText(std::u16string_view text) override {
        // Typed text is refused while windows are being picked; from `Base` on it works as usual.
        return step != Corner && step != Opposite && QmStepCommand::OnText(text);
    }
    // During the windows, the right button ends the picking and lets snaps show again for the base
    // point.
    void OnRButtonDown(const CGePoint& at) override {
        if (step != Corner && step != Opposite) return QmStepCommand::OnRButtonDown(at);
        hides_snaps = false;
        Ask(Base);
        ViewWndRedraw(window);
    }

private:
    enum Step { Corner = 1, Opposite = 2, Base = 3, To = 4 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    /// Where the windows are.
    void* space = nullptr;
    CGePoint corner, from;

    void TakeCorner(const CGePoint& at) {
        corner = at;
        step = Opposite;
        ViewWndRedraw(window);
    }
    void TakeOpposite(const CGePoint& at) {
        constexpr double least = 5;
        ViewWndRedraw(window);
        // Nearer than 5 pixels is taken for no window at all, and the opposite corner is still
        // awaited. The pixel size turns this into drawing units: at 0.1 units per pixel the limit
        // is 0.5.
        if (GeIsNearPoint(corner, at, least * window.GetPixelSize())) return;
        // Back to the first corner, so more windows can follow.
        step = Corner;
        const CGeRect box(corner, at);
        // A negative state means that the key is held down; with Shift the window takes entities
        // out of the selection.
        const bool removes = GetKeyState(VK_SHIFT) < 0;
        SelectCrossing(box, removes);
        // The block is looked up anew because the selecting before may have let the window change.
        // A window that removes is not kept as a stretch window.
        if (QmDbBlock* const shown = window.GetBlock(); shown && !removes) shown->selection.AddStretchRect(box);
    }
    /// Adds to what is selected, whatever the options say.
    void SelectCrossing(const CGeRect& box, bool removes) {
        QmDbView& view = GetView();
        view.Refresh();
        // The host hears of that.
        if (window.view != &view) return;
        const KwTemporary adds(Options->pick_add, true);
        GetSpace().SelectPicked(view.PickInWindow(box, true, false), removes);
    }

    void TakeBase(const CGePoint& at) {
        SetBasePoint(from = at);
        Ask(To);
    }
    // False for no displacement, so the callers can tell that nothing was moved.
    bool StretchBy(const CGePoint& by) {
        if (by == CGePoint()) return false;
        CmdStretchSelection(GetSpace(), by);
        ViewWndRedraw(window);
        return true;
    }
    void StretchTo(const CGePoint& at) {
        if (!IsSame(from, at) && StretchBy(at - from)) Stop();
        Ask(To);
    }
    /// The base point is the displacement.
    void StretchByBase() {
        // A base point of (3, 0) thus moves the selection by 3 to the right.
        StretchBy(from);
        Stop();
    }

    void ShowWindow(const CGePoint& cursor) {
        const HDC dc = GetRubber();
        const QmPaintTool pen(dc, CreatePen(PS_DOT, 1, GetView().GetColor(ColorCursor)));
        // Otherwise the gaps of the dotted pen would be filled with the background colour. The old
        // mode is put back because the device context is not this method's own.
        const int mode = SetBkMode(dc, TRANSPARENT);
        GetView().DrawRect(dc, CGeRect(corner, cursor));
        SetBkMode(dc, mode);
    }
    void ShowStretched(const CGePoint& cursor) {
        DrawLine(from, cursor);
        DrawCross(from);
        if (!IsSame(from, cursor)) CmdStretchDragPreview(GetSpace(), cursor - from, GetRubber(), GetView());
    }

    void ChooseDisplacement(int32_t) {
        CGePoint by;
        // While the dialog was open the window may have lost its block or the command may have
        // ended, so both are checked before anything is moved.
        if (DgInputDisplacement(window, by) && window.GetBlock() && !done && StretchBy(by)) return Stop();
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
    }
    // From `To` on, the displacement is counted from the base point, so the dialog is no longer
    // offered.
    bool HasNoBase(int32_t) const { return step == Base; }
};

const QmCmdStep Stretch::Steps[] = {
    {Corner, u"STRETCH_AREA", &Stretch::TakeCorner},
    {Opposite, u"STRETCH_AREA", &Stretch::TakeOpposite, &Stretch::ShowWindow},
    {Base, u"STRETCH_PT0", &Stretch::TakeBase, nullptr, u"STRETCH_CUR_PT0"},
    QmCmdStep{To, u"STRETCH_PT1", &Stretch::StretchTo, &Stretch::ShowStretched, u"STRETCH_CUR_PT1"}.OrEnter(
        &Stretch::StretchByBase),
};

const QmCmdItem Stretch::Menu[] = {
    QmCmdItem{1, u"MOVE_MENU_OFFSET", &Stretch::ChooseDisplacement}.If(&Stretch::HasNoBase),
    Separator,
    InputItem(2),
    SnapItems,
};

Stretch::Stretch(QmWindow& window) : QmStepCommand(window, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakeStretch(QmWindow& window) { return new Stretch(window); }
