// The tags of forms and their controls.
#include "html/ViewTable.h"
#include "html/view/form/ButtonView.h"
#include "html/view/form/CheckBoxView.h"
#include "html/view/form/FormView.h"
#include "html/view/form/HiddenView.h"
#include "html/view/form/LabelForView.h"
#include "html/view/form/PushView.h"
#include "html/view/form/RadioButtonView.h"
#include "html/view/form/SwitchCtrlView.h"
#include "html/view/form/SysButtonView.h"
#include "html/view/form/date/DateView.h"
#include "html/view/form/date/TimeView.h"
#include "html/view/form/select/ESelectView.h"
#include "html/view/form/select/OptionView.h"
#include "html/view/form/select/SelectView.h"
#include "html/view/form/text/InputAutoCompleteTextView.h"
#include "html/view/form/text/InputTextView.h"
#include "html/view/form/text/NumberPanelView.h"
#include "html/view/form/text/TextAreaView.h"
#include "markup/Element.h"

/// Inputs may ask for a button in the looks of the system.
static View* makeInputButton(Element* element) {
    const bool isSystem = element->getAttribute(AttrUsesystemcontrol)->equals("true");
    return isSystem ? make<SysButtonView>(element) : make<ButtonView>(element);
}

ViewTable formViews() {
    return {
        {TagForm, make<FormView>},
        {TagPush, make<PushView>},
        {TagInput, make<CheckBoxView>, "checkbox"},
        {TagInput, make<InputTextView>, "text"},
        {TagInput, make<InputTextView>, "password"},
        {TagInput, make<InputAutoCompleteTextView>, "autocompletetext"},
        {TagInput, make<HiddenView>, "hidden"},
        {TagInput, makeInputButton, "button"},
        {TagInput, makeInputButton, "submit"},
        {TagInput, makeInputButton, "reset"},
        {TagButton, make<ButtonView>},
        {TagInput, make<RadioButtonView>, "radio"},
        {TagSwitch, make<SwitchCtrlView>},
        {TagTextarea, make<TextAreaView>},
        {TagNumberpanel, make<NumberPanelView>},
        {TagSelect, make<SelectView>},
        {TagEselect, make<ESelectView>},
        {TagOption, make<OptionView>},
        {TagObject, make<DateView>, "date"},
        {TagObject, make<TimeView>, "time"},
        {TagLabel, make<LabelForView>},
    };
}
