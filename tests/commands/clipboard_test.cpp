// clipboard_test.cpp: entities that go to the clipboard, and from there into drawings.
#include "platform/screen/clipboard.h"

#include "database/block.h"
#include "foundation/handle.h"
#include "platform/dialogs/dialog.h"
#include "platform/windows/input.h"
#include "tests/platform/noting_presenter.h"
#include "tests/window_scene.h"

#include <cstring>

namespace {

/// A line of 100, selected; and a second drawing with a window of its own.
class ClipboardScene : public WindowScene {
protected:
    // Registering a name again gives the same number, so this is the format under which the engine
    // puts its data.
    const UINT format = RegisterClipboardFormatW(u"CF_QUENMAR2");
    void* line = qmBlockAddLine(model, 10, 20, 110, 20);
    void* other = qmCreateDrawing();
    void* space = qmDrwGetFirstObject(other, 5);
    void* target = qmCreateWindow(host, 0, 0, 200, 240, 120);

    ClipboardScene() {
        qmDrwRegenViews(drawing, nullptr);
        qmBlockSelectEnt(model, line, 1);
        qmWndSelectView(target, qmDrwGetFirstObject(other, 7));
        // Makes a pixel of the target one unit, with y counted upwards from the lower edge: a
        // click at (50, 100) means the point (50, 20).
        qmWndZoomRect(target, 0, 0, 240, 120);
        Rest();
    }
    ~ClipboardScene() override {
        qmDeleteWindow(target);
        qmDeleteDrawing(other);
    }

    void Do(int32_t command) const { EXPECT_EQ(qmWndExeCommand(window, command, 0), 1); }
    // The command returns when it has ended, so the steps are planned beforehand and run while it
    // waits for input. Clicks and keys go to hwnd, which therefore turns to the target and stays
    // there.
    int Paste(std::vector<std::function<void()>> steps) {
        hwnd = qmPropGetHandle(target, 308);
        Plan(std::move(steps));
        return qmWndExeCommand(target, 303, 0);
    }
    void Put(const std::string& bytes) const {
        const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
        std::memcpy(GlobalLock(block), bytes.data(), bytes.size());
        GlobalUnlock(block);
        OpenClipboard(nullptr);
        EmptyClipboard();
        // From here on the block belongs to the system and must not be freed.
        SetClipboardData(format, block);
        CloseClipboard();
    }
    std::string Get() const {
        OpenClipboard(nullptr);
        const HGLOBAL block = GetClipboardData(format);
        std::string bytes;
        // The block remains the clipboard's, so its bytes are copied before closing. Without data
        // in this format the result is empty.
        if (const void* memory = GlobalLock(block)) bytes.assign(static_cast<const char*>(memory), GlobalSize(block));
        GlobalUnlock(block);
        CloseClipboard();
        return bytes;
    }
    // Takes all waiting questions and keeps the text of the last, so the next check starts with
    // none left over.
    static std::u16string LastMessage() {
        QUESTION question{};
        std::u16string last;
        while (DriveAsked(&question)) last = question.text;
        return last;
    }
    int Count() const { return Int(space, 1319); }
};

}  // namespace

TEST_F(ClipboardScene, HoldsTheWholeDrawing) {
    Do(302);
    const std::string bytes = Get();
    // Without a buffer qmDrwSaveMem just tells the size it needs.
    EXPECT_EQ(bytes.size(), static_cast<size_t>(qmDrwSaveMem(drawing, nullptr, 0)) + 24);
    EXPECT_EQ(bytes.substr(bytes.size() - 32), std::string(32, '\0'));
    EXPECT_EQ(qmBlockGetFirstSel(model), nullptr);
    const auto& entity = *KwFromHandle<QmDbEntity>(line, TagEntity);
    EXPECT_FALSE(entity.Has(EntCopyMark));
    EXPECT_FALSE(entity.block->flags & BlkCopied);
    // A mark of the test's own: a copy without a selection must leave the clipboard as it is
    // instead of emptying it.
    Put("x");
    Do(302);
    EXPECT_EQ(Get(), "x") << "nothing was selected";
}

TEST_F(ClipboardScene, CutsOnlyWhatItHas) {
    // While the test holds the clipboard open the engine can't fill it. The cut must then keep the
    // line, and its selection too, or it would be lost.
    OpenClipboard(nullptr);
    Do(301);
    EXPECT_EQ(Int(model, 1319), 1);
    EXPECT_EQ(qmBlockGetFirstSel(model), line);
    CloseClipboard();
    Do(301);
    EXPECT_EQ(Int(model, 1319), 0);
    Do(304);
    EXPECT_EQ(Int(model, 1319), 1);
}

TEST_F(ClipboardScene, PastesWhereTheUserClicks) {
    Do(302);
    EXPECT_EQ(Paste({[this] { Click(50, 100); }}), 1);
    ASSERT_EQ(Count(), 1);
    void* const pasted = qmBlockGetFirstEnt(space);
    // The left end of the line moves from (10, 20) to the clicked point, and its length of 100
    // stays.
    EXPECT_NEAR(Real(pasted, 3121), 50, 1e-9);
    EXPECT_NEAR(Real(pasted, 3122), 20, 1e-9);
    EXPECT_NEAR(Real(pasted, 3124) - Real(pasted, 3121), 100, 1e-9);
    EXPECT_EQ(qmBlockGetFirstSel(space), nullptr);
    qmWndExeCommand(target, 304, 0);
    EXPECT_EQ(Count(), 0) << "it is one step";
    // Redo brings back the same entity, so the handle from before the undo still serves.
    qmWndExeCommand(target, 305, 0);
    EXPECT_EQ(Count(), 1);
    EXPECT_NEAR(Real(pasted, 3121), 50, 1e-9);
}

TEST_F(ClipboardScene, BringsBlocksToWhereTheUserClicks) {
    void* const door = qmDrwAddBlock(drawing, u"Door", 0, 0);
    qmBlockAddLine(door, 0, 0, 40, 0);
    // Takes the line out of the selection; what is copied is the reference alone, far from the
    // origin, and its insertion point has to land on the click.
    qmBlockUnselect(model);
    qmBlockSelectEnt(model, qmBlockAddBlockRef(model, door, 5000, 3000, 1, 0), 1);
    Do(302);
    Paste({[this] { Click(50, 100); }});
    ASSERT_EQ(Count(), 1);
    EXPECT_NEAR(Real(qmBlockGetFirstEnt(space), 3532), 50, 1e-9);
    EXPECT_NEAR(Real(qmBlockGetFirstEnt(space), 3533), 20, 1e-9);
}

TEST_F(ClipboardScene, AsksForBlocksThatDifferInDrawingsFromOneTemplate) {
    void* const door = qmDrwAddBlock(drawing, u"Door", 0, 0);
    qmBlockAddLine(door, 0, 0, 1, 0);
    qmBlockAddBlockRef(model, door, 5, 5, 1, 0);
    const std::u16string file = (engine.folder / "template.qmd").u16string();
    ASSERT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
    ASSERT_EQ(qmDrwNewT(drawing, u"one.qmd", file.c_str(), window), 1);
    ASSERT_EQ(qmDrwNewT(other, u"two.qmd", file.c_str(), target), 1);

    // Both drawings got their Door with one line from the template. With a second line in the
    // source, the same name now means two different blocks, and the paste has to ask.
    qmBlockAddLine(qmDrwGetObjectByName(drawing, 5, u"Door"), 0, 0, 0, 1);
    // The drawing was made anew from the template, so its model has to be fetched again.
    model = qmDrwGetFirstObject(drawing, 5);
    qmBlockSelectEnt(model, qmBlockGetLastEnt(model), 1);
    Do(302);
    const auto accept = [] { SendMessageW(GetActiveWindow(), WM_COMMAND, 902, 0); };
    Paste({accept, [this] { Click(50, 100); }});
    EXPECT_EQ(Int(qmDrwGetObjectByName(other, 5, u"Door"), 1319), 2) << "the new door";
}

TEST_F(ClipboardScene, LeavesNothingWithoutAPlace) {
    Do(302);
    // The answer must be there before the right click that opens the menu. The step copies its
    // item, as it runs after this call has returned.
    const auto choose = [this](int item) {
        return [=, this] {
            DriveAnswer(ASK_MENU, item, nullptr);
            RightClick(60, 60);
        };
    };
    Paste({choose(3)});
    EXPECT_EQ(Count(), 0);
    Paste({[this] { Press(VK_ESCAPE); }});
    EXPECT_EQ(Count(), 0);
    Paste({choose(4)});
    ASSERT_EQ(Count(), 1);
    void* const last = qmDrwGetFirstObject(other, 5);
    for (void* entity = qmBlockGetFirstEnt(last); entity; entity = qmBlockGetNextEnt(last, entity)) {
        // The pastes given up before may have left erased entities in the block; they are not what
        // was pasted now.
        if (qmPropGetBool(entity, 3026)) continue;
        EXPECT_EQ(Real(entity, 3121), 10) << "where it was in its drawing";
    }
    qmWndExeCommand(target, 304, 0);
    EXPECT_EQ(Count(), 0);
}

TEST_F(ClipboardScene, TellsOfWhatItCannotPaste) {
    EXPECT_EQ(Paste({}), 1);
    EXPECT_EQ(LastMessage(), u"Clipboard don't contain objects");
    Do(302);
    const std::string good = Get();
    // Data cut anywhere, from a single byte to 200 bytes short of the end, has to be refused with
    // the same message.
    for (const size_t size : {size_t{1}, size_t{7}, size_t{100}, good.size() / 2, good.size() - 200}) {
        Put(good.substr(0, size));
        Paste({});
        EXPECT_EQ(LastMessage(), u"Can't read data from clipboard") << size;
    }
    for (size_t at = 8; at < good.size(); at += 7) {
        std::string bad = good;
        // Changes one byte in seven places' distance, one per round. Some changes may still give
        // readable data, and then the paste waits for a point; the idle handler stops it, and
        // nothing may stay in the drawing.
        bad[at] = static_cast<char>(bad[at] ^ 0x55);
        Put(bad);
        DriveIdle(
            [](void* data) -> BOOL {
                qmWndStopCommand(data);
                return true;
            },
            target);
        qmWndExeCommand(target, 303, 0);
        EXPECT_EQ(Count(), 0);
    }
}

TEST_F(ClipboardScene, LetsHostsDeleteWhatItPastesInto) {
    Do(302);
    engine.RecordEvents();
    for (const char* const event : {"Selection", "EntMove", "PropChanged"}) {
        for (const bool whole : {false, true}) {
            SCOPED_TRACE(event);
            bool is_over = false;
            engine.during = [&, this](const FiredEvent& fired) {
                // The name is compared first, so that an event of another kind does not use up the
                // one deletion. The flag is set before deleting, because deleting can itself fire
                // events.
                if (!fired.what.starts_with(event) || std::exchange(is_over, true)) return;
                whole ? qmDeleteDrawing(other) : qmDeleteWindow(target);
            };
            Paste({[this] { Press(VK_ESCAPE); }, [this] { Press(VK_ESCAPE); }});
            // The handler refers to locals of this round and must be gone before they are, and
            // before the clean-up below fires events.
            engine.during = nullptr;
            qmDeleteWindow(target);
            qmDeleteDrawing(other);
            other = qmCreateDrawing();
            space = qmDrwGetFirstObject(other, 5);
            target = qmCreateWindow(host, 0, 0, 200, 240, 120);
            qmWndSelectView(target, qmDrwGetFirstObject(other, 7));
        }
    }
}

/// A host that does something while it is asked what it has copied.
struct BusyHost : NotingPresenter {
    // Static, because the presenter is made inside BusyHostScreen and the test has no pointer to
    // it.
    static inline std::function<void()> meanwhile;
    std::optional<std::string> ReadClipboard(const std::string&) override {
        // Emptied before it is called, so a question that comes up meanwhile does not run it
        // again. The test also sees by this that the host was asked.
        if (meanwhile) std::exchange(meanwhile, nullptr)();
        return {};
    }
};
struct BusyHostScreen {
    BusyHostScreen() { SetPresenter(std::make_unique<BusyHost>()); }
    ~BusyHostScreen() { SetPresenter(nullptr); }
};
// The order of the bases matters: the presenter is set before the scene is built and taken away
// after the scene is gone.
struct BusyHostScene : BusyHostScreen, WindowScene {};

TEST_F(BusyHostScene, MayCloseWhatItIsAskedFor) {
    const std::function<void()> ends[] = {[this] { qmDeleteWindow(window); }, [this] { qmDeleteDrawing(drawing); }};
    const std::function<void()> asks[] = {[this] { RightClick(60, 60); }, [this] { qmWndExeCommand(window, 303, 0); }};
    for (const auto& end : ends)
        for (const auto& ask : asks) {
            // The round before has deleted either the drawing or the window. A handle that is gone
            // yields null here, and just what is missing is made again.
            if (!qmPropGetHandle(drawing, 539)) drawing = qmCreateDrawing();
            if (!qmPropGetHandle(window, 308)) window = qmCreateWindow(host, 0, 0, 0, 240, 120);
            hwnd = qmPropGetHandle(window, 308);
            qmWndSelectView(window, qmDrwGetFirstObject(drawing, 7));
            qmWndSetFocus(window);
            BusyHost::meanwhile = end;
            ask();
            Rest();
            EXPECT_FALSE(BusyHost::meanwhile) << "not asked";
            QUESTION question{};
            EXPECT_FALSE(DriveAsked(&question)) << "about what is gone: " << ToUtf8(question.text);
        }
}
