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
    /// In the device's time zone.
    NSDate date() const;
    void setDate(const NSDate& date, bool animated = false);

    CGSize sizeThatFits(CGSize available) const override;
    void layoutSubviews() override;

  private:
    int numberOfComponentsInPickerView(UIPickerView&) override;
    int numberOfRowsInComponent(UIPickerView&, int component) override;
    std::string titleForRow(UIPickerView&, int row, int component) override;
    void didSelectRow(UIPickerView&, int row, int component) override;
    void showDate(bool animated);

    std::shared_ptr<UIPickerView> wheels_;
    UIDatePickerMode mode_ = UIDatePickerMode::Date;
    int year_ = 1970, month_ = 1, day_ = 1, hour_ = 0, minute_ = 0;
};
