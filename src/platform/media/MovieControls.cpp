#include "platform/media/MovieControls.h"

#include "platform/controls/UIButton.h"
#include "platform/controls/UILabel.h"
#include "platform/controls/UISlider.h"
#include "platform/device/NSBundle.h"
#include "platform/loop/NSTimer.h"
#include "platform/media/MPMoviePlayer.h"

namespace {

constexpr CGFloat BarHeight = 52;
constexpr CGFloat PartHeight = 32;
constexpr CGFloat Gap = 10;
constexpr CGFloat ButtonWidth = 70;
constexpr CGFloat TimeWidth = 46;
constexpr NSTimeInterval RefreshInterval = 0.2;

std::string minutesAndSeconds(double time) {
    const int seconds = static_cast<int>(time);
    return std::to_string(seconds / 60) + (seconds % 60 < 10 ? ":0" : ":") + std::to_string(seconds % 60);
}

}  // namespace

MovieControls::MovieControls(MPMoviePlayer& player, const CGRect& screen)
    : UIView(CGRect(0, screen.size.height - BarHeight, screen.size.width, BarHeight)),
      player_(&player),
      button_(
          std::make_shared<UIButton>(CGRect(Gap, Gap, ButtonWidth, PartHeight), UIButtonType::RoundedRect)),
      slider_(std::make_shared<UISlider>()),
      time_(std::make_shared<UILabel>()) {
    setBackgroundColor(UIColor::blackColor().colorWithAlphaComponent(0.5));
    setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleTopMargin);
    const CGFloat sliderLeft = ButtonWidth + 2 * Gap, timeLeft = screen.size.width - Gap - TimeWidth;
    button_->addTarget(
        this, [this](UIControl&) { togglePlaying(); }, UIControlEventTouchUpInside);
    slider_->setFrame({sliderLeft, Gap, timeLeft - sliderLeft, PartHeight});
    slider_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
    const auto seek = [this](UIControl&) {
        if (player_) player_->setCurrentPlaybackTime(slider_->value() * player_->duration());
    };
    slider_->addTarget(this, seek, UIControlEventValueChanged);
    time_->setFrame({timeLeft, Gap, TimeWidth, PartHeight});
    time_->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin);
    time_->setFont(UIFont::systemFontOfSize(13));
    time_->setTextColor(UIColor::whiteColor());
    time_->setTextAlignment(UITextAlignmentRight);
    addSubview(button_);
    addSubview(slider_);
    addSubview(time_);
    showState();
    NSTimer::scheduledTimerWithTimeInterval(
        RefreshInterval, this, [this](NSTimer&) { showState(); }, true);
}

void MovieControls::togglePlaying() {
    if (!player_) return;
    if (player_->isPlaying()) {
        player_->pause();
    } else {
        player_->play();
    }
    showState();
}

void MovieControls::showState() {
    if (!player_) return;
    const double now = player_->currentPlaybackTime(), all = player_->duration();
    button_->setTitle(NSLocalizedString(player_->isPlaying() ? "media.pause" : "media.play"));
    slider_->setEnabled(all > 0);
    if (all > 0 && !slider_->isHighlighted()) slider_->setValue(now / all);
    time_->setText(minutesAndSeconds(now));
}
