// Scrolling of blocks: by scripts, the links that open at an edge, and the strips and panels that the content
// hides beyond its edges.
#include <algorithm>

#include "event/ScrollPageEvent.h"
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/BlockView.h"
#include "html/view/TopLevelContainerView.h"
#include "markup/HtmlIds.h"
#include "platform/scroll/UIScrollView.h"

int BlockView::handleScrollEvent(ScrollEvent& event) {
    if (processOnScrollBttomIfNeed(event) || processOnScrollTopIfNeed(event)) return 1;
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
    View* scrolled = this;
    const auto* container = dynamic_cast<TopLevelContainerView*>(this);
    if (container && container->isPageControlOnly()) scrolled = container->shownPageView();
    auto* scroll = scrolled ? dynamic_cast<UIScrollView*>(scrolled->sysView.get()) : nullptr;
    if (children.empty() || !scroll) return true;

    const int height = static_cast<int>(scroll->contentSize().height);
    const int largest = std::max(0, height - static_cast<int>(scroll->frame().size.height));
    const CGPoint offset = scroll->contentOffset();
    int target = 0;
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
    if (event.scrollType == ScrollToPosition) {
        switch (event.scrollPosition) {
            case ScrollPageTop:
                target = 0;
                break;
            case ScrollPageMiddle:
                target = largest / 2;
                break;
            case ScrollPageBottom:
                target = largest;
                break;
            default:
                target = event.scrollValue;
        }
    } else if (event.scrollType == ScrollByAmount) {
        target = static_cast<int>(offset.y) + event.scrollValue;
    }
    scroll->setContentOffset({offset.x, CGFloat(std::clamp(target, 0, largest))}, false);
    return true;
}

// Strips for pulling to refresh. The views that are such strips know how they look and what they start.

void BlockView::findDragRefreshView() {
    hasDragRefresh = std::any_of(children.begin(), children.end(), [](const JRef<View*>& child) {
        return child->getTagType() == TagDragrefresh;
    });
}

void BlockView::resetSubViewsIfNeed() {}
void BlockView::ensureShowDragView() {}
void BlockView::handleScrollEventForDragView(ScrollEvent&) {}
void BlockView::resetDragView() {}

void BlockView::onDragViewLoadingFinished(bool) {
    updateContentSize();
    moveChildsToNewPosition();
}

void BlockView::resetHdivPosion() {}
