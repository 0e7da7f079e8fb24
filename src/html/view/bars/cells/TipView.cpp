#include "html/view/bars/cells/TipView.h"

#include <algorithm>

#include "html/view/bars/cells/StateCell.h"
#include "html/view/core/View.h"
#include "os/global/ResMng.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UIImageView.h"
#include "platform/controls/UILabel.h"
#include "platform/views/CALayer.h"

using Utils::getPixelByDp;

namespace {
constexpr unsigned Orange = 0xFFFF8800;
constexpr unsigned White = 0xFFFFFFFF;

EdgeSizes paddingOf(const CSSTable& style, int base) {
    EdgeSizes sides{getPixelByDp(2), getPixelByDp(4), getPixelByDp(2), getPixelByDp(4)};
    style.getPaddingByKey("tip-padding", base, 0, sides);
    for (int* side : {&sides.top, &sides.right, &sides.bottom, &sides.left}) *side = std::max(0, *side);
    return sides;
}

/// From one digit to six: the label clips what is longer.
int textWidth(Font& font, const std::string& text) {
    const auto widthOf = [&](const std::string& sample) {
        const JRef<String*> measured = newString(sample);
        return font.measureTextWidth(measured, 0, measured->NSLength());
    };
    return std::clamp(widthOf(text), widthOf("8"), widthOf("888888"));
}
}  // namespace

TipView::TipView(UIView& host, View& owner) : host_(&host), owner_(&owner) {}

TipView::~TipView() {
    if (container_) container_->removeFromSuperview();
}

void TipView::setText(const std::string& text) {
    text_ = withLineBreaks(text);
    getUiView();
}

void TipView::setHidden(bool isHidden) {
    isHidden_ = isHidden;
    getUiView();
}

void TipView::makeViews() {
    container_ = std::make_shared<UIImageView>();
    container_->setUserInteractionEnabled(false);
    container_->setClipsToBounds(true);
    overlay_ = std::make_shared<UIImageView>();
    container_->addSubview(overlay_);
    label_ = std::make_shared<UILabel>();
    label_->setLineBreakMode(UILineBreakModeClip);
    label_->setTextAlignment(UITextAlignmentCenter);
    container_->addSubview(label_);
}

std::shared_ptr<UIView> TipView::getUiView() {
    const bool isSeen = !isHidden_ && !text_.empty();
    if (container_) container_->setHidden(!isSeen);
    if (!isSeen || !host_ || !owner_) return container_;
    if (!container_) makeViews();

    const CSSTable& style = owner_->style;
    JRef<ImageExt*> picture, overlay;
    owner_->setImageWithImageName(style.getImageForKey("tip-background-image"), picture, "");
    owner_->setImageWithImageName(style.getImageForKey("tip-overlay"), overlay, "smallbubbles_overlay.png");
    const JRef<Font*> font = ResMng::getFont(style.getFontWeightByKey("tip-font-weight", 0),
                                             style.getFontSizeForKey("tip-font-size", 16, false));
    setViewSize(style, *font, picture);
    resetTipViewPointByTiptopTipright(style);
    if (picture && style.contains("tip-width")) placeAsPicture(style);

    container_->setFrame(frame_);
    container_->setImage(nativeImage(picture));
    container_->setBackgroundColor(toUIColor(style.getColorForKey("tip-background-color", Orange)));
    CALayer& layer = *container_->layer();
    layer.setBorderWidth(border_);
    layer.setBorderColor(toUIColor(style.getColorForKey("tip-border-color", White)));
    layer.setCornerRadius(getPixelByDp(style.get("tip-border-radius"), 4));
    overlay_->setFrame({{}, frame_.size});
    overlay_->setImage(nativeImage(overlay));
    label_->setFrame(labelFrame_);
    label_->setFont(font->getSysFont());
    label_->setTextColor(toUIColor(style.getColorForKey("tip-color", White)));
    label_->setText(text_);
    host_->addSubview(container_);
    return container_;
}

void TipView::setViewSize(const CSSTable& style, Font& font, const JRef<ImageExt*>& picture) {
    const CGSize room = host_->bounds().size;
    border_ = std::clamp(style.getBorderSize("tip-border-size", 1, false), 0, getPixelByDp(2));
    const EdgeSizes padding = paddingOf(style, int(room.width));
    const int besideText = 2 * border_ + padding.left + padding.right;
    const int aroundLine = 2 * border_ + padding.top + padding.bottom;
    const int fixedWidth = style.getStyleWidthByKey("tip-width", int(room.width));
    const int fixedHeight = style.getStyleHeightByKey("tip-height", int(room.height));

    int width = fixedWidth > SizeNotSet ? fixedWidth : textWidth(font, text_) + besideText;
    int height = fixedHeight > SizeNotSet ? fixedHeight : font.getHeight() + aroundLine;
    labelFrame_ =
        CGRect(border_ + padding.left, border_ + padding.top, width - besideText, height - aroundLine);
    // A picture keeps its proportions along the side that the style sets.
    if (picture && picture->getWidth() > 0 && picture->getHeight() > 0) {
        if (fixedWidth > SizeNotSet) {
            height = picture->getHeight() * width / picture->getWidth();
        } else if (fixedHeight > SizeNotSet) {
            width = picture->getWidth() * height / picture->getHeight();
        }
    }
    frame_.size = {std::max(0.0, std::min<CGFloat>(width, room.width)),
                   std::min<CGFloat>(height, room.height)};
}

void TipView::resetTipViewPointByTiptopTipright(const CSSTable& style) {
    const CGSize room = host_->bounds().size;
    const int right = style.getStyleIntValue("tip-right", int(room.width), 0);
    const CGFloat furthest = room.width - frame_.size.width;
    frame_.origin.y = style.getStyleIntValue("tip-top", int(room.height), 0);
    if (const std::shared_ptr<UIView> caption = host_->viewWithTag(g_textLableTagToSetTipViewPosition)) {
        const CGRect beside = caption->frame();
        frame_.origin.x = std::max(std::min(beside.right() - right, furthest), beside.origin.x);
    } else {
        frame_.origin.x = std::max(0.0, furthest - right);
    }
}

void TipView::placeAsPicture(const CSSTable& style) {
    const CGSize size = frame_.size;
    const CGFloat gap = getPixelByDp(2);
    auto* host = dynamic_cast<TipHost*>(host_.get());
    frame_.origin =
        host ? host->getTipPostion(size) : CGPoint{host_->bounds().size.width - gap - size.width, gap};

    const bool isPadded = style.contains("tip-padding");
    const CGFloat needed = labelFrame_.bottom() + paddingOf(style, int(size.width)).bottom + border_;
    if (!isPadded) labelFrame_.origin.x = (size.width - labelFrame_.size.width) / 2;
    if (!isPadded || needed > size.height) labelFrame_.origin.y = (size.height - labelFrame_.size.height) / 2;
}
