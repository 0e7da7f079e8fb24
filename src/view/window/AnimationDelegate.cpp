#include "view/window/AnimationDelegate.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/view/core/TopLevelContainerView.h"
#include "platform/scroll/UIScrollView.h"
#include "view/window/WinManagerModule.h"
#include "view/window/Window.h"

namespace {

constexpr unsigned turnsPage = 0xC00000;

void pageHasComeIn(AnimationDelegate& end) {
    const JRef<Window*> window = end.win.get();
    const JRef<HtmlPage*> page = end.willShowPage.get();
    WinManagerModule::instance()->closeToastPage();
    if (const auto old = std::exchange(end.oldpage, nullptr)) old->removeFromSuperview();
    const int index = page ? window->getPageIndex(page.get()) : -1;
    if (index < 0) return;  // closed meanwhile
    if (end.isNeedClosePreviousPage) window->dropPage(index - 1);
    page->onLoad();
    page->onResume();
}

void pageHasTurned(View& page) {
    auto* const container = dynamic_cast<TopLevelContainerView*>(page.getParent());
    if (!container) return;
    const JRef<View*> kept = container;
    const auto& pages = container->pages;
    const auto place = std::find(pages.begin(), pages.end(), &page);
    if (place == pages.end()) return;
    const int index = static_cast<int>(place - pages.begin());
    container->setPageViewShowIndex(index, true);
    if (container->getPageDrag() && container->pagingView)
        container->pagingView->setContentOffset({static_cast<CGFloat>(index * container->rect.width), 0},
                                                false);
    if (page.sysView) page.sysView->setFrame(page.rect.GetCGRect());
}

}  // namespace

void AnimationDelegate::animationDidStop(CAAnimation&, bool finished) {
    if (win) pageHasComeIn(*this);
    if (const JRef<View*> page = pageControlView.get(); page && animation == turnsPage) pageHasTurned(*page);
    if (pView && finished) pView->removeFromSuperview();
    pView.reset();
}
