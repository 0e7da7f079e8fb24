// The first day with the client, as a new user has it: the shipped apps, the apps and pages of a server, a
// server that goes away and comes back, and a client that is killed in the middle of its work.
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>

#include "platform/device/DeviceRecord.h"
#include "server/StandInServer.h"
#include "support/RunningClient.h"
#include "support/SourceFolder.h"

namespace {
const std::string Served = sourcePath("/tests/server/demo");
}

class FirstJourney : public RunningClient {
  public:
    void startConnected(const std::string& language = "en") {
        LaunchArguments options;
        options.server = server.address();
        options.language = language;
        start(options);
        settle();
    }
    /// Answers lead to pages that slide in, and those may ask the server again.
    void settle() {
        for (int i = 0; i < 3; ++i) {
            command(R"({"do":"settle","ms":120000})");
            wait(1000);
        }
        command(R"({"do":"settle","ms":120000})");
    }
    /// Taps one thing after the other, each with time for what it starts.
    void go(std::initializer_list<const char*> texts) {
        for (const char* text : texts) {
            tap(text);
            if (HasFatalFailure()) return;
            settle();
        }
    }
    void touch(int x, int y) {
        command("{\"do\":\"tap\",\"x\":" + std::to_string(x) + ",\"y\":" + std::to_string(y) + "}");
        settle();
    }
    void back() { touch(20, 46); }
    void turn(const char* to) {
        command(std::string("{\"do\":\"rotate\",\"to\":\"") + to + "\"}");
        settle();
    }
    /// Opens the strip below an app in the list, taps a button there and agrees.
    void choose(const char* app, const char* button) { go({"Get more apps", app, button, "OK"}); }
    static CGRect frameOf(const std::string& text) {
        CGRect frame;
        for (const ScreenView& view : screenViews())
            if (view.visible && view.text == text) frame = view.frame;
        return frame;
    }
    void expect(const std::string& text) {
        EXPECT_NE(texts().find(text), std::string::npos) << text << " is missing: " << texts();
    }
    void expectNot(const std::string& text) { EXPECT_EQ(texts().find(text), std::string::npos) << texts(); }

    bool hasPart(const std::string& folder) const {
        for (const std::string& name :
             NSFileManager::contentsOfFolder(file(folder)).value_or(std::vector<std::string>()))
            if (NSFileManager::fileSize(file(folder) + "/" + name).value_or(0) > 0) return true;
        return false;
    }
    /// Runs a client in a process of its own and kills it as soon as there is a part of a file in the folder.
    void killWithPartIn(const std::string& folder, const std::function<void()>& work) {
        // The server's threads run beside the fork. When one of them held the lock of the address sanitizer's
        // allocator, the child stands still for ever, so it gets a successor.
        for (int attempt = 0; attempt < 5 && !hasPart(folder); ++attempt) {
            const pid_t child = fork();
            if (child == 0) {
                startConnected();
                work();
                settle();
                _exit(1);  // it should not have come so far
            }
            const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(100);
            while (!hasPart(folder) && std::chrono::steady_clock::now() < end) usleep(2000);
            kill(child, SIGKILL);
            int status = 0;
            waitpid(child, &status, 0);
            EXPECT_TRUE(WIFSIGNALED(status));
        }
        EXPECT_TRUE(hasPart(folder)) << folder;
    }
    void slowDown(const char* cmd, int bytesASecond) {
        standin::Rule rule;
        rule.when = {{"cmd", cmd}};
        rule.pace = bytesASecond;
        server.addRule(rule);
    }

    static std::string served(const std::string& name) {
        return std::string(NSFileManager::readFile(Served + "/files/" + name).view());
    }

    standin::StandInServer server{Served};
};

// Comes first: it needs a process in which no client has run.
TEST_F(FirstJourney, whatWasWholeIsWholeAfterTheClientWasKilled) {
    slowDown("GETAPP", 2000);
    killWithPartIn("data/downloadcache/app", [this] { choose("Weather", "Install"); });
    slowDown("DOWNLOAD", 200);
    killWithPartIn("data/downloadcache/normal",
                   [this] { script("open('download@http://demo/recipes.txt')"); });
    server.reset();

    startConnected();
    expectNot("Weather");
    go({"Postcards", "An evening at sea"});
    expect("The wind has dropped");
    back();
    back();
    choose("Weather", "Install");
    go({"Weather"});
    expect("Always sunny");
    script("open('download@http://demo/recipes.txt')");
    settle();
    EXPECT_EQ(read("data/download/recipes.txt"), served("recipes.txt"));
}

TEST_F(FirstJourney, theShippedAppsKnowHowLateItIsAfterASleep) {
    startConnected();
    const std::string today = script("new Date().toDateString()");
    const auto sleepUntil = [&](const std::string& time) {
        feed("date", "\"" + today + "T" + time + "\"");  // timers stand still
        command(R"({"do":"background"})");
        command(R"({"do":"foreground"})");
        settle();
    };
    sleepUntil("08:00:00");
    expect("Good morning");
    sleepUntil("20:00:00");
    expect("Good evening");
    go({"Tea", "Green tea", "Start"});
    sleepUntil("20:05:00");
    go({"OK"});
    expect("1 | Cups today");
}

TEST_F(FirstJourney, aNewUsersFirstDay) {
    startConnected("zh");
    expect("明信片 | 泡茶");
    startConnected();
    expect("Gallery | Postcards | Tea");

    go({"Postcards", "An evening at sea"});
    expect("The wind has dropped");
    go({"Did you know?"});
    expect("A sailing boat can go faster");
    go({"OK", "Send this card", "OK"});
    expect("It's on its way.");
    go({"OK"});
    turn("landscape");
    EXPECT_GT(frameOf("Send this card").origin.x, 240) << "the words stand beside the picture";
    go({"On to the next place"});
    expect("Up in the mountains");
    back();
    back();
    turn("portrait");
    touch(300, 46);  // the other theme
    EXPECT_NE(script("new File('theme:colours.css').getFilePath()").find("/night/"), std::string::npos);
    back();

    go({"Tea", "Just a taste", "Start"});
    wait(10000);
    go({"OK"});
    expect("1 | Cups today");
    back();

    choose("Weather", "Install");
    go({"Weather"});
    expect("Always sunny");
    back();
    choose("Weather", "Update");  // by now the server has the next version
    go({"Weather"});
    expect("Sun and clouds");

    standin::Rule noServer;
    noServer.nonsense = true;
    server.addRule(noServer);
    touch(300, 46);  // fetches the weather again
    expect("The weather can't be fetched.");
    go({"OK"});
    server.reset();
    touch(300, 46);
    expect("Sun and clouds");
    back();

    choose("Canteen", "Install");
    go({"Canteen", "Order lunch", "Garden salad"});
    touch(100, static_cast<int>(frameOf("ANYTHING ELSE?").origin.y) + 50);
    command(R"({"do":"type","text":"More & more"})");
    back();
    expect("Leave without ordering?");
    go({"Cancel", "Order"});
    expect("Dish | Garden salad | Wish | More & more | Table | 7 | Picture | ");
    back();
    standin::Rule broken;
    broken.when = {{"cmd", "DOWNLOAD"}};
    broken.cut = 100;
    broken.times = 1;
    server.addRule(broken);
    go({"The recipe book"});
    startConnected();
    go({"Canteen", "The recipe book"});
    EXPECT_EQ(server.requests("DOWNLOAD").back()["range"], "bytes=100-");
    EXPECT_EQ(read("data/download/recipes.txt"), served("recipes.txt"));
    startConnected();

    choose("Notes", "Install");
    go({"Notes"});
    EXPECT_EQ(script("var field = document.getElementById('note'); field.value = 'Milk'; savePageData('new');"
                     "keep(); loadPageData('new'); field.value"),
              "")
        << "a kept note is no draft any more";
    back();
    choose("Notes", "Remove");
    back();
    choose("Notes", "Install");
    go({"Notes"});
    EXPECT_EQ(script("loadPageData('new')"), "false") << "an app's drafts go with it";
    back();

    choose("Weather", "Remove");
    back();
    expectNot("Weather");
    expect("Canteen | Gallery | Notes | Postcards | Tea");
}
