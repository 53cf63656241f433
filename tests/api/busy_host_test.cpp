// busy_host_test.cpp: hosts that let messages through, or turn everything over, while the engine tells them something.
#include "api/arguments.h"
#include "commands/make_block.h"
#include "entities/cut.h"
#include "entities/polyline.h"
#include "foundation/handle.h"
#include "foundation/lifetime.h"
#include "tests/dialogs/dialog_scene.h"
#include "view/tabs.h"
#include "view/window.h"

#include <fstream>

namespace {

// A fixture whose tests call back into the engine from inside its own events. A callback put in
// `engine.during` plays the host: while a call is still running, it saves, deletes, loads or pumps
// messages, and the test then checks what the interrupted call left behind. Most tests set it
// through `In`, which acts a single time; a few write their own callback to act at more than one
// event or at a chosen one. Drawing, model, view and window come from `DialogScene`.
class BusyHost : public DialogScene {
protected:
    const std::u16string file = File("plan.qmd");

    // The callback may hold references to locals of the test body, which are gone by now, so it is
    // dropped before anything else can fire an event.
    void TearDown() override { engine.during = nullptr; }

    // Gives a path in the engine's folder as UTF-16, the form in which the file functions take it.
    std::u16string File(const char* name) const { return (engine.folder / name).u16string(); }
    /// Calls `act` in the next event whose text begins so, and only once.
    void In(const char* event, std::function<void()> act) {
        // `event` is kept as a bare pointer, so the text must outlive the wait; the callers pass
        // literals. It is matched as a prefix: "Regen" takes "Regen 0" as well as "Regen 50".
        engine.RecordEvents();
        engine.during = [this, event, act = std::move(act)](const FiredEvent& fired) {
            if (!act || !fired.what.starts_with(event)) return;
            // Clearing `engine.during` destroys this very lambda and the `act` inside it, so a
            // copy is made first and run from the stack. Clearing comes before the call because
            // `act` itself fires events, which would otherwise enter here again. An empty
            // `engine.during` afterwards also tells that the event has come.
            const auto once = act;
            engine.during = nullptr;
            once();
        };
    }
    // Asks whatever `model` points to now. A test that loads or empties the drawing has to fetch
    // `model` again before it counts.
    int32_t Count() const { return Int(model, 1319); }
    // Writes over the same "plan.qmd" that tests later load, so they read back the last save that
    // succeeded.
    bool Save() const { return qmDrwSave(drawing, file.c_str(), 0, nullptr); }
};

// The drawing that `SaveWhenLeft` tries to use. While it is null, the window procedure does
// nothing but pass messages on.
void* Edited = nullptr;
// Counts how often `SaveWhenLeft` had its turn. The test reads it with `std::exchange`, which sets
// it back to 0 for the next load.
int Asked = 0;

/// A window of a host that saves what it has whenever the user turns away from it.
LRESULT SaveWhenLeft(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    // A `wparam` of 0 means that the window is losing activation and is not minimized. Other
    // messages take the default way.
    if (message != WM_ACTIVATE || wparam || !Edited) return DefWindowProcW(window, message, wparam, lparam);
    ++Asked;
    char block[100];
    // A window procedure has no access to the fixture, so the folder is worked out from a path
    // that the drawing itself reports.
    const std::filesystem::path folder = std::filesystem::path(qmPropGetStr(Edited, 402)).parent_path();
    const std::u16string file = (folder / "plan.qmd").u16string(), other = (folder / "other.qmd").u16string();
    // The drawing is being read at this moment, so each way of writing it, and inserting into it,
    // has to be refused with 0.
    EXPECT_EQ(qmDrwSave(Edited, file.c_str(), 0, nullptr), 0);
    EXPECT_EQ(qmDrwSaveExploded(Edited, file.c_str(), 0, nullptr), 0);
    EXPECT_EQ(qmDrwSaveMem(Edited, block, sizeof block), 0);
    EXPECT_EQ(qmDrwInsert(Edited, other.c_str(), 0, nullptr), 0);
    // The target is a fresh drawing that nothing else is using, so the null result can only be
    // owed to the source, which is half read.
    void* const drawing = qmCreateDrawing();
    EXPECT_EQ(qmDrwAddBlockFromDrw(drawing, u"b", Edited, 0, nullptr), nullptr);
    qmDeleteDrawing(drawing);
    return 0;
}

}  // namespace

TEST_F(BusyHost, SavesNoDrawingThatIsBeingRead) {
    qmBlockAddLine(model, 0, 0, 1, 1);
    // Both files exist before the window procedure is swapped. Otherwise the insert of "other.qmd"
    // would fail for want of a file and prove nothing.
    ASSERT_TRUE(Save() && qmDrwSave(drawing, File("other.qmd").c_str(), 0, nullptr));
    std::ofstream(engine.folder / "old.qmd") << "QMD0010 is read no more, which a message tells";
    SetWindowLongPtrW(host, GWLP_WNDPROC, reinterpret_cast<intptr_t>(SaveWhenLeft));
    Edited = drawing;
    // The message about the old format takes activation away from `host`, and that runs
    // `SaveWhenLeft` in the middle of the load.
    EXPECT_EQ(qmDrwLoad(drawing, File("old.qmd").c_str(), host, nullptr), 0);
    // Without this check the test would pass even if no message came and none of the refusals had
    // been tried.
    EXPECT_GT(std::exchange(Asked, 0), 0);
    char old[] = "QMD0010 is read no more, which a message tells";
    EXPECT_EQ(qmDrwLoadMem(drawing, old, nullptr), 0);
    EXPECT_GT(std::exchange(Asked, 0), 0);
    // The next load uses `host` too and is meant to succeed, so the window procedure has to be
    // idle again.
    Edited = nullptr;
    // The file still holds the one line of the first save: the refused saves have not written over
    // it.
    ASSERT_EQ(qmDrwLoad(drawing, file.c_str(), host, nullptr), 1);
    model = qmDrwGetFirstObject(drawing, 5);
    EXPECT_EQ(Count(), 1);
}

TEST_F(BusyHost, MayLoadAFileBehindADialog) {
    ASSERT_TRUE(Save());
    engine.RecordEvents();
    // Set directly and not through `In`, because it has to act at each progress event of the load
    // and not just at the first.
    engine.during = [](const FiredEvent& fired) {
        if (!fired.what.starts_with("FioProgress")) return;
        // As a progress bar does. All that the dialog shows is painted anew.
        for (HWND child = GetWindow(GetDialog(), GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
            InvalidateRect(child, nullptr, true);
        Rest();
    };
    constexpr int layers = 502, linetypes = 505, blocks = 509, mline_styles = 513, layouts = 514;
    for (const int command : {layers, linetypes, blocks, mline_styles, layouts}) {
        SCOPED_TRACE(command);
        // What follows is for a dialog that is still open.
        Plan({[&] {
                  // Loads into the drawing whose tables the open dialog lists, so the records
                  // behind its rows are replaced while it stands.
                  qmDrwLoad(drawing, file.c_str(), nullptr, window);
                  // Message 0 is `WM_NULL`. It does nothing by itself, but a loop that waits for
                  // messages comes round once more.
                  PostMessageW(hwnd, 0, 0, 0);
              },
              [&] { Press(VK_ESCAPE); }});
        qmWndExeCommand(window, command, 0);
        EXPECT_FALSE(GetDialog());
        // A modal dialog disables its owner while it is open, so the host must be usable again
        // afterwards.
        EXPECT_TRUE(IsWindowEnabled(host));
    }
}

TEST_F(BusyHost, MayTakeAwayWhatIsJustMade) {
    ASSERT_TRUE(Save());
    // `call` is the work under test and `change` is what the host does in the midst of it, at the
    // first event whose text begins with `event`.
    const struct {
        const char *name, *event;
        std::function<void()> change, call;
    } cases[] = {
        {"a layout, with all others", "Regen", [&] { qmDrwNew(drawing, nullptr, nullptr); },
         [&] {
             // This goes past the exported functions straight to the engine's own, so the test
             // opens the frame itself, as the other tests do that make such calls.
             const KwFrame frame;
             ViewWndNewLayout(*KwFromHandle<QmWindow>(window, SignWindow));
         }},
        {"a drawing from a template", "PropChanged 599", [&] { qmDeleteDrawing(drawing); },
         [&] { EXPECT_EQ(qmDrwNewT(drawing, u"new", file.c_str(), nullptr), 0); }},
        {"a drawing that could not be loaded", "PropChanged 599",
         [&] { qmBlockAddLine(qmDrwGetFirstObject(drawing, 5), 0, 0, 1, 1); },
         [&] {
             // The load fails, yet it fires an event on the way, and there the host adds a line.
             EXPECT_EQ(qmDrwLoad(drawing, u"/none.qmd", nullptr, nullptr), 0);
             // The line added before the call has gone and the host's line has stayed: 1, not 2.
             // The failed load must therefore not empty the drawing a second time after the event.
             EXPECT_EQ(Int(qmDrwGetFirstObject(drawing, 5), 1319), 1) << "it was whole already";
         }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        qmDeleteDrawing(drawing);
        drawing = qmCreateDrawing();
        qmBlockAddLine(qmDrwGetFirstObject(drawing, 5), 0, 0, 1, 1);
        // The window shows the new drawing, so the call has a view to keep up to date as well.
        qmWndSelectView(window, qmDrwGetFirstObject(drawing, 7));
        bool done = false;
        In(c.event, [&] { c.change(), done = true; });
        c.call();
        // If the event did not come, the host changed nothing and the case would pass for no
        // reason.
        EXPECT_TRUE(done);
        Rest();
    }
}

TEST_F(BusyHost, MayDeleteTheLayerOfAnEntityWhenItHearsOfItsPieces) {
    // `make` gives an entity and `divide` breaks it into pieces. Between the two the entity is put
    // on a layer of its own, which the host clears and deletes as soon as a piece is reported.
    const auto check = [&](const std::function<void*()>& make, const std::function<void(void*)>& divide) {
        void* const layer = qmDrwAddLayer(drawing, u"passing", u"red", nullptr, 0);
        void* const entity = make();
        qmPropPutHandle(entity, 3013, layer);
        In("EntProp 3021", [&] {
            // A layer in use cannot be deleted, so it is emptied first; the 1 expected below shows
            // that nothing held it any longer.
            qmLayerClear(layer, nullptr);
            EXPECT_EQ(qmDrwDeleteObject(drawing, layer), 1);
        });
        divide(entity);
        EXPECT_FALSE(AsEntity(entity));
        EXPECT_EQ(Count(), 0) << "pieces are on a layer that is gone";
        EXPECT_TRUE(Save());
    };
    check([&] { return qmBlockAddText(model, u"abc", 0, 0); }, [](void* text) { qmEntExplode(text, 0); });
    check(
        [&] {
            void* const line = qmBlockAddPolyline(model, 0, 0, 1);
            for (const double x : {0, 10}) qmPlineAddVer(line, nullptr, x, 0);
            return line;
        },
        [](void* line) {
            const KwFrame frame;
            std::vector<QmDbEntity*> made;
            // The break is halfway between the vertices at x 0 and x 10, so there is something
            // left on both sides of it.
            EntBreakAt(*AsEntity(line), {5, 0}, made);
        });
}

/// A host takes away what it can: in the first event of a call, then in the second, and so on. Nothing that stays may
/// need any of that.
TEST_F(BusyHost, MayTakeAwayWhatACopyOrAHatchNeeds) {
    void *layer = nullptr, *source = nullptr, *far = nullptr;
    // Tries to delete every record of every table and ignores refusals, so what is still in use
    // remains. It serves both as a thing the host does and as a check after the call: whatever an
    // entity uses without being counted would vanish here.
    const auto delete_unused = [&] {
        for (int table = 1; table <= TableKinds; ++table)
            for (void *record = qmDrwGetFirstObject(drawing, table), *next; record; record = next) {
                // The next record is fetched first, since `record` may be gone after the deletion.
                next = qmDrwGetNextObject(drawing, record);
                // The test goes on using `model` and `view`, so these two are passed over.
                if (record != model && record != view) qmDrwDeleteObject(drawing, record);
            }
    };
    const auto add_style = [](void* to) { return qmDrwAddTextStyle(to, u"passing", u"simplex.shx"); };
    const auto add_tag = [&](void* to) { return qmBlockAddAttDef(to, 0, u"a", u"", u"b", 0, 0, 0, 1, 1, 0, 0); };
    // Puts the entity on a layer and a linetype that nothing else uses, so both may be deleted
    // once the entity lets go of them. It returns the entity so that calls can be nested.
    const auto prepare = [&](void* to, void* entity) {
        qmDrwAddLayer(to, u"passing", u"red", nullptr, 0);
        qmDrwAddLinetype(to, u"passing", u"A,1,-1");
        // Some cases prepare two entities in the same drawing, and the second time the names are
        // there already. Looking them up by name works both times.
        layer = qmDrwGetObjectByName(to, TableLayer, u"passing");
        void* const linetype = qmDrwGetObjectByName(to, TableLinetype, u"passing");
        qmPropPutHandle(entity, 3013, layer);
        qmPropPutHandle(entity, 3014, linetype);
        return entity;
    };
    const struct {
        const char* name;
        std::function<void()> prepare, call;
    } calls[] = {
        {"hatch",
         [&] {
             for (const double x : {0, 50})
                 qmBlockSelectEnt(model, prepare(drawing, qmBlockAddCircle(model, x, 0, 20, 0)), 1);
         },
         [&] { qmBlockAddHatch(model, u"", u"SOLID", 1, 0); }},
        {"copy of an attribute",
         [&] {
             source = prepare(drawing, add_tag(model));
             qmPropPutHandle(source, 3502, add_style(drawing));
         },
         [&] { qmBlockAddClone(model, source); }},
        {"polyline of two lines",
         [&] {
             // The lines run from 0 to 50 and from 50 to 100, so they meet at x 50 and can be
             // joined.
             for (const double x : {0, 50})
                 qmBlockSelectEnt(model, prepare(drawing, qmBlockAddLine(model, x, 0, x + 50, 0)), 1);
         },
         [&] { qmBlockSelJoin(model, 0.1); }},
        {"rectangle of a polyline",
         [&] {
             void* const line = qmBlockAddPolyline(model, 0, 1, 0);
             for (const auto& [x, y] : {std::pair{0, 0}, {50, 0}, {50, 20}, {0, 20}})
                 qmPlineAddVer(line, nullptr, x, y);
             qmBlockSelectEnt(model, prepare(drawing, line), 1);
         },
         [&] { qmBlockSelJoin(model, 0.1); }},
        {"copy from another drawing",
         [&] {
             source = prepare(far, qmBlockAddText(qmDrwGetFirstObject(far, 5), u"a", 0, 0));
             qmPropPutHandle(source, 3401, add_style(far));
         },
         [&] { qmBlockAddClone(model, source); }},
        {"looks from another drawing",
         [&] {
             source = prepare(far, qmBlockAddText(qmDrwGetFirstObject(far, 5), u"a", 0, 0));
             qmBlockAddLine(model, 0, 0, 1, 1);
         },
         [&] { qmEntCopyBase(qmBlockGetFirstEnt(model), source); }},
    };
    const struct {
        const char* name;
        std::function<void(const FiredEvent&)> act;
    } acts[] = {
        {"nothing", [](const FiredEvent&) {}},
        {"entities", [&](const FiredEvent&) { qmBlockClear(model, nullptr); }},
        {"a layer", [&](const FiredEvent&) { qmLayerClear(layer, nullptr), delete_unused(); }},
        {"what is not used", [&](const FiredEvent&) { delete_unused(); }},
        {"a place",
         [](const FiredEvent& fired) {
             // Changes nothing but the order of the entities, so the count has to come out as if
             // the host had done nothing.
             for (void* each : fired.handles) qmEntToTop(each);
         }},
    };
    engine.RecordEvents();
    for (const auto& call : calls) {
        int32_t whole = 0;
        // The order of `acts` matters: the first, which does nothing, sets `whole`, and the last
        // is compared with it.
        for (const auto& act : acts)
            for (int event = 0, seen = 1; seen > 0; ++event) {
                // Names the call, the act and the number of the event, without which a failure in
                // these nested loops could not be found.
                SCOPED_TRACE(std::string(call.name) + ", " + act.name + ", " + std::to_string(event));
                far = qmCreateDrawing();
                // Each round starts from an empty drawing, and this replaces the model and the
                // view, so both are fetched again.
                qmDrwNew(drawing, nullptr, nullptr);
                model = qmDrwGetFirstObject(drawing, 5);
                view = qmDrwGetFirstObject(drawing, 7);
                call.prepare();
                // Counts up to the chosen event. With `event` 2 it goes -2, -1, 0, 1, so the act
                // runs at the third event. Events fired by the act itself count past 1 and do not
                // start it again. If the call fires too few events, `seen` ends at 0 or below and
                // the loop stops.
                seen = -event;
                engine.during = [&](const FiredEvent& fired) {
                    if (++seen == 1) act.act(fired);
                };
                call.call();
                engine.during = nullptr;
                // The callback is off by now, so these deletions are not counted as events of the
                // call.
                delete_unused();
                for (void* each = qmBlockGetFirstEnt(model); each; each = qmBlockGetNextEnt(model, each)) {
                    // What stays in the model must have a layer and a linetype that still live,
                    // whatever was deleted during the call or just now.
                    EXPECT_TRUE(AsRecord(qmPropGetHandle(each, 3013)));
                    EXPECT_TRUE(AsRecord(qmPropGetHandle(each, 3014)));
                }
                // Taken in the rounds without interference; the acts in between may rightly leave
                // fewer entities, so their counts are not compared.
                if (&act == std::begin(acts)) whole = Count();
                if (&act == std::end(acts) - 1) {
                    EXPECT_EQ(Count(), whole);
                }
                qmDrwRegenViews(drawing, nullptr);
                EXPECT_TRUE(Save());
                qmBlockClear(model, nullptr);
                qmDeleteDrawing(far);
            }
    }
}

TEST_F(BusyHost, HoldsNothingLivingInABlockThatIsGone) {
    const KwFrame frame;
    QmDbBlock* const block = AsBlock(model);
    // The block was taken before the drawing is emptied, so `AddLine` below works on a model that
    // has already left it.
    qmDrwNew(drawing, nullptr, nullptr);
    EXPECT_FALSE(AsEntity(block->AddLine({0, 0}, {1, 1})));
}

TEST_F(BusyHost, MayDeleteADrawingThatIsToBeSaved) {
    void* const block = qmDrwAddBlock(drawing, u"b", 0, 0);
    for (void* const each : {block, model}) qmBlockAddLine(each, 0, 0, 1, 1);
    ASSERT_TRUE(Save());
    {
        const KwFrame frame;
        // The window is editing a block when the command to save comes, so the save has to
        // regenerate before it can write.
        ViewWndBeginBlockEdit(*KwFromHandle<QmWindow>(window, SignWindow), AsBlock(block));
    }
    // The model is made anew first.
    In("Regen", [&] { EXPECT_TRUE(qmDeleteDrawing(drawing)); });
    constexpr int save = 4;
    qmWndExeCommand(window, save, 0);
    // The window must have let go of the deleted drawing and not show a view of it.
    EXPECT_EQ(qmPropGetHandle(window, 304), nullptr);
}

/// Each tool tells its dialog something, and the dialog goes on with others.
TEST_F(BusyHost, MayDestroyControlsOfADialog) {
    constexpr int layers = 502, linetypes = 505, text_styles = 507;
    for (const int command : {layers, linetypes, text_styles}) {
        Plan({[] {
                  for (const HWND control : GetDialogControls(GetDialog())) {
                      const int id = static_cast<int>(GetWindowLongPtrW(control, GWLP_ID));
                      // OK and Cancel are kept so that the dialog can still be closed. The others
                      // go if they hold a value, which are the ones that the later key presses
                      // would have updated.
                      if (id != IDOK && id != IDCANCEL && !Control::Find(control)->GetValue().empty())
                          DestroyWindow(control);
                  }
              },
              [&] { Press(VK_TAB), Press(VK_DOWN), Press(VK_SPACE); }, [&] { Press(VK_ESCAPE); },
              [&] { Press(VK_ESCAPE); }});
        qmWndExeCommand(window, command, 0);
        EXPECT_FALSE(GetDialog()) << command;
    }
}

TEST_F(BusyHost, MayEraseOrUnselectWhatIsShownOnItsWay) {
    Zoom();
    struct Case {
        const char* name;
        int32_t command;
        std::function<void(void* line)> change;
        int32_t selected, left;
    };
    const auto erase = [&](void* line) { qmEntErase(line, 1); };
    // A null entity stands for all of them, and the 0 takes them out of the selection.
    const auto unselect = [&](void*) { qmBlockSelectEnt(model, nullptr, 0); };
    for (const Case& c : {Case{"MOVE", 308, erase, 0, 0},
                          {"MOVE", 308, unselect, 0, 1},
                          {"COPY", 306, erase, 0, 0},
                          {"ROTATE", 309, unselect, 0, 1}}) {
        SCOPED_TRACE(c.name);
        qmBlockClear(model, nullptr);
        void* const line = qmBlockAddLine(model, 10, 10, 100, 50);
        qmBlockSelectEnt(model, line, 1);
        bool done = false;
        Plan({[&] { Click(50, 50); },
              [&] {
                  // Armed after the click, so that the event comes from the pointer's move, while
                  // the command shows the line at a new place.
                  In("Ent", [&] { c.change(line), done = true; });
                  Move(100, 100);
              },
              [&] { Press(VK_ESCAPE); }});
        qmWndExeCommand(window, c.command, 0);
        EXPECT_TRUE(done);
        // Erasing leaves 0 entities and unselecting leaves 1. The Escape that follows must neither
        // bring back an erased line nor leave a second one behind.
        EXPECT_EQ(Count(), c.left);
        EXPECT_EQ(qmPropGetInt(model, 1320), c.selected);
    }
}

TEST_F(BusyHost, KeepsTheHatchOfAnEdgeErasedOnItsWay) {
    Zoom();
    void* const circle = qmBlockAddCircle(model, 50, 70, 20, 0);
    qmBlockSelectEnt(model, circle, 1);
    ASSERT_NE(qmBlockAddHatch(model, u"", u"SOLID", 1, 0), nullptr);
    qmBlockSelectEnt(model, circle, 1);
    Plan({[&] { Click(50, 50); },
          [&] {
              // The edge goes while circle and hatch are under way, so the hatch has to do without
              // the circle it was made from.
              In("Ent", [&] { qmEntErase(circle, 1); });
              Move(100, 100);
          },
          [&] { Press(VK_ESCAPE); }});
    constexpr int move = 308;
    qmWndExeCommand(window, move, 0);
    ASSERT_EQ(Count(), 1);
    // Saving and loading shows that the hatch is complete on its own, without the erased circle.
    ASSERT_TRUE(Save() && qmDrwLoad(drawing, file.c_str(), nullptr, nullptr));
    model = qmDrwGetFirstObject(drawing, 5);
    ASSERT_EQ(Count(), 1);
    double x, y;
    qmHatchGetPoint(qmBlockGetFirstEnt(model), 0, &x, &y);
    // The circle had its centre at (50, 70) and a radius of 20, so a point such as (70, 70)
    // passes. A hatch that had been shifted by the unfinished move would miss this distance.
    EXPECT_NEAR(std::hypot(x - 50, y - 70), 20, 1e-9) << "it stays where it was";
}

TEST_F(BusyHost, SavesNothingWhereItIsOnlyShown) {
    Zoom();
    qmBlockSelectEnt(model, qmBlockAddLine(model, 10, 10, 100, 50), 1);
    const std::u16string file = (engine.folder / "a.qmd").u16string();
    // Neither 0 nor 1, so a save that was not tried at all cannot be taken for one that was
    // refused.
    int32_t saved = -1;
    Plan({[&] { Click(50, 50); },
          [&] {
              In("Ent", [&] { saved = qmDrwSave(drawing, file.c_str(), 0, nullptr); });
              Move(100, 100);
          },
          [&] { Press(VK_ESCAPE); }});
    qmWndExeCommand(window, 308, 0);
    EXPECT_EQ(saved, 0);
    // The refusal lasts as long as the move is only being shown; after the Escape the same save
    // succeeds.
    EXPECT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
}

TEST_F(BusyHost, MayDeleteABlockWhoseViewIsBeingMade) {
    void* const line = qmBlockAddLine(model, 0, 0, 10, 10);
    for (const char* const event : {"Regen 0", "Regen 50"}) {
        SCOPED_TRACE(event);
        void* const block = qmDrwAddBlock(drawing, u"b", 0, 0);
        // The block's lines reach to 1000 and the model's line only to 10, which lets the limit of
        // 100 below tell whose extents the view has used.
        for (int i = 0; i < 2; ++i) qmBlockAddLine(block, 0, 0, 1000, 1000);
        ASSERT_EQ(qmPropPutHandle(view, 1355, block), 1);
        In(event, [&] { EXPECT_EQ(qmDrwDeleteObject(drawing, block), 1); });
        qmDrwRegenViews(drawing, nullptr);
        // With its block deleted in the middle of the regeneration, the view has to fall back to
        // the model.
        EXPECT_EQ(qmPropGetHandle(view, 1355), model);
        // The extents are found anew.
        qmEntErase(line, 1);
        // Erasing the line and bringing it back leaves the model as it was, but makes its extents
        // out of date.
        qmEntErase(line, 0);
        qmWndZoomRect(window, 0, 0, 0, 0);
        EXPECT_LT(Real(view, 1371), 100);
    }
}

TEST_F(BusyHost, MayShowABlockInItselfWhenAReferenceIsLost) {
    void* const block = qmDrwAddBlock(drawing, u"b", 0, 0);
    qmBlockAddLine(block, 0, 0, 1, 1);
    const int32_t id = Int(block, 1001), none = 1'000'000;
    qmBlockAddBlockRefID(model, id, 0, 0, 1, 0);
    // Two references lead back into the block itself and one to an id that no block has. When the
    // loss of one is told, others may still be there, and drawing the block then must not go round
    // without end.
    for (const int32_t inserted : {id, id, none}) qmBlockAddBlockRefID(block, inserted, 0, 0, 1, 0);
    In("EntErase", [&] { qmDrwRegenViews(drawing, nullptr); });
    EXPECT_EQ(qmDrwResolveBlocks(drawing, 0), 1);
    // `In` empties the callback when it acts, so this shows that the views were indeed regenerated
    // during the call.
    EXPECT_FALSE(engine.during);
    // Just the line is left; the three references inside the block are gone.
    EXPECT_EQ(Int(block, 1319), 1);
}

TEST_F(BusyHost, MayInsertAnotherBlockWhileAttributesFollowTheirDefinitions) {
    void *const block = qmDrwAddBlock(drawing, u"b", 0, 0), *const other = qmDrwAddBlock(drawing, u"c", 0, 0);
    for (const char16_t* const tag : {u"A", u"B"}) qmBlockAddAttDef(block, 0, tag, u"", u"", 0, 0, 0, 1, 1, 0, 0);
    qmBlockAddAttDef(other, 0, u"C", u"", u"", 0, 0, 0, 1, 1, 0, 0);
    void* const reference = qmBlockAddBlockRef(model, block, 0, 0, 1, 0);
    // Done before `In`, so that this change does not set it off. It makes the definition differ
    // from its attribute, which gives `SyncAttributes` a property to carry over and thus an event
    // to fire.
    qmPropPutStr(qmBlockGetFirstEnt(block), 3003, u"red");
    In("EntProp 3003", [&] { EXPECT_EQ(qmPropPutHandle(reference, 3531, other), 1); });
    {
        const KwFrame frame;
        AsEntity(reference)->SyncAttributes();
    }
    // The reference was turned to the other block halfway, so it must end with the attribute of
    // that block and none from the definitions the loop had begun with.
    EXPECT_NE(qmBlkRefGetAtt(reference, u"C"), nullptr);
    for (const char16_t* const tag : {u"A", u"B"}) EXPECT_EQ(qmBlkRefGetAtt(reference, tag), nullptr);
}

TEST_F(BusyHost, MayTurnAViewFromWhatACommandHasBegun) {
    Zoom();
    void* const other = qmDrwAddBlock(drawing, u"other", 0, 0);
    qmBlockAddLine(other, 0, 0, 100, 50);
    Plan({[&] { Click(20, 20); }, [&] { EXPECT_EQ(qmPropPutHandle(view, 1355, other), 1); }, [&] { Press(VK_ESCAPE); },
          [&] { Press(VK_ESCAPE); }});
    constexpr int boundary = 219;
    qmWndExeCommand(window, boundary, 0);
    // The line in `other` reaches to x 100, so the view has taken its extents from the new block
    // and not from what the command had begun.
    EXPECT_EQ(Real(view, 1365), 100);
    qmWndRedraw(window);
    Rest();
}

/// The uses were counted before.
TEST_F(BusyHost, KeepsALayerThatIsTakenIntoUseWhileABlockGoes) {
    void* const layer = qmDrwAddLayer(drawing, u"passing", nullptr, nullptr, 0);
    void* const line = qmBlockAddLine(model, 0, 0, 1, 1);
    for (const char* const event : {"Selection", "Regen", "PropChanged 599"}) {
        SCOPED_TRACE(event);
        void* const block = qmDrwAddBlock(drawing, u"b", 0, 0);
        // The block is selected in and shown, so that deleting it has a selection and a view to
        // clear up and fires the events named above.
        qmBlockSelectEnt(block, qmBlockAddLine(block, 0, 0, 1, 1), 1);
        ASSERT_EQ(qmPropPutHandle(view, 1355, block), 1);
        qmBlockSelectEnt(block, qmBlockGetFirstEnt(block), 1);
        // The layer is unused when the deletion starts and comes into use partway through it.
        In(event, [&] { EXPECT_EQ(qmPropPutHandle(line, 3013, layer), 1); });
        EXPECT_EQ(qmDrwDeleteObject(drawing, block), 1);
        EXPECT_EQ(qmPropGetHandle(line, 3013), layer);
        // The refusal shows that the new use was counted, and not lost when the block's own uses
        // were taken away.
        EXPECT_EQ(qmDrwDeleteObject(drawing, layer), 0);
        // Puts the line back on the first layer, so that `passing` is unused again when the next
        // round begins.
        qmPropPutHandle(line, 3013, qmDrwGetFirstObject(drawing, 1));
    }
}

TEST_F(BusyHost, MayTakeVerticesFromAPolylineThatIsBeingRounded) {
    void* const line = qmBlockAddPolyline(model, 0, 0, 0);
    for (const double x : {0, 50, 100}) qmPlineAddVer(line, nullptr, x, x == 50 ? 50 : 0);
    In("PropChanged 599", [&] {
        // Runs until a deletion is refused, which happens at the last remaining vertex; hence the
        // 1 expected below.
        while (qmPlineDeleteVer(line, qmPlineGetLastVer(line))) {
        }
    });
    const KwFrame frame;
    // Vertex 1 is the peak at (50, 50), the one place where this polyline can be rounded. By the
    // time the event returns, neither it nor its neighbour at x 100 is there any more.
    static_cast<QmDbPolyline*>(AsEntity(line))->FilletVertex(1, 5);
    EXPECT_EQ(Int(line, 3302), 1);
}

TEST_F(BusyHost, MayLeaveTheDrawingWhoseVertexIsEdited) {
    Zoom();
    void* const line = qmBlockAddPolyline(model, 0, 0, 0);
    for (const double x : {20, 120, 200}) qmPlineAddVer(line, nullptr, x, x == 120 ? 20 : 60);
    qmDrwRegenViews(drawing, nullptr);
    qmBlockSelectEnt(model, line, 1);
    Move(120, 100);
    Rest();
    constexpr int insert = 32122;
    // Prepares the answer for the menu that the right click opens, so it has to come before the
    // click.
    DriveAnswer(ASK_MENU, insert, nullptr);
    In("PropChanged 599", [&] { qmWndSelectView(window, nullptr); });
    RightClick(120, 100);
    Rest();
    // The three vertices have become four: the insertion is completed although the window has left
    // the drawing on the way.
    EXPECT_EQ(Int(line, 3302), 4);
    EXPECT_EQ(qmPropGetHandle(window, 304), nullptr);
}

TEST_F(BusyHost, MayDeleteABlockThatIsMadeOfTheSelection) {
    for (const char* const event : {"PropChanged 599", "PropChanged 1301", "EntProp", "AddEntity", "Regen"}) {
        SCOPED_TRACE(event);
        qmBlockClear(model, nullptr);
        qmBlockSelectEnt(model, qmBlockAddLine(model, 0, 0, 1, 1), 1);
        // The block may not have been made yet or may be complete, depending on the event, so it
        // is looked up by name at that moment.
        In(event, [&] { qmDrwDeleteObject(drawing, qmDrwGetObjectByName(drawing, 5, u"b")); });
        {
            const KwFrame frame;
            QmDbEntity* reference = nullptr;
            CmdMakeBlockFromSelection(*AsBlock(model), {.name = u"b", .description = u"d"}, *AsBlock(model),
                                      &reference);
        }
        // Takes the callback away in case its event did not come, or the regeneration below could
        // set it off.
        engine.during = nullptr;
        qmDrwRegenViews(drawing, nullptr);
        EXPECT_TRUE(Save());
        // Removes the block if it has survived, so that the next round can use the name again.
        qmDrwDeleteObject(drawing, qmDrwGetObjectByName(drawing, 5, u"b"));
    }
}

TEST_F(BusyHost, ChangesNothingInADrawingThatIsBeingSaved) {
    void* const line = qmBlockAddLine(model, 0, 0, 10, 0);
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"move", [&] { qmBlockSelMove(model, 5, 5, 1, 0); }},
        {"scale", [&] { qmBlockSelScale(model, 5, 5, 2, 1, 0); }},
        {"rotate", [&] { qmBlockSelRotate(model, 5, 5, 1, 1, 0); }},
        {"mirror", [&] { qmBlockSelMirror(model, 5, 5, 6, 7, 1, 0); }},
        {"explode", [&] { qmBlockSelExplode(model); }},
        {"join", [&] { qmBlockSelJoin(model, 0.1); }},
    };
    // Touches the first line at (10, 0), so that the join would have something to do if it were
    // let through; the text does the same for the explosion.
    qmBlockAddLine(model, 10, 0, 20, 0);
    qmPropPutHandle(qmBlockAddText(model, u"abc", 0, 0), 3013, qmDrwGetFirstObject(drawing, 1));
    for (const auto& [name, edit] : edits) {
        SCOPED_TRACE(name);
        for (const char* const event : {"FioProgress 2", "FioProgress 3"}) {
            // Selects all entities again before each save, since every edit works on the
            // selection.
            qmBlockSelectEnt(model, nullptr, 1);
            In(event, edit);
            EXPECT_TRUE(Save());
            // A join or an explosion that got through would change the number of entities.
            EXPECT_EQ(Count(), 3);
            EXPECT_EQ(Int(line, 3026), 0);
        }
    }
}

TEST_F(BusyHost, MayUnselectWhatIsBeingCopied) {
    void* const line = qmBlockAddLine(model, 0, 0, 10, 0);
    qmBlockSelectEnt(model, line, 1);
    In("FioProgress", [&] { qmBlockUnselect(model); });
    constexpr int copy = 302;
    qmWndExeCommand(window, copy, 0);
    // The line was marked for copying and then unselected. Clearing the marks by going through the
    // selection afterwards would miss it.
    EXPECT_FALSE(AsEntity(line)->Has(EntCopyMark));
}

/// What is shown twice is left behind when it moves.
TEST_F(BusyHost, MayShowAnEntityWhileItsViewIsMade) {
    Zoom();
    for (int i = 0; i < 3; ++i) qmBlockAddLine(model, 10 * i, 0, 10 * i, 10);
    void* const line = qmBlockAddLine(model, 100, 10, 100, 50);
    // The line is shown by itself while the regeneration of the whole view is under way, and that
    // one comes to the same line too.
    In("Regen", [&] { qmDrwRegenViews(drawing, line); });
    qmDrwRegenViews(drawing, nullptr);
    ASSERT_EQ(qmViewGetEntByPoint(view, 100, 30, 1), line);
    qmEntMove(line, 50, 0);
    qmDrwRegenViews(drawing, line);
    // Had the line been entered in the view twice, one of the two would still be found at x 100
    // after the move.
    EXPECT_EQ(qmViewGetEntByPoint(view, 100, 30, 1), nullptr);
    EXPECT_EQ(qmViewGetEntByPoint(view, 150, 30, 1), line);
}

TEST_F(BusyHost, MayLetClicksThroughWhileADimensionIsMade) {
    Zoom();
    bool done = false;
    Plan({[&] { Click(20, 20); }, [&] { Click(100, 20); },
          [&] {
              In("EntProp", [&] {
                  done = true;
                  // Twenty clicks, from x 100 to 195, arrive while the dimension is still being
                  // made, and must not be taken into the step that is under way.
                  for (int i = 0; i < 20; ++i) Click(100 + 5 * i, 50);
                  Rest();
              });
              Click(60, 60);
          },
          [&] { Press(VK_ESCAPE); }, [&] { Press(VK_ESCAPE); }});
    constexpr int dim_aligned = 232;
    qmWndExeCommand(window, dim_aligned, 0);
    EXPECT_TRUE(done);
}
