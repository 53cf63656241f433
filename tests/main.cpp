// main.cpp: runs the tests. Every picture they make stays in memory, and no window needs a screen.
#include "morvelant_windows.h"

#include <gtest/gtest.h>

#include <cstdlib>

/// A loop that waits for input which no test has prepared ends with a failure instead of never.
class NoWaiting : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        DriveIdle(
            [](void*) -> BOOL {
                ADD_FAILURE() << "a message loop has nothing left to do";
                PostQuitMessage(0);
                return true;
            },
            nullptr);
    }
};

int main(int argc, char** argv) {
    // Off-screen unless a test asks for a screen of its own.
    unsetenv("DISPLAY");
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new NoWaiting);
    return RUN_ALL_TESTS();
}
