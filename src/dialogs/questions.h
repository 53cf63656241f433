// questions.h: questions that come up again and again while much is done at once.
#pragma once

#include "platform/window.h"

#include <string_view>

/// What was pressed; anything else is a no.
enum DgAnswer : int { AnswerYes = 902, AnswerYesToAll = 903, AnswerNo = 904, AnswerNoToAll = 905 };

/// Who asks remembers an answer to all.
int DgAskForEach(HWND owner, std::u16string_view title, std::u16string_view question);
