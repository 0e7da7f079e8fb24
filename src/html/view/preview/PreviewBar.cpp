#include "html/view/preview/PreviewBar.h"

#include <cmath>

#include "html/view/pens/PictureButton.h"
#include "os/graphics/Palette.h"
#include "os/utils/Sizes.h"
#include "platform/graphics/CGContext.h"

namespace {
constexpr int TextExtraDp = 40;  // what a text gets more than a picture
constexpr CGFloat DimmedAlpha = 0.3;
}  // namespace

PreviewBar::PreviewBar(const CGRect& frame, const std::vector<PageCell>& cells, const UIFont& font,
                       const Weakable* target)
    : UIView(frame) {
    const CGFloat extra = Utils::getPixelByDp(TextExtraDp);
    const auto texts = std::ranges::count_if(cells, [](const PageCell& cell) { return !cell.text.empty(); });
    const CGFloat share = std::floor((frame.size.width - extra * CGFloat(texts)) / CGFloat(cells.size()));
    CGFloat x = 0;
    for (const PageCell& cell : cells) {
        const auto button = makePictureButton(cell.image, cell.pressedImage, target, cell.action);
        button->setFrame({x, 0, cell.text.empty() ? share : share + extra, frame.size.height});
        button->setTitle(cell.text);
        button->setFont(font);
        button->setTitleColor(UIColor::colorWithARGB(Palette::Text));
        if (cell.isDimmed) button->setAlpha(DimmedAlpha);
        addSubview(button);
        x = button->frame().right();
    }
}

void PreviewBar::drawRect(const CGRect&, CGContext& context) {
    context.setFillColor(UIColor::colorWithARGB(Palette::Separator));
    context.fillRect({0, 0, bounds().size.width, 1});
}
