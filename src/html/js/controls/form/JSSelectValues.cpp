#include "html/js/controls/form/JSSelectValues.h"

#include "event/Alerts.h"
#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptArrays.h"
#include "html/js/engine/ScriptElements.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/view/form/select/OptionView.h"
#include "html/view/form/select/SelectView.h"
#include "os/base/Integer.h"
#include "os/base/Logger.h"

using namespace ElementRows;
using namespace FormRows;

// ---- Options

namespace {

/// Calls the function with the entry that an "Option" object stands for; undefined for any other object.
template <class Function>
ScriptValue withOption(Object& native, const Function& function) {
    auto* view = dynamic_cast<OptionView*>(&native);
    Option* option = view ? view->record.get() : dynamic_cast<Option*>(&native);
    return option ? ScriptValue(function(*option)) : ScriptValue();
}

OptionOwner* ownerOf(const Option& option) {
    return dynamic_cast<OptionOwner*>(option.owner.get());
}

template <auto field>
ScriptValue readField(Object& native) {
    return withOption(native, [](Option& option) { return option.*field; });
}

template <auto field, class Value>
void writeField(Object& native, const Value& value) {
    withOption(native, [&value](Option& option) {
        option.*field = value;
        if (OptionOwner* owner = ownerOf(option)) owner->setOptionValue(option);
        return true;
    });
}

template <auto field>
ScriptProperty optionText(const char* name, int number) {
    return {name, number, Enumerable, readField<field>,
            [](Object& native, ScriptArgument text) { writeField<field>(native, text.text()); }};
}

ScriptValue readTarget(Object& native) {
    return withOption(native,
                      [](Option& option) { return option.target->equals("_self") ? "_self" : "_blank"; });
}

ScriptValue readPlace(Object& native) {
    return withOption(native, [](Option& option) {
        const OptionOwner* owner = ownerOf(option);
        return owner ? owner->placeOf(option) : option.index;
    });
}

void writeSelected(Object& native, ScriptArgument flag) {
    withOption(native, [isSelected = flag.boolean(true)](Option& option) {
        OptionOwner* owner = ownerOf(option);
        if (!owner || !owner->selectOption(option, isSelected)) option.selected = isSelected;
        return true;
    });
}

std::vector<ScriptProperty> optionRows() {
    ScriptProperty targetRow =
        optionText<&Option::target>("target -> text // where the link opens: '_self' or '_blank'", 9);
    targetRow.read = readTarget;
    return {{"defaultSelected", 0, ReadOnly},
            {"objName", 11, ReadOnly, "option"},
            {"index -> number // its place, from 0", 4, ReadOnly, readPlace},
            {"disabled -> boolean", 1, Enumerable, readField<&Option::disabled>,
             [](Object& native, ScriptArgument flag) {
                 writeField<&Option::disabled>(native, flag.boolean(true));
             }},
            optionText<&Option::id>("id -> text", 3),
            {"selected -> boolean // in a list only true has an effect", 5, Enumerable,
             readField<&Option::selected>, writeSelected},
            optionText<&Option::caption>("text -> text // what the user sees", 6),
            optionText<&Option::value>("value -> text", 7),
            optionText<&Option::onclick>("onclick -> text", 8),
            targetRow};
}

}  // namespace

const ScriptClass JSOptionValue::optionClass_{
    .name = "Option",
    .construct = [](ScriptCall&) { return new Option; },
    .properties = optionRows(),
};

const ScriptClass JSOptionValue::optionViewClass_{
    .name = "Option",
    .base = &JSElementValue::elementClass_,
    .properties = optionRows(),
};

ScriptValue JSOptionValue::objectsFor(const ArrayList& options) {
    return ScriptElements::of(options.data(), static_cast<size_t>(options.length()), [&options](size_t i) {
        return optionClass_.of(options.elementAt(static_cast<int>(i)));
    });
}

// ---- Selects

namespace {

constexpr int AtTheEnd = -1;

/// Where "add" and "adds" put options. NoInteger for a text that is no number; none, after an alert, for a
/// call with too few or too many arguments.
std::optional<int> positionOf(ScriptCall& call) {
    if (call.count() < 1 || call.count() > 2) {
        Utils::showAlertTexts(AlertError, "common.tip", "js.wrongrequest");
        return {};
    }
    return call[1].isString() || call[1].isNumber() ? Integer::parseInt(*call[1].text()) : AtTheEnd;
}

void addToSelect(SelectView& select, ScriptCall& call) {
    const std::optional<int> position = positionOf(call);
    if (position && *position != NoInteger) select.add(call[0].native<Option>(), *position);
}

void addToEditable(OptionListControl& select, ScriptCall& call) {
    if (const std::optional<int> position = positionOf(call)) select.add(call[0].native<Option>(), *position);
}

/// Each one goes to the same position, so they end up there in reverse order.
void addAll(OptionListControl& select, ScriptCall& call) {
    const std::optional<int> position = positionOf(call);
    if (!position || *position == NoInteger) return;
    for (const JRef<Option*>& option : nativesInArray<Option>(call, 0)) select.add(option.get(), *position);
}

ScriptValue removeOption(OptionListControl& select, ScriptCall& call) {
    if (select.remove(Integer::parseInt(*call[0].text()))) return {};
    KEST_LOG(LogWarn, "The script ends: it removes an option that isn't there");
    return call.fail();
}

void removeAll(OptionListControl& select) {
    select.removeAll();
}

ScriptProperty options(int number) {
    return {"options -> Option[]", number, Enumerable,
            [](OptionListControl& select) { return JSOptionValue::objectsFor(select.getOptions()); }};
}

void setLength(OptionListControl& select, ScriptArgument count) {
    if (int length = 0; count.toInt32(length)) select.setLength(length);
}

}  // namespace

const ScriptClass JSSelectValue::selectClass_{
    .name = "select",
    .base = &JSElementValue::elementClass_,
    .properties = {options(0),
                   disabled(1),
                   value(10),
                   id(2),
                   {"length // the number of options", 3, Enumerable,
                    [](SelectView& select) { return std::to_string(select.getLength()); },
                    [](SelectView& select, ScriptArgument count) { select.setLength(count.integer(0)); }},
                   name(4),
                   {"selectedIndex // compare Number(kind.selectedIndex)", 6, Enumerable,
                    [](SelectView& select) {
                        return std::to_string(select.getLength() > 0 ? select.getSelectedIndex() : 0);
                    },
                    [](SelectView& select, ScriptArgument index) {
                        const int place = index.integer(0);
                        if (place < 0 || place >= select.getLength())
                            return noteScriptFault("This select has no such option: its choice stays");
                        select.setSelectedIndex(place);
                    }},
                   attribute<AttrOnchange>("onchange", 7),
                   linkTarget<AttrTarget>(Target, 8),
                   objName(9, "select"),
                   className(11),
                   readonly(12),
                   {"innerHTML // the markup inside; an empty one changes nothing", 13, Enumerable,
                    [](SelectView& select) { return select.getInnerHtml(); },
                    [](SelectView& select, ScriptArgument markup) { select.setInnerHtml(markup.text()); }},
                   attribute<AttrTitle>("title", 5)},
    .methods = {{"add(option, index?)", addToSelect},
                blur(),
                focus(),
                {"remove(index) // the script ends if there is no such option", removeOption,
                 ScriptMethod::NeedsNoLayout},
                {"adds(options[], index?) // with an index in reverse order", addAll},
                {"removeAll(ignored...)", removeAll},
                {"append(markup, 1?) -> boolean // with 1 before the others",
                 [](SelectView& select, ScriptCall& call) {
                     return call.count() > 0 && select.appendHtml(call[0].text(), call[1].integer(0));
                 }}},
};

const ScriptClass JSESelectValue::eSelectClass_{
    .name = "eselect",
    .base = &JSElementValue::elementClass_,
    .properties = {options(0),
                   disabled(1),
                   readonly(11),
                   value(9),
                   id(2),
                   {"length // the number of options", 3, Enumerable,
                    [](OptionListControl& select) { return select.getLength(); }, setLength},
                   name(4),
                   {"selectedIndex", 5, Enumerable,
                    [](OptionListControl& select) { return select.getSelectedIndex(); },
                    [](OptionListControl& select, ScriptArgument index) {
                        select.setSelectedIndex(Integer::parseInt(*index.text()));
                    }},
                   target(6),
                   objName(7, "eselect"),
                   className(10),
                   attribute<AttrTitle>("title", 8)},
    .methods = {{"add(option, index?)", addToEditable},
                {"remove(index) // the script ends if there is no such option", removeOption,
                 ScriptMethod::NeedsNoLayout},
                {"adds(options[], index?) // with an index in reverse order", addAll},
                {"removeAll(ignored...)", removeAll}},
};
