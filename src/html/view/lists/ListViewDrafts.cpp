// What drafts and resets know of the fields in a list's rows, whether these are built or not.
#include <algorithm>

#include "html/FoundFields.h"
#include "html/view/core/ViewTree.h"
#include "html/view/form/CheckBoxView.h"
#include "html/view/lists/ListView.h"

namespace {
/// Whether the field says what its item has given it. A box is kept in either state.
bool isAsGiven(const FoundField& each, const KeptValue& kept) {
    return kept.files.empty() && !dynamic_cast<BoxRole*>(each.field) && each.view->defaultValue &&
           each.view->getValue()->equals(each.view->defaultValue);
}

/// What a draft calls an item whose fields it keeps.
std::string keyOf(const ListItem& item) {
    return item.id().empty() ? item.text() : item.id();
}
}  // namespace

ListRow* ListView::enteredRowOf(ListItem& item) {
    takeLateEntries(item);
    return item.entered().empty() ? item.row.get() : parserJsonToView(item);
}

CheckBoxView* ListView::enteredBoxOf(ListItem& item) {
    ListRow* row = enteredRowOf(item);
    return row ? firstCheckBoxOf(*row) : nullptr;
}

void ListView::setDefaultValue() {
    awaited_.clear();
    for (const JRef<ListItem*>& item : items_) {
        const JRef<ListRow*> shown = item->replaced ? item->replaced->item->row : nullptr;
        if (CheckBoxView* box = shown ? firstCheckBoxOf(*shown) : nullptr) box->setDefaultValue();
        if (CheckBoxView* box = enteredBoxOf(*item)) box->setDefaultValue();
    }
}

std::string ListView::nameOf(const ListItem& item, const CheckBoxView& box) {
    const std::string id = item.id();
    return id.empty() ? "=" + box.value->str() : id;
}

std::optional<KeptValue> ListView::getCacheValue() {
    if (!templateRow_ || viewsBelow<Field>(*templateRow_).empty()) return std::nullopt;
    KeptValue kept;
    const auto add = [&kept](const std::string& name, const std::string& tick) {
        kept.details.push_back(name);
        kept.details.push_back(tick);
    };
    for (const JRef<ListItem*>& item : items_)
        if (CheckBoxView* box = enteredBoxOf(*item)) add(nameOf(*item, *box), box->getCacheValue()->text);
    for (const auto& [name, tick] : awaited_) add(name, tick);

    RowsInDraft others = awaitedFields_;
    for (const JRef<ListItem*>& item : items_) {
        ListRow* row = enteredRowOf(*item);
        const Field* box = row ? firstCheckBoxOf(*row) : nullptr;
        for (const FoundField& each : fieldsBelow(row)) {
            const auto entry =
                each.name.empty() || each.field == box ? std::nullopt : each.field->getCacheValue();
            if (entry && !isAsGiven(each, *entry))
                others.entries.emplace(keyOf(*item), RowsInDraft::Entry{each.name, *entry});
        }
    }
    others.writeTo(kept);
    return kept;
}

void ListView::setCacheValue(const KeptValue& kept) {
    setDefaultValue();  // rows that hadn't been built have no entry
    for (size_t i = 1; i < kept.details.size() && !kept.details[i - 1].empty(); i += 2)
        awaited_.emplace(kept.details[i - 1], kept.details[i]);
    awaitedFields_ = RowsInDraft::read(kept);
    for (const JRef<ListItem*>& item : items_) {
        tickKept(*item);
        fillKept(*item);
    }
}

void ListView::tickKept(ListItem& item) {
    CheckBoxView* box = item.row ? firstCheckBoxOf(*item.row) : nullptr;
    const auto found = box ? awaited_.find(nameOf(item, *box)) : awaited_.end();
    if (found == awaited_.end()) return;
    box->setCacheValue({found->second});
    item.isKept = true;
    awaited_.erase(found);
}

void ListView::fillKept(ListItem& item) {
    if (!item.row || awaitedFields_.entries.empty()) return;
    const auto [first, end] = awaitedFields_.entries.equal_range(keyOf(item));
    if (first == end) return;
    const std::vector<FoundField> fields = fieldsBelow(item.row.get());
    std::set<std::string> filled;  // of two items alike each has its own
    for (auto next = first; next != end;) {
        const auto field = std::ranges::find(fields, next->second.field, &FoundField::name);
        if (!filled.insert(next->second.field).second) {
            ++next;
            continue;
        }
        if (field != fields.end()) field->field->setCacheValue(next->second.kept);
        next = awaitedFields_.entries.erase(next);
    }
    item.isKept = true;
}
