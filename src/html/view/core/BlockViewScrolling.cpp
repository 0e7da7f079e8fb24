// Scrolling of blocks: by scripts, the links that open at an edge, and the strips and panels that the content
// hides beyond its edges.
#include <algorithm>

#include "event/ScrollPageEvent.h"
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/containers/paged/PageControlView.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/BlockViewExtras.h"
#include "html/view/core/ChildRoles.h"
#include "html/view/core/PendingLayout.h"
#include "html/view/core/TopLevelContainerView.h"
#include "markup/HtmlConst.h"
#include "markup/HtmlIds.h"
#include "platform/scroll/UIScrollView.h"

namespace {
constexpr CGFloat LeastPull = 10;

/// Content that fits lies at both edges from the start: only a pull tells that the user wants what is beyond,
/// and while he writes he wants to see his field.
bool restsAtBothEdges(const UIScrollView& scroll) {
    return scroll.contentSize().height <= scroll.frame().size.height &&
           (std::abs(scroll.contentOffset().y) < LeastPull || UIResponder::firstResponder());
}

/// How far down the event leads from an offset; largest is the end of the content.
int placeOf(const ScrollPageEvent& event, int offset, int largest) {
    if (event.scrollType == ScrollByAmount) return offset + std::clamp(event.scrollValue, -largest, largest);
    if (event.scrollType != ScrollToPosition) return 0;
    switch (event.scrollPosition) {
        case ScrollPageTop:
            return 0;
        case ScrollPageMiddle:
            return largest / 2;
        case ScrollPageBottom:
            return largest;
        default:
            return event.scrollValue;
    }
}
}  // namespace

int BlockView::handleScrollEvent(ScrollEvent& event) {
    // The end of a drag is told when the finger lifts and again when the content rests; an edge's link opens
    // once.
    bool& hasOpenedEdge = extras().hasOpenedEdge;
    if (!event.dragEnded && event.scrollView && event.scrollView->isDragging()) hasOpenedEdge = false;
    const bool opens = !hasOpenedEdge && event.scrollView && !restsAtBothEdges(*event.scrollView) &&
                       (processOnScrollBttomIfNeed(event) || processOnScrollTopIfNeed(event));
    if (event.dragEnded) hasOpenedEdge = (hasOpenedEdge || opens) && !event.atRest;
    if (opens) return 1;
    if (hasDragRefresh) handleScrollEventForDragView(event);
    return 0;
}

bool BlockView::onScrollBottom() {
    return openLink(getAttribute(AttrOnscrollbottom), getAttribute(AttrTarget));
}

bool BlockView::onScrollTop() {
    return openLink(getAttribute(AttrOnscrolltop), getAttribute(AttrTarget));
}

bool BlockView::processOnScrollBttomIfNeed(ScrollEvent& event) {
    const UIScrollView* scroll = event.scrollView;
    if (!event.dragEnded || !scroll || isEmpty(getAttribute(AttrOnscrollbottom))) return false;
    if (scroll->contentOffset().y <= 0) return false;
    const CGFloat seen = scroll->contentOffset().y + scroll->frame().size.height;
    return seen >= scroll->contentSize().height && onScrollBottom();
}

bool BlockView::processOnScrollTopIfNeed(ScrollEvent& event) {
    const UIScrollView* scroll = event.scrollView;
    if (!event.dragEnded || !scroll || isEmpty(getAttribute(AttrOnscrolltop))) return false;
    return scroll->contentOffset().y <= 0 && onScrollTop();
}

bool BlockView::handleScrollPageEvent(ScrollPageEvent& event) {
    PendingLayout::flush();
    View* scrolled = this;
    const auto* container = dynamic_cast<TopLevelContainerView*>(this);
    if (container && container->nextPageView()) scrolled = container->nextPageView();
    auto* scroll = scrolled ? dynamic_cast<UIScrollView*>(scrolled->sysView.get()) : nullptr;
    if (!scroll) return true;

    const int height = static_cast<int>(scroll->contentSize().height);
    const int largest = std::max(0, height - static_cast<int>(scroll->frame().size.height));
    const CGPoint offset = scroll->contentOffset();
    if (event.scrollType == ScrollToControl) {
        HtmlPage* page = getPage();
        const JRef<View*> control = page ? page->getElementById(event.ctrlId) : nullptr;
        if (!control) return true;
        const PointExt at = control->GetScreenPoint(), from = scrolled->GetScreenPoint();
        scroll->scrollRectToVisible({at.x - from.x + offset.x, at.y - from.y + offset.y,
                                     CGFloat(control->rect.width), CGFloat(control->rect.height)},
                                    true);
        return true;
    }
    // Panels come into sight by hand only.
    const int first = std::max(0, static_cast<int>(-scroll->contentInset().top));
    const int last = std::max(first, largest - (container ? container->hiddenBelow() : 0));
    const int target = placeOf(event, static_cast<int>(offset.y), largest);
    scroll->setContentOffset({offset.x, CGFloat(std::clamp(target, first, last))}, false);
    return true;
}

// Fixed blocks lie over them. A small button leaves most of a line in sight, and what lies over the middle is
// no bar: there is room above it, too.
UIEdgeInsets BlockView::coveredEdges() const {
    UIEdgeInsets covered;
    HtmlPage* const page = getPage();
    const std::shared_ptr<UIView> pageView = page ? page->getSysView() : nullptr;
    // A dialog lies over them.
    if (!pageView || !sysView || !sysView->isDescendantOfView(pageView.get())) return covered;
    const CGRect seen = sysView->bounds();
    for (const View* fixed : page->viewsByTag.views(HtmlConst::tagName(TagFix))) {
        const std::shared_ptr<UIView>& bar = fixed->sysView;
        if (!bar || !bar->superview() || sysView->isDescendantOfView(bar.get())) continue;
        const CGRect over = bar->convertRectToView(bar->bounds(), sysView.get()).intersection(seen);
        if (over.size.width < seen.size.width / 2) continue;
        if (over.origin.y >= seen.center().y)
            covered.bottom = std::max(covered.bottom, seen.bottom() - over.origin.y);
        else if (over.bottom() <= seen.center().y)
            covered.top = std::max(covered.top, over.bottom() - seen.origin.y);
    }
    return covered;
}

// Strips for pulling to refresh. They lie beyond the edges of the content and come into view while it is
// pulled further; one that refreshes is kept in view by free space at its edge.

void BlockView::findDragRefreshView() {
    extras().topStrip = extras().bottomStrip = nullptr;
    for (const JRef<View*>& child : children) {
        const auto* strip = dynamic_cast<PullStripRole*>(child.get());
        if (strip) (strip->isAtTop() ? extras().topStrip : extras().bottomStrip) = child.get();
    }
    ensureShowDragView();  // a strip that has gone while it refreshed gives its room back
    hasDragRefresh = extras().topStrip || extras().bottomStrip;
}

void BlockView::handleScrollEventForDragView(ScrollEvent& event) {
    if (!event.scrollView) return;
    followPull(extras().topStrip.get(), extras().bottomStrip.get(), event);
    followPull(extras().bottomStrip.get(), extras().topStrip.get(), event);
}

void BlockView::refreshAtEnd() {
    const JRef<View*> kept = this, strip = extras().bottomStrip.get();
    const auto scroll = std::dynamic_pointer_cast<UIScrollView>(sysView);
    followPull(strip.get(), extras().topStrip.get(), ScrollEvent(scroll.get(), true, true), true);
    if (strip && strip->sysView) scroll->scrollRectToVisible(strip->sysView->frame(), true);
}

void BlockView::followPull(View* view, View* otherView, const ScrollEvent& event, bool isByWheel) {
    auto* strip = dynamic_cast<PullStripRole*>(view);
    if (!strip || !view->sysView || strip->pullViewState() == DragRefreshing) return;
    const UIScrollView& scroll = *event.scrollView;
    const CGFloat seen = scroll.frame().size.height, offset = scroll.contentOffset().y;
    CGFloat pulled = strip->isAtTop() ? -offset : offset + seen - std::max(seen, scroll.contentSize().height);
    if (isByWheel) pulled = view->sysView->frame().size.height + 1;
    const auto* other = dynamic_cast<PullStripRole*>(otherView);
    const bool isOtherBusy = other && other->pullViewState() == DragRefreshing;
    const bool isShown = pulled > 0 && !view->getDisabled() && !isOtherBusy;
    view->sysView->setHidden(!isShown);
    if (!isShown) {
        if (strip->pullViewState() != DragHidden) strip->setPullViewState(DragHidden);
    } else if (pulled <= view->sysView->frame().size.height) {
        if (strip->pullViewState() != DragPull) strip->setPullViewState(DragPull);
    } else if (!event.dragEnded) {
        if (strip->pullViewState() != DragRelease) strip->setPullViewState(DragRelease);
    } else {
        strip->setPullViewState(DragRefreshing);
        ensureShowDragView();
        strip->onscroll();
    }
}

void BlockView::ensureShowDragView() {
    auto* scroll = dynamic_cast<UIScrollView*>(sysView.get());
    if (!scroll || !hasDragRefresh) return;
    const auto roomFor = [](View* view) {
        const auto* strip = dynamic_cast<PullStripRole*>(view);
        const bool isBusy = strip && view->sysView && strip->pullViewState() == DragRefreshing;
        return isBusy ? view->sysView->frame().size.height : 0;
    };
    UIEdgeInsets free = scroll->contentInset();
    free.top = roomFor(extras().topStrip.get());
    free.bottom = roomFor(extras().bottomStrip.get());
    scroll->setContentInset(free);
}

void BlockView::resetSubViewsIfNeed() {
    ensureShowDragView();
}

void BlockView::resetDragView() {
    findDragRefreshView();
    for (View* strip : {extras().topStrip.get(), extras().bottomStrip.get()}) {
        if (strip && sysView) strip->createSysView();
    }
}

void BlockView::onDragViewLoadingFinished(bool) {
    ensureShowDragView();
    updateContentSize();
    moveChildsToNewPosition();
}
