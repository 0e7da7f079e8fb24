// Numbers read and written with a decimal point whatever the language of the desktop, which the C library's
// own functions follow.
#pragma once

#include <string>
#include <string_view>

/// The number at the start of the text, white space and a sign allowed; 0 when there is none.
double readDouble(std::string_view text);
/// The same for a place's latitude or longitude, which people also type with a decimal comma.
double readDegrees(std::string text);
/// The whole number at the start of the text, as the C library reads it; another one where the type can't
/// hold it.
long readLong(const char* text, long otherwise);
int readInt(const char* text, int otherwise);
/// Fixed notation: fixedDecimals(12.345, 1) gives "12.3".
std::string fixedDecimals(double value, int decimals);
