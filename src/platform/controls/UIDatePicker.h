// Wheels for a date or a time.
#pragma once

#include "platform/controls/UIControl.h"
#include "platform/controls/UIPickerView.h"
#include "platform/loop/NSDate.h"

enum class UIDatePickerMode { Time = 0, Date = 1 };

class UIDatePicker : public UIControl, public UIPickerViewDataSource, public UIPickerViewDelegate {
  public:
    explicit UIDatePicker(const CGRect& frame = {});

    void setDatePickerMode(UIDatePickerMode mode);
    /// The zone of the dates below, before they are set; empty is the device's.
    void setTimeZone(const std::string& zone) { calendar_ = NSCalendar(zone); }
    /// What no wheel shows, such as the seconds, stays as it was set.
    NSDate date() const;
    void setDate(const NSDate& date);

    void layoutSubviews() override;

  private:
    int numberOfComponentsInPickerView(UIPickerView&) override;
    int numberOfRowsInComponent(UIPickerView&, int component) override;
    std::string titleForRow(UIPickerView&, int row, int component) override;
    void didSelectRow(UIPickerView&, int row, int component) override;
    /// What was set, with what the wheels show in its place.
    NSDateComponents chosen() const;

    std::shared_ptr<UIPickerView> wheels_;
    UIDatePickerMode mode_ = UIDatePickerMode::Date;
    NSCalendar calendar_;
    NSDateComponents set_;
};
