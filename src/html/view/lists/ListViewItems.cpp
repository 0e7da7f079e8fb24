// The items of a list as scripts give, change and remove them, and the one that is selected. What the user
// has entered into a row outlives a new text of its item.
#include <algorithm>

#include "html/HtmlPage.h"
#include "html/view/capture/photos/PhotoUploadView.h"
#include "html/view/core/ViewTree.h"
#include "html/view/form/DropDownControl.h"
#include "html/view/form/RadioButtonView.h"
#include "html/view/form/text/TextControl.h"
#include "html/view/lists/ListTableViewDelegate.h"
#include "html/view/lists/ListView.h"
#include "markup/HtmlConst.h"
#include "platform/views/Display.h"

namespace {
constexpr double TapCheck = 0.05;  // seconds
constexpr int FewLookups = 8;

std::optional<KeptValue> entryOf(Field& field) {
    // A password too: nothing of this is stored.
    if (const auto* typed = dynamic_cast<TextControl*>(&field)) return KeptValue{typed->value->str()};
    return field.getCacheValue();
}

bool isSame(const KeptValue& one, const KeptValue& other) {
    return one.text == other.text && one.files == other.files && one.details == other.details;
}

/// It is typed into, or gets its value from a pop-up or another screen. With any other control the user has
/// finished when the finger lifts.
bool takesTime(Field& field) {
    return dynamic_cast<TextControl*>(&field) || dynamic_cast<DropDownControl*>(&field) ||
           dynamic_cast<PhotoUploadView*>(&field);
}

ListItem::Entries entriesOf(ListRow& row) {
    ListItem::Entries entries;
    const std::vector<Field*> fields = row.fields();
    for (int i = 0; i < std::ssize(fields); ++i) {
        if (const auto entry = fields[i] ? entryOf(*fields[i]) : std::nullopt) entries[i] = *entry;
    }
    return entries;
}

/// An item may have given a field another type.
bool areAlike(const Field& one, const Field& other) {
    return typeid(one) == typeid(other);
}
}  // namespace

ListItem* ListView::itemAt(int index) const {
    return index >= 0 && index < getCount() ? items_[index].get() : nullptr;
}

int ListView::indexOfId(const JRef<String*>& itemId) const {
    if (isEmpty(itemId)) return -1;
    const std::string id = itemId->str();
    if (++lookups_ <= FewLookups) {
        const auto found = std::ranges::find_if(items_, [&](const auto& item) { return item->id() == id; });
        return found == items_.end() ? -1 : static_cast<int>(found - items_.begin());
    }
    // A script that looks for one after the other.
    if (places_.empty())
        for (int i = 0; i < getCount(); ++i) places_.try_emplace(items_[i]->id(), i);
    const auto found = places_.find(id);
    return found == places_.end() ? -1 : found->second;
}

int ListView::placeOf(const ListItem& shown) const {
    const auto isShown = [&shown](const JRef<ListItem*>& item) {
        return item.get() == &shown || item->likeness.get() == &shown ||
               (item->replaced && item->replaced->item.get() == &shown);
    };
    // The same id may stand for another record by now: apps number their rows.
    const auto isSameRecord = [&shown](const JRef<ListItem*>& item) { return item->text() == shown.text(); };
    auto found = std::ranges::find_if(items_, isShown);
    if (found == items_.end() && !shown.id().empty()) found = std::ranges::find_if(items_, isSameRecord);
    return found == items_.end() ? -1 : static_cast<int>(found - items_.begin());
}

void ListView::itemsChanged(int from) {
    sameUpTo_ = std::min(sameUpTo_, from);
    places_.clear();
    lookups_ = 0;
}

int ListView::placeOfField(const std::string& key) const {
    if (!templateRow_) return -1;
    return templateRow_->placeOfField(ItemTemplate::target(*templateRow_->content().element, key));
}

void ListView::takeLateEntries(ListItem& item) {
    if (!item.replaced || !item.replaced->item->row) return;
    auto& [former, known] = *item.replaced;
    for (const auto& [place, entry] : entriesOf(*former->row)) {
        const auto before = known.find(place);
        if (before == known.end() || isSame(std::exchange(before->second, entry), entry)) continue;
        ListRow* row = parserJsonToView(item);
        const std::vector<Field*> fields = row ? row->fields() : std::vector<Field*>();
        if (place < std::ssize(fields) && fields[place]) fields[place]->setCacheValue(entry);
        item.isKept = true;
    }
}

void ListView::keepControlsInUse(ListItem& item, const ListItem& former) {
    const View* focused = getPage() ? getPage()->focusedView.get() : nullptr;
    const bool isFocused = former.row && focused && viewAbove<ListRow>(*focused) == former.row.get();
    const bool isTouched = inUse_ == &former;
    if (isTouched) inUse_ = &item;
    ListRow* row = former.row && (isTouched || isFocused) ? parserJsonToView(item) : nullptr;
    if (!row) return;
    // A keyboard stays with what doesn't leave the window.
    if (UIView* cell = former.row->sysView ? former.row->sysView->superview() : nullptr)
        cell->addSubview(row->needSysView());
    const std::vector<Field*> before = former.row->fields(), now = row->fields();
    for (size_t i = 0; i < std::min(before.size(), now.size()); ++i) {
        if (!before[i] || !now[i] || !takesTime(*before[i]) || !areAlike(*before[i], *now[i])) continue;
        const std::optional<KeptValue> held = entryOf(*before[i]), wanted = entryOf(*now[i]);
        ListRow::exchange(dynamic_cast<View&>(*before[i]), dynamic_cast<View&>(*now[i]));
        if (held && wanted && !isSame(*held, *wanted)) before[i]->setCacheValue(*wanted);
    }
    ensureViewIsReady(item);
}

void ListView::showItems() {
    for (int i = sameUpTo_; i < getCount(); ++i) {
        const JRef<ListItem*> item = items_[i];  // the end of an edit may run a script that removes it
        if (!item->replaced) continue;
        const JRef<ListItem*> former = item->replaced->item;
        takeLateEntries(*item);
        keepControlsInUse(*item, *former);
        // Only a field keeps its file when another one takes a picture of the same name.
        const auto hasFiles = [](const auto& entry) { return !entry.second.files.empty(); };
        if (std::ranges::any_of(item->entered(), hasFiles)) parserJsonToView(*item);
        item->replaced = nullptr;
    }
    controller_->setItems(items_, static_cast<size_t>(sameUpTo_));
    sameUpTo_ = getCount();
}

bool ListView::insert(const std::vector<JRef<ListItem*>>& added, int index) {
    if (added.empty() || index < 0 || index > getCount()) return false;
    for (const JRef<ListItem*>& item : added) item->ticksBefore = RadioButtonView::ticksOf(getPage());
    items_.insert(items_.begin() + index, added.begin(), added.end());
    itemsChanged(index);
    forgetChoice();
    for (const JRef<ListItem*>& item : added) fillKept(*item);
    return true;
}

bool ListView::addItem(const JRef<String*>& text, int index) {
    const JRef<ListItem*> item = ListItem::parserStrToJson(cText(text));
    return item && insert({item}, index);
}

bool ListView::addItems(const JRef<String*>& arrayText, int index) {
    return insert(ListItem::parseArray(cText(arrayText)), index);
}

bool ListView::setItem(const JRef<String*>& text, int index) {
    const JRef<ListItem*> item = itemAt(index) ? ListItem::parserStrToJson(cText(text)) : nullptr;
    if (!item) return false;
    item->ticksBefore = RadioButtonView::ticksOf(getPage());
    item->takePlaceOf(*items_[index]);
    items_[index] = item;
    itemsChanged(index);
    return true;
}

bool ListView::removeItem(int index) {
    if (!itemAt(index)) return false;
    items_.erase(items_.begin() + index);
    itemsChanged(index);
    forgetChoice();
    return true;
}

void ListView::clear() {
    items_.clear();
    itemsChanged(0);
    forgetChoice();
}

bool ListView::awaitsTap() {
    const ListItem* touched = inUse_.get();
    if (!touched || !Display::main().isPressed(*controller_->tableView())) return false;
    int& choice = chosen_.front();
    if (choice < 0) choice = placeOf(*touched);
    return choice >= 0;
}

void ListView::refreshData() {
    endsPull_ = true;
    showItemsWhenFree();
}

void ListView::showItemsWhenFree() {
    RunLoop::main().cancel(std::exchange(refreshCall_, 0));
    if (awaitsTap() || isScriptOfRowRunning()) {
        if (isScriptOfRowRunning()) viewForScript(chosen_.back());  // which the script goes on to change
        refreshCall_ = RunLoop::main().callAfter(TapCheck, this, [this] { showItemsWhenFree(); });
        return;
    }
    showItems();
    if (std::exchange(endsPull_, false)) strips_.finish();
}

JRef<String*> ListView::getAttrValue(int index, const JRef<String*>& key, const JRef<String*>& attribute) {
    ListItem* item = itemAt(index);
    if (item) takeLateEntries(*item);
    const ListRow* row = item ? parserJsonToView(*item) : nullptr;
    const Element* target = row ? ItemTemplate::target(*row->content().element, key->str()) : nullptr;
    if (!target) return nullptr;
    return target->getAttribute(HtmlConst::attrId(attribute->str()));
}

bool ListView::setAttrValue(int index, const JRef<String*>& key, const JRef<String*>& attribute,
                            const JRef<String*>& text) {
    const JRef<ListItem*> item = itemAt(index);
    const auto changed = item ? item->textWith(key->str(), attribute->str(), text->str()) : std::nullopt;
    if (!changed) return false;
    takeLateEntries(*item);
    ListItem::Entries entered = item->row ? entriesOf(*item->row) : item->entered();
    auto replaced = std::make_unique<ListItem::Replaced>(item->replaced ? *item->replaced
                                                                        : ListItem::Replaced{item, entered});
    // A new price takes away neither the tick nor what has been typed; a new value of a field does.
    if (const int place = placeOfField(key->str()); entered.contains(place)) {
        const Field* field = (item->row ? *item->row : *templateRow_).fields()[place];
        if (*attribute == (dynamic_cast<const BoxRole*>(field) ? "checked" : "value")) entered.erase(place);
    }
    if (!setItem(newString(*changed), index)) return false;
    // A row that nobody has seen yet may have become one that a draft knows. As it was, it has had its turn.
    const JRef<ListItem*> now = items_[index];
    const bool isOther = now->id().empty() ? now->text() != item->text() : now->id() != item->id();
    const bool mayBeInDraft = isOther && entered.empty();
    if (!item->row) now->ticksBefore = item->ticksBefore;
    now->setEntered(std::move(entered));
    now->replaced = std::move(replaced);
    if (*attribute == "checked" && !text->equals("false")) tickGiven(*now, key->str());
    if (mayBeInDraft) fillKept(*now);
    return true;
}

void ListView::tickGiven(ListItem& item, const std::string& key) {
    const int place = placeOfField(key);
    if (place < 0 || !dynamic_cast<RadioButtonView*>(templateRow_->fields()[place])) return;
    ListRow* row = parserJsonToView(item);
    auto* button = row ? dynamic_cast<RadioButtonView*>(row->fields().at(place)) : nullptr;
    if (!button || !button->getDefaultChecked()) return;
    button->setCacheValue(keptTick(true));
    item.isKept = true;
}

JRef<View*> ListView::viewForScript(int index) {
    ListItem* item = itemAt(index);
    if (item) takeLateEntries(*item);
    const ListRow* row = item ? parserJsonToView(*item) : nullptr;
    if (!row) return nullptr;
    item->isKept = true;
    return &row->content();
}

bool ListView::areNeverTogether(const View& one, const View& other) const {
    const ListRow *row = viewAbove<ListRow>(one), *otherRow = viewAbove<ListRow>(other);
    if (!row || !otherRow || row == otherRow) return false;
    // 1 for one that comes, -1 for one that goes, also when it has never been shown.
    const auto change = [this](const ListRow* changed) {
        const auto isIts = [changed](const auto& item) { return item->row.get() == changed; };
        const bool isShown = std::ranges::any_of(controller_->items(), isIts);
        if (std::ranges::any_of(items_, isIts)) return isShown ? 0 : 1;
        const auto isPart = [changed](const JRef<View*>& part) { return part.get() == changed; };
        return changed->parent != this || std::ranges::any_of(children, isPart) ? 0 : -1;
    };
    return change(row) * change(otherRow) < 0;
}

// ---- The selected item

int ListView::getClickIndex() {
    int& choice = chosen_.back();
    for (int i = 0; choice == -1 && i < getCount(); ++i) {
        if (items_[i]->isChecked()) choice = i;
    }
    return std::max(choice, -1);
}

void ListView::setClickIndex(int row) {
    const int above = (strips_.top.isShown() ? 1 : 0) + (getHeader() ? 1 : 0);
    std::ranges::fill(chosen_, row >= above && itemAt(row - above) ? row - above : -1);
}

void ListView::itemWasTouched(ListItem* item) {
    chosen_.front() = item ? placeOf(*item) : -1;
    if (item) item->isKept = true;
    inUse_ = item;
}

JRef<Object*> ListView::recordIn(const View& row) const {
    for (const auto* items : {&items_, &controller_->items()}) {
        const auto own =
            std::ranges::find_if(*items, [&](const auto& item) { return item->row.get() == &row; });
        if (own == items->end()) continue;
        ListItem* now = itemAt(placeOf(**own));
        return (now ? *now : **own).remembered();
    }
    return nullptr;  // header and footer
}

void ListView::enterRow(const Object* record) {
    const auto* item = dynamic_cast<const ListItem*>(record);
    const int place = item ? placeOf(*item) : -1;
    chosen_.push_back(item && place < 0 ? Gone : place);
}

JRef<String*> ListView::getSelectedId() {
    const ListItem* item = itemAt(getClickIndex());
    return item ? newString(item->id()) : String::nullString();
}
