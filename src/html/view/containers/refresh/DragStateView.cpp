#include "html/view/containers/refresh/DragStateView.h"

#include <cmath>

#include "html/view/bars/cells/StateCell.h"
#include "os/global/ResMng.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UILabel.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/ShownImage.h"

namespace {
std::string text(const std::string& key) {
    return ResMng::getResVal(key);
}

std::string dayAndTime(NSDate date) {
    const NSDateFormatter wholeDay("yyyy-MM-dd");
    const bool isToday = wholeDay.stringFromDate(date) == wholeDay.stringFromDate(NSDate::date());
    const std::string day = isToday ? text("common.today") : NSDateFormatter("MM-dd").stringFromDate(date);
    return text("common.lastupdate") + day + " " + NSDateFormatter("HH:mm").stringFromDate(date);
}

std::string elapsed(const Moment& moment) {
    const auto minutes = static_cast<long>(moment.ago() / 60);
    std::string lead = text("common.lastupdate");
    if (!lead.ends_with(' ')) lead += ' ';  // English has its own, for the date
    if (minutes < 1) return lead + text("common.justnow");
    if (minutes < 60) return lead + std::to_string(minutes) + text("common.minuteago");
    return lead + std::to_string(minutes / 60) + text("common.hoursago");
}
}  // namespace

DragStateView::DragStateView(const Content& content, int width, const Moment& lastUpdate)
    : showsElapsed_(content.showsElapsed) {
    const int gap = Utils::getPixelByDp(4), iconSide = Utils::getPixelByDp(48);
    const std::string caption = withLineBreaks(content.caption);
    const int captionHeight = caption.empty() ? 0 : int(std::ceil(content.font.lineHeight()));
    const int secondHeight = content.hasSecondLine ? int(std::ceil(content.secondFont.lineHeight())) : 0;
    const int between = captionHeight > 0 && secondHeight > 0 ? gap : 0;
    const int textHeight = captionHeight + between + secondHeight;

    int textWidth = captionWidth(caption, content.font);
    if (content.hasSecondLine) {
        textWidth = std::max(textWidth, captionWidth(dayAndTime(NSDate::date()), content.secondFont));
    }
    textWidth = std::max(0, std::min(textWidth, width - 3 * gap - iconSide));

    const bool hasIcon = !content.iconFile.empty();
    const int height = 2 * gap + std::max(textHeight, hasIcon ? iconSide : 0);
    const int beforeText = hasIcon ? iconSide + (textWidth > 0 ? gap : 0) : 0;
    const int left = (width - beforeText - textWidth) / 2, top = (height - textHeight) / 2;
    setFrame(CGRect(0, 0, width, height));
    setImage(content.background);
    if (hasIcon) addIcon(content.iconFile, CGRect(left, (height - iconSide) / 2, iconSide, iconSide));
    addLine(CGRect(left + beforeText, top, textWidth, captionHeight), content.font, content.color)
        ->setText(caption);
    if (!content.hasSecondLine) return;
    secondWidth_ = textWidth;
    secondCaptionView_ =
        addLine(CGRect(left + beforeText, top + captionHeight + between, textWidth, secondHeight),
                content.secondFont, content.secondColor);
    setSecondCaptionByDate(lastUpdate);
}

void DragStateView::addIcon(const std::string& file, const CGRect& frame) {
    const auto icon = std::make_shared<UIImageView>(frame);
    const bool mayMove = file.ends_with(".gif") || file.ends_with(".GIF");
    if (mayMove && icon->setAnimatedImageData(NSFileManager::readFile(file))) {
        icon->startAnimating();
    } else {
        icon->setImage(ShownImage::ofFile(file));
    }
    addSubview(icon);
}

std::shared_ptr<UILabel> DragStateView::addLine(const CGRect& frame, const UIFont& font,
                                                const UIColor& color) {
    const auto line = std::make_shared<UILabel>(frame);
    line->setFont(font);
    line->setTextColor(color);
    line->setTextAlignment(UITextAlignmentCenter);
    line->setLineBreakMode(UILineBreakModeClip);
    addSubview(line);
    return line;
}

void DragStateView::setSecondCaptionByDate(const Moment& lastUpdate) {
    setSecondCaptionByStr(showsElapsed_ ? elapsed(lastUpdate) : dayAndTime(lastUpdate.date()));
}

void DragStateView::setSecondCaptionByStr(const std::string& line) {
    if (!secondCaptionView_) return;
    CGRect frame = secondCaptionView_->frame();
    frame.size.width = std::max(secondWidth_, captionWidth(line, secondCaptionView_->font()));
    secondCaptionView_->setText(line);
    secondCaptionView_->setFrame(frame);
}
