/*
 * Checks CKwStream, which writes and reads the same fields as readable text or as packed bytes, in
 * a file or in a block of memory. A stream is opened for one direction, fields are moved in a
 * fixed order, and Close ends the work. The binary form relies on that order alone; the text form
 * adds comment lines and has to cope with people and tools that change the file. Errors are not
 * thrown but kept in the stream: reads then give 0 or an empty text, and callers ask HasError.
 */
#include "foundation/stream.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

namespace fs = std::filesystem;

namespace {

class Stream : public testing::TestWithParam<bool> {
protected:
    // The process number keeps test runs at the same time from using one file.
    const fs::path file = fs::temp_directory_path() / ("stream." + std::to_string(getpid()));
    CKwStream stream;

    void TearDown() override { fs::remove(file); }

    bool Open(bool text_mode, bool writing) {
        // The form has to be chosen before Open.
        stream.text_mode = text_mode;
        return stream.Open(file.u16string(), writing);
    }
    std::string GetBytes() const {
        std::ifstream in(file, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    void SetBytes(std::string_view bytes) const { std::ofstream(file, std::ios::binary) << bytes; }
};

}  // namespace

// Tests declared with TEST_P run twice, with true for the text form and false for the binary one.
INSTANTIATE_TEST_SUITE_P(Forms, Stream, testing::Bool(),
                         [](const auto& form) { return form.param ? "Text" : "Binary"; });

TEST_F(Stream, TextFormNamesEachFieldOnItsOwnLine) {
    ASSERT_TRUE(Open(true, true));
    stream.WriteInt1("Small", 200);
    stream.WriteInt2(nullptr, -2);
    stream.WriteInt4("Flags", -5);
    stream.WriteInt8("Id", (int64_t{1} << 32) + 2);
    stream.WriteFloat4("Scale", 1.25);
    stream.WriteFloat8("X", -0.5);
    // The comment gives the size in binary form: 2 bytes for the count and 1 + 2 + 3 bytes of
    // UTF-8 make 8. The line below it gives the count of characters, 3.
    stream.WriteText("Name", u"a\u00E9\u4E2D");
    stream.WriteText("Comment", u"");
    const uint8_t data[] = {1, 2, 255};
    stream.WriteData("Bytes", data, 3);
    // Leaves out the comment before a field, but not the total at the end of the file.
    stream.comments = false;
    stream.WriteFloat8("Y", 1e15);
    EXPECT_EQ(stream.Close(), 0u);
    EXPECT_FALSE(stream.HasError());
    // The total is that of the binary sizes, 1 + 2 + 4 + 8 + 4 + 8 + 8 + 2 + 3 + 8 = 48, and not
    // the length of the text file.
    EXPECT_EQ(GetBytes(),
              "// Int 1 Small\r\n200\r\n"
              "// Int 2\r\n-2\r\n"
              "// Int 4 Flags\r\n-5\r\n"
              "// Int 8 Id\r\n4294967298\r\n"
              "// Float 4 Scale\r\n1.250000\r\n"
              "// Float 8 X\r\n-0.50000000\r\n"
              "// Text 8 Name\r\n3\r\na\xC3\xA9\xE4\xB8\xAD\r\n"
              "// Text 2 Comment\r\n0\r\n"
              "// Data 3 Bytes\r\n1,2,255\r\n"
              "1000000000000000.00000000\r\n"
              "// Total bytes 48\r\n");
}

TEST_F(Stream, BinaryFormIsLittleEndianWithoutGaps) {
    ASSERT_TRUE(Open(false, true));
    stream.WriteInt1("", 200);
    stream.WriteInt4("", -5);
    stream.WriteText("", u"ab");
    stream.WriteFloat8("", 1);
    // The sizes are 1 + 4 + (2 + 2 * 2) + 8 = 19: a text is its count in two bytes, then two bytes
    // for each character.
    EXPECT_EQ(stream.Close(), 19u);
    using namespace std::string_literals;
    // The suffix s keeps the zeros in the literal; as a plain C string it would end after the 02.
    EXPECT_EQ(GetBytes(), "\xC8\xFB\xFF\xFF\xFF\x02\0a\0b\0\0\0\0\0\0\0\xF0\x3F"s);
}

TEST_P(Stream, WhatWasWrittenIsRead) {
    // These are texts that could be taken for something else in text form: line breaks that look
    // like the end of the field, lines that look like comments, half of a surrogate pair, and the
    // longest count that two bytes can hold.
    const std::vector<std::u16string> texts = {
        u"",
        u"plain",
        u"two\nlines\n",
        u"\n",
        u"with\r\nreturns\r",
        u"// Int 4 no comment",
        std::u16string(20, u'\n') + u"// Int 4 no field",
        u"\U0001F600 and \xD800 half",
        std::u16string(65535, u'\u4E2D'),
    };
    // Longer than any buffer.
    std::vector<uint8_t> data(300'000), read(data.size());
    for (size_t i = 0; i < data.size(); ++i) data[i] = static_cast<uint8_t>(i * 7);

    ASSERT_TRUE(Open(GetParam(), true));
    // The largest value is 49,999 * 40,000 = 1,999,960,000, which still fits in 32 bits.
    for (int i = 0; i < 50'000; ++i) stream.WriteInt4("Number", i * 40'000);
    for (const auto& text : texts) stream.WriteText("Text", text);
    // A text above 65,535 characters is not an error. It is read below with a limit of 3, and the
    // rest of it must be skipped so that the next field is found.
    stream.WriteText("Too long", std::u16string(70'000, u'x'));
    stream.WriteData("Nothing", nullptr, 0);
    stream.WriteData("Data", data.data(), data.size());
    stream.WriteData("Skipped", data.data(), data.size());
    stream.WriteFloat8("Last", 0.125);
    stream.Close();
    ASSERT_FALSE(stream.HasError());

    ASSERT_TRUE(Open(GetParam(), false));
    for (int i = 0; i < 50'000; ++i) ASSERT_EQ(stream.ReadInt4(), i * 40'000);
    for (const auto& text : texts) EXPECT_EQ(stream.ReadText(), text);
    EXPECT_EQ(stream.ReadText(3), u"xxx");
    EXPECT_TRUE(stream.ReadData(read.data(), 0));
    EXPECT_TRUE(stream.ReadData(read.data(), data.size()));
    EXPECT_EQ(read, data);
    // Skipping has to pass over just what ReadData would have read, or the last number comes out
    // wrong.
    EXPECT_TRUE(stream.SkipData(data.size()));
    EXPECT_EQ(stream.ReadFloat8(), 0.125);
    EXPECT_FALSE(stream.HasError());
    stream.ReadInt8(), stream.ReadInt8();
    EXPECT_TRUE(stream.HasError());
}

TEST_F(Stream, TextFilesEditedByHandAreStillRead) {
    SetBytes(
        "// Int 1\n300\n  -70000\n99999999999\nword\n"
        "3\nlonger\n5\nno\n7\n"
        "1,2\r\n4");
    ASSERT_TRUE(Open(true, false));
    // Numbers too large for one or two bytes lose their upper part: 300 - 256 = 44 and -70000 +
    // 65536 = -4464. For four bytes the value stops at the largest number instead, and a word
    // counts as 0.
    EXPECT_EQ(stream.ReadInt1(), 44);
    EXPECT_EQ(stream.ReadInt2(), -4464);
    EXPECT_EQ(stream.ReadInt4(), INT32_MAX);
    EXPECT_EQ(stream.ReadInt4(), 0);
    // The count says 3, but the line ends where it ends: "longer" is taken whole, and "no" with a
    // count of 5 takes nothing from the next line.
    EXPECT_EQ(stream.ReadText(), u"longer");
    EXPECT_EQ(stream.ReadText(), u"no");
    EXPECT_EQ(stream.ReadInt4(), 7);
    uint8_t data[3];
    // Two values where three were asked for make this one call fail. The stream itself goes on
    // with the next line.
    EXPECT_FALSE(stream.ReadData(data, 3));
    EXPECT_FALSE(stream.HasError());
    EXPECT_EQ(stream.ReadFloat8(), 4);
    EXPECT_FALSE(stream.HasError());
    EXPECT_EQ(stream.ReadInt4(), 0);
    EXPECT_TRUE(stream.HasError());
}

TEST_F(Stream, TextsThatSomebodyShortensTakeNothingOfWhatFollows) {
    const std::string text = "Ground floor, as built, checked on site by the surveyor";
    ASSERT_TRUE(Open(true, true));
    stream.WriteText("Comment", std::u16string(text.begin(), text.end()));
    for (int i = 0; i < 20; ++i) stream.WriteInt4("Number", 1000 + i);
    stream.Close();
    const std::string written = GetBytes();
    // The text has 55 characters and its count is left unchanged in the file. Cut to 12, a reader
    // that trusted the count would take 43 more characters from the numbers that follow.
    for (const size_t length : {1, 12, 22, 38, 54}) {
        SCOPED_TRACE(length);
        SetBytes(std::string(written).replace(written.find(text), text.size(), text.substr(0, length)));
        ASSERT_TRUE(Open(true, false));
        EXPECT_EQ(stream.ReadText().size(), length);
        // All twenty numbers are read, as a shift by one line would show only here.
        for (int i = 0; i < 20; ++i) EXPECT_EQ(stream.ReadInt4(), 1000 + i);
    }
}

TEST_F(Stream, TextsOfSeveralLinesMayBeEditedByHand) {
    ASSERT_TRUE(Open(true, true));
    stream.WriteText("Comment", u"Ground floor\nas built\nchecked");
    stream.WriteInt4("Number", 7);
    stream.Close();
    const std::string written = GetBytes();
    const size_t start = written.find("Ground"), end = written.find("// Int");
    // One line is shortened, one taken out, one changed with another removed, and one added, while
    // the count stays that of the first text. The end must be found from the comment of the next
    // field.
    for (const std::u16string text : {u"Ground\nas built\nchecked", u"Ground floor\nas built",
                                      u"Ground floor, new\nchecked", u"Ground floor\nas built\nchecked\ntwice"}) {
        SetBytes(std::string(written).replace(start, end - start, std::string(text.begin(), text.end()) + "\n"));
        ASSERT_TRUE(Open(true, false));
        EXPECT_EQ(stream.ReadText(), text);
        EXPECT_EQ(stream.ReadInt4(), 7);
    }
    // Without its lines the text is empty, and the comment after the count must not be taken for
    // its content.
    SetBytes(std::string(written).erase(start, end - start));
    ASSERT_TRUE(Open(true, false));
    EXPECT_EQ(stream.ReadText(), u"");
    EXPECT_EQ(stream.ReadInt4(), 7);
    // Comments that name no type must end a text as well.
    SetBytes("// Name\n2\nab\n// Size\n7\n// Int 4 Next\n8\n");
    ASSERT_TRUE(Open(true, false));
    EXPECT_EQ(stream.ReadText(), u"ab");
    EXPECT_EQ(stream.ReadInt4(), 7);
}

TEST_F(Stream, RawBytesAreWrittenSoThatOlderVersionsFindTheirEnd) {
    // In the first case a return goes before each line feed, so 5 bytes become 7. The others are
    // written unchanged.
    const struct {
        std::string_view bytes, written;
    } cases[] = {
        {"a\n\r\nb", "a\r\n\r\r\nb"},
        {"b=1\n", "b=1\n"},
        {"\n\n\n// ", "\n\n\n// "},
        {"\n\n\n\n\n\n\n\n// Int 4", "\n\n\n\n\n\n\n\n// Int 4"},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(Open(true, true));
        stream.WriteRawInText(c.bytes.data(), c.bytes.size());
        stream.WriteInt4("Next", 7);
        stream.Close();
        // No line break is added after the bytes: the comment of the next field follows at once.
        EXPECT_EQ(GetBytes().find(std::string(c.written) + "// Int 4 Next"), 0u) << c.bytes;
        ASSERT_TRUE(Open(true, false));
        std::string read(c.bytes.size(), 'x');
        EXPECT_TRUE(stream.ReadRawInText(read.data(), read.size()));
        EXPECT_EQ(read, c.bytes);
        EXPECT_EQ(stream.ReadInt4(), 7);
    }
}

TEST_F(Stream, RawBytesInTextAreReadAsWeAndAsOtherSystemsWriteThem) {
    // The first form in a row is the true content, and the others are what line end conversions
    // make of it.
    const std::vector<std::string> all[] = {{"a\r\n\nb\n", "a\r\r\n\r\nb\r\n", "a\n\nb\n", "a\r\n\r\nb\r\n"},
                                            {"b=1\n", "b=1\r\n"},
                                            {"\n\n\n// ", "\r\n\r\n\r\n// "}};
    for (const auto& forms : all)
        for (const std::string& written : forms) {
            // The size is that of the first form, whichever follows. For "b=1\r\n" it says 4
            // although 5 bytes are there, so the reader has to match the content and not count
            // bytes.
            SetBytes("// Int 4 XData size\r\n" + std::to_string(forms[0].size()) + "\r\n" + written +
                     "// Int 4 Next\r\n7\r\n");
            ASSERT_TRUE(Open(true, false));
            std::string read(stream.ReadSize(), 'x');
            EXPECT_TRUE(stream.ReadRawInText(read.data(), read.size()));
            EXPECT_EQ(read, forms[0]);
            EXPECT_EQ(stream.ReadInt4(), 7);
        }
}

TEST_F(Stream, TextsGetTheirReturnsBackThatVersionControlTook) {
    std::u16string many;
    // The count says 19 * 6 = 114 characters, but without the returns only 95 are left.
    for (int i = 0; i < 19; ++i) many += u"line\r\n";
    const std::u16string texts[] = {u"a\r\nb", many, u"\r\n", u"a\n// b\r\n// c", u"// a\n// b", u"one"};
    ASSERT_TRUE(Open(true, true));
    for (const std::u16string& text : texts) stream.WriteText("Text", text);
    stream.WriteInt4("Last", 7);
    stream.Close();
    std::string bytes = GetBytes();
    // Takes the returns from the whole file, those of the texts as well as those that end the
    // lines of the stream.
    for (size_t at; (at = bytes.find("\r\n")) != bytes.npos;) bytes.replace(at, 2, "\n");
    SetBytes(bytes);
    ASSERT_TRUE(Open(true, false));
    for (const std::u16string& text : texts) {
        const std::u16string read = stream.ReadText();
        // The count tells how many returns are gone, so the length must come back exactly even
        // where their places are unknown.
        EXPECT_EQ(read.size(), text.size());
        // Which of several line breaks had one, nobody knows.
        if (text.find(u"a\n//") == text.npos) {
            EXPECT_EQ(read, text);
        }
    }
    EXPECT_EQ(stream.ReadInt4(), 7);
}

TEST_F(Stream, ATextFileMayEndWithinALine) {
    SetBytes("1\n2\n34");
    ASSERT_TRUE(Open(true, false));
    EXPECT_EQ(stream.ReadInt4(), 1);
    EXPECT_EQ(stream.ReadInt4(), 2);
    // The last line has no end but is a full value; only the read after it fails.
    EXPECT_EQ(stream.ReadInt4(), 34);
    EXPECT_FALSE(stream.HasError());
    EXPECT_EQ(stream.ReadInt4(), 0);
    EXPECT_TRUE(stream.HasError());
}

TEST_F(Stream, WrongCountsOfTextsDoNotMakeADamagedFileSlow) {
    std::string lines;
    constexpr int texts = 200'000;
    // Each count sends the reader looking for 60,000 characters where there is one. Done for all
    // texts, that would be 200,000 * 60,000 = 12 billion steps.
    for (int i = 0; i < texts; ++i) lines += "60000\nx\n";
    SetBytes(lines);
    ASSERT_TRUE(Open(true, false));
    int read = 0;
    while (stream.ReadText() == u"x") ++read;
    // A few wrong counts are forgiven, but the reader gives up with an error before 100 of them.
    EXPECT_GT(read, 10);
    EXPECT_LT(read, 100);
    EXPECT_TRUE(stream.HasError());
}

TEST_P(Stream, ATextHasToFitTheReadersBuffer) {
    ASSERT_TRUE(Open(GetParam(), true));
    for (int i = 0; i < 2; ++i) stream.WriteText("", std::u16string(1000, u'a'));
    stream.Close();
    Open(GetParam(), false);
    // The buffer needs room for 1000 characters and the zero behind them.
    char16_t text[1001];
    EXPECT_TRUE(stream.ReadText(1001, text));
    EXPECT_EQ(text, std::u16string(1000, u'a'));
    EXPECT_FALSE(stream.ReadText(1000, text));
    // A text that does not fit leaves an empty string, not its first part.
    EXPECT_EQ(text[0], 0);
    EXPECT_TRUE(stream.HasError());
}

TEST_F(Stream, MemoryHoldsOneByteLessThanItsBlock) {
    const auto write = [&](void* block, size_t size) {
        EXPECT_TRUE(stream.OpenMemory(block, size));
        stream.WriteInt8("", 258);
        stream.WriteInt2("", 3);
        return stream.Close();
    };
    char block[11];
    // Without a block the stream only counts, so a caller can learn the size before it makes room.
    EXPECT_EQ(write(nullptr, 1), 10u);
    EXPECT_FALSE(stream.HasError());
    // The 8 + 2 bytes would just fill the block, but one byte has to stay free. Close still
    // returns the 10 that are needed.
    EXPECT_EQ(write(block, 10), 10u);
    EXPECT_TRUE(stream.HasError());
    EXPECT_EQ(write(block, 11), 10u);
    EXPECT_FALSE(stream.HasError());

    // All of it can be read, and nothing behind it.
    EXPECT_TRUE(stream.OpenMemory(block, 10));
    EXPECT_EQ(stream.ReadInt8(), 258);
    EXPECT_EQ(stream.GetBytesLeft(), 2u);
    EXPECT_EQ(stream.ReadInt2(), 3);
    EXPECT_FALSE(stream.HasError());
    EXPECT_EQ(stream.ReadInt1(), 0);
    EXPECT_TRUE(stream.HasError());
    // A size of 0 cannot be opened, whereas a null block with a size opens and fails at the first
    // read.
    EXPECT_FALSE(stream.OpenMemory(block, 0));
    EXPECT_TRUE(stream.HasError());
    EXPECT_TRUE(stream.OpenMemory(nullptr, 10));
    EXPECT_EQ(stream.ReadInt1(), 0);
    EXPECT_TRUE(stream.HasError());
}

TEST_F(Stream, CountingGoesOnAsLongAsItIsWritten) {
    ASSERT_TRUE(stream.OpenMemory(nullptr, 1));
    for (int i = 0; i < 10'000; ++i) stream.WriteInt1("", 1), stream.WriteInt8("", 1);
    const std::vector<char> data(50'000);
    stream.WriteData("", data.data(), data.size());
    // The fields add up to 10,000 * (1 + 8) + 50,000 = 140,000 bytes, far more than the size of 1
    // given to OpenMemory.
    EXPECT_EQ(stream.GetBytesMoved(), 140'000u);
    EXPECT_FALSE(stream.HasError());
}

TEST_P(Stream, AFullDiskIsAnError) {
    stream.text_mode = GetParam();
    ASSERT_TRUE(stream.Open(u"/dev/full", true));
    for (int i = 0; i < 10; ++i) stream.WriteText("more than the buffer holds", std::u16string(60'000, u'x'));
    // Texts this long reach the disk before Close, so the error is known at once.
    EXPECT_TRUE(stream.HasError());
    stream.Close();
    ASSERT_TRUE(stream.Open(u"/dev/full", true));
    stream.WriteInt4("less", 1);
    // A small field waits in the buffer and fails only when Close writes it out. Callers therefore
    // have to ask HasError after Close.
    stream.Close();
    EXPECT_TRUE(stream.HasError());
}

TEST_P(Stream, AnErrorKeepsTheOldFile) {
    SetBytes("old");
    ASSERT_TRUE(Open(GetParam(), true));
    // The old content may be replaced only by a file that was written without an error, so marking
    // one before Close must leave "old" in place.
    stream.SetError();
    stream.WriteInt4("", 1);
    stream.Close();
    EXPECT_TRUE(stream.HasError());
    EXPECT_EQ(GetBytes(), "old");
}

TEST_F(Stream, RealsAreFinite) {
    constexpr double infinite = std::numeric_limits<double>::infinity(), most = std::numeric_limits<double>::max();
    char block[40] = {};
    stream.OpenMemory(block, sizeof block);
    // A finite number too large for four bytes becomes the largest float and does not count as
    // mended. Infinity and NaN do: they are written as the largest or lowest value and as 0,
    // without an error.
    stream.WriteFloat4("", 1e300);
    EXPECT_FALSE(stream.HasMended());
    stream.WriteFloat4("", -infinite);
    stream.WriteFloat8("", infinite);
    stream.WriteFloat8("", std::nan(""));
    EXPECT_TRUE(stream.HasMended() && !stream.HasError());
    stream.OpenMemory(block, sizeof block);
    EXPECT_EQ(stream.ReadFloat4(), std::numeric_limits<float>::max());
    EXPECT_EQ(stream.ReadFloat4(), std::numeric_limits<float>::lowest());
    EXPECT_EQ(stream.ReadFloat8(), most);
    EXPECT_EQ(stream.ReadFloat8(), 0);

    // Reading is stricter than writing: an infinity found in the data gives 0 and an error. In
    // text, 1e999 counts too, since it is too large for a double.
    std::memcpy(block, &infinite, sizeof infinite);
    stream.OpenMemory(block, sizeof block);
    EXPECT_EQ(stream.ReadFloat8(), 0);
    EXPECT_TRUE(stream.HasError());
    for (const char* bad : {"nan\r\n", "-inf\r\n", "1e999\r\n"}) {
        SetBytes(bad);
        Open(true, false);
        EXPECT_EQ(stream.ReadFloat8(), 0);
        EXPECT_TRUE(stream.HasError()) << bad;
    }
}

TEST_P(Stream, SizesThatCannotBeTrueAreErrors) {
    const struct {
        const char* name;
        int32_t count;
        size_t item_size;
        bool fits;
    } cases[] = {
        {"nothing", 0, 1000, true},
        {"all that is there", 10, 1, true},
        {"negative", -1, 1, false},
        {"more than is there", INT32_MAX, 1, false},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(Open(GetParam(), true));
        stream.WriteInt4("", c.count);
        stream.WriteData("", "0123456789", 10);
        stream.Close();
        Open(GetParam(), false);
        // A count must not be negative or need more bytes than are left. A refused one comes back
        // as 0, so a caller's loop or allocation does nothing.
        EXPECT_EQ(stream.ReadCount(c.item_size), c.fits ? c.count : 0) << c.name;
        EXPECT_EQ(stream.HasError(), !c.fits) << c.name;
        // Opened again, because ReadCount has already taken the number.
        Open(GetParam(), false);
        EXPECT_EQ(stream.ReadSize(), c.fits ? c.count : 0) << c.name;
        EXPECT_EQ(stream.HasError(), !c.fits) << c.name;
    }
}

TEST_F(Stream, OldDrawingFilesKeepIdsInFewerBytes) {
    const struct {
        bool versioned;
        int32_t version;
        uint64_t id;
        size_t size;
    } cases[] = {
        {true, 39, ~uint64_t{1}, 4},
        {true, 45, ~uint64_t{1}, 8},
        {true, 49, 0x5'FFFF'FFFE, 8},
        {false, 45, 0x5'FFFF'FFFE, 8},
    };
    int64_t block = 0x5'FFFF'FFFE;
    // The lower half of the block is FFFFFFFE, or -2 as a signed number, and widened to 64 bits it
    // is ~1. Version 39 reads just those 4 bytes. Version 45 moves 8 but still uses only the lower
    // half. Version 49, or a stream that is not versioned, takes all 8.
    for (const auto& c : cases) {
        stream.versioned = c.versioned;
        stream.file_version = c.version;
        stream.OpenMemory(&block, sizeof block);
        EXPECT_EQ(stream.ReadId(), c.id) << c.version;
        EXPECT_EQ(stream.GetBytesMoved(), c.size) << c.version;
    }
}
