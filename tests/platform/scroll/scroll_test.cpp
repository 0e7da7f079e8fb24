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
