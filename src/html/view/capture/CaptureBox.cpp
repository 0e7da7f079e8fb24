#include "html/view/capture/CaptureBox.h"

#include "html/PageAlerts.h"
#include "html/view/text/WrappedText.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Sizes.h"
#include "platform/device/NSFileManager.h"

namespace {
constexpr int HeightDp = 104;
constexpr int DeleteWidthDp = 45;
constexpr int DeleteHeightDp = 28;
constexpr int SideGapDp = 8;
constexpr int EndGapDp = 12;  // above the prompt and below the button
}  // namespace

SizeExt CaptureBox::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    return takeSize(std::min(styleWidth, availableWidth), styleHeight, availableWidth,
                    Utils::getPixelByDp(HeightDp));
}

void CaptureBox::putValue(LinkerHashMap& values, const JRef<String*>& key) {
    if (hasContent()) CaptureField::putValue(values, key);
}

bool CaptureBox::holds(const KeptValue& kept) const {
    const NSData now = hasContent() ? NSFileManager::readFile(filePath()) : NSData();
    return now && !kept.files.empty() && now.view() == NSFileManager::readFile(kept.files.front()).view();
}

RectExt CaptureBox::clearButtonArea() const {
    const int width = Utils::getPixelByDp(DeleteWidthDp), height = Utils::getPixelByDp(DeleteHeightDp);
    return {rect.width - Utils::getPixelByDp(SideGapDp) - width,
            rect.height - Utils::getPixelByDp(EndGapDp) - height, width, height};
}

void CaptureBox::paintPrompt(Graphics& graphics, const RectExt&) {
    const int side = Utils::getPixelByDp(SideGapDp), end = Utils::getPixelByDp(EndGapDp);
    const RectExt area(side, end, rect.width - 2 * side, rect.height - 2 * end);
    graphics.drawString(font, WrappedText::within(*font, getPrompt(), area.width, area.height), area,
                        promptColor(), AlignLeft | AlignTop);
}

/// The button may lie where the one was that has ended the signing, and who has signed may have left.
void CaptureBox::onTap(int part) {
    if (part != ClearPart || !hasContent() || !livingPage()) return CaptureField::onTap(part);
    const auto remove = [self = WeakRef<CaptureBox>(this), asked = filePath()] {
        if (self && self->filePath() == asked) self->clearInput();  // the page may have loaded another one
    };
    Utils::askOverPage(ResMng::getResVal("pens.askdelete"), remove, holdFinish());
}
