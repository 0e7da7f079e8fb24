#include "os/utils/Dates.h"

#include <algorithm>
#include <climits>
#include <string_view>

#include "os/base/Numbers.h"
#include "platform/base/Ascii.h"
#include "platform/loop/NSDate.h"

namespace {
/// For stamps of that length, which tells how much they hold: date, time, milliseconds.
NSDateFormatter stampFormatter(size_t length) {
    return NSDateFormatter(std::string("yyyy-MM-dd HH:mm:ss:SSS", length));
}

/// Whether the text has the form of the pattern, in which "0" stands for any digit.
bool hasForm(std::string_view text, std::string_view pattern) {
    const auto fits = [](char c, char wanted) { return wanted == '0' ? c >= '0' && c <= '9' : c == wanted; };
    return std::equal(text.begin(), text.end(), pattern.begin(), pattern.end(), fits);
}

int number(std::string_view text, size_t at, size_t count) {
    int value = 0;
    for (const char c : text.substr(at, count)) value = value * 10 + (c - '0');
    return value;
}

bool names(const JRef<String*>& format, const char* name) {
    return format && format->equalsIgnoreCase(name);
}

/// What stands between the parts of a date in that format; 0 for a format that is none.
char dateSeparator(const JRef<String*>& format) {
    if (names(format, "YYYY-MM-DD") || names(format, "YYYY-MM")) return '-';
    return names(format, "YYYY/MM/DD") || names(format, "YYYY/MM") ? '/' : 0;
}
}  // namespace

int Utils::getMonthDays(int year, int month) {
    const bool leapYear = (year % 4 == 0 && year % 100 != 0) || year % 400 == 0;
    if (month == 2) return leapYear ? 29 : 28;
    return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
}

int Utils::daysToKeep(const JRef<String*>& days) {
    constexpr int Usual = 3;
    // Who types ten digits means for ever.
    return readDouble(cText(days)) > INT_MAX ? INT_MAX : days ? days->parseToInt(Usual) : Usual;
}

bool Utils::validateTimeFormat(const JRef<String*>& value, const JRef<String*>& format) {
    const bool seconds = !names(format, "hh:mm");
    const std::string_view text = cText(value);
    return hasForm(text, seconds ? "00:00:00" : "00:00") && number(text, 0, 2) <= 23 &&
           number(text, 3, 2) <= 59 && (!seconds || number(text, 6, 2) <= 59);
}

bool Utils::validateDateFormat(const JRef<String*>& value, const JRef<String*>& format) {
    const char separator = dateSeparator(format);
    if (!separator) return false;
    std::string form = "0000-00-00";
    std::replace(form.begin(), form.end(), '-', separator);
    const std::string_view text = cText(value);
    const bool withDay = text.size() == form.size();
    if (!hasForm(text, withDay ? form : form.substr(0, 7))) return false;
    const int year = number(text, 0, 4), month = number(text, 5, 2);
    if (month < 1 || month > 12) return false;
    return !withDay || (number(text, 8, 2) >= 1 && number(text, 8, 2) <= getMonthDays(year, month));
}

JRef<String*> Utils::convertDateTimeFormat(const JRef<String*>& value, const JRef<String*>& format,
                                           const JRef<String*>& kind) {
    if (!value) return new String();
    if (names(kind, "date")) {
        const char separator = dateSeparator(format);
        return separator ? value->replace(separator == '-' ? '/' : '-', separator) : value;
    }
    if (names(format, "hh:mm:ss") && value->length() == 5) return newString(value->str() + ":00");
    // "02:30 PM" is as long, and means another time.
    const std::string_view text = cText(value);
    const bool isCut =
        names(format, "hh:mm") && text.size() == 8 && !equalsIgnoringCase(text.substr(5), " pm");
    return isCut ? value->substring(0, 5) : value;
}

JRef<String*> Utils::gettimestring() {
    return newString(stampFormatter(23).stringFromDate(NSDate::date()));
}

int64_t Utils::gettimeTimeInterval(const JRef<String*>& stamp) {
    const std::string text = cText(stamp);
    if (text.size() != 10 && text.size() != 19 && text.size() != 23) return 0;
    const std::optional<NSDate> date = stampFormatter(text.size()).dateFromString(text);
    return date ? static_cast<int64_t>(date->timeIntervalSince1970()) : 0;
}
