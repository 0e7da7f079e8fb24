// Every page of the Gallery, found in its folder, on a phone and on a tablet.
#include <filesystem>
#include <set>

#include "platform/device/NSBundle.h"
#include "platform/device/NSRegularExpression.h"
#include "server/StandInServer.h"
#include "support/RunningClient.h"
#include "support/SourceFolder.h"
#include "view/window/WinManagerModule.h"

namespace {

namespace fs = std::filesystem;

const fs::path App = sourcePath("/resources/apps/gallery@lumenwise");

/// "section/name" of each page.
std::set<std::string> pages() {
    std::set<std::string> found;
    for (const auto& section : fs::directory_iterator(App / "pages"))
        for (const auto& page : fs::directory_iterator(section))
            if (page.path().extension() == ".xhtml")
                found.insert((section.path().filename() / page.path().stem()).string());
    return found;
}

/// Calls back with the first group of each match in the pages, styles and scripts, and with its file.
void forEachMatch(const char* expression, const std::function<void(std::string, const fs::path&)>& visit) {
    const auto pattern = NSRegularExpression::create(expression);
    for (const auto& entry : fs::recursive_directory_iterator(App)) {
        const fs::path type = entry.path().extension();
        if (type != ".xhtml" && type != ".css" && type != ".js" && type != ".xml") continue;
        for (const auto& match : pattern->matches(NSFileManager::readFile(entry.path()).view()))
            visit(match.groups[1], entry.path());
    }
}

class Gallery : public RunningClient {
  protected:
    void openPage(const std::string& path) {
        command(R"({"do":"open","app":"gallery@lumenwise","page":"res:)" + path + "\"}");
        wait();
    }

    static void expectSoundScreen() {
        ASSERT_TRUE(WinManagerModule::instance()->getPopPages().isEmpty()) << "an alert: " << paintedTexts();
        for (const ScreenView& view : screenViews()) {
            EXPECT_FALSE(view.text.starts_with("gallery.") || view.text.find("@{%") != std::string::npos)
                << "not translated: " << view.text;
        }
    }

    void startWithServer() {
        LaunchArguments options;
        options.server = server.emplace(sourcePath("/tests/server/demo")).address();
        start(options);
    }

    void openEveryPage(const char* language, bool onTablet) {
        LaunchArguments device;
        device.language = language;
        device.tablet = onTablet;
        start(device);
        openPage("index.xhtml");
        expectSoundScreen();
        for (const std::string& page : pages()) {
            SCOPED_TRACE(page);
            const std::string section = page.substr(0, page.find('/'));
            ASSERT_EQ(script("sections.indexOf('" + section + "') >= 0"), "true");
            openPage("pages/" + page + ".xhtml");
            ASSERT_NO_FATAL_FAILURE(expectSoundScreen());
            ASSERT_EQ(script("typeof sections"), "undefined") << "the page hasn't opened";
            script("open('script:close')");
            wait();
        }
    }

    std::optional<standin::StandInServer> server;
};

TEST_F(Gallery, EveryPageOpensOnAPhoneInEnglish) {
    openEveryPage("en", false);
}

TEST_F(Gallery, EveryPageOpensOnATabletInChinese) {
    openEveryPage("zh", true);
}

TEST_F(Gallery, TheContentsLeadToAPage) {
    start();
    for (const char* text : {"Gallery", "Basics", "Text styles"}) ASSERT_NO_FATAL_FAILURE(tap(text));
    EXPECT_NE(texts().find("Underlined"), std::string::npos) << texts();
}

TEST_F(Gallery, TheSmallAppFetchesItsOrdersFromTheDemoServer) {
    startWithServer();
    openPage("pages/bars/app.xhtml");
    const auto pull = [this](const std::string& way) {
        command(R"({"do":"drag","ms":600,)" + way + "}");
        command(R"({"do":"settle","ms":120000})");
        wait(2000);
    };
    pull(R"("from":[100,100],"to":[100,400])");
    EXPECT_NE(paintedTexts().find("#1033"), std::string::npos) << paintedTexts();
    for (int i = 0; i < 10; ++i) pull(R"("from":[100,400],"to":[100,80])");
    EXPECT_EQ(script("list().getCount()"), "33");
    EXPECT_NE(paintedTexts().find("There are no older orders."), std::string::npos) << paintedTexts();
}

TEST_F(Gallery, DirectRequestsShowWhatTheDemoServerAnswers) {
    startWithServer();
    openPage("pages/network/direct.xhtml");
    const char* const cases[][2] = {{"Post a form with a photo", "Left at the door"},
                                    {"Download a picture", "Download a picture"},
                                    {"Ask for what isn’t there", "Status: 404"},
                                    {"Fetch the weather", "Light rain"}};
    for (const auto& [row, answer] : cases) {
        tap(row);
        command(R"({"do":"settle","ms":120000})");
        wait();
        EXPECT_NE(paintedTexts().find(answer), std::string::npos) << paintedTexts();
    }
    EXPECT_EQ(script("document.getElementsByTagName('img').length"), "1");
}

TEST_F(Gallery, TheExamplesOfServicesAnswer) {
    startWithServer();
    const struct {
        std::string page, call, block, answer;
    } examples[] = {
        {"basics/pages", "withParameter()", "parameter", "Hello"},
        {"basics/pages", "withSession()", "session", "Hello"},
        {"files/database", "addVisit(); addVisit()", "visits", "2 · "},
        {"files/database", "countSecretly(); countSecretly()", "count", "taps = 2"},
        {"files/keep", "save(); load()", "loaded", "restored"},
        {"files/keep", "countLasting(); countPassing()", "passing", "1"},
        {"files/keep", "countLasting()", "lasting", "2"},
        {"files/formats", "readXml()", "read", "gallery@lumenwise"},
        {"files/formats", "buildJson()", "built", R"([{"tea":"Oolong"}])"},
        {"files/formats", "tally()", "tally", "Oolong × 2"},
        {"files/util", "packAndUnpack()", "archive", "Hello, 世界"},
        {"network/requests", "withRequest()", "xhr", "21 °C"},
        {"network/requests", "withAjax('missing', 'nowhere.json')", "missing", "HTTP 404"},
        {"network/requests", "download()", "file", "Handbook"},
        {"client/apps", "showOffered()", "offered", "Weather"},
    };
    for (const auto& example : examples) {
        openPage("pages/" + example.page + ".xhtml");
        script(example.call);
        command(R"({"do":"settle","ms":120000})");
        wait();
        const std::string shown = script("document.getElementById('" + example.block + "').innerHTML");
        EXPECT_NE(shown.find(example.answer), std::string::npos) << example.call << ": " << shown;
    }
}

TEST_F(Gallery, ChannelsAreOnlyChosenFromTheServersList) {
    startWithServer();
    openPage("pages/network/push.xhtml");
    server.reset();
    tap("Choose channels");
    command(R"({"do":"settle","ms":120000})");
    wait();
    EXPECT_NE(paintedTexts().find("can’t be reached"), std::string::npos) << paintedTexts();
}

// Also what a page shows only after a touch. That both languages have the same keys is tested with the
// resources.
TEST_F(Gallery, EveryTextAndPictureIsThere) {
    const NSBundle& bundle = NSBundle::mainBundle();
    for (std::string page : pages()) {
        page[page.find('/')] = '.';
        EXPECT_TRUE(bundle.hasText("gallery." + page) && bundle.hasText("gallery." + page + ".about"))
            << page;
    }
    forEachMatch(R"(@\{%([\w.-]+)%\}@)", [&](const std::string& key, const fs::path& file) {
        EXPECT_TRUE(bundle.hasText(key)) << key << " in " << file;
    });
    forEachMatch(R"(@\{%([\w.-]+)%\}@(?:[^"'<]|["'] *\+))", [](const std::string& key, const fs::path& file) {
        ADD_FAILURE() << "only a whole text is translated: " << key << " in " << file;
    });
    forEachMatch(R"(res:([\w/@.-]+\.(?:png|jpg|gif|css|js))\b)",
                 [](const std::string& path, const fs::path& file) {
                     EXPECT_TRUE(fs::exists(App / path)) << path << " in " << file;
                 });
    forEachMatch(R"(bundle:([\w@-]+\.\w+))", [&](const std::string& name, const fs::path& file) {
        EXPECT_TRUE(bundle.pathForResource(name)) << name << " in " << file;
    });
}

}  // namespace
