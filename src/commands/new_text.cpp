// new_text.cpp: TEXT, WTEXT, ATEXT and ATTDEF: a text from a dialog.
#include "commands/fill_in.h"
#include "commands/table.h"
#include "foundation/language.h"
#include "platform/dialogs/dialog.h"
#include "text/arc_text.h"
#include "text/text.h"
#include "text/text_win.h"

namespace {

/// Begins with some values of the last text that the user has accepted.
class NewText : public QmFillInCommand {
public:
    /// By their ids. Behind some stands what the style has in place of a 0.
    struct Kept {
        int32_t id;
        // A pointer to a member, so that one table can name the height for one id and the width
        // factor for another. Null where a 0 means just 0.
        double QmDbTextStyle::*by_style = nullptr;
    };

protected:
    NewText(QmWindow& window, QmEntType type, std::span<const QmCmdStep> steps, DgNewText* ask,
            std::span<const Kept> kept)
        : QmFillInCommand(window, type, steps), ask(ask), kept(kept) {}

    // The style comes first and the kept values after it, so that they win over what the style has
    // set. In the first run there are none, and the style alone decides.
    void Prepare() override {
        GetNew<QmDbStyledText>().TakeStyle();
        for (const auto& [id, value] : last)
            if (QmDbEntity* const text = FindNew()) text->PutTypedProp(id, value);
    }
    bool AskAll() override {
        // The second look comes after the dialog, during which the new entity may have been lost.
        if (!ask(window.hwnd, *FindNew(), open) || !FindNew()) return false;
        const auto& text = GetNew<QmDbStyledText>();
        // Reached only once the dialog is accepted; a cancelled one leaves the values of the text
        // before.
        last.clear();
        for (const auto& [id, by_style] : kept) {
            auto& value = last.emplace_back(id, QmPropExchange()).second;
            text.GetTypedProp(id, value);
            // Stores the number that was in effect instead of the 0. With a text height of 0 and a
            // style height of 2.5, the next text begins with 2.5, even if the style has changed by
            // then.
            if (by_style && value.real == 0 && text.style) value.real = text.style->*by_style;
        }
        return true;
    }

    bool HasLast() const { return !last.empty(); }

private:
    DgNewText* const ask;
    // A span doesn't own what it shows, so the tables given to the constructor must outlive the
    // command. They are constants for that reason.
    const std::span<const Kept> kept;
    std::vector<std::pair<int32_t, QmPropExchange>> last;
};

/* One line. */

class TextLine : public NewText {
public:
    TextLine(QmWindow& window, QmEntType type, DgNewText* ask, std::span<const Kept> kept,
             std::span<const QmCmdStep> steps = Steps)
        : NewText(window, type, steps, ask, kept) {}

protected:
    // The number of steps is needed here, because the default argument above turns the table into
    // a span before it is defined.
    static const QmCmdStep Steps[3];

    QmDbTextLine& GetText() const { return GetNew<QmDbTextLine>(); }

    bool AskAll() override {
        if (!NewText::AskAll()) return false;
        QmDbTextLine& text = GetText();
        // Between two points it begins as long as it is.
        if (const int32_t alignment = text.GetValue().alignment; text.IsBetweenPoints()) {
            text.SetAlign(AlignLeft);
            text.Update();
            text.SetAlign(alignment);
        }
        return true;
    }
    CGePoint GetPlace() const override { return GetText().GetValue().position; }

    /* If there is a second point, it comes along. */

    bool SetPosition(const CGePoint& at) {
        QmDbTextLine& text = GetText();
        // The way must be taken from the old position. From (2,1) to (5,5) the text moves by (3,4)
        // along with its second point; if the position were set first, the difference would be
        // zero and the second point would stay behind.
        text.Move(at - text.GetValue().position);
        text.SetPosition(at);
        return true;
    }
    bool SetHeight(double height) { return GetText().SetHeight(height); }
    bool SetAngle(double angle) {
        QmDbTextLine& text = GetText();
        // Turns by the difference, about the position: from 30 to 90 that is 60. As with the
        // position, the old value must still be there when the difference is taken.
        text.Rotate(text.GetValue().position, angle - text.GetValue().rotation);
        text.SetAngle(angle);
        return true;
    }
};

// Each step belongs to a value that the dialog can leave open. Enter at the height or the angle
// keeps the one that the text has already.
const QmCmdStep TextLine::Steps[] = {
    {ForOpen(PlaceOnScreen), u"TEXT_POINT", &TextLine::SetPosition},
    QmCmdStep(ForOpen(SizeOnScreen), u"TEXT_HEIGHT", AskLength, &TextLine::SetHeight, 0).OrEnter(&TextLine::Keep),
    QmCmdStep(ForOpen(TurnOnScreen), u"TEXT_ANGLE", AskDirection, &TextLine::SetAngle, 0).OrEnter(&TextLine::Keep),
};

// Prepare puts the values back in the order of this table.
constexpr NewText::Kept OfText[] = {{3402},
                                    {3411, &QmDbTextStyle::height},
                                    {3413},
                                    {3405},
                                    {3412, &QmDbTextStyle::width_factor},
                                    {3414, &QmDbTextStyle::oblique},
                                    {3421},
                                    {3422}};
constexpr NewText::Kept OfTextWin[] = {{3432}, {3438, &QmDbTextStyle::height},      {3439}, {3443},
                                       {3435}, {3442, &QmDbTextStyle::width_factor}};

/// The system has only fonts with outlines.
class TextWin : public TextLine {
public:
    explicit TextWin(QmWindow& window) : TextLine(window, EntTextWin, DgTextWin, OfTextWin) {}

    bool Start(int32_t parameter) override {
        const QmDbTextStyle* const style = window.GetDrawing()->text_styles->GetActive();
        // Tests the style and its font for null before looking at the font, and refuses before a
        // new entity is begun.
        if (style && style->font && style->font->is_truetype) return TextLine::Start(parameter);
        ViewWndAsk(window, KwTranslate(u"TEXT_NOTTFONT"), MB_ICONERROR);
        return false;
    }

private:
    bool AskAll() override {
        if (!TextLine::AskAll()) return false;
        // What the mouse shows are no pixels.
        if (FindNew() && open & SizeOnScreen) GetNew<QmDbTextWin>().SetLabel(false);
        return true;
    }
};

/// The definition of an attribute. It does not begin as its style says.
class AttDef : public TextLine {
public:
    // Steps is the table of this class here; it hides the one of TextLine, which asks for height
    // and angle too.
    explicit AttDef(QmWindow& window) : TextLine(window, EntAttrib, DgAttDef, Values, Steps) {
        left_to_screen = PlaceOnScreen;
    }

private:
    // None has a value of the style behind it, so a 0 that was entered is kept as 0.
    static constexpr Kept Values[] = {{3510}, {3512}, {3506}, {3511}, {3513}};
    static const QmCmdStep Steps[1];

    void Prepare() override {
        TextLine::Prepare();
        // The fixed values below serve only until a definition has been accepted. After that the
        // kept ones are in place already and must not be overwritten.
        if (HasLast() || !FindNew()) return;
        auto& text = GetNew<QmDbText>();
        text.SetHeight(3);
        text.SetAngle(0);
        text.SetAlign(AlignLeft);
        text.SetWidthFactor(1);
        text.SetOblique(0);
    }
    /// Who once gives the place in numbers points at the next one again.
    void Remember(uint32_t) override {}
};

const QmCmdStep AttDef::Steps[] = {{ForOpen(PlaceOnScreen), u"ATT_POINT", &AttDef::SetPosition}};

/* Along a circle. */

class ArcText : public NewText {
public:
    explicit ArcText(QmWindow& window);

private:
    static constexpr Kept Values[] = {
        {3482}, {3487}, {3488}, {3492, &QmDbTextStyle::height}, {3495}, {3491}, {3493, &QmDbTextStyle::width_factor}};
    static const QmCmdStep Steps[];

    QmDbArcText& GetText() const { return GetNew<QmDbArcText>(); }
    /// The height is measured from the circle.
    CGePoint GetPlace() const override {
        // While the radius or the angle is open, the centre is the point to measure from. When
        // both are settled, it is the position on the arc.
        return open & (SizeOnScreen | TurnOnScreen) ? GetText().GetValue().center : GetText().GetPositionPoint();
    }

    // The comma drops the result of the call and reports success, so any centre is taken.
    bool SetCenter(const CGePoint& at) { return GetText().SetCenter(at), true; }
    bool SetRadius(double radius) { return GetText().SetRadius(radius); }
    bool SetAngle(double angle) { return GetText().SetAngle(angle), true; }
    bool SetHeight(double height) { return GetText().SetHeight(height); }
    /// One click shows both.
    bool SetPosition(const CGePoint& at) {
        QmDbArcText& text = GetText();
        const CGePoint center = text.GetValue().center;
        // The direction from the centre gives the angle and the distance gives the radius: with
        // the centre at (0,0), a click at (3,4) makes a radius of 5. Only the radius can be
        // refused.
        text.SetAngle(GeAngleOfLine(center, at));
        return text.SetRadius(GeDistance(center, at));
    }
};

// One step takes radius and angle from a single click; the others ask for one value each, as a
// number or by a point.
const QmCmdStep ArcText::Steps[] = {
    {ForOpen(PlaceOnScreen), u"ATEXT_CENTER", &ArcText::SetCenter},
    {ForOpen(SizeOnScreen | TurnOnScreen), u"ATEXT_RADANG", &ArcText::SetPosition},
    QmCmdStep(ForOpen(SizeOnScreen), u"ATEXT_RADIUS", AskLength, &ArcText::SetRadius, 0).OrEnter(&ArcText::Keep),
    QmCmdStep(ForOpen(TurnOnScreen), u"ATEXT_ANGLE", AskDirection, &ArcText::SetAngle, 0).OrEnter(&ArcText::Keep),
    QmCmdStep(ForOpen(HeightOnScreen), u"ATEXT_HEIGHT", AskLength, &ArcText::SetHeight, 0).OrEnter(&ArcText::Keep),
};

ArcText::ArcText(QmWindow& window) : NewText(window, EntArcText, Steps, DgArcText, Values) {}

}  // namespace

// A plain text needs no class of its own: the type, the dialog and the table of kept values make
// the difference.
QmCommand* CmdMakeText(QmWindow& window) { return new TextLine(window, EntText, DgText, OfText); }
QmCommand* CmdMakeAttDef(QmWindow& window) { return new AttDef(window); }
QmCommand* CmdMakeArcText(QmWindow& window) { return new ArcText(window); }
QmCommand* CmdMakeTextWin(QmWindow& window) { return new TextWin(window); }
