#include "view/window/AnimationDelegate.h"

#include <utility>

#include "html/HtmlPage.h"
#include "platform/views/UIView.h"
#include "view/window/Window.h"

namespace {

void pageHasComeIn(AnimationDelegate& end) {
    const JRef<Window*> window = end.win.get();
    const JRef<HtmlPage*> page = end.willShowPage.get();
    if (const auto old = std::exchange(end.oldpage, nullptr)) old->removeFromSuperview();
    if (!page || window->getPageIndex(page.get()) < 0) return;  // closed meanwhile
    window->takePlace(*page);
    window->startPage(page);
}

}  // namespace

void AnimationDelegate::animationDidStop(CAAnimation&, bool) {
    if (win) pageHasComeIn(*this);
}
