#include "html/view/bars/menubar/SubMenuPopup.h"

#include <algorithm>
#include <cmath>

#include "html/view/bars/menubar/triangleView.h"
#include "os/utils/Sizes.h"
#include "platform/views/KeyAnswers.h"

using Utils::getPixelByDp;

namespace {
constexpr double OpenSeconds = 0.3;
constexpr double CloseSeconds = 0.2;

/// Over the middle of a menu that is wider; else it ends where the menu ends, as far as the page has room.
CGFloat xOverMenu(const CGRect& menu, CGFloat width) {
    const CGFloat margin = getPixelByDp(2);
    const CGFloat x = width < menu.size.width ? menu.center().x - width / 2 : menu.right() - width - margin;
    return x < 0 ? margin : std::trunc(x);
}
}  // namespace

SubMenuPopup::SubMenuPopup(const Place& place, const std::shared_ptr<UIView>& panel, bool spansBar,
                           unsigned markerColor, std::function<void()> tappedBeside)
    : UIView(place.page), panel_(panel), tappedBeside_(std::move(tappedBeside)), bar_(place.bar) {
    CGSize size = panel->frame().size;
    const bool isAbove = place.bar.center().y >= place.page.size.height / 2;
    const CGFloat point = getPixelByDp(5);
    const CGFloat markerY = std::trunc(isAbove ? place.bar.origin.y - point : place.bar.bottom() + 1);
    size.height = std::min(size.height, isAbove ? markerY : place.page.size.height - markerY - point);
    const CGFloat x = spansBar ? place.bar.origin.x + getPixelByDp(2) : xOverMenu(place.menu, size.width);
    foldedFrame_ = {x, isAbove ? markerY : markerY + point, size.width, 0};
    openFrame_ = {{x, foldedFrame_.origin.y - (isAbove ? size.height : 0)}, size};

    marker_ = std::make_shared<triangleView>(
        CGRect(std::trunc(place.menu.origin.x), markerY, place.menu.size.width, getPixelByDp(8)));
    marker_->isTrangleUp(isAbove);
    marker_->setTransColor(markerColor);
    addSubview(marker_);
    addSubview(panel);
}

void SubMenuPopup::open(UIView& pageView) {
    pageView.addSubview(shared_from_this());
    KeyAnswers::set(*this, nullptr, [this] { tappedBeside_(); });
    panel_->setFrame(foldedFrame_);
    isOpening_ = true;
    animateWithDuration(
        OpenSeconds, [this] { panel_->setFrame(openFrame_); },
        [self = WeakRef<SubMenuPopup>(this)](bool) {
            if (!self) return;
            self->isOpening_ = false;
            if (self->isClosing_) self->fold();
        });
}

void SubMenuPopup::close() {
    isClosing_ = true;
    if (!isOpening_) fold();
}

void SubMenuPopup::fold() {
    animateWithDuration(
        CloseSeconds,
        [this] {
            panel_->setFrame(foldedFrame_);
            marker_->setAlpha(0);
        },
        [self = weak_from_this()](bool) {
            if (const std::shared_ptr<UIView> popup = self.lock()) popup->removeFromSuperview();
        });
}

bool SubMenuPopup::pointInside(CGPoint point, UIEvent*) {
    return !isClosing_ && !bar_.contains(point);
}

void SubMenuPopup::touchesEnded(const UITouchSet& touches, UIEvent&) {
    // What the panel leaves, such as the empty end of its last row, comes here too.
    if (!openFrame_.contains(touches.front()->locationInView(this))) tappedBeside_();
}
