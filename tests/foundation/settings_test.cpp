/*
 * Checks what is kept between runs: key files with lines of the form KEY=value, the settings file,
 * and profiles that hold the options alone. Tests write such files by hand or let the engine write
 * them, read them, and look at the global Settings, Options and KwEngine(). The fixture gives each
 * test an engine folder with its own Config. Much of the checking is about input that is missing,
 * out of range or cut off, and whether the old value, a default or an empty text results.
 */
#include "foundation/settings.h"

#include "foundation/keyfile.h"
#include "foundation/options.h"
#include "morvelant.h"
#include "tests/engine.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <iterator>

namespace {

class KeptSettings : public testing::Test {
protected:
    TestEngine engine{TestEngine::WithConfig, false};
    // Both paths are built from engine.folder, so engine has to be declared before them.
    const std::filesystem::path settings = engine.folder / "Config" / "Morvelant.cfg";
    const std::filesystem::path profile = engine.folder / "mine.qpr";

    void Put(const std::filesystem::path& file, std::string_view bytes) {
        std::filesystem::create_directories(file.parent_path());
        // Binary mode keeps line ends and single bytes just as the test gives them.
        std::ofstream(file, std::ios::binary) << bytes;
    }
    std::string Get(const std::filesystem::path& file) {
        std::ifstream in(file, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    bool ReadProfile(std::string_view lines) {
        // The heading is needed, as a file without it is not accepted as a profile.
        Put(profile, "Quenmar profile\n" + std::string(lines));
        return KwReadOptions(profile.u16string());
    }
};

}  // namespace

TEST_F(KeptSettings, KeyFilesHoldTheFirstValueOfEachKey) {
    // Keys ignore case, so SIZE=2 is a repeat and the first value 1 stays. The line " = a=b " is
    // split at its first equals sign and nothing is trimmed, which gives a key of one space. The
    // byte E9 is read as a character of a one-byte code page.
    std::string lines = "Size=1\r\nSIZE=2\nno key\n = a=b \nNAME=caf\xE9\n";
    for (int i = 0; i < 1200; ++i) lines += "KEY" + std::to_string(i) + "=" + std::string(400, 'x') + "\n";
    Put(profile, lines);
    CKwKeyFile keys;
    ASSERT_TRUE(keys.Load(profile.u16string()));
    EXPECT_EQ(*keys.Find(u"size"), u"1");
    EXPECT_EQ(*keys.Find(u" "), u" a=b ");
    EXPECT_EQ(*keys.Find(u"NAME"), u"caf\u00E9");
    // KEY0 to KEY995 are 996 keys; with the four lines before them that have an equals sign this
    // makes 1000, and what follows is dropped.
    EXPECT_EQ(keys.Find(u"KEY995")->size(), 400u);
    EXPECT_EQ(keys.Find(u"KEY996"), nullptr);
    // The value 1 lies outside 2 to 3, so the default 5 is returned. Equal bounds such as 3 and 3
    // switch the check off.
    EXPECT_EQ(keys.GetReal(u"Size", 5, 2, 3), 5);
    EXPECT_EQ(keys.GetReal(u"Size", 5, 3, 3), 1);
    EXPECT_EQ(keys.GetReal(u"None", 5, 0, 1), 5);
    EXPECT_FALSE(keys.Load(u"none"));
    // A failed load also drops the keys of the file read before.
    EXPECT_TRUE(keys.IsEmpty());
}

TEST_F(KeptSettings, AreWrittenAndReadBack) {
    qmInitialize();
    const std::u16string folder = engine.folder.u16string();
    // Cyrillic letters show that the text survives the way through the file, not only plain ASCII.
    Settings->command_font = u"\u0428\u0440\u0438\u0444\u0442";
    Settings->dialogs[DialogSelectFont].option = false;
    Settings->dialogs[DialogDrawingInfo].column_widths[1] = 77;
    KwEngine().last_folder = folder;
    Options->grip_size = 9;
    // Shutting down writes the settings file, so the values above have to be set before it.
    EXPECT_EQ(qmUninitialize(1), 1);

    const std::string text = Get(settings);
    EXPECT_TRUE(text.starts_with("SHOWRECENT=1\r\nWNDSTYLE=0\r\nCMDFONT="));
    EXPECT_TRUE(text.ends_with("\r\nDGDPR_COLW1=77\r\nLINETYPES=\r\nHATCHES=\r\nDEFAULT_LNG=English\r\n"));
    for (const char* line :
         {"DGLAY_FW=190\r\nDGLAY_FILTERS=1\r\nDGLAY_COLW0=0", "DGTS_COLW9=0\r\nDGTS_TEXT=\r\nDGIMG_X=-1",
          "DGPLUG_COLW3=0\r\nDGOPT_X=-1\r\nDGOPT_Y=-1\r\nDGOPT_W=550", "DGSF_H=500\r\nDGSF_SEP=0"})
        EXPECT_NE(text.find(std::string("\r\n") + line + "\r\n"), text.npos) << line;
    // The 76 lines are the options, as many as a profile holds below its heading.
    EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), 5 + 76 + 111 + 3);

    // Attaching again puts the defaults back in memory, as grip_size 4 shows, so the values
    // checked below can come only from the file.
    KwOnProcessAttach(folder);
    EXPECT_EQ(Options->grip_size, 4);
    qmInitialize();
    EXPECT_EQ(Settings->command_font, u"\u0428\u0440\u0438\u0444\u0442");
    EXPECT_FALSE(Settings->dialogs[DialogSelectFont].option);
    EXPECT_EQ(Settings->dialogs[DialogDrawingInfo].column_widths[1], 77);
    EXPECT_EQ(KwEngine().last_folder, folder);
    EXPECT_EQ(Options->grip_size, 9);
}

TEST_F(KeptSettings, SomeTextsGoWhenTheFileLacksThem) {
    // Puts known values in place before each reading, so a check can tell a text that was kept
    // from one that was emptied.
    const auto read = [&](std::string_view lines) {
        Settings->command_font = Settings->sample_text = u"old";
        KwEngine().hatch_file = KwEngine().last_folder = u"old";
        Settings->command_font_size = 15;
        Put(settings, lines);
        KwReadSettingsFile(settings.u16string());
    };
    // No line here has a key, and then nothing is touched, not even the texts that a file with
    // keys would empty.
    read("nothing\n");
    EXPECT_EQ(Settings->command_font, u"old");
    EXPECT_EQ(KwEngine().hatch_file, u"old");
    // One readable key is enough for missing texts to be emptied. HATCHES has no line end and
    // therefore counts as missing, too. "LASTDIR " with its space is another key, yet last_folder
    // is not among the texts that are emptied.
    read("cmdfontsize=12\nLASTDIR =x\nHATCHES=new.pat");
    EXPECT_EQ(Settings->command_font, u"");
    EXPECT_EQ(Settings->sample_text, u"");
    EXPECT_EQ(KwEngine().hatch_file, u"") << "the last line has no end";
    EXPECT_EQ(KwEngine().last_folder, u"old");
    EXPECT_EQ(Settings->command_font_size, 12);
    // A size of 30 is not accepted and leaves 15.
    read("CMDFONTSIZE=30\n");
    EXPECT_EQ(Settings->command_font_size, 15);
}

TEST_F(KeptSettings, AProfileHoldsTheOptionsAlone) {
    ASSERT_TRUE(KwWriteOptions(profile.u16string()));
    const std::string text = Get(profile);
    EXPECT_TRUE(text.starts_with("Quenmar profile\r\nTPLDRWNEW=\r\nTPLDIR=\r\nSHOWBLOCKBP=1\r\n"));
    EXPECT_TRUE(text.ends_with("\r\nOSMARKCOLOR=8372223\r\nEXPLODEARC=0\r\n"));
    // The heading and 76 options.
    EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), 77);
    for (const char* line : {"ZOOMSTEP=1.300", "ANGBASE=0.00000", "PDSIZE=-3.00000", "SELPENCOLOR=16711935",
                             "DRAGPENCOLOR=13447885", "GRIPCOLOR=16727808", "ANGSEPDMS=d'\"", "COLORBACKP=11119017"})
        EXPECT_NE(text.find(std::string("\r\n") + line + "\r\n"), text.npos) << line;

    // The device opens like a file but takes no bytes, so the failure shows only if writing itself
    // is checked.
    EXPECT_FALSE(KwWriteOptions(u"/dev/full"));
    EXPECT_FALSE(KwReadOptions(u"none.qpr"));
    // The heading has to be the very first line; after an empty line it no longer counts.
    Put(profile, "\r\nQuenmar profile\nGRIPSIZE=8\n");
    EXPECT_FALSE(KwReadOptions(profile.u16string()));
    // Only the start of the first line is compared, so text behind the heading does no harm.
    Put(profile, "Quenmar profile 2\nGRIPSIZE=8\n");
    EXPECT_TRUE(KwReadOptions(profile.u16string()));
    EXPECT_EQ(Options->grip_size, 8);
}

TEST_F(KeptSettings, OptionsThatCouldDoHarmAreIgnored) {
    // Most values outside their range leave the option as it was. The angle is turned into the
    // range from zero instead: -1.570796 + 6.283185 = 4.712389. A number too large for 32 bits
    // becomes the largest one, and -1 counts as true for a switch.
    ASSERT_TRUE(
        ReadProfile("LUNITS=7\nSPLINESEGS=51\nCHARQUALITY=0\nZOOMSTEP=1\nANGBASE=-1.570796\nGRIPS=-1\n"
                    "PANSTEP=99999999999\nANGSEPDMS=ab c\n"));
    EXPECT_EQ(Options->lunits, 2);
    EXPECT_EQ(Options->spline_segments, 30);
    EXPECT_EQ(Options->char_quality, 3);
    EXPECT_EQ(Options->zoom_step, 1.3);
    EXPECT_NEAR(Options->angbase, 4.712389, 1e-5);
    EXPECT_TRUE(Options->grips);
    EXPECT_EQ(Options->pan_step, INT32_MAX);
    EXPECT_EQ(Options->dms_separators, u"ab");
    // The values 5 and 50 pass where 7 and 51 were refused above.
    ASSERT_TRUE(ReadProfile("LUNITS=5\nSPLINESEGS=50\nCHARQUALITY=7\nZOOMSTEP=9\n"));
    EXPECT_EQ(Options->lunits, 5);
    EXPECT_EQ(Options->spline_segments, 50);
    EXPECT_EQ(Options->char_quality, 7);
    EXPECT_EQ(Options->zoom_step, 9);
    // Setting an option from code goes through the same check: a factor of 1 would not zoom at
    // all, while 1.01 is enough.
    KwSetOption(&KwOptions::zoom_step, 1.0);
    EXPECT_EQ(Options->zoom_step, 9);
    KwSetOption(&KwOptions::zoom_step, 1.01);
    EXPECT_EQ(Options->zoom_step, 1.01);

    KwSetDefaultOptions();
    // The defaults do not reach lunits, which keeps the 5 of the profile.
    EXPECT_EQ(Options->lunits, 5);
    EXPECT_EQ(Options->zoom_step, 1.3);
}

TEST_F(KeptSettings, TemplatesHaveToExist) {
    Put(engine.folder / "Templates" / "a.qmd", "");
    // Tells the engine its folder, since names that start with a backslash are looked for in
    // Templates below it.
    KwOnProcessAttach(engine.folder.u16string());
    const std::u16string full = (engine.folder / "Templates" / "a.qmd").u16string();
    for (const std::u16string& name : {std::u16string(u"\\a.qmd"), full}) {
        KwSetTemplateDrawing(name);
        EXPECT_EQ(Options->template_drawing, name);
        ASSERT_TRUE(ReadProfile("TPLDIR=" + engine.folder.string() + "\n"));
        EXPECT_EQ(Options->template_folder, engine.folder.u16string());
        // A template that exists survives the return to the defaults.
        KwSetDefaultOptions();
        EXPECT_EQ(Options->template_drawing, name);
    }
    // Names that lead to no file or folder clear the option; the valid name set by the loop above
    // must not stay.
    for (const char16_t* name : {u"/nowhere/a.qmd", u"\\b.qmd", u"\\", u""}) {
        KwSetTemplateDrawing(name);
        EXPECT_EQ(Options->template_drawing, u"");
        KwSetTemplateFolder(name);
        EXPECT_EQ(Options->template_folder, u"");
    }
}
