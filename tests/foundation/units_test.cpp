/*
 * Tests how numbers, lengths and angles are written and read back. Angles are radians inside, and
 * a unit number chooses their written form. KwUnits holds precision, unit, base and direction and
 * is handed to each call that needs it, while the separators of degrees, minutes and seconds are
 * shared by all calls, so tests that depend on them begin with KwInitOptions.
 */
#include "foundation/units.h"

#include "foundation/options.h"
#include "foundation/text.h"

#include <gtest/gtest.h>

#include <numbers>

using std::numbers::pi;

TEST(Units, NumbersKeepWhatMatters) {
    // Trailing zeros go, except one right behind the point. At most 8 decimals are written, and
    // what rounds to zero loses its minus.
    const struct {
        double value;
        int32_t precision;
        const char16_t* text;
    } cases[] = {
        {2.5, 3, u"2.5"},
        {2, 3, u"2.0"},
        {100, 3, u"100.0"},
        {2, 0, u"2"},
        {2.5, 0, u"3"},
        {-2.5, 0, u"-3"},
        {-0.3, 0, u"0"},
        {3e9, 0, u"3000000000"},
        {1. / 3, 12, u"0.33333333"},
        {-1e-4, 3, u"0.0"},
        // Half goes away from zero: as it is, written in binary, or after some reckoning.
        {10.125, 2, u"10.13"},
        {-20.375, 2, u"-20.38"},
        {2.675, 2, u"2.68"},
        {81.0 / 8 - 4e-15, 2, u"10.13"},
        {10.1249, 2, u"10.12"},
        {1e8 + 0.125, 2, u"100000000.13"},
        {1e8 + 0.1, 8, u"100000000.09999999"},
    };
    for (const auto& c : cases) EXPECT_EQ(KwFormatFloat(c.value, c.precision), c.text);
    EXPECT_EQ(KwFormatNumber(1234.5, 2, false, false, u'f', u','), u"1234,50");
    // The third argument drops trailing zeros together with the point: 2 here, but 2.0 from
    // KwFormatFloat.
    EXPECT_EQ(KwFormatNumber(2, 2, true, false), u"2");
    EXPECT_EQ(KwFormatNumber(2e10, 3, true, false, u'e'), u"2e+10");
    EXPECT_EQ(KwFormatNumber(100, 3, true, false, u'g'), u"100");
    EXPECT_EQ(KwFormatFloat(1e300, 8).size(), 303u);
    // 9.9995e30 rounds up to 10.000, which has to carry into the exponent.
    for (const auto& [value, text] : {std::pair(150., u"1.500E+02"),
                                      {1.5e120, u"1.500E+120"},
                                      {-1.5e-5, u"-1.500E-005"},
                                      {-0., u"0.000E+00"},
                                      {9.9995e30, u"1.000E+31"}})
        EXPECT_EQ(KwFormatNumber(value, 3, false, true, u'E'), text);
}

TEST(Units, AnglesAreWrittenInEachUnit) {
    KwInitOptions();
    // In unit 1, precision 0 ends at degrees, 2 at minutes and 4 at seconds; 7 allows three
    // decimals, as 0.0104125 degrees are 37.485 seconds. Rounding carries upwards, so 10.999
    // becomes 11d00' and not 10d60'.
    const struct {
        double degrees;
        int32_t unit, precision;
        const char16_t* text;
    } cases[] = {
        {90, 0, 2, u"90.0"},
        {90, 4, 2, u"90.0"},
        {90, 2, 1, u"100.0g"},
        {90, 3, 3, u"1.571r"},
        {90, 5, 3, u""},
        {30.6, 1, 0, u"31d"},
        {359.999, 1, 0, u"360d"},
        {10.999, 1, 2, u"11d00'"},
        {30.5, 1, 4, u"30d30'00\""},
        {359.99999, 1, 4, u"0d00'00\""},
        {30.5025, 1, 5, u"30d30'09.0\""},
        {30.0104125, 1, 7, u"30d00'37.485\""},
        {10.99999999, 1, 8, u"11d00'00.0\""},
        {-30.25, 1, 2, u"-30d15'"},
        {-0.25, 1, 4, u"-0d15'00\""},
        {-0.00001, 1, 4, u"0d00'00\""},
    };
    KwUnits units;
    for (const auto& c : cases) {
        units.auprec = c.precision;
        EXPECT_EQ(KwFormatAngle(c.degrees * pi / 180, &units, false, c.unit), c.text);
    }
    EXPECT_EQ(KwFormatAngle(pi / 2), u"90.0");
    EXPECT_EQ(KwFormatAngle(-pi / 2, nullptr, true), u"270.0");
    EXPECT_EQ(KwFormatLength(2.12345), u"2.123");
}

TEST(Units, AnglesAreRead) {
    KwInitOptions();
    // The minus counts for minutes and seconds, too, even where the degrees are 0: -0d15' is
    // -0.25. The last mark may be missing, and the last part may have decimals.
    const struct {
        const char16_t* text;
        int32_t unit;
        double degrees;
    } cases[] = {
        {u"-12.5", 0, -12.5},
        {u"100", 2, 90},
        {u"3.141592653589793", 3, 180},
        {u"1", 5, 0},
        {u"12_30_15", 1, 12 + 30 / 60. + 15 / 3600.},
        {u"12d30'15", 1, 12 + 30 / 60. + 15 / 3600.},
        {u"12d30'15.5\"", 1, 12 + 30 / 60. + 15.5 / 3600.},
        {u"45", 1, 45},
        {u"12d30", 1, 12.5},
        {u"-30d15'", 1, -30.25},
        {u"-0d15'", 1, -0.25},
        {u"12.5", 1, 12.5},
        {u"12d30.5'", 1, 12 + 30.5 / 60},
        {u"12 D 30 ' 15 \"", 1, 12 + 30 / 60. + 15 / 3600.},
        {u"12\u00B030'15\"", 1, 12 + 30 / 60. + 15 / 3600.},
    };
    KwUnits units;
    for (const auto& c : cases) {
        EXPECT_NEAR(KwParseAngle(c.text, nullptr, true, c.unit), c.degrees * pi / 180, 1e-12) << ToUtf8(c.text);
        units.aunits = c.unit;
        EXPECT_TRUE(KwIsAngle(c.text, &units)) << ToUtf8(c.text);
    }
    units.aunits = KwUnits::DegreesMinutesSeconds;
    for (const char16_t* const text : {u"", u"d", u"12 30", u"30'", u"12d30'15\"7", u"12x"})
        EXPECT_FALSE(KwIsAngle(text, &units)) << ToUtf8(text) << ": a part of it would be lost";
}

TEST(Units, BaseAndDirectionOfTheDrawingCount) {
    KwUnits units;
    units.angbase = pi / 2;
    EXPECT_DOUBLE_EQ(KwParseAngle(u"0", &units), pi / 2);
    EXPECT_EQ(KwFormatAngle(pi / 2, &units), u"0.0");
    // Angles now run clockwise from the base, so 0 is written as 90 - 0 = 90, and 90 is read as 90
    // - 90 = 0. True as the third argument leaves out the base but not the direction, which gives
    // -90.
    units.angdir = true;
    EXPECT_EQ(KwFormatAngle(0, &units), u"90.0");
    EXPECT_DOUBLE_EQ(KwParseAngle(u"90", &units), 0);
    EXPECT_DOUBLE_EQ(KwParseAngle(u"90", &units, true), -pi / 2);
}

TEST(Units, NumbersStayApartWithoutSeparators) {
    KwInitOptions();
    KwSetDmsSeparators(u"");
    KwUnits units;
    units.auprec = 4;
    // These are 22.5 degrees. Without the underscores the parts would run together as 223000,
    // which could not be read back.
    EXPECT_EQ(KwFormatAngle(pi / 8, &units, false, 1), u"22_30_00");
    EXPECT_DOUBLE_EQ(KwParseAngle(u"22_30_00", &units, false, 1), pi / 8);
    EXPECT_DOUBLE_EQ(KwParseAngle(u"22\u00B030'36\"", &units, false, 1), 22.51 * pi / 180) << "as dimensions write it";
    // The separators outlive this test, so they are set back for those that follow in the same
    // process.
    KwInitOptions();
}
