#include "platform/controls/UILabel.h"
#include "platform/device/UIApplication.h"
#include "platform/dialogs/ProgressIndicator.h"
#include "platform/dialogs/StyledAlertView.h"
#include "platform/dialogs/Toast.h"
#include "platform/dialogs/UIActionSheet.h"
#include "platform/dialogs/UIAlertView.h"
#include "support/TestScreen.h"

using Dialogs = TestScreen;

namespace {
size_t windowCount() {
    return UIApplication::sharedApplication().windows().size();
}
}  // namespace

TEST_F(Dialogs, AlertsWaitForEachOtherAndCoverTheScreen) {
    const auto box = [] { return std::make_shared<UIView>(CGRect(20, 100, 280, 100)); };
    const CGRect screen(0, 0, 320, 480);
    std::vector<std::shared_ptr<StyledAlertView>> alerts;
    for (int i = 0; i < 3; ++i) {
        alerts.push_back(std::make_shared<StyledAlertView>(screen));
        alerts.back()->setContainerView(box());
        alerts.back()->show();
    }
    const auto shown = [&] {
        std::string all;
        for (const auto& alert : alerts) all += alert->isVisible() ? "1" : "0";
        return all;
    };
    step(1);
    EXPECT_EQ(shown(), "100");
    EXPECT_EQ(UIApplication::sharedApplication().keyWindow(), window);
    EXPECT_NE(window->window(), alerts[0]->containerView()->window());
    alerts[1]->dismissAnimated(true);  // it never came
    alerts[0]->dismissAnimated(true);
    step(1);
    EXPECT_EQ(shown(), "001");
    alerts[2]->dismissAnimated(false);
    step(0.1);
    EXPECT_EQ(shown(), "000");
    EXPECT_EQ(UIApplication::sharedApplication().keyWindow(), window);
}

TEST_F(Dialogs, AnswersCarryTheButtonsIndex) {
    std::vector<int> answers;
    const auto answer = [&](int index) { answers.push_back(index); };
    const auto alert =
        std::make_shared<UIAlertView>("Title", "Message", answer, "Cancel", std::vector<std::string>{"OK"});
    alert->show();
    step(1);
    tap({80, 480 / 2 + 30});  // the left one of two buttons at the box's foot
    step(1);
    const auto sheet =
        std::make_shared<UIActionSheet>("", answer, "Cancel", "Delete", std::vector<std::string>{"Open"});
    EXPECT_EQ(sheet->cancelButtonIndex(), 2);
    sheet->showInView(window);
    step(1);
    tap({160, 480 - 30});
    step(1);
    EXPECT_EQ(answers, (std::vector<int>{1, 2}));
    EXPECT_EQ(window->subviewCount(), 0);
}

TEST_F(Dialogs, AreAnsweredOnceThoughAFingerStillLiesOnAnotherButton) {
    std::vector<int> answers;
    const auto answer = [&](int index) { answers.push_back(index); };
    const std::vector<std::string> others{"OK"};
    const std::pair<CGPoint, std::function<void()>> questions[] = {
        {{80, 270},
         [&] { std::make_shared<UIAlertView>("Title", "Text", answer, "Cancel", others)->show(); }},
        {{160, 400},
         [&] { std::make_shared<UIActionSheet>("", answer, "Cancel", "", others)->showInView(window); }}};
    for (const auto& [ok, ask] : questions)
        for (const double pause : {0.0, 0.1, 1.0}) {
            ask();
            step(1);
            down(ok);
            EXPECT_TRUE(Display::main().pressKey("Escape"));
            step(pause);
            up(ok);
            step(1);
            EXPECT_EQ(std::exchange(answers, {}).size(), 1u) << pause;
        }
}

TEST_F(Dialogs, KeysAgreeToNoQuestionAndDoNothingBelowAnotherScreen) {
    std::vector<int> answers;
    const auto press = [](const char* key) { return Display::main().pressKey(key); };
    for (const bool isQuestion : {true, false}) {
        std::make_shared<UIAlertView>(
            "", "Delete all?", [&](int index) { answers.push_back(index); }, "Cancel",
            isQuestion ? std::vector<std::string>{"OK"} : std::vector<std::string>())
            ->show();
        step(2);
        const auto lock = std::make_shared<UIWindow>(CGRect(0, 0, 320, 480));
        lock->setWindowLevel(1e6);
        lock->makeKeyAndVisible();
        for (const char* key : {"Tab", "Return", "Escape"}) EXPECT_FALSE(press(key)) << key;
        lock->close();
        step(2);
        EXPECT_TRUE(press("Tab") && press("Return"));
        step(1);
        EXPECT_EQ(answers.empty(), isQuestion);
        EXPECT_EQ(press("Escape"), isQuestion);
        step(1);
        EXPECT_EQ(std::exchange(answers, {}), std::vector{0});
    }
}

TEST_F(Dialogs, SheetsStayNarrowInTheMiddleWhenTheDeviceTurns) {
    const auto screen = std::make_shared<UIView>(CGRect(0, 0, 1024, 400));
    window->addSubview(screen);
    std::make_shared<UIActionSheet>("", nullptr, "Cancel", "", std::vector<std::string>{"Open"})
        ->showInView(screen);
    step(1);
    const auto box = screen->subviewAt(0)->subviews().back();
    for (const auto& [size, x, width] : {std::tuple{CGSize(768, 700), 144, 480},
                                         {CGSize(320, 480), 0, 320},
                                         {CGSize(1024, 400), 272, 480}}) {
        screen->setFrame({{}, size});
        screen->layoutIfNeeded();
        EXPECT_EQ(box->frame().origin.x, x);
        EXPECT_EQ(box->frame().size.width, width);
        EXPECT_EQ(box->frame().bottom(), size.height);
    }
}

TEST_F(Dialogs, ShortMessagesGoByThemselves) {
    EXPECT_EQ(Toast::showInView("nobody sees it", nullptr), nullptr);
    const CGRect first = Toast::showInView("Saved", window)->frame();
    EXPECT_GE(Toast::showInView("Sent", window)->frame().origin.y, first.origin.y + first.size.height);
    step(1.4);
    EXPECT_EQ(window->subviewCount(), 2);
    step(0.2);
    EXPECT_EQ(window->subviewCount(), 0);
    const size_t before = windowCount();
    StatusBarNotice::show("stays", false);
    step(10);
    EXPECT_EQ(windowCount(), before + 1);
    StatusBarNotice::show("goes", true);
    EXPECT_EQ(windowCount(), before + 1) << "in place of the first";
    step(1.4);
    EXPECT_EQ(windowCount(), before + 1);
    step(0.2);
    EXPECT_EQ(windowCount(), before);
}

TEST_F(Dialogs, TheProgressBoxTakesTheTouchesUntilItIsHidden) {
    const auto below = add<UIView>({0, 20, 320, 460});
    const auto indicator = std::make_shared<ProgressIndicator>(window->bounds());
    window->addSubview(indicator);
    indicator->show(true);
    step(1);
    EXPECT_EQ(window->hitTest({10, 100}, nullptr), indicator) << "nothing below takes touches";
    indicator->hide(true);
    step(1);
    EXPECT_EQ(indicator->superview(), nullptr);
}

TEST_F(Dialogs, TheProgressBoxKeepsItsButtonOnTheScreen) {
    const auto indicator = ProgressIndicator::showInView(window, false);
    std::string text;
    for (int i = 0; i < 400; ++i) text += "word ";
    indicator->setLabelText(text);
    bool isCancelled = false;
    indicator->setCancelled([&] { isCancelled = true; }, ProgressIndicator::Cancel::ByButton);
    step(1);
    tap(indicator->subviews().back()->center());
    EXPECT_TRUE(isCancelled);
    indicator->hide(false);
}
