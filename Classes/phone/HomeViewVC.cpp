#include "Classes/phone/HomeViewVC.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"
#include "Classes/common/StartCover.h"
#include "Classes/common/TapControl.h"
#include "Classes/phone/HomeForAppStoreViewController.h"
#include "Classes/phone/StartBackdrop.h"
#include "logic/LogicManagerModule.h"
#include "os/global/Global.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/UIScreen.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/RunLoop.h"
#include "platform/screens/UINavigationController.h"
#include "platform/views/CALayer.h"
#include "view/screens/Screens.h"

namespace {

constexpr CGSize BandSize{86, 359};
constexpr CGFloat BandMargin = 13;  // to the right edge
constexpr double BandDelay = 1.5;   // seconds
constexpr double BandFadeTime = 1.0;

/// An icon on a disc over its word. The main way has a white disc.
class WayButton : public TapControl {
  public:
    WayButton(const std::string& title, Icon icon, bool isMain)
        : disc_(std::make_shared<IconView>(icon, Look::color(isMain ? Palette::Accent : Palette::OnAccent),
                                           DiscSize)),
          label_(Look::centredLabel(isMain ? Look::Text::Heading : Look::Text::Caption, title, 1)) {
        disc_->setTile(UIColor::colorWithWhite(1, isMain ? 1 : 0.18), DiscSize / 2);
        disc_->setFrame({(BandSize.width - DiscSize) / 2, 10, DiscSize, DiscSize});
        label_->setTextColor(Look::color(Palette::OnAccent));
        label_->setFrame({0, disc_->frame().bottom() + 4, BandSize.width, 18});
        addSubview(disc_);
        addSubview(label_);
    }
    CGSize sizeThatFits(CGSize) const override { return {BandSize.width, 87}; }

  private:
    static constexpr CGFloat DiscSize = 48;
    void stateChanged() override {
        animateWithDuration(isHighlighted() ? 0 : 0.3,
                            [this] { disc_->setAlpha(isHighlighted() ? 0.5 : 1); });
    }

    std::shared_ptr<IconView> disc_;
    std::shared_ptr<UILabel> label_;
};

}  // namespace

void HomeViewVC::viewDidLoad() {
    hiddenNavigationBar();
    const auto backdrop = makeBody<StartBackdrop>(BandSize.width + BandMargin);
    backdrop->setFrame(view()->bounds());

    const CGSize size = view()->bounds().size;
    const CGRect band({size.width - BandMargin - BandSize.width, (size.height - BandSize.height) / 2},
                      BandSize);
    movingbgView_ = std::make_shared<UIView>(band);
    movingbgView_->setBackgroundColor(UIColor(0.03, 0.15, 0.4, 0.22));
    movingbgView_->layer()->setCornerRadius(2 * Palette::CardRadius);
    movingbgView_->setAlpha(0);
    ways_ = std::make_shared<Column>(0, UIEdgeInsets{4, 0, 0, 0});
    ways_->setFrame(band);
    for (const auto& part : {movingbgView_, std::shared_ptr<UIView>(ways_)}) {
        part->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleTopMargin |
                                  UIViewAutoresizingFlexibleBottomMargin);
        backdrop->addSubview(part);
    }
    addWay("phone.about", Icon::Info, &HomeViewVC::aboutUsBtnDown);
    addWay("phone.settings", Icon::Settings, &HomeViewVC::parameterSetting);
    addWay("phone.demos", Icon::Play, &HomeViewVC::demoCenter);
    addWay("phone.enter", Icon::Enter, &HomeViewVC::enterClient);
    if (!Global::getGlobal()->isDemo() && bridge().tryloadDirectLoadApp()) coverWhileAppOpens();
}

void HomeViewVC::coverWhileAppOpens() {
    const bool isLong = UIScreen::mainScreen().bounds().size.height >= 568;
    cover_ = StartCover::put(*ways_->superview(),
                             UIImage::imageNamed(isLong ? "defaultimgfor568.jpg" : "defaultimgfor480.jpg"));
}

void HomeViewVC::addWay(const char* titleKey, Icon icon, void (HomeViewVC::*action)()) {
    const auto button = ways_->make<WayButton>(NSLocalizedString(titleKey), icon, icon == Icon::Enter);
    button->onTap(this, [this, action] { (this->*action)(); });
}

void HomeViewVC::viewWillAppear(bool) {
    LogicManagerModule::switchDemocenterAndBaseclient(NetWorkSettingOwnServer);
    // Not in the middle of this screen's own coming.
    RunLoop::main().callAfter(0, this, [this] {
        UINavigationController* navigation = navigationController();
        if (Global::getGlobal()->isDemo() && navigation && navigation->topViewController().get() == this)
            navigation->pushViewController(std::make_shared<HomeForAppStoreViewController>(), false);
    });
}

void HomeViewVC::viewDidDisappear(bool) {
    if (cover_) cover_->removeFromSuperview();
}

void HomeViewVC::viewDidAppear(bool) {
    RunLoop::main().callAfter(BandDelay, this, [this] { doAnimation(); });
}

void HomeViewVC::doAnimation() {
    UIView::animateWithDuration(BandFadeTime, [this] { movingbgView_->setAlpha(1); });
}

void HomeViewVC::aboutUsBtnDown() {
    push(Screens::make(ScreenId::About));
}

void HomeViewVC::parameterSetting() {
    push(Screens::make(ScreenId::Settings));
}

void HomeViewVC::demoCenter() {
    push(Screens::make(ScreenId::DemoCenter));
}

void HomeViewVC::enterClient() {
    push(Screens::make(ScreenId::Home));
}
