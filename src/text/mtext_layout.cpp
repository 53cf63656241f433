/*
 * Turns a string with backslash and percent codes into cells, each with its letter, look and
 * place. Reader sets all cells on one endless line, Wrap cuts that line into pieces, and Align
 * stacks them and shifts them to suit the alignment. The three must run in this order, as each
 * rewrites the places left by the one before. The results are relative to the position of the text
 * and know nothing of its rotation.
 */
#include "text/mtext_layout.h"

#include "database/text_style.h"
#include "fonts/registry.h"
#include "foundation/text.h"
#include "text/text_line.h"

#include <algorithm>

namespace {

/// Reads the text from left to right and makes the cells, all on one line.
class Reader {
public:
    Reader(std::u16string_view text, const QmMTextFormat& format, const QmDbTextStyle* style,
           std::vector<QmMTextCell>& cells)
        : text(text), cells(cells), spacing(format.char_spacing) {
        const auto choose = [&](double own, double QmDbTextStyle::*of_style) {
            // A value of 0 means that the style decides: an own height of 0 with a style of 2.5
            // gives 2.5. Without a style the 0 stays.
            return static_cast<float>(own == 0 && style ? style->*of_style : own);
        };
        base.height = choose(format.height, &QmDbTextStyle::height);
        base.width_factor = choose(format.width_factor, &QmDbTextStyle::width_factor);
        base.oblique = choose(format.oblique, &QmDbTextStyle::oblique);
        base.font = style ? style->font : nullptr;
        // `saved` is filled too, so that a closing brace without an opening one finds sensible
        // values.
        now = saved = base;
        height_before = base.height;
    }

    // Every way through the loop moves `at` on, so it ends: ReadPercent answers false when it has
    // used nothing, and the character is then added as a letter.
    void Read() {
        while (at < text.size()) {
            const char16_t c = text[at];
            const bool is_escaped = at > 0 && text[at - 1] == u'\\';
            if (c == u'{' && !is_escaped)
                BeginGroup();
            else if (c == u'}' && !is_escaped)
                EndGroup();
            else if (c == u'\\')
                ReadCode();
            else if (!ReadPercent())
                AddLetter(text[at++]);
        }
    }

private:
    // Only a view: the string must outlive the reader.
    const std::u16string_view text;
    std::vector<QmMTextCell>& cells;
    const double spacing;
    size_t at = 0;
    // Runs on over breaks without going back to 0. Wrap takes the start of each line off again.
    double pen = 0;
    /// The values that the next cell gets, those of the text, and those from before the group.
    QmMTextCell now, base, saved;
    /// From before the last change of height: fractions are placed by it.
    float height_before = 0;
    // Picks the row of places in ReadFraction. Stays until the next such code, even past the end
    // of a group.
    int stack_alignment = 0;

    void BeginGroup() {
        // There is one store only, so an inner group overwrites what an outer one saved.
        saved = now;
        ++at;
    }

    void EndGroup() {
        // Font, height, width factor and colour return to those of the whole text, not to those
        // before the group. Only the lines over and under the letters come from `saved`; the slant
        // stays as it is.
        now.font = base.font;
        now.height = base.height;
        now.width_factor = base.width_factor;
        now.color = 0;
        now.overline = saved.overline;
        now.underline = saved.underline;
        ++at;
    }

    QmMTextCell& AddCell(char16_t code) {
        // The reference holds only until the next cell is added, as the vector may move. The pen
        // is left where it is.
        QmMTextCell& cell = cells.emplace_back(now);
        cell.code = code;
        cell.x = pen;
        return cell;
    }

    QmMTextCell& AddLetter(char16_t code) {
        const QmGlyph& glyph = now.font ? now.font->GetShape(code) : QmGlyph::GetDefaultBox();
        QmMTextCell& cell = AddCell(code);
        // Glyphs are measured in units of the letter height, and so is the spacing. With height 5
        // and width factor 0.8 the scale is 4; an advance of 0.75 and a spacing of 0.25 then move
        // the pen by 4.
        const double scale = now.height * now.width_factor;
        cell.width = static_cast<float>(glyph.width * scale);
        cell.advance = static_cast<float>((glyph.advance + spacing) * scale);
        pen += cell.advance;
        return cell;
    }

    /// "%%d" and the like. Those that draw lines in other texts are none here.
    bool ReadPercent() {
        const std::u16string_view code = text.substr(at);
        // Codes for lines over or under the text are refused, and their characters appear as plain
        // letters.
        if (code.size() < 3 || !code.starts_with(u"%%") || std::u16string_view(u"oOuU").find(code[2]) != code.npos)
            return false;
        std::u16string character;
        const size_t used = TxtExpandPercent(code, character);
        if (used) AddLetter(character[0]);
        at += used;
        return used;
    }

    /// Up to a semicolon. Without one the reader goes on at what can't be part of it. An empty argument is none.
    std::u16string_view ReadArgument() {
        constexpr size_t most = 80;
        const size_t from = at;
        // "2.5;" gives "2.5" and leaves `at` behind the semicolon. "2\P" gives nothing and leaves
        // `at` on the backslash, so that the next code is still read.
        while (at < text.size() && at - from <= most && text[at] >= u' ' && text[at] != u'\\' && text[at] != u'{' &&
               text[at] != u'}')
            if (text[at++] == u';') return text.substr(from, at - 1 - from);
        return {};
    }

    /// Calls `put(value)` when the argument is a number.
    template <class Put>
    bool ReadNumber(Put put) {
        std::u16string_view argument = ReadArgument();
        const bool is_relative = argument.ends_with(u'x');
        if (is_relative) argument.remove_suffix(1);
        // The answer tells whether something was written, not whether it was a number or was
        // accepted. The code for the slant relies on this to tell an empty argument from a bad
        // one.
        const bool any = !argument.empty();
        double value;
        if (TakeFloat(argument, value)) put(value, is_relative);
        return any;
    }

    void ReadCode() {
        // A backslash at the very end is dropped.
        if (++at == text.size()) return;
        const char16_t code = text[at++];
        switch (code) {
            case u'\\':
            case u'{':
            case u'}':
                AddLetter(code);
                return;
            case u'~':
                AddLetter(QmMTextCell::HardBlank);
                return;
            case u'P':
                AddCell(QmMTextCell::Break);
                return;
            case u'p':
                // What it says of the paragraph is not known here.
                if (ReadArgument().empty()) AddCell(QmMTextCell::Break);
                return;
        }
        // Folds capitals onto small letters. The codes whose case matters, or which are no
        // letters, have been dealt with above.
        switch (code | 0x20) {
            case u'o':
                now.overline = !now.overline;
                return;
            case u'l':
                now.underline = !now.underline;
                return;
            case u'c':
                if (const std::u16string_view argument = ReadArgument(); !argument.empty()) {
                    const int32_t index = ParseInt(argument);
                    // 0 is what EndGroup sets too, and stands for no colour of its own here: 256
                    // becomes 0.
                    now.color = static_cast<uint8_t>(1 <= index && index <= 255 ? index : 0);
                }
                return;
            case u'f':
                if (const std::u16string_view argument = ReadArgument(); !argument.empty()) {
                    // Only the part before the first bar is the name; without a bar it is the
                    // whole argument. An unknown font falls back to that of the text.
                    QmFont* const font = TxtFindFont(argument.substr(0, argument.find(u'|')));
                    now.font = font ? font : base.font;
                }
                return;
            case u'h':
                ReadNumber([this](double value, bool is_relative) {
                    // "1.5x" at a height of 2.5 gives 3.75. A height that is no valid size changes
                    // neither field.
                    const double height = is_relative ? value * now.height : value;
                    if (!GeIsSize(height)) return;
                    // Must be kept before the new height is set. A fraction that follows is placed
                    // against these larger or smaller letters.
                    height_before = now.height;
                    now.height = static_cast<float>(height);
                });
                return;
            case u'w':
                // The "x" makes no difference here: "0.8x" sets 0.8, just like "0.8".
                ReadNumber([this](double value, bool) {
                    if (GeIsSize(value)) now.width_factor = static_cast<float>(value);
                });
                return;
            case u'q':
                // Degrees become radians. Too steep an angle is ignored, while a missing argument
                // brings back the slant of the text.
                if (!ReadNumber([this](double degrees, bool) {
                        const double angle = degrees * Pi / 180;
                        if (std::fabs(angle) <= TxtMaxOblique) now.oblique = static_cast<float>(angle);
                    }))
                    now.oblique = base.oblique;
                return;
            case u'a':
                if (const std::u16string_view argument = ReadArgument();
                    !argument.empty() && u'0' <= argument[0] && argument[0] <= u'2')
                    stack_alignment = argument[0] - u'0';
                return;
            case u't':
                // Skips the argument unread. Without a semicolon the rest of the text is skipped:
                // the smaller value is then size - 1, and one more is the end.
                at = std::min(text.find(u';', at), text.size() - 1) + 1;
                return;
            case u's':
                ReadFraction();
                return;
            case u'u':
                // Without a plus sign and enough characters this is no code, and the letter is
                // read again as a plain one.
                if (ReadHex()) return;
                break;
        }
        // No code: the letter itself is meant.
        --at;
    }

    /// Behind "\U": a plus sign and four digits, or fewer.
    bool ReadHex() {
        // Three characters behind the plus sign are enough at the end of the text.
        if (at + 4 > text.size() || text[at] != u'+') return false;
        std::u16string_view digits = text.substr(at + 1, 4);
        uint64_t code;
        // Answers true without moving on: the code's two characters vanish, and what follows them
        // is read as text.
        if (!TakeHex(digits, code) || !code) return true;
        AddLetter(static_cast<char16_t>(code));
        // Passes the plus sign and four places: "+0041" adds the letter 0x41 and moves by 5.
        at = std::min(at + 5, text.size());
        return true;
    }

    /// Two parts above one another, with a bar between them unless they are parted by "^".
    void ReadFraction() {
        constexpr size_t most = 30;
        // Without a semicolon the fraction takes all that is left of the text.
        const size_t end = std::min(text.find(u';', at), text.size());
        const std::u16string_view all = text.substr(at, end - at);
        // When no sign parts it, this is the size of the whole, and there is only an upper part.
        const size_t parting = std::min(all.find_first_of(u"^/#"), all.size());
        at = std::min(end + 1, text.size());

        const float height = now.height, third = 0.333F * height, outer = height_before;
        // One row for each stack alignment: the lower part on the base line, the fraction centred
        // on the outer letters, or its top level with theirs. For height 3 and outer height 6, a
        // third being about 1, the upper parts begin at 4, 3.5 and 3, and the lower ones at 0,
        // -0.5 and -1.
        const struct {
            float upper, lower, bar;
        } places[] = {
            {height + third, 0, height + third / 2},
            {(outer + third) / 2, (outer - third) / 2 - height, outer / 2},
            {outer - height, outer - 2 * height - third, outer - height - third / 2},
        };
        const auto& place = places[stack_alignment];
        const double start = pen;
        const auto add_part = [&](std::u16string_view part, float raised) {
            // Both parts begin at the same place, so the second call goes back over the first.
            // Codes inside a part are not read.
            pen = start;
            double width = 0;
            for (const char16_t c : part.substr(0, most)) {
                QmMTextCell& cell = AddLetter(c);
                cell.overline = cell.underline = false;
                cell.raised = raised;
                width += c == u' ' ? cell.advance : cell.width;
            }
            return width;
        };
        // Alone, the upper part needs no room below it.
        const bool alone = parting == all.size() && stack_alignment == 0;
        const double upper = add_part(all.substr(0, parting), alone ? third : place.upper), upper_end = pen;
        const double lower = parting < all.size() ? add_part(all.substr(parting + 1), place.lower) : 0;
        // The text goes on behind the longer part. Without a lower part the pen has not moved
        // since the upper one.
        pen = std::max(upper_end, pen);
        if (parting == all.size() || all[parting] == u'^') return;
        // Added last, so that Align finds the right end of a closing fraction in it: it begins
        // where the parts begin and is as wide as the wider one. Its height of 0 keeps it from
        // making the line taller.
        QmMTextCell& bar = AddCell(QmMTextCell::Bar);
        bar.x = start;
        bar.height = 0;
        bar.width = bar.advance = static_cast<float>(std::max(upper, lower));
        bar.raised = place.bar;
        bar.font = nullptr;
    }
};

}  // namespace

void QmMTextLayout::LayOut(std::u16string_view text, const QmMTextFormat& format, const QmDbTextStyle* style) {
    cells.clear();
    lines = 0;
    width = height = 0;
    Reader(text, format, style, cells).Read();
    while (!cells.empty() && cells.back().code == QmMTextCell::Break) cells.pop_back();
    // Lines, width and height stay 0 for a text without cells, and Align may count on at least
    // one.
    if (cells.empty()) return;
    // A width of 0 becomes an endless line, which only breaks can end.
    Wrap(format.wrap_width > 0 ? format.wrap_width : HUGE_VAL);
    Align(format);
}

/// Gives every cell its line, and its place along it.
void QmMTextLayout::Wrap(double most) {
    uint32_t line = 0;
    // Where the line begins on the way of the pen, and the present word among the cells.
    double line_start = 0;
    // Index of the word's first cell; it means something only while `in_word` holds.
    size_t word = 0;
    bool in_word = false;
    for (size_t i = 0; i < cells.size(); ++i) {
        QmMTextCell& cell = cells[i];
        const double pen = cell.x;
        cell.x = pen - line_start;
        cell.line = line;
        if (cell.code == QmMTextCell::Break) {
            // Only marked here. Taking cells out during the loop would shift the indices that it
            // still uses.
            cell.code = QmMTextCell::Removed;
            line_start = pen;
            ++line;
        }
        // Blanks end a word and never start a new line themselves, even beyond the edge.
        if (cell.code == QmMTextCell::Removed || cell.code == u' ') {
            in_word = false;
            continue;
        }
        if (!in_word) word = i;
        in_word = true;
        // Measured by the width, not the advance: spacing behind the last letter does not push it
        // out.
        if (cell.x + cell.width <= most) continue;
        // The whole word goes to the next line. Its next letter may be parted from it there.
        ++line;
        // Blanks before the word would hang on the end of the line above and spoil its alignment.
        for (size_t blank = word; blank > 0 && cells[blank - 1].code == u' '; --blank)
            cells[blank - 1].code = QmMTextCell::Removed;
        // With room for 10, a word at 8 with letters 1.5 wide passes the edge at its second
        // letter, which ends at 11. Both letters move by 8, to 0 and 1.5, and the line's start
        // moves by 8 for those to come.
        const double left = cells[word].x;
        line_start += left;
        for (size_t k = word; k <= i; ++k) {
            cells[k].x -= left;
            cells[k].line = line;
        }
        in_word = false;
    }
    // Counts empty lines too: a letter, two breaks and a letter make 3 lines, though only the
    // first and last have cells.
    lines = line + 1;
    std::erase_if(cells, [](const QmMTextCell& cell) { return cell.code == QmMTextCell::Removed; });
}

void QmMTextLayout::Align(const QmMTextFormat& format) {
    // Cells of a line lie next to each other, so the first different number ends it. Numbers may
    // have gaps where a line is empty.
    const auto line_end = [this](size_t first) {
        size_t end = first;
        while (end < cells.size() && cells[end].line == cells[first].line) ++end;
        return end;
    };
    // From the top downwards. Lines without letters take no space.
    const double gap = format.line_spacing / 0.6 - 1;
    double y = 0, last = 0;
    float hanging = 0;  // how far fractions of the line above reach below its base line
    for (size_t first = 0, end; first < cells.size(); first = end) {
        end = line_end(first);
        // `top` and `lowest` count raised parts, `highest` only the letters themselves. With 3 for
        // `highest`, 7 for `top`, and a line above at -3 that hangs down to -1, the base line goes
        // to -3 - 1 - 7 - 1 = -12 or lower.
        float highest = 0, top = 0, lowest = 0;
        for (size_t i = first; i < end; ++i) {
            highest = std::max(highest, cells[i].height);
            top = std::max(top, cells[i].raised + cells[i].height);
            lowest = std::min(lowest, cells[i].raised);
        }
        // From the upper edge of the line down to its base line.
        y -= highest;
        // Lines make way for fractions that would run into the letters of their neighbour.
        if (first > 0 && (top > highest || hanging < 0)) y = std::min(y, last + hanging - top - highest / 3);
        last = y;
        hanging = lowest;
        // The line's right end times 0, a half or 1: a line ending at 10 moves left by 0, 5 or 10.
        const double left = (cells[end - 1].x + cells[end - 1].width) * (format.attachment % 3) / 2;
        for (size_t i = first; i < end; ++i) {
            cells[i].y = y;
            cells[i].x -= left;
        }
        y -= highest * gap;
    }
    // Moves the whole text so that its point lies at height 0. With the last base line at -8 it
    // rises by 8 for bottom, 4 for middle and 0 for top.
    const double up = -last * (2 - std::min(format.attachment / 3, 2)) / 2;
    // Starts inside out, so that the first cell sets all four sides.
    CGeRect box(HUGE_VAL, HUGE_VAL, HUGE_VAL, HUGE_VAL);
    box.xmax = box.ymax = -HUGE_VAL;
    for (QmMTextCell& cell : cells) {
        cell.y += up;
        box.AddRect({cell.x, cell.y, cell.x + cell.width, cell.y + cell.height});
        // Mirrored after it is measured, which leaves the size of the box as it is. The cell's
        // width stays positive, though the letter now runs to the left.
        if (format.mirrored) cell.x = -cell.x;
    }
    width = box.GetWidth();
    height = box.GetHeight();
}
