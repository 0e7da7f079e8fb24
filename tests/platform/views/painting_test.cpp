#include "platform/graphics/CGContext.h"
#include "platform/views/CALayer.h"
#include "support/TestScreen.h"

using Painting = TestScreen;

constexpr uint32_t red = 0xFFFF0000, blue = 0xFF0000FF, white = 0xFFFFFFFF;

TEST_F(Painting, ComposesBackgroundsBordersCornersAndAlpha) {
    window->setBackgroundColor(UIColor::whiteColor());
    const auto box = add<UIView>({20, 40, 100, 100});
    box->setBackgroundColor(UIColor::redColor());
    box->layer()->setBorderWidth(3);
    box->layer()->setBorderColor(UIColor::blueColor());
    const auto inside = std::make_shared<UIView>(CGRect(50, 50, 100, 20));
    inside->setBackgroundColor(UIColor::blackColor());
    box->addSubview(inside);
    EXPECT_EQ(colorAt(22, 90), blue);
    EXPECT_EQ(colorAt(23, 90), red);
    EXPECT_EQ(colorAt(118, 95), blue) << "the border lies over the subviews";
    EXPECT_EQ(colorAt(150, 95), 0xFF000000) << "nothing is clipped unless told";
    box->setClipsToBounds(true);
    EXPECT_EQ(colorAt(150, 95), white);
    box->layer()->setCornerRadius(50);
    EXPECT_EQ(colorAt(21, 41), white);
    EXPECT_EQ(colorAt(70, 60), red);
    box->layer()->setCornerRadius(0);
    // Half translucent as a whole: what lies inside doesn't let the box shine through.
    box->setAlpha(0.5);
    EXPECT_NEAR(colorAt(100, 95) & 0xFF, 127, 2);
    EXPECT_NEAR(colorAt(100, 95) >> 16 & 0xFF, 127, 2);
}

TEST_F(Painting, OnlyWhatLiesInTheChangedAreaIsDrawn) {
    struct Drawn : UIView {
        using UIView::UIView;
        void drawRect(const CGRect& dirty, CGContext&) override { ++times, last = dirty; }
        int times = 0;
        CGRect last;
    };
    std::vector<std::shared_ptr<Drawn>> rows;
    for (int i = 0; i < 40; ++i) rows.push_back(add<Drawn>({0, 20.0 + i * 10, 320, 10}));
    Display::main().drawIfNeeded();
    for (const auto& row : rows) row->times = 0;
    rows[7]->setNeedsDisplayInRect({100, 2, 50, 4});
    Display::main().drawIfNeeded();
    for (size_t i = 0; i < rows.size(); ++i) EXPECT_EQ(rows[i]->times, i == 7) << i;
    EXPECT_EQ(rows[7]->last, CGRect(100, 2, 50, 4));
}

TEST_F(Painting, ATouchFindsTheScreenDrawn) {
    struct Lazy : UIView {  // knows its zones only once it was drawn
        using UIView::UIView;
        void drawRect(const CGRect&, CGContext&) override { drawn = true; }
        void touchesBegan(const UITouchSet&, UIEvent&) override { drawnBeforeTouch = drawn; }
        bool drawn = false, drawnBeforeTouch = false;
    };
    const auto view = add<Lazy>({0, 100, 100, 100});
    down({50, 150});
    EXPECT_TRUE(view->drawnBeforeTouch);
    up({50, 150});
}

TEST_F(Painting, AViewThatAlwaysWantsAnotherDrawingLetsTheLoopRest) {
    struct Restless : UIView {
        using UIView::UIView;
        void drawRect(const CGRect&, CGContext&) override { ++times, setNeedsDisplay(); }
        int times = 0;
    };
    const auto view = add<Restless>({0, 100, 100, 100});
    step(0.1);
    EXPECT_GE(view->times, 5);
    EXPECT_LE(view->times, 8);
}

TEST_F(Painting, ViewsAreDrawnIntoPictures) {
    const auto box = add<UIView>({0, 100, 40, 20});
    box->setBackgroundColor(UIColor::redColor());
    const auto half = std::make_shared<UIView>(CGRect(20, 0, 20, 20));
    half->setBackgroundColor(UIColor::blueColor());
    box->addSubview(half);
    box->setHidden(true);
    const auto picture = box->snapshotImage({80, 40}, 2);
    EXPECT_EQ(picture->size(), CGSize(80, 40));
    EXPECT_EQ(picture->pixelWidth(), 160);
    EXPECT_EQ(picture->pixelAt(79, 40), red);
    EXPECT_EQ(picture->pixelAt(80, 40), blue);
}
