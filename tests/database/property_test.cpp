/*
 * Checks how a row of a property list is filled, flagged and sorted, and how typed text becomes a
 * value. Rows are set through their methods and then read field by field. The formats work on a
 * QmPropExchange: parse fills it and tells whether the text was taken, and print turns it back
 * into text. The tests of sorting and of numbers start an engine first, the others do without.
 */
#include "database/property.h"
#include "platform/system/utf.h"
#include "tests/engine.h"

#include "morvelant.h"

#include <gtest/gtest.h>

TEST(PropertyRow, LabelsHoldNameAndDescription) {
    // With two separators the part between them is dropped. A name keeps 31 characters, here up to
    // the blank after "its".
    const struct {
        const char16_t *label, *name, *description;
    } cases[] = {
        {u"Layer//Specifies the layer", u"Layer", u"Specifies the layer"},
        {u"Layer", u"Layer", u""},
        {u"Layer//First//Second", u"Layer", u"Second"},
        {u"A name that is longer than its place", u"A name that is longer than its ", u""},
    };
    for (const auto& [label, name, description] : cases) {
        QmPropDesc row;
        row.Set(3013, PropList, label, 0);
        EXPECT_EQ(row.name, name);
        EXPECT_EQ(row.description, description);
    }
}

TEST(PropertyRow, WhatIsDisabledCannotBeEdited) {
    QmPropDesc row;
    row.Set(1, PropEdit, u"", QmPropDesc::Disabled);
    EXPECT_TRUE(row.disabled && row.read_only && !row.rebuild_rows);
    // Setting the same row again must clear the flags of the time before.
    row.Set(1, PropEdit, u"", QmPropDesc::RebuildRows);
    EXPECT_TRUE(!row.disabled && !row.read_only && row.rebuild_rows);
    row.AddChoice(1);
    row.SetCategory(u"General");
    EXPECT_TRUE(row.kind == PropCategory && row.id == 0 && row.choices.empty());
}

TEST(PropertyRow, RecordsStandInTheOrderOfTheirNames) {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    QmPropDesc row;
    row.Set(3013, PropList, u"", 0);
    std::vector<int32_t> sorted(3);
    // Made in the order C, A, b, so the serials don't follow the names. Sorting by character codes
    // would fail too, as it puts b after C.
    for (const int i : {2, 0, 1}) {
        const char16_t* const names[] = {u"A", u"b", u"C"};
        auto* layer = KwFromHandle<QmDbTableRecord>(qmDrwAddLayer(drawing, names[i], u"", nullptr, 25), TagRecord);
        row.AddChoice(sorted[i] = layer->serial);
    }
    row.SortChoices(*KwFromHandle<QmDrawing>(drawing, SignDrawing)->GetTable(TableLayer));
    EXPECT_EQ(row.choices, sorted);
    qmDeleteDrawing(drawing);
}

TEST(PropertyRow, TakesOnlyWhatIsANumberToItsEnd) {
    TestEngine engine;
    // Blanks around a number do no harm, but anything left behind it refuses the whole text. So
    // does nan, which strtod would take.
    const struct {
        const QmPropFormat& format;
        const char16_t* text;
        bool is_taken;
    } cases[] = {{AsReal, u" -1.5e3 ", true}, {AsReal, u"12abc", false}, {AsReal, u"", false},
                 {AsReal, u"nan", false},     {AsWhole, u"7", true},     {AsWhole, u"7.5", false},
                 {AsTurn, u"30", true},       {AsTurn, u"30 m", false}};
    for (const auto& [format, text, is_taken] : cases) {
        QmPropExchange value;
        EXPECT_EQ(format.parse(text, {nullptr, nullptr}, value), is_taken) << ToUtf8(text);
    }
}

TEST(PropertyRow, LinesEndByACodeThatNoBackslashTakes) {
    // In the last case a backslash stands before the line end. Just adding \P would give \\P, a
    // backslash and the letter P, so the backslash is doubled first and \\\P comes out.
    const struct {
        const char16_t *lines, *text;
    } cases[] = {
        {u"wall\nof oak\n", u"wall\\Pof oak\\P"},
        {u"\\\\Plan", u"\\\\Plan"},
        {u"C:\\\nand more", u"C:\\\\\\Pand more"},
    };
    for (const auto& c : cases) {
        QmPropExchange value;
        EXPECT_TRUE(AsTextLines.parse(c.lines, {}, value));
        EXPECT_EQ(value.text, c.text);
        QmPropExchange again;
        AsTextLines.parse(AsTextLines.print(value, {}), {}, again);
        EXPECT_EQ(again.text, c.text) << "looked at, and left as it was";
    }
}
