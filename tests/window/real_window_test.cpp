// The real program, with the real clock and the window system's own loop.
#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusVirtualObject>
#include <QThread>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <thread>

#include "driver/RealWindow.h"
#include "support/RunningClient.h"

namespace {

constexpr double Patience = 120;  // seconds; the machine may be busy

class RealProgram : public RunningClient {
  public:
    /// What a shell command prints, and its exit code. The developer's own screen is none of its business.
    static std::string run(const std::string& command) {
        unsetenv("DISPLAY");
        FILE* output = popen((command + " 2>&1; echo \"exit $?\"").c_str(), "r");
        std::string text;
        for (int c; (c = fgetc(output)) != EOF;) text += char(c);
        pclose(output);
        return text;
    }

    void clickAndTypeWhileTheClientIsBusy();
};

/// An input method that leaves all keys to the client, as it does for Latin letters.
class LatinInput : public QDBusVirtualObject {
  public:
    explicit LatinInput(const std::string& folder)
        : daemon_(RealProgram::run("dbus-daemon --session --fork --print-pid --address=unix:path=" + folder +
                                   "/keys")) {
        const std::string address = "unix:path=" + folder + "/keys", file = folder + "/keys.address";
        std::ofstream(file) << "IBUS_ADDRESS=" << address << "\nIBUS_DAEMON_PID=" << std::stoi(daemon_)
                            << "\n";
        // The toolkit looks for the program, though another one answers.
        std::ofstream(folder + "/ibus-daemon").close();
        std::filesystem::permissions(folder + "/ibus-daemon", std::filesystem::perms::owner_all);
        setenv("PATH", (path_ + ":" + folder).c_str(), true);
        setenv("IBUS_ADDRESS_FILE", file.c_str(), true);
        setenv("QT_IM_MODULE", "ibus", true);
        QDBusConnection bus = QDBusConnection::connectToBus(QString::fromStdString(address), "keys");
        bus.registerVirtualObject("/", this, QDBusConnection::SubPath);
        moveToThread(&thread_);
        thread_.start();
        EXPECT_TRUE(bus.registerService("org.freedesktop.IBus"));
    }
    ~LatinInput() override {
        unsetenv("QT_IM_MODULE");
        setenv("PATH", path_.c_str(), true);
        QDBusConnection::disconnectFromBus("keys");
        thread_.quit();
        thread_.wait();
        kill(std::stoi(daemon_), SIGTERM);
    }
    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
        const bool isKey = call.member() == "ProcessKeyEvent";
        keys += isKey;
        const QVariant answer =
            isKey ? QVariant(false) : QVariant::fromValue(QDBusObjectPath("/org/freedesktop/IBus/one"));
        return bus.send(call.createReply(answer));
    }
    std::atomic<int> keys = 0;

  private:
    int argumentCount_ = 0;
    QCoreApplication application_{argumentCount_, nullptr};  // threads answer only beside one
    const std::string path_ = getenv("PATH");
    std::string daemon_;
    QThread thread_;
};

}  // namespace

void RealProgram::clickAndTypeWhileTheClientIsBusy() {
    install("keys@acme", {{"index", R"xml(<html><head><title show="false"/><script>
        var clicks = 0;
        function paint(id, colour) { document.getElementById(id).style.backgroundColor = colour; }
        function count() { paint('count', '#10200' + ++clicks); }
        function check() {
          var word = document.getElementById('word').value;
          if (word.length == 20 &amp;&amp; word.indexOf('4') != -1) paint('check', '#00c000');
          var end = new Date().getTime() + 2000;
          while (word.length == 19 &amp;&amp; new Date().getTime() &lt; end);
        }
        </script></head><body>
        <div id="count" style="height:80;background-color:#102000" href="javascript:count()"/>
        <input id="word" type="text" style="width:100%;height:60;background-color:#f0e000"/>
        <div id="check" style="height:80;background-color:#c00000" href="javascript:check()"/>
        </body></html>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/keys@acme/index?"});

    // More clicks than the start leaves timers behind: each must wake the client by itself.
    for (uint32_t clicks = 0; clicks < 9; clicks++) {
        const auto block = window.waitFor(0x102000 + clicks, Patience);
        ASSERT_TRUE(block) << "after " << clicks << " clicks";
        window.click(*block);
    }
    const auto field = window.waitFor(0xF0E000, Patience), check = window.waitFor(0xC00000, Patience);
    ASSERT_TRUE(field && check);
    window.click(*field);
    window.type("thequickbrownfox123");
    // The first check keeps the client busy while the user goes on.
    window.click(*check);
    window.click(*field);
    window.type("4");
    window.click(*check);
    EXPECT_TRUE(window.waitFor(0x00C000, Patience));
}

/// A click while the page still comes in is none.
RealWindow::Point clickWhenItStands(RealWindow& window, uint32_t colour) {
    const auto place = window.waitFor(colour, Patience);
    if (!place) throw std::runtime_error("the page isn't seen");
    std::this_thread::sleep_for(std::chrono::seconds(1));
    window.click(*place);
    return *place;
}

TEST_F(RealProgram, answersEveryClickAndTakesEveryLetter) {
    clickAndTypeWhileTheClientIsBusy();
}

TEST_F(RealProgram, typesIntoTheFieldThatWasClickedAlsoThroughAnInputMethod) {
    LatinInput method(NSFileManager::documentsFolder());
    clickAndTypeWhileTheClientIsBusy();
    EXPECT_GT(method.keys, 0);
}

TEST_F(RealProgram, takesAShortClickForOneThoughItIsBusyForLong) {
    install("busy@acme", {{"index", R"xml(<html><head><script>
        var clicks = 0;
        function paint(id, colour) { document.getElementById(id).style.backgroundColor = colour; }
        function rest() { paint('state', '#00c000'); setTimeout(work, 300); }
        function work() {
          paint('state', '#c00000');
          for (var end = Date.now() + 1200; Date.now() &lt; end;);
          setTimeout(rest, 300);
        }
        </script></head><body onload="rest()">
        <div id="count" style="height:200;background-color:#102000"
             onclick="paint('count', '#10200' + ++clicks)"/>
        <div id="state" style="height:100"/></body></html>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/busy@acme/index?"});
    for (uint32_t clicks = 0; clicks < 4; clicks++) {
        const auto block = window.waitFor(0x102000 + clicks, Patience);
        ASSERT_TRUE(block) << "after " << clicks << " clicks";
        ASSERT_TRUE(window.waitFor(0xC00000, Patience) && window.waitFor(0x00C000, Patience));
        window.press(*block);
        usleep(350'000);  // the work begins meanwhile
        window.release();
    }
}

TEST_F(RealProgram, drawsAllOfAStrokeThatWasMadeWhileItWasBusy) {
    install("sign@acme", {{"index", R"xml(<html><head><script>
        function paint(colour) { document.getElementById('state').style.backgroundColor = colour; }
        function rest() { paint('#00c000'); setTimeout(work, 300); }
        function work() {
          paint('#c00000');
          for (var end = Date.now() + 1200; Date.now() &lt; end;);
          setTimeout(rest, 300);
        }
        </script></head><body onload="rest()"><div id="state" style="height:40"/>
        <handsign pensize="30" pencolor="#1020f0" style="width:100%;height:60;background-color:#f0e000"/>
        </body></html>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/sign@acme/index?"});
    const auto field = window.waitFor(0xF0E000, Patience);
    ASSERT_TRUE(field);
    // No click counts while the page still comes in, and a second one would close the pad.
    while (!window.waitFor(0x600000, 5)) window.click(*field);
    ASSERT_TRUE(window.waitFor(0x006000, Patience));
    const auto pad = window.waitFor(0xF0E000, Patience);
    ASSERT_TRUE(pad);
    std::this_thread::sleep_for(std::chrono::milliseconds(500));  // the work begins meanwhile
    const RealWindow::Point corner{pad->x + 150, pad->y + 40};
    for (const auto& [right, down] : {std::pair{-110, 110}, {0, 0}, {110, 110}}) {
        window.press({corner.x + right, corner.y + down});
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    window.release();
    bool isDrawn = false;
    for (double waited = 0; !isDrawn && waited < 10; waited += 0.1) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        isDrawn = window.colourAt(corner) != 0xF0E000;
    }
    EXPECT_TRUE(isDrawn);
}

TEST_F(RealProgram, opensAnAppOnceThoughItIsTappedAgainWhileItsPageIsRead) {
    install("slow@acme", {{"index", R"xml(<html><head><script>
        for (var end = Date.now() + 1500; Date.now() &lt; end;);
        function paint() { document.getElementById('first').style.backgroundColor = '#1020f0'; }
        </script></head><body><div id="first" style="height:300;background-color:#00c000" onclick="paint()"/>
        </body></html>)xml"}});
    install("list@acme", {{"index", R"xml(<html><body><div style="height:300;background-color:#c00000"
        onclick="util.openApp('slow@acme')"/></body></html>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/list@acme/index?"});
    const RealWindow::Point entry = clickWhenItStands(window, 0xC00000);
    std::this_thread::sleep_for(std::chrono::milliseconds(800));
    window.click(entry);
    ASSERT_TRUE(window.waitFor(0x00C000, Patience));
    EXPECT_FALSE(window.waitFor(0x1020F0, 1)) << "the second tap was meant for the app";
    window.click(entry);
    EXPECT_TRUE(window.waitFor(0x1020F0, Patience));
}

TEST_F(RealProgram, showsAWebPageAgainAfterEachQuestion) {
    install("web@acme", {{"index", R"xml(<body>
        <div style="height:60;background-color:#1020f0" href="javascript:alert('Ready?')"/>
        <browser style="width:100%;height:200"><![CDATA[<body style="background:#00c0a0"></body>]]></browser>
        <div style="height:400"/><div style="height:60;background-color:#e01080"/>
        </body>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/web@acme/index?"});
    ASSERT_TRUE(window.waitFor(0x00C0A0, Patience));
    const auto question = window.waitFor(0x1020F0, Patience);
    ASSERT_TRUE(question);
    // In the middle of a drawing the screen still shows a part of the picture before.
    const auto changes = [&](uint32_t from, uint32_t to, double seconds) {
        for (double waited = 0; waited < seconds; waited += 0.01) {
            if (!window.waitFor(from, 0) && window.waitFor(to, 0)) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return false;
    };
    for (const char* answer : {"Return", "Escape"}) {
        // A click while the page still comes in is none.
        bool isAsked = false;
        for (double waited = 0; !isAsked && waited < Patience; waited += 2) {
            window.click(*question);
            isAsked = changes(0x00C0A0, 0x006050, 2);
        }
        ASSERT_TRUE(isAsked) << "the page is dimmed below the question";
        // Nor is a key in the last moment of the question's coming; one too many would leave the page.
        bool isBack = false;
        for (double waited = 0; !isBack && waited < Patience; waited += 15) {
            window.key(answer);
            isBack = changes(0x006050, 0x00C0A0, 15);
        }
        EXPECT_TRUE(isBack) << answer;
    }
    const auto isInPlace = [&] {
        const auto now = window.waitFor(0x1020F0, 0);
        return now && now->y == question->y;
    };
    for (double waited = 0; !isInPlace() && waited < Patience; waited += 0.1)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_TRUE(isInPlace()) << "the window has stayed where it was";

    // What the wheel can't scroll in the web page, it scrolls around it.
    const auto page = window.waitFor(0x00C0A0, Patience);
    bool isEndSeen = false;
    for (double waited = 0; !isEndSeen && waited < Patience; waited += 1) {
        window.turnWheel(*page);
        isEndSeen = bool(window.waitFor(0xE01080, 1));
    }
    EXPECT_TRUE(isEndSeen) << "a question is open: " << bool(window.waitFor(0x006050, 0))
                           << ", the web page is seen: " << bool(window.waitFor(0x00C0A0, 0));
}

TEST_F(RealProgram, showsWhatChangesInAWebPageThatSomethingTransparentCovers) {
    install("live@acme", {{"index", R"xml(<html><body>
        <browser style="width:100%;height:200"><![CDATA[<style>@keyframes late { 99% { background: #00c0a0 }
        to { background: #e01080 } } body { animation: late 4s forwards }</style>]]></browser></body>
        <fixset><fix style="left:0;top:0;width:100%;height:300" href="javascript:alert('On')"/></fixset>
        </html>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/live@acme/index?"});
    EXPECT_TRUE(window.waitFor(0x00C0A0, Patience));
    EXPECT_TRUE(window.waitFor(0xE01080, Patience));
}

TEST_F(RealProgram, leadsTheTabKeyIntoADialog) {
    install("who@acme", {{"index", R"xml(<html><body onload="document.getElementById('who').show()"/>
        <dialogset><dialog id="who" title="Who"><input id="name" ontextchanged="paint()"/>
        <div id="typed" style="height:60;background-color:#c00000"/></dialog></dialogset>
        <head><script>function paint() {
          document.getElementById('typed').style.backgroundColor = '#00c000'; }</script></head></html>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/who@acme/index?"});
    ASSERT_TRUE(window.waitFor(0xC00000, Patience));
    bool isTyped = false;  // no key counts while the dialog still comes in
    for (double waited = 0; !isTyped && waited < 10; waited += 2) {
        window.key("Tab");
        window.type("a");
        isTyped = bool(window.waitFor(0x00C000, 2));
    }
    EXPECT_TRUE(isTyped);
}

TEST_F(RealProgram, takesAReturnKeyThatIsHeldForOne) {
    install("order@acme", {{"index", R"xml(<html><head><script>var orders = 0; function order() {
        var field = document.getElementById('field');
        document.getElementById('ordered').style.backgroundColor = ++orders == 1 ? '#00c000' : '#c00000';
        field.setFocus(); }</script></head><body>
        <input id="field" style="width:100%;height:60;background-color:#f0e000"
            returnkeyhref="javascript:order()"/>
        <div id="ordered" style="height:60;background-color:#1020f0"/></body></html>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/order@acme/index?"});
    clickWhenItStands(window, 0xF0E000);
    window.hold("Return", 1.5);
    ASSERT_TRUE(window.waitFor(0x00C000, Patience));
    EXPECT_FALSE(window.waitFor(0xC00000, 2));
}

TEST_F(RealProgram, givesTheNextPageWhatIsTypedWhileItComesIn) {
    install("stock@acme", {{"index", R"xml(<html><body>
        <input id="field" style="width:100%;height:60;background-color:#f0e000"
            returnkeyhref="javascript:open('amount.xhtml')"/></body></html>)xml"},
                           {"amount", R"xml(<html><head><script>function look() {
        var text = document.getElementById('field').value;
        if (text == '250' || '250'.indexOf(text) != 0)
            document.getElementById('typed').style.backgroundColor = text == '250' ? '#00c000' : '#c00000'; }
        </script></head><body>
        <input id="field" focus="true" ontextchanged="look()"
            style="width:100%;height:60;background-color:#e000f0"/>
        <div id="typed" style="height:60;background-color:#1020f0"/></body></html>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/stock@acme/index?"});
    clickWhenItStands(window, 0xF0E000);
    window.type("7");
    window.key("Return");
    window.type("250");
    if (window.waitFor(0x00C000, 5)) return;
    // On a busy machine it may have to be typed again, but never is a part of it taken for all.
    EXPECT_FALSE(window.waitFor(0xC00000, 1));
    clickWhenItStands(window, 0xE000F0);
    window.type("250");
    EXPECT_TRUE(window.waitFor(0x00C000, Patience));
}

TEST_F(RealProgram, isInTheBackgroundWhileTheMachineSleeps) {
    const std::string address = "unix:path=" + NSFileManager::documentsFolder() + "/bus";
    const std::string daemon = run("dbus-daemon --session --fork --print-pid --address=" + address);
    QDBusConnection system = QDBusConnection::connectToBus(QString::fromStdString(address), "system");
    ASSERT_TRUE(system.registerService("org.freedesktop.login1")) << daemon;
    setenv("DBUS_SYSTEM_BUS_ADDRESS", address.c_str(), true);
    install("night@acme", {{"index", R"xml(<html><head><script>
        function paint(colour) { document.getElementById('state').style.backgroundColor = colour; }
        </script></head>
        <body oninactivate="paint('#102030')" onactivate="paint('#00c000')">
        <div id="state" style="height:200;background-color:#f0e000"/></body></html>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/night@acme/index?"});
    EXPECT_TRUE(window.waitFor(0xF0E000, Patience));
    for (const auto& [sleeps, colour] : {std::pair{true, 0x102030}, {false, 0x00C000}}) {
        system.send(QDBusMessage::createSignal("/org/freedesktop/login1", "org.freedesktop.login1.Manager",
                                               "PrepareForSleep")
                    << sleeps);
        EXPECT_TRUE(window.waitFor(colour, Patience)) << sleeps;
    }
    kill(std::stoi(daemon), SIGTERM);
}

TEST_F(RealProgram, aWebPageThatIsClickedTakesTheKeyboardFromAField) {
    install("mixed@acme", {{"index", R"xml(<html><head><script>function paint() {
        document.getElementById('typed').style.backgroundColor = '#00c000'; }</script></head><body>
        <input style="width:100%;height:60;background-color:#f0e000" onchange="paint()"/>
        <div id="typed" style="height:60;background-color:#c00000"/>
        <browser style="width:100%;height:200"><![CDATA[<body style="background:#00c0a0"></body>]]></browser>
        </body></html>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/mixed@acme/index?"});
    const auto page = window.waitFor(0x00C0A0, Patience), field = window.waitFor(0xF0E000, Patience);
    ASSERT_TRUE(page && field);
    bool isEnded = false;  // a click while the page still comes in is none
    for (double waited = 0; !isEnded && waited < 10; waited += 2) {
        window.click(*field);
        window.type("a");
        window.click(*page);
        isEnded = bool(window.waitFor(0x00C000, 2));
    }
    EXPECT_TRUE(isEnded);
}

TEST_F(RealProgram, leadsTheTabKeyOutOfAWebPageToTheFieldBehindIt) {
    install("mixed@acme", {{"index", R"xml(<body><input style="width:100%;height:60" value="Smith"/>
        <browser style="width:100%;height:120"><![CDATA[<body style="background:#00c0a0;margin:0">
        <input autofocus style="width:100%;height:100%;background:#f0e000;border:0">]]></browser>
        <input style="width:100%;height:60"
            ontextchanged="document.getElementById('typed').style.backgroundColor = '#00c000'"/>
        <div id="typed" style="height:60;background-color:#c00000"/></body>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/mixed@acme/index?"});
    bool isTyped = false;  // a click while the page still comes in is none
    for (double waited = 0; !isTyped && waited < 10; waited += 2) {
        clickWhenItStands(window, 0xF0E000);
        window.type("a");
        window.key("Tab");
        window.type("3");
        isTyped = bool(window.waitFor(0x00C000, 2));
    }
    EXPECT_TRUE(isTyped);
}

TEST_F(RealProgram, leavesTheKeyboardToTheWebPageThatALinkLeadsTo) {
    install("linked@acme", {{"index", R"xml(<body><input style="width:100%;height:60"/>
        <browser style="width:100%;height:200" adapter="true" action="true" islink="true" url="res:a.html"/>
        </body>)xml"}});
    write("apps/linked@acme/a.html",
          "<a href='b.html' style='display:block;height:99px;background:#f0e000'></a>");
    write("apps/linked@acme/b.html",
          "<body style='background:#00c0a0'><input autofocus oninput=\""
          "document.body.style.background = '#00c000'\">");
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/linked@acme/index?"});
    clickWhenItStands(window, 0xF0E000);
    ASSERT_TRUE(window.waitFor(0x00C0A0, Patience));
    bool isTyped = false;  // the field gets the keyboard a moment after the page is seen
    for (double waited = 0; !isTyped && waited < 10; waited += 1) {
        window.type("a");
        isTyped = bool(window.waitFor(0x00C000, 1));
    }
    EXPECT_TRUE(isTyped);
}

TEST_F(RealProgram, goesOnWhenAnotherPageComesWhileTheMouseDragsText) {
    install("drag@acme", {{"index", R"xml(<html><body>
        <textarea style="height:200;background-color:#f0e000">some words to drag about</textarea></body></html>)xml"},
                          {"two", R"xml(<html><body><div id="block" style="height:80;background-color:#c00000"
        href="document.getElementById('block').style.backgroundColor = '#00c000'"/></body></html>)xml"}});
    const std::string documents = NSFileManager::documentsFolder();
    RealWindow window(documents);
    window.startClient({"--documents", documents, "kest://open/drag@acme/index?"});
    const auto area = window.waitFor(0xF0E000, Patience);
    ASSERT_TRUE(area);
    window.click(*area);
    window.key("ctrl+a");
    const int line = area->y + 12;
    for (const int way : {12, 30, 60}) window.press({area->x + way, line});
    run(RealWindow::program() + " --documents " + documents + " 'kest://open/drag@acme/two?'");
    const auto block = window.waitFor(0xC00000, Patience);
    ASSERT_TRUE(block);
    window.release();
    bool isAlive = false;  // a click while the page still comes in is none
    for (double waited = 0; !isAlive && waited < 10; waited += 2) {
        window.click(*block);
        isAlive = bool(window.waitFor(0x00C000, 2));
    }
    EXPECT_TRUE(isAlive);
}

TEST_F(RealProgram, closesAPageOnlyAfterTheMouseHasDraggedALinkOutOfIt) {
    install("link@acme", {{"index", R"xml(<html><body><div style="height:80;background-color:#c00000"
        href="open('res:page/two.xhtml', true)"/></body></html>)xml"},
                          {"two", R"xml(<html><head><script>function start() {
        document.getElementById('block').style.backgroundColor = '#00c000';
        start = function () {};
        setTimeout(function () { close(); }, 3000); }</script></head><body>
        <div id="block" style="height:80;background-color:#f0e000" href="start()"/>
        <browser style="width:100%;height:200"><![CDATA[<a href="http://a.example/"
        style="display:block;height:150px;background:#00c0a0">link</a>]]></browser></body></html>)xml"}});
    RealWindow window(NSFileManager::documentsFolder());
    window.startClient({"--documents", NSFileManager::documentsFolder(), "kest://open/link@acme/index?"});
    const auto opener = window.waitFor(0xC00000, Patience);
    ASSERT_TRUE(opener);
    window.click(*opener);
    const auto link = window.waitFor(0x00C0A0, Patience), block = window.waitFor(0xF0E000, Patience);
    ASSERT_TRUE(link && block);
    while (!window.waitFor(0x00C000, 1)) window.click(*block);  // none counts while the page still comes in
    for (const int way : {0, 20, 40, 60}) {
        window.press({link->x + way, link->y + way});
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
    }
    std::this_thread::sleep_for(std::chrono::seconds(4));
    window.release();
    EXPECT_TRUE(window.waitFor(0xC00000, 20));
    bool isAlive = false;
    for (double waited = 0; !isAlive && waited < 20; waited += 2) {
        window.click(*opener);
        isAlive = bool(window.waitFor(0xF0E000, 2));
    }
    EXPECT_TRUE(isAlive);
}

TEST_F(RealProgram, keepsWhatIsOpenAlsoWhenTheScreenGoesFirst) {
    install("draft@acme", {{"index", R"xml(<html><head><script>function look() {
        var word = document.getElementById('word').value;
        if (word) document.getElementById('typed').style.backgroundColor = '#00c000'; }</script></head>
        <body onstart="loadPageData('draft'); look()" onstop="savePageData('draft')">
        <input id="word" style="width:100%;height:60;background-color:#f0e000" ontextchanged="look()"/>
        <div id="typed" style="height:60;background-color:#c00000"/></body></html>)xml"}});
    const std::string documents = NSFileManager::documentsFolder();
    for (const bool isAgain : {false, true}) {
        RealWindow window(documents);
        window.startClient({"--documents", documents, "kest://open/draft@acme/index?"});
        const auto field = window.waitFor(0xF0E000, Patience);
        ASSERT_TRUE(field);
        bool isFilled = false;  // a click while the page still comes in is none
        for (double waited = 0; !isFilled && waited < 20; waited += 2) {
            if (!isAgain) window.click(*field);
            if (!isAgain) window.type("a");
            isFilled = bool(window.waitFor(0x00C000, 2));
        }
        ASSERT_TRUE(isFilled) << isAgain;
        window.loseScreen();
    }
}

TEST_F(RealProgram, saysInOneSentenceWhyItCantStart) {
    const std::string client = RealWindow::program() + " --documents ",
                      documents = NSFileManager::documentsFolder();
    EXPECT_EQ(run("QT_QPA_PLATFORM=xcb DISPLAY= " + client + documents),
              "The client can't open its window: no display can be reached.\nexit 1\n");
    const std::string blocked = write("file", "") + "/below";
    EXPECT_EQ(run(client + blocked),
              "The client can't keep its data in " + blocked + ": nothing can be written there.\nexit 1\n");
    EXPECT_EQ(run(client + documents + " --acces yes"),
              LaunchArguments::help() + std::string("This can't be understood: --acces yes\nexit 1\n"));
    EXPECT_EQ(run(RealWindow::program() + " -h"), LaunchArguments::help() + std::string("exit 0\n"));
}
