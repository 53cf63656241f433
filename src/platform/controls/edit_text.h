// edit_text.h: a text while it is typed: the caret, what is selected, and the steps back.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

class EditText {
public:
    const std::u16string& Get() const { return text; }
    /// Forgets all steps; the caret stands at the beginning.
    void Set(std::u16string_view value);

    size_t caret = 0, anchor = 0;  ///< the selection reaches from one to the other
    size_t GetFirst() const { return std::min(caret, anchor); }
    size_t GetLast() const { return std::max(caret, anchor); }
    std::u16string_view GetSelected() const {
        return std::u16string_view(text).substr(GetFirst(), GetLast() - GetFirst());
    }
    void Select(size_t from, size_t to);

    /// Puts a text in place of the selection. Letters typed one after the other are one step back.
    void Replace(std::u16string_view value, bool is_typed = false);
    bool Undo();

    /// The place behind the next letter, or before the one before. A line end and a pair of surrogates are one letter.
    size_t GetNext(size_t at) const;
    size_t GetPrevious(size_t at) const;
    /// Where the next word begins, and the one before or around.
    size_t GetNextWord(size_t at) const;
    size_t GetWordStart(size_t at) const;
    /// The one that holds the letter at a place.
    void SelectWord(size_t at);

private:
    struct Step {
        std::u16string text;
        size_t caret, anchor;
    };

    std::u16string text;
    std::vector<Step> steps;
    size_t typed_to = std::u16string::npos;  ///< behind the last letter typed
};
