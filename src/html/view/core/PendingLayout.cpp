#include "html/view/core/PendingLayout.h"

#include <algorithm>
#include <unordered_map>

#include "html/HtmlPage.h"
#include "html/KeyboardRoom.h"
#include "html/view/core/BlockView.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UIScrollView.h"

namespace {

/// Showing a view may change another one, but not for ever.
constexpr int MostRounds = 8;
constexpr double FrameTime = 1.0 / 60;

struct Change {
    WeakRef<View> view;
    bool layoutChanged;
};

/// Of one page, in the order in which they came.
struct Changes {
    std::vector<Change> list;
    std::unordered_map<const View*, size_t> places;  // in the list; that of a view which died is taken over

    Change* find(const View& view) {
        const auto place = places.find(&view);
        return place != places.end() && list[place->second].view ? &list[place->second] : nullptr;
    }
};

std::vector<WeakRef<HtmlPage>> waitingPages;
int holds = 0;
bool isFlushing = false;
bool isFlushPosted = false;

/// For a script that doesn't return soon because it waits for an answer, while the screen goes on.
void postFlush(double delay) {
    if (std::exchange(isFlushPosted, true)) return;
    RunLoop::main().callAfter(delay, [] {
        isFlushPosted = false;
        PendingLayout::flush();
    });
}

bool isShown(const View& view) {
    return view.isDisplayed() && !view.isHidden();
}

bool areAllAboveShown(const View& view) {
    for (const View* above = view.parent; above; above = above->parent)
        if (!isShown(*above)) return false;
    return true;
}

/// The nearest block above whose own size doesn't depend on what it holds; the root where there is none.
BlockView* layoutRootOf(HtmlPage& page, View& view) {
    const JRef<View*> container = view.getIsCurrentViewInBodyOrLeftOrRightContainer();
    return dynamic_cast<BlockView*>(container ? container.get() : page.getView());
}

void layOut(HtmlPage& page, const std::vector<JRef<BlockView*>>& roots) {
    const auto whole =
        std::ranges::find_if(roots, [](const JRef<BlockView*>& root) { return !root->parent; });
    if (whole != roots.end()) {
        (*whole)->layoutAgain();  // it finds all marks
    } else {
        for (const JRef<BlockView*>& root : roots) root->layoutAgain();
    }
    if (!roots.empty()) page.layoutDialogs();
}

void show(HtmlPage& page, const std::vector<Change>& changes) {
    const View* root = page.getView();
    const bool hasFirstLayout = root && page.nativeView && root->rect != RectExt();
    if (!hasFirstLayout) return;  // that one will find the marks
    const AppUnits::Use own(page.units());

    std::vector<JRef<BlockView*>> roots;
    for (const Change& change : changes) {
        View* view = change.view.get();
        BlockView* block =
            view && view->getPage() && change.layoutChanged ? layoutRootOf(page, *view) : nullptr;
        if (block && std::find(roots.begin(), roots.end(), block) == roots.end()) roots.emplace_back(block);
    }
    layOut(page, roots);

    bool hasPartChanged = false;
    for (const Change& change : changes) {
        const JRef<View*> view = change.view.get();
        if (!view || !view->getPage()) continue;
        if (!isShown(*view)) {
            view->removeFromSuperView();
        } else if (areAllAboveShown(*view)) {
            view->createSysView();
        }
        view->redrawSelf();
        hasPartChanged = hasPartChanged || view->parent == page.getView();
    }
    // A part of the page that has come back lies on top, where the fixed blocks belong.
    if (hasPartChanged) {
        for (View* fixed : page.viewsByTag.views(newString("fixset"))) fixed->moveToNewPosition(fixed->rect);
    }
    if (const int shift = page.state<KeyboardRoom>().shift) page.moveTo(shift, nullptr);
}

}  // namespace

namespace PendingLayout {

void add(View& view, bool layoutChanged) {
    HtmlPage* page = view.getPage();
    if (!page) return;
    Changes& changes = page->state<Changes>();
    if (Change* known = changes.find(view)) {
        known->layoutChanged = known->layoutChanged || layoutChanged;
    } else {
        changes.places[&view] = changes.list.size();
        changes.list.push_back({&view, layoutChanged});
    }
    resume(*page);
}

void remove(View& view) {
    HtmlPage* page = view.getPage();
    if (Change* known = page ? page->state<Changes>().find(view) : nullptr) known->view = nullptr;
}

void resume(HtmlPage& page) {
    if (page.GetPrefence()) return;
    if (std::find(waitingPages.begin(), waitingPages.end(), &page) == waitingPages.end())
        waitingPages.emplace_back(&page);
    holds > 0 ? postFlush(0) : flush();
}

bool isWaiting() {
    return !waitingPages.empty();
}

void flush() {
    if (isFlushing) return;
    isFlushing = true;
    for (int round = 0; round < MostRounds && isWaiting(); ++round) {
        for (const WeakRef<HtmlPage>& waiting : std::exchange(waitingPages, {})) {
            // One without references is being destroyed.
            if (!waiting || waiting->references() == 0 || waiting->GetPrefence()) continue;
            const JRef<HtmlPage*> page = waiting.get();
            show(*page, std::exchange(page->state<Changes>(), {}).list);
        }
    }
    isFlushing = false;
    if (holds == 0) UIScrollView::endRebuilding();
    if (isWaiting()) postFlush(FrameTime);
}

Hold::Hold() {
    ++holds;
    UIScrollView::beginRebuilding();
}

Hold::~Hold() {
    if (--holds == 0) flush();
}

}  // namespace PendingLayout
