/*
 * Writes zero in the form and precision asked for, as a length or an angle, and falls back to
 * plain decimals for a form that has no case of its own.
 */
#include "dialogs/precision.h"

#include "foundation/text.h"
#include "foundation/units.h"

static std::u16string GetZeros(int32_t decimals) {
    return decimals > 0 ? u"0." + std::u16string(static_cast<size_t>(decimals), u'0') : u"0";
}

std::u16string DgSampleLength(int32_t form, int32_t precision) {
    // For fractions the precision is a power of two: 3 gives 0 1/8, and 0 gives a bare 0.
    const std::u16string part = precision ? FormatText(u"0 1/%d", 1 << precision) : u"0";
    switch (form) {
        case LengthScientific:
            return GetZeros(precision) + u"E+01";
        case LengthEngineering:
            return u"0'-" + GetZeros(precision) + u'"';
        case LengthArchitectural:
            return u"0'-" + part + u'"';
        case LengthFraction:
            return part;
    }
    return GetZeros(precision);
}

std::u16string DgSampleAngle(int32_t form, int32_t precision, std::u16string_view marks) {
    switch (form) {
        case KwUnits::Grads:
            return GetZeros(precision) + u'g';
        case KwUnits::Radians:
            return GetZeros(precision) + u'r';
        case KwUnits::DegreesMinutesSeconds: {
            // Limiting the index keeps substr from throwing when there are fewer than three marks;
            // those lacking are left out.
            const auto mark = [&](size_t i) { return marks.substr(std::min(i, marks.size()), 1); };
            std::u16string text = u"0";
            text += mark(0);
            if (precision > 0) (text += u"00") += mark(1);
            // Precision 2 gives whole seconds, 00, and 4 gives 00.00.
            if (precision > 1) ((text += u"0") += GetZeros(precision - 2)) += mark(2);
            return text;
        }
    }
    return GetZeros(precision);
}
