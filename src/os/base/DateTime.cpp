#include "os/base/DateTime.h"

#include <cstdio>

DateTime::DateTime() {
    getNow();
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, int) {
    set({year, month, day, hour, minute, second});
}

void DateTime::set(int64_t seconds) {
    seconds_ = seconds;
    fields_ = NSCalendar().components(NSDate(static_cast<double>(seconds)));
}

void DateTime::set(const NSDateComponents& fields) {
    set(static_cast<int64_t>(NSCalendar().dateFromComponents(fields).timeIntervalSince1970()));
}

int64_t DateTime::getCurrentTimeSeconds() {
    return static_cast<int64_t>(NSDate::date().timeIntervalSince1970());
}

void DateTime::getNow() {
    set(getCurrentTimeSeconds());
}

void DateTime::addSeconds(int64_t seconds) {
    set(seconds_ + seconds);
}

void DateTime::parseDateTime(const JRef<String*>& text) {
    NSDateComponents read{0, 0, 0, 0, 0, 0};
    std::sscanf(cText(text), "%d-%d-%d %d:%d:%d", &read.year, &read.month, &read.day, &read.hour,
                &read.minute, &read.second);
    set(read);
}

void DateTime::parseDate(const JRef<String*>& text) {
    NSDateComponents read{0, 0, 0, 0, 0, 0};
    std::sscanf(cText(text), "%d-%d-%d", &read.year, &read.month, &read.day);
    set(read);
}

void DateTime::parseTime(const JRef<String*>& text) {
    const DateTime today;
    NSDateComponents read{today.getYear(), today.getMonth(), today.getDay(), 0, 0, 0};
    std::sscanf(cText(text), "%d:%d:%d", &read.hour, &read.minute, &read.second);
    set(read);
}

JRef<String*> DateTime::toString(const char* format) const {
    char text[200];
    std::snprintf(text, sizeof text, format, getYear(), getMonth(), getDay(), getHour(), getMinute(),
                  getSecond());
    return new String(text);
}

JRef<String*> DateTime::toTimeString() const {
    char text[40];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", getHour(), getMinute(), getSecond());
    return new String(text);
}
