// format.cpp: measurements as text.
#include "annotation/dim.h"
#include "foundation/text.h"
#include "foundation/units.h"

/// So much is missing to a whole number at most when reckoning alone has lost it.
constexpr double Hair = 1e-9;

// A text of the dimension's own wins over the style's template. Its first <> stands for the
// number, so "<> typ" with 25 gives "25 typ"; without the mark the number isn't shown at all.
std::u16string QmDbDim::Compose(std::u16string_view number, std::u16string_view usual_prefix) const {
    if (!text.empty()) {
        const size_t mark = text.find(u"<>");
        return mark == text.npos ? text : std::u16string(text).replace(mark, 2, number);
    }
    std::u16string prefix, suffix;
    style->set.SplitTemplate(prefix, suffix);
    // The usual prefix is only for a template that brings none.
    if (prefix.empty()) prefix = usual_prefix;
    return prefix.append(number).append(suffix);
}

/// Feet and inches, as in -2'-6.5".
static std::u16string FormatFeet(double value, const QmDimSettings& set, bool trim, bool keep_zero) {
    // Rounded first: 12 inches are a foot.
    double inches = set.precision > 0 ? KwRound(std::fabs(value), std::min<int>(set.precision, 8)) : std::fabs(value);
    // 30.5 gives 2 feet and leaves 6.5 inches. 11.9999999999 counts as a whole foot, and the tiny
    // negative rest becomes 0 in the next line.
    const double feet = std::floor((inches + Hair) / 12);
    inches = std::max(inches - 12 * feet, 0.0);
    if (set.precision <= 0) inches = std::floor(inches + Hair);
    // The sign depends on what is left to show: -0.4 with precision 0 has 0 inches and gets no
    // minus.
    std::u16string text = value < 0 && (feet > 0 || inches > 0) ? u"-" : u"";
    if (feet > 0) text += FormatText(u"%.0f'-", feet);
    return text + KwFormatNumber(inches, set.precision, trim, keep_zero, u'f', set.separator) + u'"';
}

std::u16string QmDbDim::FormatLength(bool keep_zero) const {
    enum { Scientific = 1, Engineering = 3 };
    const QmDimSettings& set = style->set;
    double value = measurement * set.measure_scale;
    // Rounds to the nearest multiple after scaling, so the step is in shown units. With a step of
    // 0.25, 1.13 is 4.52 steps, which become 5, hence 1.25.
    if (set.round_off > 0) value = std::floor(value / set.round_off + 0.5 + Hair) * set.round_off;
    const bool trim = set.zeros & 8;
    switch (set.format) {
        case Scientific:
            return KwFormatNumber(value, set.precision, false, keep_zero, u'E', set.separator);
        case Engineering:
            return FormatFeet(value, set, trim, keep_zero);
        default:
            return KwFormatNumber(value, set.precision, trim, keep_zero, u'f', set.separator);
    }
}

/// Precision 0 shows degrees, 1 minutes too, 2 seconds, and beyond that seconds with decimals.
static std::u16string FormatDms(double degrees, int precision, const QmDimSettings& set, bool trim) {
    // Precision 2 means whole seconds, 3 one decimal, and so on up to 8.
    const int decimals = std::clamp(precision - 2, 0, 8);
    if (precision >= 2) {
        // Seconds are rounded, and 60 of them are a minute.
        const double parts = 3600 * std::pow(10, decimals);
        // At precision 2, 29.99999 degrees are 107999.964 seconds, rounded to 108000. That shows
        // as 30 degrees and not as 29 degrees, 59 minutes and 60 seconds.
        degrees = KwRound(degrees * parts, 0) / parts;
    }
    // Degrees are cut and not rounded, and so are the minutes: 12.51 splits into 12 degrees, 30
    // minutes and 36 seconds. Where Hair has lifted a value to the next whole number, the rest
    // would be just below 0, which the max calls prevent.
    const double whole = std::floor(degrees + Hair);
    std::u16string text = FormatText(u"%.0f\u00B0", whole);
    if (precision <= 0) return text;
    const double rest = std::max(degrees - whole, 0.0) * 60, minutes = std::floor(rest + Hair);
    text += FormatText(u"%02.0f'", minutes);
    if (precision == 1) return text;
    const double seconds = std::max(rest - minutes, 0.0) * 60;
    return text +
           (decimals ? KwFormatNumber(seconds, decimals, trim, false, u'f', set.separator)
                     : FormatText(u"%02.0f", seconds)) +
           u'"';
}

std::u16string QmDbDim::FormatAngle() const {
    const QmDimSettings& set = style->set;
    const bool trim = set.angle_zeros & 2;
    const auto format = [&](double value) {
        return KwFormatNumber(value, set.angle_precision, trim, false, u'f', set.separator);
    };
    // The measurement is in radians: Pi / 4 shows as 45 degrees, 50g or 0.7854r with four
    // decimals. An unknown format shows the bare radians.
    switch (set.angle_format) {
        case 0:
            return format(measurement * 180 / Pi) + u'\u00B0';
        case 1:
            return FormatDms(measurement * 180 / Pi, set.angle_precision, set, trim);
        case 2:
            return format(measurement * 200 / Pi) + u'g';
        case 3:
            return format(measurement) + u'r';
        default:
            return format(measurement);
    }
}
