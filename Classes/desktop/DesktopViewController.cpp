#include "Classes/desktop/DesktopViewController.h"

#include <cmath>

#include "Classes/bridge/Bridge.h"
#include "Classes/common/ActionButton.h"
#include "Classes/common/Look.h"
#include "Classes/common/StartCover.h"
#include "Classes/desktop/ApplicationSwitchViewController.h"
#include "Classes/desktop/CalendarViewController.h"
#include "Classes/desktop/panel/ControlPanelViewController.h"
#include "Classes/desktop/panel/SettingViewController.h"
#include "Classes/pad/Wallpaper.h"
#include "os/utils/Files.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/CALayer.h"
#include "platform/views/Display.h"
#include "view/progress/ProgressManager.h"

namespace {

constexpr CGFloat Side = 22, BarTop = 20;
constexpr CGSize SheetSize{450, 724};
constexpr double SlideInTime = 0.25, SlideOutTime = 0.4, SheetTime = 0.2;  // seconds
constexpr double ShakeStrength = 0.4;                                      // in g

using Tab = ControlPanelViewController::Tab;

}  // namespace

std::shared_ptr<DesktopViewController> DesktopViewController::getInstance() {
    return sharedInstance<DesktopViewController>();
}

void DesktopViewController::viewDidLoad() {
    hiddenNavigationBar();
    desktopView_ = makeBody<Wallpaper>(Wallpaper::Tiles::Faint);
    desktopView_->onLayout = [self = WeakRef<DesktopViewController>(this)] {
        if (self) self->resetSize();
    };
    calendar_ = std::make_shared<CalendarViewController>();
    desktopView_->addSubview(calendar_->view());
    desktopView_->addSubview(appContainer_ = std::make_shared<DesktopTiles>(*this));
    addHeading();
    addPanels();
    bridge().applicationManagementBridgeDelegate = this;
    bridge().desktopManagementBridgeDelegate = this;
    for (const char* notice : {AppNotice::ListCompared, AppNotice::Installed, AppNotice::Uninstalled})
        observe(notice, [this](const NSNotification&) { loadAppContainer(); });
    if (!bridge().tryloadDirectLoadApp()) return;
    const std::string path = cText(Utils::getStartupimgPath());
    const auto shipped = UIImage::imageNamed(path);
    cover_ = StartCover::put(*view(), shipped ? shipped : UIImage::imageWithContentsOfFile(path));
}

void DesktopViewController::addHeading() {
    const auto logo = std::make_shared<UIImageView>(UIImage::imageNamed("start_logo.png"));
    logo->setFrame({Side, BarTop + 4, 36, 36});
    desktopView_->addSubview(logo);
    const auto name = Look::label(Look::Text::Display, NSLocalizedString("core.windowtitle"));
    name->setFrame({Side + 48, BarTop, 200, Palette::TouchHeight});
    appsHeading_ = Look::label(Look::Text::Title, NSLocalizedString("pad.myapps"));
    for (const auto& label : {name, appsHeading_}) {
        label->setTextColor(Look::color(Palette::OnAccent));
        desktopView_->addSubview(label);
    }
    const auto addButton = [this](const char* key, Icon icon, std::function<void()> action) {
        const auto button =
            std::make_shared<ActionButton>(ActionButton::Kind::OnAccent, NSLocalizedString(key), icon);
        button->onTap(this, std::move(action));
        desktopView_->addSubview(button);
        return button;
    };
    switcherButton_ = addButton("pad.openapps", Icon::Apps,
                                [this] { showSheet(std::make_shared<ApplicationSwitchViewController>()); });
    settingButton_ = addButton("common.paramsetting", Icon::Settings, [this] { showSettingPanelView(); });
    optionBtn_ = addButton("pad.panel", Icon::Menu, [this] { controlPanelController_->reopen(); });
    doneButton_ = addButton("common.btndone", Icon::Check, [this] { setEditing(false); });
    doneButton_->setHidden(true);
}

void DesktopViewController::addPanels() {
    const auto gray = std::make_shared<TapControl>();
    gray->setBackgroundColor(Look::color(Palette::Text));
    gray->onTap(this, [this] { hideFrontView(); });
    desktopView_->addSubview(grayView_ = gray);

    controlPanelController_ =
        std::make_shared<ControlPanelViewController>(ControlPanelViewController::Desktop{
            .showPanel = [this] { showControlPanelView(); }, .hidePanel = [this] { hideFrontView(); }});
    desktopView_->addSubview(controlPanelController_->view());

    sheet_ = std::make_shared<UIView>(CGRect({}, SheetSize));
    sheet_->layer()->setCornerRadius(Palette::CardRadius);
    sheet_->setClipsToBounds(true);
    desktopView_->addSubview(sheet_);
}

void DesktopViewController::viewWillAppear(bool animated) {
    Display::main().turnWithDevice();  // the app in front may have borne one way only
    calendar_->setData();
    loadAppContainer();
    controlPanelController_->viewWillAppear(animated);
    // An app was in front: it is open now, and may have changed the settings.
    if (frontviewType_ == FrontView::Sheet) sheetScreen_->viewWillAppear(animated);
}

void DesktopViewController::viewDidDisappear(bool) {
    setEditing(false);
    if (cover_) cover_->removeFromSuperview();
}

// ---- Where things lie

void DesktopViewController::resetSize() {
    const auto [width, height] = desktopView_->bounds().size;
    const bool isLandscape = width > height;
    const CGFloat edge =
        width - (isLandscape ? ControlPanelViewController::WideMenu : 0) - Side + Palette::Gap;
    optionBtn_->setHidden(isLandscape);
    CGFloat right = edge;
    for (const auto& button : {optionBtn_, settingButton_, switcherButton_}) {
        if (button->isHidden()) continue;
        button->setFrame({{right - button->frame().size.width, BarTop}, button->frame().size});
        right = button->frame().origin.x - Palette::Gap;
    }
    calendar_->view()->setFrame({{Side, isLandscape ? 168.0 : 112.0}, CalendarViewController::Size});

    const CGFloat tilesTop = isLandscape ? 440 : 326, headingTop = tilesTop - Palette::TouchHeight;
    appsHeading_->setFrame({Side, headingTop, 300, Palette::TouchHeight});
    doneButton_->setFrame({{edge - doneButton_->frame().size.width, headingTop}, doneButton_->frame().size});
    appContainer_->setFrame({0, tilesTop, width, isLandscape ? DesktopTiles::RowHeight : height - tilesTop});
    appContainer_->setLandscape(isLandscape);
    grayView_->setFrame(desktopView_->bounds());
    controlPanelController_->setLandscape(isLandscape);
    placePanels();
    ProgressManager::getInstance()->followScreen();
}

void DesktopViewController::placePanels() {
    const auto [width, height] = desktopView_->bounds().size;
    const CGFloat panel = controlPanelController_->width();
    const CGFloat seen = frontviewType_ == FrontView::ControlPanel ? panel
                         : width > height                          ? ControlPanelViewController::WideMenu
                                                                   : 0;
    controlPanelController_->view()->setFrame({width - seen, 0, panel, height});
    const CGFloat top =
        frontviewType_ == FrontView::Sheet ? std::floor((height - SheetSize.height) / 2) : height;
    sheet_->setFrame({{std::floor((width - SheetSize.width) / 2), top}, SheetSize});
    grayView_->setAlpha(frontviewType_ == FrontView::None ? 0 : 0.7);
    grayView_->setUserInteractionEnabled(frontviewType_ != FrontView::None);
}

// ---- The panels

void DesktopViewController::setFrontViewType(FrontView front, double seconds) {
    view()->endEditing(true);
    setEditing(false);
    frontviewType_ = front;
    controlPanelController_->setIsContraction(front != FrontView::ControlPanel);
    if (front != FrontView::None)
        desktopView_->insertSubviewBelow(
            grayView_, front == FrontView::Sheet ? sheet_.get() : controlPanelController_->view().get());
    UIView::animateWithDuration(seconds, [this] { placePanels(); });
}

CGRect DesktopViewController::panelInUse() const {
    if (frontviewType_ == FrontView::Sheet) return sheet_->frame();
    if (frontviewType_ == FrontView::None) return {};
    const CGPoint corner = controlPanelController_->view()->frame().origin;
    return controlPanelController_->pageArea().offset(corner.x, corner.y);
}

void DesktopViewController::showControlPanelView() {
    if (frontviewType_ != FrontView::ControlPanel) setFrontViewType(FrontView::ControlPanel, SlideInTime);
}

void DesktopViewController::showSettingPanelView() {
    if (!settings_) settings_ = std::make_shared<SettingViewController>();
    showSheet(settings_);
}

void DesktopViewController::showSheet(const std::shared_ptr<ClientViewController>& screen) {
    screen->setHost({.close = [this] { hideFrontView(); }});
    embed(*screen, *sheet_);
    sheetScreen_ = screen;
    setFrontViewType(FrontView::Sheet, SheetTime);
}

void DesktopViewController::hideFrontView() {
    if (frontviewType_ == FrontView::Sheet) {
        FormScreen::abandon(std::array{sheetScreen_});
        setFrontViewType(FrontView::None, SheetTime);
    } else if (ProgressManager::getInstance()->isShow())  // true while there is no box
        setFrontViewType(FrontView::None, SlideOutTime);
}

std::shared_ptr<UIViewController> DesktopViewController::getPushView() const {
    return controlPanelController_ ? controlPanelController_->getViewControllerByIndex(Tab::Messages)
                                   : nullptr;
}

void DesktopViewController::showPushView() {
    controlPanelController_->processClickControlItem(Tab::Messages, true);
}

bool DesktopViewController::isPushViewShown() const {
    return controlPanelController_ && controlPanelController_->shows(Tab::Messages);
}

// ---- The tiles

void DesktopViewController::loadAppContainer() {
    bridge().processLocalAppListRequest();
}

void DesktopViewController::processLocalApplicationArray(const AppRecords& apps) {
    AppRecords installed = apps, offline = apps;
    std::erase_if(installed, [](const auto& app) { return app->status == AppNotInstalled; });
    const bool isKnown = AppList::isServerKnown();
    std::erase_if(offline, [&](const auto& app) { return !isKnown || app->status != AppOnlyLocal; });
    appContainer_->show(installed);
    appContainer_->setAppCellOffLineState(offline);
    if (isDeleteShake_) setEditing(!appContainer_->isEmpty());
}

void DesktopViewController::openApp(const std::string& appId) {
    setEditing(false);  // the app may want the sensor
    bridge().processEnterApplicationRequest(appId);
}

void DesktopViewController::addApps() {
    controlPanelController_->showAppsToInstall();
}

void DesktopViewController::processUninstallApp(const std::string& appId) {
    bridge().processApplicationUninstall(appId);
}

void DesktopViewController::processLongPress() {
    setEditing(true);
    Bridge::showProcessDialog(Bridge::Dialog::Text, NSLocalizedString("pad.shaketip"));
}

void DesktopViewController::setEditing(bool editing) {
    if (!std::exchange(isDeleteShake_, editing) && !editing) return;
    appContainer_->setEditing(editing);
    doneButton_->setHidden(!editing);
    UIAccelerometer::sharedAccelerometer().setDelegate(editing ? WeakRef<UIAccelerometerDelegate>(this)
                                                               : nullptr);
    hasAcceleration_ = false;
}

/// A shake ends the editing. What counts is what a reading holds beside its slow part, which is gravity.
void DesktopViewController::accelerometerDidAccelerate(const UIAcceleration& sample) {
    CGPoint& slow = filteredAcceleration_;
    if (!std::exchange(hasAcceleration_, true)) slow = {sample.x, sample.y};
    slow = {0.1 * sample.x + 0.9 * slow.x, 0.1 * sample.y + 0.9 * slow.y};
    if (sample.x - slow.x >= ShakeStrength || sample.y - slow.y >= ShakeStrength) setEditing(false);
}
