// How the pages of a group lie over one another, and how swipes, taps and scripts slide the main page.
#include "event/ViewEvents.h"
#include "html/KeyboardRoom.h"
#include "html/view/core/native/SysblockView.h"
#include "html/view/group/HtmlGroup.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"

namespace {
constexpr double SlideTime = 0.4;

/// Nobody writes into a page that stands aside. A group that isn't seen has no say about the keyboard.
void endEdit(const HtmlPage& group) {
    if (group.life() == HtmlPage::Life::Awake) Global::getGlobal()->hideKeyBoard();
}
}  // namespace

void HtmlGroup::place(GroupPageKind kind) {
    const JRef<HtmlPage*> page = pageOf(kind);
    if (!page) return;
    int x = 0;
    if (kind == GroupRightPage) x = rect.width - page->rect.width;
    if (kind == GroupMainPage && top_ != GroupMainPage)
        x = top_ == GroupLeftPage ? widthOf(top_) : -widthOf(top_);
    // A page's own layout puts its native view where its rectangle says.
    page->rect.x = x;
    page->getSysView()->setFrame(page->rect.GetCGRect());
    // Another page of the group may come while the user types.
    if (const int shift = page->state<KeyboardRoom>().shift) page->moveTo(shift, nullptr);
}

void HtmlGroup::arrange() {
    for (const GroupPageKind kind : {GroupMainPage, GroupLeftPage, GroupRightPage}) {
        const JRef<HtmlPage*> page = pageOf(kind);
        if (!page) continue;
        place(kind);
        if (kind == GroupMainPage || kind == top_) {
            nativeView->addSubview(page->getSysView());
        } else {
            page->getSysView()->removeFromSuperview();
        }
    }
    if (top_ == GroupMainPage) return coverView_->removeFromSuperview();
    coverView_->setFrame(nativeView->bounds());
    nativeView->insertSubviewBelow(coverView_, pageOf(top_)->getSysView().get());
}

void HtmlGroup::slide(GroupPageKind side, std::function<void()> afterwards) {
    place(side);
    nativeView->insertSubview(pageOf(side)->getSysView(), 0);
    coverView_->removeFromSuperview();
    afterSlide_ = std::move(afterwards);
    UIView::animateWithDuration(
        SlideTime, [this] { place(GroupMainPage); },
        [weak = WeakRef<HtmlGroup>(this), number = ++slideNumber_](bool) {
            const JRef<HtmlGroup*> group = weak.get();
            if (group && group->slideNumber_ == number) group->finishSlide();
        });
}

void HtmlGroup::finishSlide() {
    const std::function<void()> afterwards = std::exchange(afterSlide_, nullptr);
    if (!afterwards) return;
    arrange();
    afterwards();
}

void HtmlGroup::putSidePageAway() {
    const GroupPageKind side = std::exchange(top_, GroupMainPage);
    if (side == GroupMainPage) return;
    const JRef<HtmlPage*> page = pageOf(side);
    page->getSysView()->removeFromSuperview();
    page->onStop();
}

void HtmlGroup::showSidePage(GroupPageKind side) {
    if (!pageOf(side)) return askAgainFor(side);
    if (top_ == side) return;
    const JRef<HtmlPage*> kept = this;
    endEdit(*this);
    finishSlide();
    const JRef<HtmlPage*> main = top_ == GroupMainPage ? pageOf(GroupMainPage) : nullptr;
    putSidePageAway();
    top_ = side;
    slide(side, [this] { startTop(); });
    if (main) main->onStop();
}

void HtmlGroup::showMainPage() {
    if (top_ == GroupMainPage) return;
    const JRef<HtmlPage*> kept = this;
    endEdit(*this);
    finishSlide();
    const GroupPageKind side = std::exchange(top_, GroupMainPage);
    if (side == GroupMainPage) return;  // the field's script has done it
    slide(side, [this, side] { pageOf(side)->onStop(); });
    startTop();
}

void HtmlGroup::turnToSidePage(GroupPageKind side) {
    endEdit(*this);
    finishSlide();
    const JRef<HtmlPage*> main = top_ == GroupMainPage ? pageOf(GroupMainPage) : nullptr;
    if (top_ != side) putSidePageAway();
    top_ = side;
    arrange();
    if (main) main->onStop();
    startTop();
}

void HtmlGroup::showMember(HtmlPage* page) {
    const JRef<HtmlPage*> kept = this;
    if (!page || page == this) return;
    for (const GroupPageKind side : {GroupLeftPage, GroupRightPage})
        if (page == pageOf(side).get()) return turnToSidePage(side);
    showMainPage();
}

// ---- Touches

int HtmlGroup::handleUIEvent(EventObj& event) {
    if (event.typeId == EventPenUp) showMainPage();
    return 1;
}

int HtmlGroup::horizontalScroll(int attributeId) {
    const GroupPageKind uncovered = attributeId == AttrOnr2lscroll ? GroupRightPage : GroupLeftPage;
    if (top_ == GroupMainPage) {
        showSidePage(uncovered);
    } else if (top_ != uncovered) {
        showMainPage();
    }
    return 0;
}

int HtmlGroup::horizontalScrollIfNeed() {
    const bool waitsForSide = member(GroupLeftPage).awaited || member(GroupRightPage).awaited;
    const JRef<HtmlPage*> main = pageOf(GroupMainPage);
    return main && top_ == GroupMainPage && !waitsForSide ? main->horizontalScrollIfNeed() : 0;
}

void HtmlGroup::setHorizontalScrollContainer(const JRef<View*>& view) {
    if (const JRef<HtmlPage*> main = pageOf(GroupMainPage)) main->setHorizontalScrollContainer(view);
}

void HtmlGroup::setHorizontalScrollContainer(CGPoint point) {
    if (const JRef<HtmlPage*> main = pageOf(GroupMainPage)) main->setHorizontalScrollContainer(point);
}
