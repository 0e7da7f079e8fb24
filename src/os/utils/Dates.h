// Dates and times as the inputs of pages show them, and the time stamps that the engine stores.
#pragma once

#include <cstdint>

#include "os/base/JRef.h"
#include "os/base/String.h"

namespace Utils {

int getMonthDays(int year, int month);

/// How long something is kept, as people type it: 3 when it is no number.
int daysToKeep(const JRef<String*>& days);

/// Formats of inputs, in any letter case: "hh:mm:ss", "hh:mm"; "YYYY-MM-DD", "YYYY-MM", "YYYY/MM/DD",
/// "YYYY/MM". A date with or without its day passes under either length.
bool validateTimeFormat(const JRef<String*>& value, const JRef<String*>& format);
bool validateDateFormat(const JRef<String*>& value, const JRef<String*>& format);
/// The value in another format of its kind ("date", else a time); unchanged when it doesn't fit.
JRef<String*> convertDateTimeFormat(const JRef<String*>& value, const JRef<String*>& format,
                                    const JRef<String*>& kind);

/// The present local time: "2013-05-06 08:07:06:123".
JRef<String*> gettimestring();
/// Seconds since 1970 of such a stamp, with or without milliseconds, or of a date alone; 0 when it is none.
int64_t gettimeTimeInterval(const JRef<String*>& stamp);

}  // namespace Utils
