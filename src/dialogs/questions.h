// questions.h: questions that come up again and again while much is done at once.
#pragma once

#include "platform/windows/window.h"

#include <string_view>

/// Whether the user says yes. `answer` is 0 at first and remembers an answer to all, so that the next question for the
/// same work isn't asked.
bool DgAskForEach(int& answer, HWND owner, std::u16string_view title, std::u16string_view question);
