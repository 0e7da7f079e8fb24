#include "html/js/data/JSDateValue.h"

#include <cmath>

#include "html/js/engine/ScriptErrors.h"
#include "platform/loop/NSDate.h"

namespace {

void noteUnreadable() {
    noteScriptFault("Date reads only texts such as \"2024-06-01 12:30:00\", \"2024-06-01\" and \"12:30:00\"");
}

/// Texts of 8, 10 and 19 bytes are a time, a date, or both; anything else is the present.
DateTime read(ScriptArgument value) {
    DateTime date;
    std::string text = value.isString() ? value.text()->str() : "";
    const auto has = [&text](size_t place, char mark) {
        return text[place] == mark && text[place + 3] == mark;
    };
    if (text.size() == 8 && has(2, ':')) {
        date.parseTime(newString(text));
    } else if (text.size() == 10 && has(4, '-')) {
        date.parseDate(newString(text));
    } else if (text.size() == 19 && has(4, '-') && has(13, ':')) {
        text[10] = ' ';  // programs write a "T" there
        date.parseDateTime(newString(text));
    } else {
        noteUnreadable();
    }
    return date;
}

/// The value cut to an int; false, and the number unchanged, when it is no number.
bool cut(ScriptArgument value, int& number) {
    double converted = 0;
    if (!value.toNumber(converted) || std::isnan(converted)) return false;
    number = static_cast<int>(std::clamp(converted, -2147483648.0, 2147483647.0));
    return true;
}

// ---- setters

struct Fields {
    int year, month, day, hour, minute, second;
    explicit Fields(const DateTime& date)
        : year(date.getYear()),
          month(date.getMonth()),
          day(date.getDay()),
          hour(date.getHour()),
          minute(date.getMinute()),
          second(date.getSecond()) {}
};

/// Scripts count months from 0; what lies outside the year becomes its first or last one.
bool setMonthField(Fields& fields, ScriptArgument value) {
    int month = 0;
    if (!cut(value, month)) return false;
    fields.month = std::clamp(month, 0, 11) + 1;
    return true;
}

/// Takes up to so many arguments into the fields in their order. With an argument too many, or one that is no
/// number, the date stays as it is.
template <int atMost, int Fields::*... members>
void setFields(JSDateValue& value, ScriptCall& call) {
    if (call.count() < 1 || call.count() > atMost) return;
    Fields fields(value.date);
    int index = 0;
    const auto take = [&](int Fields::*member) {
        const int i = index++;
        if (i >= call.count()) return true;
        return member == &Fields::month ? setMonthField(fields, call[i]) : cut(call[i], fields.*member);
    };
    if (!(take(members) && ...)) return;
    value.date = DateTime(fields.year, fields.month, fields.day, fields.hour, fields.minute, fields.second);
}
constexpr auto setYear = setFields<3, &Fields::year, &Fields::month, &Fields::day>;
constexpr auto setMonth = setFields<2, &Fields::month, &Fields::day>;
constexpr auto setDay = setFields<1, &Fields::day>;
constexpr auto setHours = setFields<4, &Fields::hour, &Fields::minute, &Fields::second>;
constexpr auto setMinutes = setFields<3, &Fields::minute, &Fields::second>;
constexpr auto setSeconds = setFields<2, &Fields::second>;

void setTime(JSDateValue& value, ScriptCall& call) {
    double milliseconds = 0;
    if (call.count() != 1 || !call[0].toNumber(milliseconds) || std::isnan(milliseconds)) return;
    value.date = DateTime(1970, 1, 1, 8, 0, 0);
    constexpr double Farthest = 8.64e15;  // the range of the language's own dates
    value.date.addSeconds(static_cast<int64_t>(std::clamp(milliseconds, -Farthest, Farthest) / 1000));
}

// ---- getters

template <int (DateTime::*getter)() const>
int field(JSDateValue& value) {
    return (value.date.*getter)();
}
constexpr auto year = field<&DateTime::getYear>;
constexpr auto day = field<&DateTime::getDay>;
constexpr auto dayOfWeek = field<&DateTime::getDayOfWeek>;
constexpr auto hour = field<&DateTime::getHour>;
constexpr auto minute = field<&DateTime::getMinute>;
constexpr auto second = field<&DateTime::getSecond>;
int month(JSDateValue& value) {
    return value.date.getMonth() - 1;
}
int none(JSDateValue&) {
    return 0;
}
void nothing(JSDateValue&) {}

void noNumber(JSDateValue&) {
    noteScriptFault(
        "A Date is no number: compare and subtract its getTime(), and add its toString() to a text");
}

JRef<String*> dateAndTime(JSDateValue& value) {
    return value.date.toString();
}
JRef<String*> dateAlone(JSDateValue& value) {
    return value.date.toDateString();
}
JRef<String*> timeAlone(JSDateValue& value) {
    return value.date.toTimeString();
}

// ---- static functions

/// Seconds, and months from 1: unlike everything else here.
ScriptValue utc(ScriptCall& call) {
    const auto seconds = [](const DateTime& date) { return static_cast<uint32_t>(date.getSeconds()); };
    if (call.count() <= 1) return seconds(read(call[0]));
    if (call.count() != 3 && call.count() != 6 && call.count() != 7) return {};
    int fields[6] = {};
    for (int i = 0; i < std::min(call.count(), 6); i++) {
        if (!call[i].toInt32(fields[i])) return {};
    }
    return seconds(DateTime(fields[0], fields[1], fields[2], fields[3], fields[4], fields[5]));
}

double presentMilliseconds() {
    return std::floor(NSDate::date().timeIntervalSince1970() * 1000);
}

double parse(ScriptCall& call) {
    if (call.count() != 1 || !call[0].isString()) return presentMilliseconds();
    std::string text = call[0].text()->str();
    if (text.size() > 10 && text[10] == 'T') text[10] = ' ';  // as new Date reads it
    std::string pattern = text.find('-') == 4    ? "yyyy-MM-dd"
                          : text.rfind('-') == 5 ? "MM-dd-yyyy"
                                                 : "MM-yyyy-dd";
    switch (text.size()) {
        case 8:
            pattern = "hh:mm:ss";
            break;
        case 10:
            break;
        case 16:
            pattern += " hh:mm";
            break;
        case 19:
            pattern += " hh:mm:ss";
            break;
        default:
            noteUnreadable();
            return presentMilliseconds();
    }
    const auto date = NSDateFormatter(pattern).dateFromString(text);
    if (!date) noteUnreadable();
    return date ? std::floor(date->timeIntervalSince1970() * 1000) : 0;
}

}  // namespace

const ScriptClass JSDateValue::dateClass_{
    .name = "Date",
    .construct =
        [](ScriptCall& call) {
            if (call.count() > 1) noteUnreadable();
            return new JSDateValue(call.count() == 1 ? read(call[0]) : DateTime());
        },
    .constructorArguments =
        "(text?) or (year, month, day, hours, minutes, seconds, milliseconds) // new Date('2024-06-01 "
        "12:30:00'). Anything but such a text, its first or its last half gives the present, numbers too: "
        "for a later day take setDate(getDate() + 28)",
    .methods =
        {
            {"getTime() -> number // milliseconds",
             [](JSDateValue& value) { return value.date.getSeconds() * 1000; }},
            {"getTimezoneOffset() -> 480", [](JSDateValue&) { return 480; }},
            {"getYear|getUTCFullYear|getFullYear() -> number // all digits", year},
            {"getUTCMonth|getMonth() -> number // from 0", month},
            {"getUTCDate|getDate() -> number", day},
            {"getUTCDay|getDay() -> number // of the week, Sunday is 0", dayOfWeek},
            {"getUTCHours|getHours() -> number", hour},
            {"getUTCMinutes|getMinutes() -> number", minute},
            {"getUTCSeconds|getSeconds() -> number", second},
            {"getUTCMilliseconds|getMilliseconds() -> 0", none},
            {"setTime(milliseconds) // right only in China's time zone: take setDate", setTime},
            {"setYear|setUTCFullYear|setFullYear(year, month?, day?)", setYear},
            {"setUTCMonth|setMonth(month, day?) // from 0 to 11: for the next month call setDate(32), then "
             "setDate(1)",
             setMonth},
            {"setUTCDate|setDate(day)", setDay},
            {"setUTCHours|setHours(hours, minutes?, seconds?, milliseconds?)", setHours},
            {"setUTCMinutes|setMinutes(minutes, seconds?, milliseconds?)", setMinutes},
            {"setUTCSeconds|setSeconds(seconds, milliseconds?)", setSeconds},
            {"setUTCMilliseconds|setMilliseconds(ignored...) // has no effect", nothing},
            {"toUTCString|toLocaleString|Date|toString() -> text // '2024-06-01 12:30:00'", dateAndTime},
            {"toLocaleDateString|toDateString() -> text // '2024-06-01'", dateAlone},
            {"toLocaleTimeString|toTimeString() -> text // '12:30:00'", timeAlone},
            {"toLocaleFormat(ignored...) // gives nothing", nothing},
            {"valueOf() // gives nothing", noNumber},
        },
    .statics =
        {{"UTC(year, month, day, hours?, minutes?, seconds?, milliseconds?) -> number // seconds, from 1970 "
          "on: before that take getTime(); the months count from 1. With hours it needs the seconds, too",
          utc},
         {"parse(text) -> number // milliseconds", parse},
         {"now() -> number // milliseconds", [](ScriptCall&) { return presentMilliseconds(); }}},
};
