#include "html/view/form/date/TimeView.h"

#include "html/MarkupNotes.h"
#include "markup/Element.h"
#include "os/utils/Dates.h"

TimeView::TimeView(Element* of)
    : PickerControl(of, "time", "time_icon.png", newString(hasSeconds(*of) ? WithSeconds : "HH:mm")) {
    if (isEmpty(value) || TimeView::isValid(value)) return;
    MarkupNotes::add(*of, "this " + becomesPresent());
    keptValue = now(format->str());
    FormControl::setValue(keptValue);
}

bool TimeView::hasSeconds(const Element& of) {
    return of.getAttribute(AttrFormat)->equalsIgnoreCase(WithSeconds);
}

bool TimeView::isValid(const JRef<String*>& text) const {
    return Utils::validateTimeFormat(text, format);
}

JRef<String*> TimeView::valueForPanel() const {
    return Utils::convertDateTimeFormat(value, newString(WithSeconds), newString("time"));
}
