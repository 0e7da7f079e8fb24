// What scripts know of forms and their controls.
#include "html/js/ScriptTable.h"
#include "html/js/controls/form/JSInputValues.h"

ScriptTable formScripts() {
    return {
        .controls =
            {
                {TagForm, &JSFormValue::formClass_},
                {TagButton, &JSButtonValue::buttonClass_},
                {TagInput, &JSInputTextValue::textClass_, "text"},
                {TagInput, &JSInputTextValue::textClass_, "password"},
                {TagInput, &JSButtonValue::buttonClass_, "button"},
                {TagInput, &JSButtonValue::buttonClass_, "reset"},
                {TagInput, &JSButtonValue::buttonClass_, "submit"},
                {TagInput, &JSCheckBoxValue::checkBoxClass_, "checkbox"},
                {TagInput, &JSHiddenValue::hiddenClass_, "hidden"},
            },
    };
}
