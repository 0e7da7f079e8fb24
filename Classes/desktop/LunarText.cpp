#include "Classes/desktop/LunarText.h"

#include <optional>

#include "platform/loop/ChineseCalendar.h"

namespace {

constexpr int FirstYear = 1921;
constexpr int MonthAdd[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334};  // days before each month

// The lunar years from 1921 to 2050 as the almanacs have them; the computed calendar is a day off in some of
// their months. A bit for each month, the first one highest, tells 30 days from 29. From bit 16 on stands the
// month that a leap month follows.
constexpr unsigned NongliData[] = {
    0x00A4B, 0x5164B, 0x006A5, 0x006D4, 0x415B5, 0x002B6, 0x00957, 0x2092F, 0x00497, 0x60C96, 0x00D4A,
    0x00EA5, 0x50DA9, 0x005AD, 0x002B6, 0x3126E, 0x0092E, 0x7192D, 0x00C95, 0x00D4A, 0x61B4A, 0x00B55,
    0x0056A, 0x4155B, 0x0025D, 0x0092D, 0x2192B, 0x00A95, 0x71695, 0x006CA, 0x00B55, 0x50AB5, 0x004DA,
    0x00A5B, 0x30A57, 0x0052B, 0x8152A, 0x00E95, 0x006AA, 0x615AA, 0x00AB5, 0x004B6, 0x414AE, 0x00A57,
    0x00526, 0x31D26, 0x00D95, 0x70B55, 0x0056A, 0x0096D, 0x5095D, 0x004AD, 0x00A4D, 0x41A4D, 0x00D25,
    0x81AA5, 0x00B54, 0x00B6A, 0x612DA, 0x0095B, 0x0049B, 0x41497, 0x00A4B, 0xA164B, 0x006A5, 0x006D4,
    0x615B4, 0x00AB6, 0x00957, 0x5092F, 0x00497, 0x0064B, 0x30D4A, 0x00EA5, 0x80D65, 0x005AC, 0x00AB6,
    0x5126D, 0x0092E, 0x00C96, 0x41A95, 0x00D4A, 0x00DA5, 0x20B55, 0x0056A, 0x7155B, 0x0025D, 0x0092D,
    0x5192B, 0x00A95, 0x00B4A, 0x416AA, 0x00AD5, 0x90AB5, 0x004BA, 0x00A5B, 0x60A57, 0x0052B, 0x00A93,
    0x40E95, 0x006AA, 0x00AD5, 0x209B5, 0x004B6, 0x614AE, 0x00A4E, 0x00D26, 0x51D26, 0x00D53, 0x005AA,
    0x30D6A, 0x0096D, 0xB095D, 0x004AD, 0x00A4D, 0x61A4B, 0x00D25, 0x00D52, 0x51B54, 0x00B5A, 0x0056D,
    0x2095B, 0x0049B, 0x71497, 0x00A4B, 0x00AA5, 0x516A5, 0x006D2, 0x00ADA, 0x30AB6,
};

constexpr const char* Stems[] = {"甲", "乙", "丙", "丁", "戊", "己", "庚", "辛", "壬", "癸"};
constexpr const char* Branches[] = {"子", "丑", "寅", "卯", "辰", "巳", "午", "未", "申", "酉", "戌", "亥"};
constexpr const char* Months[] = {"正", "二", "三", "四", "五", "六", "七", "八", "九", "十", "十一", "腊"};
constexpr const char* Numbers[] = {"一", "二", "三", "四", "五", "六", "七", "八", "九", "十"};
constexpr const char* Tens[] = {"初", "十", "廿"};

/// None for a day outside the table's years.
std::optional<LunarDate> fromTable(int year, int month, int day) {
    const int years = year - FirstYear;
    int days = years * 365 + years / 4 + day + MonthAdd[month - 1] - (month > 2 && year % 4 == 0 ? 37 : 38);
    if (days < 1) return std::nullopt;
    for (int lunarYear = FirstYear; const unsigned entry : NongliData) {
        const int months = entry >= 0xfff ? 13 : 12,
                  leap = months == 13 ? static_cast<int>(entry >> 16) + 1 : 99;
        for (int number = 1; number <= months; ++number) {
            const int length = entry >> (months - number) & 1 ? 30 : 29;
            if (days <= length)
                return LunarDate{(lunarYear - 4) % 60, number >= leap ? number - 1 : number, days,
                                 number == leap};
            days -= length;
        }
        ++lunarYear;
    }
    return std::nullopt;
}

std::string dayName(int day) {
    if (day == 20 || day == 30) return std::string(Numbers[day / 10 - 1]) + "十";
    return std::string(Tens[(day - 1) / 10]) + Numbers[(day - 1) % 10];
}

}  // namespace

std::string lunarText(int year, int month, int day) {
    const std::optional<LunarDate> known = fromTable(year, month, day);
    const LunarDate date = known ? *known : ChineseCalendar::lunarDate(year, month, day);
    return std::string("农历") + Stems[date.yearOfCycle % 10] + Branches[date.yearOfCycle % 12] + "年" +
           (date.isLeapMonth ? "闰" : "") + Months[date.month - 1] + "月" + dayName(date.day);
}
