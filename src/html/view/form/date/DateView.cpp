#include "html/view/form/date/DateView.h"

#include "html/MarkupNotes.h"
#include "markup/Element.h"
#include "os/utils/Dates.h"

namespace {

/// One that nobody knows counts as the first: no date would be valid in it.
const char* formatOf(const Element& of) {
    constexpr const char* known[] = {"yyyy-MM-dd", "yyyy-MM", "yyyy/MM/dd", "yyyy/MM"};
    const JRef<String*> written = of.getAttributes()->getAttribute_Str(AttrFormat, known[0]);
    for (const char* format : known)
        if (written->equalsIgnoreCase(format)) return format;
    MarkupNotes::add(of, "the format of a date is YYYY-MM-DD, YYYY-MM, YYYY/MM/DD or YYYY/MM, not \"" +
                             written->str() + "\"");
    return known[0];
}

}  // namespace

DateView::DateView(Element* of) : PickerControl(of, "date", "date_icon.png", newString(formatOf(*of))) {
    if (isEmpty(value) || DateView::isValid(value)) return;
    MarkupNotes::add(*of, "this " + becomesPresent());
    FormControl::setValue(now(format->str()));
}

void DateView::initCssProperties() {
    PickerControl::initCssProperties();
    if (buttonLocation == ButtonLocation::None) buttonLocation = ButtonLocation::Right;
}

bool DateView::isValid(const JRef<String*>& text) const {
    return Utils::validateDateFormat(text, format);
}

void DateView::setValue(const JRef<String*>& text, bool keep) {
    setValue(text);
    if (keep) keptValue = value;
}
