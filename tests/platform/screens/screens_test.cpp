#include "platform/controls/UIButton.h"
#include "platform/screens/UINavigationController.h"
#include "support/TestScreen.h"

namespace {

std::string heard;

struct Screen : UIViewController {
    explicit Screen(const std::string& name) : name(name) {}
    void viewDidLoad() override { say("load"); }
    void viewWillAppear(bool) override { say("comes"); }
    void viewDidAppear(bool) override { say("here"); }
    void viewWillDisappear(bool) override { say("goes"); }
    void viewDidDisappear(bool) override { say("gone"); }
    void willRotateToInterfaceOrientation(UIInterfaceOrientation to, double) override {
        say("turns to " + std::to_string(to));
    }
    void didRotateFromInterfaceOrientation(UIInterfaceOrientation) override { say("turned"); }
    unsigned supportedInterfaceOrientations() override { return mask; }
    void say(const std::string& word) { heard += name + " " + word + ", "; }
    std::string name;
    unsigned mask = UIInterfaceOrientationMaskAll;
};

std::string take() {
    return std::exchange(heard, {});
}

}  // namespace

class Screens : public TestScreen {
  protected:
    Screens() : a(std::make_shared<Screen>("a")), b(std::make_shared<Screen>("b")) {
        navigation = std::make_shared<UINavigationController>(a);
        heard.clear();
    }
    ~Screens() override { window->setRootViewController(nullptr); }
    std::shared_ptr<Screen> a, b;
    std::shared_ptr<UINavigationController> navigation;
};

TEST_F(Screens, ComeAndGoInOrder) {
    EXPECT_EQ(take(), "") << "a view is made when it is first used";
    window->setRootViewController(navigation);
    EXPECT_EQ(take(), "a load, a comes, a here, ");
    navigation->pushViewController(b, true);
    EXPECT_EQ(take(), "a goes, b load, b comes, ");
    step(0.5);
    EXPECT_EQ(take(), "a gone, b here, ");
    EXPECT_EQ(a->view()->window(), nullptr);
    EXPECT_EQ(navigation->popViewControllerAnimated(false), b);
    EXPECT_EQ(take(), "b goes, a comes, b gone, a here, ");
    EXPECT_EQ(navigation->popViewControllerAnimated(false), nullptr) << "the root stays";

    bool done = false;
    a->presentViewController(b, true, [&] { done = true; });
    EXPECT_EQ(navigation->topmostPresentedViewController(), b);
    EXPECT_FALSE(done);
    step(1);
    EXPECT_TRUE(done);
    EXPECT_EQ(take(), "a goes, b comes, a gone, b here, ");
    b->dismissViewControllerAnimated(false);
    EXPECT_EQ(take(), "b goes, a comes, b gone, a here, ");
    EXPECT_EQ(b->view()->superview(), nullptr);
}

TEST_F(Screens, OneThatIsPushedElsewhereLeavesWhereItLay) {
    navigation->pushViewController(b, false);
    const auto other = std::make_shared<UINavigationController>(std::make_shared<Screen>("c"));
    window->setRootViewController(other);
    other->pushViewController(b, false);
    EXPECT_EQ(b->navigationController(), other.get());
    window->setRootViewController(navigation);
    EXPECT_EQ(navigation->topViewController(), a);
    EXPECT_NE(a->view()->window(), nullptr);

    navigation->pushViewController(b, false);
    navigation->pushViewController(std::make_shared<Screen>("d"), false);
    for (int times = 0; times < 2; ++times) navigation->pushViewController(b, false);
    EXPECT_EQ(navigation->viewControllers().size(), 3u);
    EXPECT_EQ(b->navigationController(), navigation.get());
    EXPECT_NE(b->view()->window(), nullptr);
}

TEST_F(Screens, LeaveTheStatusBarFreeAndTurnWhenTheTopScreenBearsIt) {
    window->setRootViewController(navigation);
    navigation->setNavigationBarHidden(true);
    EXPECT_EQ(navigation->view()->frame(), CGRect(0, 20, 320, 460));
    EXPECT_EQ(a->view()->bounds().size, CGSize(320, 460));
    take();
    a->mask = UIInterfaceOrientationMaskPortrait;
    Display::main().setOrientation(UIDeviceOrientationLandscapeLeft);
    EXPECT_EQ(Display::main().size(), CGSize(320, 480));
    Display::main().setOrientation(UIDeviceOrientationPortrait);
    a->mask = UIInterfaceOrientationMaskAll;
    Display::main().setOrientation(UIDeviceOrientationLandscapeLeft);
    EXPECT_EQ(take(), "a turns to 3, a turned, ");
    EXPECT_EQ(Display::main().size(), CGSize(480, 320));
    EXPECT_EQ(a->view()->bounds().size, CGSize(480, 300));
    UIApplication::sharedApplication().setStatusBarHidden(true);
    EXPECT_EQ(a->view()->bounds().size, CGSize(480, 320));
    UIApplication::sharedApplication().setStatusBarHidden(false);
    b->mask = UIInterfaceOrientationMaskPortrait;
    a->presentViewController(b, false);
    EXPECT_EQ(Display::main().size(), CGSize(320, 480))
        << "a screen that bears only one way turns the others";
    b->dismissViewControllerAnimated(false);
    EXPECT_EQ(Display::main().size(), CGSize(480, 320));
}

TEST_F(Screens, WhatIsPresentedIsCoveredTogetherWithTheScreenBelowAndComesBackWithIt) {
    const auto c = std::make_shared<Screen>("c");
    window->setRootViewController(navigation);
    a->presentViewController(b, false);
    const auto isSeen = [&] { return b->view()->window() != nullptr; };
    window->setRootViewController(c);
    EXPECT_FALSE(isSeen()) << "another app";
    window->setRootViewController(navigation);
    EXPECT_TRUE(isSeen());
    for (const bool animated : {false, true}) {
        navigation->pushViewController(c, animated);
        step(1);
        EXPECT_FALSE(isSeen()) << "another page of the same one";
        EXPECT_NE(c->view()->window(), nullptr);
        navigation->popViewControllerAnimated(animated);
        step(1);
        EXPECT_TRUE(isSeen());
        EXPECT_EQ(navigation->topmostPresentedViewController(), b);
    }
    navigation->pushViewController(c, false);
    b->dismissViewControllerAnimated(true);
    step(1);
    navigation->popViewControllerAnimated(false);
    EXPECT_FALSE(isSeen()) << "closed meanwhile";
    take();
    a->presentViewController(b, false);
    EXPECT_EQ(take(), "a goes, b comes, a gone, b here, ");
    b->dismissViewControllerAnimated(false);

    navigation->pushViewController(c, false);
    c->presentViewController(b, false);
    take();
    navigation->popViewControllerAnimated(false);
    EXPECT_EQ(take(), "") << "the one that comes up below isn't seen yet";
    b->dismissViewControllerAnimated(false);
    EXPECT_EQ(take(), "b goes, a comes, b gone, a here, ");
}

TEST_F(Screens, OneThatStillLeavesKeepsNoOtherFromComing) {
    const auto c = std::make_shared<Screen>("c"), d = std::make_shared<Screen>("d");
    window->setRootViewController(navigation);
    a->presentViewController(b, false);
    for (const bool animated : {false, true}) {
        navigation->pushViewController(c, false);
        c->presentViewController(d, false);
        d->dismissViewControllerAnimated(true);
        navigation->popViewControllerAnimated(animated);
        step(1);
        EXPECT_NE(b->view()->window(), nullptr) << "it lay over the page that comes back";
    }
    for (const double shown : {1.0, 0.2}) {
        SCOPED_TRACE(shown);  // the second one is closed while it still comes in
        if (!b->presentingViewController()) a->presentViewController(b, true);
        step(shown);
        b->dismissViewControllerAnimated(true);
        step(0.3);
        a->presentViewController(d, true);
        step(1);
        EXPECT_EQ(navigation->topmostPresentedViewController(), d);
        EXPECT_NE(d->view()->window(), nullptr);
        d->dismissViewControllerAnimated(false);
    }
}
