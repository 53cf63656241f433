// main.cpp: runs the tests. Every picture they make stays in memory, and no window needs a screen.
#include "morvelant_windows.h"

#include <gtest/gtest.h>

#include <cstdlib>

/// Under the address sanitizer, too, memory that is not there is refused and not the end.
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options() {
    return "allocator_may_return_null=1";
}

/// Fontconfig keeps offsets where the sanitizer looks for pointers.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig";
}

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
