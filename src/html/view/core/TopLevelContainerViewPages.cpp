// Containers in page mode: their "page" elements lie side by side in a view that turns page by page, or on
// top of each other, and one of them is shown.
#include <algorithm>

#include "html/view/containers/PageControlScrollView.h"
#include "html/view/core/ChildRoles.h"
#include "html/view/core/TopLevelContainerView.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/HtmlIds.h"

namespace {
bool areAllPages(const std::vector<JRef<View*>>& views) {
    return !views.empty() && std::all_of(views.begin(), views.end(), [](const JRef<View*>& view) {
        return view->getTagType() == TagPage;
    });
}

PagedRole* roleOf(View* page) {
    return dynamic_cast<PagedRole*>(page);
}

/// Pages are turned by hand when there is more than one, unless the shown one needs the finger itself.
void allowTurning(UIScrollView& paging, PagedRole& shown) {
    if (shown.isContainViewsWhitchCanNotBeenDrag()) {
        paging.setScrollEnabled(false);
    } else if (paging.contentSize().width > paging.frame().size.width) {
        paging.setScrollEnabled(true);
    }
}
}  // namespace

bool TopLevelContainerView::isPageControlOnly() const {
    if (children.empty()) return false;
    if (children[0]->getTagType() != TagForm) return areAllPages(children);
    const auto* form = dynamic_cast<const BlockView*>(children[0].get());
    return form && areAllPages(form->children);
}

View* TopLevelContainerView::shownPageView() const {
    return shownPage >= 0 && shownPage < static_cast<int>(pages.size()) ? pages[shownPage].get() : nullptr;
}

void TopLevelContainerView::bindView(const JRef<View*>& bar) {
    if (std::find(boundViews.begin(), boundViews.end(), bar) == boundViews.end()) boundViews.push_back(bar);
}

void TopLevelContainerView::preparePages() {
    pages.clear();
    if (!isPageControlOnly()) return;
    const auto* form = dynamic_cast<const BlockView*>(children[0].get());
    pages = children[0]->getTagType() == TagForm && form ? form->children : children;

    const auto shown = std::find_if(pages.begin(), pages.end(), [](const JRef<View*>& page) {
        PagedRole* role = roleOf(page.get());
        return role && role->getIsShow();
    });
    shownPage = shown == pages.end() ? 0 : static_cast<int>(shown - pages.begin());
    for (size_t i = 0; i < pages.size(); ++i) {
        if (PagedRole* role = roleOf(pages[i].get()))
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
    if (PagedRole* before = roleOf(shownPageView())) {
        before->setIsShow(false, !pageDrag);
        if (notify) before->onStop();
    }
    shownPage = index;
    PagedRole* shown = roleOf(shownPageView());
    if (!shown) return;
    shown->setIsShow(true, !pageDrag);
    if (!notify) return;
    if (pagingView) allowTurning(*pagingView, *shown);
    shown->onStart();
}

JRef<View*> TopLevelContainerView::createPagesSysView() {
    auto* block = dynamic_cast<SysblockView*>(sysView.get());
    if (!block) return nullptr;
    block->setScrollEnabled(false);
    block->setContentSize({CGFloat(rect.width), CGFloat(rect.height)});
    if (!pagingView) pagingView = std::make_shared<PageControlScrollView>(CGRect(), *this);
    pagingView->setFrame(CGRect(0, 0, rect.width, rect.height));
    pagingView->setContentSize({CGFloat(contentWidth), CGFloat(contentHeight)});
    block->addSubview(pagingView);

    if (auto* form = dynamic_cast<PagedFormRole*>(children[0].get())) {
        form->creatpagesysview();
        return nullptr;
    }
    JRef<View*> starting;
    for (size_t i = pages.size(); i-- > 0;) {
        View& page = *pages[i];
        PagedRole* role = roleOf(&page);
        page.createSysView();
        if (!role || !page.sysView) continue;
        const bool isShown = static_cast<int>(i) == shownPage;
        page.sysView->setHidden(!pageDrag && !isShown);
        if (isShown) {
            if (pageDrag) pagingView->setContentOffset({CGFloat(page.rect.x), 0});
            if (!role->isStarted) {
                allowTurning(*pagingView, *role);
                role->isStarted = true;
                starting = &page;
            }
        }
        pagingView->addSubview(page.sysView);
    }
    return starting;
}
