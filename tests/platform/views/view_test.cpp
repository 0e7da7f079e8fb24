#include <QKeyEvent>
#include <QWidget>
#include <cmath>

#include "platform/controls/UILabel.h"
#include "platform/screens/UIViewController.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/EarlyKeys.h"
#include "platform/views/HostedWidget.h"
#include "platform/views/KeyAnswers.h"
#include "support/TestScreen.h"

using View = TestScreen;

namespace {

struct Counted : UIView {
    using UIView::UIView;
    void didMoveToWindow() override { ++windowChanges; }
    int windowChanges = 0;
};

std::string tags(const UIView& view) {
    std::string all;
    for (const auto& child : view.subviews()) all += std::to_string(child->tag());
    return all;
}

}  // namespace

TEST_F(View, AddingAgainMovesToTheFrontAndToANewParentInOneStep) {
    const auto first = add<UIView>({0, 0, 100, 100}), second = add<UIView>({0, 0, 100, 100});
    std::vector<std::shared_ptr<Counted>> views;
    for (int i = 1; i <= 3; ++i) {
        views.push_back(std::make_shared<Counted>());
        views.back()->setTag(i);
        first->addSubview(views.back());
    }
    first->addSubview(views[0]);
    EXPECT_EQ(tags(*first), "231");
    first->insertSubview(views[0], 0);
    EXPECT_EQ(tags(*first), "123");
    first->insertSubviewBelow(views[0], views[2].get());
    EXPECT_EQ(tags(*first), "213");
    second->addSubview(views[0]);
    EXPECT_EQ(tags(*first) + "/" + tags(*second), "23/1");
    EXPECT_EQ(views[0]->windowChanges, 1) << "it never left the window";
    views[0]->addSubview(second);
    EXPECT_EQ(second->superview(), window.get()) << "no view can lie in itself";
}

TEST_F(View, SizesFollowTheParentByTheirMask) {
    struct Case {
        unsigned mask;
        CGRect after;  // the parent grows from 100 x 100 to 200 x 300
    };
    for (const auto& [mask, after] :
         {Case{0, {20, 10, 40, 20}}, Case{7, {40, 10, 80, 20}},  // left, width and right share
          Case{16, {20, 10, 40, 220}},                           // the height takes all
          Case{45, {}}, Case{63, {40, 30, 80, 60}}}) {
        const auto parent = std::make_shared<UIView>(CGRect(0, 0, 100, 100));
        const auto view = std::make_shared<UIView>(CGRect(20, 10, 40, 20));
        view->setAutoresizingMask(mask);
        parent->addSubview(view);
        parent->setFrame({0, 0, 200, 300});
        const CGRect frame = view->frame();
        if (mask == 45) {  // the margins share in proportion: 20 of 60 and 10 of 80
            EXPECT_NEAR(frame.origin.x, 20 + 100 * 20.0 / 60, 1e-6);
            EXPECT_NEAR(frame.origin.y, 10 + 200 * 10.0 / 80, 1e-6);
            EXPECT_EQ(frame.size, CGSize(40, 20));
        } else {
            EXPECT_EQ(frame, after) << "mask " << mask;
        }
    }
}

TEST_F(View, TurnedViewKeepsItsOwnCoordinates) {
    const auto view = add<UIView>({100, 100, 80, 40});
    view->setTransform(CGAffineTransform::rotation(M_PI / 2));
    const CGRect frame = view->frame();
    EXPECT_NEAR(frame.origin.x, 120, 1e-6);
    EXPECT_NEAR(frame.size.width, 40, 1e-6);
    EXPECT_NEAR(frame.size.height, 80, 1e-6);
    EXPECT_EQ(view->bounds().size, CGSize(80, 40));
    // Its left edge is up now.
    const CGPoint start = view->convertPointToView({0, 20}, nullptr);
    EXPECT_NEAR(start.x, 140, 1e-6);
    EXPECT_NEAR(start.y, 80, 1e-6);
    view->setFrame({0, 0, 60, 200});
    EXPECT_NEAR(view->bounds().size.width, 200, 1e-6) << "a quarter turn swaps the sides";
}

TEST_F(View, TouchesFindTheFrontmostViewThatTakesThem) {
    const auto back = add<UIView>({0, 100, 200, 200});
    const auto front = std::make_shared<UIView>(CGRect(50, 50, 100, 100));
    const auto label = std::make_shared<UILabel>(CGRect(0, 0, 100, 100));
    back->addSubview(front);
    front->addSubview(label);
    const auto hit = [&] { return window->hitTest({100, 200}, nullptr); };
    EXPECT_EQ(hit(), front) << "a label lets touches through";
    front->setUserInteractionEnabled(false);
    EXPECT_EQ(hit(), back);
    front->setUserInteractionEnabled(true);
    back->setHidden(true);
    EXPECT_EQ(hit(), window) << "hidden with all inside";
    back->setHidden(false);
    back->setBounds({0, 100, 200, 200});  // its content has scrolled up by 100
    EXPECT_EQ(hit(), back);
    EXPECT_EQ(window->hitTest({100, 120}, nullptr), front);

    struct Wide : UIView {
        using UIView::UIView;
        bool pointInside(CGPoint, UIEvent*) override { return true; }
    };
    const auto wide = add<Wide>({0, 0, 10, 10});
    EXPECT_EQ(window->hitTest({300, 400}, nullptr), wide) << "a view may reach beyond its bounds";
}

TEST_F(View, NoWidgetHearsKeysThatIsntOnTheScreen) {
    const auto tabs = add<UIScrollView>({0, 0, 320, 100});
    tabs->setPagingEnabled(true);
    tabs->setContentSize({640, 100});
    const auto tab = std::make_shared<UIScrollView>(CGRect(0, 0, 320, 100));
    const auto view = std::make_shared<UIView>(CGRect(0, 0, 320, 100));
    tab->addSubview(view);
    tabs->addSubview(tab);
    auto* const widget = new QWidget;
    HostedWidget hosted(
        *view, widget, [&] { return view->bounds(); }, true);
    auto* const site = new QWidget;
    HostedWidget webPage(*view, site, [&] { return view->bounds(); });
    const auto hears = [&] {
        HostedWidget::placeAll();
        return widget->isEnabled();
    };
    EXPECT_TRUE(hears());
    tabs->setContentOffset({320, 0});
    EXPECT_FALSE(hears()) << "another tab is shown";
    tabs->setContentOffset({});
    for (const CGPoint scrolled : {CGPoint(0, 900), CGPoint(900, 0), CGPoint()}) {
        tab->setContentOffset(scrolled);
        EXPECT_TRUE(hears()) << "the next letter brings it back";
        EXPECT_EQ(site->isEnabled(), scrolled == CGPoint()) << "but no web page";
    }
    tabs->setHidden(true);
    EXPECT_FALSE(hears());
    tabs->setHidden(false);
    tabs->removeFromSuperview();
    EXPECT_FALSE(hears()) << "another page is shown";
}

TEST_F(View, NothingHearsKeysUnderAPresentedScreenUntilThatCloses) {
    const auto below = std::make_shared<UIViewController>(), above = std::make_shared<UIViewController>();
    window->setRootViewController(below);
    auto* const editor = new QWidget;
    auto* const site = new QWidget;
    auto* const field = new QWidget(site);
    const auto all = [&] { return below->view()->bounds(); };
    HostedWidget text(*below->view(), editor, all, true), page(*below->view(), site, all);
    for (const bool isPresented : {true, false}) {
        isPresented ? below->presentViewController(above, false) : below->dismissViewControllerAnimated(true);
        HostedWidget::placeAll();
        EXPECT_EQ(editor->isEnabled(), !isPresented);
        EXPECT_EQ(HostedWidget::isCoveredWebPage(field), isPresented);
        EXPECT_TRUE(site->isEnabled()) << "it keeps its caret";
    }
}

TEST_F(View, AWidgetIsCoveredOnlyByWhatIsSeenAboveIt) {
    QWidget stage;
    HostedWidget::setStage(&stage, 1);
    const CGRect all(0, 0, 320, 480);
    const QRegion whole(0, 0, 100, 100);
    const struct {
        const char* place;
        CGRect outer, inner;  // one scroller in the other; what is clipped away lies on all sides
        QRegion free;
    } cases[] = {{"below", {100, 300, 100, 180}, all, whole},
                 {"above", {100, 0, 100, 200}, all, whole},
                 {"on the left", {0, 200, 100, 100}, all, whole},
                 {"on the right", {200, 200, 120, 100}, all, whole},
                 {"below, in a larger one", all, {0, 300, 320, 180}, whole},
                 {"over its lower half", {0, 250, 320, 230}, all, {0, 0, 100, 50}},
                 {"over its lower half, in a larger one", all, {0, 250, 320, 230}, {0, 0, 100, 50}},
                 {"over all of it", all, all, {}}};
    const auto below = add<UIView>({100, 200, 100, 100});
    auto* const widget = new QWidget;
    const HostedWidget hosted(*below, widget, [&] { return below->bounds(); });
    const auto seen = [&] {
        HostedWidget::placeAll();
        return widget->mask().isEmpty() ? whole : widget->mask().intersected(whole);
    };
    for (const auto& [place, outer, inner, free] : cases) {
        const auto scroller = add<UIScrollView>(outer), list = std::make_shared<UIScrollView>(inner);
        const auto content = std::make_shared<UIView>(CGRect(0, 0, 900, 900));
        content->setBackgroundColor(UIColor::whiteColor());
        scroller->addSubview(list);
        list->addSubview(content);
        list->setContentSize({900, 900});
        list->setContentOffset({300, 300});
        EXPECT_TRUE(seen() == free) << place;
        scroller->removeFromSuperview();
    }
    // It holds a button at its corner, and leaves touches beside that to what lies below until it opens.
    struct Menu : UIView {
        using UIView::UIView;
        bool isOpen = false;
        bool pointInside(CGPoint point, UIEvent*) override {
            return isOpen || subviewAt(0)->frame().contains(point);
        }
    };
    const struct {
        CGPoint corner;
        bool isOpen;
        QRegion free;
    } menus[] = {{{0, 0}, false, whole},
                 {{0, 0}, true, {}},
                 {{110, 210}, false, whole - QRegion(0, 0, 20, 20)},
                 {{110, 210}, true, whole - QRegion(0, 0, 20, 20) - QRegion(10, 10, 90, 90)},
                 {{180, 285}, false, whole - QRegion(70, 75, 20, 20)}};
    for (const auto& [corner, isOpen, free] : menus) {
        const auto menu = add<Menu>({corner, {320, 480}});
        menu->addSubview(std::make_shared<UILabel>(CGRect(-10, -10, 20, 20)));
        menu->isOpen = isOpen;
        EXPECT_TRUE(seen() == free) << corner.x << (isOpen ? " open" : " closed");
        menu->removeFromSuperview();
    }
    HostedWidget::setStage(nullptr, 1);
}

TEST_F(View, WhoStrikesAKeyTwiceAnswersOneBox) {
    const auto below = add<UIView>({0, 0, 320, 200}), box = add<UIView>({0, 200, 320, 200});
    std::string answered;
    KeyAnswers::set(*below, [&](const std::string&) { return answered += "below ", true; });
    for (const char* key : {"Escape", "Return"}) {
        box->setHidden(false);
        KeyAnswers::set(*box, [&](const std::string&) {
            box->setHidden(true);
            return answered += "box ", true;
        });
        for (const double pause : {0.0, 0.6, 0.2}) {
            step(pause);
            EXPECT_TRUE(KeyAnswers::press(key));
        }
        EXPECT_EQ(std::exchange(answered, ""), "box below ") << key;
        step(1.5);
        box->setHidden(false);
        EXPECT_TRUE(KeyAnswers::press(key));
        KeyAnswers::typed();
        step(1.5);
        EXPECT_TRUE(KeyAnswers::press(key)) << "what is typed after it was read";
        EXPECT_EQ(std::exchange(answered, ""), "box below ") << key;
        step(1.5);
    }
}

TEST_F(View, ANoticeAnswersASecondAfterLettersThatWaitInVain) {
    const auto notice = add<UIView>({0, 0, 320, 200});
    int answered = 0;
    KeyAnswers::set(
        *notice, [&] { ++answered; }, nullptr);
    EarlyKeys early([] { return false; }, [](const QKeyEvent&) {});
    KeyAnswers::typed();
    EXPECT_TRUE(early.take({QEvent::KeyPress, Qt::Key_A, {}, "a"}, RunLoop::main().now()));
    step(0.8);
    KeyAnswers::press("Return");
    EXPECT_EQ(answered, 0);
    step(0.4);
    KeyAnswers::press("Return");
    EXPECT_EQ(answered, 1);
}

TEST_F(View, AWebPageInADialogKeepsItsKeysHoweverFastTheyAreTyped) {
    const auto dialog = add<UIView>({0, 0, 320, 200});
    const auto takes = [](const std::string&) { return true; };
    KeyAnswers::set(*dialog, takes, true);
    QWidget stage;
    HostedWidget::setStage(&stage, 1);
    {
        auto* const widget = new QWidget;
        HostedWidget page(*dialog, widget, [&] { return dialog->bounds(); });
        widget->setFocus();
        KeyAnswers::typed();
        EXPECT_FALSE(KeyAnswers::press("Tab"));
        step(2);
        EXPECT_FALSE(KeyAnswers::press("Return")) << "the user has looked whether it is right";
        EXPECT_FALSE(KeyAnswers::press("Escape")) << "the web page may have a menu open";
        EXPECT_FALSE(HostedWidget::isCoveredWebPage(widget));
        const auto alert = std::make_shared<UIWindow>(window->frame());
        alert->setWindowLevel(UIWindowLevelAlert);
        alert->setBackgroundColor(UIColor::whiteColor());
        alert->makeKeyAndVisible();
        KeyAnswers::set(*alert, takes, true);
        step(1);
        KeyAnswers::typed();
        EXPECT_TRUE(KeyAnswers::press("Return")) << "it has come while somebody types";
        EXPECT_TRUE(HostedWidget::isCoveredWebPage(widget)) << "nor does the page hear letters";
        alert->close();
    }
    HostedWidget::setStage(nullptr, 1);
}
