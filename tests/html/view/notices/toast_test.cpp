// Toasts of scripts: where they stand, how long, and what a tap does.
#include <gtest/gtest.h>

#include "event/Alerts.h"
#include "html/view/notices/ToastView.h"
#include "platform/screens/UIViewController.h"
#include "platform/views/UIView.h"
#include "support/RunningClient.h"
#include "view/window/WinManagerModule.h"

namespace {

class Toasts : public RunningClient {
  protected:
    Toasts() {
        install("demo@acme",
                {{"index", "<html><head><title show='false'/><script>var t;</script></head><body/></html>"},
                 {"order",
                  "<html><head><script>var taps = 0; function order() { ++taps } var t = new Toast(); "
                  "t.setText('sent')</script></head>"
                  "<body><div onclick='order()'>Order</div></body></html>"}},
                "<access land='true'/>");
        LaunchArguments options;
        options.testFont = true;
        start(options);
        open("demo@acme", "index");
        script("t = new Toast(); t.setText('saved')");
    }
    void tap(CGPoint at) {
        command(R"({"do":"tap","x":)" + std::to_string(at.x) + ",\"y\":" + std::to_string(at.y) + "}");
    }
    void tapToast() {
        tap(screenTexts().at(0).frame.center());
        wait();
    }
    static View& toast() { return *WinManagerModule::instance()->toastView(); }
    /// Among the pages.
    static CGRect place() {
        const UIView& view = *toast().sysView;
        return view.convertRectToView(view.bounds(),
                                      WinManagerModule::instance()->getNavigationController()->view().get());
    }
};

TEST_F(Toasts, stayForWholeSecondsWhateverIsTapped) {
    script("t.setDuration('2999'); t.setDuration(0); t.show()");
    wait(500);
    EXPECT_NEAR(place().center().x, 160, 1);
    tapToast();
    EXPECT_EQ(paintedTexts(), "saved");
    wait(1000);
    EXPECT_EQ(paintedTexts(), "");
}

TEST_F(Toasts, letTheirPageAnswerAtOnce) {
    open("demo@acme", "order");
    const CGPoint order = screenTexts().back().frame.center();
    script("t.show()");
    for (const int pause : {0, 50, 200, 300}) {
        wait(pause);
        tap(order);
    }
    EXPECT_EQ(script("String(taps)"), "4");
}

TEST_F(Toasts, eachHasItsOwnTimeAndPlace) {
    script("t.setDuration(9000); t.setStyle('location:owndefine(20,40)'); t.show()");
    wait(2500);
    script("var next = new Toast(); next.setText('sent'); next.show()");
    wait(2000);
    EXPECT_EQ(paintedTexts(), "sent");
    EXPECT_NEAR(place().center().x, 160, 1);
    wait(2000);
    EXPECT_EQ(paintedTexts(), "");
}

TEST_F(Toasts, sayWhatEachHasBeenGivenWhoeverSpokeLast) {
    Utils::showToast(newString("Enter a name"), 2);
    const std::pair<std::string, std::string> cases[] = {
        {"t.setText('order sent')", "Enter a name"},
        {"t.show()", "order sent"},
        {"var failed = new Toast(); failed.setText('failed'); failed.setStyle('location:owndefine(20,40)')",
         "order sent"},
        {"failed.show()", "failed"},
        {"t.setText('order kept')", "failed"},
        {"failed.setText('no room')", "no room"},
        {"t.show()", "order kept"}};
    for (const auto& [code, shown] : cases) {
        script(code);
        wait(500);
        EXPECT_EQ(paintedTexts(), shown) << code;
    }
    EXPECT_NEAR(place().center().x, 160, 1);
    script("failed.show()");
    EXPECT_EQ(place().origin, CGPoint(20, 40));
}

TEST_F(Toasts, areSeenInTheAppThatShowsThemThoughAnotherOneHasJustShownOne) {
    install("other@acme", {{"index", "<html><head><title show='false'/></head><body/></html>"}});
    open("other@acme", "index");
    script(
        "var last = new Toast(); last.setText('bye'); last.setStyle('location:owndefine(20,40)');"
        "last.show(); open('script:exitapp')");
    wait();
    script("var next = new Toast(); next.setText('sent'); next.show()");
    wait(500);
    EXPECT_EQ(paintedTexts(), "sent");
    EXPECT_NEAR(place().center().x, 160, 1);
}

TEST_F(Toasts, keepTheirTextWhenTheDeviceTurns) {
    script("t.show()");
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    EXPECT_EQ(paintedTexts(), "saved");
    EXPECT_NEAR(place().center().x, 240, 1);
}

TEST_F(Toasts, ofTheClientStandInTheMiddleAndLeaveTheScriptsOnesThere) {
    Utils::showToast(newString("Enter a name"), 2);
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    EXPECT_EQ(place().center().y, 150);
    wait(3000);
    script("t.setText('saved'); t.show()");
    wait(500);
    EXPECT_EQ(place().center().y, 150);
}

TEST_F(Toasts, goWithATapWhenAskedToAndCanComeAgain) {
    for (int round = 0; round < 2; ++round) {
        script("t.setDuration(9000); t.setStyle('location:owndefine(20,40)'); t.show(false)");
        wait(500);
        EXPECT_EQ(place().origin, CGPoint(20, 40));
        tapToast();
        EXPECT_EQ(paintedTexts(), "");
    }
}

TEST_F(Toasts, breakLinesBetweenWords) {
    const std::pair<std::string, std::string> cases[] = {
        {"Your report has been successfully sent", "Your report has been | successfully sent"},
        {"Your report has been sent to the office",
         "Your report has been sent | to the office"},  // just fits
        {"A " + std::string(30, 'b'), "A | " + std::string(25, 'b') + " | bbbbb"},
        {"上传成功，共计上传照片共十五张，总共耗时大约为120秒，请稍后重试",
         "上传成功，共计上传照片共十五张，总共耗时大约为 | 120秒，请稍后重试"},
        {"传成功，共计上传照片共十五张，总共耗时为一百二十秒，请稍后重试",
         "传成功，共计上传照片共十五张，总共耗时为一百二十 | 秒，请稍后重试"},
        {std::string(24, 'b') + "😀，b", std::string(24, 'b') + " | 😀，b"}};
    script("t.setDuration(9000); t.show()");
    for (const auto& [given, shown] : cases) {
        script("t.setText('" + given + "')");
        wait(500);
        EXPECT_EQ(paintedTexts(), shown);
    }
}

TEST_F(Toasts, cutLongTextsBetweenCharacters) {
    const std::string start(99, 'a');
    const std::pair<std::string, std::string> cases[] = {
        {"b", "b"}, {"bc", "b..."}, {"\\ud83d\\ude00", "..."}};
    script("t.show()");
    for (const auto& [given, kept] : cases) {
        script("t.setText('" + start + given + "')");
        EXPECT_EQ(toast().getValue()->str(), start + kept);
    }
}

}  // namespace
