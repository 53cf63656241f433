// items_test.cpp: colours and lineweights in lists.
#include "dialogs/items.h"

#include "database/layer.h"
#include "tests/engine.h"
#include "tests/platform/control_scene.h"

namespace {

class ItemsTest : public ControlTest {
protected:
    TestEngine engine;
};

TEST_F(ItemsTest, NameLineweights) {
    struct Case {
        // Hundredths of a millimetre: 25 is 0.25 mm, and 0.25 / 25.4 = 0.0098 is shown as 0.010
        // inches. Layer, block and default keep their names in either unit.
        int32_t lineweight;
        bool inches;
        const char16_t* text;
    };
    const Case cases[] = {{25, false, u"0.25 mm"},
                          {25, true, u"0.010 \""},
                          {0, false, u"0.00 mm"},
                          {LweightByLayer, false, u"ByLayer"},
                          {LweightByBlock, true, u"ByBlock"},
                          {LweightDefault, false, u"Default"}};
    // The unit is shared by the whole program, so each case sets it and the end of the test puts
    // millimetres back.
    for (const Case& c : cases) {
        *DgLweightInches = c.inches;
        EXPECT_EQ(DgDescribeLweight(c.lineweight), c.text);
    }
    *DgLweightInches = false;
}

TEST_F(ItemsTest, CanBeLookedAt) {
    QmDrawing drawing;
    const KwColor colors[] = {KwColorByLayer, KwColorIndexed | 1, KwColorIndexed | 7, KwRgb(10, 20, 30)};
    const int32_t lineweights[] = {LweightDefault, 0, 100, 211};
    // Windows asks the parent of an owner-drawn list to paint its items. The item's index picks
    // the value from the arrays above.
    React(host, WM_DRAWITEM, [&](WPARAM id, LPARAM data) {
        const DRAWITEMSTRUCT& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(data);
        if (id == 5)
            DgDrawColorItem(item.hDC, item.rcItem, colors[item.itemID]);
        else
            DgDrawLweightItem(item.hDC, item.rcItem, drawing, lineweights[item.itemID]);
    });
    for (const int id : {5, 6}) {
        const int left = 10 + (id - 5) * 200;
        const HWND list = Make(u"LISTBOX", id, u"", LBS_OWNERDRAWFIXED | WS_BORDER, {left, 10, left + 180, 100});
        // Without LBS_HASSTRINGS the list keeps the passed number and not a text, so 0 will do.
        // Four items match the four entries of each array.
        for (int i = 0; i < 4; ++i) SendMessageW(list, LB_ADDSTRING, 0, 0);
        SendMessageW(list, LB_SETCURSEL, 2, 0);
        SetFocus(list);
    }
    Run();
    SavePicture(host, "items");
}

}  // namespace
