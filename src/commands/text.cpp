// text.cpp: TEXT, WTEXT, ATEXT and ATTDEF: a text from a dialog.
#include "commands/fill_in.h"
#include "commands/table.h"
#include "foundation/language.h"
#include "platform/dialog.h"
#include "text/text_line.h"

namespace {

/// Begins with some values of the last text that the user has accepted.
class NewText : public QmFillInCommand {
public:
    /// By their ids. Behind some stands what the style has in place of a 0.
    struct Kept {
        int32_t id;
        // Null where a 0 is to be kept as it is.
        double QmDbTextStyle::*by_style = nullptr;
    };

protected:
    NewText(QmWindow& window, QmEntType type, std::span<const QmCmdStep> steps, DgNewText* ask,
            std::span<const Kept> kept)
        : QmFillInCommand(window, type, steps), ask(ask), kept(kept) {}

    // The style comes first and the kept values go over it; the other way round the style could
    // replace them. On the first run nothing is kept yet and the style alone decides. The new text
    // is looked up again for each value, as it may be missing.
    void Prepare() override {
        GetNew<QmDbStyledText>().TakeStyle();
        for (const auto& [id, value] : last)
            if (QmDbEntity* const text = FindNew()) text->PutTypedProp(id, value);
    }
    // False when the user cancels or when the new text is gone after the dialog. In both cases the
    // values kept from the text before stay as they were.
    bool AskAll() override {
        if (!ask(window.hwnd, *FindNew(), open) || !FindNew()) return false;
        const auto& text = GetNew<QmDbStyledText>();
        last.clear();
        for (const auto& [id, by_style] : kept) {
            auto& value = last.emplace_back(id, QmPropExchange()).second;
            text.GetTypedProp(id, value);
            // A 0 here means that the style decides, and what it decides is kept as a number. With
            // a style height of 2.5, a text of height 0 leaves 2.5 in the list, and the next text
            // begins with 2.5 even if it has another style.
            if (by_style && value.real == 0 && text.style) value.real = text.style->*by_style;
        }
        return true;
    }

private:
    DgNewText* const ask;
    const std::span<const Kept> kept;
    // Lives as long as the command object, so it carries over from one run to the next. Its order
    // is that of the kept list.
    std::vector<std::pair<int32_t, QmPropExchange>> last;
};

/* One line. */

class TextLine : public NewText {
public:
    TextLine(QmWindow& window, QmEntType type, DgNewText* ask, std::span<const Kept> kept);

protected:
    static const QmCmdStep Steps[];

    QmDbTextLine& GetText() const { return GetNew<QmDbTextLine>(); }

    bool AskAll() override {
        if (!NewText::AskAll()) return false;
        // Between two points it begins as long as it is.
        if (const int32_t alignment = GetText().GetValue().alignment; GetText().IsBetweenPoints()) {
            // The alignment was read above, before this line replaces it. Update has to run while
            // the text is aligned left; after that the user's alignment is put back.
            GetText().SetAlign(AlignLeft);
            GetText().Update();
            GetText().SetAlign(alignment);
        }
        return true;
    }
    CGePoint GetPlace() const override { return GetText().GetValue().position; }

    /* If there is a second point, it comes along. */

    void SetPosition(const CGePoint& at) {
        // Moves by the difference, so that a second point keeps its distance: from (2,3) to (10,5)
        // both go by (8,2). GetPlace has to be read before SetPosition changes it.
        GetText().Move(at - GetPlace());
        GetText().SetPosition(at);
    }
    bool SetPoint(const CGePoint& at) { return SetPosition(at), true; }
    bool SetHeight(double height) { return GetText().SetHeight(height); }
    bool SetAngle(double angle) {
        // Turns by the difference about the first point, which takes the second along: from 0.5 to
        // 0.75 it turns by 0.25. The old rotation has to be read before SetAngle writes the new
        // one.
        GetText().Rotate(GetPlace(), angle - GetText().GetValue().rotation);
        GetText().SetAngle(angle);
        return true;
    }
};

const QmCmdStep TextLine::Steps[] = {
    {ForOpen(PlaceOnScreen), u"TEXT_POINT", &TextLine::SetPoint},
    {ForOpen(SizeOnScreen), u"TEXT_HEIGHT", AskLength, &TextLine::SetHeight, 0},
    {ForOpen(TurnOnScreen), u"TEXT_ANGLE", AskDirection, &TextLine::SetAngle, 0},
};

// Stands below the steps because the size of the array is not known before they are defined, and
// the span needs it.
TextLine::TextLine(QmWindow& window, QmEntType type, DgNewText* ask, std::span<const Kept> kept)
    : NewText(window, type, Steps, ask, kept) {}

// An entry with a member pointer is one where the style can stand in for a 0; the rest are kept
// just as the text has them. Prepare puts them back in this order.
constexpr NewText::Kept OfText[] = {{3402},
                                    {3411, &QmDbTextStyle::height},
                                    {3413},
                                    {3405},
                                    {3412, &QmDbTextStyle::width_factor},
                                    {3414, &QmDbTextStyle::oblique},
                                    {3421},
                                    {3422}};
constexpr NewText::Kept OfTextWin[] = {
    {3432}, {3438, &QmDbTextStyle::height}, {3443}, {3435}, {3442, &QmDbTextStyle::width_factor}};

/// The system has only fonts with outlines.
class TextWin : public TextLine {
public:
    explicit TextWin(QmWindow& window) : TextLine(window, EntTextWin, DgTextWin, OfTextWin) {}

    // Looks at the active style before anything is made or asked. No style, a style without a font
    // and a font that is not TrueType all end in the same message, and the command does not start.
    bool Start(int32_t parameter) override {
        const QmDbTextStyle* const style = window.GetDrawing()->text_styles->GetActive();
        if (style && style->font && style->font->is_truetype) return TextLine::Start(parameter);
        ViewWndAsk(window, KwTranslate(u"TEXT_NOTTFONT"), MB_ICONERROR);
        return false;
    }
};

}  // namespace

QmCommand* CmdMakeText(QmWindow& window) { return new TextLine(window, EntText, DgText, OfText); }
QmCommand* CmdMakeTextWin(QmWindow& window) { return new TextWin(window); }
