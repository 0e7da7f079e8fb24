// Where a view stands: in its parent, in the native view that shows it, and on the screen.
#include <algorithm>

#include "html/HtmlPage.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/PendingLayout.h"
#include "html/view/core/native/ScrollView.h"
#include "html/view/core/native/SysblockView.h"
#include "html/view/core/native/canvas.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "platform/scroll/UIScrollView.h"

namespace {
/// The native view must not call a page view that is gone.
void detachOwner(UIView& sysView) {
    if (auto* drawing = dynamic_cast<canvas*>(&sysView)) {
        drawing->setWnd(nullptr);
        drawing->closeLongPressTimer();
    } else if (auto* block = dynamic_cast<SysblockView*>(&sysView)) {
        block->setWnd(nullptr);
    } else if (auto* scroll = dynamic_cast<ScrollView*>(&sysView)) {
        scroll->setWnd(nullptr);
    }
}
}  // namespace

void View::releaseSysView() {
    if (!sysView) return;
    detachOwner(*sysView);
    sysView->removeFromSuperview();
    sysView.reset();
}

void View::createSysView() {
    if (!isDisplayed() || isHidden()) {
        removeFromSuperView();
        return;
    }
    if (sysView) {
        sysView->setNeedsDisplay();
        sysView->setFrame(rect.GetCGRect());
    } else {
        const auto drawing = std::make_shared<canvas>(rect.GetCGRect());
        drawing->setWnd(WeakRef<Module>(this));
        sysView = drawing;
    }
    const std::shared_ptr<UIView> above = parentSysView();
    if (above && sysView->superview() != above.get()) above->addSubview(sysView);
    if (parent) parent->onChildSysViewCreated(this);
}

std::shared_ptr<UIView> View::needSysView() {
    if (!sysView) createSysView();
    return sysView;
}

std::shared_ptr<UIView> View::parentSysView() {
    if (parent) return parent->needSysView();
    HtmlPage* page = getPage();
    return page ? page->getSysView() : nullptr;
}

void View::removeFromSuperView() {
    if (sysView) sysView->removeFromSuperview();
}

void View::moveToNewPosition(RectExt to) {
    if (!sysView) {
        createSysView();
    } else if (const CGRect before = sysView->frame(); before != to.GetCGRect()) {
        sysView->setFrame(to.GetCGRect());
        if (sysView->frame().size != before.size) placeNativeParts();
    }
}

void View::moveBrothersToNewPosition() {
    if (parent) parent->moveChildsToNewPosition();
}

std::shared_ptr<UIView> View::getSuperViewAndLocation(PointExt& location) const {
    location.set(0, 0);
    for (const View* view = this; view; view = view->parent) {
        if (view->sysView) return view->sysView;
        location.set(location.x + view->rect.x, location.y + view->rect.y);
    }
    HtmlPage* page = getPage();
    return page ? page->getSysView() : nullptr;
}

RectExt View::GetClientRect() const {
    PointExt location;
    for (const View* view = this; view && !view->sysView; view = view->parent) {
        location.set(location.x + view->rect.x, location.y + view->rect.y);
    }
    return {location.x, location.y, rect.width, rect.height};
}

PointExt View::GetContentOffSet() {
    const auto* scroll = dynamic_cast<const UIScrollView*>(sysView.get());
    return scroll ? PointExt(int(scroll->contentOffset().x), int(scroll->contentOffset().y)) : PointExt();
}

PointExt View::GetScreenPoint() {
    PendingLayout::flush();
    PointExt point;
    for (View* view = this; view; view = view->parent) {
        const PointExt scrolled = view == this ? PointExt() : view->GetContentOffSet();
        point.set(point.x + view->rect.x - scrolled.x, point.y + view->rect.y - scrolled.y);
        if (view->getTagType() == TagDialog) return point;  // it lies on the screen, wherever it is written
    }
    if (const HtmlPage* page = getPage()) point.set(point.x + page->rect.x, point.y + page->rect.y);
    return point;
}

bool View::Container(int x, int y) const {
    return rect.contains(x, y);
}

bool View::Container(const RectExt& area) const {
    RectExt common;
    common.intersect(rect, area);
    return common.width > 0 && common.height > 0;
}

RectExt View::getViewRectNoMargin() {
    return {rect.x - marginLeft, rect.y - marginTop, rect.width + marginLeft + marginRight,
            rect.height + marginTop + marginBottom};
}

RectExt View::getMaxShowRect() {
    return {0, 0, rect.width, rect.height};
}

void View::setBorderRadius() {
    borderRadius = std::min(borderRadius, std::min(rect.width, rect.height) / 2);
}

void View::redrawSelf(bool) {
    if (sysView) {
        sysView->setNeedsDisplay();
        return;
    }
    PointExt location;
    const std::shared_ptr<UIView> above = getSuperViewAndLocation(location);
    if (above) above->setNeedsDisplayInRect(CGRect(location.x, location.y, rect.width, rect.height));
}

void View::invalidate() {
    if (HtmlPage* page = getPage()) page->invalidate();
}

void View::bringIntoSight(const CGRect& part) {
    for (UIView* above = sysView ? sysView->superview() : nullptr; above; above = above->superview()) {
        auto* scroller = dynamic_cast<UIScrollView*>(above);
        if (scroller && scroller->isScrollEnabled() && !scroller->isPagingEnabled())
            scroller->scrollRectToVisible(sysView->convertRectToView(part, scroller), false);
    }
}

void View::ensureShow(int keyboardHeight) {
    const int screen = int(Global::getGlobal()->getCurrentScreenSize().height);
    // One that is cut at its foot comes whole into sight, if there is room. Else it stays under the finger.
    for (UIView* above = sysView ? sysView->superview() : nullptr; above; above = above->superview()) {
        auto* scroller = dynamic_cast<UIScrollView*>(above);
        if (!scroller || !scroller->isScrollEnabled() || scroller->isPagingEnabled()) continue;
        const CGRect field = sysView->convertRectToView(sysView->bounds(), scroller);
        const CGRect seen = scroller->bounds();
        const CGFloat foot = scroller->coveredEdges().bottom;
        if (field.bottom() > seen.bottom() - foot && field.size.height <= seen.size.height - foot)
            scroller->scrollRectToVisible(field, false);
    }
    const int covered = GetScreenPoint().y + rect.height - (screen - keyboardHeight);
    // Further up than the keyboard is high there is nothing of the page left to see.
    const int shift = std::min(covered, keyboardHeight);
    if (HtmlPage* page = getPage(); page && shift > 0) page->moveTo(-shift, this);
}
