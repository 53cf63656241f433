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

/// The definition of a pattern in a file; empty when it is not there. A file without a folder lies beside the library.
std::u16string HatReadPatternDef(std::u16string_view file, std::u16string_view name);
