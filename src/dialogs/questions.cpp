/*
 * Puts a yes-or-no question that may come up many times during one piece of work, and lets one
 * answer settle the rest. DgAskForEach keeps its memory in the caller's int, so the caller decides
 * how long an answer to all holds. For the reload of blocks that int is a static one, which lasts
 * over many calls until DgForgetBlockReload sets it back.
 */
#include "dialogs/questions.h"

#include "database/block_table.h"
#include "dialogs/dialog.h"
#include "foundation/language.h"

/// What was pressed; anything else is a no.
enum : int { AnswerYes = 902, AnswerYesToAll = 903, AnswerNo = 904, AnswerNoToAll = 905 };

bool DgAskForEach(int& answer, HWND owner, std::u16string_view title, std::u16string_view question) {
    using enum ControlKind;
    // With 903 the result is true and with 905 false, both without a dialog; 902 and 904 hold for
    // one question, so the next call asks again.
    if (answer == AnswerYesToAll || answer == AnswerNoToAll) return answer == AnswerYesToAll;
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
    answer = DgRun(table, asked, owner, nullptr, {std::u16string(title), {}});
    return answer == AnswerYes || answer == AnswerYesToAll;
}

/// The last answer, until all blocks of a copy are there.
static int reload_answer;

bool DgAskBlockReload(HWND window, const std::u16string& name) {
    return DgAskForEach(reload_answer, window, KwTranslate(u"DG_BLF_RELOAD"),
                        KwTranslateFormat(u"DG_BLF_EXIST", u'"' + name + u'"'));
}

// 0 is neither of the answers to all, so the next DgAskBlockReload shows its question again.
void DgForgetBlockReload() { reload_answer = 0; }
