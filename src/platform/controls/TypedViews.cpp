#include "platform/controls/TypedViews.h"

#include <algorithm>

#include "platform/device/UIApplication.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/TouchDispatcher.h"
#include "platform/views/UIWindow.h"

bool TypedViews::isInReach(const UIView& view) {
    const UIView* seen = &view;
    CGRect area = view.bounds();
    const UIView* inner = &view;
    for (const UIView* outer = view.superview(); outer; inner = outer, outer = outer->superview()) {
        area = inner->convertRectToView(area, outer);
        const CGRect part = outer->bounds();
        const CGFloat y = std::max(part.origin.y, std::min(area.origin.y, part.bottom() - area.size.height));
        if (y == area.origin.y || !dynamic_cast<const UIScrollView*>(outer)) continue;
        area.origin.y = y;
        seen = outer;
    }
    const auto hit = TouchDispatcher::viewAt(inner->convertPointToView(area.center(), nullptr));
    return hit && hit->isDescendantOfView(seen);
}

std::vector<std::shared_ptr<UIView>> TypedViews::below(const UIView& top) {
    std::vector<std::shared_ptr<UIView>> found;
    for (const auto& view : top.subviews()) {
        if (view->isHidden()) continue;
        if (view->canBecomeFirstResponder()) found.push_back(view);
        std::ranges::move(below(*view), std::back_inserter(found));
    }
    return found;
}

std::shared_ptr<UIView> TypedViews::firstInReach(bool forward) {
    std::vector<std::shared_ptr<UIView>> views;
    for (const auto& window : UIApplication::sharedApplication().windows())
        std::ranges::move(below(*window), std::back_inserter(views));
    if (!forward) std::ranges::reverse(views);
    const auto first = std::ranges::find_if(views, [](const auto& view) { return isInReach(*view); });
    return first == views.end() ? nullptr : *first;
}
