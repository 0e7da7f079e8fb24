#include <gtest/gtest.h>

#include <csignal>

#include "platform/loop/QtLoopHost.h"

TEST(SessionEnd, leavesTimeToStoreWhatIsOpen) {
    int asked = 0;
    QtLoopHost::install().setOnAskedToEnd([&] { ++asked; });
    std::raise(SIGTERM);
    RunLoop::main().runWhile([&] { return !asked; }, 120);
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(std::signal(SIGTERM, SIG_DFL), SIG_DFL) << "the next one ends a client that hangs";
}
