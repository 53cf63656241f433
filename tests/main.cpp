// main.cpp: runs the tests. Every picture they make stays in memory, and no window needs a screen.
#include <gtest/gtest.h>

#include <cstdlib>

int main(int argc, char** argv) {
    // Off-screen unless a test asks for a screen of its own.
    unsetenv("DISPLAY");
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
