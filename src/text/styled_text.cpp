/*
 * Turns written text with its control codes into the characters that are shown, and keeps the
 * style and string that texts share. `ExpandCodes` walks the string and hands codes to helpers
 * that append to `out` and answer how many characters they took, where 0 means that it was no
 * code. The codes stay in `text` and are expanded anew from it. The setters store a value and call
 * `Edited` with the number from the kind's `GetIds`, which marks the layout as stale. The property
 * formats at the end show and parse such values.
 */
#include "text/styled_text.h"

#include "fonts/code_page.h"
#include "foundation/language.h"
#include "foundation/stream.h"
#include "foundation/units.h"

#include <algorithm>

// Only the style's pointer is taken here. Its height, angle and so on arrive with `TakeStyle`,
// which is pure virtual in this class and so cannot be called from this constructor.
QmDbStyledText::QmDbStyledText(QmDbBlock* block, QmEntType type, uint64_t id)
    : QmDbEntity(block, type, id), style(block->drawing->text_styles->GetActive()) {}

/* Control codes. */

static int GetDigit(char16_t c, int base) {
    const int digit = GetHexDigit(c);
    // A digit too large for the base counts as none: `A` is 10, so it passes with base 16 and
    // gives -1 with base 10.
    return digit < base ? digit : -1;
}

/// The number at the front of the text, up to the first character that is no digit; -1 when there is none.
static int GetNumber(std::u16string_view text, size_t count, int base) {
    // Starting at -1 tells "no digit at all" from a written zero. The first digit lifts it to 0:
    // "065" runs through 0, 6 and 65.
    int number = -1;
    for (const char16_t c : text.substr(0, count)) {
        const int digit = GetDigit(c, base);
        if (digit < 0) break;
        number = std::max(number, 0) * base + digit;
    }
    return number;
}

// `code[2]` is read unchecked, so the caller has to make sure of three characters. Nothing is
// appended when the answer is 0.
size_t TxtExpandPercent(std::u16string_view code, std::u16string& out) {
    switch (code[2]) {
        case u'%':
            out += u'%';
            return 3;
        case u'c':
        case u'C':
            out += u'\u2205';
            return 3;
        case u'd':
        case u'D':
            out += u'\u00B0';
            return 3;
        case u'p':
        case u'P':
            out += u'\u00B1';
            return 3;
        // Lines above and below are not drawn.
        case u'o':
        case u'O':
        case u'u':
        case u'U':
            return 3;
    }
    const std::u16string_view digits = code.substr(2, 3);
    const auto is_digit = [](char16_t c) { return GetDigit(c, 10) >= 0; };
    // `substr` shortens at the end of the text, hence the test of the size before `digits[0]`. A
    // first digit above 2 could only lead beyond 255.
    if (digits.size() < 3 || digits[0] > u'2' || !std::all_of(digits.begin(), digits.end(), is_digit)) return 0;
    const int character = GetNumber(digits, 3, 10);
    // Turns away "%%000" and "%%256" to "%%299", which pass the test of the digits and then stay
    // in the text as written.
    if (character < 1 || character > 255) return 0;
    out += static_cast<char16_t>(character);
    return 5;
}

/// "\M+", a digit for the code page and the two bytes of the character.
static size_t ExpandBytes(std::u16string_view code, std::u16string& out) {
    constexpr int japanese = 13, simplified_chinese = 14, korean = 15, traditional_chinese = 16;
    const int digit = GetDigit(code[3], 10);
    const auto is_hex = [](char16_t c) { return GetDigit(c, 16) >= 0; };
    const std::u16string_view pair = code.substr(4, 4);
    // The caller has seen eight characters, so `pair` holds four. They are all checked before
    // anything is converted, so both calls of `GetNumber` below give 0 to 255.
    if (digit < 0 || !std::all_of(pair.begin(), pair.end(), is_hex)) return 0;
    // The digits do not follow the order of the pages: 1 gives 13, 3 and 4 give 15, 5 gives 14,
    // and the others, 0 among them, give 16.
    const int page = digit == 1                 ? japanese
                     : digit == 3 || digit == 4 ? korean
                     : digit == 5               ? simplified_chinese
                                                : traditional_chinese;
    const char bytes[] = {static_cast<char>(GetNumber(pair, 2, 16)),
                          static_cast<char>(GetNumber(pair.substr(2), 2, 16))};
    out += KwMultiByteToWide({bytes, 2}, page, 1);
    return 8;
}

std::u16string QmDbStyledText::ExpandCodes(std::u16string_view text) {
    std::u16string out;
    out.reserve(text.size());
    // Each pass takes at least one character, so the loop ends. What a code produced is not
    // scanned again: "%%%%c" gives a percent sign for the first three characters, and the
    // remaining "%c" is copied as it is.
    while (!text.empty()) {
        size_t used = 0;
        if (text.size() >= 3 && text.starts_with(u"%%")) {
            used = TxtExpandPercent(text, out);
        } else if (text.size() >= 7 && text.starts_with(u"\\U+")) {
            const int character = GetNumber(text.substr(3), 4, 16);
            // A code for 0 is taken but adds nothing, which keeps null characters out of the shown
            // text. Without a hex digit `character` is -1 and `used` stays 0.
            if (character > 0) out += static_cast<char16_t>(character);
            if (character >= 0) used = 7;
        } else if (text.size() >= 8 && text.starts_with(u"\\M+")) {
            used = ExpandBytes(text, out);
        }
        // Of something that is no code only the first character is copied, and the search goes on
        // at the second, where a real code may begin.
        if (!used) out += text[0];
        text.remove_prefix(std::max<size_t>(used, 1));
    }
    return out;
}

/* Style and text. */

std::u16string QmDbStyledText::CleanText(std::u16string_view value) {
    std::u16string text(value);
    // Control characters go before the cut, so the limit counts only characters that stay.
    std::erase_if(text, [](char16_t c) { return c < 32; });
    text.resize(CutText(text, MaxText).size());
    return text;
}

void QmDbStyledText::SetText(std::u16string_view value) {
    StoreText(value);
    Edited(GetIds().text);
}

bool QmDbStyledText::SetStyle(QmDbTextStyle* value) {
    // The lookups by serial and by name pass on what they find. A null is refused here, and the
    // text keeps the style it had.
    if (!value) return false;
    style = value;
    Edited(GetIds().style);
    return true;
}

bool QmDbStyledText::SetStyleBySerial(int32_t serial) {
    return SetStyle(block->drawing->text_styles->FindBySerial(serial));
}

bool QmDbStyledText::SetStyleByName(std::u16string_view name) {
    return SetStyle(block->drawing->text_styles->FindByName(name));
}

void QmDbStyledText::CopyText(const QmDbEntity& source) {
    // The cast is unchecked: `source` must be a styled text. The style is shared by pointer; for a
    // copy into another drawing `CopyRefs` looks up the target's own.
    const auto& other = static_cast<const QmDbStyledText&>(source);
    style = other.style;
    text = other.text;
}

void QmDbStyledText::CopyRefs(const QmDbEntity& source, QmDrawing& target) {
    const QmDbTextStyle* original = static_cast<const QmDbStyledText&>(source).style;
    // Starts from the source's style, not from this text's, and ends with a record of the target's
    // table, so that no pointer leads into the other drawing.
    style = original ? target.text_styles->FindOrCopy(*original) : nullptr;
    if (!style) style = target.text_styles->GetFirst();
}

void QmDbStyledText::ForEachRecord(const std::function<void(QmDbTableRecord*)>& visit) const { visit(style); }

void QmDbStyledText::ReadStyle(CKwStream& stream) {
    QmDbTextStyleTable& styles = *block->drawing->text_styles;
    const uint64_t style_id = stream.ReadId();
    // `WritePlacing` writes 0 for a text without a style, which comes back as the first style. An
    // unknown id leaves `style` null and the stream in error.
    style = style_id ? styles.FindRecord(style_id) : styles.GetFirst();
    if (!style) stream.SetError();
}

/* Rows. */

const QmPropFormat AsStyledLength = {
    PropEdit,
    [](const QmPropExchange& value, const QmPropOwner& owner) {
        return value.real == 0 ? std::u16string(KwTranslate(u"PROP_TEXT_BYSTYLE")) : AsLength.print(value, owner);
    },
    ParseLike<AsLength>,
};

const QmPropFormat AsOblique = {
    PropEdit,
    [](const QmPropExchange& value, const QmPropOwner& owner) {
        return value.real == 0 ? AsStyledLength.print(value, owner) : KwFormatFloat(value.real * 180 / Pi, 2);
    },
    [](std::u16string_view text, const QmPropOwner& owner, QmPropExchange& value) {
        // Rows speak degrees, the value is in radians: a typed 30 becomes about 0.5236. The
        // conversion runs even if parsing failed, so the answer decides whether `value` counts.
        const bool is_number = AsReal.parse(text, owner, value);
        value.real *= Pi / 180;
        return is_number;
    },
};

// The place in the list is the alignment's code. The two nulls stand at 9 and 10 and keep the last
// two names at `AlignAligned` = 11 and `AlignFit` = 12.
static constexpr const char16_t* Alignments[] = {u"PROP_TEXT_LEFBOT",
                                                 u"PROP_TEXT_CENBOT",
                                                 u"PROP_TEXT_RIGBOT",
                                                 u"PROP_TEXT_LEFCEN",
                                                 u"PROP_TEXT_CENTER",
                                                 u"PROP_TEXT_RIGCEN",
                                                 u"PROP_TEXT_LEFTOP",
                                                 u"PROP_TEXT_CENTOP",
                                                 u"PROP_TEXT_RIGTOP",
                                                 nullptr,
                                                 nullptr,
                                                 u"PROP_TEXT_ALIGNED",
                                                 u"PROP_TEXT_FIT"};
const QmPropFormat AsTextAlign = {
    .kind = PropList,
    .print = PrintLike<AsWhole>,
    .parse = ParseLike<AsWhole>,
    .list =
        [](QmPropDesc& row, const QmPropOwner& owner) {
            // Only a line of drawn letters can stand between two points.
            const bool fits = owner.entity->kind == EntText || owner.entity->kind == EntAttrib;
            for (int32_t code = 0; code <= 12; ++code)
                if (DbIsAlignment(code) && (code <= 8 || fits)) row.AddChoice(code);
        },
    .name = NameByKey<Alignments>,
};
