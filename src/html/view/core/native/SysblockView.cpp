#include "html/view/core/native/SysblockView.h"

#include <cmath>

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/core/TopLevelContainerView.h"
#include "html/view/core/native/EventSender.h"
#include "html/view/core/native/TouchedViews.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "platform/controls/UIImageView.h"
#include "platform/loop/Moment.h"
#include "platform/views/UIGestureRecognizer.h"

namespace {
constexpr CGFloat GroupSwipe = 30;  // points that slide the pages of a group
constexpr double WheelRest = 0.15;  // seconds between two turns of the wheel

/// When a block last came to rest, or the wheel was turned at its edge.
Moment& lastTurn() {
    static Moment last;
    return last;
}
}  // namespace

SysblockView::SysblockView(const CGRect& frame) : UIScrollView(frame) {
    setDelegate(this);
}

SysblockView::~SysblockView() = default;

const UIView* SysblockView::addTouchedThings(CGPoint point, TouchedThings& things) const {
    return TouchedViews::add(wnd(), *this, point, things);
}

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

/// Takes the finger once it clearly goes sideways, unless it scrolls the content that way.
class SysblockView::SidewaysDrag : public UIPanGestureRecognizer {
  public:
    explicit SidewaysDrag(SysblockView& block)
        : UIPanGestureRecognizer(&block,
                                 [this, &block](UIGestureRecognizer&) {
                                     if (state() == UIGestureRecognizerState::Ended)
                                         block.swiped(start_, location_);
                                 }),
          block_(block) {}

  private:
    void follow(const UITouch& touch) override {
        const CGPoint way = translationInView(nullptr);
        const bool mayBegin = block_.contentSize().width <= block_.bounds().size.width &&
                              std::abs(way.x) >= 2 * std::abs(way.y);
        if (state() != UIGestureRecognizerState::Possible || mayBegin || touch.phase() != UITouchPhase::Moved)
            UIPanGestureRecognizer::follow(touch);
    }

    SysblockView& block_;
};

void SysblockView::setrecognizer() {
    for (const auto& old : gestureRecognizers()) removeGestureRecognizer(old);
    addGestureRecognizer(std::make_shared<SidewaysDrag>(*this));
}

void SysblockView::swiped(CGPoint from, CGPoint to) {
    const JRef<Object*> kept = dynamic_cast<Object*>(wnd());
    if (auto* const group = dynamic_cast<HtmlPage*>(wnd())) {
        if (std::abs(to.x - from.x) > GroupSwipe)
            group->horizontalScroll(to.x > from.x ? AttrOnl2rscroll : AttrOnr2lscroll);
        return;
    }
    auto* const container = dynamic_cast<View*>(wnd());
    if (HtmlPage* const page = container ? container->getPage() : nullptr) {
        const CGPoint corner(page->rect.x, page->rect.y);
        const auto inPage = [&](CGPoint point) {
            const CGPoint own = page->getSysView()->convertPointFromView(point, nullptr);
            return page->isPopup ? CGPoint{own.x + corner.x, own.y + corner.y} : own;
        };
        const CGPoint down = inPage(from), up = inPage(to);
        Global::getGlobal()->setLastStaticPenDownPoint(static_cast<int>(down.x), static_cast<int>(down.y));
        Global::getGlobal()->setLastStaticPenUpPoint(static_cast<int>(up.x), static_cast<int>(up.y));
        page->setHorizontalScrollContainer(JRef<View*>(container));
        if (page->horizontalScrollIfNeed()) return;
    }
    // A swipe that the container has no link for is left to the page group around its page.
    for (UIView* above = superview(); above; above = above->superview()) {
        auto* const block = dynamic_cast<SysblockView*>(above);
        if (block && !block->gestureRecognizers().empty()) return block->swiped(from, to);
    }
}

UIEdgeInsets SysblockView::coveredEdges() const {
    const auto* const block = dynamic_cast<const BlockView*>(wnd());
    return block ? block->coveredEdges() : UIEdgeInsets();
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
    lastTurn() = Moment();
    if (responseScroll_) report(true, true);
}

bool SysblockView::wheelTurnedBeyond(CGPoint way) {
    auto* const block = dynamic_cast<BlockView*>(wnd());
    // Content that fits lies at its end from the start.
    if (!block || !block->hasDragRefresh || way.y <= 0 || !isLong()) return false;
    // Else the turn that has led to the end only goes on.
    if (std::exchange(lastTurn(), Moment()).ago() > WheelRest) block->refreshAtEnd();
    return true;
}
