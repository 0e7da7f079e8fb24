#include "platform/controls/UIButton.h"
#include "platform/scroll/UIScrollView.h"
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
