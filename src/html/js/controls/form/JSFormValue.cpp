#include "html/js/controls/form/JSFormValue.h"

#include "conn/DirectFormSubmitInfo.h"
#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/form/FormView.h"

using namespace ElementRows;
using namespace FormRows;

namespace {

/// A list of {type, name, value}.
ScriptValue submitData(FormView& form) {
    ScriptValue::List fields;
    const JRef<ArrayList*> data = form.getSubmitData();
    for (int i = 0; i < data->length(); ++i) {
        const auto& field = *data->at<DirectFormSubmitInfo*>(i);
        std::string value;
        for (const char c : field.value->str()) {
            if (c == '"')
                value += "&quot;";
            else if (c == '\'')
                value += "&apos;";
            else
                value += c;
        }
        fields.push_back(ScriptValue::Record{
            {"type", std::to_string(field.type)}, {"name", field.name}, {"value", value}});
    }
    return fields;
}

}  // namespace

const ScriptClass JSFormValue::formClass_{
    .name = "form",
    .base = &JSElementValue::elementClass_,
    .hasOneObject = true,
    .properties = {attribute<AttrAction>("action", 0),
                   attribute<AttrEnctype>("enctype", 1),
                   id(2),
                   {"length // the number of elements in it", 3, Enumerable,
                    [](FormView& form) { return std::to_string(form.getChildViews()); }},
                   attribute<AttrMethod>("method", 4),
                   name(5),
                   {Target, 6, Enumerable, [](FormView& form) { return form.getTarget(); },
                    [](FormView& form, ScriptArgument value) { form.setTarget(value.text()); }},
                   {"isHideProcess // whether the user doesn't see the request", 7, Enumerable,
                    [](FormView& form) { return form.getHideProcess(); },
                    [](FormView& form, ScriptArgument value) { form.setHideProcess(value.text()); }},
                   {"urltype", 8, Enumerable, [](View& form) { return form.getAttribute(AttrUrltype); },
                    [](View& form, ScriptArgument value) {
                        form.getAttributes()->setAttribute(AttrUrltype, value.text()->trim());
                    }},
                   attribute<AttrFilename>("filename", 9),
                   className(10),
                   objName(11, "form")},
    .methods = {{"reset()", [](FormView& form) { form.reset(); }},
                {"submit()", [](FormView& form) { form.submit(); }},
                {"previewSubmit(link) // asks for a preview of that document with the form's values",
                 [](FormView& form, ScriptCall& call) { form.previewSubmit(call.text(0, 1)); }},
                {"getSubmitData() -> {type, name, value}[] // as the data of DirectFormSubmit "
                 "and jobs, which read `&quot;` and `&apos;` as quotes. For JSON, an Ajax or a "
                 "database put them back: "
                 "value.replace(/&quot;/g, '\"').replace(/&apos;/g, \"'\")",
                 submitData}},
};
