/*
 * Keeps the last error as a code and as a message of its own. KwGetErrorText prefers the message
 * and falls back to the fixed text for the code.
 */
#include "foundation/errors.h"

#include "foundation/text.h"

#include <iterator>

uint32_t LastErrorCode = ErrNone;

static constexpr size_t MessageSize = 256;
static char16_t LastErrorText[MessageSize];

// Indexed by LastErrorCode, so the order must follow the codes.
static constexpr std::u16string_view ErrorTexts[] = {
    u"",
    u"User cancelled operation",
    u"Wrong type of object",
    u"Wrong filename",
    u"Load error",
    u"Save error",
    u"String tag is not found",
    u"Unresolved block reference",
    u"Unresolved view reference",
    u"Unresolved hatch assoc",
    u"Can't select Model space block for Paper view",
    u"Can't select Paper space block for Model view",
    u"Not enough memory",
};

// Null or an empty message clears the old one, and the code counts again.
void KwSetFileError(const char16_t* message) { CopyText(LastErrorText, message ? message : u""); }

const char16_t* KwGetErrorText() {
    // Outlives the call, but the next call overwrites it.
    static char16_t answer[MessageSize];
    if (LastErrorText[0])
        CopyText(answer, LastErrorText);
    else
        CopyText(answer, LastErrorCode < std::size(ErrorTexts) ? ErrorTexts[LastErrorCode] : u"");
    return answer;
}
