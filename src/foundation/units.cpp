#include "foundation/units.h"

#include "foundation/angle.h"
#include "foundation/options.h"
#include "foundation/text.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using std::numbers::pi;

double KwRound(double value, int32_t decimals) {
    // Beyond `exact` there is nothing to round.
    constexpr double hair = 1e-6, exact = 1e15;
    const double unit = std::pow(10, decimals), units = std::fabs(value) * unit;
    return units < exact ? std::copysign(std::floor(units + 0.5 + hair) / unit, value) : value;
}

std::u16string KwFormatNumber(double value, int32_t precision, bool trim, bool keep_zero, char16_t conversion,
                              char16_t separator) {
    constexpr int32_t most = 8;
    // Adding 0 turns -0 into 0.
    if (precision <= 0) return FormatText(u"%.0f", KwRound(value, 0) + 0.0);
    precision = std::min(precision, most);
    const char16_t form = ToLower(conversion);
    // Others than "f" count digits from the first one that isn't 0.
    const bool counts_digits = form != u'f' && std::isnormal(value);
    const int32_t before = counts_digits ? static_cast<int32_t>(std::floor(std::log10(std::fabs(value)))) : 0;
    const char16_t format[] = {u'%', u'.', u'*', form, 0};
    std::u16string text = FormatText(format, precision, KwRound(value, precision - before - (form == u'g')));
    // A negative number that shows as zero is zero.
    if (text.find_first_not_of(u"-0.") == text.find(u'e')) std::erase(text, u'-');
    // Negative exponents have three digits at least, others two.
    const size_t exponent = text.find(u"e-");
    if (exponent != text.npos && text.size() == exponent + 4) text.insert(exponent + 2, 1, u'0');
    if (conversion != ToLower(conversion)) text = UpperCase(text);
    const size_t point = text.find(u'.');
    if (trim && point != text.npos) {
        const size_t end = std::min(text.find_first_of(u"eE"), text.size());
        size_t kept = end;
        while (text[kept - 1] == u'0') --kept;
        if (kept == point + 1) kept = keep_zero ? kept + 1 : point;
        text.erase(kept, end - kept);
    }
    for (char16_t& unit : text)
        if (unit == u'.' || unit == u',') unit = separator;
    return text;
}

std::u16string KwFormatFloat(double value, int32_t precision) { return KwFormatNumber(value, precision, true, true); }

static const KwUnits& OrOptions(const KwUnits* units) { return units ? *units : *Options; }

std::u16string KwFormatLength(double value, const KwUnits* units) {
    return KwFormatFloat(value, OrOptions(units).luprec);
}

/// The character behind the degrees (0), minutes (1) or seconds (2). Between two numbers there has to be one.
static std::u16string GetSeparator(size_t index) {
    const std::u16string& all = Options->dms_separators;
    return index < all.size() ? all.substr(index, 1) : index < 2 ? u"_" : u"";
}

/// Precision 0 shows degrees, 1 and 2 minutes too, 3 and 4 seconds, and from 5 on seconds with decimals.
static std::u16string FormatDms(double degrees, int32_t precision) {
    constexpr int32_t most_decimals = 4;
    const int32_t decimals = std::clamp(precision - 4, 0, most_decimals);
    const double per_second = std::pow(10, decimals);
    const double per_minute = precision < 3 ? 1 : 60 * per_second;
    const double per_degree = precision < 1 ? 1 : 60 * per_minute;

    // Rounded as a whole, so that 59.9 seconds never show as 60.
    const double magnitude = std::abs(degrees);
    double total = KwRound(magnitude * per_degree, 0);
    if (!std::isfinite(total)) return {};
    if (precision > 2 && magnitude < 360 && total == 360 * per_degree) total = 0;
    const double rest = std::fmod(total, per_degree);

    std::u16string text = degrees < 0 && total > 0 ? u"-" : u"";
    text += FormatText(u"%.0f", (total - rest) / per_degree) + GetSeparator(0);
    if (precision < 1) return text;
    const int minutes = static_cast<int>(rest / per_minute);
    text += FormatText(u"%02d", minutes) + GetSeparator(1);
    if (precision < 3) return text;
    const double seconds = (rest - minutes * per_minute) / per_second;
    if (seconds < 10) text += u'0';
    return text + KwFormatFloat(seconds, decimals) + GetSeparator(2);
}

std::u16string KwFormatAngle(double angle, const KwUnits* given, bool normalize, int32_t angle_unit) {
    const KwUnits& units = OrOptions(given);
    angle = units.angdir ? units.angbase - angle : angle - units.angbase;
    if (normalize) angle = GeNormalizeAngle(angle);
    switch (angle_unit < 0 ? units.aunits : angle_unit) {
        case KwUnits::Degrees:
        case KwUnits::Surveyor:
            return KwFormatFloat(angle / pi * 180, units.auprec);
        case KwUnits::DegreesMinutesSeconds:
            return FormatDms(angle / pi * 180, units.auprec);
        case KwUnits::Grads:
            return KwFormatFloat(angle / pi * 200, units.auprec) + u'g';
        case KwUnits::Radians:
            return KwFormatFloat(angle, units.auprec) + u'r';
        default:
            return {};
    }
}

/// One of the signs, behind any blanks.
static bool TakeSignOf(std::u16string_view& text, std::u16string_view signs) {
    const size_t at = text.find_first_of(signs);
    if (at == text.npos || text.substr(0, at).find_first_not_of(u' ') != text.npos) return false;
    text.remove_prefix(at + 1);
    return true;
}

/// Each number but the last needs its separator, or else a "_".
static double TakeDms(std::u16string_view& text) {
    // Dimensions write these, whatever is set.
    static constexpr const char16_t* usual[] = {u"_\u00B0", u"_'", u"_\""};
    double degrees = 0, part;
    for (size_t i = 0; i < 3 && TakeFloat(text, part); ++i) {
        // The sign is that of the whole angle, also behind "-0".
        degrees = i ? degrees + std::copysign(part / (i == 1 ? 60 : 3600), degrees) : part;
        // What is typed into a drawing window arrives in upper case.
        const std::u16string separator = GetSeparator(i);
        if (!TakeSignOf(text, usual[i] + separator + UpperCase(separator))) break;
    }
    return degrees;
}

/// Takes what is an angle off the front.
static double TakeAngle(std::u16string_view& text, int32_t angle_unit) {
    if (angle_unit == KwUnits::DegreesMinutesSeconds) return TakeDms(text) * pi / 180;
    double value = 0;
    if (!TakeFloat(text, value)) return 0;
    switch (angle_unit) {
        case KwUnits::Degrees:
        case KwUnits::Surveyor:
            TakeSignOf(text, u"\u00B0");
            return value * pi / 180;
        case KwUnits::Grads:
            TakeSignOf(text, u"gG");
            return value * pi / 200;
        case KwUnits::Radians:
            TakeSignOf(text, u"rR");
            return value;
        default:
            return 0;
    }
}

bool KwIsAngle(std::u16string_view text, const KwUnits* units) {
    const size_t size = text.size();
    TakeAngle(text, OrOptions(units).aunits);
    return text.size() < size && text.find_first_not_of(u' ') == text.npos;
}

double KwParseAngle(std::u16string_view text, const KwUnits* given, bool relative, int32_t angle_unit) {
    constexpr size_t most = 62;
    const KwUnits& units = OrOptions(given);
    text = text.substr(0, most);
    const double angle = TakeAngle(text, angle_unit < 0 ? units.aunits : angle_unit);
    if (relative) return units.angdir ? -angle : angle;
    return units.angdir ? units.angbase - angle : units.angbase + angle;
}
