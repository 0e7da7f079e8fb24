// Two fast taps on the client's own lists, which change with the first.
#include "Classes/PhoneClient.h"
#include "Classes/desktop/DesktopViewController.h"
#include "conn/background/BackgroundTaskDBManager.h"
#include "platform/services/OtherPrograms.h"
#include "view/download/DownLoadManager.h"

namespace {

class DoubleTaps : public PhoneClient {
  protected:
    /// Of the first thing that reads so, from the top.
    CGPoint placeOf(const std::string& text) {
        for (const PaintedText& painted : screenTexts())
            if (painted.text == text) return painted.frame.center();
        ADD_FAILURE() << text << " in " << paintedTexts();
        return {};
    }
    void tapTwice(const std::string& text) {
        const CGPoint at = placeOf(text);
        tapTwice(int(at.x), int(at.y));
    }
    void tapTwice(int x, int y) {
        for (int i = 0; i < 2; ++i) {
            touch(x, y);
            wait(120);
        }
    }
    void launchDesktop(std::initializer_list<const char*> apps) {
        LaunchArguments options;
        options.tablet = options.desktop = true;
        launchConnected(options);
        removeShippedApps();
        for (const char* name : apps) addApp(name);
        DesktopViewController::getInstance()->loadAppContainer();
    }
};

}  // namespace

TEST_F(DoubleTaps, DeleteOneJob) {
    startConnected();
    feed("network", R"("none")");
    for (const std::string name : {"a", "b", "c"})
        script("util.addFormSubmitJob({url: 'http://h/" + name + "', jobName: '" + name +
               "', data: [{type: 0, name: '" + name + "', value: '1'}]})");
    script("util.openBgServiceManagerUI()");
    wait();
    tapTwice("Delete");
    EXPECT_EQ(BackgroundTaskDBManager::getInstance()->getAllBackgroundTasks().size(), 2u) << paintedTexts();
}

// The row of actions comes to lie under the finger.
TEST_F(DoubleTaps, DeleteNoFileThatSomebodyWantsToOpen) {
    for (const char* name : {"a.txt", "b.txt", "c.txt", "d.txt", "e.txt"})
        write(std::string("data/download/") + name, name);
    launchConnected();
    go({"Enter", "More", "Download"});
    for (int i = 0; i < 2; ++i) {
        touch(240, 455);
        wait(600);
    }
    EXPECT_TRUE(shows("Delete “a.txt”?"));
    go({"Cancel"});
    EXPECT_EQ(read("data/download/a.txt"), "a.txt");
}

TEST_F(DoubleTaps, CancelOneDownload) {
    startConnected();
    standin::Rule slow;
    slow.when = {{"cmd", "DOWNLOAD"}};
    slow.pace = 1;
    server.addRule(slow);
    for (const std::string name : {"recipes.txt", "handbook.txt", "sales.csv"})
        script("open('download@http://demo/" + name + "')");
    const ArrayList& running = DownLoadManager::getInstance()->downloading();
    ASSERT_TRUE(comes([&] { return running.length() == 3; })) << paintedTexts();
    wait();
    tapTwice("Cancel");
    const auto isLeft = [](const char* name) { return bool(shows(name)); };  // in the order of their answers
    EXPECT_EQ(isLeft("recipes.txt") + isLeft("handbook.txt") + isLeft("sales.csv"), 2) << paintedTexts();
}

TEST_F(DoubleTaps, SendOnceHoweverFastTheServerAnswers) {
    install(
        "shop@acme",
        {{"index",
          "<head><script>function order(){util.addFormSubmitJob({url:'" + server.address() +
              "/jobs/upload',data:[{type:0,name:'tea',value:'1'}]});document.getElementById('f').submit()}"
              "</script></head><body><form id='f' method='post' action='http://demo/order' "
              "hideprocess='true'>"
              "<input type='hidden' name='tea' value='1'/><div "
              "onclick='order()'>Order</div></form></body>"}});
    startConnected();
    server.addRule(
        {.when = {{"cmd", "FORMSUBMIT"}}, .headers = {{"Content-Type", "application/json"}}, .body = "{}"});
    open("shop@acme", "index");
    const auto sent = [&] {
        return std::pair(std::ranges::count(server.requests(), "/jobs/upload", &standin::Request::path),
                         server.requests("FORMSUBMIT").size());
    };
    const CGPoint order = placeOf("Order");
    for (const auto& [pause, orders] : {std::pair(0, 1), {120, 1}, {2000, 2}}) {
        wait(pause);
        touch(int(order.x), int(order.y));
        command(R"({"do":"settle","ms":120000})");
        EXPECT_EQ(sent(), std::pair(ptrdiff_t(orders), size_t(orders))) << pause;
    }
}

// Three quick taps on a box, while the server still works on the first.
TEST_F(DoubleTaps, SendAStateAsOftenAsItChanges) {
    install(
        "ward@acme",
        {{"index",
          "<head><script>function tick(){var v=document.getElementById('box').checked?'1':'0';"
          "util.addFormSubmitJob({url:'" +
              server.address() +
              "/jobs/upload',data:[{type:0,name:'dose',value:v}]});document.getElementById('state').value=v;"
              "document.getElementById('f').submit()}</script></head><body><form id='f' method='post' "
              "action='http://demo/state' hideprocess='true'><input type='hidden' id='state' name='dose'/>"
              "<input type='checkbox' id='box' caption='8:00' onclick='tick()'/></form></body>"}});
    startConnected();
    server.addRule({.when = {{"cmd", "FORMSUBMIT"}}, .delay = 1000, .body = "{}"});
    open("ward@acme", "index");
    const CGPoint box = placeOf("8:00");
    for (int i = 0; i < 3; ++i) {
        touch(int(box.x), int(box.y));
        wait(120);
    }
    command(R"({"do":"settle","ms":120000})");
    std::string jobs, forms;
    for (const standin::Request& request : server.requests())
        if (request.path == "/jobs/upload") jobs += request.body.c_str() + std::string(" ");
    for (const standin::Request& request : server.requests("FORMSUBMIT")) forms += request.field("#dose");
    EXPECT_EQ(jobs + forms, "dose:1 dose:0 dose:1 101");
}

TEST_F(DoubleTaps, CallOnceAndStartWhatTheyWouldStop) {
    install("talk@acme", {{"index", "<body><input type='record'/></body>"}});
    startConnected();
    feed("microphone", "440");
    feed("permissions", "true");
    open("talk@acme", "index");
    script("util.addVcard(Object.assign(new Vcard(), {name: 'Ann', mobile: 111})); util.openSystemContact()");
    wait();
    go({"Ann"});
    tapTwice("111");
    EXPECT_EQ(OtherPrograms::shared().opened(), std::vector<std::string>{"tel:111"});
    go({"Back", "Done"});
    command(R"({"do":"tap","x":300,"y":45})");  // the field's button
    wait();
    tapTwice("Record");
    EXPECT_TRUE(shows("Stop"));
}

TEST_F(DoubleTaps, InstallOneApp) {
    launchDesktop({"Alpha"});
    go({"Add apps"});
    std::vector<CGPoint> places;  // the caption of a tab, then the rows' buttons
    for (const PaintedText& painted : screenTexts())
        if (painted.text == "Not installed") places.push_back(painted.frame.center());
    ASSERT_GT(places.size(), 1u) << paintedTexts();
    tapTwice(int(places.back().x), int(places.back().y));
    settle();
    EXPECT_EQ(server.requests("GETAPP").size(), 1u) << paintedTexts();
}

TEST_F(DoubleTaps, CloseOneOpenApp) {
    const std::initializer_list<const char*> apps = {"Alpha", "Beta", "Gamma"};
    launchDesktop(apps);
    for (const char* name : apps) {
        go({name});
        send("script:gohome");
    }
    go({"Open apps"});
    tapTwice(605, 108);  // the mark of the first card
    settle();
    EXPECT_EQ(WinManagerModule::instance()->getWindows().length(), 2) << paintedTexts();
}
