#include "html/view/core/native/TouchedViews.h"

#include <algorithm>

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/TouchedRoles.h"
#include "html/view/form/SwitchCtrlView.h"
#include "markup/Element.h"
#include "platform/views/UIView.h"

namespace {

constexpr size_t EnoughWords = 200;  // to tell one child of a block from the next
constexpr int NearBrothers = 3;      // lines and the like may stand between two records

void addWords(const Element& element, std::string& words) {
    for (const int attribute : {AttrCaption, AttrText, AttrValue})
        words += element.getAttribute(attribute)->str();
    for (int i = 0; i < element.getElementCount() && words.size() < EnoughWords; ++i)
        addWords(*element.getElement(i), words);
}

std::string wordsOf(const View& view) {
    std::string words;
    if (view.element) addWords(*view.element, words);
    return words;
}

void describeChild(const View& child, const BlockView& block, TouchedThing& thing) {
    const auto& children = block.children;
    const int count = static_cast<int>(children.size());
    thing.before =
        static_cast<int>(std::ranges::find(children, &child, &JRef<View*>::get) - children.begin());
    thing.behind = count - 1 - thing.before;
    const auto wordsBeside = [&](int way) {
        std::string words;
        for (int i = 1; i <= NearBrothers && words.empty(); ++i) {
            const int place = thing.before + i * way;
            if (place >= 0 && place < count) words = wordsOf(*children[size_t(place)]);
        }
        return words;
    };
    thing.words = wordsOf(child);
    thing.wordsBefore = wordsBeside(-1);
    thing.wordsBehind = wordsBeside(1);
}

/// Whom a finger there means: the view itself, or one around it. First comes what stands in that part of it.
View* addMeant(View& touched, PenDownEvent& pen, TouchedThings& things) {
    for (View* view = &touched; view; view = view->parent) {
        const int part = view->partAt(view->pointOf(pen));
        if (part == View::NoPart || part == View::LookOnlyPart) continue;
        const auto* parts = dynamic_cast<ChangingPartsRole*>(view);
        if (const Object* item = parts && part >= View::WholeView ? parts->thingIn(part) : nullptr) {
            TouchedThing& thing = things.emplace_back();
            thing.self = item;
            thing.kind = &typeid(*item);
            thing.isUnique = true;
        }
        return view;
    }
    return &touched;
}

}  // namespace

const UIView* TouchedViews::add(Module* owner, const UIView& native, CGPoint point, TouchedThings& things) {
    View* touched = dynamic_cast<View*>(owner);
    HtmlPage* const page = touched ? touched->getPage() : nullptr;
    const std::shared_ptr<UIView> pageView = page ? page->getSysView() : nullptr;
    if (!pageView || !native.isDescendantOfView(pageView.get())) return nullptr;

    if (things.empty()) {
        const CGPoint at = native.convertPointFromView(point, nullptr);
        const int x = static_cast<int>(at.x), y = static_cast<int>(at.y);
        if (auto* block = dynamic_cast<BlockView*>(touched)) touched = block->viewAt({x, y});
        PenDownEvent pen(x, y, const_cast<UIView*>(&native));
        touched = addMeant(*touched, pen, things);
    }
    for (View* view = touched; view; view = view->parent) {
        TouchedThing& thing = things.emplace_back();
        thing.self = static_cast<const Object*>(view);
        thing.kind = &typeid(*view);
        // None needs a second tap, which the next question's would get.
        thing.isUnique = view->getCtrlName()->equals("radio");
        if (const auto* knob = dynamic_cast<SwitchCtrlView*>(view); knob && view->isUsable())
            thing.push = knob->isOn() ? -1 : 1;
        const auto* rows = dynamic_cast<RowsRole*>(view->parent);
        if (rows && rows->describeRow(*view, thing)) continue;
        if (const auto* block = dynamic_cast<BlockView*>(view->parent)) describeChild(*view, *block, thing);
    }
    return pageView.get();
}
