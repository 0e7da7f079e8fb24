#include "platform/services/OtherPrograms.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/device/NSFileManager.h"
#include "platform/loop/QtLoopHost.h"

namespace {

using Started = std::vector<std::vector<std::string>>;

struct OtherProgramsTest : testing::Test {
    std::shared_ptr<RecordingPrograms> recorder = std::make_shared<RecordingPrograms>();
    OtherPrograms& programs = OtherPrograms::shared();
    OtherProgramsTest() { programs.setBackend(recorder); }
    ~OtherProgramsTest() override { programs.setBackend(nullptr); }
    bool open(const std::string& address) {
        const bool opened = programs.open(*NSURL::URLWithString(address));
        RunLoop::main().runUntilIdle();
        return opened;
    }
};

TEST_F(OtherProgramsTest, WebPagesOpenAtOnceAndOtherSchemesAfterAQuestion) {
    recorder->schemes.push_back("maps");
    EXPECT_TRUE(open("http://h/?a=$(reboot)&b='x;y'"));
    EXPECT_TRUE(recorder->questions.empty());
    EXPECT_TRUE(open("Maps:here"));
    EXPECT_EQ(recorder->questions.size(), 1u);
    recorder->agrees = false;
    EXPECT_TRUE(open("maps:there"));
    EXPECT_FALSE(open("unknown:x"));
    EXPECT_EQ(recorder->started,
              (Started{{"xdg-open", "http://h/?a=$(reboot)&b='x;y'"}, {"xdg-open", "maps:here"}}));
}

TEST_F(OtherProgramsTest, FilesAreShownButNeverRun) {
    const std::string folder = NSFileManager::temporaryFolder() + "/kest open";
    NSFileManager::createFolder(folder);
    const struct {
        const char *name, *content;
        bool opens;
    } cases[] = {{"报告.txt", "text", true},
                 {"a.pdf", "%PDF-1.4", true},
                 {"a.json", "{}", true},
                 {"run.sh", "#!/bin/sh\n", false},
                 {"disguised", "#!/bin/sh\n", false},
                 {"a.desktop", "[Desktop Entry]\nExec=x\n", false},
                 {"program", "\177ELF\2\1\1", false}};
    for (const auto& row : cases) {
        const std::string path = folder + "/" + row.name;
        NSFileManager::writeFile(path, row.content);
        EXPECT_EQ(open(NSURL::fileURLWithPath(path).absoluteString()), row.opens) << row.name;
    }
    EXPECT_EQ(recorder->started, (Started{{"xdg-open", folder + "/报告.txt"},
                                          {"xdg-open", folder + "/a.pdf"},
                                          {"xdg-open", folder + "/a.json"}}));
    NSFileManager::removeItem(folder);
}

TEST_F(OtherProgramsTest, GetNoneOfTheClientsOpenFiles) {
    const std::string folder = NSFileManager::temporaryFolder() + "/kest opener", path = getenv("PATH");
    NSFileManager::createFolder(folder);
    const std::string program = folder + "/xdg-open", document = folder + "/a.txt";
    NSFileManager::writeFile(program, "#!/bin/sh\nls -l /proc/self/fd > \"$1.open\"; exit 1\n");
    chmod(program.c_str(), 0700);
    NSFileManager::writeFile(document, "text");
    FILE* const log = fopen((folder + "/client.log").c_str(), "w");
    setenv("PATH", (folder + ":" + path).c_str(), 1);
    programs.setBackend(nullptr);
    QtLoopHost::install();  // hears how the program ends
    bool hasEnded = false;
    EXPECT_TRUE(programs.openFile(document, [&hasEnded] { hasEnded = true; }));
    EXPECT_TRUE(RunLoop::main().runWhile([&hasEnded] { return !hasEnded; }, 20));
    const std::string opened(NSFileManager::readFile(document + ".open").view());
    EXPECT_NE(opened, "");
    EXPECT_EQ(opened.find("client.log"), std::string::npos) << opened;
    setenv("PATH", path.c_str(), 1);
    fclose(log);
    NSFileManager::removeItem(folder);
}

TEST_F(OtherProgramsTest, MailsReachTheMailProgramAsOneAddress) {
    MailDraft mail;
    mail.to = {"a@b.cn", "--attach=/etc/passwd"};
    mail.copies = {"c@d.cn"};
    mail.subject = "'50% & more?";
    mail.files = {"/tmp/a b.png"};
    EXPECT_TRUE(programs.composeMail(mail));
    EXPECT_EQ(
        recorder->started,
        (Started{{"xdg-email", "--utf8", "--attach", "/tmp/a b.png",
                  "mailto:a@b.cn,--attach%3D%2Fetc%2Fpasswd?cc=c@d.cn&subject=%2750%25%20%26%20more%3F"}}));
    EXPECT_FALSE(programs.sendText({"10086"}, "hi"));
}

}  // namespace
