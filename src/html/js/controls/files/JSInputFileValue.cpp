#include "html/js/controls/files/JSInputFileValue.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/files/InputFileView.h"

using enum ScriptProperty::Access;

static JRef<String*> valueOf(InputFileView& field) {
    const JRef<String*>& path = field.getValueWithoutHandled();
    return path->equals("/") ? newString("") : path;
}

const ScriptClass JSInputFileValue::fileClass_{
    .name = "file",
    .base = &JSElementValue::elementClass_,
    .properties = {{"type", 0, ReadOnly, [](InputFileView& field) { return field.getType(); }},
                   ElementRows::name(1),
                   FormRows::disabled(2),
                   ElementRows::id(3),
                   {"value // the file's path; empty without one", 4, Enumerable, valueOf,
                    [](InputFileView& field, ScriptArgument value) { field.setValue(value.text()); }},
                   ElementRows::className(5),
                   {"objName", 6, ReadOnly, "fileupload"},
                   {"defaultpath // where the choice starts: 'sys:data/download' has what the user has "
                    "downloaded. Without it the page's own folder",
                    7, Enumerable, [](InputFileView& field) { return field.getDefaultPath(); },
                    [](InputFileView& field, ScriptArgument value) { field.setDefaultPath(value.text()); }}},
    .methods = {FormRows::blur(),
                FormRows::focus(),
                {"click()", [](InputFileView& field) { field.click(); }}},
};
