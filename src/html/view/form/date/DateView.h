// The input for a date, an "object" of the type "date". Its format is "YYYY-MM-DD", "YYYY-MM" or one of them
// with slashes; any other counts as the first.
#pragma once

#include "html/view/form/date/PickerControl.h"

class DateView : public PickerControl {
  public:
    explicit DateView(Element* element);

    using PickerControl::setValue;
    /// With keep, picking the same date afterwards runs no "onchange".
    void setValue(const JRef<String*>& text, bool keep);

  protected:
    void initCssProperties() override;
    bool isValid(const JRef<String*>& text) const override;
    JRef<String*> present() const override { return now("yyyy-MM-dd"); }
    JRef<String*> valueForPanel() const override { return value->replace('/', '-'); }
    const char* sampleText() const override { return "2011-03-27"; }
};
