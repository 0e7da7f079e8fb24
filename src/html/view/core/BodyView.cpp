#include "html/view/core/BodyView.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/view/containers/paged/PageControlView.h"
#include "html/view/core/ChildRoles.h"
#include "platform/scroll/UIScrollView.h"

namespace {
constexpr double BackSeconds = 0.3;

void setTopInset(UIScrollView& scroll, CGFloat top) {
    UIEdgeInsets free = scroll.contentInset();
    free.top = top;
    scroll.setContentInset(free);
}

void setHidden(View* panel, bool isHidden) {
    if (panel && panel->sysView) panel->sysView->setHidden(isHidden);
}
}  // namespace

int BodyView::handleOtherEvent(EventObj& event) {
    if (event.typeId == EventScroll) setHdivPosition(static_cast<ScrollEvent&>(event));
    return BlockView::handleOtherEvent(event);
}

void BodyView::createSysView() {
    ScrollingContainerView::createSysView();
    setHdiv();
    resetHdivPosion();
}

void BodyView::moveChildsToNewPosition() {
    ScrollingContainerView::moveChildsToNewPosition();
    resetHdivPosion();
}

RectExt BodyView::getViewRectNoMargin() {
    RectExt outer = View::getViewRectNoMargin();
    HtmlPage* page = getPage();
    const RectExt side = page ? page->getLeftContainerRectWithNoMargin() : RectExt();
    if (side.width > 0 && side.height > 0) {
        const int bottom = std::max(outer.y + outer.height, side.y + side.height);
        outer.y = std::min(outer.y, side.y);
        outer.height = bottom - outer.y;
    }
    return outer;
}

void BodyView::onResume() {
    isAwake_ = true;
    const JRef<PageControlView*> page = shownPageView();
    if (!page) return;
    page->tellBars();
    page->onStart();
}

void BodyView::onStop() {
    isAwake_ = false;
    if (const JRef<PageControlView*> page = shownPageView()) page->onStop(false);
}

// Panels.

void BodyView::setHdiv() {
    upperPanel_ = lowerPanel_ = nullptr;
    for (const JRef<View*>& child : children) {
        const auto* panel = dynamic_cast<PanelRole*>(child.get());
        if (panel) (panel->getType() == 1 ? upperPanel_ : lowerPanel_) = child.get();
    }
    if (!upperPanel_ && !lowerPanel_) return;
    for (const JRef<View*>& child : children) {
        if (child->rect.height == 0) continue;
        if (upperPanel_ && child->rect.y < upperPanel_->rect.y)
            MarkupNotes::add(*upperPanel_->element,
                             "this <hdiv> must stand first, or the first row is out of reach");
        if (lowerPanel_ && child->rect.y > lowerPanel_->rect.y)
            MarkupNotes::add(*lowerPanel_->element,
                             "this <hdiv> must stand last, or the last row is out of reach");
    }
}

void BodyView::resetHdivPosion() {
    auto* scroll = dynamic_cast<UIScrollView*>(sysView.get());
    if (!scroll) return;
    const CGFloat upper = panelHeight(upperPanel_), lower = panelHeight(lowerPanel_);
    // Also a panel that has gone or changed its height must not cut the content off.
    if (upperPanel_ || scroll->contentInset().top < 0) setTopInset(*scroll, -upper);

    const CGFloat content = scroll->contentSize().height, seen = scroll->frame().size.height;
    const CGFloat offset = scroll->contentOffset().y;
    if (content < upper + seen + lower || (offset >= upper && offset <= content - seen)) {
        setHidden(lowerPanel_.get(), true);
    }
}

void BodyView::runPanel(View* view) {
    if (auto* panel = dynamic_cast<PanelRole*>(view)) panel->onSrcoll();
}

void BodyView::setHdivPosition(ScrollEvent& event) {
    UIScrollView* scroll = event.scrollView;
    if (!scroll || scroll != sysView.get() || (!upperPanel_ && !lowerPanel_)) return;
    const CGFloat offset = scroll->contentOffset().y, seen = scroll->frame().size.height;
    const CGFloat beyond = offset + seen - scroll->contentSize().height;
    const bool fits = scroll->contentSize().height <= seen;
    // An action may replace the page, or the panels and all that is between them.
    const JRef<BodyView*> kept = this;
    const std::shared_ptr<UIView> keptView = sysView;

    if (upperPanel_ && offset < panelHeight(upperPanel_) && event.dragEnded) {
        UIView::animateWithDuration(BackSeconds, [&] {
            if (offset < 0) {
                setTopInset(*scroll, 0);
                runPanel(upperPanel_.get());
            }
            setTopInset(*scroll, -panelHeight(upperPanel_));
        });
    }
    if (!lowerPanel_ || fits || beyond <= -panelHeight(lowerPanel_)) return;
    setHidden(lowerPanel_.get(), false);
    // The offset at which the panel is just out of sight.
    const auto rest = [&] { return scroll->contentSize().height - seen - panelHeight(lowerPanel_); };
    if (event.dragEnded) {
        UIView::animateWithDuration(BackSeconds, [&] {
            if (beyond > 0) {
                scroll->setContentOffset({0, scroll->contentSize().height - seen + panelHeight(lowerPanel_)});
                runPanel(lowerPanel_.get());
            }
            if (rest() >= 1 && rest() < panelHeight(upperPanel_)) {
                setHidden(lowerPanel_.get(), true);
                setTopInset(*scroll, -panelHeight(upperPanel_));
            }
        });
    }
    if (!event.atRest) return;
    scroll->setContentOffset({0, std::max(-scroll->contentInset().top, rest())});
    resetHdivPosion();
}
