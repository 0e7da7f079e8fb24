#include <unistd.h>

#include "platform/notices/Notifications.h"
#include "support/RunningClient.h"

class Driver : public RunningClient {
  protected:
    void show(const std::string& body) {
        install("a", {{"index", body}, {"other", "<body>Other</body>"}});
        LaunchArguments options;
        options.testFont = true;
        start(options);
        open("a", "index");
    }
    static ScreenView view(const std::string& id) {
        for (const ScreenView& one : screenViews())
            if (one.id == id) return one;
        ADD_FAILURE() << "no view " << id;
        return {};
    }
};

TEST_F(Driver, textsAreThoseThatThePixelsShow) {
    show(R"(<body><div id="a" style="background-color:#102030">One</div><div id="b">Two</div>
            <input id="f" type="text" value="Ann"/><div style="height:900px"/><div>Below</div></body>)");
    EXPECT_EQ(paintedTexts(), "One | Two | Ann");
    EXPECT_EQ(screenTexts()[0].frame.size.width, 30);
    EXPECT_EQ(screenColor(view("a").frame.center()), "#102030");

    script("document.getElementById('b').innerHTML = 'Three'");
    tap("Ann");
    command(R"({"do":"key","name":"End"})");
    command(R"({"do":"type","text":"a"})");
    EXPECT_EQ(paintedTexts(), "One | Three | Anna");
    EXPECT_TRUE(view("f").focus);

    open("a", "other");
    EXPECT_EQ(paintedTexts(), "Other");
}

TEST_F(Driver, viewsFollowScrollingAndClipping) {
    show(R"(<body id="body"><div id="top" style="height:50px"/><div style="height:500px"/>
            <div id="end" style="height:50px"/></body>)");
    EXPECT_TRUE(view("top").visible);
    EXPECT_FALSE(view("end").visible);
    const CGRect frame = view("body").frame;
    command(R"({"do":"touch","phase":"down","x":100,"y":400})");
    for (const char* y : {"380", "300", "100"})
        command(R"({"do":"touch","phase":"move","x":100,"y":)" + std::string(y) + "}");
    command(R"({"do":"touch","phase":"up"})");
    wait(3000);
    EXPECT_FALSE(view("top").visible);
    EXPECT_TRUE(view("end").visible);
    const ScreenView body = view("body");
    EXPECT_EQ(body.frame, frame);
    ASSERT_TRUE(body.scrolling);
    EXPECT_EQ(body.scrolling->offset.y, body.scrolling->content.height - frame.size.height);
}

TEST_F(Driver, feedsReachTheirServicesAndNoSocketIsLeft) {
    show("<body/>");
    feed("date", R"("2014-03-05T12:00:00")");
    EXPECT_EQ(script("var d = new Date(); d.getFullYear() + ' ' + d.getHours()"), "2014 12");
    feed("notification", R"({"aps":{"badge":7}})");
    EXPECT_EQ(Notifications::shared().badge(), 6);  // the client has taken one

    Notifications::shared().registerForRemoteNotifications();
    const std::string socket = Notifications::shared().socketName();
    EXPECT_EQ(access(socket.c_str(), F_OK), 0);
    command(R"({"do":"quit"})");
    EXPECT_NE(access(socket.c_str(), F_OK), 0);
}
