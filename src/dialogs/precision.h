// precision.h: what numbers look like with so many decimals, for lists to choose from.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Forms of lengths in dimensions. In others than these a number is a decimal one.
enum DgLengthForm : int32_t {
    LengthScientific = 1,
    LengthDecimal,
    LengthEngineering,
    LengthArchitectural,
    LengthFraction
};
std::u16string DgSampleLength(int32_t form, int32_t precision);

/// In degrees, minutes and seconds, each step adds a part and then decimals of the seconds; the marks stand behind them.
std::u16string DgSampleAngle(int32_t form, int32_t precision, std::u16string_view marks);
