#include "platform/loop/NSDate.h"

#include <unicode/gregocal.h>
#include <unicode/simpletz.h>
#include <unicode/smpdtfmt.h>
#include <unicode/tztrans.h>

#include <cmath>
#include <ctime>

#include "platform/device/DeviceRecord.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr double Day = 86'400'000;

/// The machine's own time zone. The system answers for it: its rules are renewed when a country changes them,
/// those of the library are as old as itself.
class MachineZone : public icu::SimpleTimeZone {
  public:
    MachineZone() : SimpleTimeZone(0, "machine") { tzset(); }  // the machine may be on a journey
    MachineZone* clone() const override { return new MachineZone(*this); }

    using SimpleTimeZone::getOffset;
    void getOffset(UDate date, UBool isOnWall, int32_t& offset, int32_t& summer, UErrorCode&) const override {
        offset = isOnWall ? offsetOnWall(date) : offsetAt(date);
        summer = 0;
    }
    void getOffsetFromLocal(UDate onWall, UTimeZoneLocalOption, UTimeZoneLocalOption, int32_t& offset,
                            int32_t& summer, UErrorCode&) const override {
        offset = offsetOnWall(onWall);
        summer = 0;
    }
    /// Asked for times that a change of clocks has left out: it was less than a day before.
    UBool getPreviousTransition(UDate date, UBool, icu::TimeZoneTransition& change) const override {
        double before = std::floor(date / 1000) - Day / 1000, after = std::floor(date / 1000);
        while (after - before > 1) {
            const double middle = std::floor((before + after) / 2);
            (offsetAt(middle * 1000) == offsetAt(date) ? after : before) = middle;
        }
        change.setTime(after * 1000);
        return true;
    }

    static int32_t offsetAt(UDate date) {
        const time_t seconds = std::llround(std::floor(date / 1000));
        tm fields{};
        localtime_r(&seconds, &fields);
        return static_cast<int32_t>(fields.tm_gmtoff * 1000);
    }

  private:
    /// Of two moments with the same time on the wall the later one. One that is left out counts as before.
    static int32_t offsetOnWall(UDate date) {
        const int32_t after = offsetAt(date + Day);
        return offsetAt(date - after) == after ? after : offsetAt(date - Day);
    }
};

std::unique_ptr<icu::TimeZone> timeZone(const std::string& name) {
    const std::string& zone = name.empty() ? DeviceRecord::current().timeZone : name;
    if (zone.empty()) return std::make_unique<MachineZone>();
    return std::unique_ptr<icu::TimeZone>(icu::TimeZone::createTimeZone(icu::UnicodeString::fromUTF8(zone)));
}

icu::Locale locale(const std::string& name) {
    return icu::Locale::createFromName((name.empty() ? DeviceRecord::current().locale() : name).c_str());
}

/// The pattern as its writer means it: "Y" is no week-based year, and "h" without "a" counts to 23.
std::string meant(const std::string& pattern) {
    bool quoted = false, halfDays = false;
    for (const char c : pattern) {
        if (c == '\'') quoted = !quoted;
        if (c == 'a' && !quoted) halfDays = true;
    }
    std::string result = pattern;
    quoted = false;
    for (char& c : result) {
        if (c == '\'') quoted = !quoted;
        if (quoted) continue;
        if (c == 'Y') c = 'y';
        if (c == 'h' && !halfDays) c = 'H';
    }
    return result;
}

icu::GregorianCalendar calendar(const std::string& zone) {
    // Scripts compare thousands of dates, and a copy costs next to nothing.
    static const icu::GregorianCalendar& first = *[] {
        UErrorCode status = U_ZERO_ERROR;
        auto* made = new icu::GregorianCalendar(icu::Locale::getEnglish(), status);
        // The same rules for all dates, also those before the calendar's reform.
        made->setGregorianChange(-std::numeric_limits<double>::max(), status);
        return made;
    }();
    icu::GregorianCalendar calendar(first);
    calendar.adoptTimeZone(timeZone(zone).release());
    return calendar;
}

}  // namespace

std::string nameMachineZone() {
    constexpr int32_t Hour = 3'600'000;
    const UDate now = icu::Calendar::getNow();
    const int32_t offset = MachineZone().offsetAt(now);
    std::unique_ptr<icu::TimeZone> zone(icu::TimeZone::detectHostTimeZone());
    int32_t winter = 0, summer = 0;
    UErrorCode status = U_ZERO_ERROR;
    zone->getOffset(now, false, winter, summer, status);
    if (winter + summer != offset && offset % Hour == 0) {
        // These names count to the west.
        const std::string other =
            (offset < 0 ? "Etc/GMT+" : "Etc/GMT-") + std::to_string(std::abs(offset / Hour));
        zone.reset(icu::TimeZone::createTimeZone(icu::UnicodeString::fromUTF8(other)));
    }
    icu::UnicodeString id;
    std::string name;
    zone->getID(id).toUTF8String(name);
    icu::TimeZone::adoptDefault(zone.release());
    return name;
}

NSDate NSDate::date() {
    return NSDate(RunLoop::main().date());
}

struct NSDateFormatter::Private {
    std::string pattern, locale, zone;
    NSDateFormatterStyle dateStyle = NSDateFormatterNoStyle, timeStyle = NSDateFormatterNoStyle;
    std::unique_ptr<icu::DateFormat> format;  // made at the first use after a change

    icu::DateFormat* get() {
        if (format) return format.get();
        icu::Locale where = ::locale(locale);
        UErrorCode status = U_ZERO_ERROR;
        if (!pattern.empty()) {
            // Fields, files and servers know only these digits, in every language.
            where.setKeywordValue("numbers", "latn", status);
            format = std::make_unique<icu::SimpleDateFormat>(icu::UnicodeString::fromUTF8(meant(pattern)),
                                                             where, status);
        } else if (dateStyle || timeStyle) {
            const auto style = [](NSDateFormatterStyle wanted) {
                return wanted == NSDateFormatterNoStyle      ? icu::DateFormat::kNone
                       : wanted == NSDateFormatterShortStyle ? icu::DateFormat::kShort
                                                             : icu::DateFormat::kMedium;
            };
            format.reset(icu::DateFormat::createDateTimeInstance(style(dateStyle), style(timeStyle), where));
        }
        if (U_FAILURE(status)) format.reset();
        if (!format) return nullptr;
        format->adoptCalendar(calendar(zone).clone());
        // Each mark of the pattern must be there; "2014-1-1" may leave out its zeros.
        format->setBooleanAttribute(UDAT_PARSE_PARTIAL_LITERAL_MATCH, false, status);
        format->setBooleanAttribute(UDAT_PARSE_MULTIPLE_PATTERNS_FOR_MATCH, false, status);
        return format.get();
    }
};

NSDateFormatter::NSDateFormatter() : d_(std::make_unique<Private>()) {}
NSDateFormatter::~NSDateFormatter() = default;
NSDateFormatter::NSDateFormatter(NSDateFormatter&&) noexcept = default;
NSDateFormatter& NSDateFormatter::operator=(NSDateFormatter&&) noexcept = default;

void NSDateFormatter::setDateFormat(const std::string& pattern) {
    d_->pattern = pattern;
    d_->format.reset();
}
void NSDateFormatter::setLocale(const std::string& locale) {
    d_->locale = locale;
    d_->format.reset();
}
void NSDateFormatter::setTimeZone(const std::string& zone) {
    d_->zone = zone;
    d_->format.reset();
}
void NSDateFormatter::setDateStyle(NSDateFormatterStyle style) {
    d_->dateStyle = style;
    d_->format.reset();
}
void NSDateFormatter::setTimeStyle(NSDateFormatterStyle style) {
    d_->timeStyle = style;
    d_->format.reset();
}

std::string NSDateFormatter::stringFromDate(NSDate date) const {
    icu::DateFormat* format = d_->get();
    if (!format) return {};
    icu::UnicodeString text;
    // Rounded first: a date in seconds lies a hair below its milliseconds, and the hair must not cost one.
    format->format(std::round(date.timeIntervalSince1970() * 1000), text);
    std::string result;
    return text.toUTF8String(result);
}

std::optional<NSDate> NSDateFormatter::dateFromString(const std::string& text) const {
    icu::DateFormat* format = d_->get();
    if (!format) return std::nullopt;
    const auto wide = icu::UnicodeString::fromUTF8(text);
    icu::ParsePosition position;
    icu::GregorianCalendar fields = calendar(d_->zone);
    fields.clear();
    format->parse(wide, fields, position);
    UErrorCode status = U_ZERO_ERROR;
    // There is no 30th of February. But where summer time begins at midnight a day has no midnight either, so
    // the fields are checked where no hour is missing.
    icu::GregorianCalendar check = fields;
    check.setTimeZone(*icu::TimeZone::getGMT());
    check.setLenient(false);
    check.getTime(status);
    fields.setSkippedWallTimeOption(UCAL_WALLTIME_NEXT_VALID);
    const UDate date = fields.getTime(status);
    if (U_FAILURE(status) || position.getErrorIndex() >= 0 || position.getIndex() == 0 ||
        position.getIndex() < wide.length())
        return std::nullopt;
    return NSDate(date / 1000);
}

NSDateComponents NSCalendar::components(NSDate date) const {
    UErrorCode status = U_ZERO_ERROR;
    icu::GregorianCalendar fields = calendar(zone_);
    fields.setTime(std::round(date.timeIntervalSince1970() * 1000), status);
    const auto get = [&](UCalendarDateFields field) { return fields.get(field, status); };
    return {get(UCAL_EXTENDED_YEAR), get(UCAL_MONTH) + 1, get(UCAL_DATE),       get(UCAL_HOUR_OF_DAY),
            get(UCAL_MINUTE),        get(UCAL_SECOND),    get(UCAL_DAY_OF_WEEK)};
}

NSDate NSCalendar::dateFromComponents(const NSDateComponents& fields) const {
    constexpr int MostMonths = 12'000'000;  // scripts pass any number
    UErrorCode status = U_ZERO_ERROR;
    icu::GregorianCalendar date = calendar(zone_);
    date.clear();
    date.set(UCAL_EXTENDED_YEAR, fields.year);
    date.set(UCAL_MONTH, std::clamp(fields.month, -MostMonths, MostMonths) - 1);
    date.set(UCAL_DATE, fields.day);
    date.set(UCAL_HOUR_OF_DAY, fields.hour);
    date.set(UCAL_MINUTE, fields.minute);
    date.set(UCAL_SECOND, fields.second);
    return NSDate(date.getTime(status) / 1000);
}
