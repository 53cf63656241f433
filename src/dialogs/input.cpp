// input.cpp: dialogs that ask for a text, a value or a size.
#include "commands/dialogs.h"
#include "dialogs/dialog.h"
#include "foundation/language.h"

using enum ControlKind;

bool DgInputValue(HWND parent, POINT at, std::u16string_view title, std::u16string_view prompt, std::u16string& text,
                  size_t most) {
    struct Question {
        std::u16string prompt, answer;
    };
    static const DgTable<Question> table(
        {.number = 1971, .place = DgFrame::OnOwner},
        {{Label, 101, &Question::prompt}, {Edit, 102, &Question::answer, Below, Wide, SIZE{40, 0}}});
    Question question{std::u16string(prompt), std::u16string(CutText(text, most))};
    DgOpening opening{std::u16string(title), {}};
    if (at.x >= 0 && at.y >= 0) {
        ClientToScreen(parent, &at);
        opening.place = at;
    }
    if (!DgRun(table, question, parent, nullptr, opening)) return false;
    text = CutText(question.answer, most);
    return true;
}

bool DgTextInput(HWND owner, std::u16string_view title, std::u16string& text, size_t most, bool has_lines) {
    struct Input {
        std::u16string text;
    };
    const DgTable<Input> table({.number = 1940},
                               {{Memo, 102, &Input::text, Wide, DgStyle{has_lines ? DWORD{ES_WANTRETURN} : 0}}});
    Input input{std::u16string(CutText(text, most))};
    if (!DgRun(table, input, owner, nullptr, {std::u16string(title), {}})) return false;
    text = CutText(input.text, most);
    return true;
}

bool DgInputSize(HWND owner, CGePoint& size, const CGePoint& previous) {
    struct Input {
        CGePoint size, previous;

        std::u16string DescribePrevious() const {
            return FormatText(u"%s : %s x %s", KwTranslate(u"DG_SIZE_PREV"), KwFormatFloat(previous.x, 5),
                              KwFormatFloat(previous.y, 5));
        }
    };
    static const DgTable<Input> table({.number = 1974, .title = u"DG_INPUTSIZE", .place = DgFrame::OnScreen},
                                      {{Label, 101, u"DG_SIZE_W"},
                                       {Edit, 102, AsReal, DgPart(&Input::size, &CGePoint::x)},
                                       {Label, 103, u"DG_SIZE_H"},
                                       {Edit, 104, AsReal, DgPart(&Input::size, &CGePoint::y)},
                                       {Label, 105, &Input::DescribePrevious}});
    Input input{size, previous};
    if (!DgRun(table, input, owner)) return false;
    size = input.size;
    return true;
}
