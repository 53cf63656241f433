#include "platform/controls/edit_text.h"

#include "platform/system/utf.h"

#include <algorithm>

constexpr size_t MostSteps = 100;

/// Letters and digits, space, and signs: a word is made of one kind.
static int GetKind(char16_t unit) {
    if (unit == u' ' || unit == u'\t' || unit == u'\r' || unit == u'\n') return 0;
    return unit >= 0x80 || unit == u'_' || (unit >= u'0' && unit <= u'9') || ToLower(unit) != ToUpper(unit) ? 1 : 2;
}

void EditText::Set(std::u16string_view value) {
    text = value;
    caret = anchor = 0;
    steps.clear();
    typed_to = text.npos;
}

void EditText::Select(size_t from, size_t to) {
    anchor = std::min(from, text.size());
    caret = std::min(to, text.size());
    typed_to = text.npos;
}

void EditText::Replace(std::u16string_view value, bool is_typed) {
    const size_t first = GetFirst();
    if (!is_typed || typed_to != first || caret != anchor) {
        if (steps.size() == MostSteps) steps.erase(steps.begin());
        steps.push_back({text, caret, anchor});
    }
    text.replace(first, GetLast() - first, value);
    caret = anchor = first + value.size();
    typed_to = is_typed ? caret : text.npos;
}

bool EditText::Undo() {
    if (steps.empty()) return false;
    text = std::move(steps.back().text);
    Select(steps.back().anchor, steps.back().caret);
    steps.pop_back();
    return true;
}

size_t EditText::GetNext(size_t at) const {
    if (at >= text.size()) return text.size();
    const std::u16string_view next = std::u16string_view(text).substr(at, 2);
    const bool pair = next == u"\r\n" || (next.size() == 2 && IsHighSurrogate(next[0]) && IsLowSurrogate(next[1]));
    return at + (pair ? 2 : 1);
}

size_t EditText::GetPrevious(size_t at) const {
    if (at < 2) return 0;
    return GetNext(at - 2) == at ? at - 2 : at - 1;
}

size_t EditText::GetNextWord(size_t at) const {
    if (at >= text.size()) return text.size();
    const int kind = GetKind(text[at]);
    while (at < text.size() && GetKind(text[at]) == kind) ++at;
    while (at < text.size() && GetKind(text[at]) == 0) ++at;
    return at;
}

size_t EditText::GetWordStart(size_t at) const {
    while (at && GetKind(text[at - 1]) == 0) --at;
    const int kind = at ? GetKind(text[at - 1]) : 0;
    while (at && GetKind(text[at - 1]) == kind) --at;
    return at;
}

void EditText::SelectWord(size_t at) {
    const size_t begin = GetWordStart(GetNext(at));
    size_t end = begin;
    while (end < text.size() && GetKind(text[end]) == GetKind(text[begin])) ++end;
    Select(begin, end);
}
