// The screens that switch the FTP server on and off, and its settings file.
#include <sys/resource.h>

#include <filesystem>

#include "Classes/PhoneClient.h"
#include "Classes/wifiFtp/FtpSettings.h"
#include "Classes/wifiFtp/NetworkController.h"
#include "os/crypto/SecretStore.h"
#include "platform/net/TcpSocket.h"
#include "view/screens/HandedDocuments.h"

class WifiTransfer : public PhoneClient {
  public:
    ~WifiTransfer() override { NetworkController::setTestNetwork({}); }
    void open() {
        start();
        FtpSettings{true, "", "", port}.saveSetting();
        feed("network", R"("wifi")");
        NetworkController::setTestNetwork(WifiNetwork{"Office", "1"});
        script("util.startWifiServer()");
        wait();
    }
    bool answers() { return static_cast<bool>(TcpSocket::connect("127.0.0.1", port, never, 60)); }

    StopSignal never;
    TcpSocket squatter = TcpSocket::listen("", 0, never);
    const int port = squatter.localPort();
};

TEST_F(WifiTransfer, TheServerRunsOnlyWhileTheUserHasItOn) {
    open();
    EXPECT_TRUE(shows("Office"));
    EXPECT_TRUE(shows("Anyone"));
    tap("Start sharing");
    EXPECT_TRUE(shows("be used"));
    squatter.close();
    wait(6000);
    EXPECT_FALSE(answers());

    write("plan.txt", "plan");
    NSFileManager::writeFile(HandedDocuments::copyOf(file("plan.txt"), "plan.txt"), "changed elsewhere");
    go({"Start sharing", "OK"});
    EXPECT_TRUE(isStored("data/download/plan.txt"));
    EXPECT_TRUE(shows(":" + std::to_string(port)));
    EXPECT_TRUE(answers());
    go({"Stop sharing"});
    EXPECT_FALSE(answers());
    go({"Start sharing", "Close", "Cancel"});
    EXPECT_TRUE(answers());
    go({"Close", "OK"});
    EXPECT_FALSE(answers());
    EXPECT_FALSE(shows("Wi-Fi transfer"));
}

TEST_F(WifiTransfer, TheServerEndsWithItsPageAndWithTheAppThatBeginsAnew) {
    squatter.close();
    install("shop@acme", {{"index", "<body style='openanimation:none'>shop</body>"}});
    open();
    go({"Close", "OK"});
    RunningClient::open("shop@acme", "index");
    for (const std::string end :
         {"open('script:reloadapp')", "open('?', false)", "open('script:reloadapp')"}) {
        script("util.startWifiServer()");
        wait();
        go({"Start sharing"});
        EXPECT_TRUE(answers()) << end;
        script(end);
        wait();
        EXPECT_FALSE(answers()) << end;
        EXPECT_FALSE(shows("Wi-Fi transfer")) << end;
    }
}

TEST_F(WifiTransfer, UnreadableSettingsLetNobodyIn) {
    squatter.close();
    open();
    go({"Start sharing", "Close", "OK"});
    for (const char* damage : {"", "<plist><dict>"}) {
        write("data/sys/ftp.plist", damage);
        script("util.startWifiServer()");
        wait();
        EXPECT_TRUE(shows("could not be read")) << damage;
        go({"OK"});
        EXPECT_TRUE(shows("Nobody"));
        go({"Close", "OK"});
        EXPECT_FALSE(FtpSettings::loadSetting().isAnonymous) << "at the next start neither";
    }
    rlimit files;
    getrlimit(RLIMIT_NOFILE, &files);
    const rlimit none{0, files.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    EXPECT_FALSE(FtpSettings::loadSetting().isAnonymous) << "with too many files open";
    setrlimit(RLIMIT_NOFILE, &files);
    // The key is another by now, so that nobody knows the password.
    FtpSettings{false, "ann", "secret", port}.saveSetting();
    SecretStore::forgetAll();
    EXPECT_FALSE(FtpSettings::loadSetting().isOpen());
}

TEST_F(WifiTransfer, TheServerComesBackWithItsNetworkButNotOnAnother) {
    squatter.close();
    open();
    go({"Start sharing"});
    feed("network", R"("other")");
    wait(5000);
    EXPECT_TRUE(shows("No Wi-Fi"));
    EXPECT_FALSE(answers());
    feed("network", R"("wifi")");
    wait(5000);
    EXPECT_TRUE(answers());
    NetworkController::setTestNetwork(WifiNetwork{"Cafe", "2"});
    wait(11000);
    EXPECT_TRUE(shows("Cafe"));
    EXPECT_FALSE(answers());
}

TEST_F(WifiTransfer, WithoutANetworkNothingStartsNorWaitsForTheNextOne) {
    squatter.close();
    open();
    feed("network", R"("other")");
    go({"Start sharing"});
    EXPECT_TRUE(shows("No Wi-Fi")) << "before the screen itself has noticed";
    EXPECT_FALSE(answers());
    NetworkController::setTestNetwork(WifiNetwork{"Cafe", "2"});
    feed("network", R"("wifi")");
    wait(6000);
    EXPECT_TRUE(shows("Cafe"));
    EXPECT_FALSE(answers());
}

TEST_F(WifiTransfer, ANewLoginStopsTheServerAndIsKeptSecret) {
    squatter.close();
    open();
    go({"Start sharing", "Settings", "Anyone can log in"});
    fill("User name", "ann");
    tap("Save");
    EXPECT_TRUE(shows("Please enter a password."));
    wait(5000);
    fill("Password", "open sesame");
    go({"Save"});
    EXPECT_TRUE(shows("ann"));
    EXPECT_FALSE(answers());
    EXPECT_EQ(FtpSettings::loadSetting().userPwd, "open sesame");

    const std::string path = file("data/sys/ftp.plist");
    EXPECT_EQ(std::filesystem::status(path).permissions(), std::filesystem::perms(0600));
    PropertyList stored = PropertyList::readDictionary(path);
    stored.remove("ftp own key");
    EXPECT_NE(FtpSettings::from(stored).userPwd, "open sesame") << "the shared phrase doesn't open it";
    stored.set("ftp password", "WABIa4iYj23TS1XfAqaNdg==");
    EXPECT_EQ(FtpSettings::from(stored).userPwd, "old") << "but it opens older files";
}

TEST(NetworkLookups, OnlyWholeAddressesAndKnownHostsCount) {
    EXPECT_EQ(ntohl(NetworkController::addressFromString("10.0.1.2").value().sin_addr.s_addr), 0x0A000102U);
    for (const char* bad : {"", "10.0.1", "10.0.1.256", "::1", "localhost"})
        EXPECT_FALSE(NetworkController::addressFromString(bad)) << bad;
    EXPECT_EQ(NetworkController::getIPAddressForHost("localhost"), "127.0.0.1");
    EXPECT_TRUE(NetworkController::hostAvailable("localhost"));
    EXPECT_FALSE(NetworkController::hostAvailable(""));
}
