// The Gallery's proof of delivery, filled in with fingers and a camera and sent to the demo server.
#include "html/view/capture/CaptureField.h"
#include "html/view/capture/CapturePage.h"
#include "os/image/QrCode.h"
#include "platform/device/NSFileManager.h"
#include "server/StandInServer.h"
#include "support/SourceFolder.h"

namespace {

class Delivery : public CapturePage {
  protected:
    void SetUp() override {
        CapturePage::SetUp();
        LaunchArguments options;
        options.server = server.address();
        start(options);
        command(R"({"do":"open","app":"gallery@lumenwise","page":"res:pages/forms/delivery.xhtml"})");
        feed("camera", "null");  // so that the driver takes the picture away in the end
        feed("permissions", "true");
        Camera::setMissing(false);
        settle();
    }
    /// At the upper end of its right side, where a field has its button.
    void tapField(const std::string& id) {
        const UIView& field = *view(id).sysView;
        const CGPoint place = field.convertPointToView({field.bounds().size.width - 20, 20}, nullptr);
        tapAt(int(place.x), int(place.y) - Top);
        settle();
    }
    void fillIn() {
        Camera::setTestPicture(makeQrImage("包裹 42", 240));
        tapField("code");
        Camera::setTestPicture(plain(Red));
        tapField("photo");
        tap("Take photo");
        tapField("papers");
        tap("banner.png");
        tapField("signature");
        drag(30, 200, 290, 240);
        tapAt(280, 360);
    }

    standin::StandInServer server{sourcePath("/tests/server/demo")};
};

TEST_F(Delivery, ReachesTheServerByteForByte) {
    tap("Send");
    settle();
    EXPECT_TRUE(server.requests("FORMSUBMIT").empty()) << "the code is required";
    wait(3000);

    fillIn();
    std::map<std::string, std::string> files;
    for (const char* name : {"photo", "papers", "signature"})
        files[name] = NSFileManager::readFile(view<CaptureField>(name).filePath()).view();
    tap("Send");
    settle();
    ASSERT_EQ(server.requests("FORMSUBMIT").size(), 1u) << painted();
    const standin::Request request = server.requests("FORMSUBMIT")[0];
    EXPECT_EQ(request.field("#code"), "包裹 42");
    for (const auto& [name, bytes] : files) {
        EXPECT_FALSE(bytes.empty()) << name;
        EXPECT_TRUE(request.field("@" + name + ".data=" + std::to_string(bytes.size())) == bytes) << name;
    }
    EXPECT_TRUE(shows("Thank you!")) << painted();
}

TEST_F(Delivery, IsEmptyAfterAReset) {
    const std::string blank = painted();
    fillIn();
    tap("Reset");
    EXPECT_EQ(painted(), blank);
}

}  // namespace
