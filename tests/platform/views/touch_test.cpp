#include "platform/animation/CAAnimation.h"
#include "platform/controls/UIButton.h"
#include "platform/dialogs/ProgressIndicator.h"
#include "platform/dialogs/UIActionSheet.h"
#include "platform/dialogs/UIAlertView.h"
#include "platform/screens/UINavigationController.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/CALayer.h"
#include "platform/views/TouchDispatcher.h"
#include "platform/views/UIGestureRecognizer.h"
#include "support/TestScreen.h"

using Touch = TestScreen;

namespace {

std::string heard;

struct Listener : UIView {
    using UIView::UIView;
    void touchesBegan(const UITouchSet& touches, UIEvent&) override {
        heard += "began" + std::to_string(touches.front()->tapCount()) + " ";
    }
    void touchesMoved(const UITouchSet&, UIEvent&) override { heard += "moved "; }
    void touchesEnded(const UITouchSet&, UIEvent&) override { heard += "ended "; }
    void touchesCancelled(const UITouchSet&, UIEvent&) override { heard += "cancelled "; }
};

}  // namespace

TEST_F(Touch, TheFirstViewGetsAllPhases) {
    heard.clear();
    const auto view = add<Listener>({0, 100, 100, 100});
    down({50, 150});
    move({300, 400});
    up({300, 400});
    EXPECT_EQ(heard, "began1 moved ended ");

    heard.clear();
    step(1);
    tap({50, 150});
    step(0.1);
    tap({52, 150});
    step(1);
    tap({52, 150});
    EXPECT_EQ(heard, "began1 ended began2 ended began1 ended ");
}

TEST_F(Touch, AButtonReportsOnlyWhatEndsOnIt) {
    const auto button = add<UIButton>({100, 100, 80, 40});
    std::vector<unsigned> events;
    for (const unsigned event :
         {UIControlEventTouchDown, UIControlEventTouchUpInside, UIControlEventTouchCancel})
        button->addTarget(
            nullptr, [&events, event](UIControl&) { events.push_back(event); }, event);
    tap({120, 120});
    EXPECT_EQ(events, (std::vector<unsigned>{1, 64}));
    events.clear();
    down({120, 120});
    EXPECT_TRUE(button->isHighlighted());
    move({120, 300});
    EXPECT_FALSE(button->isHighlighted());
    up({120, 300});
    EXPECT_EQ(events, (std::vector<unsigned>{1}));
    events.clear();
    button->setEnabled(false);
    tap({120, 120});
    EXPECT_TRUE(events.empty());
}

TEST_F(Touch, AScrollViewThatDragsTakesTheTouchAway) {
    heard.clear();
    const auto scroller = add<UIScrollView>({0, 100, 320, 300});
    scroller->setContentSize({320, 1000});
    scroller->addSubview(std::make_shared<Listener>(CGRect(0, 0, 320, 1000)));
    down({100, 300});
    move({100, 295});
    move({100, 250});
    up({100, 250});
    EXPECT_EQ(heard, "began1 moved cancelled ");
    EXPECT_EQ(scroller->contentOffset().y, 50);
    scroller->setContentOffset({0, 0});
    heard.clear();
    drag({100, 300}, {200, 300});
    EXPECT_EQ(heard.rfind("began", 0), 0u);
    EXPECT_NE(heard.find("ended"), std::string::npos) << "it can't scroll sideways";
}

TEST_F(Touch, RecognisersTakeTouchesUnlessTheyOnlyWatch) {
    const auto view = add<Listener>({0, 100, 320, 200});
    struct : Weakable, UIGestureRecognizerDelegate {
        bool gestureRecognizerShouldReceiveTouch(UIGestureRecognizer&, UITouch&) override {
            heard += "asked ";
            return takes;
        }
        bool takes = false;
    } delegate;
    const auto recogniser =
        std::make_shared<UITapGestureRecognizer>(nullptr, [](UIGestureRecognizer&) { heard += "tap "; });
    recogniser->setDelegate(&delegate);
    window->addGestureRecognizer(recogniser);
    heard.clear();
    tap({50, 150});
    EXPECT_EQ(heard, "asked began1 ended ");
    delegate.takes = true;
    heard.clear();
    step(1);
    tap({50, 150});
    EXPECT_EQ(heard, "asked began1 tap cancelled ");
}

TEST_F(Touch, AnInnerSwipeGoesBeforeAnOuterPan) {
    const auto view = add<UIView>({0, 100, 320, 200});
    const auto swipe =
        std::make_shared<UISwipeGestureRecognizer>(nullptr, [](UIGestureRecognizer&) { heard += "swipe "; });
    swipe->setDirection(UISwipeGestureRecognizerDirection::Left);
    view->addGestureRecognizer(swipe);
    window->addGestureRecognizer(
        std::make_shared<UIPanGestureRecognizer>(nullptr, [](UIGestureRecognizer& pan) {
            if (pan.state() == UIGestureRecognizerState::Began) heard += "pan began ";
            if (pan.state() == UIGestureRecognizerState::Ended) heard += "pan ended ";
        }));
    for (const auto& [to, seconds, expected] : {std::tuple{CGPoint{100, 200}, 0.2, "swipe "},
                                                {CGPoint{250, 200}, 0.2, "pan began pan ended "},
                                                {CGPoint{100, 200}, 3.0, "pan began pan ended "}}) {
        heard.clear();
        drag({200, 200}, to, seconds);
        EXPECT_EQ(heard, expected);
    }
}

/// Whoever moves: what comes or goes gets no touches, nor does what lies under it, and both do right
/// afterwards.
TEST_F(Touch, WhatComesAndGoesGetsNone) {
    const auto screen = [] {
        const auto made = std::make_shared<UIViewController>();
        made->setView(std::make_shared<Listener>(CGRect(0, 0, 320, 460)));
        return made;
    };
    const auto root = screen();
    const auto navigation = std::make_shared<UINavigationController>(root);
    window->setRootViewController(navigation);
    const auto alert = std::make_shared<UIAlertView>("", "Text", nullptr, "OK");
    const auto sheet =
        std::make_shared<UIActionSheet>("", nullptr, "Cancel", "", std::vector<std::string>{"Open"});
    const auto progress = std::make_shared<ProgressIndicator>(window->bounds());
    const auto moved = std::make_shared<Listener>(CGRect(100, 200, 100, 100));
    const std::tuple<const char*, double, std::function<void()>> changes[] = {
        {"a screen is pushed", 0.35, [&] { navigation->pushViewController(screen(), true); }},
        {"it is popped", 0.35, [&] { navigation->popViewControllerAnimated(true); }},
        {"one is presented", 0.4, [&] { root->presentViewController(screen(), true); }},
        {"it is dismissed", 0.4, [&] { root->dismissViewControllerAnimated(true); }},
        {"an alert goes", 0.2,
         [&] {
             alert->show();
             step(1);
             alert->dismissWithClickedButtonIndex(0, true);
         }},
        {"a sheet goes", 0.3,
         [&] {
             sheet->showInView(window);
             step(1);
             sheet->dismissWithClickedButtonIndex(0, true);
         }},
        {"a progress box goes", 0.3,
         [&] {
             window->addSubview(progress);
             progress->hide(true);
         }},
        {"a view flies off", 0.5,
         [&] {
             window->addSubview(moved);
             UIView::animateWithDuration(
                 0.5,
                 [&] {
                     moved->setFrame({400, 200, 100, 100});
                 },
                 [&](bool) { moved->removeFromSuperview(); });
         }},
        {"a page is exchanged", 0.4,
         [&] {
             UIView::transitionWithView(navigation->view(), 0.4, 0, [&] { moved->setAlpha(0.5); });
             UIView::animateWithDuration(0.4, [&] { root->view()->setAlpha(0.9); });
         }},
    };
    for (const auto& [name, length, change] : changes) {
        step(2);
        heard.clear();
        change();
        for (const double when : {0.02, 0.1, length - 0.03}) {
            step(when - (when > 0.02 ? when > 0.1 ? 0.1 : 0.02 : 0));
            tap({150, 250});
        }
        EXPECT_EQ(heard, "") << name;
        step(0.04);
        tap({190, 250});  // so far away that it is no second tap
        EXPECT_EQ(heard, "began1 ended ") << "after that " << name;
    }
}

TEST_F(Touch, ADoubleClickEndsWithTheScreenThatItHit) {
    const auto screen = std::make_shared<UIViewController>(), other = std::make_shared<UIViewController>();
    for (const auto& one : {screen, other}) one->setView(std::make_shared<Listener>(CGRect(0, 0, 320, 460)));
    window->setRootViewController(screen);
    for (const auto& [next, place, heardAfter] :
         {std::tuple{screen, CGPoint(150, 250), "began1 ended began2 ended "},
          {other, CGPoint(150, 250), "began1 ended "},
          {screen, CGPoint(150, 100), "began1 ended began1 ended "}}) {
        step(2);
        heard.clear();
        tap({150, 250});
        window->setRootViewController(next);
        step(0.1);
        tap(place);
        EXPECT_EQ(heard, heardAfter);
    }
    // A desktop may give slow hands more time. On the same screen both are taps of their own.
    TouchDispatcher::longestDoubleClick = 0.8;
    for (const auto& [next, heardAfter] :
         {std::pair{screen, "began1 ended began1 ended "}, {other, "began1 ended "}}) {
        step(2);
        heard.clear();
        tap({150, 250});
        window->setRootViewController(next);
        step(0.6);
        tap({150, 250});
        EXPECT_EQ(heard, heardAfter);
    }
    TouchDispatcher::longestDoubleClick = 0;
}

TEST_F(Touch, AFingerDoesNothingMoreOnAScreenThatWasCovered) {
    const auto screen = [] {
        const auto made = std::make_shared<UIViewController>();
        made->setView(std::make_shared<Listener>(CGRect(0, 0, 320, 460)));
        made->view()->addGestureRecognizer(std::make_shared<UILongPressGestureRecognizer>(
            nullptr, [](UIGestureRecognizer&) { heard += "long "; }));
        return made;
    };
    const auto first = std::make_shared<UINavigationController>(screen());
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"another page", [&] { first->pushViewController(screen(), false); }},
        {"another app", [&] { window->setRootViewController(screen()); }},
    };
    for (const auto& [name, change] : changes) {
        window->setRootViewController(first);
        step(2);
        heard.clear();
        down({150, 250});
        change();
        step(2);
        up({150, 250});
        EXPECT_EQ(heard, "began1 cancelled ") << name;

        struct Paper : UIControl {
            bool holdsDrag() const override { return true; }
        };
        const auto paper = std::make_shared<Paper>();
        paper->setFrame({0, 0, 320, 460});
        bool isDrawn = false;
        paper->addTarget(
            nullptr, [&](UIControl&) { isDrawn = true; }, UIControlEventTouchUpInside);
        window->setRootViewController(first);
        step(2);
        first->topViewController()->view()->addSubview(paper);
        down({150, 250});
        move({150, 300});
        change();
        step(2);
        up({150, 250});  // where the circle began
        EXPECT_TRUE(isDrawn) << name << ": what is drawn stays";
    }
}

TEST_F(Touch, ASecondTapThatWaitedForABusyClientIsStillOne) {
    constexpr double BegunAnew = -4294967;  // the window system's clock
    for (const auto& [later, heardAfter] :
         {std::pair{0.1, ""}, {1.0, "began1 ended "}, {BegunAnew, "began1 ended "}}) {
        step(2);
        const auto first = add<UIView>({100, 200, 100, 100});
        const auto touchAfter = [start = RunLoop::main().now()](double seconds) {
            for (const auto phase : {UITouchPhase::Began, UITouchPhase::Ended})
                Display::main().touch(phase, {150, 250}, 0, start + seconds);
        };
        touchAfter(0);
        first->removeFromSuperview();
        const auto second = add<Listener>({100, 200, 100, 100});
        step(3);  // all that the first tap has started
        heard.clear();
        touchAfter(later);
        EXPECT_EQ(heard, heardAfter);
        second->removeFromSuperview();
    }
}

TEST_F(Touch, ASecondTapDuringALongAnswerDoesntReachWhatThatBrings) {
    struct Slow : UIView {
        using UIView::UIView;
        void touchesEnded(const UITouchSet&, UIEvent&) override {
            step(1);
            removeFromSuperview();
        }
    };
    for (const auto& [later, heardAfter] : {std::pair{0.6, ""}, {1.5, "began1 ended "}}) {
        step(2);
        const auto below = add<Listener>({100, 200, 100, 100});
        add<Slow>({100, 200, 100, 100});
        heard.clear();
        const double start = RunLoop::main().now();
        for (const double time : {start, start + later})
            for (const auto phase : {UITouchPhase::Began, UITouchPhase::Ended})
                Display::main().touch(phase, {150, 250}, 0, time);
        EXPECT_EQ(heard, heardAfter);
        below->removeFromSuperview();
    }
}

TEST_F(Touch, WhatOnlyGlowsScrollsOrTurnsForEverGoesOnTakingThem) {
    const auto below = add<Listener>({0, 100, 320, 300});
    const auto view = std::make_shared<Listener>(CGRect(100, 50, 100, 100));
    below->addSubview(view);
    const auto above = add<UIView>({0, 100, 320, 300});
    above->setUserInteractionEnabled(false);
    const auto pages = add<UIScrollView>({0, 250, 320, 150}), page = std::make_shared<UIScrollView>();
    page->setFrame({0, -150, 320, 150});
    pages->addSubview(page);
    const auto turn = std::make_shared<CABasicAnimation>("transform.rotation", 0.0, 6.28);
    turn->setRepeatCount(1e9);
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"glows",
         [&] { UIView::animateWithDuration(1, [&] { view->setBackgroundColor(UIColor::redColor()); }); }},
        {"scrolls", [&] { UIView::animateWithDuration(1, [&] {
                              view->setBounds({{0, 50}, {100, 100}});
                          }); }},
        {"turns", [&] { view->layer()->addAnimation(turn); }},
        {"is covered by what takes none",
         [&] { UIView::animateWithDuration(1, [&] { above->setAlpha(0.2); }); }},
        {"lies above pages of which one slides down",
         [&] { UIView::animateWithDuration(1, [&] { page->setFrame(pages->bounds()); }); }},
        {"covers what moves",
         [&] { UIView::animateWithDuration(1, [&] { window->subviewAt(0)->setAlpha(1); }); }},
    };
    for (const auto& [name, change] : changes) {
        step(2);
        heard.clear();
        change();
        step(0.1);
        tap({150, 200});
        EXPECT_EQ(heard, "began1 ended ") << name;
    }
}
