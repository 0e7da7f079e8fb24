// Days in the Chinese lunar calendar, as astronomy gives them.
#pragma once

struct LunarDate {
    int yearOfCycle = 0;  // 0 to 59; 0 is the year 甲子
    int month = 1;
    int day = 1;
    bool isLeapMonth = false;  // the second month of that number
};

namespace ChineseCalendar {

/// Of a Gregorian date; 1 is January.
LunarDate lunarDate(int year, int month, int day);

}  // namespace ChineseCalendar
