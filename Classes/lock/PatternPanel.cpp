#include "Classes/lock/PatternPanel.h"

#include <cmath>

#include "Classes/common/Look.h"
#include "Classes/lock/PqPasswordView.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UIImageView.h"

namespace {
constexpr CGFloat Width = 300;
constexpr CGFloat LogoSide = 60;
constexpr CGFloat PromptHeight = 44;  // two lines
constexpr CGFloat GridTop = 140;
constexpr CGFloat SmallestHeight = 460;
}  // namespace

PatternPanel::PatternPanel()
    : background(std::make_shared<UIImageView>()),
      logo(std::make_shared<UIImageView>()),
      infoLabel(Look::centredLabel(Look::Text::Body, {}, 2)),
      clearButton(std::make_shared<UIButton>()),
      grid(std::make_shared<PqPasswordView>(CGRect())) {
    logo->setContentMode(UIViewContentMode::ScaleAspectFit);
    clearButton->setTitle(NSLocalizedString("pattern.forget"));
    clearButton->setFont(Look::font(Look::Text::Body));
    clearButton->setTitleColor(Look::color(Palette::Accent));
    for (const auto& part :
         std::initializer_list<std::shared_ptr<UIView>>{background, logo, infoLabel, clearButton, grid})
        addSubview(part);
}

void PatternPanel::layoutSubviews() {
    const CGSize size = bounds().size;
    const CGFloat middle = std::floor(size.width / 2), side = PqPasswordView::Side;
    background->setFrame(bounds());
    if (size.height < GridTop + side - frame().origin.y) return layoutSideways();
    // The grid keeps its place on the screen, whether a title bar lies above the panel or not.
    const CGFloat above = frame().origin.y;
    const CGFloat extra = std::max(0.0, std::floor((size.height + above - SmallestHeight) / 2));
    const CGFloat top = GridTop + extra - above;
    grid->setFrame({middle - side / 2, top, side, side});
    infoLabel->setFrame(
        {middle - Width / 2, top - PromptHeight - (logo->image() ? 0 : 20), Width, PromptHeight});
    logo->setFrame({middle - LogoSide / 2, top - PromptHeight - LogoSide, LogoSide, LogoSide});
    clearButton->setFrame(
        {middle - Width / 2, top + side - 6 + std::min(extra / 2, 24.0), Width, Palette::TouchHeight});
}

/// An app below the lock can turn the phone's screen. All circles have to stay within reach.
void PatternPanel::layoutSideways() {
    const CGSize size = bounds().size;
    const CGFloat side = PqPasswordView::Side, room = size.width - side, middle = std::floor(size.height / 2);
    grid->setFrame({room, middle - side / 2, side, side});
    logo->setFrame({std::floor((room - LogoSide) / 2), middle - PromptHeight - LogoSide, LogoSide, LogoSide});
    infoLabel->setFrame({0, middle - PromptHeight, room, PromptHeight});
    clearButton->setFrame({0, middle, room, Palette::TouchHeight});
}
