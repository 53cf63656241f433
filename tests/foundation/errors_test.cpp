/*
 * Checks that a message set with KwSetFileError comes before the text of LastErrorCode, is cut to
 * 255 characters, and gives way to the code again once it is cleared with null.
 */
#include "foundation/errors.h"

#include "morvelant.h"

#include <gtest/gtest.h>

#include <string>

TEST(Errors, ALoadMessageGoesBeforeTheTextOfTheCode) {
    LastErrorCode = ErrStringTag;
    EXPECT_EQ(qmGetErrorCode(), 6);
    EXPECT_TRUE(qmGetErrorStr() == std::u16string(u"String tag is not found"));
    KwSetFileError(u"Can't load from memory");
    EXPECT_TRUE(qmGetErrorStr() == std::u16string(u"Can't load from memory"));
    KwSetFileError(std::u16string(300, u'x').c_str());
    EXPECT_EQ(std::u16string(qmGetErrorStr()).size(), 255u);
    KwSetFileError(nullptr);
    // These codes have no text, so the result is an empty string and not a null pointer.
    for (uint32_t code : {0u, 13u, ~0u}) {
        LastErrorCode = code;
        EXPECT_EQ(qmGetErrorStr()[0], 0) << code;
    }
    LastErrorCode = ErrNone;
}
