#include "dialogs/questions.h"

#include "database/block_table.h"
#include "dialogs/dialog.h"
#include "foundation/language.h"

int DgAskForEach(HWND owner, std::u16string_view title, std::u16string_view question) {
    using enum ControlKind;
    struct Question {
        std::u16string text;
    };
    static const DgTable<Question> table({.number = 27901, .has_own_buttons = true, .place = DgFrame::OnOwner},
                                         {{Label, 101, &Question::text},
                                          {DefaultButton, AnswerYes, u"DG_YES"},
                                          {Button, AnswerYesToAll, u"DG_YESTOALL"},
                                          {Button, AnswerNo, u"DG_NO"},
                                          {Button, AnswerNoToAll, u"DG_NOTOALL"}});
    Question asked{std::u16string(question)};
    return DgRun(table, asked, owner, nullptr, {std::u16string(title), {}});
}

/// The last answer, until all blocks of a copy are there.
static int reload_answer;

bool DgAskBlockReload(HWND window, const std::u16string& name) {
    if (reload_answer != AnswerYesToAll && reload_answer != AnswerNoToAll)
        reload_answer =
            DgAskForEach(window, KwTranslate(u"DG_BLF_RELOAD"), KwTranslateFormat(u"DG_BLF_EXIST", u'"' + name + u'"'));
    return reload_answer == AnswerYes || reload_answer == AnswerYesToAll;
}

void DgForgetBlockReload() { reload_answer = 0; }
