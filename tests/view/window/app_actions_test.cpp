#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Encodings.h"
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
    start();
    handOver("Notes@A", "&user=ann&flag&=x&user=bob");
    EXPECT_NE(texts().find("Notes"), std::string::npos) << texts();
    EXPECT_EQ(Global::getGlobal()->getAnotherAppParameter(newString("user"))->str(), "bob");

    handOver("missing@a", "");
    EXPECT_NE(texts().find(ResMng::getResVal("common.openappnosetup")->str()), std::string::npos) << texts();
    EXPECT_EQ(Global::getGlobal()->getAnotherAppParameter(newString("user"))->str(), "");
}
