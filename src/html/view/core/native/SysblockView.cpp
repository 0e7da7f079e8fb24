#include "html/view/core/native/SysblockView.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/core/TopLevelContainerView.h"
#include "html/view/core/native/EventSender.h"
#include "os/global/Global.h"
#include "platform/controls/UIImageView.h"
#include "platform/views/UIGestureRecognizer.h"

namespace {
// Attributes whose links a swipe opens.
constexpr int swipeToRight = 515, swipeToLeft = 516;
}  // namespace

SysblockView::SysblockView(const CGRect& frame) : UIScrollView(frame) {
    setDelegate(this);
}

SysblockView::~SysblockView() = default;

void SysblockView::touchesBegan(const UITouchSet& touches, UIEvent&) {
    if (!dynamic_cast<HtmlPage*>(wnd())) return;
    const CGPoint at = touches.front()->locationInView(nullptr);
    const int x = static_cast<int>(at.x), y = static_cast<int>(at.y);
    Global::getGlobal()->setLastStaticPenDownPoint(x, y);
    PenDownEvent event(x, y, this);
    sendUIEvent(wnd_, event);
}

void SysblockView::touchesEnded(const UITouchSet& touches, UIEvent&) {
    const bool isPage = dynamic_cast<HtmlPage*>(wnd()) != nullptr;
    const CGPoint at = touches.front()->locationInView(isPage ? nullptr : this);
    const int x = static_cast<int>(at.x), y = static_cast<int>(at.y);
    if (isPage) Global::getGlobal()->setLastStaticPenUpPoint(x, y);
    PenUpEvent event(x, y, this);
    sendUIEvent(wnd_, event);
}

void SysblockView::setrecognizer() {
    for (const auto& old : gestureRecognizers()) removeGestureRecognizer(old);
    using Direction = UISwipeGestureRecognizerDirection;
    for (const auto& [direction, handler] :
         {std::pair{Direction::Left, swipeToLeft}, {Direction::Right, swipeToRight}}) {
        const auto swipe = std::make_shared<UISwipeGestureRecognizer>(
            this, [this, handler = handler](UIGestureRecognizer&) { swiped(handler); });
        swipe->setDirection(direction);
        addGestureRecognizer(swipe);
    }
}

void SysblockView::swiped(int handler) {
    const JRef<Object*> kept = dynamic_cast<Object*>(wnd());
    if (auto* const page = dynamic_cast<HtmlPage*>(wnd())) {
        page->horizontalScroll(handler);
        return;
    }
    auto* const container = dynamic_cast<TopLevelContainerView*>(wnd());
    if (container && container->horizontalScroll(handler)) return;
    // A swipe that the container has no link for is left to the page group around its page.
    for (UIView* above = superview(); above; above = above->superview()) {
        auto* const block = dynamic_cast<SysblockView*>(above);
        if (block && !block->gestureRecognizers().empty()) return block->swiped(handler);
    }
}

void SysblockView::report(bool dragEnded, bool atRest) {
    ScrollEvent event(this, dragEnded, atRest);
    sendEvent(wnd_, event);
}

void SysblockView::scrollViewDidScroll(UIScrollView&) {
    report(false, false);
}
void SysblockView::scrollViewDidEndDragging(UIScrollView&, bool willDecelerate) {
    if (responseScroll_) report(true, !willDecelerate);
}
void SysblockView::scrollViewDidEndDecelerating(UIScrollView&) {
    if (responseScroll_) report(true, true);
}
