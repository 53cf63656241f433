/*
 * Draws and measures text through the GDI calls and checks where the ink falls, how wide lines are
 * and which outlines come back. Paper holds a white bitmap with its context and current font; a
 * test sets a font, writes, and then reads the bounds of the ink. ReadOutline turns the packed
 * outline records into short path text for comparison. Many numbers follow from the measures of
 * the DejaVu and Liberation fonts, which must be installed.
 */
#include "platform/graphics/device.h"
#include "platform/graphics/font.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/glyph.h"
#include "platform/system/files.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <string>

#include <stdlib.h>
#include <unistd.h>

namespace {

/// A white picture, and where the black ink on it lies.
struct Paper {
    HDC dc = CreateCompatibleDC(nullptr);
    HGDIOBJ bitmap, font = nullptr;

    // The context is declared first, so it is ready when the bitmap is made from it.
    explicit Paper(int width = 200, int height = 100) : bitmap(CreateCompatibleBitmap(dc, width, height)) {
        SelectObject(dc, bitmap);
        // Otherwise the box behind the letters would be painted too; tests that want it switch
        // back to OPAQUE.
        SetBkMode(dc, TRANSPARENT);
    }
    // Deleting the context lets go of the bitmap and the font, which could not be deleted while
    // selected.
    ~Paper() {
        DeleteDC(dc);
        DeleteObject(bitmap);
        DeleteObject(font);
    }

    // A negative height is the size of the em, a positive one that of the whole line. The
    // escapement turns the line in tenths of a degree, and "lines" switches on both underline and
    // strikeout.
    void SetFont(int height, const char16_t* face = u"DejaVu Sans", int escapement = 0, int weight = 400,
                 bool lines = false, int width = 0) {
        const HGDIOBJ made =
            CreateFontW(height, width, escapement, 0, weight, 0, lines, lines, DEFAULT_CHARSET, 0, 0, 0, 0, face);
        SelectObject(dc, made);
        // The old font is deleted after the new one has taken its place, as a selected font
        // refuses to go. The first time there is no old one.
        DeleteObject(std::exchange(font, made));
    }
    void Write(int x, int y, std::u16string_view text) {
        EXPECT_TRUE(TextOutW(dc, x, y, text.data(), static_cast<int>(text.size())));
    }
    int GetTextWidth(std::u16string_view text) {
        // Starts with impossible values, so that a call that leaves the size alone does not pass
        // for an empty text.
        SIZE size{-1, -1};
        EXPECT_TRUE(GetTextExtentPoint32W(dc, text.data(), static_cast<int>(text.size()), &size));
        return size.cx;
    }

    // Looks at the lowest byte of a pixel and counts it as ink when it is below the limit. Right
    // and bottom lie one past the last ink. Without any ink the result is INT_MAX, INT_MAX, 0, 0,
    // so a right side of 0 tells that nothing was drawn.
    RECT GetInk(int darkest = 128) const {
        const BitmapPixels picture = GetBitmapPixels(bitmap);
        RECT ink{INT_MAX, INT_MAX, 0, 0};
        for (int y = 0; y < picture.height; ++y)
            for (int x = 0; x < picture.width; ++x)
                if (static_cast<int>(picture.pixels[y * picture.stride + x] & 0xFF) < darkest)
                    ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x + 1),
                           std::max(ink.bottom, y + 1)};
        return ink;
    }
};

std::string ToText(const RECT& r) {
    return std::to_string(r.left) + " " + std::to_string(r.top) + " " + std::to_string(r.right) + " " +
           std::to_string(r.bottom);
}

/// A native outline as a path: M, L and Q with whole numbers, as a program would read it.
std::string ReadOutline(HDC dc, UINT character, GLYPHMETRICS& metrics) {
    static constexpr MAT2 identity{{0, 1}, {0, 0}, {0, 0}, {0, 1}};
    // Without a buffer the call answers how many bytes the outline needs; the second call must
    // then fill exactly as many.
    const DWORD size = GetGlyphOutlineW(dc, character, GGO_NATIVE, &metrics, 0, nullptr, &identity);
    if (size == GDI_ERROR) return "failed";
    std::vector<char> bytes(size);
    EXPECT_EQ(GetGlyphOutlineW(dc, character, GGO_NATIVE, &metrics, size, bytes.data(), &identity), size);
    std::string path;
    const auto add = [&](char verb, const POINTFX& p) {
        // Takes the whole part of each number and drops the fraction, which is nothing in the
        // cases compared letter by letter.
        path += (verb + std::to_string(p.x.value)) + ',' + std::to_string(p.y.value) + ' ';
    };
    for (size_t at = 0; at < size;) {
        TTPOLYGONHEADER header;
        // Copies the records out of the byte buffer instead of pointing into it, which leaves
        // alignment aside.
        std::memcpy(&header, &bytes[at], sizeof header);
        EXPECT_EQ(header.dwType, DWORD{TT_POLYGON_TYPE});
        add('M', header.pfxStart);
        // The size in the header covers the header itself and the curves behind it, so it leads to
        // the next contour.
        const size_t end = at + header.cb;
        for (at += sizeof header; at < end;) {
            WORD type, count;
            std::memcpy(&type, &bytes[at], 2);
            std::memcpy(&count, &bytes[at + 2], 2);
            at += 4;
            for (int i = 0; i < count; ++i, at += sizeof(POINTFX)) {
                POINTFX p;
                std::memcpy(&p, &bytes[at], sizeof p);
                // In a curve record the points before the last are control points, shown as "c",
                // and the last one lies on the curve, shown as "Q". A record of three points reads
                // c, c, Q.
                add(type == TT_PRIM_LINE ? 'L' : i + 1 < count ? 'c' : 'Q', p);
            }
        }
        // The curves must end exactly where the header said, or the next header would be read from
        // the wrong place.
        EXPECT_EQ(at, end);
    }
    return path;
}

}  // namespace

TEST(Fonts, AreListedByFamilyWithTheirMostRegularFile) {
    const std::vector<InstalledFont> fonts = ListInstalledFonts();
    EXPECT_TRUE(
        std::is_sorted(fonts.begin(), fonts.end(), [](const auto& a, const auto& b) { return a.name < b.name; }));
    for (const auto& [name, file] : {std::pair(u"DejaVu Sans", u"/DejaVuSans.ttf"),
                                     std::pair(u"Liberation Mono", u"/LiberationMono-Regular.ttf")}) {
        const auto is_it = [name = name](const InstalledFont& font) { return font.name == name; };
        // One entry for a family, though it has files for bold and slanted letters as well.
        EXPECT_EQ(std::count_if(fonts.begin(), fonts.end(), is_it), 1);
        const auto font = std::find_if(fonts.begin(), fonts.end(), is_it);
        // Stops the test here, since the lines below look into the found entry.
        ASSERT_NE(font, fonts.end());
        EXPECT_TRUE(font->path.ends_with(file));
        EXPECT_EQ(font->size, GetFileInfo(font->path)->size);
    }
}

TEST(Fonts, UnknownFacesAreDrawnInTheUsualSans) {
    Paper paper;
    // Tells faces apart by the width of one text at a large size, where different fonts hardly
    // agree by chance.
    const auto measure = [&](const char16_t* face) {
        paper.SetFont(-100, face);
        return paper.GetTextWidth(u"Wide measures");
    };
    const int usual = measure(u"DejaVu Sans");
    EXPECT_EQ(measure(u"No Such Face"), usual);
    EXPECT_EQ(measure(u""), usual);
    // Names are matched without regard to capitals.
    EXPECT_EQ(measure(u"dejavu sans"), usual);
    EXPECT_NE(measure(u"DejaVu Sans Mono"), usual);
    // Arial is answered by a face made with the same widths, not by the usual one.
    EXPECT_EQ(measure(u"Arial"), measure(u"Liberation Sans"));
}

/// Looks at fonts in a process that has no others than these, by the names that they get here.
static void CheckNames(const std::filesystem::path& folder) {
    // Two names are alike far beyond 31 letters, the most that the face field of a LOGFONTW can
    // hold beside its ending zero. Anything that cut names to that length would mix them up.
    static constexpr std::pair<const char*, const char*> fonts[] = {
        {"dejavu/DejaVuSans.ttf", "Open Test SemiBold"},
        {"dejavu/DejaVuSansMono.ttf", "A family of more than thirty-one letters: One"},
        {"dejavu/DejaVuSerif.ttf", "A family of more than thirty-one letters: Two"},
    };
    std::ofstream settings(folder / "fonts.conf");
    // The cache goes into the same folder, which keeps this list of fonts apart from the one of
    // the system.
    settings << "<fontconfig><dir>" << folder.string() << "</dir><cachedir>" << folder.string() << "</cachedir>";
    for (const auto& [file, name] : fonts) {
        const std::filesystem::path copy = folder / std::filesystem::path(file).filename();
        std::filesystem::copy_file(std::filesystem::path("/usr/share/fonts/truetype") / file, copy);
        // Renames the family while the file is scanned, so the font is known by the new name from
        // then on although the file is unchanged.
        settings << "<match target='scan'><test name='file'><string>" << copy.string()
                 << "</string></test><edit name='family'><string>" << name << "</string></edit></match>";
    }
    settings << "</fontconfig>";
    // Writes out what is still buffered, because the settings are read by name further down.
    settings.close();
    // Must come before the first question about fonts in this process; later it would have no
    // effect on the list.
    setenv("FONTCONFIG_FILE", (folder / "fonts.conf").c_str(), true);

    std::u16string names;
    for (const InstalledFont& font : ListInstalledFonts()) names += font.name + u'\n';
    EXPECT_EQ(names,
              u"A family of more than thirty-one letters: One\nA family of more than thirty-one letters: Two\n"
              u"Open Test SemiBold\n");
    Paper paper;
    const auto measure = [&](const char16_t* face) {
        paper.SetFont(-1000, face);
        return paper.GetTextWidth(u"W");
    };
    // Each file has its own width for "W", in thousandths of the em: 989 for the sans, 602 for the
    // mono, 1028 for the serif. The numbers thus show which file a name led to.
    EXPECT_EQ(measure(u"open test semibold"), 989);
    EXPECT_EQ(measure(u"A family of more than thirty-one letters: One"), 602);
    EXPECT_EQ(measure(u"A family of more than thirty-one letters: Two"), 1028);
}

TEST(Fonts, AreKnownByTheirWholeNames) {
    // mkdtemp replaces the six X in place, so the text must be a string that can be changed.
    std::string folder = (std::filesystem::temp_directory_path() / "morvelant.XXXXXX").string();
    ASSERT_TRUE(mkdtemp(folder.data()));
    // The fonts are listed once in a process, so this takes one of its own.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // The threadsafe style starts the program anew for the child, where no fonts have been listed
    // yet. Failed expectations in the child are not seen here by themselves, so they are turned
    // into its exit code, and 0 means that none failed.
    EXPECT_EXIT((CheckNames(folder), _exit(HasFailure())), testing::ExitedWithCode(0), "");
    std::filesystem::remove_all(folder);
}

TEST(Fonts, HeightIsThatOfTheEmOrOfTheLine) {
    Paper paper;
    TEXTMETRICW em, line;
    paper.SetFont(-1000);
    ASSERT_TRUE(GetTextMetricsW(paper.dc, &em));
    // The internal leading is what the line has beyond the em, so the difference gives back the
    // size asked for.
    EXPECT_EQ(em.tmHeight - em.tmInternalLeading, 1000);
    EXPECT_EQ(em.tmAscent + em.tmDescent, em.tmHeight);
    // Asks for the same font by its line height; the metrics must then agree but for rounding.
    paper.SetFont(em.tmHeight);
    ASSERT_TRUE(GetTextMetricsW(paper.dc, &line));
    EXPECT_EQ(line.tmHeight, em.tmHeight);
    EXPECT_NEAR(line.tmAveCharWidth, em.tmAveCharWidth, 1);
    // A width says how wide the letters are on average.
    const int natural = paper.GetTextWidth(u"stretched");
    paper.SetFont(em.tmHeight, u"DejaVu Sans", 0, 400, false, em.tmAveCharWidth * 2);
    // Asking for twice the average width stretches the text to twice its length. Rounding in
    // single letters may add up to a few pixels.
    EXPECT_NEAR(paper.GetTextWidth(u"stretched"), natural * 2, 3);
}

TEST(Glyphs, OutlinesBeginOnTheCurveAndCloseTheirCurves) {
    const HDC dc = CreateDCW(u"DISPLAY", nullptr, nullptr, nullptr);
    // At this size a pixel is a unit of the file.
    LOGFONTW wish{};
    // The font file divides its em into 2048 units.
    wish.lfHeight = -2048;
    // Copies the 11 letters without an ending zero, which is there already since the structure was
    // cleared.
    std::copy_n(u"DejaVu Sans", 11, wish.lfFaceName);
    const HGDIOBJ font = CreateFontIndirectW(&wish), old = SelectObject(dc, font);
    struct Case {
        const char* name;
        char16_t character;
        const char* path;
        int origin_x, origin_y, width, height, advance;
    };
    // Heights count upwards from the base line, and the origin is the upper left corner of the
    // black box. For "I" the box is 403 - 201 = 202 wide and 1493 high. The sign for a missing
    // letter reaches from -362 to 1444, which makes 1806.
    const Case cases[] = {
        {"straight lines", u'I', "M201,1493 L403,1493 L403,0 L201,0 ", 201, 1493, 202, 1493, 604},
        {"nothing to see", u' ', "", 0, 0, 0, 0, 651},
        {"what is missing has a sign", u'\uE123',
         "M102,-362 L102,1444 L1126,1444 L1126,-362 M217,-248 L1012,-248 L1012,1329 L217,1329 ", 102, 1444, 1024, 1806,
         1229},
    };
    GLYPHMETRICS metrics;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(ReadOutline(dc, c.character, metrics), c.path);
        EXPECT_EQ(metrics.gmptGlyphOrigin.x, c.origin_x);
        EXPECT_EQ(metrics.gmptGlyphOrigin.y, c.origin_y);
        EXPECT_EQ(metrics.gmBlackBoxX, UINT(c.width));
        EXPECT_EQ(metrics.gmBlackBoxY, UINT(c.height));
        EXPECT_EQ(metrics.gmCellIncX, c.advance);
    }
    const std::string round = ReadOutline(dc, u'o', metrics);
    // One contour for the outer edge and one for the hole.
    EXPECT_EQ(std::count(round.begin(), round.end(), 'M'), 2);
    EXPECT_GT(std::count(round.begin(), round.end(), 'c'), 8);
    // Each of its contours is one curve all around, back to the start.
    const std::string start = round.substr(1, round.find(' '));
    // The start still has its trailing space, so this finds a contour whose last curve point is
    // its first point, directly followed by the next contour.
    EXPECT_NE(round.find("Q" + start + "M"), std::string::npos) << round;
    // The font must leave the context before it can be deleted.
    SelectObject(dc, old);
    EXPECT_TRUE(DeleteObject(font));
    DeleteDC(dc);
}

TEST(Glyphs, WhatCanNotBeAnsweredFails) {
    Paper paper;
    paper.SetFont(-2000);
    // The numbers are pairs of a fraction and a whole part, so {0, 1} is one and {0, 2} is two.
    static constexpr MAT2 identity{{0, 1}, {0, 0}, {0, 0}, {0, 1}}, doubled{{0, 2}, {0, 0}, {0, 0}, {0, 2}};
    GLYPHMETRICS metrics;
    char buffer[16];
    // Asking for the metrics needs no buffer, and success is 0, not a size.
    EXPECT_EQ(GetGlyphOutlineW(paper.dc, 'I', GGO_METRICS, &metrics, 0, nullptr, &identity), 0u);
    // A buffer that is too small is an error, not a reason to cut the outline short.
    EXPECT_EQ(GetGlyphOutlineW(paper.dc, 'I', GGO_NATIVE, &metrics, sizeof buffer, buffer, &identity), GDI_ERROR);
    EXPECT_EQ(GetGlyphOutlineW(paper.dc, 'I', GGO_NATIVE, &metrics, 0, nullptr, &doubled), GDI_ERROR);
    EXPECT_EQ(GetGlyphOutlineW(nullptr, 'I', GGO_METRICS, &metrics, 0, nullptr, &identity), GDI_ERROR);
    // Its outline would not fit the numbers it is written in.
    paper.SetFont(-200000);
    // The whole part of a coordinate has 16 bits and ends at 32767, while the "I" would be 200000
    // * 1493 / 2048, about 145800, high.
    EXPECT_EQ(GetGlyphOutlineW(paper.dc, 'I', GGO_NATIVE, &metrics, 0, nullptr, &identity), GDI_ERROR);
}

TEST(Glyphs, CubicCurvesBecomeQuadraticOnes) {
    // A circle of four arcs, as fonts with such curves draw it.
    constexpr int r = 1000, k = 552;
    // The control points stand 0.552 of the radius from the ends of an arc, the usual share for
    // drawing a quarter circle with one cubic curve.
    FT_Vector points[] = {{r, 0},  {r, k},   {k, r},   {0, r},  {-k, r}, {-r, k},
                          {-r, 0}, {-r, -k}, {-k, -r}, {0, -r}, {k, -r}, {r, -k}};
    // Takes the element type from the structure, so that the arrays fit whichever type the
    // FreeType headers declare.
    std::remove_pointer_t<decltype(FT_Outline::tags)> tags[12];
    // Each third point lies on the circle, and the two between are control points.
    for (int i = 0; i < 12; ++i) tags[i] = i % 3 ? FT_CURVE_TAG_CUBIC : FT_CURVE_TAG_ON;
    std::remove_pointer_t<decltype(FT_Outline::contours)> ends[] = {11};
    const FT_Outline outline{1, 12, points, tags, ends, 0};
    const auto contours = GetContours(outline, 1, 1, 0.5);
    ASSERT_EQ(contours.size(), 1u);
    const GlyphContour& circle = contours[0];
    EXPECT_LE(circle.size(), 40u);
    // The result must alternate between points on the curve and single control points. The
    // remainder joins the last curve to the first point.
    for (size_t i = 0; i < circle.size(); i += 2) {
        const GlyphPoint a = circle[i], b = circle[i + 1], c = circle[(i + 2) % circle.size()];
        ASSERT_TRUE(a.on_curve && !b.on_curve && c.on_curve);
        for (double t : {0.0, 0.25, 0.5}) {
            const auto at = [&](double GlyphPoint::*axis) {
                // The formula of a quadratic curve, worked out for x and y in turn. The distance
                // from the centre may differ from 1000 by at most 1.
                return (1 - t) * (1 - t) * (a.*axis) + 2 * t * (1 - t) * (b.*axis) + t * t * (c.*axis);
            };
            EXPECT_NEAR(std::hypot(at(&GlyphPoint::x), at(&GlyphPoint::y)), r, 1);
        }
    }
}

TEST(Glyphs, RangesTellWhichCharactersThereAre) {
    Paper paper;
    paper.SetFont(-10);
    // Without a place to write, the call answers the number of bytes needed, which depends on how
    // many ranges the font has.
    std::vector<char> memory(GetFontUnicodeRanges(paper.dc, nullptr));
    ASSERT_GT(memory.size(), sizeof(GLYPHSET));
    auto* const set = reinterpret_cast<GLYPHSET*>(memory.data());
    EXPECT_EQ(GetFontUnicodeRanges(paper.dc, set), memory.size());
    const auto has = [&](int character) {
        // A range holds its first character and a count, so the end is one past the last one.
        return std::any_of(set->ranges, set->ranges + set->cRanges,
                           [=](const WCRANGE& r) { return r.wcLow <= character && character < r.wcLow + r.cGlyphs; });
    };
    EXPECT_TRUE(has(0x2205));
    EXPECT_TRUE(has(u'A'));
    EXPECT_FALSE(has(0xE123));
}

TEST(TextOut, StandsWhereItsAlignmentSays) {
    struct Case {
        const char* name;
        UINT align;
        // Counts tenths of a degree against the clock: 900 runs upwards and 2700 downwards.
        int escapement;
        // Worked out at size 40 around (100,100). On the base line "H" starts at 100 + 0.098 * 40
        // = 104 and rises to 100 - 0.729 * 40 = 71. Centring moves it left by half its width, 15,
        // to 89. With TA_TOP the base line sinks by 0.928 * 40 to 137.
        RECT ink;
    };
    // The letter "H" is 0.729 high, 0.752 wide and has 0.098 of room on both sides; the line rises 0.928 above its base
    // and sinks 0.236 below.
    const Case cases[] = {
        {"left on the base line", TA_LEFT | TA_BASELINE, 0, {104, 71, 126, 100}},
        {"centred on the base line", TA_CENTER | TA_BASELINE, 0, {89, 71, 111, 100}},
        {"right on the base line", TA_RIGHT | TA_BASELINE, 0, {74, 71, 96, 100}},
        {"below", TA_LEFT | TA_TOP, 0, {104, 108, 126, 137}},
        {"above", TA_CENTER | TA_BOTTOM, 0, {89, 62, 111, 91}},
        {"upwards", TA_LEFT | TA_BASELINE, 900, {71, 74, 100, 96}},
        {"upside down", TA_LEFT | TA_BASELINE, -1800, {74, 100, 96, 129}},
        {"downwards, right aligned", TA_RIGHT | TA_BASELINE, 2700, {100, 74, 129, 96}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Paper paper(200, 200);
        paper.SetFont(-40, u"DejaVu Sans", c.escapement);
        // The answer is the alignment before, and 0 stands for left and top.
        EXPECT_EQ(SetTextAlign(paper.dc, c.align), 0u);
        paper.Write(100, 100, u"H");
        const RECT ink = paper.GetInk();
        for (const auto side : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
            EXPECT_NEAR(ink.*side, c.ink.*side, 1) << ToText(ink);
    }
}

TEST(TextOut, LettersThatAFaceLacksComeFromAnother) {
    const auto look = [](const char16_t* face, const char16_t* text, int size) {
        Paper paper;
        paper.SetFont(-size, face);
        // Faces differ in how high they rise above the base line, so aligning at the top would
        // shift the same letter between them.
        SetTextAlign(paper.dc, TA_BASELINE);
        paper.Write(20, 90, text);
        return std::to_string(paper.GetTextWidth(text)) + ": " + ToText(paper.GetInk());
    };
    // Letters are kept as pictures, or are filled when they are large.
    for (int size : {40, 110}) {
        // The empty set is shown by the similar letter of the same face, while the umbrella below
        // is borrowed from DejaVu Sans.
        EXPECT_EQ(look(u"Liberation Sans", u"\u2205", size), look(u"Liberation Sans", u"\u00D8", size));
        EXPECT_EQ(look(u"Liberation Sans", u"\u2602", size), look(u"DejaVu Sans", u"\u2602", size));
    }
}

TEST(TextOut, FillsItsBackgroundAndObeysTheClip) {
    Paper paper;
    paper.SetFont(-20);
    SetBkMode(paper.dc, OPAQUE);
    SetBkColor(paper.dc, 0);
    SetTextColor(paper.dc, 0xFFFFFF);
    TEXTMETRICW metrics;
    GetTextMetricsW(paper.dc, &metrics);
    const int width = paper.GetTextWidth(u"cell");
    paper.Write(10, 20, u"cell");
    // White letters on a black ground leave the box behind the text as the ink: as wide as the
    // text and as high as the line.
    EXPECT_EQ(ToText(paper.GetInk()), ToText({10, 20, 10 + width, 20 + metrics.tmHeight}));
    const HGDIOBJ region = CreateRectRgn(100, 50, 120, 60);
    SelectClipRgn(paper.dc, region);
    DeleteObject(region);
    // Paints white over the whole paper as far as the clip allows. Without the clip it would wipe
    // out the first text.
    PatBlt(paper.dc, 0, 0, 200, 100, PATCOPY);
    SetTextColor(paper.dc, 0x0000FF);
    paper.Write(95, 45, u"A long text");
    // The box of the second text is cut at the right and bottom of the clip, 120 and 60, while the
    // left and top still come from the first text.
    EXPECT_EQ(ToText(paper.GetInk()), ToText({10, 20, 120, 60}));
}

TEST(TextOut, SmallAndLargeLettersLookTheSame) {
    // The limit between kept pictures and filled outlines lies between these sizes.
    struct Case {
        int size;
        const char16_t* face;
        int weight;
    };
    for (const auto& [face, weight] : {std::pair(u"DejaVu Sans", 400), std::pair(u"DejaVu Serif", 700)})
        for (int escapement : {0, 300}) {
            double part[2];
            int i = 0;
            for (int size : {99, 101}) {
                Paper paper(700, 500);
                // Underline and strikeout are on, so the check covers the lines as well as the
                // letters, both level and turned by 30 degrees.
                paper.SetFont(-size, face, escapement, weight, true);
                SetTextAlign(paper.dc, TA_BASELINE);
                paper.Write(50, 350, u"Bag&8");
                const BitmapPixels picture = GetBitmapPixels(paper.bitmap);
                double ink = 0;
                for (int y = 0; y < picture.height; ++y)
                    for (int x = 0; x < picture.width; ++x)
                        ink += 255 - (picture.pixels[y * picture.stride + x] & 0xFF);
                // Adds up the darkness as full black pixels and divides by the square of the size.
                // The share is then the same for both sizes if the letters have the same weight.
                part[i++] = ink / 255 / size / size;
            }
            EXPECT_NEAR(part[0], part[1], part[0] * 0.03);
        }
}

TEST(TextOut, SizesAndPlacesBeyondAnyScreenDoNoHarm) {
    Paper paper;
    // Inside the stem of a letter as large as a town.
    paper.SetFont(-100'000'000);
    SetTextAlign(paper.dc, TA_BASELINE);
    // The stem reaches from 201 to 403 of 2048 units, so 300 lies inside it, and the start is
    // shifted left by that much. The product passes 32 bits, hence the LL. The base line lies ten
    // million pixels below the paper and the letter rises far above it, so the whole paper is
    // black.
    paper.Write(-100'000'000 * 300LL / 2048, 10'000'000, u"I");
    EXPECT_EQ(ToText(paper.GetInk()), ToText({0, 0, 200, 100}));

    for (int size : {INT_MIN, INT_MAX, 1, 0, -1, 10, 500})
        for (int width : {0, 1, INT_MAX})
            for (int escapement : {0, 123, INT_MIN})
                for (const POINT p : {POINT{INT_MIN, INT_MAX}, POINT{INT_MAX, 0}, POINT{50, 50}}) {
                    paper.SetFont(size, u"DejaVu Serif", escapement, 400, true, width);
                    SetBkMode(paper.dc, OPAQUE);
                    // Besides plain letters the text has a tab, the last code point of all as a
                    // pair, and half a pair on its own.
                    paper.Write(p.x, p.y, u"Rag\t\U00010FFFF\xD800");
                    TEXTMETRICW metrics;
                    EXPECT_TRUE(GetTextMetricsW(paper.dc, &metrics));
                }
    SIZE size;
    // Here a length of -1 is an error, while DrawTextW takes it to mean up to the ending zero.
    EXPECT_FALSE(TextOutW(paper.dc, 0, 0, u"x", -1));
    EXPECT_FALSE(TextOutW(paper.dc, 0, 0, nullptr, 3));
    // A font is a live handle too, but not a context.
    EXPECT_FALSE(TextOutW(paper.font, 0, 0, u"x", 1));
    EXPECT_FALSE(GetTextExtentPoint32W(nullptr, u"x", 1, &size));
}

TEST(TextOut, FitsItsRectangle) {
    Paper paper(300, 200);
    paper.SetFont(-20);
    const int line = [&] {
        TEXTMETRICW m;
        GetTextMetricsW(paper.dc, &m);
        return m.tmHeight;
    }();
    RECT rect{0, 0, paper.GetTextWidth(u"Select all"), 0};
    // In a width that just holds "Select all" the lines are "Select all", "the", "objects" and,
    // after the line break in the text, "now".
    EXPECT_EQ(DrawTextW(paper.dc, u"Select all the objects\r\nnow", -1, &rect, DT_WORDBREAK | DT_CALCRECT), line * 4);
    EXPECT_EQ(rect.bottom, line * 4);
    EXPECT_EQ(rect.right, paper.GetTextWidth(u"Select all"));
    // Measuring must not draw, and a right side of 0 means that there is no ink.
    EXPECT_EQ(paper.GetInk().right, 0);

    // "&" underlines a letter, unless it is text.
    rect = {0, 0, 300, 200};
    DrawTextW(paper.dc, u"&x", -1, &rect, DT_SINGLELINE | DT_VCENTER | DT_CENTER);
    const RECT ink = paper.GetInk();
    // In a centred text the space on the left equals that on the right, so both sides of the ink
    // add up to the width of 300.
    EXPECT_NEAR(ink.left + ink.right, 300, 3);
    // The line starts half its height above the middle, its base line is 19 lower (0.928 * 20),
    // and the underline ends about 2 below that.
    EXPECT_NEAR(ink.bottom, 100 - line / 2 + 19 + 2, 2);
    rect = {};
    DrawTextW(paper.dc, u"&x", -1, &rect, DT_SINGLELINE | DT_CALCRECT | DT_NOPREFIX);
    // With DT_NOPREFIX the "&" is a letter and takes its own width.
    EXPECT_EQ(rect.right, paper.GetTextWidth(u"&x"));
}
