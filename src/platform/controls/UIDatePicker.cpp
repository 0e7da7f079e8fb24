#include "platform/controls/UIDatePicker.h"

#include <algorithm>
#include <cstdio>

#include "platform/device/NSBundle.h"
#include "platform/device/NSString.h"

namespace {

constexpr int firstYear = 1, lastYear = 9999;  // "9999-12-31" is how records write "for ever"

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
    if (mode == mode_) return;
    const NSDate shown = date();
    mode_ = mode;
    wheels_->reloadAllComponents();
    setDate(shown);
}

NSDateComponents UIDatePicker::chosen() const {
    NSDateComponents fields = set_;
    const auto row = [this](int wheel) { return wheels_->selectedRowInComponent(wheel); };
    if (mode_ == UIDatePickerMode::Time) {
        fields.hour = row(0), fields.minute = row(1);
    } else {
        fields.year = row(0) + firstYear, fields.month = row(1) + 1;
        fields.day = std::min(row(2) + 1, daysIn(fields.year, fields.month));
    }
    return fields;
}

NSDate UIDatePicker::date() const {
    return calendar_.dateFromComponents(chosen());
}

void UIDatePicker::setDate(const NSDate& date) {
    set_ = calendar_.components(date);
    set_.year = std::clamp(set_.year, firstYear, lastYear);
    if (mode_ == UIDatePickerMode::Time) {
        wheels_->selectRow(set_.hour, 0, false);
        wheels_->selectRow(set_.minute, 1, false);
        return;
    }
    wheels_->selectRow(set_.year - firstYear, 0, false);
    wheels_->selectRow(set_.month - 1, 1, false);
    wheels_->reloadComponent(2);
    wheels_->selectRow(set_.day - 1, 2, false);
}

void UIDatePicker::layoutSubviews() {
    wheels_->setFrame(bounds());
}

int UIDatePicker::numberOfComponentsInPickerView(UIPickerView&) {
    return mode_ == UIDatePickerMode::Time ? 2 : 3;
}

int UIDatePicker::numberOfRowsInComponent(UIPickerView&, int component) {
    if (mode_ == UIDatePickerMode::Time) return component == 0 ? 24 : 60;
    if (component < 2) return component == 0 ? lastYear - firstYear + 1 : 12;
    const NSDateComponents fields = chosen();
    return daysIn(fields.year, fields.month);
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

void UIDatePicker::didSelectRow(UIPickerView&, int, int component) {
    if (mode_ == UIDatePickerMode::Date && component < 2)
        wheels_->reloadComponent(2);  // months differ in length
    sendActionsForControlEvents(UIControlEventValueChanged);
}
