#include "Classes/manage/settings/AnimationChooser.h"

#include <cmath>

#include "Classes/common/Look.h"
#include "Classes/common/Row.h"
#include "os/global/Global.h"
#include "platform/controls/UISwitch.h"
#include "platform/views/CALayer.h"
#include "view/window/WinManagerModule.h"

namespace {

struct Way {
    SwitchPageAnimationOptions animation;
    Icon icon;
    const char* titleKey;
};
constexpr Way Left{AnimationSlideLeft, Icon::SlideLeft, "manage.animation.left"};
constexpr Way Right{AnimationSlideRight, Icon::SlideRight, "manage.animation.right"};
constexpr Way Up{AnimationSlideUp, Icon::SlideUp, "manage.animation.up"};
constexpr Way Down{AnimationSlideDown, Icon::SlideDown, "manage.animation.down"};
constexpr Way Fade{AnimationFade, Icon::Fade, "manage.animation.fade"};
constexpr Way Zoom{AnimationZoom, Icon::Zoom, "manage.animation.zoom"};

// The first one is chosen when the switch is turned on.
constexpr std::array OpeningWays{Left, Right, Down, Up, Fade, Zoom};
constexpr std::array ClosingWays{Right, Left, Up, Down, Fade, Zoom};

constexpr CGFloat WayHeight = 58;

/// An icon over its word.
class WayTile : public TapControl {
  public:
    explicit WayTile(const Way& way)
        : icon_(std::make_shared<IconView>(way.icon, UIColor())),
          label_(Look::centredLabel(Look::Text::Caption, NSLocalizedString(way.titleKey), 1)) {
        layer()->setCornerRadius(Palette::ControlRadius);
        addSubview(icon_);
        addSubview(label_);
        stateChanged();
    }
    void layoutSubviews() override {
        icon_->setFrame({0, 8, bounds().size.width, IconView::Size});
        label_->setFrame({0, 35, bounds().size.width, 18});
    }

  private:
    void stateChanged() override {
        const UIColor color = Look::color(isSelected() ? Palette::Accent : Palette::SecondaryText);
        icon_->setColor(color);
        label_->setTextColor(color);
        setBackgroundColor(Look::color(isSelected() || isHighlighted() ? Palette::AccentTint : 0));
    }

    std::shared_ptr<IconView> icon_;
    std::shared_ptr<UILabel> label_;
};

class Strip : public UIView {
  public:
    CGSize sizeThatFits(CGSize available) const override { return {available.width, WayHeight + 12}; }
    void layoutSubviews() override {
        const CGFloat step = std::floor((bounds().size.width - 2 * Palette::Gap) / subviewCount());
        for (int i = 0; i < subviewCount(); ++i)
            subviewAt(i)->setFrame({Palette::Gap + i * step, 0, step, WayHeight});
    }
};

JRef<String*>& storedName(AnimationChooser::Moment moment) {
    OaSetInfo& settings = *Global::getGlobal()->getOaSetInfo();
    return moment == AnimationChooser::Moment::Opening ? settings.openAnimation_ : settings.closeAnimation_;
}

SwitchPageAnimationOptions stored(AnimationChooser::Moment moment) {
    return Utils::parserAnimation(storedName(moment), AnimationNone);
}

}  // namespace

AnimationChooser::AnimationChooser(Moment moment) : moment_(moment) {
    const bool opens = moment == Moment::Opening;
    const std::string title = NSLocalizedString(opens ? "manage.animation.open" : "manage.animation.close");
    switchRow_ = make<SwitchRow>(title, false);
    UISwitch& toggle = switchRow_->control();
    toggle.addTarget(
        this, [this, &toggle](UIControl&) { choose(toggle.isOn() ? ways_.front().first : AnimationNone); },
        UIControlEventValueChanged);
    strip_ = make<Strip>();
    for (const Way& way : opens ? OpeningWays : ClosingWays) {
        const auto tile = std::make_shared<WayTile>(way);
        tile->onTap(this, [this, animation = way.animation] { choose(animation); });
        strip_->addSubview(tile);
        ways_.emplace_back(way.animation, tile);
    }
    refresh();
}

void AnimationChooser::refresh() {
    switchRow_->control().setOn(stored(moment_) != AnimationNone, false);
    showChoice(stored(moment_));
}

void AnimationChooser::showChoice(SwitchPageAnimationOptions animation) {
    for (const auto& [own, tile] : ways_) tile->setSelected(own == animation);
    show(*strip_, animation != AnimationNone);
}

void AnimationChooser::choose(SwitchPageAnimationOptions animation) {
    showChoice(animation);
    storedName(moment_) = Utils::getAnimationStr(animation);
    const SwitchPageAnimationOptions opening = stored(Moment::Opening), closing = stored(Moment::Closing);
    WinManagerModule::instance()->setEnterPageAnimationOption(opening);
    WinManagerModule::instance()->setClosePageAnimationOption(closing);
    Global::getGlobal()->getOaSetInfo()->isAnimation_ = opening != AnimationNone || closing != AnimationNone;
    Global::getGlobal()->saveSetting();
}
