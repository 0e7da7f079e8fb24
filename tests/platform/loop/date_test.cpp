#include <gtest/gtest.h>
#include <cstdlib>

#include "platform/loop/NSDate.h"

// In week-based years the last days of December belong to the next year; nobody who writes "YYYY" means that.
TEST(NSDateFormatter, PatternsMeanWhatTheirWritersMeanAroundNewYear) {
    const NSDate newYearsEve(1388505599.123);  // 2013-12-31 23:59:59.123 in Shanghai
    const struct {
        const char *pattern, *locale, *text;
    } cases[] = {
        {"YYYY-MM-dd HH:mm:ss:SSS", "", "2013-12-31 23:59:59:123"},
        {"yyyy-MM-dd hh:mm:ss", "en_US", "2013-12-31 23:59:59"},
        {"hh:mm a", "en_US", "11:59 PM"},
        {"MMM d, yyyy 'at' H", "en_US", "Dec 31, 2013 at 23"},
        {"EEEE", "zh_CN", "星期二"},
        {"yyyy-MM-dd HH:mm", "ar_EG", "2013-12-31 23:59"},
        {"yyyy-MM-dd HH:mm", "fa_IR", "2013-12-31 23:59"},
        {"", "", ""},
    };
    for (const auto& row : cases) {
        NSDateFormatter formatter(row.pattern);
        formatter.setLocale(row.locale);
        formatter.setTimeZone("Asia/Shanghai");
        EXPECT_EQ(formatter.stringFromDate(newYearsEve), row.text) << row.pattern;
    }
}

TEST(NSDateFormatter, ReadsOnlyWhatFitsThePattern) {
    const struct {
        const char *pattern, *text;
        double since1970;  // -1: can't be read
    } cases[] = {
        {"yyyy-MM-dd HH:mm:ss:SSS", "2014-01-01 00:00:00:500", 1388505600.5},
        {"YYYY-MM-dd hh:mm", "2013-12-31 15:30", 1388475000},
        {"yyyy-MM-dd", "2014-01-01", 1388505600},
        {"yyyy-MM-dd", "2014-1-1", 1388505600},
        {"yyyy-MM-dd", "2014-02-30", -1},
        {"yyyy-MM-dd", "2014/01/01", -1},
        {"yyyy-MM-dd", "2014-01-01 12:00", -1},
        {"yyyy-MM-dd", "tomorrow", -1},
        {"", "2014-01-01", -1},
    };
    for (const auto& row : cases) {
        NSDateFormatter formatter(row.pattern);
        formatter.setTimeZone("Asia/Shanghai");
        EXPECT_DOUBLE_EQ(formatter.dateFromString(row.text).value_or(NSDate(-1)).timeIntervalSince1970(),
                         row.since1970)
            << row.text;
    }
}

TEST(NSDateFormatter, ADayBeginsWithItsFirstMoment) {
    const struct {
        const char *zone, *day, *start;
    } cases[] = {{"Asia/Shanghai", "1949-05-01", "1949-05-01 01:00"},
                 {"America/Sao_Paulo", "2018-11-04", "2018-11-04 01:00"},
                 {"Europe/Berlin", "2024-03-31", "2024-03-31 00:00"},
                 {"Pacific/Apia", "2011-12-30", "2011-12-31 00:00"}};
    for (const auto& row : cases) {
        NSDateFormatter days("yyyy-MM-dd"), times("yyyy-MM-dd HH:mm");
        days.setTimeZone(row.zone);
        times.setTimeZone(row.zone);
        const auto date = days.dateFromString(row.day);
        EXPECT_EQ(date ? times.stringFromDate(*date) : "none", row.start) << row.zone;
    }
}

TEST(NSDateFormatter, FollowsTheMachineIntoAnotherZone) {
    const std::string home = std::getenv("TZ");
    const NSDateFormatter before("HH:mm");
    EXPECT_EQ(before.stringFromDate(NSDate(0)), "08:00");
    setenv("TZ", "Europe/Lisbon", 1);
    const std::string there = NSDateFormatter("HH:mm").stringFromDate(NSDate(0));
    setenv("TZ", home.c_str(), 1);
    EXPECT_EQ(there, "01:00");
    EXPECT_EQ(NSDateFormatter("HH:mm").stringFromDate(NSDate(0)), "08:00");
}

TEST(NSCalendar, GivesFieldsAndCountsDays) {
    const NSCalendar calendar("Asia/Shanghai");
    const NSDate newYear = calendar.dateFromComponents({2014, 1, 1});
    EXPECT_EQ(newYear.timeIntervalSince1970(), 1388505600);
    const NSDateComponents fields = calendar.components(newYear.dateByAddingTimeInterval(-1));
    EXPECT_EQ(fields.year, 2013);
    EXPECT_EQ(fields.month, 12);
    EXPECT_EQ(fields.day, 31);
    EXPECT_EQ(fields.hour, 23);
    EXPECT_EQ(fields.weekday, 3);  // a Tuesday
    EXPECT_EQ(calendar.daysBetween(newYear, calendar.dateFromComponents({2014, 3, 1, 12})), 59);
    EXPECT_EQ(calendar.daysBetween(newYear, newYear.dateByAddingTimeInterval(-86400)), -1);
}
