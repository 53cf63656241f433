// list_test.cpp: lists, and fields that drop one down.
#include "platform/controls/dialog_keys.h"
#include "platform/dialogs/dialog_box.h"
#include "tests/platform/control_scene.h"

namespace {

/// What the parent of control 5 was told, by the names of its codes.
Lines NameCodes(const Lines& lines, const std::map<int, const char*>& names) {
    // Compares whole lines as Hear writes them: a WM_COMMAND carries the code in the high word and
    // the control's number in the low one, so LBN_SELCHANGE, which is 1, from control 5 reads
    // "host command 65541". Lines with other codes are dropped and the order is kept.
    Lines told;
    for (const std::string& line : lines)
        for (const auto& [code, name] : names)
            if (line == "host command " + std::to_string(uint32_t(code) << 16 | 5)) told.push_back(name);
    return told;
}

// Holds one control at a time, always number 5, which Open replaces and Ask sends messages to.
// NameCodes relies on that number.
class ListTest : public ControlTest {
protected:
    HWND list = nullptr;

    LRESULT Ask(UINT message, WPARAM wparam = 0, LPARAM lparam = 0) const {
        return SendMessageW(list, message, wparam, lparam);
    }
    // Puts a fresh control with the focus in place of the last one. The texts repeat after six, so
    // of 30 entries, 0 and 6 are both "Continuous", and "Dashed", "Dot" and "Divide" stand at 1, 2
    // and 3. The add message is passed in because lists and combo boxes use different ones.
    void Open(const char16_t* name, DWORD style, const RECT& place, UINT add, int count = 30) {
        DestroyWindow(list);
        list = Make(name, 5, u"", style | WS_TABSTOP, place);
        const char16_t* const texts[] = {u"Continuous", u"Dashed", u"Dot", u"Divide", u"Border", u"Centre"};
        for (int i = 0; i < count; ++i) Ask(add, 0, reinterpret_cast<LPARAM>(texts[i % 6]));
        SetFocus(list);
        // Handles what the making and the focus have caused, before a case begins to act.
        Run();
    }
};

TEST_F(ListTest, IsChosenFrom) {
    const std::map<int, const char*> names = {{LBN_SELCHANGE, "chosen"}, {LBN_DBLCLK, "opened"}};
    // Taken as the height of one entry, so a press at row + 3 falls on the second one, index 1.
    const int row = Look::GetLineHeight() + 6;
    struct Case {
        const char* name;
        std::function<void(HWND)> act;
        LRESULT chosen;
        Lines told;
    };
    // The keys are captured by copy, since the function runs long after this call has ended. It
    // ignores its window: keys go to whatever has the focus.
    const auto press = [](std::vector<int> keys) {
        return [=](HWND) {
            for (const int key : keys) Press(key);
        };
    };
    // Nothing is chosen at first, so Down, Down, Up goes to 0, 1 and back to 0 and tells three
    // times. End reaches 29, where Down and End change nothing and tell nothing. D then O moves
    // from "Dashed" at 1 to "Dot" at 2, while D twice stays at 1 and tells once. A choice made by
    // LB_SETCURSEL is not told at all.
    const Case cases[] = {
        {"each press tells, also on what is chosen",
         [&](HWND list) {
             // This press makes the choice, and the Run after it takes what was told. The single
             // "chosen" expected is therefore that of the second press, on an entry already
             // chosen.
             Click(list, 9, row + 3);
             Run();
             // Lets enough time pass that the next press is not taken for the second half of a
             // double click, as it is in the case below.
             DriveClock(1000);
             Click(list, 9, row + 3);
         },
         1,
         {"chosen"}},
        {"a double click",
         [&](HWND list) {
             Click(list, 9, 3);
             Click(list, 9, 3);
         },
         0,
         {"chosen", "opened"}},
        {"keys", press({VK_DOWN, VK_DOWN, VK_UP}), 0, {"chosen", "chosen", "chosen"}},
        {"no further than the end", press({VK_END, VK_DOWN, VK_END}), 29, {"chosen"}},
        {"letters that come quickly", press({'D', 'O'}), 2, {"chosen", "chosen"}},
        {"letters go on from there", press({'D', 'D'}), 1, {"chosen"}},
        {"set by code", [](HWND list) { SendMessageW(list, LB_SETCURSEL, 20, 0); }, 20, {}},
        {"below the last one", [](HWND list) { Click(list, 9, 190); }, -1, {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The one case that expects no choice needs empty room under its entries, so it gets two
        // of them instead of 30; its press at y = 190 then lies below both.
        const bool is_short = c.chosen < 0;
        Open(u"LISTBOX", LBS_NOTIFY | WS_BORDER, {10, 10, 200, 210}, LB_ADDSTRING, is_short ? 2 : 30);
        c.act(list);
        EXPECT_EQ(NameCodes(Run(), names), c.told);
        EXPECT_EQ(Ask(LB_GETCURSEL), c.chosen);
        RECT item{}, client{};
        // With no choice, -1 names no entry, so the first one is measured instead.
        Ask(LB_GETITEMRECT, static_cast<WPARAM>(std::max<LRESULT>(c.chosen, 0)), reinterpret_cast<LPARAM>(&item));
        GetClientRect(list, &client);
        // A choice must have been scrolled into view: entry 29 of 30 does not fit into a list 200
        // pixels high unless the list has moved.
        EXPECT_TRUE(item.top >= 0 && item.bottom <= client.bottom) << "it can be seen";
    }
    char16_t text[20];
    Open(u"LISTBOX", 0, {10, 10, 200, 210}, LB_ADDSTRING, 2);
    // A value above 32 bits, because item data often holds a pointer and must come back whole.
    Ask(LB_SETITEMDATA, 1, intptr_t{1} << 40);
    EXPECT_EQ(Ask(LB_GETITEMDATA, 1), intptr_t{1} << 40);
    // The length returned does not count the closing zero: "Dashed" gives 6.
    EXPECT_EQ(Ask(LB_GETTEXT, 1, reinterpret_cast<LPARAM>(text)), 6);
    EXPECT_EQ(std::u16string(text), u"Dashed");
    // Two entries have the indices 0 and 1, so 2 is the first one past the end.
    EXPECT_EQ(Ask(LB_GETITEMDATA, 2), LB_ERR);
    Ask(LB_RESETCONTENT);
    EXPECT_EQ(Ask(LB_GETCOUNT), 0);
}

TEST_F(ListTest, DropsDown) {
    // CBN_ENDKEY is added to the key that was pressed, so Enter and Esc arrive as two different
    // codes.
    const std::map<int, const char*> names = {{CBN_SELCHANGE, "chosen"},
                                              {CBN_SELENDOK, "picked"},
                                              {CBN_CLOSEUP, "closed"},
                                              {CBN_DROPDOWN, "open"},
                                              {CBN_EDITCHANGE, "typed"},
                                              {CBN_ENDKEY + int{VK_RETURN}, "Enter"},
                                              {CBN_ENDKEY + int{VK_ESCAPE}, "Esc"}};
    // The list that drops down is searched for among the top-level windows, not among the field's
    // children. The result is null while none is open, which the end of each case uses to check
    // that it has closed.
    const auto get_drop = [] { return FindWindowExW(nullptr, nullptr, u"ComboLBox", nullptr); };
    // Handles the messages after each key, so that a list opened by one key is there before the
    // next key arrives.
    const auto press = [](std::vector<int> keys) {
        return [=](HWND) {
            for (const int key : keys) {
                Press(key);
                TakeMessages();
            }
        };
    };
    constexpr DWORD only_list = CBS_DROPDOWNLIST, typed = CBS_DROPDOWN, in_place = CBS_DROPDOWNLIST | CBS_INPLACE;
    struct Case {
        const char* name;
        DWORD style;
        std::function<void(HWND)> act;
        LRESULT chosen;
        Lines told;
        const char16_t* text;
    };
    // The closed field moves its choice with each arrow and tells of it. In an open list the
    // arrows tell nothing until Enter, which gives "picked", "closed" and "chosen" in that order.
    // Opened with nothing chosen, the list starts at entry 0, so two presses of Down end at 2,
    // "Dot". Esc drops such a move: the choice made by Down before opening stays at 0 though End
    // was pressed. Typed text counts as no choice, so "dot" leaves -1 although there is a "Dot".
    const Case cases[] = {
        {"arrows while it is closed", only_list, press({VK_DOWN, VK_DOWN}), 1, {"chosen", "chosen"}, u"Dashed"},
        {"from the list, by the mouse",
         only_list,
         [&](HWND field) {
             Click(field, 9, 9);
             // The list has to be open before get_drop can find it.
             TakeMessages();
             // One line further down than the first entry, so it picks index 1, "Dashed".
             Click(get_drop(), 9, Look::GetLineHeight() + 9);
         },
         1,
         {"open", "picked", "closed", "chosen"},
         u"Dashed"},
        {"dragged from the field into the list",
         only_list,
         [&](HWND field) {
             // The button goes down in the field and comes up over the list; that release alone
             // picks the entry at y = 3, the first.
             DriveMouse(field, WM_LBUTTONDOWN, 9, 9, 0);
             TakeMessages();
             DriveMouse(get_drop(), WM_LBUTTONUP, 9, 3, 0);
         },
         0,
         {"open", "picked", "closed", "chosen"},
         u"Continuous"},
        {"keys only look about while it is open",
         only_list,
         press({VK_SPACE, VK_DOWN, VK_DOWN, VK_RETURN}),
         2,
         {"open", "picked", "closed", "chosen"},
         u"Dot"},
        {"Esc leaves all as it was",
         only_list,
         press({VK_DOWN, VK_SPACE, VK_END, VK_ESCAPE}),
         0,
         {"chosen", "open", "closed"},
         u"Continuous"},
        {"a press elsewhere does nothing else",
         only_list,
         [&](HWND field) {
             Click(field, 9, 9);
             TakeMessages();
             // A press on the host far from the field closes the list without a choice. The loop
             // below also checks that the host never hears of the press.
             Click(host, 600, 400);
         },
         -1,
         {"open", "closed"},
         u""},
        {"its scroll bar",
         only_list,
         [&](HWND field) {
             Click(field, 9, 9);
             TakeMessages();
             RECT place{};
             GetClientRect(get_drop(), &place);
             // The client area ends where the scroll bar begins, so 8 pixels to its right and 8
             // above its bottom is the bar's lower arrow. The press moves the list by one entry
             // and leaves it open, hence y = 3 then picks index 1 and not 0.
             Click(get_drop(), place.right + 8, place.bottom - 8);
             TakeMessages();
             Click(get_drop(), 9, 3);
         },
         1,
         {"open", "picked", "closed", "chosen"},
         u"Dashed"},
        {"typed", typed, press({'D', 'O', 'T'}), -1, {"typed", "typed", "typed"}, u"dot"},
        {"a typed one goes on by arrows",
         typed,
         press({VK_DOWN, VK_DOWN, VK_BACK}),
         -1,
         {"chosen", "chosen", "typed"},
         u""},
        {"a typed one opens by keys, too",
         typed,
         [&](HWND) {
             // VK_F1 + 3 is F4, which opens the list as Alt and Down do. The null window is of no
             // account, since press ignores it.
             press({VK_F1 + 3, VK_ESCAPE})(nullptr);
             // Alt has to stay down while Down is pressed; otherwise Down would move the choice
             // instead of opening the list.
             DriveKey(VK_MENU, true);
             press({VK_DOWN})(nullptr);
             DriveKey(VK_MENU, false);
             press({VK_DOWN, VK_RETURN})(nullptr);
         },
         1,
         {"open", "closed", "open", "picked", "closed", "chosen"},
         u"Dashed"},
        {"in place, it tells of its keys",
         in_place,
         press({VK_DOWN, VK_RETURN}),
         0,
         {"chosen", "Enter"},
         u"Continuous"},
        {"in place, Esc closes all at once",
         in_place,
         press({VK_SPACE, VK_ESCAPE}),
         -1,
         {"open", "closed", "Esc"},
         u""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Open(u"COMBOBOX", c.style, {10, 10, 200, 310}, CB_ADDSTRING);
        RECT place{};
        GetWindowRect(list, &place);
        // The 300 pixels asked for do not become the height of the closed field, which has that of
        // a usual control.
        EXPECT_EQ(GetHeight(place), Look::GetControlHeight());
        // Only what the case itself causes is to be compared.
        heard.clear();
        c.act(list);
        TakeMessages();
        EXPECT_EQ(NameCodes(heard, names), c.told);
        for (const std::string& line : heard) EXPECT_EQ(line.find("press"), line.npos) << line;
        EXPECT_EQ(Ask(CB_GETCURSEL), c.chosen);
        char16_t text[50];
        GetWindowTextW(list, text, 50);
        EXPECT_EQ(std::u16string(text), c.text);
        EXPECT_FALSE(get_drop());
        // A field that can be typed into gives the focus to its edit window, which is its child.
        EXPECT_TRUE(GetFocus() == list || GetParent(GetFocus()) == list);
    }
    // Whoever hears of a choice may end the field.
    React(host, WM_COMMAND, [&](WPARAM code, LPARAM) {
        // Destroys the field from within its own notice, so the field must not touch itself after
        // sending CBN_SELENDOK.
        if (HighWord(code) == CBN_SELENDOK) DestroyWindow(list);
    });
    // In place, Enter alone chooses nothing where nothing was chosen.
    press({VK_SPACE, VK_RETURN})(list);
    // The field left by the last case is in place with nothing chosen. Enter straight after
    // opening sends no CBN_SELENDOK, so the reaction has not ended it.
    EXPECT_TRUE(IsWindow(list));
    // Down moves to an entry first, so Enter now picks it and the reaction destroys the field.
    press({VK_SPACE, VK_DOWN, VK_RETURN})(list);
    EXPECT_FALSE(IsWindow(list));
}

TEST_F(ListTest, LooksDifferentInEachState) {
    // The owner-drawn kinds leave the drawing of their entries to the host: a box whose red part
    // is the item data, and a text by index.
    React(host, WM_DRAWITEM, [](WPARAM, LPARAM data) {
        const DRAWITEMSTRUCT& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(data);
        // Centres the box of 11 pixels in the entry: one 21 pixels high leaves 5 above it.
        const int top = item.rcItem.top + (GetHeight(item.rcItem) - 11) / 2;
        Look::DrawBox(item.hDC, {item.rcItem.left + 5, top, item.rcItem.left + 16, top + 11},
                      RGB(unsigned(item.itemData), 100, 50), Look::Text, 1, 0);
        // One character for the number, enough for the seven entries here: index 0 gives "Colour
        // 1" and 6 gives "Colour 7".
        const std::u16string text = u"Colour " + std::u16string(1, char16_t(u'1' + item.itemID));
        TextOutW(item.hDC, item.rcItem.left + 22, item.rcItem.top + 3, text.c_str(), int(text.size()));
    });
    struct Kind {
        const char16_t* name;
        DWORD style;
        int height;
        UINT add, data, choose;
    };
    const Kind kinds[] = {
        {u"LISTBOX", LBS_NOTIFY | WS_BORDER, 100, LB_ADDSTRING, LB_SETITEMDATA, LB_SETCURSEL},
        {u"LISTBOX", LBS_OWNERDRAWFIXED | WS_BORDER, 100, LB_ADDSTRING, LB_SETITEMDATA, LB_SETCURSEL},
        {u"COMBOBOX", CBS_DROPDOWNLIST, 24, CB_ADDSTRING, CB_SETITEMDATA, CB_SETCURSEL},
        {u"COMBOBOX", CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED, 24, CB_ADDSTRING, CB_SETITEMDATA, CB_SETCURSEL},
        {u"COMBOBOX", CBS_DROPDOWN, 24, CB_ADDSTRING, CB_SETITEMDATA, CB_SETCURSEL},
    };
    int y = 8;
    for (const Kind& kind : kinds) {
        std::vector<std::vector<uint32_t>> seen;
        // As it is, with something chosen, disabled, and with the focus.
        for (int state = 0; state < 4; ++state) {
            // Four columns, at 12, 172, 332 and 492, with 12 pixels between the controls.
            const int x = 12 + state * 160;
            const HWND control = Make(kind.name, 5, u"", kind.style, {x, y, x + 148, y + kind.height});
            const char16_t* const texts[] = {
                u"Continuous", u"A linetype with a name that is far too long", u"Dot", u"Dashed", u"Border", u"Centre",
                u"Divide"};
            for (int i = 0; i < 7; ++i) {
                SendMessageW(control, kind.add, 0, reinterpret_cast<LPARAM>(texts[i]));
                // Gives 0 to 240, which fits into the red part of the colour drawn above.
                SendMessageW(control, kind.data, static_cast<WPARAM>(i), 40 * i);
            }
            // States 1 to 3 share the same choice, so the disabled and the focused control differ
            // from the second one by their state alone.
            if (state) SendMessageW(control, kind.choose, 1, 0);
            if (state == 2) EnableWindow(control, false);
            if (state == 3) FocusControl(control);
            Run();
            seen.push_back(CopyPicture(control));
            // Compares with each earlier state, six pairs for a kind, so no two states may look
            // alike.
            for (int other = 0; other < state; ++other)
                EXPECT_NE(seen[size_t(other)], seen.back()) << "row " << y << ", states " << other << " and " << state;
        }
        y += kind.height + 8;
    }
    SavePicture(host, "lists");
    for (const HWND control : {GetWindow(host, GW_CHILD), FindWindowExW(host, nullptr, u"COMBOBOX", nullptr)}) {
        SendMessageW(control, CB_SHOWDROPDOWN, 1, 0);
        Run();
        if (const HWND drop = FindWindowExW(nullptr, nullptr, u"ComboLBox", nullptr)) SavePicture(drop, "drop list");
    }
}

TEST_F(ListTest, SlidesAlongALine) {
    struct Case {
        const char* name;
        std::vector<int> keys;
        int x;  ///< 0: no press
        LRESULT position;
        Lines told;
    };
    // Hear leaves out a value of 0, and TB_LINEUP is 0, so that line has no number. TB_THUMBTRACK,
    // which is 5, at position 2 gives 2 << 16 | 5 = 131077.
    const auto told = [](int code, int position = 0) {
        return code ? "host hscroll " + std::to_string(position << 16 | code) : std::string("host hscroll");
    };
    // The slider starts at 5, so Right, Right, Left ends at 6. End goes to 20, where Right has
    // nowhere to go and tells nothing.
    const Case cases[] = {
        {"arrows", {VK_RIGHT, VK_RIGHT, VK_LEFT}, 0, 6, {told(TB_LINEDOWN), told(TB_LINEDOWN), told(TB_LINEUP)}},
        {"no further than the end", {VK_END, VK_RIGHT}, 0, 20, {told(TB_BOTTOM)}},
        {"pressed at its beginning", {}, 1, 2, {told(TB_THUMBTRACK, 2)}},
    };
    int y = 10;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const HWND slider = Make(u"msctls_trackbar32", 5, u"", WS_TABSTOP, {10, y, 190, y + 24});
        // The low word is the least position, 2, and the high word the greatest, 20.
        SendMessageW(slider, TBM_SETRANGE, true, 20 << 16 | 2);
        SendMessageW(slider, TBM_SETTICFREQ, 2, 0);
        SendMessageW(slider, TBM_SETPOS, true, 5);
        SetFocus(slider);
        // Setting the position by code must not be told. This Run also takes the lines so far, so
        // that the next one returns what keys and mouse have caused.
        for (const std::string& line : Run()) EXPECT_EQ(line.find("hscroll"), line.npos) << "nobody moved it";
        for (const int key : c.keys) Press(key);
        if (c.x) Click(slider, c.x, 9);
        Lines moves;
        // TB_ENDTRACK marks the end of a movement and not a position, so it is left out of the
        // comparison.
        for (const std::string& line : Run())
            if (line.find("hscroll") != line.npos && line != told(TB_ENDTRACK)) moves.push_back(line);
        EXPECT_EQ(moves, c.told);
        EXPECT_EQ(SendMessageW(slider, TBM_GETPOS, 0, 0), c.position);
        y += 32;
    }
    // A disabled slider, for the picture only.
    EnableWindow(Make(u"msctls_trackbar32", 5, u"", WS_TABSTOP, {10, y, 190, y + 24}), false);
    Run();
    SavePicture(host, "sliders");
}

}  // namespace
