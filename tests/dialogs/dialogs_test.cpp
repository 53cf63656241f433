// dialogs_test.cpp: opens every dialog and looks whether everything is there and can be read, also where texts are long.
#include "tests/dialogs/dialog_scene.h"

#include "commands/dialogs.h"
#include "commands/layer.h"
#include "database/drawing.h"
#include "database/image.h"
#include "database/plugins.h"
#include "database/recent.h"
#include "database/text_style.h"
#include "dialogs/blocks.h"
#include "dialogs/layers.h"
#include "dialogs/linetypes.h"
#include "dialogs/questions.h"
#include "dialogs/text_styles.h"
#include "foundation/handle.h"
#include "foundation/language.h"
#include "platform/graphics/gdi.h"
#include "terrain/road_plan.h"
#include "view/window.h"

#include <fstream>
#include <numeric>
#include <set>

namespace {

// Opens dialogs one after another and checks that nothing in them is cut or overlaps, that the
// keyboard reaches their controls, that they take absurd input, and that they end in order when
// their drawing, window or host goes away. A table of cases tells how to open a dialog and which
// controls it must hold. An opening call returns when the dialog has closed, so a test first
// lodges its steps with Plan, and they run while the dialog is up. Tests that destroy a shared
// handle make a new one before the next round.
class DialogsTest : public DialogScene {
protected:
    // One way to open a dialog, together with what Inspect has to find in it. The function runs
    // again for each look and each text, so it must bear being called repeatedly on the same
    // drawing.
    struct Case {
        const char* name;
        std::function<void()> open;
        // Looked up with GetDlgItem, which finds direct children. Controls on the pages of a
        // property sheet therefore don't belong here; the pages are inspected with an empty list.
        std::vector<int> ids;
        /// The button of that dialog that opens the one meant.
        int opener = 0;
    };
    /// Another dialog is another line.
    const std::vector<Case> cases = {
        {"value",
         [&] { qmDgGetValue(hwnd, 30, 40, u"Multiline", u"Distance between the lines", u"2.5"); },
         {101, 102, 1, 2}},
        {"text",
         [&] {
             // A local can be handed over by reference here and in the cases below, because the
             // steps close the dialog before the call returns and the local ends.
             std::u16string text = u"Hall\r\nFloor 2";
             DgTextInput(hwnd, u"Text", text, 99, true);
         },
         {102, 1, 2}},
        {"size",
         [&] {
             CGePoint size{10, 20};
             DgInputSize(hwnd, size, {30, 40});
         },
         {101, 102, 103, 104, 105, 1, 2}},
        {"coordinates",
         [&] {
             CGePoint point{1, 2};
             DgInputCoord(*KwFromHandle<QmWindow>(window, SignWindow), point);
         },
         Ids({{101, 112}, {1, 2}, {9, 9}})},
        {"polygon",
         [&] {
             QmPolygonChoice polygon;
             DgPolygon(hwnd, polygon);
         },
         Ids({{101, 106}, {108, 111}, {131, 136}, {1, 2}})},
        {"question",
         [&] {
             int answer = 0;
             DgAskForEach(answer, hwnd, u"Redefine Block",
                          u"Block \"Window with a long name 1.20 x 1.40\" already exist.\nDo you want to redefine it?");
         },
         Ids({{101, 101}, {902, 905}})},
        {"make a block",
         [&] {
             // The line is selected before the command starts, so that the dialog opens with a
             // selection in the model.
             qmBlockSelectEnt(model, qmBlockAddLine(model, 0, 0, 10, 10), 1);
             qmWndExeCommand(window, 508, 0);
         },
         Ids({{101, 110}, {112, 112}, {151, 155}, {211, 211}, {1, 2}, {9, 9}})},
        {"all blocks",
         [&] {
             qmDrwAddBlock(drawing, u"Valve", 0, 0);
             qmWndExeCommand(window, 509, 0);
         },
         Ids({{103, 107}, {109, 116}, {123, 124}, {211, 211}, {9, 9}})},
        {"delete a block",
         [&] {
             qmDrwAddBlock(drawing, u"Valve", 0, 0);
             // The same command as for all blocks. Button 115 in that dialog then opens the one
             // meant, and the ids are those of the second dialog.
             qmWndExeCommand(window, 509, 0);
         },
         Ids({{101, 103}, {1, 2}}), 115},
        {"blocks out of a file",
         [&] {
             const std::u16string file = (engine.folder / "symbols.qmd").u16string();
             qmDrwSave(drawing, file.c_str(), 0, nullptr);
             // The answer has to be lodged before the call, which asks for a file name before it
             // can show any blocks. The file is the drawing itself, saved just above.
             DriveAnswer(ASK_OPEN_FILE, 1, file.c_str());
             DgSelBlocksFromFile(hwnd, GetDrawing());
         },
         Ids({{101, 107}, {1, 2}})},
        {"insert block",
         [&] {
             qmDrwAddBlock(drawing, u"Valve", 0, 0);
             qmWndExeCommand(window, 214, 1);
         },
         Ids({{101, 109}, {111, 114}, {136, 140}, {1, 2}, {9, 9}})},
        {"limits",
         [&] {
             QmLimits limits{true, {-10, -20}, {297, 210}};
             DgLimits(hwnd, limits, nullptr);
         },
         Ids({{101, 106}, {109, 112}, {1, 2}, {9, 9}})},
        {"point type", [&] { DgSelPtype(hwnd, GetDrawing()); }, Ids({{101, 107}, {109, 113}, {1, 2}, {9, 9}})},
        {"units", [&] { DgDrwUnits(hwnd, GetDrawing()); }, Ids({{101, 107}, {110, 122}, {1, 2}, {9, 9}})},
        {"linetypes", [&] { DgLinetypes(hwnd, GetDrawing()); }, Ids({{101, 106}, {901, 901}, {2, 2}, {9, 9}})},
        {"text styles", [&] { qmWndExeCommand(window, 507, 0); }, Ids({{101, 109}, {901, 901}, {2, 2}, {9, 9}})},
        {"fonts",
         [&] {
             std::u16string font = u"complex";
             DgSelFont(hwnd, GetDrawing(), font);
         },
         Ids({{101, 102}, {901, 901}, {2, 2}, {9, 9}})},
        {"multiline styles", [&] { qmWndExeCommand(window, 513, 0); },
         Ids({{101, 114}, {121, 129}, {133, 135}, {141, 142}, {151, 152}, {1, 2}, {9, 9}})},
        {"layer filters",
         [&] {
             GetDrawing().layers->filters.AddChild(FilterGroup, u"Electricity");
             qmWndExeCommand(window, 501, 0);
         },
         Ids({{102, 109}, {111, 113}, {159, 159}, {901, 901}, {2, 2}, {9, 9}})},
        {"all layers", [&] { qmWndExeCommand(window, 502, 0); }, Ids({{104, 107}, {159, 159}, {901, 901}, {906, 906}})},
        {"lineweight settings", [&] { DgLweight(hwnd, GetDrawing()); }, Ids({{101, 108}, {121, 126}, {1, 2}, {9, 9}})},
        {"layer lineweight",
         [&] {
             int32_t lineweight = 25;
             DgLayLweight(hwnd, GetDrawing(), lineweight);
         },
         Ids({{101, 106}, {1, 2}, {9, 9}})},
        {"saved layer states", [&] { DgLayStateMan(hwnd, GetDrawing()); }, Ids({{101, 105}, {8, 9}})},
        {"choose linetype",
         [&] {
             QmDbLinetype* linetype = nullptr;
             DgSelLtype(hwnd, GetDrawing(), linetype);
         },
         Ids({{102, 103}, {901, 901}, {2, 2}, {9, 9}})},
        {"load linetypes",
         [&] {
             DgLoaded loaded;
             // The stream is a temporary that closes at the end of this statement, so the file is
             // complete when the dialog reads it. It holds one linetype: a dash of 0.5 and a gap
             // of 0.25, which repeats after 0.75.
             std::ofstream(engine.folder / "more.lin") << "*Dashed,__ __ __\nA,.5,-.25\n";
             KwEngine().linetype_file = (engine.folder / "more.lin").u16string();
             DgLoadLtypes(hwnd, GetDrawing(), loaded);
         },
         Ids({{105, 105}, {111, 113}, {1, 2}, {9, 9}})},
        {"dimension styles", [&] { qmWndExeCommand(window, 512, 0); }, {1, 2}},
        {"color", [&] { qmWndExeCommand(window, 503, 0); }, Ids({{101, 114}, {1, 2}, {9, 9}})},
        {"options", [&] { qmWndExeCommand(window, 118, 0); }, {101, 901, 2, 9, 907, 908, 1038}},
        {"drawing info", [&] { qmWndExeCommand(window, 517, 0); }, {101, 901, 2, 9}},
        {"grid", [&] { qmWndExeCommand(window, 105, 0); }, {1, 2, 9}},
        {"polar", [&] { qmWndExeCommand(window, 108, 0); }, {1, 2, 9}},
        {"snaps", [&] { qmWndExeCommand(window, 109, 0); }, {1, 2, 9}},
        {"looks of snaps", [&] { qmWndExeCommand(window, 109, 0); },
         Ids({{101, 105}, {110, 112}, {121, 123}, {131, 133}, {1, 2}, {9, 9}}), 104},
        {"print", [&] { DgPrint(hwnd, *GetDrawing().views->GetActive()); },
         Ids({{101, 112}, {120, 121}, {125, 125}, {141, 146}, {151, 156}, {161, 163}, {171, 171}, {1, 2}, {9, 9}})},
        {"export a picture",
         [&] {
             QmRasterExportParams params;
             DgBmpExport(hwnd, *GetDrawing().views->GetActive(), params);
         },
         Ids({{101, 102}, {104, 104}, {110, 112}, {115, 115}, {124, 125}, {127, 127}, {130, 130}, {1, 2}, {9, 9}})},
        {"plugins",
         [&] {
             *Plugins = {{1,
                          PluginImport,
                          0,
                          u"conv",
                          {1, 2, 0, 4},
                          1700000000,
                          150000,
                          u"DXF reader",
                          u"Reads drawings of other programs",
                          u"Someone",
                          u"2026 Someone"}};
             qmWndExeCommand(window, 119, 0);
             // The list outlives this case, so it is emptied once the command has returned.
             // Otherwise later cases would run with this entry in it.
             Plugins->clear();
         },
         Ids({{102, 102}, {110, 122}, {131, 132}})},
        {"recent files",
         [&] {
             for (const char16_t* name : {u"/plans/hall.qmd", u"/plans/site/road.qmd"}) RecentFiles->Push(name);
             qmDgGetFileName(hwnd, 1);
         },
         Ids({{101, 106}, {133, 137}, {1, 2}})},
        {"templates", [&] { qmDgGetFileName(hwnd, 2); }, Ids({{101, 103}, {1, 2}})},
        {"new text", [&] { qmWndExeCommand(window, 211, 0); }, Ids({{101, 124}, {1, 2}, {9, 9}})},
        {"new wintext",
         [&] {
             GetDrawing().text_styles->GetActive()->SetFontName(u"Arial");
             qmWndExeCommand(window, 220, 0);
         },
         Ids({{101, 106}, {109, 119}, {122, 124}, {1, 2}, {9, 9}})},
        {"hatch",
         [&] {
             UsePatterns();
             HatDialogSettings settings{.box = {0, 0, 100, 50}};
             DgHatch(hwnd, GetDrawing(), settings);
         },
         Ids({{101, 112}, {1, 2}, {9, 9}})},
        {"hatch pattern",
         [&] {
             UsePatterns();
             // Name and description as in the header of the pattern that UsePatterns writes,
             // without the star.
             std::u16string pattern = u"BRICK,Brickwork";
             DgHatchPattern(hwnd, GetDrawing(), pattern);
         },
         Ids({{101, 104}, {106, 107}, {120, 120}, {1, 2}, {9, 9}})},
        {"layouts", [&] { qmWndExeCommand(window, 514, 0); }, Ids({{102, 107}, {901, 901}, {2, 2}, {9, 9}})},
        {"page setup",
         [&] {
             QmPaperSize paper = ViewPaperDefault();
             DgPageProp(hwnd, paper, &GetDrawing());
         },
         Ids({{103, 111}, {1, 2}, {9, 9}})},
        {"images", [&] { qmWndExeCommand(window, 510, 0); }, Ids({{101, 102}, {104, 110}, {901, 901}, {2, 2}, {9, 9}})},
        {"insert image",
         [&] {
             const QmDbImage image(&GetDrawing());
             QmImageChoice choice;
             DgInsImage(hwnd, image, choice);
         },
         Ids({{101, 114}, {1, 2}, {9, 9}})},
        {"new arc text", [&] { qmWndExeCommand(window, 213, 0); }, Ids({{101, 116}, {118, 124}, {1, 2}, {9, 9}})},
        {"attribute definition", [&] { qmWndExeCommand(window, 217, 0); },
         Ids({{101, 107}, {110, 116}, {120, 126}, {128, 129}, {131, 132}, {140, 148}, {1, 2}, {9, 9}})},
        {"road",
         [&] {
             void* const road = qmBlockAddRPlan(model);
             qmRPlanAddVer(road, 1, 2);
             // The handle is resolved with the tag shared by all entities and then cast down. That
             // holds because the handle comes from qmBlockAddRPlan; another kind of entity would
             // pass the lookup and make the cast wrong.
             DgInputRPlanVertex(hwnd, *static_cast<QmDbRPlan*>(KwFromHandle<QmDbEntity>(road, TagEntity)));
         },
         Ids({{1037, 1041}, {1044, 1048}, {1, 2}})},
    };

    // Has to run before a hatch dialog opens, as it sets the file that the patterns come from. The
    // one pattern has two families of lines: unbroken level ones 5 apart, and upright ones 10
    // apart with dashes and gaps of 5, each shifted by 5 along its length against the one before.
    // That makes the bond of a brick wall.
    void UsePatterns() const {
        KwEngine().hatch_file = (engine.folder / "some.pat").u16string();
        std::ofstream(engine.folder / "some.pat") << "*BRICK,Brickwork\n0, 0,0, 0,5\n90, 0,0, 5,10, 5,-5\n";
    }
    // Resolves the handle at each call instead of keeping a reference, since tests replace
    // `drawing` by a new one. The result is dereferenced at once, so the handle must be of a live
    // drawing.
    QmDrawing& GetDrawing() const { return *KwFromHandle<QmDrawing>(drawing, SignDrawing); }
    // Both ends of a range belong to it: {{101, 103}, {1, 2}} gives 101, 102, 103, 1, 2, and {9,
    // 9} gives just 9. A range whose first is above its last adds nothing.
    static std::vector<int> Ids(std::initializer_list<std::pair<int, int>> ranges) {
        std::vector<int> ids;
        for (const auto& [first, last] : ranges)
            for (int id = first; id <= last; ++id) ids.push_back(id);
        return ids;
    }
    /// Half as long again, as some languages need.
    static void Lengthen() {
        const CKwLangStr* english = KwBuiltInStrings().GetFirst();
        // Walks both lists in step, so texts are paired by their position and the shorter list
        // ends the walk. The new text is made from the built-in one and not from the current one,
        // so a language set before doesn't matter. Half the length is rounded down: six letters
        // get three more, three letters get one.
        for (CKwLangStr* text = KwCurrentStrings().GetFirst(); text && english;
             text = text->GetNext(), english = english->GetNext())
            text->text = english->text + std::u16string(english->text.size() / 2, u'e');
    }

    void Open(const Case& c, std::vector<std::function<void()>> steps) {
        // With an opener, a list of one step becomes three: press the button, do the step in the
        // second dialog, then Escape. The given step closes the second dialog itself; the added
        // Escape closes the first one, which would otherwise keep the call below from returning.
        if (c.opener) {
            steps.insert(steps.begin(), [&] { PressButton(c.opener); });
            steps.push_back([&] { Press(VK_ESCAPE); });
        }
        Plan(std::move(steps));
        c.open();
    }

    /// The one shown of a property sheet.
    static HWND GetPage(HWND dialog) {
        HWND page = nullptr;
        // Each search goes on behind the page found last, so hidden pages are passed over. The
        // loop ends at the first visible page, or with null if there is none.
        while ((page = FindWindowExW(dialog, page, u"#32770", nullptr)) && !IsWindowVisible(page)) {
        }
        return page;
    }
    /// Once with null for a dialog without pages.
    template <class Visit>
    static void ForEachPage(HWND dialog, Visit visit) {
        const HWND first = GetPage(dialog);
        HWND page = first;
        // The visit comes before the test, so a dialog without pages gets its one call: null is
        // equal to null afterwards. With pages A, B and C the visits are A, B, C, and the return
        // to A ends the loop. This relies on the last page being followed by the first, and on a
        // visit leaving its page shown.
        do {
            visit(page);
            SendMessageW(dialog, WM_NEXTPAGE, 0, 0);
            Rest();
            page = GetPage(dialog);
        } while (page != first);
    }
    static std::string GetPageName(HWND dialog) {
        const Control* const tabs = Control::Find(FindWindowExW(dialog, nullptr, u"SysTabControl32", nullptr));
        return tabs ? ToUtf8(tabs->GetValue()) : "";
    }

    static bool IsGroup(HWND control) {
        // The low style bits mean something else in each window class, so the value of a group box
        // can also turn up in other controls. The dialog code settles it, since a group box
        // answers as a static and other buttons don't.
        return (GetWindowLongPtrW(control, GWL_STYLE) & BS_TYPEMASK) == BS_GROUPBOX &&
               SendMessageW(control, WM_GETDLGCODE, 0, 0) == DLGC_STATIC;
    }
    static DWORD GetStyle(HWND control) { return static_cast<DWORD>(GetWindowLongPtrW(control, GWL_STYLE)); }
    static bool IsLabel(HWND control) {
        // SS_LEFT is zero, so the style alone would also fit controls of other classes; the dialog
        // code has to be asked as well. Null is allowed, because the first control of a dialog has
        // none before it.
        return control && SendMessageW(control, WM_GETDLGCODE, 0, 0) == DLGC_STATIC &&
               (GetStyle(control) & SS_TYPEMASK) == SS_LEFT;
    }
    static bool HasRoomForText(HWND control) {
        const LRESULT code = SendMessageW(control, WM_GETDLGCODE, 0, 0);
        const DWORD style = GetStyle(control), type = style & BS_TYPEMASK;
        char16_t text[500];
        GetWindowTextW(control, text, 500);
        RECT client{};
        GetClientRect(control, &client);
        // Buttons are measured as a single line. Those drawn by their owner or showing a bitmap
        // pass unmeasured, and the mark of a check box or radio button takes its part of the
        // width: with a text of 60 and a mark of 20, a width of 80 just passes and 79 fails.
        if (code & DLGC_BUTTON) {
            const bool has_mark = type == BS_AUTOCHECKBOX || type == BS_AUTORADIOBUTTON;
            return type == BS_OWNERDRAW || style & BS_BITMAP ||
                   Look::Measure(text).cx + (has_mark ? Look::GetMarkRoom() : 0) <= client.right;
        }
        // Other controls are measured against the width they have, and the result must fit both
        // ways. This binds statics, group boxes included. A control with another dialog code, such
        // as an edit field, passes whatever it holds.
        const SIZE needed = Look::Measure(text, client.right);
        return code != DLGC_STATIC || (style & SS_TYPEMASK) == SS_OWNERDRAW ||
               (needed.cx <= client.right && needed.cy <= client.bottom);
    }
    /// Tab leads to all that can be used, one of some radio buttons, and back to where it began.
    static void TabThrough(HWND dialog) {
        const HWND first = GetFocus();
        // Without the focus inside the dialog the walk would prove nothing. A failure here leaves
        // this method alone; the caller goes on with its other checks.
        ASSERT_TRUE(IsChild(dialog, first));
        std::set<HWND> reached;
        // Ends at the first control met twice, which can be another than the first: after A, B, C
        // and back to B the loop stops, and the comparison below fails because A is out of reach.
        // If Tab doesn't move at all, one round is enough and the controls left out are reported
        // further down.
        do {
            reached.insert(GetFocus());
            // Made by hand and given straight to the dialog, so the walk doesn't depend on what
            // waits in the message queue.
            const MSG tab{GetFocus(), WM_KEYDOWN, VK_TAB, 0, 0, {}};
            EXPECT_TRUE(IsDialogMessageW(dialog, &tab));
        } while (!reached.contains(GetFocus()));
        EXPECT_EQ(GetFocus(), first);
        for (const HWND control : GetDialogControls(dialog))
            if (GetStyle(control) & WS_TABSTOP && IsWindowEnabled(control) && IsWindowVisible(control) &&
                (GetStyle(control) & BS_TYPEMASK) != BS_AUTORADIOBUTTON) {
                // The focus may sit in a child of the control, as with the edit field inside a
                // combo box, so a child that was reached counts for its parent. Radio buttons were
                // left out above, because Tab stops at one of a group and the arrow keys do the
                // rest.
                EXPECT_TRUE(std::any_of(reached.begin(), reached.end(),
                                        [=](HWND one) { return one == control || IsChild(control, one); }))
                    << GetWindowLongPtrW(control, GWLP_ID) << " needs a mouse";
            }
    }
    /// Texts that tell of what is chosen have room for it.
    static void ChooseAll(HWND dialog) {
        for (const HWND list : GetDialogControls(dialog)) {
            // The comparison is exact: controls that want the arrows and nothing else are meant.
            // Edit fields report further flags beside the arrows and are passed over.
            if (SendMessageW(list, WM_GETDLGCODE, 0, 0) != DLGC_WANTARROWS || !IsWindowEnabled(list)) continue;
            SetFocus(list);
            Control& chooser = *Control::Find(list);
            const std::u16string before = chooser.GetValue();
            // Thirty presses are the limit, so a longer list is tried in part. All labels of the
            // dialog are measured after each press, since a choice may change a text anywhere. The
            // first one that doesn't fit ends the method.
            for (int i = 0; i < 30; ++i) {
                SendMessageW(list, WM_KEYDOWN, VK_DOWN, 0);
                for (const HWND control : GetDialogControls(dialog))
                    ASSERT_TRUE(!IsLabel(control) || HasRoomForText(control))
                        << ToUtf8(Control::Find(control)->GetValue());
            }
            // Some is remembered also after Cancel.
            chooser.ChooseValue(before);
        }
    }
    static void Inspect(HWND dialog, const std::vector<int>& ids) {
        for (const int id : ids) EXPECT_TRUE(GetDlgItem(dialog, id)) << id;
        RECT client{};
        // Despite its name this holds the outer rectangle of the window in screen coordinates.
        // Those of the controls are taken the same way, so they can be compared without
        // converting.
        GetWindowRect(dialog, &client);
        std::vector<std::pair<intptr_t, RECT>> places;
        for (HWND control = GetWindow(dialog, GW_CHILD); control; control = GetWindow(control, GW_HWNDNEXT)) {
            RECT place{};
            GetWindowRect(control, &place);
            const intptr_t id = GetWindowLongPtrW(control, GWLP_ID);
            EXPECT_TRUE(client.left <= place.left && client.top <= place.top && place.right <= client.right &&
                        place.bottom <= client.bottom)
                << id << " is cut";
            EXPECT_TRUE(HasRoomForText(control)) << "the text of " << id << " is cut";
            // A group box surrounds other controls and would count as lying over them. Its bounds
            // and its text have been checked by now, so just the comparison of places is skipped.
            if (IsGroup(control)) continue;
            const HWND label = GetWindow(control, GW_HWNDPREV);
            // For an edit field, the control before it counts as its label if it is a left-aligned
            // static that begins further left. Both must then be enabled or disabled together. A
            // label straight above its field begins at the same x and isn't held to this.
            if (SendMessageW(control, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL && IsLabel(label) &&
                GetPlace(label).x < place.left) {
                EXPECT_EQ(IsWindowEnabled(label), IsWindowEnabled(control)) << "the label of " << id;
            }
            // Right and bottom edges lie just outside a rectangle, so controls may touch: one from
            // 10 to 50 and the next from 50 to 90 are fine, while a start at 49 is reported if
            // their heights overlap too. The list holds the earlier controls, so each pair is
            // compared once.
            for (const auto& [other, taken] : places)
                EXPECT_TRUE(place.right <= taken.left || taken.right <= place.left || place.bottom <= taken.top ||
                            taken.bottom <= place.top)
                    << id << " lies over " << other;
            places.emplace_back(id, place);
        }
    }
};

TEST_F(DialogsTest, HaveRoomForAllTexts) {
    const HGDIOBJ big = CreateFontW(-20, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, nullptr);
    // The long look has to stay last. The font is set anew for each look, but nothing in the loop
    // takes back what Lengthen did to the texts.
    for (const std::string look : {"", " big", " long"}) {
        Look::SetFont(look == " big" ? big : nullptr);
        if (look == " long") Lengthen();
        for (const Case& c : cases) {
            SCOPED_TRACE(c.name + look);
            Open(c, {[&] {
                     // Asked for within the step, because a case with an opener has its second
                     // dialog up by now, and that is the one its ids belong to.
                     const HWND dialog = GetDialog();
                     Inspect(dialog, c.ids);
                     ForEachPage(dialog, [&](HWND page) {
                         // Taken before the two walks below move the focus and the choices, so the
                         // picture shows the page as it opened.
                         SavePicture(dialog, c.name + look + ' ' + GetPageName(dialog));
                         if (page) Inspect(page, {});
                         RECT all{}, shown{};
                         GetClientRect(dialog, &all);
                         GetClientRect(page ? page : dialog, &shown);
                         // A page must be as wide as the dialog around it. Without pages the
                         // dialog is compared with itself.
                         EXPECT_EQ(shown.right, all.right);
                         TabThrough(dialog);
                         ChooseAll(dialog);
                     });
                     Press(VK_ESCAPE);
                 }});
        }
    }
    // The default font comes back before the big one is deleted, so that no dialog is drawn with a
    // handle that is gone.
    Look::SetFont(nullptr);
    DeleteObject(big);
}

TEST_F(DialogsTest, TakeAnyText) {
    const std::u16string long_text(5000, u'9');
    for (const Case& c : cases) {
        // Numbers that are huge, not a number or beyond the range of a double, then nothing at
        // all, then format specifiers, and last a text far longer than a field expects, whose 5000
        // digits are also too large for a double.
        for (const char16_t* text : {u"1e17", u"nan", u"-1e400", u"", u"%s%n", long_text.c_str()}) {
            SCOPED_TRACE(c.name);
            const auto leave = [&] { Press(VK_ESCAPE); };
            // Planned without Open, so a case with an opener stays in its first dialog here. The
            // default button may close the dialog or bring up a message or another dialog; the
            // Escape in this step and the three after it are there to get out of what is left.
            Plan({[&] {
                      ForEachPage(GetDialog(), [&](HWND) {
                          for (const HWND field : GetDialogControls(GetDialog())) {
                              if (!(SendMessageW(field, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL) ||
                                  !IsWindowEnabled(field))
                                  continue;
                              FocusControl(field);
                              static_cast<Control*>(Control::Find(field))->ChooseValue(text);
                          }
                      });
                      const HWND button = GetDefaultButton(GetDialog());
                      if (button) SendMessageW(button, BM_CLICK, 0, 0);
                      leave();
                  },
                  leave, leave, leave});
            c.open();
            // Spare Escapes are used up here, before they could close the dialog of the next text.
            Rest();
        }
    }
    // What they left can be shown and saved.
    qmDrwRegenViews(drawing, nullptr);
    qmWndRedraw(window);
    // The drawing has been through all cases and texts by now, so saving it shows whether a value
    // that can't be written got past a dialog.
    EXPECT_EQ(qmDrwSave(drawing, (engine.folder / "a.qmd").u16string().c_str(), 0, nullptr), 1);
    EXPECT_EQ(qmGetErrorCode(), 0) << "all numbers are finite";
}

/// The host may do so from a timer or any callback.
TEST_F(DialogsTest, OutliveTheirDrawing) {
    for (const int command :
         {508, 509, 211, 213, 214, 217, 118, 517, 105, 108, 109, 515, 516, 511, 505, 503, 507, 510, 512, 513, 514}) {
        SCOPED_TRACE(command);
        // From the second round on the drawing is a fresh one, so the block has to be added each
        // time for the dialogs that list blocks.
        qmDrwAddBlock(drawing, u"Valve", 0, 0);
        Plan({[&] {
                  // Deleted from within the open dialog, which then still gets keys that move,
                  // leave the field and confirm. The dialog must cope with them without its
                  // drawing.
                  qmDeleteDrawing(drawing);
                  Press(VK_DOWN);
                  Press(VK_TAB);
                  Press(VK_RETURN);
              },
              [&] { Press(VK_ESCAPE); }, [&] { Press(VK_ESCAPE); }, [&] { Press(VK_ESCAPE); }});
        qmWndExeCommand(window, command, 0);
        // Zero means that there was nothing left to delete, which proves that the step really ran
        // before the command returned.
        EXPECT_EQ(qmDeleteDrawing(drawing), 0) << "it has gone while the dialog was open";
        // Keys that were left over would close the next dialog.
        Rest();
        drawing = qmCreateDrawing();
        // The window still needs a view to show, and those of the old drawing went with it.
        qmWndSelectView(window, qmDrwGetFirstObject(drawing, 7));
    }
}

/// Whatever it answers to: an event, or a question that waits.
TEST_F(DialogsTest, OutliveTheirHost) {
    engine.RecordEvents();
    for (const int command : {503, 505, 507, 508, 509, 510, 512, 513, 514, 515, 516, 517}) {
        // The count is unknown until the dialog is up, so it starts at 1 to get a first round. The
        // first step then sets it to the number of enabled buttons: with four of them the rounds
        // are 0 to 3, one button pressed in each.
        for (size_t pressed = 0, count = 1; pressed < count; ++pressed) {
            SCOPED_TRACE(command * 100 + static_cast<int>(pressed));
            qmDrwAddBlock(drawing, u"Valve", 0, 0);
            const auto close = [&] { DestroyWindow(host); };
            Plan({[&] {
                      std::vector<HWND> buttons;
                      for (const HWND control : GetDialogControls(GetDialog()))
                          if (SendMessageW(control, WM_GETDLGCODE, 0, 0) & DLGC_BUTTON && IsWindowEnabled(control))
                              buttons.push_back(control);
                      count = buttons.size();
                      // Set after the dialog has opened, so the events of opening don't set it
                      // off. If the button fires an event, the host goes during that event; if it
                      // brings up a question instead, the next planned step destroys the host
                      // while the question waits.
                      engine.during = [&](const FiredEvent&) { close(); };
                      if (pressed < count) SendMessageW(buttons[pressed], BM_CLICK, 0, 0);
                  },
                  close, close, close});
            qmWndExeCommand(window, command, 0);
            // Has to be cleared before `close` goes out of scope, since the handler refers to it,
            // and before the clearing up below can fire events.
            engine.during = nullptr;
            close();
            Rest();
            qmDeleteWindow(window);
            // Everything that hung on the old host is made again, and `hwnd` is read afresh from
            // the new window. The drawing was left alone, so the old `view` can be selected again.
            host = MakeHost();
            window = qmCreateWindow(host, 0, 0, 0, 240, 120);
            hwnd = qmPropGetHandle(window, 308);
            qmWndSelectView(window, view);
            Rest();
        }
    }
}

TEST_F(DialogsTest, OpenAlsoForWindowsOfOtherToolkits) {
    void* const door = qmDrwAddBlock(drawing, u"Door", 0, 0);
    void* const other = qmCreateDrawing();
    qmBlockAddLine(qmDrwGetFirstObject(other, 5), 0, 0, 1, 1);
    Plan({[] { SendMessageW(GetDialog(), WM_COMMAND, 902, 0); }});
    // The name is taken, so the question comes up, and the step above answers it with 902. The
    // address of `engine` serves as a parent that is no window of this platform. The call must
    // still open the question and give back the block that was there.
    EXPECT_EQ(qmDrwAddBlockFromDrw(drawing, u"Door", other, 2, &engine), door);
    EXPECT_EQ(Int(door, 1319), 1);
    qmDeleteDrawing(other);
}

/// Also when they have opened others. Nobody answers then.
TEST_F(DialogsTest, EndWithTheirWindow) {
    for (const int command : {503, 505, 507, 508, 509, 510, 512, 513, 514, 515, 516, 517}) {
        for (size_t pressed = 0, count = 1; pressed < count; ++pressed) {
            SCOPED_TRACE(command * 100 + static_cast<int>(pressed));
            Plan({[&] {
                      std::vector<HWND> buttons;
                      for (const HWND control : GetDialogControls(GetDialog()))
                          if (SendMessageW(control, WM_GETDLGCODE, 0, 0) & DLGC_BUTTON && IsWindowEnabled(control))
                              buttons.push_back(control);
                      count = buttons.size();
                      if (pressed < count) SendMessageW(buttons[pressed], BM_CLICK, 0, 0);
                  },
                  [&] { qmDeleteWindow(window); }});
            qmWndExeCommand(window, command, 0);
            // Both dialogs must be gone if the button opened a second one, and the host must be
            // usable again, as a modal dialog disables its owner while it is up.
            EXPECT_FALSE(GetDialog());
            EXPECT_TRUE(IsWindowEnabled(host));
            // The host stays alive in this test, so just the window is replaced. The button may
            // have closed the dialog before the second step came.
            qmDeleteWindow(window);
            window = qmCreateWindow(host, 0, 0, 0, 240, 120);
            hwnd = qmPropGetHandle(window, 308);
            qmWndSelectView(window, view);
            Rest();
        }
    }
}

/// A host that shows help may let messages through meanwhile.
TEST_F(DialogsTest, EndOnceWhenHelpCostsTheDrawing) {
    engine.RecordEvents();
    engine.during = [&](const FiredEvent& event) {
        // Other events pass, so the drawing goes at the moment when help is asked for. The handler
        // reads `drawing` when it runs and thus deletes the current one in each round.
        if (!event.what.starts_with("Help")) return;
        qmDeleteDrawing(drawing);
        int messages = 0;
        // Lets waiting messages through inside the event, as a host with its own loop would. The
        // limit turns messages that keep coming into a failure instead of a test that hangs.
        for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE); DispatchMessageW(&message))
            ASSERT_LT(++messages, 1000);
    };
    for (const int command : {515, 105}) {
        // No Escape is planned here: the dialog has to end by itself once its drawing is gone, or
        // the command below would not return.
        Plan({[&] { PressButton(9); }});
        qmWndExeCommand(window, command, 0);
        EXPECT_EQ(qmDeleteDrawing(drawing), 0);
        drawing = qmCreateDrawing();
        qmWndSelectView(window, qmDrwGetFirstObject(drawing, 7));
    }
}

}  // namespace
