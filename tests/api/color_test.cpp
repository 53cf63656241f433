/*
 * Checks how colour texts become KwColor values and go back to text, which parts of a colour the
 * qmColor functions hand to a host, and how a view and the palette turn a colour into RGB. Most
 * tests walk a table of cases. The foreground colour comes from Options or from a drawing's
 * header, and Palette is shared state, so a test that changes it has to put it back.
 */
#include "foundation/color.h"

#include "database/drawing.h"
#include "database/layer.h"
#include "database/view.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "morvelant.h"
#include "tests/engine.h"

#include <gtest/gtest.h>

TEST(Color, TextsAreReadWithAndWithoutByLayerAndByBlock) {
    // Both the start value of the result and the mark for a refused text. A failing KwParseColor
    // must therefore leave its output untouched, or the comparisons with alone and allowed fail.
    constexpr KwColor none = 1;
    const struct {
        const char16_t* text;
        // What comes out with the second argument false and with it true. The two differ only for
        // ByLayer, ByBlock and their numbers 256 and 0; 300 is refused either way.
        KwColor alone, allowed;
    } cases[] = {
        {u"255,0,0", KwRgb(255, 0, 0), KwRgb(255, 0, 0)},
        {u"10, 20, 30", KwRgb(10, 20, 30), KwRgb(10, 20, 30)},
        {u"256,0,0", none, none},
        {u"1,2,-3", none, none},
        {u"Red", KwColorIndexed | 1, KwColorIndexed | 1},
        {u"LTGRAY", KwColorIndexed | 9, KwColorIndexed | 9},
        {u"7", KwColorForeground, KwColorForeground},
        {u"255", KwColorIndexed | 255, KwColorIndexed | 255},
        {u"300", none, none},
        {u"blau", none, none},
        {u"", none, none},
        {u"bylayer", none, KwColorByLayer},
        {u"256", none, KwColorByLayer},
        {u"ByBlock", none, KwColorByBlock},
        {u"0", none, KwColorByBlock},
    };
    for (const auto& c : cases) {
        KwColor alone = none, allowed = none;
        EXPECT_EQ(KwParseColor(c.text, false, alone), c.alone != none) << ToUtf8(c.text);
        EXPECT_EQ(KwParseColor(c.text, true, allowed), c.allowed != none) << ToUtf8(c.text);
        EXPECT_EQ(alone, c.alone) << ToUtf8(c.text);
        EXPECT_EQ(allowed, c.allowed) << ToUtf8(c.text);
    }
}

TEST(Color, TextsForFilesAreReadBackAndThoseForPeopleTranslated) {
    TestEngine engine;
    const struct {
        KwColor color;
        // The first is what KwFormatColor writes and KwParseColor reads back, the second is what
        // KwColorDisplayName shows. Index 1 is written as "1" but shown as "Red", while index 10
        // is "10" in both.
        const char16_t *text, *shown;
    } cases[] = {
        {KwRgb(10, 20, 30), u"10, 20, 30", u"10,20,30"},
        {KwColorIndexed | 1, u"1", u"Red"},
        {KwColorIndexed | 9, u"9", u"Light Grey"},
        {KwColorIndexed | 10, u"10", u"10"},
        {KwColorByLayer, u"ByLayer", u"ByLayer"},
        {KwColorByBlock, u"ByBlock", u"ByBlock"},
        {KwColorByColor, u"", u"ByColor"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(KwFormatColor(c.color), c.text);
        EXPECT_EQ(KwColorDisplayName(c.color), c.shown);
        // The text of ByColor is refused, so read starts as the expected colour and must still
        // hold it after the failure.
        KwColor read = c.color;
        EXPECT_EQ(KwParseColor(c.text, true, read), c.color != KwColorByColor);
        EXPECT_EQ(read, c.color);
    }
}

TEST(Color, HostsGetPartsAndIndexes) {
    TestEngine engine;
    // No view is involved here, so ByLayer, ByBlock and index 7 all take their RGB values from
    // this option.
    Options->color_fore_model = KwRgb(1, 2, 3);
    const struct {
        const char16_t* text;
        // Answers of the single getters. They fall back to 0 and 7 where qmColorToVal is more
        // exact: ByLayer has index 7 here but full_index 256.
        int32_t red, index;
        int32_t known, is_rgb, full_index, rgb[3];
    } cases[] = {
        {u"ByLayer", 0, 7, 1, 0, 256, {1, 2, 3}},
        {u"ByBlock", 0, 7, 1, 0, 0, {1, 2, 3}},
        {u"7", 0, 7, 1, 0, 7, {1, 2, 3}},
        {u"30", 0, 30, 1, 0, 30, {255, 127, 0}},
        {u"10, 20, 30", 10, 0, 1, 1, 0, {10, 20, 30}},
        {u"300", 0, 7, 0, -1, -1, {-1, -1, -1}},
        {nullptr, 0, 7, 0, -1, -1, {-1, -1, -1}},
    };
    for (const auto& c : cases) {
        const std::string name = c.text ? ToUtf8(c.text) : "null";
        // For an unreadable text is_rgb is -1, which must count as no, hence the comparison with
        // 1.
        EXPECT_EQ(qmColorIsRGB(c.text), c.is_rgb == 1) << name;
        EXPECT_EQ(qmColorGetRed(c.text), c.red) << name;
        EXPECT_EQ(qmColorGetIndex(c.text), c.index) << name;
        // Starting from -1 shows that a refused text such as "300" leaves all five outputs alone.
        int32_t is_rgb = -1, index = -1, red = -1, green = -1, blue = -1;
        EXPECT_EQ(qmColorToVal(c.text, &is_rgb, &index, &red, &green, &blue), c.known) << name;
        EXPECT_EQ(is_rgb, c.is_rgb) << name;
        EXPECT_EQ(index, c.full_index) << name;
        EXPECT_EQ((std::array{red, green, blue}), (std::array{c.rgb[0], c.rgb[1], c.rgb[2]})) << name;
    }
}

TEST(Color, ByLayerIsTheCurrentLayersColorInAView) {
    TestEngine engine;
    auto* drawing = static_cast<QmDrawing*>(qmCreateDrawing());
    const auto* view = static_cast<const QmDbView*>(drawing->views->active);
    auto* layer = static_cast<QmDbLayer*>(drawing->layers->active);
    drawing->header.fore_model = KwRgb(1, 2, 3);
    const struct {
        const char* name;
        KwColor layer, shown;
    } cases[] = {
        {"rgb", KwRgb(4, 5, 6), KwRgb(4, 5, 6)},           {"index", KwColorIndexed | 30, KwRgb(255, 127, 0)},
        {"foreground", KwColorForeground, KwRgb(1, 2, 3)}, {"ByLayer again", KwColorByLayer, KwRgb(1, 2, 3)},
        {"ByBlock", KwColorByBlock, KwRgb(1, 2, 3)},       {"ByColor", KwColorByColor, KwRgb(1, 2, 3)},
    };
    for (const auto& c : cases) {
        layer->color = c.layer;
        // The layer's colour is looked up once. A layer that is itself ByLayer, ByBlock or ByColor
        // leads no further and ends in the drawing's foreground, 1, 2, 3.
        EXPECT_EQ(KwColorToRgb(KwColorByLayer, view), c.shown) << c.name;
    }
    qmDeleteDrawing(drawing);
}

TEST(Color, ThePaletteChangesButForItsForeground) {
    const auto before = Palette;
    int32_t red = -1, green = -1, blue = -1;
    // Indexes outside 1 to 255 are refused, and so is 7, the foreground. The parts start at -1
    // each, a sum of -3, so a sum of 0 shows that a failed read still writes them.
    for (int32_t index : {-1, 0, 7, 256}) {
        EXPECT_EQ(qmColorSetPalette(index, 1, 2, 3), 0) << index;
        EXPECT_EQ(qmColorGetPalette(index, &red, &green, &blue), 0) << index;
        EXPECT_EQ(red + green + blue, 0) << index;
    }
    EXPECT_EQ(Palette, before);
    EXPECT_EQ(qmColorSetPalette(1, 1, 2, 3), 1);
    EXPECT_EQ(qmColorGetPalette(1, &red, &green, &blue), 1);
    EXPECT_EQ(KwRgb(red, green, blue), KwRgb(1, 2, 3));
    EXPECT_EQ(KwColorToRgb(KwColorIndexed | 1), KwRgb(1, 2, 3));
    // Without this, index 1 would stay 1, 2, 3 for the tests that run later in the process.
    Palette = before;
}
