// styles_test.cpp: the dialogs of text styles, their fonts, and multiline styles.
#include "tests/dialogs/dialog_scene.h"

#include "database/block_table.h"
#include "database/linetype.h"
#include "database/mline_style.h"
#include "database/text_style.h"
#include "dialogs/grid.h"
#include "dialogs/text_styles.h"
#include "foundation/handle.h"
#include "foundation/settings.h"

namespace {

// Drives the dialogs of text styles (507), fonts and multiline styles (513) and checks what they
// leave in the drawing when accepted or cancelled. The two derived fixtures each add a style and
// make their dialog start on it: one chooses its row in an extra first step, the other makes it
// the active style. Steps are queued before the dialog opens and run in whichever one is then in
// front, so a control number can mean different things from step to step.
class StylesTest : public DialogScene {
protected:
    QmDrawing& plan = *KwFromHandle<QmDrawing>(drawing, SignDrawing);

    static CKwGrid& GetGrid(int id = 105) { return *static_cast<CKwGrid*>(Control::Find(GetField(id))); }
    /// Into a cell of the current row.
    void TypeInto(int column, std::vector<int> keys) {
        // EditCell works on the current row, so a row must have been chosen before. The closing
        // Return accepts the value; with no keys the cell is opened and left as it was.
        GetGrid().Focus();
        GetGrid().EditCell(column);
        keys.push_back(VK_RETURN);
        for (const int key : keys) Press(key);
    }
};

/* Text styles. */

class TextStylesTest : public StylesTest {
protected:
    QmDbTextStyle* const style = plan.text_styles->Add(u"Titles", u"complex");

    void Open(std::vector<std::function<void()>> steps) {
        steps.insert(steps.begin(), [] { GetGrid().ChooseValue(u"Titles"); });
        Plan(std::move(steps));
        qmWndExeCommand(window, 507, 0);
    }
};

TEST_F(TextStylesTest, TakesNumbersInTheirRange) {
    struct Case {
        int column;
        std::vector<int> keys;
        int32_t property;
        double value;
    };
    // In column 4 both 0 and 21 are out of range and give 1, not the nearest bound. Column 5 takes
    // degrees, which are kept in radians: 80 becomes 80 * pi / 180 = 1.396, and 85 is held at that
    // same 80.
    const Case cases[] = {{3, {'7'}, 1177, 7},
                          {4, {'2'}, 1178, 2},
                          {4, {'0'}, 1178, 1},
                          {4, {'2', '1'}, 1178, 1},
                          {5, {'8', '0'}, 1179, 1.3962634015954636},
                          {5, {'8', '5'}, 1179, 1.3962634015954636}};
    for (const Case& c : cases) {
        Open({[&] { TypeInto(c.column, c.keys); }, [&] { PressButton(901); }});
        EXPECT_DOUBLE_EQ(qmPropGetFloat(style, c.property), c.value) << c.column;
    }
    plan.modified = false;
    // More digits than the cell need show, so storing its text again could lose some. Opening and
    // leaving the cell must write nothing, neither the height nor the modified flag.
    style->height = 1.23456;
    Open({[&] { TypeInto(3, {}); }, [&] { PressButton(901); }});
    EXPECT_EQ(style->height, 1.23456) << "a cell that was only looked at";
    EXPECT_FALSE(plan.modified);
}

TEST_F(TextStylesTest, DeletesWhatNothingUses) {
    plan.text_styles->active = style;
    void* const text = qmBlockAddMText(model, u"Hall", 0, 0, 0, 0, 0, 1, 1);
    ASSERT_TRUE(text);
    // The text took Titles as the active style when it was made. Another style is made active now,
    // so that the text alone keeps Titles from being deleted.
    plan.text_styles->active = plan.text_styles->GetFirst();
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    Open({[] { PressButton(102); }, [] { PressButton(901); }});
    EXPECT_TRUE(plan.text_styles->FindByName(u"Titles"));
    qmBlockClear(model, nullptr);
    Open({[] { PressButton(102); }, [] { PressButton(901); }});
    EXPECT_FALSE(plan.text_styles->FindByName(u"Titles"));
}

TEST_F(TextStylesTest, FollowsMouseAndKeys) {
    constexpr int name = 100, height = 380;
    std::vector<QmDbTextStyle*> styles;
    for (const char16_t* const letter : {u"a", u"b", u"c"}) styles.push_back(plan.text_styles->Add(letter, u"complex"));
    // Behind Standard and Titles.
    int time = 0;
    const auto click = [&](int x, int row, UINT keys = 0) {
        // Rows are 18 high and start 8 below the height of a line of text; 9 more reaches the
        // middle of a row. Row 0 is a, the third in the grid, hence row + 2.
        const int y = Look::GetLineHeight() + 8 + 18 * (row + 2) + 9;
        // Moves the clock on by a second, so that two clicks in one place are not taken for a
        // double click.
        DriveClock(time += 1000);
        DriveMouse(GetField(105), WM_LBUTTONDOWN, x, y, keys);
        DriveMouse(GetField(105), WM_LBUTTONUP, x, y, keys);
    };
    const auto get_marks = [&] {
        std::string marks;
        for (QmDbTextStyle* const one : styles) marks += std::to_string(qmPropGetBool(one, 1005));
        return marks;
    };
    const auto get_edited = [] { return std::u16string(Control::Find(GetDlgItem(GetField(105), 102))->GetValue()); };
    // The click with Shift extends the choice from a to c, so 102 marks all three. Later b is
    // chosen alone and 102 takes its mark off again, which gives 101.
    Open({[&] { click(name, 0), click(name, 2, MK_SHIFT); },
          [&] {
              PressButton(102);
              EXPECT_EQ(get_marks(), "111");
              click(name, 1);
          },
          [&] {
              PressButton(102);
              EXPECT_EQ(get_marks(), "101");
              click(height, 1), click(height, 1), Press(VK_ESCAPE);
          },
          [&] {
              ASSERT_TRUE(GetField(105)) << "only the field has closed";
              click(height, 1), Press('7'), Press(VK_RETURN);
          },
          [&] {
              EXPECT_EQ(qmPropGetFloat(styles[1], 1177), 7);
              Press(VK_RETURN);
          },
          [&] {
              EXPECT_EQ(get_edited(), u"7.0");
              Press(VK_ESCAPE);
              // By name, the other way round.
              DriveMouse(GetField(105), WM_LBUTTONDOWN, name, 5, 0);
              DriveMouse(GetField(105), WM_LBUTTONUP, name, 5, 0);
              // Sorting the other way round moves the rows, but b stays current. Two steps left
              // lead from its height to its name.
              Press(VK_LEFT), Press(VK_LEFT), Press(VK_RETURN);
          },
          [&] {
              EXPECT_EQ(get_edited(), u"b");
              Press(VK_ESCAPE), Press(VK_ESCAPE);
          }});
}

TEST_F(TextStylesTest, ShowsEachChangeAtOnce) {
    qmBlockAddText(model, u"Hall", 0, 0);
    const uint64_t last_id = plan.last_id;
    std::vector<std::vector<uint32_t>> pictures;
    const auto look = [&] {
        SavePicture(GetDialog(), "text style " + std::to_string(pictures.size()));
        SIZE size{};
        int stride;
        const uint32_t* const pixels = DrivePicture(GetField(107), &size, &stride);
        std::vector<uint32_t>& picture = pictures.emplace_back();
        // Copied row by row, since a row in memory may be longer than the picture is wide. The
        // copies are compared once the dialog has closed.
        for (int y = 0; y < size.cy; ++y)
            picture.insert(picture.end(), pixels + y * stride, pixels + y * stride + size.cx);
    };
    engine.RecordEvents();
    Open({look,
          [&] {
              style->SetFlag(StyBackward, true);
              // The flag was set without the dialog's controls, so the sample is told to repaint.
              // The next step looks at it when that is done.
              InvalidateRect(GetField(107), nullptr, false);
          },
          look,
          [&] {
              TypeInto(5, {'3', '0'});
          },
          look,
          [&] {
              Type(108, u"Sample");
              PressButton(109);
          },
          look, [&] { PressButton(2); }});
    ASSERT_EQ(pictures.size(), 4u);
    for (size_t i = 1; i < pictures.size(); ++i) EXPECT_NE(pictures[i - 1], pictures[i]) << i;
    // The sample text is a setting and not part of the drawing, so it stays although button 2
    // closed the dialog.
    EXPECT_EQ(Settings->sample_text, u"Sample");
    EXPECT_EQ(plan.last_id, last_id);
    EXPECT_EQ(engine.TakeEvents().find("AddEntity"), std::string::npos);
}

TEST_F(TextStylesTest, OpenFromTheDialogOfATextToo) {
    std::u16string listed;
    // 117 leads from the text to the styles, 101 adds Style1 there and 901 returns. Open would not
    // do here, as it starts by choosing a row in the grid of styles.
    Plan({[] { PressButton(117); }, [] { PressButton(101); }, [] { PressButton(901); },
          [&] {
              Control* const list = Control::Find(GetField(116));
              list->ChooseValue(u"Style1");
              listed = list->GetValue();
              Press(VK_ESCAPE);
          }});
    qmWndExeCommand(window, 211, 0);
    EXPECT_EQ(listed, u"Style1");
}

/* Fonts. */

TEST_F(TextStylesTest, ChoosesAFont) {
    style->font_name = u"no such font";
    style->FindFont();
    std::u16string listed;
    Open({[&] {
              SavePicture(GetDialog(), "missing font");
              GetGrid().Focus();
              for (const int key : {VK_RIGHT, VK_RETURN}) Press(key);
          },
          [&] {
              listed = GetGrid(101).GetValue();
              GetGrid(101).ChooseValue(u"monotxt");
              Press(VK_RETURN);
          },
          [&] { PressButton(901); }});
    EXPECT_EQ(listed, u"simplex") << "the one that stands in for it";
    EXPECT_EQ(style->font_name, u"monotxt");
}

TEST_F(StylesTest, ListsLoadedFontsFirst) {
    std::u16string name = u"nothing";
    const auto get_all = [&] {
        GetGrid(101).Focus();
        DriveKey(VK_CONTROL, true);
        Press('A');
        DriveKey(VK_CONTROL, false);
    };
    std::u16string chosen, all;
    Plan({[&] {
              chosen = GetGrid(101).GetValue();
              get_all();
          },
          [&] {
              all = GetGrid(101).GetValue();
              PressButton(2);
          }});
    EXPECT_FALSE(DgSelFont(hwnd, plan, name));
    EXPECT_EQ(chosen, u"simplex") << "the first one, where there is none of that name";
    EXPECT_TRUE(all.starts_with(u"complex\tmonotxt\tsimplex")) << ToUtf8(all);
    EXPECT_EQ(name, u"nothing");
}

/* Multiline styles. */

class MlineStylesTest : public StylesTest {
protected:
    QmDbMlineStyle* const style = plan.mline_styles->Add(u"Walls");

    void Open(std::vector<std::function<void()>> steps) {
        plan.mline_styles->active = style;
        Plan(std::move(steps));
        qmWndExeCommand(window, 513, 0);
    }
    // Puts the name, the flags in hex and the offsets of the lines into one string, so that a
    // style is compared at once. A new one reads "Walls 0 1.0 -1.0".
    std::u16string Describe() const {
        std::u16string text = FormatText(u"%s %x", style->GetName(), static_cast<int32_t>(style->flags));
        for (const QmDbMlineStyle::Line& line : style->GetLines()) text += FormatText(u" %.1f", line.offset);
        return text;
    }
};

TEST_F(MlineStylesTest, GivesBackWhatWasThere) {
    style->SetFlag(MlsStartLine, true);
    const std::u16string before = Describe();
    const auto edit = [&] {
        Type(104, u"Fences");
        PressButton(111);
        PressButton(114);
        PressButton(128);
    };
    Open({edit, [&] {
              SavePicture(GetDialog(), "multiline style");
              EXPECT_EQ(Describe(), u"Fences 400 1.0 0.0 -1.0");
              Press(VK_ESCAPE);
          }});
    EXPECT_EQ(Describe(), before);
    Open({edit, [&] { PressButton(1); }});
    EXPECT_EQ(Describe(), u"Fences 400 1.0 0.0 -1.0");
}

TEST_F(MlineStylesTest, KeepsTheLinetypesThatItMayGiveBack) {
    void* const dashed = qmDrwAddLinetype(drawing, u"Dashed", u"A,.5,-.25");
    style->AddLine(0, KwColorByLayer, plan.linetypes->FindByName(u"Dashed"));
    const auto delete_line = [&] {
        PressButton(129);
        EXPECT_EQ(style->GetLines().size(), 2u);
        // The line is out of the style, but cancelling could still bring it back, so its linetype
        // counts as used and the call gives 0.
        EXPECT_EQ(qmDrwDeleteObject(drawing, dashed), 0);
    };
    // Lines are ordered by offset, here 1.0, 0.0 and -1.0, so the added one is the second.
    const auto choose_line = [] { GetGrid(127).Select(2); };
    Open({choose_line, delete_line, [&] { Press(VK_ESCAPE); }});
    EXPECT_EQ(style->GetLines().size(), 3u);
    EXPECT_EQ(qmDrwDeleteObject(drawing, dashed), 0);
    Open({choose_line, delete_line, [&] { PressButton(1); }});
    EXPECT_EQ(style->GetLines().size(), 2u);
    EXPECT_EQ(qmDrwDeleteObject(drawing, dashed), 1) << "nothing can bring it back";
}

TEST_F(MlineStylesTest, RenamesOnce) {
    plan.mline_styles->Add(u"Wall");
    Open({[&] {
              // Typing alone renames nothing; the new name is tried when 105 is pressed. It is
              // refused because Wall exists and names that differ in case count as the same.
              Type(104, u"wall");
              EXPECT_EQ(style->GetName(), u"Walls");
              PressButton(105);
              EXPECT_EQ(GetText(104), u"Walls") << "that one is taken";
              Type(104, u"A last one");
              // Leaving Walls renames it to "A last one", which sorts before the others, so the
              // rows shift while Wall is being chosen. The choice must go by style, not by place.
              static_cast<Control*>(Control::Find(GetField(102)))->ChooseValue(u"Wall");
              EXPECT_EQ(GetText(104), u"Wall") << "the style that was chosen, though it has another place now";
              EXPECT_EQ(GetText(102), u"Wall");
              Type(104, u"Fences");
          },
          [&] { Press(VK_RETURN); }});
    EXPECT_EQ(style->GetName(), u"A last one");
    EXPECT_TRUE(plan.mline_styles->FindByName(u"Fences"));
}

TEST_F(MlineStylesTest, KeepsNamesApart) {
    Open({[&] {
              Type(104, u"Fences");
              PressButton(133);
          },
          [&] {
              // Takes the name that the dialog has to give back on Escape. The edited style must
              // get Walls again and the newcomer another name, or the loop below would find two
              // styles under one.
              plan.mline_styles->Add(u"Walls");
              Press(VK_ESCAPE);
          }});
    EXPECT_EQ(plan.mline_styles->FindByName(u"Walls"), style);
    EXPECT_EQ(plan.mline_styles->GetCount(), 4u) << "new ones stay";
    for (const QmDbMlineStyle* one = plan.mline_styles->GetFirst(); one; one = one->GetNext())
        EXPECT_EQ(plan.mline_styles->FindByName(one->GetName()), one);
}

TEST_F(MlineStylesTest, TakesScaleAndJustification) {
    Open({[&] {
        Type(141, u"0");
        PressButton(1);
    }});
    EXPECT_EQ(qmPropGetFloat(drawing, 438), 1);
    Open({[&] {
        Type(141, u"12.5");
        static_cast<Control*>(Control::Find(GetField(142)))->ChooseValue(u"Bottom");
        PressButton(1);
    }});
    EXPECT_EQ(qmPropGetFloat(drawing, 438), 12.5);
    EXPECT_EQ(qmPropGetInt(drawing, 437), 2);
    plan.modified = false;
    Open({[&] { PressButton(1); }});
    EXPECT_FALSE(plan.modified);
}

TEST_F(MlineStylesTest, AsksForWhatIsClickedAgain) {
    const auto click = [&](int x) {
        // The step runs after `click` has returned, so x is captured by value.
        return [=, this] {
            DriveMouse(GetField(127), WM_LBUTTONDOWN, x, 5, 0);
            DriveMouse(GetField(127), WM_LBUTTONUP, x, 5, 0);
        };
    };
    // The first click at 80 makes the row current and opens nothing. After that a click asks for
    // the value under it: at 10 the offset, at 80 the colour.
    Open({click(80), click(10),
          [&] {
              // By now 102 is the field in the window that asks for the offset, not the list of
              // styles.
              EXPECT_EQ(GetText(102), u"1.0");
              Type(102, u"3");
              Press(VK_RETURN);
          },
          click(80),
          [&] {
              EXPECT_FALSE(GetField(127)) << "the colours";
              Press(VK_ESCAPE);
          },
          [&] { PressButton(1); }});
    EXPECT_EQ(Describe(), u"Walls 0 3.0 -1.0");
}

TEST_F(MlineStylesTest, ShowsTheCurrentStyleWhenTheHostHasDeletedTheOther) {
    Open({[&] {
              // Empties the drawing under the open dialog, so `style` must not be used from here
              // on. What is checked is the text that the dialog shows.
              qmDrwNew(drawing, u"", nullptr);
              PressButton(105);
          },
          [&] {
              EXPECT_EQ(GetText(104), u"Standard");
              EXPECT_EQ(GetText(102), u"Standard");
              GetGrid(127).Select(1);
              EXPECT_NE(GetGrid(127).GetValue(), u"");
              SavePicture(GetDialog(), "multiline style after another");
              PressButton(1);
          }});
}

}  // namespace
