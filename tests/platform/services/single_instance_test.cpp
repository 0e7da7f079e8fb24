#include "platform/services/SingleInstance.h"

#include <gtest/gtest.h>
#include <stdlib.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>
#include <thread>
#include <tuple>

#include "platform/device/NSFileManager.h"
#include "platform/loop/QtLoopHost.h"
#include "support/SourceFolder.h"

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

TEST(SingleInstanceTest, AStartWhileTheFirstOneLeavesTakesItsPlace) {
    QtLoopHost::install();
    const std::string folder = NSFileManager::temporaryFolder() + "/leaving";
    auto first = std::make_unique<SingleInstance>(folder);
    first->stopListening();
    std::thread end([&first] {
        usleep(200'000);
        first.reset();
    });
    EXPECT_TRUE(SingleInstance(folder).isFirst());
    end.join();
    NSFileManager::removeItem(folder);
}

TEST(SingleInstanceTest, AStartInAnotherSessionKnowsThatTheClientIsNotSeenThere) {
    QtLoopHost::install();
    const std::string folder = NSFileManager::temporaryFolder() + "/sessions";
    const char* const before = getenv("DISPLAY");
    const std::string usual = before ? before : "";
    for (const auto& [first, second, isElsewhere] : {std::tuple{"localhost:10.0", "localhost:11.0", true},
                                                     {":0", ":1", true},
                                                     {":0", ":0.1", false},
                                                     {":0", "", false},
                                                     {"", ":0", false}}) {
        setenv("DISPLAY", first, 1);
        const SingleInstance open(folder);
        setenv("DISPLAY", second, 1);
        const SingleInstance later(folder);
        EXPECT_FALSE(later.isFirst());
        EXPECT_EQ(later.isFirstElsewhere(), isElsewhere) << first << " and " << second;
    }
    before ? setenv("DISPLAY", usual.c_str(), 1) : unsetenv("DISPLAY");
    NSFileManager::removeItem(folder);
}

namespace {

/// A user's desktop, and one that the client is installed for with all others.
class DesktopEntryTest : public testing::Test {
  protected:
    void SetUp() override {
        setenv("XDG_DATA_HOME", (folder + "/own/share").c_str(), 1);
        setenv("XDG_DATA_DIRS", (folder + "/all/share").c_str(), 1);
        setenv("PATH", "", 1);  // the real desktop isn't to hear of it
    }
    void TearDown() override {
        setenv("PATH", usual.c_str(), 1);
        unsetenv("XDG_DATA_DIRS");
        unsetenv("XDG_DATA_HOME");
        NSFileManager::removeItem(folder);
    }
    /// The entry names the client then, at another place: this program isn't called like it.
    void start(const std::vector<std::string>& options) const {
        SingleInstance::handleScheme("kest", "Kest", "icon.png", options);
        const std::string program = std::filesystem::read_symlink("/proc/self/exe");
        std::string text = read(own);
        if (const size_t place = text.find(program); place < text.size())
            NSFileManager::writeFile(own, text.replace(place, program.size(), "/opt/old/kestclient"));
    }
    void install(const std::string& prefix) const {
        const std::string run = "PATH='" + usual + "' cmake -D CMAKE_INSTALL_PREFIX='" + folder + prefix +
                                "' -P '" + sourcePath("/cmake/desktop_entry.cmake") + "' >/dev/null";
        EXPECT_EQ(std::system(run.c_str()), 0);
    }
    static std::string read(const std::string& file) {
        return std::string(NSFileManager::readFile(file).view());
    }
    /// Behind the program.
    static std::string optionsIn(const std::string& file) {
        const std::string text = read(file);
        const size_t start = text.find(' ', text.find("\nExec="));
        return start < text.size() ? text.substr(start, text.find('\n', start) - start) : text;
    }

    const std::string usual = getenv("PATH") ? getenv("PATH") : "";
    const std::string folder = NSFileManager::temporaryFolder() + "/desktop";
    const std::string own = folder + "/own/share/applications/kestclient.desktop",
                      shared = folder + "/all/share/applications/kestclient.desktop";
};

}  // namespace

TEST_F(DesktopEntryTest, TheIconStartsTheClientWithTheOptionsOfTheCompany) {
    const auto command = [&](const std::vector<std::string>& options) {
        start(options);
        return optionsIn(own);
    };
    EXPECT_EQ(command({}), " %u");
    EXPECT_EQ(command({"--bundle", "/opt/a b"}), " --bundle \"/opt/a b\" %u");
    EXPECT_EQ(command({}), " --bundle \"/opt/a b\" %u") << "somebody has started it in a terminal";
    install("/own");
    EXPECT_EQ(optionsIn(own), " --bundle \"/opt/a b\" %u") << "a new release";
    EXPECT_EQ(command({"--bundle", "/opt/acme"}), " --bundle /opt/acme %u");
    install("/all");
    EXPECT_EQ(command({}), " --bundle /opt/acme %u") << "the installed one names no folder";
}

TEST_F(DesktopEntryTest, WhatSomebodyHasWrittenIntoAnEntryStaysAndIsInForce) {
    const std::pair<const char*, const char*> changes[] = {{" %u", " --bundle /opt/acme --access yes %u"},
                                                           {"Exec=", "Exec=env https_proxy=http://p:3128 "},
                                                           {"Exec=", "Exec=/opt/acme/kest.sh %u\n#"}};
    for (const auto& [before, now] : changes) {
        for (const std::string& file : {own, shared}) {
            start({"--bundle", "/opt/acme"});  // when nothing was installed yet
            install(file == own ? "/own" : "/all");
            std::string text = read(file);
            ASSERT_NE(text.find(before), std::string::npos);
            text.replace(text.find(before), strlen(before), now);
            NSFileManager::writeFile(file, text);
            start({});
            start({"--bundle", "/opt/acme"});
            start({"--lang", "zh"});
            install(file == own ? "/own" : "/all");
            EXPECT_EQ(read(file), text);
            EXPECT_EQ(NSFileManager::fileExistsAtPath(own), file == own) << "the user's hides the company's";
            NSFileManager::removeItem(folder);
        }
    }
}

TEST_F(DesktopEntryTest, AnInstallationForOtherMachinesNamesNoPlaceOfThisOne) {
    const std::string entry = folder + "/stage/share/applications/kestclient.desktop";
    install("/stage");
    std::string text = read(entry);
    const size_t command = text.find("\nExec=kestclient %u\n");
    ASSERT_NE(command, std::string::npos);
    NSFileManager::writeFile(entry, text.insert(command + strlen("\nExec="), "/opt/kest/bin/"));
    install("/stage");
    EXPECT_EQ(read(entry), text) << "what the company has written";
}

TEST_F(DesktopEntryTest, WhoNeedsNoEntryOfHisOwnGetsNone) {
    install("/all");
    NSFileManager::createFolder(folder + "/all/bin");
    ASSERT_EQ(symlink("/proc/self/exe", (folder + "/all/bin/kestclient").c_str()), 0);
    start({});
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(own)) << "it would hide what is written there next";
}

TEST_F(DesktopEntryTest, AnEntryOfAnEarlierReleaseFollowsTheProgram) {
    const std::string
        head =
            "[Desktop Entry]\nType=Application\nName=Acme\nIcon=/opt/old/resources/images/kestclient@2x.png\n"
            "Categories=Office;\nExec=",
        tail = " %u\nMimeType=x-scheme-handler/kest;\n";
    NSFileManager::createFolder(folder + "/own/share/applications");
    // Installing the client puts it into any command, and a start only into those that it writes itself.
    const std::string now = folder + "/own/bin/kestclient";
    for (const auto& [command, installed, isFollowed] :
         {std::tuple<std::string, std::string, bool>("/opt/old/kestclient", now, true),
          {"kestclient", now, true},
          {"\"/opt/o d/kestclient\" --lang zh --bundle \"/a b\"", now + " --lang zh --bundle \"/a b\"", true},
          {"/opt/old/kestclient --access yes --bundle /opt/kestclient",
           now + " --access yes --bundle /opt/kestclient", false},
          {"/usr/bin/env a=b /opt/old/kestclient", "/usr/bin/env a=b " + now, false},
          {"/opt/acme/kest.sh", "/opt/acme/kest.sh", false}}) {
        NSFileManager::writeFile(own, head + command + tail);
        start({});
        EXPECT_EQ(read(own).find("Name=Acme") == std::string::npos, isFollowed) << command;
        NSFileManager::writeFile(own, head + command + tail);
        install("/own");
        EXPECT_EQ(read(own),
                  "[Desktop Entry]\nType=Application\nName=Acme\nIcon=kestclient\nCategories=Office;\nExec=" +
                      installed + tail);
    }
}

TEST_F(DesktopEntryTest, BesideTheEntryOfAnEarlierReleaseEachUserHasHisOwn) {
    NSFileManager::createFolder(folder + "/all/share/applications");
    NSFileManager::writeFile(shared, read(sourcePath("/cmake/kestclient.desktop")));
    for (const std::vector<std::string>& options :
         {std::vector<std::string>{}, {"--bundle", "/opt/acme"}, {}}) {
        start(options);
        EXPECT_NE(read(own).find("\nExec=/opt/old/kestclient"), std::string::npos);
    }
    EXPECT_EQ(optionsIn(own), " --bundle /opt/acme %u");
}
