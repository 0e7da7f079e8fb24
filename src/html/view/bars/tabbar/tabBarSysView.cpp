#include "html/view/bars/tabbar/tabBarSysView.h"

#include <algorithm>
#include <cmath>

#include "html/view/bars/tabbar/TabBarView.h"
#include "html/view/bars/tabbar/tabBarCell.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "platform/animation/CAAnimation.h"
#include "platform/controls/UIImageView.h"
#include "platform/views/CALayer.h"

namespace {
constexpr double LineSeconds = 0.5;
constexpr double SlideSeconds = 0.4;
constexpr double WobbleSeconds = 0.6;
constexpr double SnapDelay = 0.3;
constexpr int MarkerHeight = 2;
constexpr int LargestArrow = 32;

int gap() {
    return Utils::getPixelByDp(4);
}

/// The marker springs a few times when it has arrived.
void wobble(UIView& marker) {
    const auto animation = std::make_shared<CAKeyframeAnimation>("transform");
    std::vector<CAKeyframeAnimation::Value> widths;
    for (const double factor : {0.6, 1.0, 1.4, 1.0, 0.6, 0.8, 1.0, 1.2, 1.0}) {
        widths.emplace_back(CGAffineTransform::scale(factor, 1));
    }
    animation->setValues(widths);
    animation->setDuration(WobbleSeconds);
    animation->setTimingFunction(CAMediaTimingFunction::EaseInEaseOut);
    marker.layer()->addAnimation(animation, "wobble");
}

/// At half its size, in the middle of the bar's height.
std::shared_ptr<UIImageView> makeArrow(const JRef<ImageExt*>& icon, CGFloat barHeight) {
    int width = icon ? icon->getWidth() / 2 : 0, height = icon ? icon->getHeight() / 2 : 0;
    if (width >= LargestArrow || height >= LargestArrow) width = height = LargestArrow;
    const auto arrow = std::make_shared<UIImageView>(CGRect(0, int(barHeight - height) / 2, width, height));
    arrow->setImage(nativeImage(icon));
    return arrow;
}
}  // namespace

tabBarSysView::tabBarSysView(const CGRect& frame, TabBarView& owner)
    : CellGroup(frame), owner_(&owner), look_(owner.look()), scrollView_(std::make_shared<UIScrollView>()) {
    setBackgroundColor(toUIColor(look_.backgroundColor));
    if (look_.backgroundImage) {
        const auto picture = std::make_shared<UIImageView>(bounds());
        picture->setImage(look_.backgroundImage->getImage());
        addSubview(picture);
    }
    scrollView_->setShowsHorizontalScrollIndicator(false);
    scrollView_->setBounces(false);
    scrollView_->setDelegate(this);
    addSubview(scrollView_);
    switch (look_.tabType) {
        case TabTrapezium:
            createTrapeziaBar(owner);
            break;
        case TabRect:
            createRectziaBar(owner);
            break;
        case TabSlide:
            createSlideziaBar(owner);
            break;
    }
    if (look_.showsPrompts) setShowPrompt();
    selectMarked();
}

// The three kinds of bars.

void tabBarSysView::createCells(TabBarView& owner, CGRect frame, CGFloat step) {
    for (const JRef<BarEntry*>& tab : owner.entries()) {
        addCell(std::make_shared<tabBarCell>(frame, owner, tab), *scrollView_);
        frame.origin.x += step;
    }
}

std::shared_ptr<UIView> tabBarSysView::addLine(const CGRect& frame, unsigned color) {
    const auto line = std::make_shared<UIView>(frame);
    line->setUserInteractionEnabled(false);
    line->setBackgroundColor(toUIColor(color));
    scrollView_->addSubview(line);
    return line;
}

void tabBarSysView::createTrapeziaBar(TabBarView& owner) {
    const CGFloat width = bounds().size.width, height = bounds().size.height - gap();
    const CGFloat step = (width - gap()) / look_.columns;
    scrollView_->setFrame(CGRect(0, gap(), width, height));
    createCells(owner, CGRect(gap(), 0, step - gap(), height + tabBarCell::HiddenFoot), step);
    scrollView_->setContentSize({std::round(step * CGFloat(cells_.size())) + gap(), height});
    leftLine_ = addLine({}, look_.borderCurrentColor);
    rightLine_ = addLine({}, look_.borderCurrentColor);
}

void tabBarSysView::createRectziaBar(TabBarView& owner) {
    const CGRect strip = bounds().inset(2 * gap(), gap());
    const CGFloat step = strip.size.width / look_.columns;
    scrollView_->setFrame(strip);
    scrollView_->layer()->setCornerRadius(4);
    scrollView_->layer()->setBorderWidth(1);
    scrollView_->layer()->setBorderColor(toUIColor(look_.borderCurrentColor));
    createCells(owner, {0, 0, step, strip.size.height}, step);
    scrollView_->setContentSize({std::round(step * CGFloat(cells_.size())), strip.size.height});
    for (size_t i = 1; i < cells_.size(); ++i) {
        addLine({std::trunc(cells_[i]->frame().origin.x), 0, 1, strip.size.height}, look_.borderCurrentColor);
    }
}

void tabBarSysView::createSlideziaBar(TabBarView& owner) {
    const CGSize size = bounds().size;
    const CGFloat share = size.width / look_.columns;
    const CGFloat step = std::ceil(share);  // whole points, so that no seam shows between two tabs
    scrollView_->setFrame(bounds());
    scrollView_->setBackgroundColor(toUIColor(look_.tabBackgroundColor));
    createCells(owner, {0, 0, step, size.height}, step);
    const auto count = CGFloat(cells_.size());
    const CGFloat contentWidth = count > look_.columns ? step * count : std::round(share * count);
    scrollView_->setContentSize({contentWidth, size.height});
    addLine({0, size.height - MarkerHeight, contentWidth, MarkerHeight}, look_.borderColor);
    slideImage_ = addLine({}, look_.markerColor);
}

void tabBarSysView::setShowPrompt() {
    const CGRect strip = scrollView_->frame();
    leftArrow_ = makeArrow(look_.leftPromptIcon, bounds().size.height);
    leftArrow_->setFrame(leftArrow_->frame().offset(strip.origin.x, 0));
    rightArrow_ = makeArrow(look_.rightPromptIcon, bounds().size.height);
    rightArrow_->setFrame(rightArrow_->frame().offset(strip.right() - rightArrow_->frame().size.width, 0));
    addSubview(leftArrow_);
    addSubview(rightArrow_);
    calcLeftRightArrowShowStatus();
}

// The current tab.

void tabBarSysView::standsOut(BarCell* cell, CellState) {
    if (!cell || cell == markedCell_) return;
    const bool isFirst = !std::exchange(markedCell_, cell);
    const CGRect tab = cell->frame();
    if (look_.tabType == TabTrapezium) {
        if (isFirst) return setLineIndex(tab);
        animateWithDuration(LineSeconds, [&] { setLineIndex(tab); });
    } else if (look_.tabType == TabSlide) {
        if (isFirst) return setSlideIndex(tab);
        const WeakRef<UIView> marker = slideImage_.get();
        animateWithDuration(
            SlideSeconds, [&] { setSlideIndex(tab); },
            [marker](bool finished) {
                if (finished && marker) wobble(*marker.get());
            });
    }
}

void tabBarSysView::setLineIndex(const CGRect& tab) {
    const CGFloat y = scrollView_->bounds().size.height - 1, after = std::trunc(tab.right());
    leftLine_->setFrame({0, y, tab.origin.x, 1});
    rightLine_->setFrame({after, y, scrollView_->contentSize().width - after, 1});
}

void tabBarSysView::setSlideIndex(const CGRect& tab) {
    slideImage_->setFrame({tab.origin.x, tab.bottom() - MarkerHeight, tab.size.width, MarkerHeight});
}

void tabBarSysView::chosen(int index) {
    if (owner_) owner_->openLinkWithTag(index);
}

// Scrolling.

void tabBarSysView::scrollTo(CGFloat x) {
    const CGFloat furthest = scrollView_->contentSize().width - scrollView_->bounds().size.width;
    startX_ = std::max(0.0, std::min(std::round(x), furthest));
    // A bar that isn't on the screen yet starts where it belongs.
    if (startX_ != scrollView_->contentOffset().x)
        scrollView_->setContentOffset({startX_, 0}, window() != nullptr);
}

void tabBarSysView::doCenterCell() {
    const bool isAmongFirst = getSelectIndex() < look_.columns / 2;
    const CGFloat middle = cells_[getSelectIndex()]->center().x;
    scrollTo(isAmongFirst ? 0 : middle - scrollView_->bounds().size.width / 2);
    RunLoop::main().cancel(snapCall_);
}

void tabBarSysView::snapSoon() {
    snapCall_ = RunLoop::main().callAfter(SnapDelay, this, [this] { calcCurrentPos(); });
}

void tabBarSysView::calcCurrentPos() {
    if (scrollView_->isTracking()) return snapSoon();  // a finger has stopped it, and may go without a drag
    const CGRect seen = scrollView_->bounds();
    if (seen.origin.x <= 0 || seen.right() + 1 >= scrollView_->contentSize().width)
        return scrollTo(seen.origin.x);
    const bool isForwards = startX_ < seen.origin.x;
    const CGFloat edge = isForwards ? seen.right() : seen.origin.x;
    const auto cut =
        std::ranges::find_if(cells_, [&](const auto& cell) { return cell->frame().right() > edge; });
    if (cut == cells_.end()) return;

    // The tab that the edge cuts comes in when more than a third of it is seen, else it goes out.
    const CGRect tab = (*cut)->frame();
    const bool comesIn = tab.intersection(seen).size.width > std::trunc(tab.size.width / 3);
    if (isForwards) return scrollTo((comesIn ? tab.right() : tab.origin.x) - seen.size.width);
    scrollTo(comesIn || cut + 1 == cells_.end() ? tab.origin.x : cut[1]->frame().origin.x);
}

void tabBarSysView::calcLeftRightArrowShowStatus() {
    if (!leftArrow_) return;
    const CGRect seen = scrollView_->bounds();
    leftArrow_->setHidden(seen.origin.x <= cells_.front()->frame().origin.x + 2);
    rightArrow_->setHidden(seen.right() > scrollView_->contentSize().width - 5);
}

void tabBarSysView::scrollViewWillBeginDragging(UIScrollView&) {
    RunLoop::main().cancel(snapCall_);
    startX_ = scrollView_->contentOffset().x;
}

void tabBarSysView::scrollViewDidEndDragging(UIScrollView&, bool willDecelerate) {
    if (!willDecelerate) snapSoon();
}

void tabBarSysView::scrollViewDidEndDecelerating(UIScrollView&) {
    // On the next turn: the run may have been ended by a finger, or to scroll somewhere else.
    snapCall_ = RunLoop::main().callAfter(0, this, [this] { calcCurrentPos(); });
}
