#include "html/view/containers/sliding/SlidingContainerScrollView.h"

#include <algorithm>

#include "os/utils/Sizes.h"
#include "platform/controls/UIImageView.h"
#include "platform/views/CALayer.h"

SlidingContainerScrollView::SlidingContainerScrollView(std::function<void()> cameToRest)
    : cameToRest_(std::move(cameToRest)),
      bgimageview_(std::make_shared<UIImageView>()),
      marksView_(std::make_shared<UIView>()) {
    setDelegate(this);
    setShowsHorizontalScrollIndicator(false);
    setShowsVerticalScrollIndicator(false);
    setAlwaysBounceHorizontal(true);
    addSubview(bgimageview_);
    marksView_->setUserInteractionEnabled(false);
}

void SlidingContainerScrollView::setPicture(const std::shared_ptr<UIImage>& picture) {
    bgimageview_->setImage(picture);
}

void SlidingContainerScrollView::setMarks(const Marks& marks) {
    const int side = Utils::getPixelByDp(6), gap = Utils::getPixelByDp(8);
    marksView_->removeAllSubviews();
    for (int i = 0; i < marks.count; ++i) {
        const auto mark = std::make_shared<UIView>(CGRect(i * (side + gap), 0, side, side));
        mark->setBackgroundColor(i == marks.selected ? marks.selectedColor : marks.color);
        if (marks.areRound) mark->layer()->setCornerRadius(side / 2);
        marksView_->addSubview(mark);
    }
    // Without moving it: an animation may be keeping it in its place while the items slide.
    marksView_->setBounds(CGRect(0, 0, std::max(0, marks.count * (side + gap) - gap), side));
    pinToFrame();
}

void SlidingContainerScrollView::layoutSubviews() {
    UIScrollView::layoutSubviews();
    pinToFrame();
}

void SlidingContainerScrollView::pinToFrame() {
    const CGRect seen = bounds();
    const CGSize row = marksView_->frame().size;
    bgimageview_->setFrame(seen);
    marksView_->setFrame({{seen.origin.x + int(seen.size.width - row.width) / 2,
                           seen.bottom() - row.height - Utils::getPixelByDp(10)},
                          row});
}

void SlidingContainerScrollView::jumpTo(CGFloat x) {
    setDelegate(nullptr);
    setContentOffset({x, 0});
    setDelegate(this);
}

void SlidingContainerScrollView::limitFling(CGFloat least, CGFloat most) {
    leastFling_ = least;
    mostFling_ = most;
}

void SlidingContainerScrollView::scrollViewDidScroll(UIScrollView&) {
    const CGFloat x = contentOffset().x;
    if (isDecelerating() && (x < leastFling_ || x > mostFling_)) setContentOffset(contentOffset());
}

void SlidingContainerScrollView::scrollViewDidEndDragging(UIScrollView&, bool willDecelerate) {
    if (!willDecelerate) cameToRest_();
}

void SlidingContainerScrollView::scrollViewDidEndDecelerating(UIScrollView&) {
    // A finger that has stopped the run tells of its own end.
    if (!isTracking()) cameToRest_();
}
