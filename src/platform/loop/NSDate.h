// Points in time, dates as texts by Unicode patterns, and calendar fields. The present comes from the run
// loop's clock, so that tests can set it; time zone and language come from the device.
#pragma once

#include <compare>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

/// A point in time, in seconds since 1970-01-01 00:00 UTC. A plain value.
class NSDate {
  public:
    NSDate() = default;
    explicit NSDate(double since1970) : since1970_(since1970) {}
    /// The present, by the run loop's clock.
    static NSDate date();

    double timeIntervalSince1970() const { return since1970_; }
    double timeIntervalSinceDate(NSDate other) const { return since1970_ - other.since1970_; }
    double timeIntervalSinceNow() const { return timeIntervalSinceDate(date()); }
    NSDate dateByAddingTimeInterval(double seconds) const { return NSDate(since1970_ + seconds); }
    auto operator<=>(const NSDate&) const = default;

  private:
    double since1970_ = 0;
};

enum NSDateFormatterStyle {
    NSDateFormatterNoStyle = 0,
    NSDateFormatterShortStyle = 1,
    NSDateFormatterMediumStyle = 2
};

class NSDateFormatter {
  public:
    /// Device's language and time zone, no pattern, no styles.
    NSDateFormatter();
    explicit NSDateFormatter(const std::string& pattern) : NSDateFormatter() { setDateFormat(pattern); }
    ~NSDateFormatter();
    NSDateFormatter(NSDateFormatter&&) noexcept;
    NSDateFormatter& operator=(NSDateFormatter&&) noexcept;

    /// A Unicode pattern. "YYYY" means the calendar year, and "hh" without a half-day mark 24 hours: that is
    /// what those who write such patterns mean.
    void setDateFormat(const std::string& pattern);
    /// Such as "en_US" or "zh_CN"; empty is the device's.
    void setLocale(const std::string& locale);
    /// Such as "Asia/Shanghai" or "GMT"; empty is the device's.
    void setTimeZone(const std::string& zone);
    /// Used where no pattern is set.
    void setDateStyle(NSDateFormatterStyle style);
    void setTimeStyle(NSDateFormatterStyle style);

    std::string stringFromDate(NSDate date) const;
    /// None for a text that does not fit the pattern, and without a pattern or style.
    std::optional<NSDate> dateFromString(const std::string& text) const;

  private:
    struct Private;
    std::unique_ptr<Private> d_;
};

/// Fields of a date in the Gregorian calendar.
struct NSDateComponents {
    int year = 1970;
    int month = 1;  // 1 is January
    int day = 1;
    int hour = 0;
    int minute = 0;
    int second = 0;
    int weekday = 0;  // 1 is Sunday; not read when a date is made
};

class NSCalendar {
  public:
    /// The Gregorian calendar in a time zone; empty is the device's.
    explicit NSCalendar(const std::string& zone = {}) : zone_(zone) {}
    NSDateComponents components(NSDate date) const;
    /// Fields beyond their range carry over: the 32nd of January is the 1st of February.
    NSDate dateFromComponents(const NSDateComponents& fields) const;

  private:
    std::string zone_;
};

/// Sets the zone of the library from which web pages take the time, and answers its name. Where the library's
/// rules for the machine's own zone are too old, it is another one that has the same time now.
std::string nameMachineZone();
