// What drafts and resets know of the fields in a list's rows, whether these are built or not.
#include <algorithm>

#include "html/FoundFields.h"
#include "html/view/capture/photos/PhotoUploadView.h"
#include "html/view/core/ViewTree.h"
#include "html/view/files/InputFileView.h"
#include "html/view/form/CheckBoxView.h"
#include "html/view/form/RadioButtonView.h"
#include "html/view/lists/ListView.h"

namespace {
/// A field that doesn't say what its item has given it. A box counts in either state.
struct ChangedField {
    FoundField found;
    KeptValue kept;
};

/// The row may be null.
std::vector<ChangedField> changedFieldsOf(ListRow* row) {
    std::vector<ChangedField> changed;
    for (const FoundField& each : fieldsBelow(row)) {
        const auto kept = each.name.empty() ? std::nullopt : each.field->getCacheValue();
        // A value with details, such as that of a select, doesn't say all: its options may have none.
        const bool isAsGiven = kept && kept->files.empty() && kept->details.empty() &&
                               !dynamic_cast<BoxRole*>(each.field) && each.view->defaultValue &&
                               each.view->getValue()->equals(each.view->defaultValue);
        if (kept && !isAsGiven) changed.push_back({each, *kept});
    }
    return changed;
}

/// A new version of the page may have another field there.
bool isFor(const RowsInDraft::Entry& entry, const FoundField& found) {
    if (entry.field != found.name) return false;
    if (!entry.kind.empty()) return entry.kind == kindInDraft(found.view->getCtrlName());
    // Earlier releases didn't note it, but a tick can be told.
    const bool isTick =
        entry.kept.details.empty() && (entry.kept.text == "true" || entry.kept.text == "false");
    return !isTick || takesTick(*found.view);
}

/// What a draft calls an item whose fields it keeps.
const std::string& keyOf(const ListItem& item) {
    return item.id().empty() ? item.text() : item.id();
}

/// What the user has brought since the draft was saved stays.
void resetForDraft(Field& field, bool isInDraft) {
    // It would run links.
    if (auto* radio = dynamic_cast<RadioButtonView*>(&field))
        return radio->setCacheValue(keptTick(radio->getDefaultChecked()));
    // The camera may be open over the photos, and goes on with them.
    if (isInDraft && dynamic_cast<PhotoUploadView*>(&field)) return;
    // Only a draft leaves a file that has just been chosen.
    dynamic_cast<InputFileView*>(&field) ? field.setCacheValue({}) : field.setDefaultValue();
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

void ListView::forgetAwaited() {
    awaited_.clear();
    awaitedRows_ = {};
}

void ListView::setDefaultValue() {
    forgetAwaited();
    for (const JRef<ListItem*>& item : items_) {
        const JRef<ListRow*> shown = item->replaced ? item->replaced->item->row : nullptr;
        if (CheckBoxView* box = shown ? firstCheckBoxOf(*shown) : nullptr) box->setDefaultValue();
        if (CheckBoxView* box = enteredBoxOf(*item)) box->setDefaultValue();
    }
}

std::string ListView::nameOf(const ListItem& item, CheckBoxView& box) {
    const std::string id = item.id();
    return (id.empty() ? "=" + box.value->str() : id) + "\n" + nameInDraft(box);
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

    // These boxes once more, as boxes of alike items have one name.
    RowsInDraft draft;
    const auto addRow = [&](const std::string& key, const RowsInDraft::Row& row, int place) {
        // Items may be alike. Those before this one count, too, or it would lose its place.
        const auto before = std::count_if(items_.begin(), items_.begin() + place,
                                          [&](const JRef<ListItem*>& each) { return keyOf(*each) == key; });
        while (static_cast<int>(draft.rows.count(key)) < before) draft.rows.emplace(key, RowsInDraft::Row());
        draft.rows.emplace(key, row);
    };
    for (int i = 0; i < getCount(); ++i) {
        RowsInDraft::Row row;
        for (const auto& [found, entry] : changedFieldsOf(enteredRowOf(*items_[i])))
            row.push_back({found.name, kindInDraft(found.view->getCtrlName()), entry});
        if (!row.empty()) addRow(keyOf(*items_[i]), row, i);
    }
    for (const auto& [key, row] : awaitedRows_.rows) addRow(key, row, getCount());
    draft.writeTo(kept);
    return kept;
}

void ListView::setCacheValue(const KeptValue& kept) {
    setDefaultValue();  // rows that hadn't been built have no entry
    RowsInDraft draft = RowsInDraft::read(kept);
    auto rows = draft.rows;
    for (const JRef<ListItem*>& item : items_) {
        if (kept.text.empty()) break;  // earlier releases kept only the boxes
        const auto own = rows.extract(keyOf(*item));
        for (const auto& [found, entry] : changedFieldsOf(enteredRowOf(*item))) {
            const auto isIts = [&found](const RowsInDraft::Entry& each) { return isFor(each, found); };
            resetForDraft(*found.field, own && std::ranges::any_of(own.mapped(), isIts));
        }
    }
    for (size_t i = 1; i < kept.details.size(); i += 2) {
        std::string name = kept.details[i - 1];
        // Earlier releases didn't say which box it is. Where the row has an entry of its own, this tick can
        // only be that of a box without a name, which ends here (see nameOf).
        if (draft.rows.contains(name)) name += '\n';
        awaited_.emplace(name, kept.details[i]);
    }
    awaitedRows_ = std::move(draft);
    for (const JRef<ListItem*>& item : items_) {
        tickKept(*item);
        fillKept(*item);
    }
}

void ListView::tickKept(ListItem& item) {
    if (!item.row) return;
    for (CheckBoxView* box : viewsBelow<CheckBoxView>(*item.row)) {
        const std::string name = nameOf(item, *box);
        auto found = awaited_.find(name);
        if (found == awaited_.end()) found = awaited_.find(name.substr(0, name.find('\n')));
        if (found == awaited_.end()) continue;
        box->setCacheValue({found->second});
        item.isKept = true;
        awaited_.erase(found);
        return;
    }
}

void ListView::fillKept(ListItem& item) {
    auto& rows = awaitedRows_.rows;
    if (rows.empty()) return;
    const auto [own, end] = rows.equal_range(keyOf(item));
    if (own == end) return;
    if (!own->second.empty()) {
        const std::vector<FoundField> fields = fieldsBelow(parserJsonToView(item));
        for (const RowsInDraft::Entry& entry : own->second) {
            const auto isIts = [&entry](const FoundField& each) { return isFor(entry, each); };
            const auto field = std::ranges::find_if(fields, isIts);
            if (field != fields.end()) field->field->setCacheValue(entry.kept);
        }
        item.isKept = true;
    }
    rows.erase(own);
}
