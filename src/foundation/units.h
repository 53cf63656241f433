// units.h: numbers, lengths and angles as the user reads and writes them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// How a drawing shows its measures. The names are those of the system variables.
struct KwUnits {
    enum AngleUnit : int32_t { Degrees, DegreesMinutesSeconds, Grads, Radians, Surveyor };
    static constexpr const char16_t* AngleUnitKeys[] = {u"AUNIT_DEGREE", u"AUNIT_DMS", u"AUNIT_GRAD", u"AUNIT_RADIAN",
                                                        u"AUNIT_SURVEY"};

    int32_t lunits = 2;  // 1 to 5; kept, but no text depends on it
    int32_t luprec = 3;  // decimals of lengths, 0 to 8
    int32_t insunits = 4;
    int32_t aunits = Degrees;
    double angbase = 0;   // the direction that counts as angle 0
    bool angdir = false;  // clockwise
    int32_t auprec = 2;   // decimals of angles, 0 to 8
    int32_t pdmode = 3;   // how points are drawn, and how large
    double pdsize = -3;
};

/// As people round: half a unit of the last place goes away from zero, also when reckoning has lost a hair of it.
double KwRound(double value, int32_t decimals);
/// Rounded like that. Precision 0 gives a whole number; others are decimals, at most 8. `trim` removes the zeros at the
/// end and, without `keep_zero`, a point that nothing follows. `conversion` is that of printf: f, e, g, E or G.
std::u16string KwFormatNumber(double value, int32_t precision, bool trim, bool keep_zero, char16_t conversion = u'f',
                              char16_t separator = u'.');
/// As in "2.5" and "2.0".
std::u16string KwFormatFloat(double value, int32_t precision);

// Without units of a drawing these take those of the options, and without an angle unit that of the units.

std::u16string KwFormatLength(double value, const KwUnits* units = nullptr);
/// The angle is in radians. `normalize` brings what is shown into one turn.
std::u16string KwFormatAngle(double angle, const KwUnits* units = nullptr, bool normalize = false,
                             int32_t angle_unit = -1);
/// In radians. A relative angle is turned by `angdir`, but not counted from `angbase`.
double KwParseAngle(std::u16string_view text, const KwUnits* units = nullptr, bool relative = false,
                    int32_t angle_unit = -1);
/// Whether all of a text is an angle, so that nothing of it is lost.
bool KwIsAngle(std::u16string_view text, const KwUnits* units = nullptr);
