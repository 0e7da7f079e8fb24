#include "Classes/pad/PadHomeVC.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/ActionButton.h"
#include "Classes/common/Look.h"
#include "Classes/common/StartCover.h"
#include "Classes/pad/PadManagerVC.h"
#include "Classes/pad/Wallpaper.h"
#include "logic/LogicManagerModule.h"
#include "os/global/Global.h"
#include "platform/graphics/UIImage.h"
#include "platform/screens/UINavigationController.h"
#include "platform/views/CALayer.h"

namespace {

constexpr CGFloat Left = 96;
constexpr CGSize ButtonSize{184, 56};

std::shared_ptr<UILabel> whiteWords(Look::Text style, const char* key, CGFloat size, const CGRect& frame) {
    const auto label = Look::label(style, NSLocalizedString(key), 0);
    label->setFont(label->font().fontWithSize(size));
    label->setTextColor(UIColor::colorWithWhite(1, style == Look::Text::Display ? 1 : 0.85));
    label->setFrame(frame);
    return label;
}

}  // namespace

void PadHomeVC::loadView() {
    setView(std::make_shared<Wallpaper>(Wallpaper::Tiles::Coloured));
}

void PadHomeVC::viewDidLoad() {
    const auto logo = std::make_shared<UIImageView>(UIImage::imageNamed("start_logo.png"));
    logo->setFrame({Left, 168, 64, 64});
    view()->addSubview(logo);
    view()->addSubview(whiteWords(Look::Text::Display, "core.windowtitle", 52, {Left + 84, 164, 480, 72}));
    view()->addSubview(whiteWords(Look::Text::Body, "phone.purpose", 28, {Left, 260, 560, 90}));

    const auto addWay = [this](ActionButton::Kind kind, const char* key, Icon icon, CGFloat x) {
        const auto button = std::make_shared<ActionButton>(kind, NSLocalizedString(key), icon);
        button->setFrame({{x, 392}, ButtonSize});
        button->layer()->setCornerRadius(Palette::ControlRadius);
        view()->addSubview(button);
        return button;
    };
    const auto enterBtn = addWay(ActionButton::Kind::Plain, "common.enter", Icon::Enter, Left);
    enterBtn->setBackgroundColor(Look::color(Palette::Surface));
    enterBtn->onTap(this, [this] { enterHome(); });
    const auto demoBtn = addWay(ActionButton::Kind::OnAccent, "common.democenter", Icon::Play,
                                Left + ButtonSize.width + Palette::Margin);
    demoBtn->setBackgroundColor(UIColor::colorWithWhite(1, 0.18));
    demoBtn->onTap(this, [this] { enterDemo(); });

    if (EngineBridge::current().tryloadDirectLoadApp() && !Global::getGlobal()->isDemo())
        cover_ = StartCover::put(*view(), UIImage::imageNamed("defaultimg.jpg"));
}

void PadHomeVC::viewWillAppear(bool animated) {
    LogicManagerModule::switchDemocenterAndBaseclient(NetWorkSettingOwnServer);
    // A start app has opened already, and stands as it likes.
    const bool isCovered = cover_ && cover_->superview();
    if (!Global::getGlobal()->isDemo() && !isCovered) PadBaseVC::viewWillAppear(animated);
}

void PadHomeVC::viewDidDisappear(bool) {
    if (cover_) cover_->removeFromSuperview();
}

void PadHomeVC::enter(bool isDemoCenter) {
    if (navigationController()->topViewController().get() != this) return;  // it is sliding away already
    if (isDemoCenter) LogicManagerModule::switchDemocenterAndBaseclient(NetWorkSettingDemoCentre);
    const auto container = PadManagerVC::getInstance();
    container->setIsDemoCenter(isDemoCenter);
    navigationController()->pushViewController(container, true);
}

unsigned PadHomeVC::supportedInterfaceOrientations() {
    return Global::getGlobal()->isDemo() ? UIInterfaceOrientationMaskPortrait
                                         : UIInterfaceOrientationMaskLandscape;
}

UIInterfaceOrientation PadHomeVC::preferredInterfaceOrientationForPresentation() {
    return Global::getGlobal()->isDemo() ? UIInterfaceOrientationPortrait
                                         : PadBaseVC::preferredInterfaceOrientationForPresentation();
}
