// The input for a time of day, an "object" of the type "time". Its format is "HH:mm" or "HH:mm:ss".
#pragma once

#include "html/view/form/date/PickerControl.h"

class TimeView : public PickerControl {
  public:
    explicit TimeView(Element* element);

  protected:
    bool isValid(const JRef<String*>& text) const override;
    JRef<String*> present() const override { return now(WithSeconds); }
    JRef<String*> valueForPanel() const override;
    const char* sampleText() const override { return format->equals(WithSeconds) ? "00:00:00" : "00:00"; }

  private:
    static bool hasSeconds(const Element& element);
    static constexpr char WithSeconds[] = "HH:mm:ss";
};
