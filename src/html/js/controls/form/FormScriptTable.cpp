// What scripts know of forms and their controls.
#include "html/js/ScriptTable.h"
#include "html/js/controls/form/JSButtonValues.h"
#include "html/js/controls/form/JSFormValue.h"
#include "html/js/controls/form/JSInputAutoCompleteTextValue.h"
#include "html/js/controls/form/JSInputValues.h"
#include "html/js/controls/form/JSSelectValues.h"

ScriptTable formScripts() {
    return {
        .controls =
            {
                {TagForm, &JSFormValue::formClass_},
                {TagPush, &JSFormValue::formClass_},
                {TagButton, &JSButtonValue::buttonClass_},
                {TagInput, &JSInputTextValue::textClass_, "text"},
                {TagInput, &JSInputTextValue::textClass_, "password"},
                {TagInput, &JSInputAutoCompleteTextValue::autoCompleteClass_, "autocompletetext"},
                {TagInput, &JSButtonValue::buttonClass_, "button"},
                {TagInput, &JSButtonValue::buttonClass_, "reset"},
                {TagInput, &JSButtonValue::buttonClass_, "submit"},
                {TagInput, &JSCheckBoxValue::checkBoxClass_, "checkbox"},
                {TagInput, &JSHiddenValue::hiddenClass_, "hidden"},
                {TagInput, &JSRadioButtonValue::radioButtonClass_, "radio"},
                {TagSwitch, &JSSwitchCtrlValue::switchCtrlClass_},
                {TagTextarea, &JSTextAreaValue::textAreaClass_},
                {TagObject, &JSDateViewValue::dateViewClass_, "date"},
                {TagObject, &JSTimeValue::timeClass_, "time"},
                {TagSelect, &JSSelectValue::selectClass_},
                {TagEselect, &JSESelectValue::eSelectClass_},
                {TagOption, &JSOptionValue::optionViewClass_},
            },
        .classes = {&JSOptionValue::optionClass_, &JSSwitchCtrlValue::switchCtrlClass_},
    };
}
