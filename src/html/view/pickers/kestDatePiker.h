// The wheels of the time panel: the system's picker for a date or a time, or two wheels of its own for a year
// and a month.
#pragma once

#include <optional>
#include <string>

#include "platform/controls/UIPickerView.h"
#include "platform/loop/NSDate.h"

class UIDatePicker;

class kestDatePiker : public UIView, public UIPickerViewDataSource, public UIPickerViewDelegate {
  public:
    /// The type is "time", or else a date. A value that doesn't fit the format shows the present.
    kestDatePiker(const CGRect& frame, const std::string& type, const std::string& format,
                  const std::string& value);

    /// What is picked; dates have dashes, whatever the format had.
    std::string getDateValue() const;
    /// The text as that format has it, or the present where it doesn't fit; "-" and "/" count as the same.
    static std::string startValue(const std::string& text, const std::string& format);

    void layoutSubviews() override;

  private:
    void showYearAndMonth(NSDate date);
    int numberOfComponentsInPickerView(UIPickerView&) override { return 2; }
    int numberOfRowsInComponent(UIPickerView&, int component) override;
    std::string titleForRow(UIPickerView&, int row, int component) override;

    std::string dateFormat_;
    // Only one of the two exists.
    std::shared_ptr<UIDatePicker> systemPicker_;
    std::shared_ptr<UIPickerView> yearAndMonth_;
};
