#include "platform/controls/UIDatePicker.h"

#include <algorithm>
#include <cstdio>

#include "platform/device/NSBundle.h"
#include "platform/device/NSString.h"

namespace {

constexpr int firstYear = 1900, lastYear = 2100;

int daysIn(int year, int month) {
    static const int days[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    const bool leap = (year % 4 == 0 && year % 100 != 0) || year % 400 == 0;
    return days[month - 1] + (month == 2 && leap);
}

}  // namespace

UIDatePicker::UIDatePicker(const CGRect& frame)
    : UIControl(frame), wheels_(std::make_shared<UIPickerView>()) {
    addSubview(wheels_);
    wheels_->setDataSource(this);
    wheels_->setDelegate(this);
    setDate(NSDate::date());
}

void UIDatePicker::setDatePickerMode(UIDatePickerMode mode) {
    mode_ = mode;
    wheels_->reloadAllComponents();
    showDate(false);
}

NSDate UIDatePicker::date() const {
    return NSCalendar().dateFromComponents({year_, month_, day_, hour_, minute_, 0, 0});
}

void UIDatePicker::setDate(const NSDate& date, bool animated) {
    const NSDateComponents fields = NSCalendar().components(date);
    year_ = std::clamp(fields.year, firstYear, lastYear);
    month_ = fields.month, day_ = fields.day, hour_ = fields.hour, minute_ = fields.minute;
    wheels_->reloadAllComponents();
    showDate(animated);
}

void UIDatePicker::showDate(bool animated) {
    if (mode_ == UIDatePickerMode::Time) {
        wheels_->selectRow(hour_, 0, animated);
        wheels_->selectRow(minute_, 1, animated);
        return;
    }
    wheels_->selectRow(year_ - firstYear, 0, animated);
    wheels_->selectRow(month_ - 1, 1, animated);
    wheels_->selectRow(day_ - 1, 2, animated);
}

CGSize UIDatePicker::sizeThatFits(CGSize available) const {
    return wheels_->sizeThatFits(available);
}

void UIDatePicker::layoutSubviews() {
    wheels_->setFrame(bounds());
}

int UIDatePicker::numberOfComponentsInPickerView(UIPickerView&) {
    return mode_ == UIDatePickerMode::Time ? 2 : 3;
}

int UIDatePicker::numberOfRowsInComponent(UIPickerView&, int component) {
    if (mode_ == UIDatePickerMode::Time) return component == 0 ? 24 : 60;
    return component == 0 ? lastYear - firstYear + 1 : component == 1 ? 12 : daysIn(year_, month_);
}

std::string UIDatePicker::titleForRow(UIPickerView&, int row, int component) {
    char text[16];
    if (mode_ == UIDatePickerMode::Date) {
        static const char* const units[] = {"common.yearrow", "common.monthrow", "common.dayrow"};
        return NSString::format(NSLocalizedString(units[component]),
                                {std::to_string(row + (component == 0 ? firstYear : 1))});
    }
    std::snprintf(text, sizeof text, "%02d", row);
    return text;
}

void UIDatePicker::didSelectRow(UIPickerView&, int row, int component) {
    if (mode_ == UIDatePickerMode::Time) {
        (component == 0 ? hour_ : minute_) = row;
    } else {
        if (component == 0) year_ = firstYear + row;
        if (component == 1) month_ = row + 1;
        if (component == 2) day_ = row + 1;
        day_ = std::min(day_, daysIn(year_, month_));
        if (component < 2) {  // months differ in length
            wheels_->reloadComponent(2);
            wheels_->selectRow(day_ - 1, 2, false);
        }
    }
    sendActionsForControlEvents(UIControlEventValueChanged);
}
