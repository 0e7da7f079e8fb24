#include "platform/services/SingleInstance.h"

#include <gtest/gtest.h>

#include "platform/device/NSFileManager.h"
#include "platform/loop/QtLoopHost.h"

TEST(SingleInstanceTest, ALaterStartHandsItsAddressToTheFirstOne) {
    QtLoopHost::install();
    // Also with a folder whose name is longer than that of a socket may be.
    for (const std::string& folder : {NSFileManager::temporaryFolder() + "/instance",
                                      NSFileManager::temporaryFolder() + "/" + std::string(150, 'x')}) {
        std::vector<std::string> heard;
        SingleInstance first(folder);
        ASSERT_TRUE(first.isFirst());
        first.setOnStart([&](const std::string& address) { heard.push_back(address); });
        for (const std::string address : {"kest://open/notes/list?x=1", ""}) {
            SingleInstance second(folder);
            ASSERT_FALSE(second.isFirst());
            EXPECT_TRUE(second.tellFirst(address));
        }
        RunLoop::main().runWhile([&] { return heard.size() < 2; }, 5);
        EXPECT_EQ(heard, (std::vector<std::string>{"kest://open/notes/list?x=1", ""}));
        NSFileManager::removeItem(folder);
    }
    EXPECT_TRUE(SingleInstance(NSFileManager::temporaryFolder() + "/instance").isFirst());
}
