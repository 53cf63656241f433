// grid_test.cpp: a grid of records, used as a person does.
#include "dialogs/grid.h"

#include "foundation/units.h"
#include "platform/controls/dialog_keys.h"
#include "tests/platform/control_scene.h"

namespace {

// The record behind each row. Columns reach it through pointers to its members, so a getter can be
// a plain field and a setter a method that takes text.
struct Style {
    std::u16string name;
    double height;
    int uses;

    void SetName(std::u16string_view text) { name = text; }
    // Editing a cell hands over text, so the number is parsed here: "7" becomes 7.0.
    void SetHeight(std::u16string_view text) { height = ParseFloat(text); }
};

// Puts one grid on the host, with four records sorted by name as S, a, b, c. The grid is given
// only ids and finds the record through a lookup; the tests drive it with mouse and keys, then
// compare marks, current id and the records. An id is the place in styles plus one: S is 1, a 2, c
// 3 and b 4, so ids and rows run differently.
class GridTest : public ControlTest {
protected:
    // Two heights are equal, which lets the sorting test see what becomes of ties.
    std::vector<Style> styles = {{u"Standard", 2.5, 12}, {u"a", 10, 0}, {u"c", 2.5, 3}, {u"b", 7, 0}};
    HWND window = nullptr;
    CKwGrid* grid = nullptr;
    // Goes by the position of a column in the list, not by its number: widths[2] belongs to
    // Height, whose number is 3. The zeros leave the columns at the widths given in the list.
    int32_t widths[4] = {};

    void SetUp() override {
        ControlTest::SetUp();
        window = Make(CKwGrid::ClassName, 5, u"", WS_BORDER | WS_TABSTOP, {10, 10, 410, 210});
        grid = static_cast<CKwGrid*>(Control::Find(window));
        // The widths put the right edges at 50, 200, 260 and 310, so Status, Name, Height and the
        // bare 300 in the tests each hit one column. Only Name and Height have a setter, and only
        // Height keeps the marks when clicked.
        const DgColumns<Style> columns = {
            {0, u"Status", 50, SortBy(&Style::uses),
             [](const Style& style, const DgCell& cell) {
                 Look::DrawBox(cell.dc,
                               {cell.place.left + 5, cell.place.top + 4, cell.place.left + 15, cell.place.top + 14},
                               style.uses ? Look::Accent : Look::Field, Look::Line);
             }},
            {1, u"Name", 150, &Style::name, &Style::SetName},
            {3, u"Height", 60, [](const Style& style) { return KwFormatFloat(style.height, 3); }, &Style::SetHeight,
             SortBy(&Style::height), ToRight, KeepsMarks},
            {8, u"Refs", 50, &Style::uses, ToRight, Unsorted},
        };
        // An id past the end gives null, which one test brings about by shrinking styles. The
        // address is worked out at each call, because styles may move in memory when it grows.
        grid->SetColumns({columns.begin(), columns.end()}, widths,
                         [this](uint64_t id) { return id <= styles.size() ? &styles[id - 1] : nullptr; });
        grid->Fill({1, 2, 3, 4});
        grid->SortRows(1);
        SetFocus(window);
        Run();
    }

    /// By what the rows are sorted by now.
    std::u16string GetNames() {
        std::u16string names;
        // Ctrl+A marks all rows, and the marks are listed in row order, so the first letters spell
        // the sorting. Earlier marks are lost by this.
        DriveKey(VK_CONTROL, true);
        Press('A');
        DriveKey(VK_CONTROL, false);
        Run();
        for (const uint64_t id : grid->GetMarked()) names += styles[id - 1].name.substr(0, 1);
        return names;
    }
    // Reads the marks as they are, where GetNames replaces them first.
    std::u16string GetMarked() const {
        std::u16string names;
        for (const uint64_t id : grid->GetMarked()) names += styles[id - 1].name.substr(0, 1);
        return names;
    }
    static constexpr int Status = 20, Name = 100, Height = 230;
    // The header is a line of text and 8 pixels high, a row 18, and 9 more reach its middle: row 2
    // is hit 45 pixels below the header. A y of 5 hits the header itself.
    int GetRowY(int row) const { return Look::GetLineHeight() + 8 + 18 * row + 9; }
    // The clock goes on by a second each time, so that two calls are two clicks and not a double
    // one.
    void ClickRow(int x, int row, UINT keys = 0) {
        DriveClock(clock += 1000);
        DriveMouse(window, WM_LBUTTONDOWN, x, GetRowY(row), keys);
        DriveMouse(window, WM_LBUTTONUP, x, GetRowY(row), keys);
        Run();
    }
    // Null while no cell is being edited.
    HWND GetEditor() const { return GetDlgItem(window, 102); }

private:
    int clock = 0;
};

TEST_F(GridTest, SortsByItsHeaders) {
    EXPECT_EQ(GetNames(), u"Sabc") << "as their code units are";
    // Each click builds on the order left by the one before. Names are sorted already, so the
    // first click turns them round. By height, c and S tie at 2.5 and keep the order they had, c
    // first, upwards as well as downwards; a mere reversal would give abSc. The column at 300 is
    // unsorted and changes nothing.
    for (const auto& [x, names] :
         {std::pair{Name, u"cbaS"}, {Height, u"cSba"}, {Height, u"abcS"}, {Status, u"abcS"}, {300, u"abcS"}}) {
        Click(window, x, 5);
        EXPECT_EQ(GetNames(), names) << x;
    }
    // The current one is a record and not a row: c moves when the order changes, and 3 has to stay
    // current.
    grid->Select(3);
    Click(window, Name, 5);
    Run();
    EXPECT_EQ(grid->GetCurrent(), 3u);
}

TEST_F(GridTest, MarksRows) {
    // In the order S, a, b, c.
    struct Case {
        const char* name;
        std::function<void()> act;
        const char16_t* marked;
        uint64_t current;
    };
    // Shift marks from a to c. With Ctrl, c is added and a taken away again, yet a stays current.
    // Height keeps marks, so a click there only makes b current. There is no row 6, so that click
    // changes nothing.
    const Case cases[] = {
        {"a click", [&] { ClickRow(Name, 2); }, u"b", 4},
        {"from the current one on", [&] { ClickRow(Name, 1), ClickRow(Name, 3, MK_SHIFT); }, u"abc", 3},
        {"a plain click afterwards", [&] { ClickRow(Name, 1), ClickRow(Name, 3, MK_SHIFT), ClickRow(Name, 2); }, u"b",
         4},
        {"one by one", [&] { ClickRow(Name, 1), ClickRow(Name, 3, MK_CONTROL), ClickRow(Name, 1, MK_CONTROL); }, u"c",
         2},
        {"what it changes, it changes for all",
         [&] { ClickRow(Name, 1), ClickRow(Name, 3, MK_SHIFT), ClickRow(Height, 2); }, u"abc", 4},
        {"keys", [&] { ClickRow(Name, 0), Press(VK_DOWN), Press(VK_END), Press(VK_UP); }, u"b", 4},
        {"below the last one", [&] { ClickRow(Name, 1), ClickRow(Name, 6); }, u"a", 2},
        {"a capital letter",
         [&] {
             // Shift only makes the letter a capital here; it must not extend the marks from a to
             // c.
             ClickRow(Name, 1);
             DriveKey(VK_SHIFT, true), Press('C'), DriveKey(VK_SHIFT, false);
         },
         u"c", 3},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // A plain click outside Height gives each case the same start, with S alone marked and
        // current.
        ClickRow(Status, 0);
        c.act();
        Run();
        EXPECT_EQ(GetMarked(), c.marked);
        EXPECT_EQ(grid->GetCurrent(), c.current);
    }
}

TEST_F(GridTest, EditsInPlace) {
    struct Case {
        const char* name;
        std::function<void()> act;
        double height;  ///< of "a"
        uint64_t current;
    };
    // The first click makes the cell of "a" current, the second opens its field.
    const auto open = [&] { ClickRow(Height, 1), ClickRow(Height, 1); };
    // Messages are run after each key, since a key may open or close the field and so change who
    // gets the next one.
    const auto press = [&](std::vector<int> keys) {
        for (const int key : keys) Press(key), Run();
    };
    // Enter and Down store the 7, while Esc, a click beside the field, a lost focus and scrolling
    // drop it and leave 10. That 7 comes out also shows that typing replaces the old text. In the
    // last case the lookup gives null for id 2 when Enter arrives, and nothing may be written.
    const Case cases[] = {
        {"the second click on a cell",
         [&] {
             open(), press({'7', VK_RETURN});
         },
         7, 2},
        {"a click elsewhere in between",
         [&] { ClickRow(Height, 1), ClickRow(300, 1), ClickRow(Height, 1), press({'7'}); }, 10, 2},
        {"Enter opens it",
         [&] {
             ClickRow(Height, 1), press({VK_RETURN, '7', VK_RETURN});
         },
         7, 2},
        {"Esc",
         [&] {
             open(), press({'7', VK_ESCAPE});
         },
         10, 2},
        {"Down goes on to the next",
         [&] {
             open(), press({'7', VK_DOWN});
         },
         7, 4},
        {"Tab stays",
         [&] {
             open(), press({'7', VK_TAB, VK_RETURN});
         },
         7, 2},
        {"a click beside it", [&] { open(), press({'7'}), ClickRow(Name, 0); }, 10, 1},
        {"the focus goes", [&] { open(), press({'7'}), SetFocus(host); }, 10, 2},
        {"scrolled", [&] { open(), press({'7'}), SendMessageW(window, WM_VSCROLL, SB_LINEDOWN, 0); }, 10, 2},
        {"a record that is gone", [&] { open(), press({'7'}), styles.resize(1), press({VK_RETURN}); }, 0, 2},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The cases change heights, and one shortens the list. Without this copy the next case
        // would start from 7 instead of 10.
        const std::vector<Style> before = styles;
        ClickRow(300, 0);
        c.act();
        Run();
        // When "a" itself is gone, 0 stands in for its height, so that styles[1] is not touched.
        EXPECT_EQ(styles.size() > 1 ? styles[1].height : 0, c.height);
        EXPECT_EQ(grid->GetCurrent(), c.current);
        EXPECT_FALSE(GetEditor());
        styles = before;
    }
    grid->can_edit = false;
    open();
    EXPECT_FALSE(GetEditor());
}

TEST_F(GridTest, SetsAllMarkedRows) {
    std::optional<int> answer = 5;
    int asked = 0;
    // The comma counts the call first and then returns the answer; an empty one means that nothing
    // was chosen.
    const auto ask = [&](const Style&, HWND) { return ++asked, answer; };
    const auto is_used = [](const Style& style) { return style.uses > 0; };
    // Both kinds of cell leave the marks alone, but the switch writes to all marked records and
    // the pick only to the clicked one.
    const DgColumns<Style> columns = {
        {0, u"Used", 50, SortBy(&Style::uses), DgSwitch(is_used, [](Style& style, bool on) { style.uses = on; }),
         ForAllMarked},
        {1, u"Name", 150, &Style::name, &Style::SetName},
        {2, u"Height", 60, &Style::height, DgPick{ask, [](Style& style, int height) { style.height = height; }},
         KeepsMarks},
    };
    grid->SetColumns({columns.begin(), columns.end()}, nullptr,
                     [this](uint64_t id) { return id <= styles.size() ? &styles[id - 1] : nullptr; });
    grid->Fill({1, 2, 3, 4});
    grid->SortRows(1);
    const auto get_uses = [&] {
        std::u16string uses;
        for (const Style& style : styles) uses += FormatText(u"%d ", style.uses);
        return uses;
    };
    // In the order S, a, b, c. What is switched becomes the opposite of the row that was clicked.
    ClickRow(Name, 1), ClickRow(Name, 3, MK_SHIFT), ClickRow(Status, 3);
    // Listed in the order of styles, S, a, c, b. The clicked c had 3 uses, so the switch goes off
    // for a, b and c; S is not marked and keeps its 12.
    EXPECT_EQ(get_uses(), u"12 0 0 0 ");
    EXPECT_EQ(GetMarked(), u"abc");
    // Now "a" has 0, so clicking it switches all three on, which is stored as 1. The click on
    // Height then asks once and gives 5 to b, which is styles[3].
    ClickRow(Status, 1), ClickRow(Height, 2);
    EXPECT_EQ(get_uses(), u"12 1 1 1 ");
    EXPECT_EQ(styles[3].height, 5);
    EXPECT_EQ(styles[1].height, 10) << "only the clicked one";
    answer = {};
    Press(VK_RETURN), Run();
    EXPECT_EQ(asked, 2) << "Enter does what a click does";
    EXPECT_EQ(styles[3].height, 5) << "no answer";
    grid->can_edit = false;
    ClickRow(Height, 2), ClickRow(Status, 2);
    EXPECT_EQ(asked, 2);
    EXPECT_EQ(get_uses(), u"12 1 1 1 ");
}

TEST_F(GridTest, TellsADoubleClickFromTwoClicks) {
    int doubles = 0;
    React(host, WM_COMMAND, [&](WPARAM code, LPARAM) { doubles += HighWord(code) == GRN_DBLCLK; });
    // Both clicks happen at the same moment. With a second between them, as ClickRow does it, they
    // would open the name for editing.
    DriveClock(90000);
    for (int i = 0; i < 2; ++i) {
        DriveMouse(window, WM_LBUTTONDOWN, Name, GetRowY(1), 0);
        DriveMouse(window, WM_LBUTTONUP, Name, GetRowY(1), 0);
    }
    Run();
    EXPECT_EQ(doubles, 1);
    EXPECT_FALSE(GetEditor()) << "the name is not edited";
}

TEST_F(GridTest, CarriesRowsElsewhere) {
    const HWND target = Make(u"BUTTON", 7, u"", 0, {450, 10, 600, 210});
    grid->drop_target = target;
    ClickRow(Name, 1), ClickRow(Name, 2, MK_SHIFT);
    std::u16string dropped;
    React(host, WM_COMMAND, [&](WPARAM code, LPARAM) {
        if (HighWord(code) == GRN_DROP) dropped = GetMarked();
    });
    DriveClock(90000);
    // Pressing the button on a marked row must not drop the other marks yet, as a drag may follow.
    // Only letting go without a drag does, which the last check shows.
    DriveMouse(window, WM_LBUTTONDOWN, Name, GetRowY(1), 0);
    DriveMouse(window, WM_MOUSEMOVE, Name + 9, GetRowY(1), 0);
    // Points count from the corner of the grid, which is at 10, 10, so this one is near 480, 60 on
    // the host and within the target.
    DriveMouse(window, WM_MOUSEMOVE, 470, 50, 0);
    Run();
    DriveMouse(window, WM_LBUTTONUP, 470, 50, 0);
    Run();
    EXPECT_EQ(dropped, u"ab");
    ClickRow(Name, 1);
    EXPECT_EQ(GetMarked(), u"a") << "without being dragged, it is a click";
}

TEST_F(GridTest, GivesColumnsTheirWidths) {
    // The right edge of Name is at 50 + 150 = 200, so 199 takes hold of it. Going 200 to the right
    // makes the column 350 wide.
    DriveMouse(window, WM_LBUTTONDOWN, 199, 5, 0);
    DriveMouse(window, WM_MOUSEMOVE, 399, 5, 0);
    DriveMouse(window, WM_LBUTTONUP, 399, 5, 0);
    Run();
    SavePicture(host, "grid scrolled");
    SCROLLINFO info{sizeof info, SIF_RANGE};
    GetScrollInfo(window, SB_HORZ, &info);
    // The columns are 50 + 350 + 60 + 50 = 510 wide, and the range counts from 0.
    EXPECT_EQ(info.nMax, 509);
    DestroyWindow(window);
    EXPECT_EQ(widths[1], 350);
    EXPECT_EQ(widths[2], 60);
}

TEST_F(GridTest, LooksCalm) {
    const int y = 220;
    // With these there are 34 rows of 18 pixels, more than the grid has room for, and their names
    // are cut off.
    for (int i = 0; i < 30; ++i)
        styles.push_back(
            {u"A style with a name that is much too long for it " + std::u16string(1, char16_t(u'a' + i % 26)),
             i * 1.25, i % 3});
    std::vector<uint64_t> ids(styles.size());
    for (size_t i = 0; i < ids.size(); ++i) ids[i] = i + 1;
    grid->Fill(ids);
    ClickRow(Name, 2), ClickRow(Name, 4, MK_SHIFT);
    Run();
    SavePicture(host, "grid marked");
    ClickRow(Name, 3), ClickRow(Name, 3);
    // The one thing that is checked here; the other steps only bring about states for the
    // pictures.
    EXPECT_TRUE(GetEditor());
    SavePicture(host, "grid edited");
    Press(VK_ESCAPE);
    Run();
    SetFocus(Make(u"BUTTON", 7, u"Delete", WS_TABSTOP, {10, y, 100, y + 24}));
    Run();
    SavePicture(host, "grid resting");
    EnableWindow(window, false);
    Run();
    SavePicture(host, "grid disabled");
}

}  // namespace
