// A day as Chinese calendars print it under its number.
#pragma once

#include <string>

/// "农历甲午年八月初五" for 2014, 8, 29.
std::string lunarText(int year, int month, int day);
