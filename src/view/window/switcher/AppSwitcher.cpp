#include "view/window/switcher/AppSwitcher.h"

#include <cmath>

#include "event/CallbackEvent.h"
#include "html/view/rows/IconFit.h"
#include "os/global/AppDataInfo.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Apps.h"
#include "os/utils/Colours.h"
#include "os/utils/Files.h"
#include "platform/device/UIDevice.h"
#include "platform/screens/UIViewController.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/KeyAnswers.h"
#include "view/window/AppActions.h"
#include "view/window/WinManagerModule.h"
#include "view/window/switcher/AppManagerBar.h"
#include "view/window/switcher/AppManagerPad.h"
#include "view/window/switcher/CloseRectView.h"
#include "view/window/switcher/PadView.h"

namespace {

enum BarCell { AllApps, Back, BarCellCount };
constexpr CGFloat BarHeight = 52;
constexpr CGFloat CardGap = 28;
constexpr CGFloat CardShare = 0.6;  // of the room above the bar, each way
constexpr CGFloat CloseSide = 36;
constexpr double TabletScale = 1.6;  // of the pictures and names of all apps
constexpr unsigned BackgroundColor = 0xFF26323F;

std::weak_ptr<AppSwitcher> shown;

AppManagerBar::Cell barCell(const std::string& picture, const char* labelKey) {
    const std::string path = "bundle:" + picture;
    return {path + ".png", path + "_click.png", path + "_click.png", ResMng::getResVal(labelKey)->str()};
}

std::string iconOf(const AppDataInfo& app, const JRef<String*>& preferred) {
    for (const JRef<String*>& link : {preferred, app.logo, app.mainIcon}) {
        const JRef<String*> path = Utils::getAppStoreFilePath(app.appId, link);
        if (!isEmpty(link) && Utils::isFileExist(path)) return path->str();
    }
    return "bundle:desktop_app_tab_img.png";
}

}  // namespace

void AppSwitcher::show() {
    hide();
    const auto screen = WinManagerModule::instance()->getTopViewControllerWithinAllChildsIncludeSelf();
    if (!screen) return;
    Global::getGlobal()->hideKeyBoard();
    const auto switcher = std::make_shared<AppSwitcher>();
    switcher->setFrame(screen->view()->bounds());
    screen->view()->addSubview(switcher);
    KeyAnswers::set(*switcher, nullptr, nullptr);
    shown = switcher;
}

void AppSwitcher::hide() {
    if (const auto switcher = std::exchange(shown, {}).lock()) switcher->removeFromSuperview();
}

AppSwitcher::AppSwitcher()
    : cardScroller_(std::make_shared<UIScrollView>()),
      padScroller_(std::make_shared<UIScrollView>()),
      bar_(std::make_shared<AppManagerBar>(CGRect())) {
    setBackgroundColor(toUIColor(BackgroundColor));
    setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    const WinManagerModule& windows = *WinManagerModule::instance();
    for (int i = WinManagerModule::instance()->getWindows().length(); i-- > 0;) addCard(*windows.windowAt(i));
    padScroller_->setHidden(true);
    bar_->cells = {barCell("switcher_apps", "switcher.apps"), barCell("titlebar_back", "switcher.back")};
    bar_->setParent(WeakRef<Module>(this));
    addSubview(cardScroller_);
    addSubview(padScroller_);
    addSubview(bar_);
}

void AppSwitcher::addCard(Window& window) {
    const Card card{std::make_shared<PadView>(CGRect()), std::make_shared<CloseRectView>(CGRect())};
    card.picture->appId = card.closeButton->appId = window.appId->str();
    const JRef<AppDataInfo*> app = Utils::getAppDataInfoByAppid(window.appId);
    card.picture->appName =
        cText(app && !isEmpty(app->name) ? ResMng::inUserLanguage(app->name) : window.appId);
    card.picture->image = window.getImage();
    card.picture->setParent(WeakRef<Module>(this));
    card.closeButton->setParent(WeakRef<Module>(this));
    card.closeButton->setHidden(window.appId->equalsIgnoreCase(HomeAppId));
    cardScroller_->addSubview(card.picture);
    cardScroller_->addSubview(card.closeButton);
    cards_.push_back(card);
}

void AppSwitcher::fillPad() {
    pad_ = std::make_shared<AppManagerPad>(CGRect());
    pad_->setParent(WeakRef<Module>(this));
    const JRef<ArrayList*> apps = Utils::getAllAppDataInfo();
    for (int i = 0; i < apps->length(); ++i) {
        const AppDataInfo& app = *apps->at<AppDataInfo*>(i);
        if (app.appId->equalsIgnoreCase(HomeAppId)) continue;
        pad_->addApp(app.appId->str(), cText(ResMng::inUserLanguage(app.name)), iconOf(app, app.logo),
                     iconOf(app, app.selectedLogo));
    }
    padScroller_->addSubview(pad_);
}

// ---- Layout

void AppSwitcher::layoutSubviews() {
    const CGSize room{bounds().size.width, bounds().size.height - BarHeight};
    bar_->setFrame({0, room.height, room.width, BarHeight});
    const int cellWidth = static_cast<int>(room.width) / BarCellCount;
    for (const int cell : {AllApps, Back})
        bar_->cells[size_t(cell)].place = {cell * cellWidth, 0, cellWidth, static_cast<int>(BarHeight)};
    bar_->setNeedsDisplay();
    placeCards(room);
    if (!pad_) return;
    const bool isTablet = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
    pad_->layOut(static_cast<int>(room.width), isTablet ? TabletScale : 1);
    const CGFloat least = isTablet ? room.height : AppManagerPad::UsualHeight;
    const CGSize content{room.width, std::max<CGFloat>(pad_->contentHeight(), least)};
    const CGFloat height = std::min(content.height, room.height);
    pad_->setFrame({{0, 0}, content});
    padScroller_->setFrame({0, room.height - height, room.width, height});
    padScroller_->setContentSize(content);
}

void AppSwitcher::placeCards(CGSize room) {
    const int mostWidth = static_cast<int>(room.width * CardShare);
    const int mostHeight = static_cast<int>(room.height * CardShare);
    // The first card stands in the middle, and the next one looks in.
    const CGFloat margin = std::floor(room.width * (1 - CardShare) / 2);
    CGFloat x = margin;
    for (const Card& card : cards_) {
        const JRef<ImageExt*>& image = card.picture->image;
        const RectExt size =
            image ? IconFit::within(*image, IconFit::sized(*image, 0, mostHeight), mostWidth, mostHeight)
                  : RectExt(0, 0, mostWidth, mostHeight);
        const CGFloat width = size.width, height = size.height;
        const CGFloat top = std::floor((room.height - height - PadView::NameHeight) / 2);
        if (&card == &cards_.front()) x = std::floor((room.width - width) / 2);
        card.picture->setFrame({x, top, width, height + PadView::NameHeight});
        card.picture->setNeedsDisplay();
        card.closeButton->setFrame(
            {x + width - CloseSide * 2 / 3, top + PadView::NameHeight - CloseSide / 3, CloseSide, CloseSide});
        x += width + CardGap;
    }
    cardScroller_->setFrame({{0, 0}, room});
    cardScroller_->setContentSize({x - CardGap + margin, room.height});
}

// ---- Commands

int AppSwitcher::handleEvent(EventObj& event) {
    if (event.typeId != EventCallback) return 0;
    const auto kept = shared_from_this();
    const auto& texts = static_cast<CallbackEvent&>(event).texts;
    const JRef<String*>&command = texts[0], &argument = texts[1];
    if (command->equals("close")) {
        closeApp(argument);
    } else if (!command->equals("appcmd")) {
        goToApp(argument);
    } else if (argument->parseToInt(Back) == AllApps) {
        togglePad();
    } else {
        hide();
    }
    return 1;
}

void AppSwitcher::togglePad() {
    if (!pad_) fillPad();
    const bool showsPad = padScroller_->isHidden();
    padScroller_->setHidden(!showsPad);
    cardScroller_->setHidden(showsPad);
    bar_->cells[AllApps].label = ResMng::getResVal(showsPad ? "switcher.open" : "switcher.apps")->str();
    setNeedsLayout();
}

void AppSwitcher::goToApp(const JRef<String*>& appId) {
    hide();
    if (!WinManagerModule::instance()->switchToApp(appId)) Utils::openApp(appId);
}

void AppSwitcher::closeApp(const JRef<String*>& appId) {
    // The switcher lies on the screen of the app in front, and goes with it.
    if (appId->equalsIgnoreCase(Global::getGlobal()->getCurrentAppId())) hide();
    Utils::closeApp(appId);
    const auto card =
        std::ranges::find(cards_, appId->str(), [](const Card& each) { return each.picture->appId; });
    card->picture->removeFromSuperview();
    card->closeButton->removeFromSuperview();
    cards_.erase(card);
    setNeedsLayout();
}
