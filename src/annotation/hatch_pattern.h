// hatch_pattern.h: what hatches are filled with: families of parallel, dashed lines, and the files that name them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// One family of lines, in units of the pattern.
struct QmHatchPatternLine {
    static constexpr size_t MaxDashes = 8;

    /// Against the angle of the hatch.
    double angle = 0;
    /// A point that one of the lines runs through.
    double x0 = 0, y0 = 0;
    /// From one line to the next: how far the dashes move along, and how far the line lies aside.
    double dx = 0, dy = 0;
    uint16_t dash_count = 0;
    /// Negative ones are gaps, and 0 is a dot.
    double dashes[MaxDashes] = {};

    double GetTotal() const;
};

using QmHatchPattern = std::vector<QmHatchPatternLine>;

/// The largest shift or dash; 0 without lines.
double HatGetSize(const QmHatchPattern& pattern);

/// Reads a definition: a line for each family with its angle in degrees, its point, its shifts and up to six dashes. Empty
/// when there is none in the text.
QmHatchPattern HatParsePattern(std::u16string_view text);
/// The text of a pattern. One that is too long for hosts ends after its last whole line, and `complete` is false.
std::u16string HatFormatPattern(const QmHatchPattern& pattern, bool& complete);

/// Stands in front of the patterns of a file, for areas in one colour.
constexpr std::u16string_view HatSolidEntry = u"  *SOLID*";

/// Where a file of patterns is: one without a folder lies beside the library.
std::u16string HatGetPatternPath(std::u16string_view file);
/// The patterns of a file, each as "name,description".
std::vector<std::u16string> HatListPatterns(std::u16string_view file);
/// The definition of one of them, by its name or with the description; empty when it is not there.
std::u16string HatReadPatternDef(std::u16string_view file, std::u16string_view name);
