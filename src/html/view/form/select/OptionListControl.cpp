#include "html/view/form/select/OptionListControl.h"

#include "event/EventManager.h"
#include "event/PopupPageEvent.h"
#include "event/ViewEvents.h"
#include "html/MarkupNotes.h"
#include "html/view/menus/PopupMenu.h"
#include "markup/Element.h"
#include "os/base/Integer.h"
#include "os/utils/Encodings.h"
#include "os/utils/PopupGeometry.h"
#include "platform/device/UIDevice.h"

namespace {

JRef<Option*> copyOf(const Option& option) {
    const JRef<Option*> copy = new Option;
    for (const auto text : {&Option::caption, &Option::value, &Option::onclick, &Option::target, &Option::id,
                            &Option::urltype, &Option::filename})
        copy.get()->*text = option.*text;
    for (const auto flag : {&Option::selected, &Option::disabled, &Option::readonly, &Option::persistNormal})
        copy.get()->*flag = option.*flag;
    return copy;
}

}  // namespace

OptionListControl::OptionListControl(Element* of) : DropDownControl(of, "select_icon_mdpi.png") {
    std::vector<JRef<Option*>> options;
    for (int i = 0; i < of->getElementCount(); ++i) {
        if (of->getElement(i)->tagId == TagOption) options.push_back(toOption(*of->getElement(i)));
    }
    MarkupNotes::addSkipped(*of, {TagOption});
    insert(options, 0);
}

OptionListControl::~OptionListControl() = default;

JRef<Option*> OptionListControl::toOption(const Element& element) {
    const AttributeSet& from = *element.getAttributes();
    const JRef<Option*> option = new Option;
    option->caption = element.getText();
    option->value = from.getAttribute_Str(AttrValue, "");
    option->id = from.getAttribute_Str(AttrId, "");
    option->onclick = from.getAttribute_Str(AttrOnclick, "");
    option->target = from.getAttribute_Str(AttrTarget, "_blank");
    option->urltype = from.getAttribute_Str(AttrUrltype, "");
    option->filename = from.getAttribute_Str(AttrFilename, "");
    option->selected = option->defaultSelected = from.getAttribute_Bool(AttrSelected, false);
    option->disabled = from.getAttribute_Bool(AttrDisabled, false);
    option->readonly = from.getAttribute_Bool(AttrReadonly, false);
    option->persistNormal = from.getAttribute_Bool(AttrIspersistnormal, false);
    return option;
}

// ---- The list

int OptionListControl::placeOf(const Option& option) const {
    // It knows where it stood when it came or was last asked: others have come and gone since.
    for (int distance = 0; distance <= std::max(option.index, getLength()); ++distance)
        for (const int place : {option.index - distance, option.index + distance})
            if (optionAt(place) == &option) return optionAt(place)->index = place;
    return -1;
}

void OptionListControl::insert(const std::vector<JRef<Option*>>& options, int position) {
    if (position < 0 || position > getLength()) position = getLength();
    for (const JRef<Option*>& option : options) {
        option->owner = this;
        option->selected = false;
        option->index = position;
        options_.insert(option, position++);
    }
}

void OptionListControl::drop(int position) {
    // A script may still hold the option, which is a free one from now on.
    Option& option = *optionAt(position);
    if (&option == selected_.get()) selected_ = nullptr;
    option.owner = nullptr;
    option.index = 0;
    options_.removeAt(position);
}

void OptionListControl::mark(Option* option) {
    if (selected_) selected_->selected = false;
    selected_ = option;
    if (option) option->selected = true;
}

void OptionListControl::listChanged() {
    element->noteChange();
    optionsChanged();
}

bool OptionListControl::add(Option* option, int position) {
    if (!option) return false;
    const JRef<Option*> added = option->owner ? copyOf(*option) : option;
    const bool isMarked = added->selected;
    insert({added}, position);
    if (isMarked) mark(added.get());
    listChanged();
    return true;
}

bool OptionListControl::remove(int position) {
    if (!optionAt(position)) return false;
    drop(position);
    listChanged();
    return true;
}

void OptionListControl::setLength(int count) {
    while (getLength() > std::max(count, 0)) drop(getLength() - 1);
    listChanged();
}

bool OptionListControl::removeAll() {
    setLength(0);
    return true;
}

void OptionListControl::setSelectedIndex(int index) {
    if (!optionAt(index)) return;
    mark(optionAt(index));
    optionsChanged();
}

bool OptionListControl::selectOption(Option& option, bool isSelected) {
    if (isSelected) setSelectedIndex(placeOf(option));
    return true;
}

JRef<String*> OptionListControl::getInnerHtml() const {
    std::string markup;
    const auto write = [&markup](const std::string& attribute, const JRef<String*>& text) {
        if (!isEmpty(text)) markup += attribute + "=\"" + Utils::escapexml(text)->str() + "\" ";
    };
    for (int i = 0; i < getLength(); ++i) {
        const Option& option = *optionAt(i);
        markup += "<option ";
        write("id", option.id);
        write("value", option.value);
        write("onclick", option.onclick);
        write("target", option.target);
        write("urltype", option.urltype);
        write("filename", option.filename);
        if (option.selected) markup += "selected=\"true\" ";
        if (option.disabled) markup += "disabled=\"true\" ";
        markup +=
            isEmpty(option.caption) ? "/>" : ">" + Utils::escapexml(option.caption)->str() + "</option>";
        markup += "\r\n";
    }
    return newString(markup);
}

// ---- The pop-up page

int OptionListControl::showNumber() const {
    const bool isTablet = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
    const int usual = isTablet ? 6 : 4, asked = attributes->getAttribute_Int(AttrShownumber, usual);
    return asked > 0 ? asked : usual;
}

void OptionListControl::showMenu() {
    setFocus(false);
    if (options_.isEmpty() || !getPage()) return;
    offered_.take(options_);
    PopupMenu menu;
    menu.title = getAttribute(AttrTitle);
    menu.hidesRows = false;
    RectExt place = Utils::getPopPageRect(std::min(showNumber(), getLength()), true);
    prepareMenu(menu, place);
    const JRef<String*> showsScroll = style.get("initialshowscroll");
    if (showsScroll && showsScroll->equalsIgnoreCase("true"))
        menu.bodyStyle.insert(0, "initialshowscroll:true;");
    EventManager::getInstance()->postEvent(ModuleWindows,
                                           PopupMenu::request(*this, menu.markup(options_), place));
}

int OptionListControl::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventPopupFinish) return 0;
    auto& answer = static_cast<PopupFinishEvent&>(event);
    const auto* index = dynamic_cast<const Integer*>(answer.value.get());
    const int place = index ? offered_.placeNow(index->intValue(), options_) : -1;
    const Option* option = optionAt(place);
    // A script may have locked the control or the option since the list has opened.
    if (!isUsable() || (option && option->isLocked())) {
        answer.value = nullptr;
    } else if (option) {
        onChosen(place, answer);
    }
    return 1;
}
