// Containers in page mode: their "page" elements lie side by side in a view that turns page by page, or on
// top of each other, and one of them is shown. Only here a page takes the place of another.
#include <algorithm>

#include "html/HtmlPage.h"
#include "html/view/containers/ContentSwitch.h"
#include "html/view/containers/paged/PageControlScrollView.h"
#include "html/view/containers/paged/PageControlView.h"
#include "html/view/core/TopLevelContainerView.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/HtmlIds.h"
#include "platform/views/CALayer.h"

namespace {
/// What lies beside the pages without a place of its own.
bool isUnseen(View& view) {
    const int tag = view.getTagType();
    return tag == TagContextmenu || tag == TagDragrefresh ||
           (tag == TagInput && view.getCtrlName()->equals("hidden"));
}

std::vector<JRef<PageControlView*>> pagesOf(const std::vector<JRef<View*>>& views) {
    std::vector<JRef<PageControlView*>> pages;
    for (const JRef<View*>& view : views) {
        if (view->getTagType() == TagPage)
            pages.push_back(jrefCast<PageControlView*>(view));
        else if (!isUnseen(*view))
            return {};
    }
    return pages;
}

/// The pages of a container, or of the form that it holds; none when it holds other things too.
std::vector<JRef<PageControlView*>> pagesIn(const std::vector<JRef<View*>>& children) {
    const auto seen =
        std::ranges::find_if(children, [](const JRef<View*>& view) { return !isUnseen(*view); });
    const auto* form = seen == children.end() || (*seen)->getTagType() != TagForm
                           ? nullptr
                           : dynamic_cast<const BlockView*>(seen->get());
    return pagesOf(form ? form->children : children);
}
}  // namespace

bool TopLevelContainerView::hasPage(const JRef<PageControlView*>& page) const {
    return std::ranges::count(pages, page) > 0;
}

int TopLevelContainerView::placeOf(const JRef<PageControlView*>& page) const {
    return static_cast<int>(std::ranges::find(pages, page) - pages.begin());
}

void TopLevelContainerView::preparePages() {
    pages = pagesIn(children);
    if (pages.empty() && pagingView) std::exchange(pagingView, nullptr)->removeFromSuperview();
    if (turn_ && !hasPage(turn_->to)) turn_ = nullptr;
    if (hasPage(shownPage_)) return;
    const auto first = std::ranges::find_if(
        pages, [](const auto& page) { return page->getAttribute(AttrShow)->equals("true"); });
    shownPage_ = first != pages.end() ? *first : pages.empty() ? nullptr : pages.front();
}

// Layout.

void TopLevelContainerView::placePages() {
    for (size_t i = 0; i < pages.size(); ++i)
        pages[i]->rect.setLocation({pageDrag ? static_cast<int>(i) * rect.width : 0, 0});
    contentWidth = pageDrag ? static_cast<int>(pages.size()) * rect.width : rect.width;
    contentHeight = rect.height;
}

void TopLevelContainerView::placePagingView() {
    const CGSize content{CGFloat(contentWidth), CGFloat(contentHeight)};
    const bool isResized = pagingView->contentSize().width != content.width;
    pagingView->setFrame(CGRect(0, 0, rect.width, rect.height));
    pagingView->setContentSize(content);
    // A page that changes while the user turns it doesn't spring back.
    if (isResized || !(pagingView->isTracking() || pagingView->isDecelerating()))
        pagingView->jumpTo(shownPage_->rect.x);
}

void TopLevelContainerView::moveChildsToNewPosition() {
    if (pages.empty()) return BlockView::moveChildsToNewPosition();
    if (!pagingView) return;
    placePagingView();
    for (const JRef<PageControlView*>& page : pages) page->moveToNewPosition(page->rect);
}

void TopLevelContainerView::createPagesSysView() {
    auto* block = dynamic_cast<SysblockView*>(sysView.get());
    if (!block) return;
    block->setContentSize({CGFloat(rect.width), CGFloat(rect.height)});
    if (!pagingView) pagingView = std::make_shared<PageControlScrollView>(CGRect(), *this);
    placePagingView();
    block->addSubview(pagingView);
    for (const JRef<PageControlView*>& page : pages) {
        page->createSysView();
        hideUnlessSeen(*page);
    }
    allowTurning();
    if (!shownPage_->isNew()) return;
    shownPage_->tellBars();
    shownPage_->onStart();
}

void TopLevelContainerView::hideUnlessSeen(const PageControlView& page) const {
    const bool isSeen = pageDrag || &page == nextPageView() || isMoving(page);
    if (page.sysView) page.sysView->setHidden(!isSeen);
}

// Turning.

bool TopLevelContainerView::isMoving(const PageControlView& page) const {
    return turn_ && turn_->isMoving && (&page == shownPage_.get() || &page == turn_->to.get());
}

bool TopLevelContainerView::isAtRest(const PageControlView& page) const {
    return isAwake() && !turn_ && &page == shownPage_.get();
}

void TopLevelContainerView::allowTurning() {
    if (!pagingView || !shownPage_) return;
    pagingView->setScrollEnabled(!shownPage_->isLoading() &&
                                 !shownPage_->isContainViewsWhitchCanNotBeenDrag());
}

void TopLevelContainerView::showPage(PageControlView& page) {
    const JRef<View*> kept = this;
    const JRef<PageControlView*> next = &page;
    if (turn_ && turn_->isMoving) endTurn(turn_, true);
    if (shownPage_ && shownPage_ != next) HtmlPage::endEditIn(*shownPage_);
    if (!hasPage(next)) return;  // the handlers that have run may have changed the pages

    const int way = placeOf(next) - placeOf(shownPage_);
    SwitchPageAnimationOptions animation = AnimationSlideLeft;
    if (way != 0) animation = way < 0 ? pageBackAnimation : pageAnimation;
    const bool moves = animation != AnimationNone && next->sysView && pagingView;
    const std::shared_ptr<Turn> turn = turn_ = std::make_shared<Turn>(next, moves);
    if (!moves) return endTurn(turn, false);
    const ContentSwitch change{pagingView, next == shownPage_ ? nullptr : shownPage_->sysView, next->sysView,
                               CGRect(shownPage_->rect.x, next->rect.y, next->rect.width, next->rect.height)};
    change.run(animation, [self = WeakRef<TopLevelContainerView>(this), turn = std::weak_ptr(turn)] {
        if (self) self->endTurn(turn.lock(), false);
    });
}

void TopLevelContainerView::onTurnedTo(int index) {
    if (index < 0 || index >= static_cast<int>(pages.size()) || pages[index] == shownPage_) return;
    if (turn_ && turn_->isMoving) return;  // a script has shown another one in the meantime
    turn_ = std::make_shared<Turn>(pages[index], false);
    endTurn(turn_, false);
}

void TopLevelContainerView::endTurn(const std::shared_ptr<Turn> turn, bool isPassedBy) {
    if (!turn || turn != turn_) return;
    const JRef<View*> kept = this;
    const JRef<PageControlView*> next = turn->to, before = std::exchange(shownPage_, next);
    turn->isMoving = false;
    // All go back to where they lie.
    for (const JRef<PageControlView*>& page : pages) {
        if (!page->sysView) continue;
        page->sysView->layer()->removeAllAnimations();
        page->sysView->setFrame(page->rect.GetCGRect());
        hideUnlessSeen(*page);
    }
    if (pagingView) pagingView->jumpTo(next->rect.x);

    if (before != next) HtmlPage::endEditIn(*before);
    before->onStop(true);
    if (turn != turn_) return;  // a handler has shown another page, or taken this one away
    turn_ = nullptr;
    allowTurning();
    if (!isPassedBy) next->tellBars();
    next->onStart();
}
