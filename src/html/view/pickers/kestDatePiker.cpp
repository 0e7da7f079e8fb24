#include "html/view/pickers/kestDatePiker.h"

#include <algorithm>

#include "os/base/String.h"
#include "platform/controls/UIDatePicker.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSString.h"

namespace {

enum Wheel { YearWheel, MonthWheel };
constexpr int LastYear = 4000;
constexpr const char* YearAndMonthFormat = "yyyy-MM";

std::string formatFor(bool isTime, const JRef<String*>& asked) {
    if (isTime) return asked->equalsIgnoreCase("hh:mm") ? "HH:mm" : "HH:mm:ss";
    const bool hasNoDay = asked->equalsIgnoreCase("yyyy-mm") || asked->equalsIgnoreCase("yyyy/mm");
    return hasNoDay ? YearAndMonthFormat : "yyyy-MM-dd";
}

}  // namespace

kestDatePiker::kestDatePiker(const CGRect& frame, const std::string& type, const std::string& format,
                             const std::string& value)
    : UIView(frame) {
    const bool isTime = newString(type)->equalsIgnoreCase("time");
    dateFormat_ = formatFor(isTime, newString(format));
    // Inputs hand over seconds and days also where their format shows none.
    const std::optional<NSDate> inFull = readDate(value, isTime ? "HH:mm:ss" : "yyyy-MM-dd");
    const NSDate date = readDate(value, dateFormat_).value_or(inFull.value_or(NSDate::date()));
    if (dateFormat_ == YearAndMonthFormat) {
        showYearAndMonth(date);
        return;
    }
    systemPicker_ = std::make_shared<UIDatePicker>(bounds());
    systemPicker_->setDatePickerMode(isTime ? UIDatePickerMode::Time : UIDatePickerMode::Date);
    systemPicker_->setDate(date);
    addSubview(systemPicker_);
}

std::optional<NSDate> kestDatePiker::readDate(std::string text, std::string format) {
    std::replace(text.begin(), text.end(), '/', '-');
    std::replace(format.begin(), format.end(), '/', '-');
    return NSDateFormatter(format).dateFromString(text);
}

void kestDatePiker::showYearAndMonth(NSDate date) {
    yearAndMonth_ = std::make_shared<UIPickerView>(bounds());
    yearAndMonth_->setDataSource(this);
    yearAndMonth_->setDelegate(this);
    addSubview(yearAndMonth_);
    const NSDateComponents fields = NSCalendar().components(date);
    yearAndMonth_->selectRow(fields.year <= LastYear ? fields.year - 1 : 0, YearWheel, false);
    yearAndMonth_->selectRow(fields.month - 1, MonthWheel, false);
}

std::string kestDatePiker::getDateValue() const {
    if (systemPicker_) return NSDateFormatter(dateFormat_).stringFromDate(systemPicker_->date());
    const int month = yearAndMonth_->selectedRowInComponent(MonthWheel) + 1;
    return std::to_string(yearAndMonth_->selectedRowInComponent(YearWheel) + 1) + (month < 10 ? "-0" : "-") +
           std::to_string(month);
}

void kestDatePiker::layoutSubviews() {
    for (const auto& wheels : subviews()) wheels->setFrame(bounds());
}

int kestDatePiker::numberOfRowsInComponent(UIPickerView&, int component) {
    return component == YearWheel ? LastYear : 12;
}

std::string kestDatePiker::titleForRow(UIPickerView&, int row, int component) {
    return NSString::format(NSLocalizedString(component == YearWheel ? "common.yearrow" : "common.monthrow"),
                            {std::to_string(row + 1)});
}
