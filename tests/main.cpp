// main.cpp: runs the tests. Every picture they make stays in memory, and no window needs a screen.
#include <gtest/gtest.h>

#include <cstdlib>

/// Under the address sanitizer, too, memory that is not there is refused and not the end.
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options() {
    return "allocator_may_return_null=1";
}

int main(int argc, char** argv) {
    // Off-screen unless a test asks for a screen of its own.
    unsetenv("DISPLAY");
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
