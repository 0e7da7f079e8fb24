#include "html/view/indexbar/IndexbarTableViewCell.h"

#include "html/view/text/UIImageViewBridge.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UILabel.h"
#include "platform/graphics/ShownImage.h"

IndexbarTableViewCell::IndexbarTableViewCell(const std::string& reuseIdentifier)
    : UITableViewCell(UITableViewCellStyle::Default, reuseIdentifier),
      caption_(std::make_shared<UILabel>()),
      sndCaption_(std::make_shared<UILabel>()),
      line_(std::make_shared<UIView>()) {
    addSubview(caption_);
    addSubview(sndCaption_);
    addSubview(line_);
}

void IndexbarTableViewCell::doAddSubview(const IndexBarItemAttribute& item, const IndexbarVariables& settings,
                                         const Heights& heights) {
    setBackgroundColor(toUIColor(settings.backgroundColor));
    setHighlightColor(toUIColor(settings.backgroundClickColor));
    showIcon(item.icon, settings, heights.cell);

    const int left = settings.isShowIcon ? settings.iconWidth + 23 : 8;
    const int top = Utils::getPixelByDp(10);
    const bool alone = item.sndCaption.empty();
    const int width = settings.width - left - 24;  // clear of the letters
    caption_->setFrame({CGFloat(left), CGFloat(alone ? 0 : top), CGFloat(width),
                        CGFloat(alone ? heights.cell : heights.caption)});
    caption_->setText(item.caption);
    caption_->setFont(UIFont::boldSystemFontOfSize(settings.fontSize));
    caption_->setTextColor(toUIColor(settings.textColor));
    sndCaption_->setHidden(alone);
    sndCaption_->setFrame({CGFloat(left), CGFloat(top + heights.caption + Utils::getPixelByDp(8)),
                           CGFloat(width), CGFloat(heights.sndCaption)});
    sndCaption_->setText(item.sndCaption);
    sndCaption_->setFont(UIFont::systemFontOfSize(settings.sndFontSize));
    sndCaption_->setTextColor(toUIColor(settings.sndColor));
    line_->setFrame({0, CGFloat(heights.cell - settings.borderWidth), CGFloat(settings.width),
                     CGFloat(settings.borderWidth)});
    line_->setBackgroundColor(toUIColor(settings.borderColor));
}

void IndexbarTableViewCell::askAgain() {
    if (icon_) icon_->askAgain();
}

void IndexbarTableViewCell::showIcon(const std::string& icon, const IndexbarVariables& settings, int height) {
    // A new view each time: the last row's picture may still be loading.
    if (icon_) icon_->removeFromSuperview();
    icon_.reset();
    if (!settings.isShowIcon) return;
    icon_ = std::make_shared<UIImageViewBridge>();
    addSubview(icon_);
    const int top = (height - settings.iconHeight) / 2;
    const int shown = top <= 9 ? height - 20 : settings.iconHeight;
    icon_->setFrame({8, CGFloat(std::max(top, 10)), CGFloat(settings.iconWidth), CGFloat(shown)});
    const auto standIn = ShownImage::ofFile(settings.defaultIcon);
    if (UrlUtil::isOnNetwork(icon)) {
        const auto caches = settings.cached ? UIImageViewBridge::Normal : UIImageViewBridge::MemoryCacheOnly;
        icon_->setImageWithURL(icon, standIn, caches | UIImageViewBridge::CacheDirect);
    } else {
        const auto picture = ShownImage::ofFile(icon);
        icon_->setImage(picture ? picture : standIn);
    }
}
