#include "html/view/form/text/TabStop.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/view/containers/DialogView.h"
#include "html/view/containers/FixView.h"
#include "html/view/containers/paged/PageControlView.h"
#include "html/view/core/ViewTree.h"
#include "html/view/lists/ListView.h"
#include "platform/controls/TypedViews.h"
#include "platform/scroll/UIScrollView.h"

namespace {

bool isShown(View& view) {
    const std::shared_ptr<UIView> native = TabStop::isInReach(view) ? view.needSysView() : nullptr;
    return native && native->window();
}

/// Whether the "fix" around one control leaves nothing to see of what the other one stands in.
bool hides(const View& control, const View& other) {
    const auto* const over = viewAbove<FixView>(control);
    const UIView* const cover = over ? over->sysView.get() : nullptr;
    if (!cover || !cover->superview()) return false;
    for (const auto& layer : cover->superview()->subviews()) {  // the topmost last
        if (layer.get() == cover) break;
        if (other.sysView->isDescendantOfView(layer.get()))
            return cover->frame().intersection(layer->frame()) == layer->frame();
    }
    return false;
}

/// In the order of the markup, and a list's rows as it shows them.
void addInOrder(View& view, std::vector<View*>& views) {
    views.push_back(&view);
    if (const auto* list = dynamic_cast<const ListView*>(&view)) {
        for (View* row : list->rowsInOrder()) addInOrder(*row, views);
    } else if (const auto* block = dynamic_cast<const BlockView*>(&view)) {
        for (const JRef<View*>& child : block->children) addInOrder(*child, views);
    }
}

std::vector<View*> allIn(View& top, bool forward) {
    std::vector<View*> views;
    addInOrder(top, views);
    if (!forward) std::ranges::reverse(views);
    return views;
}

}  // namespace

bool TabStop::isInReach(const View& control) {
    for (const View* each = &control; each; each = each->parent) {
        const auto* page = dynamic_cast<const PageControlView*>(each);
        if (!each->isDisplayed() || each->isHidden() || (page && page->isTurnedAway())) return false;
        const auto* list = dynamic_cast<const ListView*>(each->parent);
        if (list && list->isTemplate(*each)) return false;
        // Steps lie side by side, and fingers or scripts turn them.
        const auto* steps = dynamic_cast<const UIScrollView*>(each->sysView.get());
        if (steps && control.sysView && steps->isTurnedAwayFrom(*control.sysView)) return false;
    }
    return true;
}

bool TabStop::leave(const WeakRef<Module>& edited, bool forward) {
    // The "onchange" of the edit that ends may remove either control, or close the page.
    const JRef<View*> from = dynamic_cast<View*>(edited.get());
    const JRef<HtmlPage*> page = from ? from->getPage() : nullptr;
    if (!page || !page->rootView) return false;
    const auto enterNext = [&](View& top, bool goesRound) {
        std::vector<View*> views = allIn(top, forward);
        const auto own = std::ranges::find(views, from.get());
        if (goesRound)
            std::ranges::rotate(views, own);
        else
            views.erase(views.begin(), own);
        for (View* view : views) {
            auto* stop = dynamic_cast<TabStop*>(view);
            if (!stop || view == from.get() || !stop->takesKeys()) continue;
            if (viewAbove<DialogView>(*view) != viewAbove<DialogView>(*from) || !isShown(*view)) continue;
            if (hides(*from, *view)) continue;
            const JRef<View*> kept = view;
            stop->startTyping();
            if (!stop->takesKeys())
                leave(WeakRef<Module>(view), forward);  // locked by the edit that has ended
            return true;
        }
        return false;
    };
    if (auto* row = viewAbove<ListRow>(*from)) {
        if (enterNext(*row, false)) return true;
        if (auto* list = dynamic_cast<ListView*>(row->parent)) list->showNeighbourOf(*row, forward);
    }
    return enterNext(*page->rootView, true);
}

bool TabStop::goOn(const View& first, bool forward) {
    const HtmlPage* const page = first.getPage();
    View* last = page ? page->focusedView.get() : nullptr;
    for (const DialogView* dialog; last && (dialog = viewAbove<DialogView>(*last)) && !dialog->isShowing();)
        last = dialog->usedBefore();
    // What floats over the page comes last: it is the first in reach where it covers the others. A bar is so,
    // too, while they are scrolled away below it.
    const auto* const over = forward ? viewAbove<FixView>(first) : nullptr;
    const bool isCovered = over && last && 2 * over->rect.height > page->rect.height;
    if (last && !(isCovered && viewAbove<FixView>(*last) != over) &&
        viewAbove<DialogView>(*last) == viewAbove<DialogView>(first))
        return leave(WeakRef<Module>(last), forward);
    // Native views lie in the order in which they were made, and scripts show and add some later.
    const JRef<View*> container = first.getIsCurrentViewInTopContainer();
    for (View* view : container ? allIn(*container, forward) : std::vector<View*>()) {
        auto* stop = dynamic_cast<TabStop*>(view);
        if (!stop || !stop->takesKeys() || !isShown(*view) || !TypedViews::isInReach(*view->sysView))
            continue;
        const JRef<View*> kept = view;
        stop->startTyping();
        return true;
    }
    return false;
}
