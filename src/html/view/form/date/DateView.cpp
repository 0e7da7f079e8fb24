#include "html/view/form/date/DateView.h"

#include "html/MarkupNotes.h"
#include "markup/Element.h"
#include "os/utils/Dates.h"

DateView::DateView(Element* of)
    : PickerControl(of, "date", "date_icon.png",
                    of->getAttributes()->getAttribute_Str(AttrFormat, "YYYY-MM-DD")) {
    if (isEmpty(value) || DateView::isValid(value)) return;
    MarkupNotes::add(*of, "this " + becomesPresent());
    FormControl::setValue(getCurrentDateWithFormat());
}

void DateView::initCssProperties() {
    PickerControl::initCssProperties();
    if (buttonLocation == ButtonLocation::None) buttonLocation = ButtonLocation::Right;
}

bool DateView::isValid(const JRef<String*>& text) const {
    return Utils::validateDateFormat(text, format);
}

JRef<String*> DateView::getCurrentDateWithFormat() const {
    for (const char* pattern : {"yyyy-MM", "yyyy/MM", "yyyy/MM/dd"}) {
        if (format->equalsIgnoreCase(pattern)) return now(pattern);
    }
    return DateView::present();
}

void DateView::setValue(const JRef<String*>& text, bool keep) {
    setValue(text);
    if (keep) keptValue = value;
}
