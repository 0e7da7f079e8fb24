#include "html/view/menus/ContextMenuView.h"

#include <map>

#include "event/ViewEvents.h"
#include "html/view/menus/MenuItem.h"
#include "markup/Element.h"
#include "os/base/Integer.h"
#include "os/global/Global.h"

namespace {

void setText(Element& element, int id, const JRef<String*>& text) {
    if (isEmpty(text)) return element.attributes->removeAttribute(id);
    element.attributes->setAttribute(id, text);
}

void setFlag(Element& element, int id, bool isSet) {
    if (!isSet) return element.attributes->removeAttribute(id);
    element.attributes->setAttribute(id, AttributeSet::parseAttribute(id, newString("true")));
}

/// What scripts can change in an option.
void writeEditable(const Option& option, Element& element) {
    setText(element, AttrId, option.id);
    setText(element, AttrCaption, option.caption);
    setText(element, AttrValue, option.value);
    setText(element, AttrOnclick, option.onclick);
    setText(element, AttrTarget, option.target);
    setFlag(element, AttrDisabled, option.disabled);
}

JRef<Element*> newOptionElement(const Option& option, Element& menu) {
    const JRef<Element*> element = new Element(menu.document, &menu, 0, 0);
    element->tagId = TagOption;
    element->name = newString("option");
    writeEditable(option, *element);
    setText(*element, AttrStyle, option.style);
    setText(*element, AttrMethod, option.method);
    setText(*element, AttrUrltype, option.urltype);
    setText(*element, AttrFilename, option.filename);
    setFlag(*element, AttrSelected, option.selected);
    return element;
}

/// The position of the last option that is marked as selected, or -1.
int lastSelected(const ArrayList& options) {
    int index = options.length() - 1;
    while (index >= 0 && !options.at<Option*>(index)->selected) --index;
    return index;
}

/// On each level at most one option stays selected.
void selectOnly(const ArrayList& options, int index) {
    for (int i = 0; i < options.length(); ++i) {
        Option& option = *options.at<Option*>(i);
        option.selected = i == index;
        selectOnly(option.options, lastSelected(option.options));
    }
}

}  // namespace

ContextMenuView::ContextMenuView(Element* of)
    : View(of), selectedIndex_(std::max(-1, getAttribute(AttrSelectindex)->parseToInt(-1))) {}

ContextMenuView::~ContextMenuView() {
    takeDown();
}

void ContextMenuView::removeView() {
    takeDown();
    View::removeView();
}

JRef<String*> ContextMenuView::getTitle() const {
    return getAttribute(AttrTitle);
}

void ContextMenuView::setTitle(const JRef<String*>& title) {
    attributes->setAttribute(AttrTitle, title);
}

void ContextMenuView::setParent(View* newParent) {
    View::setParent(newParent);
    readOptions();
}

SizeExt ContextMenuView::setSize(int availableWidth, int, int styleWidth, int) {
    menuWidth_ = availableWidth;
    for (const View* above = parent; above; above = above->parent) {
        if (above->getTagType() == TagFix)
            menuWidth_ = static_cast<int>(Global::getGlobal()->getCurrentScreenSize().width);
    }
    if (styleWidth > 0) menuWidth_ = styleWidth;
    return {};
}

// ---- Options

void ContextMenuView::readOptions() {
    // An entry keeps its record, which a script may hold.
    std::map<const Element*, JRef<Option*>> known;
    for (int i = 0; i < options_.length(); ++i)
        known[optionElements_[size_t(i)].get()] = options_.at<Option*>(i);
    const std::vector<Element*> entries = MenuItem::entriesOf(*element);
    options_.clear();
    for (const Element* entry : entries) {
        JRef<Option*>& option = known[entry];
        if (!option) option = new MenuItem(*entry);
        option->owner = this;
        option->index = options_.length();
        option->selected = entry->attributes->getAttribute_Bool(AttrSelected, false);
        options_.addElement(option);
    }
    optionElements_.assign(entries.begin(), entries.end());
    if (selectedIndex_ < 0) selectedIndex_ = lastSelected(options_);
    selectOnly(options_, selectedIndex_);
}

void ContextMenuView::add(const JRef<Option*>& option, int index) {
    if (!option) return;
    const JRef<Element*> added = newOptionElement(*option, *element);
    // One that stands in a list already is copied: each entry needs a record of its own.
    const JRef<Option*> record = option->owner ? new MenuItem(*added) : option.get();
    record->owner = this;
    const std::vector<Element*> entries = MenuItem::entriesOf(*element);
    if (index >= 0 && index < std::ssize(entries)) {
        element->children.insert(added, element->children.indexOf(entries[size_t(index)]));
        if (index <= selectedIndex_) setSelectIndex(selectedIndex_ + 1);
    } else {
        element->children.addElement(added);
    }

    if (index < 0 || index > options_.length()) index = options_.length();
    options_.insert(record, index);
    optionElements_.insert(optionElements_.begin() + index, added);
    countOptions();
}

void ContextMenuView::countOptions() {
    for (int i = 0; i < options_.length(); ++i) options_.at<Option*>(i)->index = i;
}

void ContextMenuView::remove(int index) {
    if (index < 0 || index >= options_.length()) return;
    element->children.remove(JRef<Object*>(optionElements_[size_t(index)]));
    optionElements_.erase(optionElements_.begin() + index);
    options_.at<Option*>(index)->owner = nullptr;
    options_.removeAt(index);
    countOptions();
    if (index <= selectedIndex_) setSelectIndex(index == selectedIndex_ ? -1 : selectedIndex_ - 1);
}

void ContextMenuView::removeAll() {
    while (options_.length() > 0) remove(options_.length() - 1);
    setSelectIndex(-1);
}

void ContextMenuView::setOptionValue(Option& option) {
    const int index = options_.indexOf(&option);
    if (index >= 0) writeEditable(option, *optionElements_[size_t(index)]);
}

void ContextMenuView::setSelectIndex(int index) {
    selectedIndex_ = index;
    attributes->setAttribute(AttrSelectindex, new Integer(index));
}

int ContextMenuView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventPopupFinish) return 0;
    auto& answer = static_cast<PopupFinishEvent&>(event);
    const auto* index = dynamic_cast<Integer*>(answer.value.get());
    if (!index) return 0;
    const Option* option = options_.at<Option*>(offered_.placeNow(index->intValue(), options_));
    if (option && option->isLocked()) {
        answer.value = nullptr;  // locked since the menu has opened
    } else {
        markOffered(index->intValue());
    }
    return 0;
}

void ContextMenuView::markOffered(int index) {
    const int place = offered_.placeNow(index, options_);
    if (place >= 0) setSelectIndex(place);
}

void ContextMenuView::openOption(int index) {
    const JRef<Option*> option = options_.at<Option*>(offered_.placeNow(index, options_));
    if (!option || option->isLocked()) return;
    filename = option->filename;
    openLink(option->onclick, option->target, option->urltype);
}
