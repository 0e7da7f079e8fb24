#include "Classes/common/ClientViewController.h"

#include <cmath>

#include "Classes/bridge/Bridge.h"
#include "Classes/common/ActionButton.h"
#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "os/global/Global.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UISegmentedControl.h"
#include "platform/device/UIScreen.h"
#include "platform/graphics/CGContext.h"
#include "platform/screens/UINavigationController.h"
#include "platform/views/Display.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/kestViewController.h"
#include "view/window/WinManagerModule.h"

namespace {

/// From system version 7 on a screen reaches under the status bar; its title bar begins below that.
class ScreenColumn : public Column {
  public:
    void layoutSubviews() override {
        const CGFloat top = window() ? convertPointToView({}, nullptr).y : Utils::getSysBarHeight();
        setPadding({std::max(0.0, Utils::getSysBarHeight() - top), 0, 0, 0});
        Column::layoutSubviews();
    }
    void didMoveToWindow() override { setNeedsLayout(); }
};

/// White, with a line on the side of the screen's body. What it holds is no wider than the cards of a form.
class Strip : public Column {
  public:
    explicit Strip(bool isFooter)
        : Column(Palette::Gap, {Palette::Gap, Side, Palette::Gap, Side}), isFooter_(isFooter) {
        setBackgroundColor(Look::color(Palette::Surface));
    }
    void layoutSubviews() override {
        const CGFloat side = Side + std::floor(std::max(0.0, bounds().size.width - Form::Widest) / 2);
        setPadding({Palette::Gap, side, Palette::Gap, side});
        Column::layoutSubviews();
    }
    void drawRect(const CGRect&, CGContext& context) override {
        context.setFillColor(Look::color(Palette::Separator));
        context.fillRect({0, isFooter_ ? 0 : bounds().bottom() - 1, bounds().size.width, 1});
    }

  private:
    static constexpr CGFloat Side = 12;

    bool isFooter_;
};

std::shared_ptr<UIBarButtonItem> pictureItem(const std::shared_ptr<UIImage>& image,
                                             const std::shared_ptr<UIImage>& clickImage,
                                             ClientViewController* screen, std::function<void()> action) {
    const auto button = std::make_shared<UIButton>(CGRect(0, 0, 32, 32));
    button->setBackgroundImage(image);
    if (clickImage) button->setBackgroundImage(clickImage, UIControlStateHighlighted);
    button->addTarget(
        screen, [action = std::move(action)](UIControl&) { action(); }, UIControlEventTouchUpInside);
    return std::make_shared<UIBarButtonItem>(button);
}

}  // namespace

ClientViewController::ClientViewController() : bridge_(new Bridge()) {}

ClientViewController::~ClientViewController() = default;

Bridge& ClientViewController::bridge() const {
    return *bridge_;
}

void ClientViewController::loadView() {
    column_ = std::make_shared<ScreenColumn>();
    column_->setFrame({{}, UIScreen::mainScreen().applicationFrame().size});
    column_->setBackgroundColor(Look::color(Palette::Background));
    navigationBar_ = column_->make<UINavigationBar>();
    navigationBar_->setTag(UINavigationBar::PictureTag);
    navigationBar_->setTopItem(titleBarItem_);
    setLeftBarItem(NSLocalizedString("screens.back"), Icon::Back);
    // Progress boxes and toasts are put into the screen's view: they lie over the column, not in it.
    const auto stage = std::make_shared<UIView>(column_->frame());
    stage->setClipsToBounds(true);
    column_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    stage->addSubview(column_);
    setView(stage);
}

// ---- The title bar

void ClientViewController::setTitle(const std::string& title) {
    UIViewController::setTitle(title);
    titleBarItem_->setTitle(title);
}

void ClientViewController::hiddenNavigationBar() {
    Column::show(*navigationBar_, false);
}

void ClientViewController::setLeftBarItem(const std::string& title, Icon icon) {
    const auto button = std::make_shared<ActionButton>(ActionButton::Kind::OnAccent, title, icon);
    button->onTap(this, [this] { leftBarButtonItemDown(); });
    titleBarItem_->setLeftBarButtonItem(title.empty() ? nullptr : std::make_shared<UIBarButtonItem>(button));
}

std::shared_ptr<ActionButton> ClientViewController::setRightBarItem(const std::string& title, Icon icon) {
    const auto button = std::make_shared<ActionButton>(ActionButton::Kind::OnAccent, title, icon);
    button->onTap(this, [this] { rightBarButtonItemDown(); });
    titleBarItem_->setRightBarButtonItem(title.empty() ? nullptr : std::make_shared<UIBarButtonItem>(button));
    return button;
}

void ClientViewController::setLeftBarItemWithImage(const std::shared_ptr<UIImage>& image,
                                                   const std::shared_ptr<UIImage>& clickImage) {
    titleBarItem_->setLeftBarButtonItem(
        pictureItem(image, clickImage, this, [this] { leftBarButtonItemDown(); }));
}

void ClientViewController::setRightBarItemWithImage(const std::shared_ptr<UIImage>& image,
                                                    const std::shared_ptr<UIImage>& clickImage) {
    titleBarItem_->setRightBarButtonItem(
        pictureItem(image, clickImage, this, [this] { rightBarButtonItemDown(); }));
}

// ---- Under it

std::shared_ptr<UISegmentedControl> ClientViewController::addTabs(const std::vector<std::string>& titles,
                                                                  std::function<void(int)> chosen) {
    const auto tabs = column_->make<Strip>(false)->make<UISegmentedControl>(titles);
    tabs->setTintColor(Look::color(Palette::Accent));
    tabs->setSelectedSegmentIndex(0);
    tabs->addTarget(
        this, [control = tabs.get(), chosen](UIControl&) { chosen(control->selectedSegmentIndex()); },
        UIControlEventValueChanged);
    return tabs;
}

std::shared_ptr<Column> ClientViewController::addFooter() {
    return column_->make<Strip>(true);
}

// ---- Coming and going

/// The app that was seen before may have left the device on its side.
void ClientViewController::appear(bool animated, bool done) {
    if (!done && navigationController()) {
        if (!shouldAutorotateToInterfaceOrientation(bridge_->getDeviceOrientation()))
            Display::main().turnInterface(preferredInterfaceOrientationForPresentation());
        tellEngineOfSize();
    }
    // The second tap of a double tap would land on the screen that slides in.
    if (column_) column_->setUserInteractionEnabled(done || !animated);
    UIViewController::appear(animated, done);
}

void ClientViewController::rotate(UIInterfaceOrientation orientation, double duration, bool done) {
    UIViewController::rotate(orientation, duration, done);
    if (done && navigationController()) tellEngineOfSize();
}

void ClientViewController::tellEngineOfSize() {
    WinManagerModule* windows = WinManagerModule::instance();
    if (!windows) return;
    const CGSize size = BaseViewController::screenSize(Display::main().interfaceOrientation());
    const bool isLandscape = size.width > size.height;
    Global::getGlobal()->setCurrentScreenSize(size);
    windows->setIsUIInterfaceOrientationLands(isLandscape);
    windows->resizePopPages(static_cast<int>(size.width), static_cast<int>(size.height), isLandscape);
}

void ClientViewController::push(const std::shared_ptr<UIViewController>& screen) {
    if (host_.push) return host_.push(screen);
    UINavigationController* navigation = navigationController();
    if (!navigation) navigation = kestViewController::getInstance()->navigationController();
    if (navigation) navigation->pushViewController(screen, true);
}

void ClientViewController::close() {
    const auto self = shared_from_this();
    if (isViewLoaded()) view()->endEditing(true);
    if (host_.close) return host_.close();
    UINavigationController* navigation = navigationController();
    if (!navigation || navigation->viewControllerCount() == 1) {
        // Asked itself, it would close what has been presented over it instead.
        UIViewController* const below =
            navigation ? navigation->presentingViewController() : presentingViewController();
        return (below ? below : this)->dismissViewControllerAnimated(true);
    }
    // Whatever has come to lie above it meanwhile stays.
    auto stack = navigation->viewControllers();
    std::erase(stack, self);
    navigation->setViewControllers(stack, true);
}

void ClientViewController::observe(const std::string& name,
                                   std::function<void(const NSNotification&)> handler) {
    NSNotificationCenter::defaultCenter().addObserver(this, name, std::move(handler));
}
