// questions.h: what the user is asked, the answers prepared for it, and where the focus is meanwhile.
#pragma once

#include "morvelant_windows.h"

#include <optional>
#include <string>
#include <string_view>

struct Answer {
    int result = 0;
    std::u16string text;
    bool prepared = false;  ///< else nobody answered
};

/// Notes the question and takes the oldest answer prepared for its kind.
Answer Ask(int kind, int number, HWND owner, std::u16string_view title, std::u16string_view text);
Answer TakeAnswer(int kind);
/// An id as questions and answers write it.
std::u16string ToDecimal(intptr_t id);

/// Drops questions and answers.
void ResetQuestions();

/// While a dialog or message box is up, the windows behind it have no focus. Afterwards it returns to the control that
/// had it, or else to the owner.
class ModalFocus {
public:
    explicit ModalFocus(HWND owner);
    ~ModalFocus() { GiveBack(); }
    ModalFocus(const ModalFocus&) = delete;
    void GiveBack();

private:
    HWND focus, owner;
    bool is_given = false;
};
