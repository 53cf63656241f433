/*
 * Converts ids to and from hexadecimal text. Upper case is read but lower case written, the x in
 * 1x1 counts as a digit 0, a text of 17 digits gives 0, and 0 is written as an empty text.
 */
#include "foundation/ids.h"

#include <gtest/gtest.h>

#include <string>

TEST(Ids, AreHexadecimalTexts) {
    const struct {
        const char16_t* text;
        uint64_t id;
        const char16_t* written;
    } cases[] = {
        {u"1A", 26, u"1a"},
        {u"ff", 255, u"ff"},
        {u"FEDCBA9876543210", 0xFEDCBA9876543210, u"fedcba9876543210"},
        {u"1x1", 0x101, u"101"},
        {u"12345678901234567", 0, u""},
        {u"", 0, u""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(KwHexToId(c.text), c.id);
        EXPECT_EQ(KwIdToHex(c.id), std::u16string(c.written));
    }
}
