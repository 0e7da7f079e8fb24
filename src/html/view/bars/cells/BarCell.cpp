#include "html/view/bars/cells/BarCell.h"

#include <cmath>
#include <utility>

#include "html/view/bars/cells/CellGroup.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UIImageView.h"
#include "platform/controls/UILabel.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UIScrollView.h"

namespace {
constexpr double PressedSeconds = 0.2;
}  // namespace

BarCell::BarCell(const CGRect& frame, View& bar, const JRef<BarEntry*>& entry)
    : StateCell(frame, bar), entry_(entry) {
    entry_->cell = this;
}

void BarCell::setDelegate(CellGroup& group) {
    group_ = &group;
}

void BarCell::setState(CellState state) {
    const CellLook& look = entry_->looks.of(state);
    const std::shared_ptr<UIImage> before = backgroundView_->image();
    show(look);
    if (state == CellState::Pressed && !look.background) backgroundView_->setImage(before);
}

// Parts.

int BarCell::iconSide() {
    return Utils::getPixelByDp(24);
}

void BarCell::addCentredCaption(CGFloat y, CGFloat height, int margin) {
    const int room = int(bounds().size.width);
    const int width = std::max(0, std::min(getTextWidth(), room - 2 * margin));
    addCaption(CGRect((room - width) / 2, y, width, height), entry_->text->str(), font(),
               UITextAlignmentCenter);
    textLabel_->setTag(g_textLableTagToSetTipViewPosition);
}

void BarCell::addIconAboveCaption(CGFloat height, int margin) {
    const int top = Utils::getPixelByDp(4), side = iconSide();
    addIcon(CGRect((int(bounds().size.width) - side) / 2, top, side, side));
    addCentredCaption(top + side, height - top - side, margin);
}

CGPoint BarCell::getTipPostion(CGSize bubble) {
    const bool isIconBeside = iconView_ && textLabel_ && textLabel_->textAlignment() == UITextAlignmentLeft;
    const CGRect beside = iconView_ && !isIconBeside ? iconView_->frame() : textLabel_->frame();
    const CGFloat x = std::min(beside.right(), bounds().size.width - bubble.width);
    return {std::max(0.0, std::trunc(x)), CGFloat(Utils::getPixelByDp(2))};
}

// Touches.

void BarCell::touchesBegan(const UITouchSet& touches, UIEvent&) {
    isTouched_ = group_ && group_->takesTouch(*touches.front());
    if (isTouched_) group_->touchDownWithView(*this);
}

void BarCell::touchesMoved(const UITouchSet&, UIEvent&) {
    // The first move chooses at once, unless it may be the beginning of a drag.
    if (!isTouched_ || mayBeScrolled()) return;
    isTouched_ = false;
    finishTap();
}

void BarCell::touchesEnded(const UITouchSet&, UIEvent&) {
    if (std::exchange(isTouched_, false))
        RunLoop::main().callAfter(PressedSeconds, this, [this] { finishTap(); });
}

void BarCell::touchesCancelled(const UITouchSet&, UIEvent&) {
    if (std::exchange(isTouched_, false) && group_) group_->touchCancelled();
}

bool BarCell::mayBeScrolled() const {
    for (const UIView* above = superview(); above; above = above->superview()) {
        const auto* scroll = dynamic_cast<const UIScrollView*>(above);
        if (!scroll || !scroll->isScrollEnabled()) continue;
        const CGSize content = scroll->contentSize(), seen = scroll->bounds().size;
        if (content.width >= seen.width + 1 || content.height >= seen.height + 1) return true;
    }
    return false;
}

void BarCell::finishTap() {
    if (group_ && window()) group_->touchUp(*this);
}
