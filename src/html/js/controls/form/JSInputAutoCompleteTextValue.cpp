#include "html/js/controls/form/JSInputAutoCompleteTextValue.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptElements.h"
#include "html/view/form/text/InputAutoCompleteTextView.h"

using namespace ElementRows;
using namespace FormRows;

namespace {

using Line = InputAutoCompleteTextView;

ScriptValue optionsOf(Line& line) {
    const auto& options = line.getDatas();
    return ScriptElements::of(options.data(), options.size(),
                              [&options](size_t i) { return ScriptValue(options[i]->text); });
}

void addOption(Line& line, ScriptCall& call) {
    if (call.count() == 1 || call.count() == 2) line.add(call[0].text(), call[1].integer(-1));
}

void removeOption(Line& line, ScriptCall& call) {
    if (call.count() == 1) line.removeAt(call[0].integer(-1));
}

}  // namespace

const ScriptClass JSInputAutoCompleteTextValue::autoCompleteClass_{
    .name = "autocompletetext",
    .base = &JSElementValue::elementClass_,
    .properties = {disabled(0),
                   {"form", 1, ReadOnly},
                   id(2),
                   name(3),
                   {"type", 4, ReadOnly},
                   value(5),
                   readonly(6),
                   className(7),
                   ofScript("onchange", 8),
                   {"options -> text[]", 9, ReadOnly, optionsOf},
                   {"length // the number of options", 10, ReadOnly,
                    [](Line& line) { return newString(std::to_string(line.getDatas().size())); }},
                   objName(11, "autocompletetext"),
                   {"prompt", 12, Enumerable, [](Line& line) { return line.getPrompt(); },
                    [](Line& line, ScriptArgument text) { line.setPrompt(text.text()); }},
                   {"promptcolor", 13, Enumerable, [](Line& line) { return line.getPromptColor(); },
                    [](Line& line, ScriptArgument color) { line.setPromptColor(color.text()); }}},
    .methods = {blur(),
                focus(),
                {"add(text, index?) // a text that is there isn't added again: write a number into it where "
                 "two people may have one name",
                 addOption, ScriptMethod::NeedsNoLayout},
                {"remove(index)", removeOption, ScriptMethod::NeedsNoLayout},
                {"removeall()", [](Line& line) { line.removeAll(); }}},
};
