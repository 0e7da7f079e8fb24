#include "os/utils/Text.h"

#include <algorithm>
#include <cstring>
#include <random>

#include "os/base/Numbers.h"
#include "os/utils/Encodings.h"
#include "platform/base/Ascii.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/device/UIDevice.h"

namespace {
bool hasOnly(const JRef<String*>& text, bool (*allowed)(char)) {
    return !text || std::all_of(text->str().begin(), text->str().end(), allowed);
}

/// Cuts at each separator; the next piece begins so many bytes after the start of one.
JRef<ArrayList*> split(const JRef<String*>& text, const char* separator, int advance, bool keepEmptyEnd) {
    const JRef<ArrayList*> pieces = new ArrayList();
    if (!text) return pieces;
    int at = text->indexOf(separator, 0);
    if (at < 0 || advance == 0) {
        pieces->addElement(text);
        return pieces;
    }
    int start = 0;
    for (; at >= 0; at = text->indexOf(separator, start)) {
        pieces->addElement(text->substring(start, at));
        start = at + advance;
    }
    if (keepEmptyEnd || start < text->length()) pieces->addElement(text->substring(start));
    return pieces;
}
}  // namespace

JRef<ArrayList*> Utils::splitStr(const JRef<String*>& text, const char* separator) {
    return split(text, separator, 1, true);
}

JRef<ArrayList*> Utils::splitString(const JRef<String*>& text, const char* separator) {
    return split(text, separator, separator ? static_cast<int>(std::strlen(separator)) : 0, false);
}

void Utils::splitTextWithchar(const JRef<String*>& text, char separator, ArrayList& into) {
    if (isEmpty(text)) return;
    const std::string& all = text->str();
    for (size_t start = 0, end; start < all.size(); start = end + 1) {
        end = std::min(all.find(separator, start), all.size());
        into.addElement(new String(all.data(), static_cast<int>(start), static_cast<int>(end - start)));
    }
}

void Utils::splitTextLines(const JRef<String*>& text, ArrayList& into) {
    if (isEmpty(text)) return;
    if (text->indexOf('\n') < 0) {
        into.addElement(text);
        return;
    }
    std::string line;
    for (const char c : text->str()) {
        if (c == '\n') {
            into.addElement(new String(line));
            line.clear();
        } else if (c == '\t') {
            line += "    ";
        } else if (c != '\r') {
            line += c;
        }
    }
    if (!line.empty()) into.addElement(new String(line));
}

JRef<String*> Utils::getMiddleString(const JRef<String*>& text, const JRef<String*>& start,
                                     const JRef<String*>& end, const char* defaultValue) {
    const int before = text ? text->indexOf(start, 0) : -1;
    if (before < 0) return new String(defaultValue);
    const int from = before + start->length();
    const int to = text->indexOf(end, from);
    return to < 0 ? new String(defaultValue) : text->substring(from, to);
}
JRef<String*> Utils::getMiddleString(const JRef<String*>& text, const char* start, const char* end,
                                     const char* defaultValue) {
    return getMiddleString(text, newString(start), newString(end), defaultValue);
}
JRef<String*> Utils::textOfElement(const JRef<String*>& markup, const std::string& name) {
    return unescapeXml(getMiddleString(markup, ("<" + name + ">").c_str(), ("</" + name + ">").c_str(), ""))
        ->trim();
}

int Utils::parseToInt(const JRef<String*>& text, int defaultValue) {
    if (!text) return defaultValue;
    const int point = text->indexOf('.');
    const JRef<String*> whole = point > 0 ? text->substring(0, point) : text;
    const bool number = whole->length() > 0 && hasOnly(whole, [](char c) { return isDigit(c) || c == '-'; });
    return number ? readInt(whole->c_str(), defaultValue) : defaultValue;
}

bool Utils::IsNumber(const JRef<String*>& text, bool dotsAllowed) {
    return dotsAllowed ? isNumber(text) : hasOnly(text, isDigit);
}
bool Utils::isNumber(const JRef<String*>& text) {
    return hasOnly(text, [](char c) { return isDigit(c) || c == '.'; });
}

double Utils::strToDouble(const JRef<String*>& text, double defaultValue) {
    return isEmpty(text) ? defaultValue : readDouble(text->str());
}

int Utils::hexToInt32(const JRef<String*>& text) {
    unsigned value = 0;
    for (const char* c = cText(text); *c; ++c) value = value * 16 + std::max(hexValue(*c), 0);
    return static_cast<int>(value);
}

JRef<String*> Utils::parseFileSizeToString(int64_t size) {
    if (size < 1024) return newString(std::to_string(size) + "Byte");
    if (size < 1024 * 1024) return newString(fixedDecimals(size / 1024.0, 1) + "KB");
    return newString(fixedDecimals(size / (1024.0 * 1024), 1) + "MB");
}

int Utils::random(int from, int to) {
    static std::mt19937 generator{std::random_device{}()};
    return std::uniform_int_distribution(std::min(from, to), std::max(from, to))(generator);
}

int Utils::compareVersion(JRef<String*>& a, JRef<String*>& b) {
    for (JRef<String*>* version : {&a, &b}) {
        if (!*version || (*version)->equalsIgnoreCase("null")) *version = new String();
    }
    const JRef<ArrayList*> partsA = splitStr(a, "."), partsB = splitStr(b, ".");
    // Numbers of any length: 2024122700001 is a build of that day.
    const auto digits = [](const String& part) {
        std::string text = part.str();
        if (toLower(text[0]) == 'v') text.erase(0, 1);  // "V2.0"
        const bool isNumber = std::ranges::all_of(text, isDigit);
        return isNumber ? text.substr(std::min(text.find_first_not_of('0'), text.size())) : std::string();
    };
    for (int i = 0; i < std::min(partsA->length(), partsB->length()); ++i) {
        const std::string one = digits(*partsA->at<String*>(i)), other = digits(*partsB->at<String*>(i));
        const auto order = std::pair(one.size(), one) <=> std::pair(other.size(), other);
        if (order != 0) return order > 0 ? 1 : -1;
    }
    return (partsA->length() > partsB->length()) - (partsA->length() < partsB->length());
}

bool Utils::isCurrentVersionValid(float leastVersion) {
    return leastVersion <= static_cast<float>(UIDevice::currentDevice().systemVersionNumber());
}

bool Utils::IsValidateEmail(const JRef<String*>& text) {
    if (isEmpty(text)) return true;
    const int at = text->indexOf('@');
    if (at <= 0 || text->lastIndexOf('@') != at) return false;
    const JRef<String*> domain = text->substring(at + 1);
    const int point = domain->lastIndexOf('.');
    if (domain->startsWith(".") || point < 1 || point == domain->length() - 1) return false;
    return hasOnly(text, [](char c) {
        return isLetter(c) || isDigit(c) || c == '-' || c == '.' || c == '_' || c == '@';
    });
}
bool Utils::IsValidatePhoneNumber(const JRef<String*>& text) {
    return hasOnly(text, [](char c) { return isDigit(c) || c == '-' || c == '+'; });
}
bool Utils::IsValidateNumber(const JRef<String*>& text) {
    return hasOnly(text, [](char c) { return isDigit(c) || c == '-' || c == '.'; });
}
bool Utils::IsValidateEnglish(const JRef<String*>& text) {
    return hasOnly(text, [](char c) { return isLetter(c) || isDigit(c) || c == ' '; });
}

bool Utils::isContainSpecialCharacter(const JRef<ByteStream*>& text, const char* characters) {
    return text && std::strpbrk(text->c_str(), characters) != nullptr;
}

bool Utils::isTrueIp(const JRef<String*>& text) {
    constexpr size_t LongestAddress = 1000;  // looking through more would take long
    static const auto pattern = NSRegularExpression::create(
        R"(\b(?:(?:\d{1,3}\.){3}\d{1,3}|(?:[a-zA-Z0-9][a-zA-Z0-9\-]{0,61}?[a-zA-Z0-9]\.)+[a-zA-Z]{2,6})\b)");
    return text && text->str().size() <= LongestAddress && pattern->firstMatch(text->GetNSString());
}

std::string Utils::charToNSString(const char* text) {
    return String(text).GetNSString();
}
std::string Utils::intToNSString(int value) {
    return std::to_string(value);
}
std::string Utils::boolToNSString(bool value) {
    return value ? "true" : "false";
}
int Utils::nsstringToInt(const std::optional<std::string>& text, int defaultValue) {
    return parseToInt(newString(text.value_or("")), defaultValue);
}
JRef<String*> Utils::nsstringToString(const std::optional<std::string>& text, const char* defaultValue) {
    return text ? new String(*text) : new String(defaultValue);
}
bool Utils::nsstringToBool(const std::optional<std::string>& text, bool defaultValue) {
    return text == "true" ? true : text == "false" ? false : defaultValue;
}
