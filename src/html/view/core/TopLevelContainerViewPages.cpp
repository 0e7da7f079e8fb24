// Containers in page mode: their "page" elements lie side by side in a view that turns page by page, or on
// top of each other, and one of them is shown.
#include <algorithm>

#include "html/HtmlPage.h"
#include "html/view/containers/paged/PageControlScrollView.h"
#include "html/view/core/ChildRoles.h"
#include "html/view/core/TopLevelContainerView.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/HtmlIds.h"

namespace {
/// What lies beside the pages without a place of its own.
bool isUnseen(View& view) {
    const int tag = view.getTagType();
    return tag == TagContextmenu || tag == TagDragrefresh ||
           (tag == TagInput && view.getCtrlName()->equals("hidden"));
}

std::vector<JRef<View*>> pagesOf(const std::vector<JRef<View*>>& views) {
    std::vector<JRef<View*>> pages;
    for (const JRef<View*>& view : views) {
        if (view->getTagType() == TagPage)
            pages.push_back(view);
        else if (!isUnseen(*view))
            return {};
    }
    return pages;
}

/// The pages of a container, or of the form that it holds; none when it holds other things too.
std::vector<JRef<View*>> pagesIn(const std::vector<JRef<View*>>& children) {
    const auto seen =
        std::ranges::find_if(children, [](const JRef<View*>& view) { return !isUnseen(*view); });
    const auto* form = seen == children.end() || (*seen)->getTagType() != TagForm
                           ? nullptr
                           : dynamic_cast<const BlockView*>(seen->get());
    return pagesOf(form ? form->children : children);
}

PagedRole* roleOf(View* page) {
    return dynamic_cast<PagedRole*>(page);
}

/// While a page comes in it bears the mark already; the shown one has yet to stop.
bool isMarked(const JRef<View*>& page) {
    const PagedRole* role = roleOf(page.get());
    return role && role->getIsShow();
}
}  // namespace

bool TopLevelContainerView::isPageControlOnly() const {
    return !pagesIn(children).empty();
}

View* TopLevelContainerView::shownPageView() const {
    return shownPage >= 0 && shownPage < static_cast<int>(pages.size()) ? pages[shownPage].get() : nullptr;
}

View* TopLevelContainerView::nextPageView() const {
    const auto next = std::ranges::find_if(pages, isMarked);
    return next == pages.end() ? shownPageView() : next->get();
}

void TopLevelContainerView::preparePages() {
    const JRef<View*> before = shownPageView();
    const std::vector<JRef<View*>> known = std::exchange(pages, {});
    pages = pagesIn(children);
    if (pages.empty()) {
        if (pagingView) std::exchange(pagingView, nullptr)->removeFromSuperview();
        return;
    }

    const auto isKnown = [&known](const JRef<View*>& page) { return std::ranges::count(known, page) > 0; };
    auto shown = std::ranges::find(pages, before);
    const bool goesOn = shown != pages.end() && std::ranges::any_of(pages, [&](const JRef<View*>& page) {
                            return isKnown(page) && isMarked(page);
                        });
    if (shown == pages.end()) shown = std::ranges::find_if(pages, isMarked);
    shownPage = shown == pages.end() ? 0 : static_cast<int>(shown - pages.begin());
    for (size_t i = 0; i < pages.size(); ++i) {
        PagedRole* role = roleOf(pages[i].get());
        if (role && !(goesOn && isKnown(pages[i])))
            role->setIsShow(static_cast<int>(i) == shownPage, !pageDrag);
    }
}

void TopLevelContainerView::placePages() {
    for (size_t i = 0; i < pages.size(); ++i) {
        pages[i]->rect.setLocation({pageDrag ? static_cast<int>(i) * rect.width : 0, 0});
        if (PagedRole* role = roleOf(pages[i].get())) role->setIndex(static_cast<int>(i));
    }
    contentWidth = pageDrag ? static_cast<int>(pages.size()) * rect.width : rect.width;
    contentHeight = rect.height;
}

void TopLevelContainerView::setPageViewShowIndex(int index, bool notify) {
    if (index < 0 || index >= static_cast<int>(pages.size())) return;
    const JRef<View*> kept = this, leaving = shownPageView();  // a handler may replace the pages
    if (leaving && index != shownPage) HtmlPage::endEditIn(*leaving);
    if (PagedRole* before = roleOf(leaving.get())) {
        before->setIsShow(false, !pageDrag);
        if (notify && stopping_ != leaving.get()) {
            stopping_ = leaving.get();
            before->onStop();
            if (!std::exchange(stopping_, nullptr)) return;  // its handler has shown another page
        }
    }
    if (index >= static_cast<int>(pages.size())) return;
    shownPage = index;
    stopping_ = nullptr;
    if (pagingView) placePagingView();  // what the handler has changed was laid out around the page before
    PagedRole* shown = roleOf(shownPageView());
    if (!shown) return;
    shown->setIsShow(true, !pageDrag);
    if (!notify) return;
    allowTurning();
    shown->onStart();
}

void TopLevelContainerView::showPageAt(int index) {
    if (pagingView) pagingView->jumpTo(pageDrag ? index * rect.width : 0);
    setPageViewShowIndex(index, true);
}

void TopLevelContainerView::allowTurning() {
    PagedRole* shown = roleOf(shownPageView());
    if (!pagingView || !shown) return;
    pagingView->setScrollEnabled(!shown->isLoading() && !shown->isContainViewsWhitchCanNotBeenDrag());
}

void TopLevelContainerView::placePagingView() {
    const CGSize content{CGFloat(contentWidth), CGFloat(contentHeight)};
    const CGFloat shownX = pageDrag ? shownPage * rect.width : 0;
    const bool isResized = pagingView->contentSize().width != content.width;
    pagingView->setFrame(CGRect(0, 0, rect.width, rect.height));
    pagingView->setContentSize(content);
    // A page that changes while the user turns it doesn't spring back.
    if (isResized || !(pagingView->isTracking() || pagingView->isDecelerating())) pagingView->jumpTo(shownX);
}

void TopLevelContainerView::moveChildsToNewPosition() {
    if (pages.empty()) return BlockView::moveChildsToNewPosition();
    if (!pagingView) return;
    placePagingView();
    for (const JRef<View*>& page : pages) page->moveToNewPosition(page->rect);
}

JRef<View*> TopLevelContainerView::createPagesSysView() {
    auto* block = dynamic_cast<SysblockView*>(sysView.get());
    if (!block) return nullptr;
    block->setContentSize({CGFloat(rect.width), CGFloat(rect.height)});
    if (!pagingView) pagingView = std::make_shared<PageControlScrollView>(CGRect(), *this);
    placePagingView();
    block->addSubview(pagingView);
    for (const JRef<View*>& page : pages) {
        page->createSysView();
        PagedRole* role = roleOf(page.get());
        // The page that is shown stays in sight until another one has come in.
        const bool isSeen = pageDrag || page.get() == shownPageView() || (role && role->getIsShow());
        if (page->sysView) page->sysView->setHidden(!isSeen);
    }
    allowTurning();
    PagedRole* shown = roleOf(shownPageView());
    return shown && !std::exchange(shown->isStarted, true) ? shownPageView() : nullptr;
}
