#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Encodings.h"
#include "platform/device/NSBundle.h"
#include "support/RunningClient.h"

class AnotherProgram : public RunningClient {
  protected:
    void handOver(const std::string& app, const std::string& parameters) {
        const std::string id = Utils::base64Encode(newString(app))->str();
        Global::getGlobal()->setAnotherAppParameter(newString("VantroAppId=" + id + parameters), false);
        wait();
    }
};

TEST_F(AnotherProgram, opensAnAppWithItsParameters) {
    install("notes@a", {{"index", "<body>Notes</body>"}});
    install("tea@acme", {{"index", "<body>Tea</body>"}});
    start();
    Global::getGlobal()->setAnotherAppParameter(newString("vantroappid=dGVhQGFjbWU%3D"), false);
    wait();
    EXPECT_EQ(texts(), "Tea");
    handOver("Notes@A", "&user=ann&flag&=x&user=bob");
    EXPECT_NE(texts().find("Notes"), std::string::npos) << texts();
    EXPECT_EQ(Global::getGlobal()->getAnotherAppParameter(newString("user"))->str(), "bob");

    handOver("missing@a", "");
    EXPECT_NE(texts().find(ResMng::getResVal("common.openappnosetup")->str()), std::string::npos) << texts();
    EXPECT_EQ(Global::getGlobal()->getAnotherAppParameter(newString("user"))->str(), "");
}

TEST_F(AnotherProgram, leavesTheStartAppWhereItIs) {
    install("notes@a", {{"index", "<body><a href='script:close'>Back</a></body>"}});
    install("tea@a", {{"index", "<body>tea</body>"}});
    write("data/sys/kestsetting.plist",
          "<plist version='1.0'><dict><key>home</key><string>notes@a</string></dict></plist>");
    write("company/kestsetting.plist", read("data/sys/kestsetting.plist"));
    LaunchArguments options;
    options.bundle = file("company");
    launch(options);
    wait(3000);
    handOver("missing@a", "");
    tap("OK");
    handOver("tea@a", "");
    EXPECT_EQ(texts(), "tea");
    script("close()");
    wait();
    tap("Back");
    EXPECT_NE(texts().find("Do you want to close"), std::string::npos) << texts();

    // One that closes itself behind another app asks when the user is back there.
    tap("Cancel");
    script("setTimeout(close, 1000)");
    handOver("tea@a", "");
    wait(2000);
    EXPECT_EQ(texts(), "tea");
    script("close()");
    wait();
    EXPECT_NE(texts().find("Do you want to close"), std::string::npos) << texts();
    NSBundle::mainBundle().setExtraFolder("");
}

// Whatever it names: an app that has gone, the one in front, or another one.
TEST_F(AnotherProgram, closesNoAppInWhichSomebodyWrites) {
    install("notes@a", {{"index", "<body><input id='word'/><a href='next.xhtml'>On</a></body>"},
                        {"next", "<body>next</body>"}});
    install("tea@a", {{"index", "<body>tea</body>"}});
    start();
    open("notes@a", "index");
    script("document.getElementById('word').value = 'typed'");
    for (const std::string app : {"missing@a", "notes@a", "tea@a"}) {
        handOver(app, "");
        if (app == "missing@a") tap("OK");
        if (app != "tea@a") tap("On");
        EXPECT_EQ(texts(), app == "tea@a" ? "tea" : "next");
        script("close()");
        wait();
        EXPECT_NE(texts().find("typed"), std::string::npos) << app << ": " << texts();
    }
}
