// questions.cpp: questions with the answers prepared for them, and the focus while somebody answers.
#include "platform/windows/questions.h"

#include "platform/system/utf.h"
#include "platform/windows/input.h"
#include "platform/windows/window_tree.h"

#include <charconv>
#include <deque>

namespace {

// Keeps two queues in one shared record: answers prepared ahead of time, and the questions that
// were asked. Ask notes a question and then takes the oldest answer of the same kind, so
// DriveAnswer has to come before the question it is meant for. DriveAsked hands the noted
// questions back, oldest first. ModalFocus takes the activation away while a dialog is up and
// returns it once.
struct Prepared {
    int kind;
    Answer answer;
};

struct Asked {
    int kind, number;
    HWND owner;
    std::u16string title, text;
};

struct Questions {
    std::deque<Prepared> answers;
    std::deque<Asked> asked;
    Asked last{};  ///< whose texts the caller of DriveAsked reads
};

Questions& GetQuestions() {
    static Questions& questions = *new Questions;
    return questions;
}

}  // namespace

Answer Ask(int kind, int number, HWND owner, std::u16string_view title, std::u16string_view text) {
    std::deque<Asked>& asked = GetQuestions().asked;
    // Most hosts never look at them.
    constexpr size_t most = 1000;
    // The 1001st question pushes out the first, so the queue stays bounded when nobody reads it.
    if (asked.size() == most) asked.pop_front();
    asked.push_back({kind, number, owner, std::u16string(title), std::u16string(text)});
    return TakeAnswer(kind);
}

Answer TakeAnswer(int kind) {
    Questions& questions = GetQuestions();
    for (auto prepared = questions.answers.begin(); prepared != questions.answers.end(); ++prepared) {
        if (prepared->kind != kind) continue;
        const Answer answer = std::move(prepared->answer);
        questions.answers.erase(prepared);
        return answer;
    }
    // Here prepared stays false, which tells the caller that nobody answered.
    return {};
}

void ResetQuestions() { GetQuestions() = {}; }

void DriveAnswer(int kind, int result, const WCHAR* text) {
    GetQuestions().answers.push_back({kind, {result, text ? text : u"", true}});
}

BOOL DriveAsked(QUESTION* question) {
    Questions& questions = GetQuestions();
    if (questions.asked.empty()) return false;
    // The texts handed out point into last, so they hold until the next question is fetched or
    // ResetQuestions runs.
    Asked& last = questions.last = std::move(questions.asked.front());
    questions.asked.pop_front();
    *question = {last.kind, last.number, last.owner, last.title.c_str(), last.text.c_str()};
    return true;
}

std::u16string ToDecimal(intptr_t id) {
    // The longest 64-bit number takes 20 characters, the sign included.
    char digits[24];
    return ToUtf16({digits, std::to_chars(digits, std::end(digits), id).ptr});
}

ModalFocus::ModalFocus(HWND owner) : focus(GetFocus()), owner(owner ? owner : GetActiveWindow()) {
    ActivateWindow(nullptr);
}

void ModalFocus::GiveBack() {
    // The destructor calls this too, so a second call must do nothing.
    if (std::exchange(is_given, true)) return;
    if (IsWindow(focus)) SetFocus(focus);
    if (IsWindow(focus) && GetFocus() == focus) return;
    WindowRecord* const record = FindWindowRecord(owner);
    ActivateWindow(record ? GetTopLevel(record)->handle : nullptr);
}
