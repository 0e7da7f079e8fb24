#include "Classes/pad/PadManagerVC.h"
#include "platform/screens/UINavigationController.h"
#include "support/TestScreen.h"
#include "view/screens/Screens.h"

namespace {

/// Stands for the menu, the entry screen and the list of apps.
class Part : public UIViewController, public PadManagedScreen {
  public:
    void isHideZheZhaoView(bool hidden) override { maskShows = !hidden; }
    void backToAppManager() override { maskShows = false; }
    static inline bool maskShows = false;
};

constexpr Screens::Row parts[] = {Screens::row<Part>(ScreenId::PadEntry),
                                  Screens::row<Part>(ScreenId::AppManager)};

}  // namespace

TEST_F(TestScreen, TabletPanelsSlideOverTheEntryScreenAndBack) {
    Screens::install({parts});
    const auto home = std::make_shared<UIViewController>();
    const auto navigation = std::make_shared<UINavigationController>(home);
    window->setRootViewController(navigation);
    const auto pad = PadManagerVC::getInstance();
    navigation->pushViewController(pad, false);
    const auto details = std::make_shared<UIViewController>();
    const auto left = [](const auto& screen) { return screen->view()->superview()->frame().origin.x; };

    pad->selectIndex(2);  // a screen that isn't there
    EXPECT_FALSE(Part::maskShows);
    pad->selectIndex(1);
    EXPECT_TRUE(Part::maskShows);
    pad->showDetailView(details);
    step(0.5);
    EXPECT_EQ(left(details), 464);
    pad->zheZhaoClicked();  // not while the details show
    step(0.5);
    EXPECT_TRUE(Part::maskShows);

    pad->hideDetailView();
    step(0.2);
    pad->showDetailView(details);  // turns back on its way
    step(1);
    EXPECT_EQ(left(details), 464);
    EXPECT_FALSE(details->view()->superview()->isHidden());
    pad->hideDetailView();
    step(0.5);
    pad->zheZhaoClicked();
    step(0.5);
    EXPECT_FALSE(Part::maskShows);

    pad->selectIndex(7);
    step(1);
    EXPECT_EQ(navigation->topViewController(), home);
    EXPECT_NE(PadManagerVC::getInstance(), pad);
    PadManagerVC::getInstance()->backHome();
}
