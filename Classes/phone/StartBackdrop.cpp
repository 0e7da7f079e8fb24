#include "Classes/phone/StartBackdrop.h"

#include "Classes/common/Column.h"
#include "Classes/common/Look.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/UIScreen.h"
#include "platform/graphics/UIImage.h"

namespace {

constexpr CGFloat Left = 24;
constexpr CGFloat SignSize = 64;

const char* pictureName() {
    if (Look::isTablet() || UIScreen::mainScreen().coveredByStatusBar() == 0) return "homebg460.jpg";
    return UIScreen::mainScreen().bounds().size.height < 568 ? "homebg480.jpg" : "homebg568.jpg";
}

}  // namespace

StartBackdrop::StartBackdrop(CGFloat freeAtRight)
    : picture_(std::make_shared<UIImageView>(UIImage::imageNamed(pictureName()))),
      sign_(std::make_shared<UIImageView>(UIImage::imageNamed("start_logo.png"))),
      words_(std::make_shared<Column>(6)),
      freeAtRight_(freeAtRight) {
    setClipsToBounds(true);
    picture_->setContentMode(UIViewContentMode::ScaleAspectFill);
    const auto name = words_->add(Look::label(Look::Text::Display, NSLocalizedString("core.windowtitle"), 0));
    name->setFont(name->font().fontWithSize(34));
    name->setTextColor(Look::color(Palette::OnAccent));
    const auto purpose = words_->add(Look::label(Look::Text::Body, NSLocalizedString("phone.purpose"), 0));
    purpose->setTextColor(UIColor::colorWithWhite(1, 0.85));
    addSubview(picture_);
    addSubview(sign_);
    addSubview(words_);
}

void StartBackdrop::layoutSubviews() {
    const CGSize size = bounds().size;
    const CGFloat width = size.width - freeAtRight_ - Left - Palette::Margin;
    picture_->setFrame(bounds());
    sign_->setFrame({Left, static_cast<CGFloat>(static_cast<int>(size.height * 0.14)), SignSize, SignSize});
    words_->setFrame(
        {Left, sign_->frame().bottom() + Palette::Margin, width, Look::heightOf(*words_, width)});
}
