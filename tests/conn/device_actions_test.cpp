#include "conn/DeviceActions.h"
#include "platform/services/OtherPrograms.h"
#include "support/RunningClient.h"

namespace {

class DeviceActions : public RunningClient {};

TEST_F(DeviceActions, aTextMessageGoesToEachRecipient) {
    start();
    const auto telephone = std::make_shared<RecordingPrograms>();
    telephone->texts = true;
    OtherPrograms::shared().setBackend(telephone);
    const struct {
        const char *recipients, *text;
        std::vector<std::string> started;
    } cases[] = {{"123;456", "Hi", {"sms", "123", "456", "Hi"}},
                 {"123", "undefined", {"sms", "123", ""}},
                 {"undefined", "Hi", {"sms", "Hi"}}};
    for (const auto& c : cases) {
        Utils::sendMessage(newString(c.recipients), newString(c.text), false, ";");
        wait(2000);
        EXPECT_EQ(std::exchange(telephone->started, {}), std::vector(1, c.started)) << c.recipients;
    }
}

}  // namespace
