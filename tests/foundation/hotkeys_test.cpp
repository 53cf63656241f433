/*
 * Checks the shared hot key table and the list of command aliases, both of which hold a default
 * set that can be loaded again. The fixture clears them around the tests, because what one test
 * adds would change the counts of the next.
 */
#include "foundation/hotkeys.h"

#include <gtest/gtest.h>

class HotKeysTest : public testing::Test {
protected:
    void SetUp() override { KwClearHotKeyTable(); }
    void TearDown() override { KwClearHotKeyTable(), CommandAliasList->DeleteAll(); }
};

TEST_F(HotKeysTest, TheDefaultsReplaceThemselvesAndNothingElse) {
    CmdAddHotKey(u'E', 77);  // the virtual key has the code of the letter
    KwSetDefaultHotKeys();
    CmdAddCtrlHotKey(5, u'S');
    KwSetDefaultHotKeys();
    // A second round of defaults adds no rows: a key that is set again takes its old place.
    EXPECT_EQ(HotKeys.count, 10);
    ASSERT_TRUE(FindHotKey(u'S', true, KeyCtrl));
    EXPECT_EQ(FindHotKey(u'S', true, KeyCtrl)->command, 4);
    EXPECT_EQ(FindHotKey(u'E', false, 0)->command, 77);
    // Modifiers have to match, so S without Ctrl finds nothing.
    EXPECT_FALSE(FindHotKey(u'S', true, 0));
}

TEST_F(HotKeysTest, AFullTableStillReplaces) {
    for (int32_t key = 0; key < HotKeyTable::MaxCount; ++key) EXPECT_TRUE(CmdAddHotKey(key, key));
    // The keys 0 to 99 fill the table, so key 100 finds no room while 99 can still get a new
    // command.
    EXPECT_FALSE(CmdAddHotKey(100, 1));
    EXPECT_TRUE(CmdAddHotKey(99, 1));
    EXPECT_EQ(FindHotKey(99, false, 0)->command, 1);
}

TEST_F(HotKeysTest, TheDefaultAliasesTakeThePlaceOfAllOthers) {
    CommandAliasList->Append(new QmCmdAlias(u"LONGALIAS", u"SIXTEENCHARACTER"));
    auto* cut = static_cast<QmCmdAlias*>(CommandAliasList->head);
    // Aliases are cut to 7 characters and commands to 15.
    EXPECT_EQ(cut->alias, u"LONGALI");
    EXPECT_EQ(cut->command, u"SIXTEENCHARACTE");
    KwSetDefaultAliases();
    EXPECT_EQ(CommandAliasList->GetCount(), 27u);
    EXPECT_EQ(static_cast<QmCmdAlias*>(CommandAliasList->head)->command, u"ZOOM");
    EXPECT_EQ(static_cast<QmCmdAlias*>(CommandAliasList->tail)->command, u"3DFACE");
}
