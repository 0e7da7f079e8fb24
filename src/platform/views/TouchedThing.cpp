#include "platform/views/TouchedThing.h"

#include <algorithm>

#include "platform/controls/UITextField.h"
#include "platform/controls/UITextView.h"
#include "platform/scroll/UITableView.h"

namespace {

/// A cell shows one row after the other, so only the places of its row and section count.
void addRow(const UITableView& table, CGPoint point, TouchedThings& things) {
    const auto path = table.indexPathForRowAtPoint(table.convertPointFromView(point, nullptr));
    const auto cell = path ? table.cellForRowAtIndexPath(*path) : nullptr;
    const auto isInCell = [&](const TouchedThing& thing) {
        return cell && thing.view && thing.view->isDescendantOfView(cell.get());
    };
    if (std::erase_if(things, isInCell) == 0) return;
    const auto add = [&](int place, int count) {
        TouchedThing& thing = things.emplace_back();
        thing.kind = &typeid(UITableViewCell);
        thing.before = place;
        thing.behind = count - 1 - place;
    };
    add(path->row, table.numberOfRowsInSection(path->section));
    add(path->section, table.numberOfSections());
}

void addView(const UIView& view, TouchedThings& things) {
    TouchedThing& thing = things.emplace_back();
    thing.self = &view;
    thing.view = &view;
    thing.kind = &typeid(view);
    if (!view.superview()) return;
    const auto brothers = view.superview()->subviews();
    const auto own = std::ranges::find(brothers, &view, &std::shared_ptr<UIView>::get);
    thing.before = static_cast<int>(own - brothers.begin());
    thing.behind = static_cast<int>(brothers.end() - own) - 1;
}

/// An editor stands for what it is put over. Its button to empty it is new there.
bool standsForOthers(const UIView& view, CGPoint point) {
    if (const auto* field = dynamic_cast<const UITextField*>(&view))
        return !field->isOnClearButton(field->convertPointFromView(point, nullptr));
    return dynamic_cast<const UITextView*>(&view) != nullptr;
}

bool isSame(const TouchedThing& then, const TouchedThing& now) {
    if (then.self && then.self.get() == now.self.get()) return true;
    if (then.isUnique || now.isUnique || *then.kind != *now.kind) return false;
    // It is still there, so this is another one.
    if (then.view && then.view->window()) return false;
    // Something has gone, and the others have moved up.
    if (now.behind < then.behind) return false;
    if (now.before + now.behind < then.before + then.behind)
        return !now.words.empty() && now.words == then.words;
    if (now.before != then.before && now.behind != then.behind) return false;
    // As many as before: one may have gone, and another have come at the end.
    const bool hasMoved = now.words == then.wordsBehind || now.words == then.wordsBefore;
    return !hasMoved || now.words.empty() || now.words == then.words;
}

}  // namespace

TouchedThings touchedThings(const UIView* hit, CGPoint point) {
    TouchedThings things;
    for (const UIView* view = hit; view; view = view->superview()) {
        const auto* source = dynamic_cast<const TouchedThingSource*>(view);
        if (const UIView* holder = source ? source->addTouchedThings(point, things) : nullptr) view = holder;
        if (const auto* table = dynamic_cast<const UITableView*>(view)) addRow(*table, point, things);
        if (!standsForOthers(*view, point)) addView(*view, things);
    }
    return things;
}

bool isSameThing(const TouchedThings& then, const TouchedThings& now) {
    if (then.empty() || now.empty()) return then.empty() == now.empty();
    if (then.front().self && then.front().self.get() == now.front().self.get()) return true;
    if (then.size() != now.size()) return false;
    for (size_t i = then.size(); i-- > 0;)
        if (!isSame(then[i], now[i])) return false;
    return true;
}
