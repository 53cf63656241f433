// play_test.cpp: people who draw and edit at random, in one window and in two on the same drawing.
#include "database/block.h"
#include "database/drawing.h"
#include "database/file.h"
#include "foundation/handle.h"
#include "foundation/stream.h"
#include "platform/dialogs/dialog.h"
#include "platform/screen/clipboard.h"
#include "tests/window_scene.h"

#include <cstdlib>
#include <fstream>
#include <random>
#include <sstream>

namespace {

/// What is saved at any moment is what stays when all that runs is cancelled. Undoing all leads back to the beginning.
struct Play : WindowScene {
    std::mt19937 random;
    void* second = nullptr;
    void* sheet = nullptr;
    /// How many more acts and commands there will be.
    int acts = 0, commands = 0;
    // Empty seen means that nothing was saved yet after the last act; Go fills it once. played
    // lists the acts for the message of a failed check.
    std::string seen, played;

    ~Play() override {
        qmDeleteWindow(second);
        ClearClipboard();
    }

    // The clipboard outlives the drawing. What one seed copied could otherwise be pasted under the
    // next, and a seed run by itself would then go differently.
    static void ClearClipboard() {
        OpenClipboard(nullptr);
        EmptyClipboard();
        CloseClipboard();
    }

    // Gives 0 to below - 1, and below must not be 0. The standard fixes the numbers of mt19937 but
    // not those of its distributions, so the plain remainder keeps a seed's numbers the same with
    // each library.
    int Any(int below) { return static_cast<int>(random() % static_cast<uint32_t>(below)); }

    QmDrawing& GetDrawing() const { return *KwFromHandle<QmDrawing>(drawing, SignDrawing); }
    /// The blocks as a file would hold them, a line for each field.
    std::string Write(const QmDrawing& written) const {
        const std::filesystem::path path = engine.folder / "play.qmt";
        CKwStream stream;
        stream.text_mode = true;
        EXPECT_TRUE(stream.Open(ToUtf16(path.string()), true) && DbWriteDrawing(written, stream, {}));
        stream.Close();
        std::ifstream file(path);
        const std::string text(std::istreambuf_iterator<char>(file), {});
        // Cuts from the count of blocks up to the count of views, so what is written from there on
        // takes no part in the comparison. If the first text is missing, substr throws.
        const size_t from = text.find("Number of blocks");
        return text.substr(from, text.find("Number of views") - from);
    }
    /// With the copy for programs that understand no more than lines.
    std::string Save() const {
        // A mark on what is to be laid out anew is saved, too.
        qmDrwRegenViews(drawing, nullptr);
        QmDrawing exploded;
        DbSaveExploded(GetDrawing(), exploded);
        return Write(GetDrawing()) + Write(exploded);
    }
    /// Tells the first line that differs.
    static std::string Compare(const std::string& before, const std::string& after) {
        std::istringstream a(before), b(after);
        std::string record, label, line, other;
        for (int number = 1;; ++number) {
            const bool more = static_cast<bool>(std::getline(a, line)),
                       others = static_cast<bool>(std::getline(b, other));
            if (!more && !others) return {};
            // The texts also differ when one has ended and the other goes on with an empty line,
            // which the two strings alone would not show.
            if (line != other || more != others) return record + label + "\n" + line + "\n" + other;
            if (line.starts_with("//")) (line.find("ENTITY") != line.npos ? record : label) = line;
        }
    }

    void Note(const std::string& what) { played += what + "; "; }
    void Send(int32_t id) {
        Note("#" + std::to_string(id) + (hwnd == qmPropGetHandle(second, 308) ? "b" : ""));
        PostMessageW(hwnd, WM_COMMAND, static_cast<WPARAM>(id), 0);
    }

    void Act() {
        // Not those that can't be undone, and so not JOIN, which makes rectangles of polylines.
        static constexpr int32_t drawn[] = {201, 202, 203, 204, 205, 206, 207, 208, 209, 210, 211, 212, 213, 214,
                                            219, 231, 232, 233, 234, 235, 236, 237, 238, 240, 241, 242, 243, 245,
                                            306, 307, 308, 309, 310, 311, 312, 318, 319, 320, 321, 303, 303, 303};
        // These start without counting against commands, and no dialog answer is set for them. 303
        // is in both lists; it stands three times among the 42 of drawn, so there it comes up
        // three times as often as another.
        static constexpr int32_t others[] = {4, 128, 129, 301, 302, 303, 304, 305, 423, 424, 425, 1003, 401, 402};
        static constexpr const char* texts[] = {"\n", "20\n", "40,60\n", "@30,0\n", "@20<90\n", "90\n", "-30\n"};
        // Of 100 numbers 6 change the window, 14 start a drawing command, 10 another one, 8 open a
        // menu, 10 type and 52 click. Once commands is 0, the 14 fall through to the others, which
        // then get 24.
        const int choice = Any(100);
        if (choice < 6) {
            hwnd = qmPropGetHandle(Any(2) ? second : window, 308);
            SetFocus(hwnd);
        } else if (choice < 20 && commands > 0) {
            --commands;
            DriveAnswer(ASK_DIALOG, Any(4) ? IDOK : IDCANCEL, u"");
            Send(drawn[Any(std::size(drawn))]);
        } else if (choice < 30) {
            Send(others[Any(std::size(others))]);
        } else if (choice < 38) {
            const int item = 1 + Any(25);
            DriveAnswer(ASK_MENU, item, nullptr);
            const int x = Any(12) * 20, y = Any(6) * 20;
            Note("menu " + std::to_string(item));
            RightClick(x, y);
        } else if (choice < 48) {
            const char* const text = texts[Any(std::size(texts))];
            Note("'" + std::string(text).substr(0, std::string(text).size() - 1) + "'");
            Type(text);
        } else {
            // Fill puts its entities on multiples of 20 as well, so that clicks on this grid often
            // meet their ends.
            const int x = Any(12) * 20, y = Any(6) * 20;
            Note(std::to_string(x) + "," + std::to_string(y));
            Click(x, y);
        }
    }

    void Fill() {
        ClearClipboard();
        qmDeleteDrawing(drawing);
        drawing = qmCreateDrawing();
        model = qmDrwGetFirstObject(drawing, 5);
        view = qmDrwGetFirstObject(drawing, 7);
        void* const part = qmDrwAddBlock(drawing, u"Part", 0, 0);
        qmBlockAddLine(part, 0, 0, 20, 20);
        qmBlockAddCircle(part, 10, 10, 5, 0);
        sheet = qmPropGetHandle(qmDrwAddViewPaper(drawing, u"Sheet", 5, 0, 0, 0), 1355);
        for (void* const space : {model, sheet}) {
            qmBlockAddLine(space, 20, 20, 200, 20);
            qmBlockAddLine(space, 100, 0, 100, 100);
            qmBlockAddCircle(space, 60, 60, 20, 0);
            qmBlockAddRect(space, 160, 60, 40, 40, 0, 0);
            qmBlockAddBlockRef(space, part, 40, 80, 1, 0);
        }
        qmDrwRegenViews(drawing, nullptr);
        // Commands remember how they were used.
        for (void** const one : {&window, &second}) {
            qmDeleteWindow(*one);
            *one = qmCreateWindow(host, 0, one == &window ? 0 : 300, 0, 240, 120);
            qmWndSelectView(*one, view);
            qmWndZoomRect(*one, 0, 0, 240, 120);
        }
        GetDrawing().SetFileName(ToUtf16((engine.folder / "drawing.qmd").string()));
        hwnd = qmPropGetHandle(window, 308);
        SetFocus(hwnd);
        Rest();
    }

    void Run(uint32_t seed) {
        random.seed(seed);
        Fill();
        played.clear();
        seen.clear();
        const std::string before = Save();
        commands = 1 + Any(8);
        // With 3 commands there are 20 to 39 acts, and with 8 at most 5 + 40 + 19 = 64.
        acts = 5 + commands * 5 + Any(20);
        // Lowered after both counts were drawn, so a shortened run takes the same random numbers
        // as the full one, from the beginning.
        if (const char* const most = std::getenv("MORVELANT_ACTS")) acts = std::min(acts, std::atoi(most));
        // Go is called from this callback as well as from the loop below; acts and seen tell
        // either caller how far the run has come.
        DriveIdle(
            [](void* data) -> BOOL {
                auto& self = *static_cast<Play*>(data);
                self.Go();
                return true;
            },
            this);
        while (acts > 0) Go(), Rest();
        // The last act may be done with nothing saved yet. One more Go then takes seen and cancels
        // what runs.
        if (seen.empty()) Go(), Rest();
        // Must end before the checks, or Go could press Esc and post commands during the undoing.
        DriveIdle(nullptr, nullptr);
        DriveReset();
        DriveClock(0);
        EXPECT_EQ(Compare(seen, Save()), "") << "seed " << seed << ": " << played;
        for (void* const space : {model, sheet}) {
            // Each block keeps its own steps, so both are undone until Undo finds none, before the
            // whole is compared with the beginning.
            auto& block = static_cast<QmDbBlock&>(*KwFromHandle<QmDbTableRecord>(space, TagRecord));
            while (block.Undo()) {
            }
        }
        EXPECT_EQ(Compare(before, Save()), "") << "seed " << seed << ": " << played;
    }
    void Go() {
        if (acts > 0) {
            --acts;
            return Act();
        }
        // The first call with no acts left saves while a command may still run; later calls leave
        // seen alone and cancel again.
        if (seen.empty()) seen = Save();
        // A dialog may be open.
        Press(VK_ESCAPE);
        for (void* const one : {window, second}) PostMessageW(qmPropGetHandle(one, 308), WM_COMMAND, 1003, 0);
    }
};

TEST_F(Play, LeavesWhatIsSavedAndCanBeUndone) {
    // MORVELANT_PLAY is the number of seeds, 60 if unset, and MORVELANT_SEED the first one, else
    // 1. With 1 and 17, seed 17 runs alone.
    const char* const seeds = std::getenv("MORVELANT_PLAY");
    const char* const first = std::getenv("MORVELANT_SEED");
    const uint32_t from = first ? static_cast<uint32_t>(std::atoi(first)) : 1;
    const uint32_t count = seeds ? static_cast<uint32_t>(std::atoi(seeds)) : 60;
    for (uint32_t seed = from; seed < from + count; ++seed) Run(seed);
}

}  // namespace
