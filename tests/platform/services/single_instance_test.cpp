#include "platform/services/SingleInstance.h"

#include <gtest/gtest.h>
#include <stdlib.h>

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
        const std::string longest = "kest://open/notes/list?text=" + std::string(100'000, 'x');
        for (const std::string& address :
             {std::string("kest://open/notes/list?x=1"), std::string(), longest}) {
            SingleInstance second(folder);
            ASSERT_FALSE(second.isFirst());
            EXPECT_TRUE(second.tellFirst(address));
        }
        RunLoop::main().runWhile([&] { return heard.size() < 3; }, 120);
        EXPECT_TRUE(heard == (std::vector<std::string>{"kest://open/notes/list?x=1", "", longest}))
            << (heard.empty() ? 0 : heard.back().size());
        NSFileManager::removeItem(folder);
    }
    EXPECT_TRUE(SingleInstance(NSFileManager::temporaryFolder() + "/instance").isFirst());
}

TEST(SingleInstanceTest, TheIconStartsTheClientWithTheOptionsOfTheCompany) {
    const std::string folder = NSFileManager::temporaryFolder() + "/desktop",
                      entry = folder + "/applications/kestclient.desktop";
    const char* const path = getenv("PATH");
    const std::string usual = path ? path : "";
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    setenv("PATH", "", 1);  // the real desktop isn't to hear of it
    const auto command = [&](const std::vector<std::string>& options) {
        SingleInstance::handleScheme("kest", "Kest", "icon.png", options);
        const std::string text(NSFileManager::readFile(entry).view());
        const size_t start = text.find("test_");  // this program
        return text.substr(start, text.find('\n', start) - start).substr(text.find(' ', start) - start);
    };
    EXPECT_EQ(command({}), " %u");
    EXPECT_EQ(command({"--bundle", "/opt/a b"}), " --bundle \"/opt/a b\" %u");
    EXPECT_EQ(command({}), " --bundle \"/opt/a b\" %u") << "somebody has started it in a terminal";
    // As it was installed.
    NSFileManager::writeFile(entry, "[Desktop Entry]\nExec=kestclient --bundle /opt/acme %u\n");
    EXPECT_EQ(command({}), " --bundle /opt/acme %u");
    // For all users: theirs would hide that entry, and the company's next folder.
    setenv("XDG_DATA_DIRS", (folder + "/all").c_str(), 1);
    const std::string shared = folder + "/all/applications/kestclient.desktop";
    NSFileManager::createFolder(folder + "/all/applications");
    NSFileManager::writeFile(shared, "[Desktop Entry]\nExec=kestclient --bundle /opt/acme-2 %u\n");
    SingleInstance::handleScheme("kest", "Kest", "icon.png", {"--bundle", "/opt/acme"});
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(entry));
    NSFileManager::writeFile(shared, "[Desktop Entry]\nExec=kestclient %u\n");
    EXPECT_EQ(command({"--bundle", "/opt/acme"}), " --bundle /opt/acme %u");
    unsetenv("XDG_DATA_DIRS");
    setenv("PATH", usual.c_str(), 1);
    unsetenv("XDG_DATA_HOME");
    NSFileManager::removeItem(folder);
}
