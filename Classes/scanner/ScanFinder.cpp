#include "Classes/scanner/ScanFinder.h"

#include "Classes/common/ActionButton.h"
#include "Classes/common/Look.h"
#include "platform/controls/UIImageView.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/NSTimer.h"
#include "platform/views/CALayer.h"

namespace {

constexpr CGFloat TabletSide = 335;
constexpr CGFloat TabletTop = 200;  // on the screen
constexpr CGFloat PhoneSide = 220;
constexpr CGFloat LineHeight = 15;
constexpr CGFloat LineStep = 2;
constexpr double StepSeconds = 0.02;

/// Darkens the picture around the frame.
class Shade : public UIView {
  public:
    explicit Shade(const UIView& frame) : frame_(frame) { setUserInteractionEnabled(false); }
    void drawRect(const CGRect&, CGContext& context) override {
        const CGRect hole = frame_.frame();
        const CGSize all = bounds().size;
        context.setFillColor(UIColor::colorWithWhite(0, 0.55));
        context.fillRect({0, 0, all.width, hole.origin.y});
        context.fillRect({0, hole.bottom(), all.width, all.height - hole.bottom()});
        context.fillRect({0, hole.origin.y, hole.origin.x, hole.size.height});
        context.fillRect({hole.right(), hole.origin.y, all.width - hole.right(), hole.size.height});
    }

  private:
    const UIView& frame_;
};

}  // namespace

ScanFinder::ScanFinder()
    : picture_(std::make_shared<UIImageView>()),
      scanCropIv_(std::make_shared<UIImageView>(UIImage::imageNamed("decordkung4pad.png"))),
      movelineIv_(std::make_shared<UIImageView>(UIImage::imageNamed("decordline4pad.png"))),
      shade_(std::make_shared<Shade>(*scanCropIv_)),
      tipLabel_(Look::centredLabel(Look::Text::Detail, NSLocalizedString("common.decord.tip"), 1)),
      torch_(std::make_shared<ActionButton>(ActionButton::Kind::OnAccent, "", Icon::Torch)) {
    setBackgroundColor(UIColor::blackColor());
    setClipsToBounds(true);
    picture_->setContentMode(UIViewContentMode::ScaleAspectFill);
    tipLabel_->setTextColor(UIColor::whiteColor());
    torch_->setHidden(Look::isTablet());
    torch_->layer()->setCornerRadius(Palette::TouchHeight / 2);
    showTorch(false);
    for (const auto& part : std::initializer_list<std::shared_ptr<UIView>>{picture_, shade_, scanCropIv_,
                                                                           movelineIv_, tipLabel_, torch_})
        addSubview(part);
}

void ScanFinder::setPicture(const std::shared_ptr<UIImage>& picture) {
    picture_->setImage(picture);
}

CGPoint ScanFinder::aimIn(const UIImage& picture) const {
    const CGSize seen = bounds().size, all = picture.size();
    const CGFloat scale = std::max(seen.width / all.width, seen.height / all.height);  // it fills the screen
    const CGRect crop = scanCropIv_->frame();
    const auto fraction = [scale](CGFloat middle, CGFloat side, CGFloat whole) {
        return 0.5 + (middle - side / 2) / scale / whole;
    };
    return {fraction(crop.origin.x + crop.size.width / 2, seen.width, all.width),
            fraction(crop.origin.y + crop.size.height / 2, seen.height, all.height)};
}

void ScanFinder::showTorch(bool isOn) {
    torch_->setTitle(NSLocalizedString(isOn ? "common.decord.closelight" : "common.decord.openlight"));
    torch_->setBackgroundColor(isOn ? Look::color(Palette::Accent) : UIColor::colorWithWhite(1, 0.2));
}

void ScanFinder::layoutSubviews() {
    const CGSize size = bounds().size;
    const CGFloat side = Look::isTablet() ? TabletSide : PhoneSide;
    const CGFloat top =
        Look::isTablet() ? TabletTop - frame().origin.y : std::floor((size.height - side) / 3);
    const CGRect crop(std::floor((size.width - side) / 2), top, side, side);
    picture_->setFrame(bounds());
    shade_->setFrame(bounds());
    scanCropIv_->setFrame(crop);
    tipLabel_->setFrame({0, crop.bottom() + 15, size.width, 21});
    torch_->setFrame({std::floor(size.width / 2) - 80, crop.bottom() + 56, 160, Palette::TouchHeight});
    placeLine();
}

void ScanFinder::didMoveToWindow() {
    if (const auto running = std::exchange(timer_, nullptr)) running->invalidate();
    if (window())
        timer_ = NSTimer::scheduledTimerWithTimeInterval(
            StepSeconds, this, [this](NSTimer&) { animation1(); }, true);
}

void ScanFinder::animation1() {
    step_ += movesUp_ ? -1 : 1;
    placeLine();
    movesUp_ = movesUp_ ? step_ > 2 : step_ * LineStep >= scanCropIv_->frame().size.height - LineHeight - 3;
}

void ScanFinder::placeLine() {
    const CGRect crop = scanCropIv_->frame();
    movelineIv_->setFrame(
        {crop.origin.x + (movesUp_ ? 0 : 5), crop.origin.y + step_ * LineStep, crop.size.width, LineHeight});
}
