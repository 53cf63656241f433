// scale.cpp: SCALE: about a point, by a factor or by two distances.
#include "commands/edit.h"
#include "commands/edit_selection.h"
#include "commands/table.h"

namespace {

// Scales the selection about a base point. A typed factor goes through `ScaleBy` and applies at
// once; a clicked point sets a reference distance instead, and the next point's distance divided
// by it is the factor. Both paths end in `Apply`, which stops the command.
class Scale : public QmEditCommand {
public:
    explicit Scale(QmWindow& window);

private:
    enum Step { Base = 1, Factor = 2, Second = 3 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    bool copy = false;  // stays for the next run
    CGePoint base;
    // The distance that counts as factor 1. It is a divisor, and `TakeReference` keeps it from
    // becoming 0 by ignoring a click on the base.
    double reference = 1;

    void Begin() override { Ask(Base); }
    void TakeBase(const CGePoint& at) {
        SetBasePoint(base = at);
        Ask(Factor);
    }
    void TakeReference(const CGePoint& at) {
        if (IsSame(base, at)) return;
        reference = GeDistance(base, at);
        Ask(Second);
    }
    bool ScaleBy(double factor) {
        constexpr double limit = 1'000'000;
        // Both limits are excluded, and a NaN is refused as well.
        if (!(0 < factor && factor < limit)) return false;
        Apply(factor);
        return true;
    }
    void ScaleTo(const CGePoint& at) {
        // Direction plays no part: with base (0, 0), reference (2, 0) and second point (0, 5) the
        // factor is 5 / 2 = 2.5. A click on the base would give 0 and is ignored.
        if (!IsSame(base, at)) Apply(GeDistance(base, at) / reference);
    }
    void Apply(double factor) {
        CmdScaleSelection(GetSpace(), base, copy, false, factor);
        Stop();
    }

    void ShowDistance(const CGePoint& cursor) {
        DrawLine(base, cursor);
        DrawCross(base);
    }
    void ShowScaled(const CGePoint& cursor) {
        ShowDistance(cursor);
        const double factor = GeDistance(base, cursor) / reference;
        // At factor 1 the preview would cover the original.
        if (factor != 1) CmdScaleDragPreview(GetSpace(), base, factor, GetRubber(), GetView());
    }

    void ChooseFactor(int32_t) { AskValue(Factor, u"SCALE_VAL_TITLE", u"SCALE_VAL_PROMPT"); }
    // True in `Second` as well, so a factor can still be typed after a reference was taken.
    bool HasBase(int32_t) const { return step != Base; }
    void ChooseCopy(int32_t) { copy = !copy; }
    bool Copies(int32_t) const { return copy; }
};

const QmCmdStep Scale::Steps[] = {
    {Base, u"SCALE_PT0", &Scale::TakeBase},
    QmCmdStep{Factor, u"SCALE_PT1", &Scale::TakeReference, &Scale::ShowDistance}.Or(AskLength, &Scale::ScaleBy),
    {Second, u"SCALE_PT2", &Scale::ScaleTo, &Scale::ShowScaled},
};

const QmCmdItem Scale::Menu[] = {
    QmCmdItem{5, u"SCALE_MENU_VALUE", &Scale::ChooseFactor}.If(&Scale::HasBase),
    Separator,
    {4, u"SCALE_MENU_COPY", &Scale::ChooseCopy, &Scale::Copies},
    Separator,
    InputItem(3),
    SnapItems,
};

Scale::Scale(QmWindow& window) : QmEditCommand(window, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakeScale(QmWindow& window) { return new Scale(window); }
