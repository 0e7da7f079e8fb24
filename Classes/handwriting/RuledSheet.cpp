#include "Classes/handwriting/RuledSheet.h"

#include <cmath>

#include "Classes/common/Look.h"
#include "os/utils/Sizes.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/Display.h"

namespace {
constexpr CGFloat RuledShare = 0.9;
// A character comes as large as the screen; hundreds of those wouldn't fit into a tablet's memory.
constexpr CGFloat KeptPixelsOfPoint = 2;
}  // namespace

RuledSheet::RuledSheet() : cell_{CGFloat(Utils::getPixelByDp(40)), CGFloat(Utils::getPixelByDp(48))} {
    setBackgroundColor(UIColor::colorWithWhite(0.969, 1));
    setClipsToBounds(true);
}

CGRect RuledSheet::ruledArea() const {
    const CGSize size = bounds().size;
    const CGFloat width = std::floor(size.width * RuledShare);
    return {std::floor((size.width - width) / 2), 0, width, size.height};
}

int RuledSheet::perLineCount() const {
    return std::max(1, int(ruledArea().size.width / cell_.width));
}

int RuledSheet::lineCount() const {
    return int(bounds().size.height / cell_.height);
}

CGRect RuledSheet::cellOf(int index) const {
    const int perLine = perLineCount();
    return {{ruledArea().origin.x + index % perLine * cell_.width, index / perLine * cell_.height}, cell_};
}

void RuledSheet::setCharacters(Images characters) {
    characters_ = std::move(characters);
    setNeedsDisplay();
}

bool RuledSheet::add(const std::shared_ptr<UIImage>& character) {
    const int index = int(characters_.size());
    if (!character || index >= perLineCount() * lineCount()) return false;
    characters_.push_back(character->imageByScalingToSize(cell_, KeptPixelsOfPoint));
    setNeedsDisplayInRect(cellOf(index));
    return true;
}

bool RuledSheet::removeLast() {
    if (characters_.empty()) return false;
    characters_.pop_back();
    setNeedsDisplayInRect(cellOf(int(characters_.size())));
    return true;
}

std::shared_ptr<UIImage> RuledSheet::picture() {
    if (characters_.empty()) return snapshotImage();
    const CGRect written(0, 0, bounds().size.width, cellOf(int(characters_.size()) - 1).bottom() + 1);
    // What has filled a phone that was held upright is higher than the sheet of one on its side.
    if (!Look::isTablet() && written.size.height <= bounds().size.height) return snapshotImage();
    CGBitmapContext picture(written.size, Display::main().pixelScale());
    picture.setFillColor(backgroundColor());
    picture.fillRect(written);
    drawRect(written, picture);
    return picture.makeImage();
}

void RuledSheet::drawRect(const CGRect& dirty, CGContext& context) {
    const CGRect ruled = ruledArea();
    context.setFillColor(UIColor::lightGrayColor());
    for (int line = 1; line <= lineCount(); ++line)
        context.fillRect({ruled.origin.x, line * cell_.height, ruled.size.width, 1});
    for (int i = 0; i < int(characters_.size()); ++i)
        if (cellOf(i).intersects(dirty)) context.drawImage(*characters_[i], cellOf(i));
}
