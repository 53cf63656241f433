// english_test.cpp: the built-in English texts, as the engine reads them.
#include "foundation/language.h"

#include <gtest/gtest.h>

#include <map>

namespace {

using View = std::u16string_view;

class English : public testing::Test {
protected:
    void SetUp() override { KwLoadDefaultStrings(); }
    void TearDown() override { KwLangReset(); }

    /// Calls `check` with each key and its text.
    template <class Check>
    static void ForEach(Check check) {
        for (const auto* entry = KwBuiltInStrings().GetFirst(); entry; entry = entry->GetNext()) {
            SCOPED_TRACE(std::string(entry->key.begin(), entry->key.end()));
            check(View(entry->key), View(entry->text));
        }
    }
};

}  // namespace

TEST_F(English, EveryKeyStandsOnceAndHasAText) {
    EXPECT_EQ(KwBuiltInStrings().GetCount(), 1799u);
    std::map<View, int> seen;
    ForEach([&](View key, View text) {
        EXPECT_EQ(++seen[key], 1);
        EXPECT_EQ(key.find_first_not_of(u"ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_"), View::npos);
        EXPECT_FALSE(text.empty());
    });
}

TEST_F(English, FormatsTakeTheValuesThatTheEngineFillsIn) {
    const struct {
        View values, keys;
    } cases[] = {
        {u"%s",
         u" SNAP_START SNAP_ANGLE SNAP_HOR SNAP_VER LMI_REPEAT CIRCLE_CENTER CIRCLE_RADIUS CIRCLE_DIAMETER"
         u" BLK_NOTHING BLK_EXIST BLK_SELFREF BASEPT_SPEC ECW_CANTOPEN TIN_CANTOPEN FILLET_START RASTER_OK"
         u" PAGE_NODEL2 APP_CANT_OPEN_FILE APP_CANT_SAVE_FILE APP_FILE_IS_OPENED APP_FILE_EXIST APP_SAVECHANGES"
         u" APP_NOFILETYPE APP_FILE_LOADQMD DG_OPT_ERR_LOAD DG_OPT_ERR_SAVE DG_LLT_LOADED DG_LW_CURRENT"
         u" DG_FR_FONT DG_FR_STYLE DG_BLF_EXIST DG_MLS_CURRENT "},
        {u"%s%s", u" MTEXT_INFO DIST_TOOLTIP DIST_RESULT AREA_TOOLTIP AREA_RESULT APP_FONT_SUBST APP_FILE_LOADBYPLUG "},
        {u"%s%s%c", u" POLAR_TOOLTIP "},
        {u"%c%s%c", u" UNKNOWN_COMMAND "},
        {u"%d", u" DG_BLK_NSEL DG_BLKS_NUMDELETED "},
        {u"%d%d",
         u" SELECTED DG_LAY_NODEL2 DG_LAY_STATUS DG_LT_NODEL2 DG_TS_NODEL2 DG_PS_NODEL2 DG_LO_NODEL2"
         u" DG_BMP_SIZE "},
        {u"%f%f%f%f", u" DG_PRN_MARGINS2 "},
    };
    ForEach([&](View key, View text) {
        View values;
        for (const auto& c : cases)
            if (c.keys.find(u' ' + std::u16string(key) + u' ') != View::npos) values = c.values;
        EXPECT_TRUE(HaveSameConversions(text, values));
    });
}

TEST_F(English, NothingIsCutWhereItIsShown) {
    ForEach([](View key, View text) {
        // A language file holds 250 characters, a tool button's tip 62, a property's name 31.
        const View shown = key.starts_with(u"PROP_") ? text.substr(0, text.find(u"//")) : text;
        EXPECT_LE(text.size(), 250u);
        EXPECT_LE(shown.size(), key.starts_with(u"PROP_") ? 31u : key.find(u"_TT_") != View::npos ? 62u : 250u);
    });
}
