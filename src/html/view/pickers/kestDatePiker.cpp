#include "html/view/pickers/kestDatePiker.h"

#include <algorithm>

#include "os/base/String.h"
#include "platform/controls/UIDatePicker.h"

namespace {

enum Wheel { YearWheel, MonthWheel };
constexpr int LastYear = 9999;
constexpr const char* YearAndMonthFormat = "yyyy-MM";

// What is picked is a day or a time as people write it, and no moment. Every zone leaves out some hours, some
// even a day: so all of it is read, shown and written in one that has them all.
constexpr const char* Zone = "GMT";

std::string written(NSDate date, const std::string& format) {
    NSDateFormatter formatter(format);
    formatter.setTimeZone(Zone);
    return formatter.stringFromDate(date);
}

/// Takes "-" and "/" for each other.
std::optional<NSDate> readDate(std::string text, std::string format) {
    std::replace(text.begin(), text.end(), '/', '-');
    std::replace(format.begin(), format.end(), '/', '-');
    NSDateFormatter formatter(format);
    formatter.setTimeZone(Zone);
    return formatter.dateFromString(text);
}

NSDate present() {
    return NSCalendar(Zone).dateFromComponents(NSCalendar().components(NSDate::date()));
}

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
    const NSDate date = readDate(value, dateFormat_).value_or(inFull.value_or(present()));
    if (dateFormat_ == YearAndMonthFormat) {
        showYearAndMonth(date);
        return;
    }
    systemPicker_ = std::make_shared<UIDatePicker>(bounds());
    systemPicker_->setDatePickerMode(isTime ? UIDatePickerMode::Time : UIDatePickerMode::Date);
    systemPicker_->setTimeZone(Zone);
    systemPicker_->setDate(date);
    addSubview(systemPicker_);
}

std::string kestDatePiker::startValue(const std::string& text, const std::string& format) {
    return written(readDate(text, format).value_or(present()), format);
}

void kestDatePiker::showYearAndMonth(NSDate date) {
    yearAndMonth_ = std::make_shared<UIPickerView>(bounds());
    yearAndMonth_->setDataSource(this);
    yearAndMonth_->setDelegate(this);
    addSubview(yearAndMonth_);
    const NSDateComponents fields = NSCalendar(Zone).components(date);
    yearAndMonth_->selectRow(std::clamp(fields.year, 1, LastYear) - 1, YearWheel, false);
    yearAndMonth_->selectRow(fields.month - 1, MonthWheel, false);
}

std::string kestDatePiker::getDateValue() const {
    if (systemPicker_) return written(systemPicker_->date(), dateFormat_);
    const int year = yearAndMonth_->selectedRowInComponent(YearWheel) + 1;
    const int month = yearAndMonth_->selectedRowInComponent(MonthWheel) + 1;
    return written(NSCalendar(Zone).dateFromComponents({year, month}), YearAndMonthFormat);
}

void kestDatePiker::layoutSubviews() {
    for (const auto& wheels : subviews()) wheels->setFrame(bounds());
}

int kestDatePiker::numberOfRowsInComponent(UIPickerView&, int component) {
    return component == YearWheel ? LastYear : 12;
}

std::string kestDatePiker::titleForRow(UIPickerView&, int row, int component) {
    return std::to_string(row + 1) + (component == YearWheel ? "年" : "月");
}
