// ASCII letters and digits, whatever the language of the desktop. Bytes of other characters are none of them
// and never change.
#pragma once

#include <algorithm>
#include <string_view>

constexpr bool isDigit(char c) {
    return c >= '0' && c <= '9';
}
constexpr bool isLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}
constexpr char toLower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
}
constexpr char toUpper(char c) {
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c;
}
/// The value of a hexadecimal digit, or -1.
constexpr int hexValue(char c) {
    if (isDigit(c)) return c - '0';
    return toLower(c) >= 'a' && toLower(c) <= 'f' ? toLower(c) - 'a' + 10 : -1;
}
constexpr bool equalsIgnoringCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char x, char y) { return toLower(x) == toLower(y); });
}
/// Where the part begins in the text, or npos.
constexpr size_t findIgnoringCase(std::string_view text, std::string_view part) {
    const auto place = std::search(text.begin(), text.end(), part.begin(), part.end(),
                                   [](char x, char y) { return toLower(x) == toLower(y); });
    return place == text.end() ? text.npos : size_t(place - text.begin());
}
