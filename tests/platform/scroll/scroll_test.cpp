#include "platform/scroll/UIScrollView.h"
#include "platform/views/UIGestureRecognizer.h"
#include "support/TestScreen.h"

namespace {

struct Log : Weakable, UIScrollViewDelegate {
    void add(const std::string& word) {
        if (words.size() < word.size() || words.compare(words.size() - word.size(), word.size(), word) != 0)
            words += word;
    }
    void scrollViewDidScroll(UIScrollView&) override { add("scroll "); }  // one word for a run of them
    void scrollViewWillBeginDragging(UIScrollView&) override { add("drag "); }
    void scrollViewDidEndDragging(UIScrollView&, bool goesOn) override {
        add(goesOn ? "lifted+ " : "lifted- ");
    }
    void scrollViewWillBeginDecelerating(UIScrollView&) override { add("runs "); }
    void scrollViewDidEndDecelerating(UIScrollView&) override { add("rests "); }
    void scrollViewDidEndScrollingAnimation(UIScrollView&) override { words += "animated "; }
    std::string take() { return std::exchange(words, {}); }
    std::string words;
};

class Scrolling : public TestScreen {
  protected:
    Scrolling() {
        view = add<UIScrollView>({0, 80, 320, 400});
        view->setContentSize({320, 2000});
        view->setDelegate(&log);
    }
    Log log;
    std::shared_ptr<UIScrollView> view;
};

}  // namespace

TEST_F(Scrolling, TellsADragAndTheRunAfterItInOrder) {
    drag({100, 400}, {100, 200});
    EXPECT_EQ(view->contentOffset().y, 200) << "the content follows the finger";
    EXPECT_TRUE(view->isDecelerating());
    EXPECT_EQ(log.take(), "drag scroll lifted+ runs ");
    step(5);
    EXPECT_GT(view->contentOffset().y, 400);
    EXPECT_FALSE(view->isDecelerating());
    EXPECT_EQ(log.take(), "scroll rests ");

    // Slow to the end, and past the edge.
    drag({100, 300}, {100, 280}, 2);
    EXPECT_EQ(log.take(), "drag scroll lifted- ");
    view->setContentOffset({0, 0});
    EXPECT_EQ(log.take(), "scroll ");
    drag({100, 200}, {100, 300}, 2);
    EXPECT_LT(view->contentOffset().y, -20);
    step(2);
    EXPECT_EQ(view->contentOffset().y, 0);
    EXPECT_EQ(log.take(), "drag scroll lifted+ runs scroll rests ");
}

TEST_F(Scrolling, ATapThatSlipsOrAShortSlowDragThrowsNothing) {
    for (const double seconds : {0.08, 0.2}) {
        view->setContentOffset({0, 500});
        drag({100, 300}, {100, 288}, seconds);
        step(5);
        EXPECT_GE(view->contentOffset().y, 512);
        EXPECT_LT(view->contentOffset().y, 600) << seconds;
    }
}

TEST_F(Scrolling, ADragThatWaitedForABusyClientThrowsNoFurther) {
    const auto restAfter = [&](int moves, double seconds, bool waits) {
        view->setContentOffset({0, 500});
        const double start = RunLoop::main().now();
        const auto touch = [&](UITouchPhase phase, double part) {
            Display::main().touch(phase, {100, 300 - 60 * part}, 0, start + seconds * part);
        };
        touch(UITouchPhase::Began, 0);
        for (int move = 1; move <= moves; ++move) {
            if (!waits) step(seconds / moves);
            touch(UITouchPhase::Moved, double(move) / moves);
        }
        touch(UITouchPhase::Ended, 1);
        step(5);
        return view->contentOffset().y;
    };
    for (const double seconds : {0.06, 0.3, 1.0})
        EXPECT_NEAR(restAfter(10, seconds, true), restAfter(10, seconds, false), 1) << seconds;
    // Of several moves the window system may have kept the last one only, or the time when they were read.
    EXPECT_NEAR(restAfter(1, 0.3, true), 560, 1);
    EXPECT_NEAR(restAfter(10, 0.002, true), 560, 1);
    EXPECT_NEAR(restAfter(60, 0.06, false), restAfter(10, 0.06, false), 5) << "a quick mouse";
}

TEST_F(Scrolling, ASwipeThatWaitedForABusyClientTurnsThePage) {
    view->setPagingEnabled(true);
    view->setContentSize({960, 400});
    const double start = RunLoop::main().now();
    Display::main().touch(UITouchPhase::Began, {250, 300}, 0, start);
    Display::main().touch(UITouchPhase::Moved, {150, 300}, 0, start + 0.2);
    Display::main().touch(UITouchPhase::Ended, {150, 300}, 0, start + 0.21);
    step(2);
    EXPECT_EQ(view->contentOffset(), (CGPoint{320, 0}));
}

TEST_F(Scrolling, AnAnimatedOffsetAlwaysEnds) {
    view->setContentOffset({0, 500}, true);
    step(0.15);
    EXPECT_GT(view->contentOffset().y, 0);
    EXPECT_LT(view->contentOffset().y, 500);
    step(0.15);
    EXPECT_EQ(view->contentOffset().y, 500);
    EXPECT_EQ(log.take(), "scroll animated ");
    view->setContentOffset({0, 500}, true);
    step(0.01);
    EXPECT_EQ(log.take(), "animated ") << "without any way to go";
    view->setContentOffset({0, 900}, true);
    step(0.1);
    view->setContentOffset({0, 100}, true);
    step(1);
    EXPECT_EQ(log.take(), "scroll animated scroll animated ") << "the first was interrupted";
}

TEST_F(Scrolling, ATapLeavesWhatTheProgramMovesAlone) {
    view->setContentOffset({0, 500}, true);
    step(0.1);
    tap({100, 200});
    step(1);
    EXPECT_EQ(view->contentOffset().y, 500);
    view->setContentOffset({0, 0}, true);
    step(0.1);
    drag({100, 300}, {100, 150}, 0.05);
    step(1);
    EXPECT_GT(view->contentOffset().y, 100) << "a drag takes it over";
}

TEST_F(Scrolling, AFingerStopsWhatRunsAndTheWheelEndsLikeARun) {
    drag({100, 400}, {100, 200});
    step(0.2);
    log.take();
    const CGFloat at = view->contentOffset().y;
    tap({100, 200});
    step(1);
    EXPECT_EQ(view->contentOffset().y, at);
    EXPECT_EQ(log.take(), "rests ");
    Display::main().wheel({100, 200}, {0, 40});
    Display::main().wheel({100, 200}, {0, 40});
    EXPECT_EQ(view->contentOffset().y, at + 80);
    step(1);
    EXPECT_EQ(log.take(), "runs scroll rests ");
}

TEST_F(Scrolling, WhatHardlyMovesAnyMoreCanBeTapped) {
    int taps = 0;
    view->addGestureRecognizer(
        std::make_shared<UITapGestureRecognizer>(nullptr, [&taps](UIGestureRecognizer&) { ++taps; }));
    view->setContentSize({320, 9000});
    for (const auto& [pause, counted] : {std::pair(0.2, 0), {1.9, 1}}) {
        drag({100, 400}, {100, 200});
        step(pause);
        EXPECT_TRUE(view->isDecelerating());
        tap({100, 200});
        EXPECT_EQ(taps, counted);
        EXPECT_FALSE(view->isDecelerating());
    }

    // What an edge pulls back goes on under an impatient finger.
    view->setContentOffset({});
    drag({100, 200}, {100, 400});
    taps = 0;
    for (int i = 0; i < 5; ++i) {
        step(0.2);
        tap({100, 200});
    }
    EXPECT_GE(taps, 2);
    step(1);
    EXPECT_EQ(view->contentOffset().y, 0);
}

TEST_F(Scrolling, PagesTurnOneByOneAndTheOuterViewTakesTheOtherDirection) {
    const auto pager = add<UIScrollView>({0, 80, 320, 400});
    pager->setContentSize({960, 400});
    pager->setPagingEnabled(true);
    pager->addSubview(view);
    view->setFrame({0, 0, 320, 400});
    for (const CGPoint way : {CGPoint(0, 20), CGPoint(3, 2)}) Display::main().wheel({100, 200}, way);
    step(1);
    EXPECT_EQ(pager->contentOffset(), CGPoint()) << "two fingers scroll down, though not straight";
    Display::main().wheel({100, 200}, {3, 0});
    step(1);
    EXPECT_EQ(pager->contentOffset(), (CGPoint{320, 0}));
    pager->setContentOffset({});
    view->setContentOffset({});
    drag({300, 200}, {150, 210});
    step(1);
    EXPECT_EQ(pager->contentOffset(), (CGPoint{320, 0}));
    EXPECT_EQ(view->contentOffset().y, 0);
    drag({200, 200}, {150, 200}, 2);
    step(1);
    EXPECT_EQ(pager->contentOffset(), (CGPoint{320, 0})) << "not far enough";
    drag({50, 200}, {200, 200});
    step(1);
    drag({50, 200}, {60, 100});
    EXPECT_EQ(pager->contentOffset(), (CGPoint{0, 0}));
    EXPECT_EQ(view->contentOffset().y, 100);
}

TEST_F(Scrolling, WhatIsThrownBackOverAnEdgeRestsAtAPageOrRowToo) {
    struct Rows : UIScrollView {
        using UIScrollView::setRestingStep;
        using UIScrollView::UIScrollView;
    };
    const struct {
        bool hasPages;
        CGPoint outwards, inwards;
        double step;
    } cases[] = {{true, {1, 0}, {-1, 0}, 320}, {false, {0, 1}, {0, -1}, 40}};
    for (const auto& [hasPages, outwards, inwards, step_] : cases)
        for (double way = 10; way < 120; way += 10) {
            const auto scroller = add<Rows>({0, 80, 320, 400});
            scroller->setContentSize(hasPages ? CGSize(960, 400) : CGSize(320, 2000));
            hasPages ? scroller->setPagingEnabled(true) : scroller->setRestingStep(40);
            drag({100, 200}, {100 + 90 * outwards.x, 200 + 90 * outwards.y});
            drag({200, 200}, {200 + way * inwards.x, 200 + way * inwards.y});
            step(3);
            const CGPoint rest = scroller->contentOffset();
            EXPECT_EQ(std::fmod(rest.x + rest.y, step_), 0) << hasPages << " " << way;
            scroller->removeFromSuperview();
        }
}

TEST_F(Scrolling, TheWheelLeavesToAFingerWhatItHolds) {
    Display::main().touch(UITouchPhase::Began, {100, 200});
    for (int y = 200; y <= 280; y += 20) Display::main().touch(UITouchPhase::Moved, {100, CGFloat(y)});
    const CGPoint pulled = view->contentOffset();
    EXPECT_LT(pulled.y, 0);
    Display::main().wheel({100, 200}, {0, 20});
    EXPECT_EQ(view->contentOffset(), pulled);
    Display::main().touch(UITouchPhase::Ended, {100, 280});
    step(2);
    EXPECT_EQ(view->contentOffset().y, 0);
}

TEST_F(Scrolling, TwoFingersScrollAsOneDoes) {
    view->setContentOffset({0, 500});
    const auto touch = [](UITouchPhase phase, double y, int finger) {
        Display::main().touch(phase, {100, y}, finger);
    };
    for (const int finger : {1, 2}) touch(UITouchPhase::Began, 200 + 100 * finger, finger);
    for (int way = 20; way <= 100; way += 20) {
        for (const int finger : {1, 2}) {
            touch(UITouchPhase::Moved, 200 + 100 * finger - way, finger);
            step(0.01);
        }
        EXPECT_EQ(view->contentOffset().y, 500 + way);
    }
    touch(UITouchPhase::Ended, 200, 1);
    touch(UITouchPhase::Moved, 250, 2);
    EXPECT_GT(view->contentOffset().y, 600) << "the other one goes on";
    touch(UITouchPhase::Ended, 250, 2);
    step(5);
    EXPECT_GT(view->contentOffset().y, 600);
}

TEST_F(Scrolling, ADragEndsWithItsFingerThoughThatLiftsWhileItsBeginIsTold) {
    struct Asking : Log {  // the user, which lets the loop run
        void scrollViewWillBeginDragging(UIScrollView&) override {
            Display::main().touch(UITouchPhase::Ended, {100, 200}, 1);
        }
    } asking;
    view->setDelegate(&asking);
    Display::main().touch(UITouchPhase::Began, {100, 300}, 1);
    Display::main().touch(UITouchPhase::Moved, {100, 200}, 1);
    view->setDelegate(&log);
    const CGFloat at = view->contentOffset().y;
    drag({100, 400}, {100, 300});
    EXPECT_GT(view->contentOffset().y, at);
}

TEST_F(Scrolling, TwoFingersAndTheWheelZoomAboutTheirPlace) {
    struct Zoomed : Log {
        std::shared_ptr<UIView> picture;
        std::shared_ptr<UIView> viewForZoomingInScrollView(UIScrollView&) override { return picture; }
        void scrollViewDidEndZooming(UIScrollView&, CGFloat) override { words += "zoomed "; }
    } zoomed;
    struct Inner : UIView {
        using UIView::UIView;
        void touchesBegan(const UITouchSet&, UIEvent&) override { heard += "began "; }
        void touchesCancelled(const UITouchSet&, UIEvent&) override { heard += "cancelled "; }
        void touchesEnded(const UITouchSet&, UIEvent&) override { heard += "ended "; }
        std::string heard;
    };
    const auto picture = std::make_shared<Inner>(CGRect(0, 0, 320, 400));
    zoomed.picture = picture;
    view->setContentSize({320, 400});
    view->addSubview(picture);
    view->setDelegate(&zoomed);
    view->setMaximumZoomScale(4);
    const auto fingers = [](UITouchPhase phase, CGPoint one, CGPoint other) {
        Display::main().touch(phase, one, 1);
        Display::main().touch(phase, other, 2);
    };
    fingers(UITouchPhase::Began, {100, 280}, {200, 280});
    EXPECT_TRUE(view->isZooming());
    fingers(UITouchPhase::Moved, {50, 280}, {250, 280});
    EXPECT_NEAR(view->zoomScale(), 2, 1e-9);
    EXPECT_EQ(view->contentSize(), (CGSize{640, 800}));
    EXPECT_NEAR(picture->convertPointFromView({150, 280}, nullptr).x, 150, 1e-6)
        << "it stays under the fingers";
    EXPECT_NEAR(picture->convertPointFromView({150, 280}, nullptr).y, 200, 1e-6);
    fingers(UITouchPhase::Ended, {50, 280}, {250, 280});
    EXPECT_EQ(picture->heard, "began cancelled ");
    EXPECT_EQ(zoomed.take(), "scroll zoomed ");

    Display::main().zoom({150, 280}, 10);
    EXPECT_EQ(view->zoomScale(), 4) << "not beyond the limit";
    EXPECT_NEAR(picture->convertPointFromView({150, 280}, nullptr).y, 200, 1e-6);
    view->setZoomScale(1);
    EXPECT_EQ(picture->frame(), CGRect(0, 0, 320, 400));
    EXPECT_EQ(view->contentOffset(), CGPoint());
}

/// Whatever moves the content and whatever becomes of it meanwhile: in the end all of it can be seen.
TEST_F(Scrolling, WhatMovesEndsWithinTheContentHoweverThatChanges) {
    const std::pair<const char*, std::function<void()>> moves[] = {
        {"springs back at the end",
         [&] {
             view->setContentOffset({0, 1600});
             drag({100, 400}, {100, 200}, 2);
         }},
        {"springs back at the top",
         [&] {
             drag({100, 200}, {100, 400}, 2);
         }},
        {"runs on",
         [&] {
             drag({100, 400}, {100, 100});
         }},
        {"runs back",
         [&] {
             view->setContentOffset({0, 1600});
             drag({100, 100}, {100, 400});
         }},
        {"runs sideways at the end",
         [&] {
             view->setContentSize({2000, 2000});
             view->setContentOffset({0, 1600});
             drag({300, 200}, {100, 200});
         }},
        {"goes where the program says",
         [&] {
             view->setContentOffset({0, 1500}, true);
         }},
        {"is turned by the wheel",
         [&] {
             Display::main().wheel({100, 200}, {0, 900});
         }},
        {"is under the finger",
         [&] {
             view->setContentOffset({0, 1600});
             down({100, 400});
             move({100, 300});
         }},
        {"is stopped by a finger",
         [&] {
             view->setContentOffset({0, 1600});
             drag({100, 400}, {100, 200}, 2);
             down({100, 300});
         }},
    };
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"shrinks",
         [&] {
             view->setContentSize({320, 700});
         }},
        {"fits",
         [&] {
             view->setContentSize({320, 100});
         }},
        {"goes", [&] { view->setContentSize({}); }},
        {"grows",
         [&] {
             view->setContentSize({320, 9000});
         }},
        {"gets room above",
         [&] {
             view->setContentInset({50, 0, 0, 0});
         }},
        {"loses its first lines",
         [&] {
             view->setContentInset({-50, 0, 0, 0});
         }},
        {"is seen through a larger opening",
         [&] {
             view->setFrame({0, 0, 320, 480});
         }},
    };
    for (const auto& [way, begin] : moves)
        for (const auto& [change, apply] : changes)
            for (const double when : {0.02, 0.1, 0.4}) {
                view->setContentInset({50, 0, 0, 0});
                view->setFrame({0, 80, 320, 400});
                view->setContentSize({320, 2000});
                view->setContentOffset({0, 0});
                begin();
                step(when);
                apply();
                step(0.1);
                up({100, 300});
                step(5);
                const CGFloat least = -view->contentInset().top;
                EXPECT_GE(view->contentOffset().y, least) << way << ", " << change << " after " << when;
                EXPECT_LE(view->contentOffset().y,
                          std::max(least, view->contentSize().height - view->bounds().size.height))
                    << way << ", " << change << " after " << when;
                EXPECT_LE(view->contentOffset().x,
                          std::max(0.0, view->contentSize().width - view->bounds().size.width))
                    << way << ", " << change << " after " << when;
            }
}

TEST_F(Scrolling, WhatIsSeenStaysWhereItIsWhenMoreComesBeforeIt) {
    view->setContentOffset({0, 500});
    drag({100, 400}, {100, 200});
    step(0.05);
    const CGFloat before = view->contentOffset().y;
    view->changeContent({320, 2300}, {}, {0, 300});
    EXPECT_EQ(view->contentOffset().y, before + 300);
    EXPECT_TRUE(view->isDecelerating()) << "the run goes on";
    step(5);
    view->changeContent({320, 2000}, {}, {0, -300});
    EXPECT_GT(view->contentOffset().y, before);
}

TEST_F(Scrolling, ContentThatIsBuiltAnewComesBackToWhereItWasUnlessItIsScrolledMeanwhile) {
    const auto rebuild = [&](const std::function<void()>& meanwhile) {
        UIScrollView::beginRebuilding();
        for (const CGFloat height : {0, 100, 700}) view->setContentSize({320, height});
        meanwhile();
        view->setContentSize({320, 2000});
        UIScrollView::endRebuilding();
        return view->contentOffset().y;
    };
    const auto nothing = [] {};
    view->setContentOffset({0, 500});
    EXPECT_EQ(rebuild(nothing), 500);
    EXPECT_EQ(rebuild([&] { view->scrollRectToVisible({0, 310, 10, 10}, false); }), 300);

    down({100, 400});
    move({100, 300});
    const CGFloat held = view->contentOffset().y;
    EXPECT_EQ(rebuild(nothing), held);
    move({100, 250});
    EXPECT_EQ(view->contentOffset().y, held + 50);
    up({100, 250});
    step(5);

    view->setContentOffset({0, 500});
    drag({100, 400}, {100, 200});
    step(0.05);
    const CGFloat passed = view->contentOffset().y;
    EXPECT_EQ(rebuild(nothing), passed);
    EXPECT_TRUE(view->isDecelerating()) << "the run goes on";
    step(5);
    EXPECT_GT(view->contentOffset().y, passed + 50);

    view->setContentSize({});
    view->setContentSize({320, 2000});
    EXPECT_EQ(view->contentOffset().y, 0) << "that was seen";
}

TEST_F(Scrolling, ADragThatBeginsAtAnInnerEndGoesOnOutside) {
    const auto outer = add<UIScrollView>({0, 80, 320, 400});
    outer->setContentSize({320, 500});
    outer->addSubview(view);
    view->setFrame({0, 100, 320, 400});
    const auto offsets = [&] { return std::pair(outer->contentOffset().y, view->contentOffset().y); };
    drag({100, 400}, {100, 300}, 2);
    step(1);
    EXPECT_EQ(offsets(), std::pair(0.0, 100.0)) << "the inner one has room";
    view->setContentOffset({0, 1600});
    drag({100, 400}, {100, 340}, 2);
    step(1);
    EXPECT_EQ(offsets(), std::pair(60.0, 1600.0));
    drag({100, 400}, {100, 300}, 2);
    step(1);
    EXPECT_EQ(offsets(), std::pair(100.0, 1600.0));
    drag({100, 400}, {100, 300}, 2);
    EXPECT_GT(view->contentOffset().y, 1600) << "at the end of both the inner one springs";
    step(1);
    view->setContentOffset({0, 0});
    drag({100, 300}, {100, 350}, 2);
    step(1);
    EXPECT_EQ(offsets(), std::pair(50.0, 0.0)) << "what was pushed out comes back";
}
