#include "platform/loop/ChineseCalendar.h"

#include <unicode/calendar.h>

#include "platform/loop/NSDate.h"

LunarDate ChineseCalendar::lunarDate(int year, int month, int day) {
    constexpr const char* Zone = "Asia/Shanghai";
    UErrorCode status = U_ZERO_ERROR;
    const std::unique_ptr<icu::Calendar> calendar(icu::Calendar::createInstance(
        icu::TimeZone::createTimeZone(Zone), icu::Locale::createFromName("zh@calendar=chinese"), status));
    if (U_FAILURE(status)) return {};
    const NSDate noon = NSCalendar(Zone).dateFromComponents({year, month, day, 12});
    calendar->setTime(noon.timeIntervalSince1970() * 1000, status);
    const auto get = [&](UCalendarDateFields field) { return calendar->get(field, status); };
    const LunarDate date{get(UCAL_YEAR) - 1, get(UCAL_MONTH) + 1, get(UCAL_DATE),
                         get(UCAL_IS_LEAP_MONTH) != 0};
    return U_FAILURE(status) ? LunarDate() : date;
}
