/*
 * Finds the definition of a named pattern in a text file, turns such text into families of lines
 * and writes families out as text again. HatReadPatternDef gathers the raw lines below a header,
 * line breaks included, in the form that HatParsePattern cuts apart and hands to ParseLine one by
 * one. Angles are degrees in the text and radians in a family, so ParseLine and HatFormatPattern
 * convert in opposite directions.
 */
#include "annotation/hatch_pattern.h"

#include "foundation/engine.h"
#include "foundation/paths.h"
#include "foundation/text.h"
#include "foundation/units.h"
#include "geometry/point.h"
#include "platform/system/files.h"

double QmHatchPatternLine::GetTotal() const {
    double total = 0;
    // Gaps count like dashes, so this is the length after which the row repeats: 0.5, -0.25 gives
    // 0.75. A dot adds nothing.
    for (size_t i = 0; i < dash_count; ++i) total += std::fabs(dashes[i]);
    return total;
}

double HatGetSize(const QmHatchPattern& pattern) {
    double size = 0;
    for (const QmHatchPatternLine& line : pattern) {
        size = std::max({size, std::fabs(line.dx), std::fabs(line.dy)});
        for (size_t i = 0; i < line.dash_count; ++i) size = std::max(size, std::fabs(line.dashes[i]));
    }
    return size;
}

/* Texts. */

/// Cuts off what stands in front of the separator.
static std::u16string_view TakePart(std::u16string_view& rest, char16_t separator) {
    // Without a separator the whole rest is the part, and the second minimum keeps the cut from
    // running past the end. Each call shortens a rest that isn't empty, which is what ends the
    // loops of the callers.
    const size_t end = std::min(rest.find(separator), rest.size());
    const std::u16string_view part = rest.substr(0, end);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return part;
}

static QmHatchPatternLine ParseLine(std::u16string_view text) {
    constexpr size_t dashes_of_text = 6;
    QmHatchPatternLine line;
    double* const values[] = {&line.angle, &line.x0, &line.y0, &line.dx, &line.dy};
    // Only parts that aren't empty advance `place`: "45,,0,0,0,0.125,0.5,-0.25" gives angle 45,
    // three zeros, dy 0.125 and two dashes. Missing values stay 0, and those after the sixth dash
    // are dropped.
    for (size_t place = 0; !text.empty();) {
        const std::u16string_view part = TakePart(text, u',');
        // Several commas are one.
        if (part.empty()) continue;
        const double value = ParseFloat(part);
        if (place < std::size(values))
            *values[place] = value;
        else if (line.dash_count < dashes_of_text)
            line.dashes[line.dash_count++] = value;
        ++place;
    }
    line.angle *= Pi / 180;
    return line;
}

QmHatchPattern HatParsePattern(std::u16string_view text) {
    constexpr size_t most_lines = 22, shortest_line = 4;
    QmHatchPattern pattern;
    while (!text.empty() && pattern.size() < most_lines) {
        std::u16string_view line = TakePart(text, u'\n');
        if (line.ends_with(u'\r')) line.remove_suffix(1);
        if (line.size() >= shortest_line) pattern.push_back(ParseLine(line));
    }
    return pattern;
}

std::u16string HatFormatPattern(const QmHatchPattern& pattern, bool& complete) {
    constexpr size_t longest = 4095;
    std::u16string text;
    for (const QmHatchPatternLine& line : pattern) {
        const auto number = [](double value) { return KwFormatFloat(value, 11); };
        std::u16string one = (text.empty() ? u"" : u"\n") + number(line.angle * 180 / Pi) + u", " + number(line.x0) +
                             u"," + number(line.y0) + u", " + number(line.dx) + u"," + number(line.dy);
        for (size_t i = 0; i < line.dash_count; ++i) one += (i ? u"," : u",  ") + KwFormatFloat(line.dashes[i], 10);
        // `one` already carries its line break, so the limit counts that too: after 4000
        // characters, another 100 would make 4100, and the 4000 are returned.
        complete = text.size() + one.size() <= longest;
        if (!complete) return text;
        text += one;
    }
    complete = true;
    return text;
}

/* Files. */

/// Whether a header "name,description" is that of the pattern, whose name may come with its description, too.
static bool IsHeaderOf(std::u16string_view header, std::u16string_view name) {
    // TakePart shortens only the local views. A header without a comma matches nothing.
    return header.find(u',') != header.npos && TakePart(header, u',') == TakePart(name, u',');
}

std::u16string HatGetPatternPath(std::u16string_view file) {
    const bool has_folder = !KwGetFileFolder(file, false).empty();
    return has_folder ? std::u16string(file) : KwJoinPath(KwEngine().library_folder, file);
}

std::vector<std::u16string> HatListPatterns(std::u16string_view path) {
    std::vector<std::u16string> patterns;
    File file(HatGetPatternPath(path), File::ReadText);
    // The index of the last character before the line break is also the number of characters
    // behind the star: in "*AB,c" it is 4, for "AB,c".
    for (std::string line; file.GetLine(line);)
        if (line.starts_with('*')) patterns.push_back(ToUtf16(line.substr(1, line.find_last_not_of("\r\n"))));
    return patterns;
}

std::u16string HatReadPatternDef(std::u16string_view path, std::u16string_view name) {
    File file(HatGetPatternPath(path), File::ReadText);
    std::u16string definition;
    bool found = false;
    for (std::string line; file.GetLine(line);) {
        if (line.starts_with(';')) continue;
        if (line.starts_with('*') || line == "\n") {
            if (found) break;
            if (line.ends_with('\n')) line.pop_back();
            // A blank line is empty by now, so the star has to be tested first: substr(1) would
            // throw on an empty text.
            found = line.starts_with('*') && IsHeaderOf(ToUtf16(line).substr(1), name);
        } else if (found) {
            definition += ToUtf16(line);
        }
    }
    return definition;
}
