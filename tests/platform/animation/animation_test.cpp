#include "platform/animation/CAAnimation.h"
#include "platform/views/CALayer.h"
#include "support/TestScreen.h"

using Animation = TestScreen;

TEST_F(Animation, TheFrameCountsAtOnceAndTheDrawingFollows) {
    const auto box = add<UIView>({0, 100, 50, 50});
    box->setBackgroundColor(UIColor::redColor());
    int ends = 0;
    UIView::animateWithDuration(
        0.4, 0, UIViewAnimationOptionCurveLinear,
        [&] {
            box->setFrame({200, 100, 50, 50});
        },
        [&](bool finished) { ends += finished ? 1 : 100; });
    EXPECT_EQ(box->frame(), CGRect(200, 100, 50, 50));
    EXPECT_EQ(colorAt(25, 125), 0xFFFF0000);
    step(0.2);
    EXPECT_EQ(colorAt(125, 125), 0xFFFF0000) << "half way";
    EXPECT_EQ(colorAt(25, 125), 0xFF000000);
    step(0.199);
    EXPECT_EQ(ends, 0);
    step(0.001);
    EXPECT_EQ(ends, 1) << "exactly at its time";
    EXPECT_EQ(colorAt(225, 125), 0xFFFF0000);
    step(1);
    EXPECT_EQ(ends, 1);
}

TEST_F(Animation, AWindowFadesAllOver) {
    const auto shade = std::make_shared<UIWindow>(CGRect(0, 0, 320, 480));
    shade->setBackgroundColor(UIColor::whiteColor());
    shade->makeKeyAndVisible();
    step(0.1);
    UIView::animateWithDuration(0.4, [&] { shade->setAlpha(0); });
    step(0.1);
    const uint32_t early = colorAt(10, 300);
    step(0.2);
    EXPECT_GT(early, colorAt(10, 300));
    step(0.1);
    EXPECT_EQ(colorAt(10, 300), 0xFF000000);
    shade->close();
}

TEST_F(Animation, EveryEndComesOnce) {
    std::string ends;
    const auto end = [&ends](const char* name) {
        return [&ends, name](bool finished) { ends += std::string(name) + (finished ? "+ " : "- "); };
    };
    const auto removed = add<UIView>({0, 100, 50, 50});
    UIView::animateWithDuration(
        1, [&] { removed->setAlpha(0); }, end("removed"));
    removed->removeFromSuperview();
    EXPECT_EQ(ends, "") << "ends are the run loop's calls";
    step(0);
    EXPECT_EQ(ends, "removed- ");
    ends.clear();

    const auto moved = add<UIView>({0, 100, 50, 50}), parent = add<UIView>({0, 0, 320, 480});
    UIView::animateWithDuration(
        0.3, [&] { moved->setAlpha(0); }, end("moved"));
    parent->addSubview(moved);  // never off the screen
    UIView::animateWithDuration(
        0.2, [] {}, end("empty"));
    UIView::setAnimationsEnabled(false);
    UIView::animateWithDuration(
        0.2, [&] { parent->setAlpha(0.5); }, end("off"));
    UIView::setAnimationsEnabled(true);
    {
        auto dying = std::make_shared<UIView>(CGRect(0, 0, 10, 10));
        window->addSubview(dying);
        UIView::animateWithDuration(
            0.1,
            [&] {
                dying->setFrame({0, 0, 50, 50});
            },
            end("died"));
        dying->removeFromSuperview();
    }
    step(2);
    EXPECT_EQ(ends, "off+ died- empty+ moved+ ");
}

TEST_F(Animation, ALayersAnimationNeverChangesTheView) {
    struct Delegate : CAAnimationDelegate {
        void animationDidStart(CAAnimation&) override { heard += "start "; }
        void animationDidStop(CAAnimation&, bool finished) override {
            heard += finished ? "stop+ " : "stop- ";
        }
        std::string heard;
    };
    const auto box = add<UIView>({100, 100, 50, 50});
    box->setBackgroundColor(UIColor::redColor());
    const auto delegate = std::make_shared<Delegate>();
    const auto grow = [&] {
        auto animation = std::make_shared<CAKeyframeAnimation>("transform");
        animation->setDuration(0.6);
        animation->setValues(
            {CGAffineTransform::scale(1, 1), CGAffineTransform::scale(3, 3), CGAffineTransform::scale(1, 1)});
        animation->setDelegate(delegate);
        return animation;
    };
    box->layer()->addAnimation(grow(), "grow");
    step(0.3);
    EXPECT_EQ(colorAt(60, 60), 0xFFFF0000);
    EXPECT_EQ(box->frame(), CGRect(100, 100, 50, 50));
    step(0.3);
    EXPECT_EQ(colorAt(60, 60), 0xFF000000);
    EXPECT_EQ(delegate->heard, "start stop+ ");

    delegate->heard.clear();
    box->layer()->addAnimation(grow(), "grow");
    step(0.1);
    box->layer()->addAnimation(grow(), "grow");  // takes the place of the first
    step(0.1);
    EXPECT_EQ(delegate->heard, "start stop- start ");
    box->removeFromSuperview();
    step(2);
    EXPECT_EQ(delegate->heard, "start stop- start stop- ");
}

TEST_F(Animation, TransitionsLeadFromTheOldContentToTheNew) {
    const auto box = add<UIView>({0, 100, 200, 200});
    box->setBackgroundColor(UIColor::redColor());
    for (const unsigned option :
         {UIViewAnimationOptionTransitionCrossDissolve, UIViewAnimationOptionTransitionFlipFromLeft,
          UIViewAnimationOptionTransitionCurlUp}) {
        bool ended = false;
        UIView::transitionWithView(
            box, 0.4, option | UIViewAnimationOptionCurveLinear,
            [&] { box->setBackgroundColor(UIColor::blueColor()); }, [&](bool) { ended = true; });
        EXPECT_EQ(colorAt(100, 110), 0xFFFF0000) << option;
        if (option == UIViewAnimationOptionTransitionCrossDissolve) {
            step(0.2);
            EXPECT_NEAR(colorAt(100, 110) & 0xFF, 128, 3);
        }
        step(0.4);
        EXPECT_TRUE(ended);
        EXPECT_EQ(colorAt(100, 110), 0xFF0000FF) << option;
        box->setBackgroundColor(UIColor::redColor());
    }
}
