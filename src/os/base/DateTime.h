// A moment of local time, to the second: time stamps of files, rows and requests, and dates of pages.
#pragma once

#include <cstdint>

#include "os/base/JRef.h"
#include "os/base/String.h"
#include "platform/loop/NSDate.h"

class DateTime {
  public:
    /// The present.
    DateTime();
    /// Month 1 to 12. Fields beyond their range carry over: the 30th of February is the 1st or 2nd of March.
    DateTime(int year, int month, int day, int hour, int minute, int second, int ignoredMillisecond = 0);
    virtual ~DateTime() = default;

    void getNow();
    void addSeconds(int64_t seconds);
    /// "2013-05-06 08:07:06"; numbers that the text doesn't give are 0.
    void parseDateTime(const JRef<String*>& text);
    /// "2013-05-06", at midnight.
    void parseDate(const JRef<String*>& text);
    /// "08:07:06", today.
    void parseTime(const JRef<String*>& text);

    int getYear() const { return fields_.year; }
    int getMonth() const { return fields_.month; }
    int getDay() const { return fields_.day; }
    /// 0 is Sunday.
    int getDayOfWeek() const { return fields_.weekday - 1; }
    int getHour() const { return fields_.hour; }
    int getMinute() const { return fields_.minute; }
    int getSecond() const { return fields_.second; }
    int getMillisecond() const { return 0; }
    /// Since 1970-01-01 00:00 UTC.
    int64_t getSeconds() const { return seconds_; }
    int64_t toFileTime() const { return seconds_; }
    static int64_t getCurrentTimeSeconds();

    /// A printf pattern that takes year, month, day, hour, minute and second in this order.
    JRef<String*> toString(const char* format = "%04d-%02d-%02d %02d:%02d:%02d") const;
    JRef<String*> toDateString() const { return toString("%04d-%02d-%02d"); }
    JRef<String*> toTimeString() const;

  private:
    void set(int64_t seconds);
    void set(const NSDateComponents& fields);
    int64_t seconds_ = 0;
    NSDateComponents fields_;
};
