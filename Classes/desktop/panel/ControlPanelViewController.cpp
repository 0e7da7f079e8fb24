#include "Classes/desktop/panel/ControlPanelViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"
#include "Classes/desktop/apps/ApplicationListSwitchViewController.h"
#include "Classes/desktop/panel/AboutViewController.h"
#include "Classes/desktop/panel/PanelDownloadViewController.h"
#include "Classes/desktop/panel/PushViewController.h"
#include "Classes/desktop/panel/SettingViewController.h"
#include "Classes/manage/about/HelpViewController.h"
#include "Classes/manage/about/UpgradeController.h"
#include "Classes/manage/settings/RegisterViewController.h"
#include "Classes/pad/MenuColumn.h"
#include "platform/views/UIGestureRecognizer.h"

namespace {

constexpr CGFloat NarrowMenu = 92, WidePage = 450, NarrowPage = 354;
constexpr CGFloat TabStep = 58;
constexpr CGFloat LeastSwipe = 30;
constexpr double SlideTime = 0.25;

constexpr std::pair<const char*, Icon> Tabs[ControlPanelViewController::TabCount] = {
    {"pad.tab.apps", Icon::Apps},      {"pad.menu.downloads", Icon::Download},
    {"pad.menu.register", Icon::User}, {"pad.menu.messages", Icon::Bell},
    {"pad.tab.update", Icon::Sync},    {"pad.tab.help", Icon::Help},
    {"pad.menu.about", Icon::Info},    {"pad.menu.settings", Icon::Settings}};

/// Leaves the touch to the entries of the menu until the finger has gone far enough sideways.
class SwipeRecognizer : public UIPanGestureRecognizer {
    using UIPanGestureRecognizer::UIPanGestureRecognizer;
    void follow(const UITouch& touch) override {
        const bool isSwipe = std::abs(translationInView(nullptr).x) > LeastSwipe;
        const bool isUndecided = state() == UIGestureRecognizerState::Possible;
        if (isSwipe || !isUndecided || touch.phase() != UITouchPhase::Moved)
            UIPanGestureRecognizer::follow(touch);
    }
};

}  // namespace

void ControlPanelViewController::viewDidLoad() {
    hiddenNavigationBar();
    column().setBackgroundColor(Look::color(Palette::Separator));  // shows between menu and page
    menuArea_ = std::make_shared<UIView>();
    menuArea_->setBackgroundColor(Look::color(Palette::Surface));
    heading_ = Look::label(Look::Text::Title, NSLocalizedString("pad.panel"));
    heading_->setFrame({28, 20, WideMenu - 28, Palette::TouchHeight});
    menu_ = std::make_shared<MenuColumn>(TabStep,
                                         [this](int tab) { processClickControlItem(static_cast<Tab>(tab)); });
    for (const auto& [titleKey, icon] : Tabs) menu_->add(titleKey, icon);
    menuArea_->addSubview(heading_);
    menuArea_->addSubview(menu_);
    menuArea_->addGestureRecognizer(
        std::make_shared<SwipeRecognizer>(this, [this](UIGestureRecognizer& swipe) {
            if (swipe.state() == UIGestureRecognizerState::Ended)
                swiped(static_cast<SwipeRecognizer&>(swipe).translationInView(nullptr).x);
        }));
    pageContainerView_ = std::make_shared<UIView>();
    pageContainerView_->setBackgroundColor(Look::color(Palette::Background));
    pageContainerView_->setClipsToBounds(true);
    for (const auto& part : {menuArea_, pageContainerView_}) {
        part->setAutoresizingMask(UIViewAutoresizingFlexibleHeight);
        view()->addSubview(part);
    }
    setLandscape(true);
}

CGFloat ControlPanelViewController::width() const {
    return isLandscape_ ? WideMenu + WidePage : NarrowMenu + NarrowPage;
}

/// An app was in front, and may have brought files or messages. The list of apps knows by itself.
void ControlPanelViewController::viewWillAppear(bool animated) {
    if (isContraction_ || currentTag_ == Apps) return;
    const auto& screen = screens_[currentTag_];
    if (currentTag_ == Downloads)
        static_cast<DownloadViewController&>(*screen).downloadComplete();  // with the list that was chosen
    else
        screen->viewWillAppear(animated);
}

void ControlPanelViewController::setLandscape(bool isLandscape) {
    isLandscape_ = isLandscape;
    const CGFloat menu = isLandscape ? WideMenu : NarrowMenu, height = view()->bounds().size.height;
    menuArea_->setFrame({0, 0, menu - 1, height});
    heading_->setHidden(!isLandscape);
    menu_->setFrame({0, isLandscape ? 76.0 : 6.0, menu - 1, static_cast<int>(TabCount) * TabStep});
    pageContainerView_->setFrame({menu, 0, width() - menu, height});
}

// ---- Out and back

void ControlPanelViewController::setIsContraction(bool isContraction) {
    const bool wasOut = !std::exchange(isContraction_, isContraction);
    if (wasOut && isContraction && !isForMessage_) FormScreen::abandon(screens_);
    menu_->mark(isContraction ? MenuColumn::None : currentTag_);
    if (!isContraction) return pageContainerView_->setHidden(false);
    // Once it is out of sight; the list of downloads then knows that nobody watches.
    RunLoop::main().callAfter(2 * SlideTime, this, [this] { pageContainerView_->setHidden(isContraction_); });
}

void ControlPanelViewController::swiped(CGFloat way) {
    if (way > LeastSwipe) desktop_.hidePanel();
    if (way < -LeastSwipe) reopen();
}

// ---- The tabs

void ControlPanelViewController::processClickControlItem(Tab tab, bool isForMessage) {
    if (shows(tab)) return;
    isForMessage_ = isForMessage;
    switchPageByIndex(tab);
}

void ControlPanelViewController::showAppsToInstall() {
    processClickControlItem(Apps);
    appListSwitchController_->switchToApplicationListView(true);
}

void ControlPanelViewController::switchPageByIndex(Tab tab) {
    const bool isOtherTab = std::exchange(currentTag_, tab) != tab, wasOut = !isContraction_;
    ClientViewController& screen = *getViewControllerByIndex(tab);
    desktop_.showPanel();
    menu_->mark(tab);
    embed(screen, *pageContainerView_);
    if (tab == Messages && isOtherTab) screen.bridge().requestPushInfo();
    if (!wasOut) return;
    const CGRect place = pageContainerView_->bounds();
    screen.view()->setFrame(place.offset(place.size.width, 0));
    UIView::animateWithDuration(SlideTime, [&] { screen.view()->setFrame(place); });
}

const std::shared_ptr<ClientViewController>& ControlPanelViewController::getViewControllerByIndex(Tab tab) {
    auto& screen = screens_[tab];
    if (screen) return screen;
    screen = makeScreen(tab);
    screen->setHost({.close = desktop_.hidePanel});
    screen->view();
    screen->setLeftBarItem("");  // the desktop is in sight beside it
    return screen;
}

std::shared_ptr<ClientViewController> ControlPanelViewController::makeScreen(Tab tab) {
    switch (tab) {
        case Apps:
            appListSwitchController_ = std::make_shared<ApplicationListSwitchViewController>();
            return appListSwitchController_;
        case Downloads:
            return std::make_shared<PanelDownloadViewController>();
        case Registration:
            return std::make_shared<RegisterViewController>();
        case Messages:
            return std::make_shared<PushViewController>();
        case Upgrade:
            return std::make_shared<UpgradeController>();
        case Help:
            return std::make_shared<HelpViewController>();
        case About:
            return std::make_shared<AboutViewController>();
        default:
            return std::make_shared<SettingViewController>(false);
    }
}
