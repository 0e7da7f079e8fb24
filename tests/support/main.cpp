// Runs one folder's tests, always without a screen, and the same on every machine.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

int main(int argc, char** argv) {
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
    setenv("TZ", "Asia/Shanghai", 1);
    // Several run at once, and the last one may have been killed.
    char folder[] = "/tmp/kest-test-XXXXXX";
    if (!mkdtemp(folder)) return 1;
    setenv("TMPDIR", folder, 1);
    setenv("XDG_DATA_HOME", folder, 1);  // for tests without a storage root: never the user's own files
    ::testing::InitGoogleTest(&argc, argv);
    const int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(folder);
    return result;
}
