#include "platform/scroll/UIScrollView.h"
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

TEST_F(Scrolling, PagesTurnOneByOneAndTheOuterViewTakesTheOtherDirection) {
    const auto pager = add<UIScrollView>({0, 80, 320, 400});
    pager->setContentSize({960, 400});
    pager->setPagingEnabled(true);
    pager->addSubview(view);
    view->setFrame({0, 0, 320, 400});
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
