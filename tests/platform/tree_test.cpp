// tree_test.cpp: a tree, used as a person does.
#include "platform/controls/tree_view.h"
#include "tests/platform/control_scene.h"

namespace {

// Puts a tree of five items into the host window of the scene. Items are numbered in the order
// they are added, so 0 is All, 2 is Walls, 3 is Inner and 4 is Doors, and the tests speak of them
// by these numbers.
class TreeTest : public ControlTest {
protected:
    HWND window = nullptr;
    TreeView* tree = nullptr;
    std::vector<std::string> told;
    bool refuses = false;

    void SetUp() override {
        ControlTest::SetUp();
        window = Make(TreeView::ClassName, 5, u"", WS_BORDER | TVS_EDITLABELS, {10, 10, 210, 150});
        tree = static_cast<TreeView*>(Control::Find(window));
        // The items come in the order of their rows, with a depth. Inner, of depth 2, falls under
        // Walls, the nearest item of depth 1 before it.
        for (const auto& [text, depth] :
             {std::pair{u"All", 0}, {u"All Used Layers", 1}, {u"Walls", 1}, {u"Inner", 2}, {u"Doors", 1}})
            tree->Add(text, depth, -1, depth * 100);
        SetFocus(window);
        Run();
    }
    void Listen() {
        React(host, WM_NOTIFY, [&](WPARAM, LPARAM data) {
            const NMTREEVIEW& notice = *reinterpret_cast<const NMTREEVIEW*>(data);
            // A code that is not listed makes at() throw, so an unexpected notice cannot slip by.
            const std::map<int, std::string> names = {{TVN_SELCHANGED, "chosen "},
                                                      {TVN_KEYDOWN, "key "},
                                                      {NM_RCLICK, "menu "},
                                                      {TVN_BEGINLABELEDIT, "edit "},
                                                      {TVN_ENDLABELEDIT, "named "}};
            std::string line = names.at(static_cast<int>(notice.hdr.code)) + std::to_string(notice.item);
            // A null text adds nothing to the line; otherwise each unit is cut to a char, which is
            // enough for ASCII.
            for (const char16_t* at = notice.text; at && *at; ++at) line += static_cast<char>(*at);
            told.push_back(line);
        });
    }
};

TEST_F(TreeTest, OpensAndCloses) {
    Listen();
    const int row = Look::GetLineHeight() + 6;
    struct Case {
        const char* name;
        std::function<void()> act;
        const char16_t* chosen;
        std::vector<std::string> told;
    };
    const auto keys = [](std::vector<int> all) {
        // Copies the keys, because the returned function runs after the parameter is gone.
        return [=] {
            for (const int key : all) Press(key);
        };
    };
    // Each case goes on from where the one before left the tree, so their order matters. In the
    // second, the first Right opens All and tells nothing, the next goes to item 1 and Down to
    // item 2. Selecting the hidden item 3 opens Walls again, which the click on its arrow had
    // closed.
    const Case cases[] = {
        {"chosen by code, it is told, too", [&] { tree->Select(0); }, u"All", {"chosen 0"}},
        {"into it", keys({VK_RIGHT, VK_RIGHT, VK_DOWN}), u"Walls", {"chosen 1", "chosen 2"}},
        {"further in and out again", keys({VK_RIGHT, VK_RIGHT, VK_LEFT}), u"Walls", {"chosen 3", "chosen 2"}},
        {"the arrow before it", [&] { Click(window, 22, 2 * row + 5); }, u"Walls", {}},
        {"by its letter", keys({'D'}), u"Doors", {"chosen 4"}},
        {"what is hidden", [&] { tree->Select(3); }, u"Inner", {"chosen 3"}},
        {"closed above it", [&] { Click(window, 6, 5); }, u"All", {"chosen 0"}},
        {"its menu",
         [&] {
             DriveMouse(window, WM_RBUTTONDOWN, 50, 5, 0);
             DriveMouse(window, WM_RBUTTONUP, 50, 5, 0);
         },
         u"All",
         {"menu 0"}},
        {"help", keys({VK_F1}), u"All", {"key 0"}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        told.clear();
        c.act();
        Run();
        EXPECT_EQ(tree->GetValue(), c.chosen);
        EXPECT_EQ(told, c.told);
    }
}

TEST_F(TreeTest, TakesNames) {
    // A window of its own answers, as dialogs do.
    static std::vector<std::string> asked;
    // Static, since a lambda that is to become a WNDPROC can capture nothing.
    static bool accepts;
    asked.clear();
    const auto procedure = [](HWND window, UINT message, WPARAM wparam, LPARAM lparam) -> LRESULT {
        if (message != WM_NOTIFY) return DefWindowProcW(window, message, wparam, lparam);
        const NMTREEVIEW& notice = *reinterpret_cast<const NMTREEVIEW*>(lparam);
        // True refuses the edit, so item 0 cannot be renamed.
        if (static_cast<int>(notice.hdr.code) == TVN_BEGINLABELEDIT) return notice.item == 0;
        if (static_cast<int>(notice.hdr.code) != TVN_ENDLABELEDIT) return 0;
        // A null text means that the edit was given up, as with Escape.
        asked.push_back(notice.text ? "named" : "left");
        return accepts;
    };
    SetWindowLongPtrW(host, GWLP_WNDPROC, reinterpret_cast<intptr_t>(WNDPROC(procedure)));
    const auto edit = [&](int item, std::vector<int> keys) {
        tree->EditLabel(item);
        const bool is_open = GetDlgItem(window, 102);
        SavePicture(host, "tree edited");
        for (const int key : keys) Press(key);
        Run();
        EXPECT_FALSE(GetDlgItem(window, 102));
        return is_open;
    };
    accepts = true;
    EXPECT_FALSE(edit(0, {})) << "refused";
    // The typed letter replaces the whole old name: the result is "x", not "Innerx".
    EXPECT_TRUE(edit(3, {'X', VK_RETURN}));
    EXPECT_EQ(tree->GetValue(), u"x");
    EXPECT_TRUE(edit(3, {'Y', VK_ESCAPE}));
    accepts = false;
    EXPECT_TRUE(edit(3, {'Y', VK_RETURN}));
    EXPECT_EQ(tree->GetValue(), u"x");
    // The refused edit of item 0 left no entry, as it never began.
    EXPECT_EQ(asked, (std::vector<std::string>{"named", "left", "named"}));
    // A second press begins it, when it is not a double click.
    Click(window, 80, 3 * (Look::GetLineHeight() + 6) + 5);
    Run();
    EXPECT_FALSE(GetDlgItem(window, 102));
    // The press alone opens no field, because a second one could still make it a double click; 600
    // ms later that is ruled out.
    DriveClock(600);
    Run();
    EXPECT_TRUE(GetDlgItem(window, 102));
}

}  // namespace
