// Runs one folder's tests, always without a screen.
#include <gtest/gtest.h>

#include <cstdlib>

/// What libraries of others keep until the process ends, and the leak check would take for ours.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:libavutil\n";
}

extern "C" const char* __lsan_default_options() {
    return "print_suppressions=0";
}

int main(int argc, char** argv) {
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
    setenv("TZ", "Asia/Shanghai", 1);
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
