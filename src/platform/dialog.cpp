// dialog.cpp: message boxes and file dialogs. None is shown yet: each notes what it was asked and gives the answer
// prepared for it, or counts as cancelled.
#include "platform/dialog.h"

#include "platform/input.h"

#include <deque>

namespace {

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
    // The oldest first; each stays until DriveAsked fetches it or ResetQuestions drops it.
    std::deque<Asked> asked;
    Asked last{};  ///< whose texts the caller of DriveAsked reads
};

Questions& GetQuestions() {
    static Questions& questions = *new Questions;
    return questions;
}

/// The file proposed, then a line for each type: name, tab, pattern.
std::u16string Describe(const OPENFILENAMEW& dialog) {
    std::u16string text = dialog.lpstrFile;
    // "All\0*.*\0\0" gives the name "All" and the pattern "*.*"; `at` then stands on the last 0,
    // which ends the loop. A null filter adds no lines.
    for (const char16_t* at = dialog.lpstrFilter; at && *at;) {
        const std::u16string_view name = at, pattern = at + name.size() + 1;
        (text += u'\n').append(name).append(u"\t").append(pattern);
        at = pattern.data() + pattern.size() + 1;
    }
    return text;
}

BOOL AskFile(int kind, OPENFILENAMEW* dialog) {
    // Without a buffer for the name nothing is asked, and no prepared answer is used up.
    if (!dialog || !dialog->lpstrFile || !dialog->nMaxFile) return false;
    // Lives until the function returns, so each way out gives the focus back.
    const ModalFocus focus(dialog->hwndOwner);
    const Answer answer = Ask(kind, static_cast<int>(dialog->Flags), dialog->hwndOwner,
                              dialog->lpstrTitle ? dialog->lpstrTitle : u"", Describe(*dialog));
    // The name and its closing 0 must fit: with an nMaxFile of 260, 259 characters pass and 260
    // count as cancelled. The buffer then keeps what it had.
    if (answer.text.empty() || answer.text.size() >= dialog->nMaxFile) return false;
    dialog->lpstrFile[answer.text.copy(dialog->lpstrFile, dialog->nMaxFile - 1)] = 0;
    // For files the result is the chosen type, counted from 1; 0 leaves the caller's choice.
    if (answer.result > 0) dialog->nFilterIndex = answer.result;
    return true;
}

}  // namespace

Answer Ask(int kind, int number, HWND owner, std::u16string_view title, std::u16string_view text) {
    Questions& questions = GetQuestions();
    questions.asked.push_back({kind, number, owner, std::u16string(title), std::u16string(text)});
    // The oldest answer of the same kind is used up. Those of other kinds keep their places for
    // later questions.
    for (auto prepared = questions.answers.begin(); prepared != questions.answers.end(); ++prepared) {
        if (prepared->kind != kind) continue;
        // Taken out first, as erase destroys the element.
        const Answer answer = std::move(prepared->answer);
        questions.answers.erase(prepared);
        return answer;
    }
    return {};
}

// Also drops the texts that the last DriveAsked gave out, so its pointers end here.
void ResetQuestions() { GetQuestions() = {}; }

void DriveAnswer(int kind, int result, const WCHAR* text) {
    GetQuestions().answers.push_back({kind, {result, text ? text : u"", true}});
}

BOOL DriveAsked(QUESTION* question) {
    Questions& questions = GetQuestions();
    if (questions.asked.empty()) return false;
    // Kept here because the caller gets bare pointers into these strings. They hold until the next
    // question is fetched.
    Asked& last = questions.last = std::move(questions.asked.front());
    questions.asked.pop_front();
    *question = {last.kind, last.number, last.owner, last.title.c_str(), last.text.c_str()};
    return true;
}

// Without an owner, the window active now is the one to return to.
ModalFocus::ModalFocus(HWND owner) : before(owner ? owner : GetActiveWindow()) { ActivateWindow(nullptr); }

// The owner may be a child, so this climbs to the outermost parent and activates that.
ModalFocus::~ModalFocus() {
    while (const HWND parent = GetParent(before)) before = parent;
    ActivateWindow(before);
}

int MessageBoxW(HWND owner, const char16_t* text, const char16_t* caption, UINT type) {
    const ModalFocus focus(owner);
    const Answer answer = Ask(ASK_MESSAGE, static_cast<int>(type), owner, caption ? caption : u"", text ? text : u"");
    if (answer.prepared) return answer.result;
    // A box without a Cancel button is left by its last one.
    const UINT buttons = type & 15;
    return buttons == MB_OK ? IDOK : buttons == MB_YESNO ? IDNO : IDCANCEL;
}

BOOL GetOpenFileNameW(OPENFILENAMEW* dialog) { return AskFile(ASK_OPEN_FILE, dialog); }

BOOL GetSaveFileNameW(OPENFILENAMEW* dialog) { return AskFile(ASK_SAVE_FILE, dialog); }
