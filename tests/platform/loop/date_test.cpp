#include <gtest/gtest.h>
#include <cstdlib>
#include <ctime>

#include "platform/loop/NSDate.h"

namespace {

/// While it lives the machine is in another time zone.
class Journey {
  public:
    explicit Journey(const char* zone) { setenv("TZ", zone, 1); }
    ~Journey() { setenv("TZ", home_.c_str(), 1); }

  private:
    const std::string home_ = std::getenv("TZ");
};

}  // namespace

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
        const auto start = [&] {
            const auto date = days.dateFromString(row.day);
            return date ? times.stringFromDate(*date) : "none";
        };
        {
            const Journey journey(row.zone);
            EXPECT_EQ(start(), row.start) << "The machine is in " << row.zone;
        }
        days.setTimeZone(row.zone);
        times.setTimeZone(row.zone);
        EXPECT_EQ(start(), row.start) << row.zone;
    }
}

TEST(NSDateFormatter, FollowsTheMachineIntoAnotherZone) {
    const auto hour = [](const char* text) {
        return NSDateFormatter("HH:mm").stringFromDate(
            *NSDateFormatter("yyyy-MM-dd HH:mm Z").dateFromString(text));
    };
    EXPECT_EQ(hour("1970-01-01 00:00 +0000"), "08:00");
    const struct {
        const char *zone, *moment, *hour;
    } cases[] = {{"Europe/Lisbon", "1970-01-01 00:00 +0000", "01:00"},
                 // Countries that have changed their rules in the last years.
                 {"Asia/Almaty", "2024-01-15 12:00 +0000", "18:00"},
                 {"Asia/Almaty", "2026-01-15 12:00 +0000", "17:00"},
                 {"Africa/Cairo", "2026-01-15 12:00 +0000", "14:00"},
                 {"Africa/Cairo", "2026-07-15 12:00 +0000", "15:00"},
                 {"America/Mexico_City", "2026-07-15 12:00 +0000", "06:00"}};
    for (const auto& row : cases) {
        const Journey journey(row.zone);
        EXPECT_EQ(hour(row.moment), row.hour) << row.zone << " " << row.moment;
    }
    EXPECT_EQ(hour("1970-01-01 00:00 +0000"), "08:00");
}

TEST(NSDateFormatter, WebPagesHaveTheSameTime) {
    const NSDate now(static_cast<double>(std::time(nullptr)));
    for (const char* place : {"Asia/Almaty", "Asia/Shanghai", "America/New_York"}) {
        const Journey journey(place);
        NSDateFormatter ofPages("dd HH"), ours("dd HH");
        ofPages.setTimeZone(nameMachineZone());
        EXPECT_EQ(ofPages.stringFromDate(now), ours.stringFromDate(now)) << place;
    }
    EXPECT_EQ(nameMachineZone(), "Asia/Shanghai");
}

// Pages keep times as the fields of the clock on the wall.
TEST(NSCalendar, FindsTheMomentOfATimeOnTheWall) {
    const struct {
        const char* zone;
        NSDateComponents wall;
        const char* moment;
    } cases[] = {{"Africa/Cairo", {2026, 7, 1}, "2026-06-30 21:00"},
                 {"Europe/Berlin", {2026, 3, 29, 1, 59, 59}, "2026-03-29 00:59"},
                 {"Europe/Berlin", {2026, 3, 29, 2, 30}, "2026-03-29 01:30"},  // left out
                 {"Europe/Berlin", {2026, 3, 29, 3}, "2026-03-29 01:00"},
                 {"Europe/Berlin", {2026, 10, 25, 1, 59}, "2026-10-24 23:59"},
                 {"Europe/Berlin", {2026, 10, 25, 2, 30}, "2026-10-25 01:30"},  // comes twice
                 {"Europe/Berlin", {2026, 10, 25, 3}, "2026-10-25 02:00"},
                 {"Pacific/Apia", {2011, 12, 29, 23, 59}, "2011-12-30 09:59"},
                 {"Pacific/Apia", {2011, 12, 31}, "2011-12-30 10:00"}};
    NSDateFormatter moments("yyyy-MM-dd HH:mm");
    moments.setTimeZone("GMT");
    for (const auto& row : cases) {
        const Journey journey(row.zone);
        for (const char* zone : {"", row.zone}) {
            if (row.zone == cases[0].zone && *zone) continue;  // the library's own rules may be older
            EXPECT_EQ(moments.stringFromDate(NSCalendar(zone).dateFromComponents(row.wall)), row.moment)
                << row.zone << " " << zone;
        }
    }
}

TEST(NSCalendar, GivesFields) {
    const NSCalendar calendar("Asia/Shanghai");
    const NSDate newYear = calendar.dateFromComponents({2014, 1, 1});
    EXPECT_EQ(newYear.timeIntervalSince1970(), 1388505600);
    const NSDateComponents fields = calendar.components(newYear.dateByAddingTimeInterval(-1));
    EXPECT_EQ(fields.year, 2013);
    EXPECT_EQ(fields.month, 12);
    EXPECT_EQ(fields.day, 31);
    EXPECT_EQ(fields.hour, 23);
    EXPECT_EQ(fields.weekday, 3);  // a Tuesday
}
