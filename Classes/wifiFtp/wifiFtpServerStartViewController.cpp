#include "Classes/wifiFtp/wifiFtpServerStartViewController.h"

#include "Classes/common/ActionButton.h"
#include "Classes/common/Form.h"
#include "Classes/common/Row.h"
#include "Classes/wifiFtp/NetworkController.h"
#include "Classes/wifiFtp/wifiFtpSettingViewController.h"
#include "html/view/notices/kestToastView.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/dialogs/UIAlertView.h"
#include "platform/loop/NSTimer.h"
#include "view/screens/HandedDocuments.h"

namespace {
constexpr NSTimeInterval WatchInterval = 5;
constexpr CGFloat SignSize = 72;
}  // namespace

wifiFtpServerStartViewController::~wifiFtpServerStartViewController() {
    stopFtpServer();
}

void wifiFtpServerStartViewController::viewDidLoad() {
    NSFileManager::createFolder(Utils::rootPath());
    settings_ = FtpSettings::loadSetting();
    currentServerState_ = NetworkController::fetchSSIDInfo() ? State::Stopped : State::NoWifi;
    makeViews();
    setAllStateViewsState();
    wifiStateTimer_ = NSTimer::scheduledTimerWithTimeInterval(
        WatchInterval, this, [this](NSTimer&) { listenWifiState(); }, true);
    observe(FtpSettingsChanged,
            [this](const NSNotification& notice) { onFtpParasChanged(FtpSettings::from(notice.userInfo)); });
}

// ---- What it shows

void wifiFtpServerStartViewController::makeViews() {
    setTitle(NSLocalizedString("common.remotemanager"));
    setLeftBarItem(NSLocalizedString("ftp.close"));
    setRightBarItem(NSLocalizedString("common.setting"));

    const auto form = makeBody<Form>();
    const auto state = form->addCard({}, Card::Kind::Text);
    toggleServerStateImageView_ = std::make_shared<IconView>(Icon::Wifi, UIColor(), SignSize);
    state->addCentred(toggleServerStateImageView_);
    wifiStateTipLable_ = state->add(Look::centredLabel(Look::Text::Detail));
    ftpUrlLable_ = state->add(Look::centredLabel(Look::Text::Title));
    ftpUrlLable_->setTextColor(Look::color(Palette::Accent));

    const auto facts = form->addCard();
    networkRow_ = facts->make<Row>(NSLocalizedString("ftp.network"), Icon::Globe);
    loginRow_ = facts->make<Row>(NSLocalizedString("ftp.login"), Icon::Lock);
    refusedRow_ = facts->make<Row>(NSLocalizedString("ftp.refused"), Icon::Warning);
    Column::show(*refusedRow_, false);

    const auto footer = addFooter();
    startButton_ = footer->make<ActionButton>(ActionButton::Kind::Primary, "");
    stopButton_ =
        footer->make<ActionButton>(ActionButton::Kind::Danger, NSLocalizedString("common.stopservice"));
    for (const auto& button : {startButton_, stopButton_})
        button->onTap(this, [this] { toggleServerState(); });
}

void wifiFtpServerStartViewController::setAllStateViewsState() {
    const bool runs = currentServerState_ == State::Running, hasWifi = currentServerState_ != State::NoWifi;
    const WifiNetwork network = NetworkController::fetchSSIDInfo().value_or(WifiNetwork());
    if (hasWifi) BSSID_ = network.BSSID;

    toggleServerStateImageView_->setColor(Look::color(runs      ? Palette::OnAccent
                                                      : hasWifi ? Palette::Accent
                                                                : Palette::DisabledText));
    toggleServerStateImageView_->setTile(Look::color(runs      ? Palette::Success
                                                     : hasWifi ? Palette::AccentTint
                                                               : Palette::DisabledSurface),
                                         SignSize / 2);
    wifiStateTipLable_->setText(
        NSLocalizedString(runs ? "common.typeinaddressbar" : "common.manageFromComputer"));
    ftpUrlLable_->setText("ftp://" + NetworkController::localWifiIPAddress() + ":" +
                          std::to_string(settings_.ftpPort));
    Column::show(*ftpUrlLable_, runs);
    Look::resized(*wifiStateTipLable_);

    networkRow_->setValue(network.SSID.empty() ? NSLocalizedString("common.unknown") : network.SSID);
    Column::show(*networkRow_, hasWifi);
    loginRow_->setValue(settings_.isAnonymous ? NSLocalizedString("ftp.anybody")
                        : settings_.isOpen()  ? settings_.userName
                                              : NSLocalizedString("ftp.nobody"));
    loginRow_->setDetail(settings_.isAnonymous ? NSLocalizedString("ftp.anybody.detail")
                         : settings_.isOpen()  ? ""
                                               : NSLocalizedString("ftp.nobody.detail"));

    startButton_->setTitle(NSLocalizedString(hasWifi ? "common.startservice" : "common.nowifi"));
    startButton_->setEnabled(hasWifi);
    Column::show(*startButton_, !runs);
    Column::show(*stopButton_, runs);
}

void wifiFtpServerStartViewController::didRefuseLogin(const std::string& address, int tries) {
    refusedRow_->setValue(std::to_string(tries));
    refusedRow_->setDetail(NSString::format(NSLocalizedString("ftp.refused.detail"), {address}));
    Column::show(*refusedRow_, true);
}

/// On this screen, also while the settings still lie over it.
void wifiFtpServerStartViewController::toast(const std::string& text) {
    kestToastView::getInstance()->showToastViewWithContent(text, shared_from_this());
}

// ---- The server

void wifiFtpServerStartViewController::toggleServerState() {
    if (currentServerState_ == State::Running) {
        stopFtpServer();
        currentServerState_ = State::Stopped;
    } else if (!NetworkController::fetchSSIDInfo()) {
        // Lost since the last look; a server started now would wait for just any network.
        currentServerState_ = State::NoWifi;
    } else {
        startFtpServer();
    }
    serverStopedByUser_ = !theServer_;
    setAllStateViewsState();
}

void wifiFtpServerStartViewController::startFtpServer() {
    HandedDocuments::keepChanged();
    theServer_ = std::make_unique<FtpServer>(settings_.ftpPort, Utils::rootPath(), this);
    if (theServer_->isListening()) {
        currentServerState_ = State::Running;
        return UIApplication::sharedApplication().setIdleTimerDisabled(true);
    }
    theServer_.reset();
    serverStopedByUser_ = true;
    currentServerState_ = State::Stopped;
    toast(NSString::format(NSLocalizedString("ftp.portbusy"), {std::to_string(settings_.ftpPort)}));
}

void wifiFtpServerStartViewController::stopFtpServer() {
    if (theServer_) UIApplication::sharedApplication().setIdleTimerDisabled(false);
    theServer_.reset();
}

/// A server that lost its network starts again when that one is back, but never on another.
void wifiFtpServerStartViewController::listenWifiState() {
    const State before = currentServerState_;
    const auto network = NetworkController::fetchSSIDInfo();
    const bool isAnother = network && !BSSID_.empty() && !network->BSSID.empty() && network->BSSID != BSSID_;
    if (isAnother) serverStopedByUser_ = true;
    if (!network || serverStopedByUser_) {
        stopFtpServer();
        currentServerState_ = network ? State::Stopped : State::NoWifi;
    } else if (!theServer_) {
        startFtpServer();
    }
    if (currentServerState_ != before || isAnother) setAllStateViewsState();
}

void wifiFtpServerStartViewController::onFtpParasChanged(const FtpSettings& saved) {
    if (saved.worksLike(settings_)) return;
    toast(NSLocalizedString(theServer_ ? "common.wifisettingchanged" : "common.modifySuccess"));
    settings_ = saved;
    stopFtpServer();
    serverStopedByUser_ = true;
    currentServerState_ = NetworkController::fetchSSIDInfo() ? State::Stopped : State::NoWifi;
    setAllStateViewsState();
}

// ---- The title bar

void wifiFtpServerStartViewController::leftBarButtonItemDown() {
    const auto answered = [self = WeakRef<wifiFtpServerStartViewController>(this)](int button) {
        if (!self || button != 1) return;
        self->wifiStateTimer_->invalidate();
        self->stopFtpServer();
        self->close();
    };
    std::make_shared<UIAlertView>("", NSLocalizedString("common.exitremotemanager"), answered,
                                  NSLocalizedString("common.cancel"),
                                  std::vector{NSLocalizedString("common.ok")})
        ->show();
}

void wifiFtpServerStartViewController::rightBarButtonItemDown() {
    presentViewController(std::make_shared<wifiFtpSettingViewController>(), true);
}
