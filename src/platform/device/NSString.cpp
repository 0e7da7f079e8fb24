#include "platform/device/NSString.h"

#include <unicode/locid.h>
#include <unicode/ucnv.h>
#include <unicode/unistr.h>

#include <algorithm>
#include <charconv>
#include <climits>

#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"

namespace {

std::string toUtf8(const icu::UnicodeString& text) {
    std::string result;
    return text.toUTF8String(result);
}

/// UTF-16 units of the character that this byte begins; 0 for the bytes inside a character.
int unitsAt(char byte) {
    const auto value = static_cast<unsigned char>(byte);
    return (value & 0xC0) == 0x80 ? 0 : value >= 0xF0 ? 2 : 1;
}

/// Byte position of a UTF-16 position, or the end.
size_t byteAt(std::string_view text, int units) {
    size_t i = 0;
    while (i < text.size() && units > 0) {
        units -= unitsAt(text[i]);
        ++i;
        while (i < text.size() && unitsAt(text[i]) == 0) ++i;
    }
    return i;
}

std::string_view withoutLeadingBlanks(std::string_view text) {
    const size_t start = text.find_first_not_of(" \t\n\r\f\v");
    return start == std::string_view::npos ? std::string_view() : text.substr(start);
}

}  // namespace

namespace NSString {

std::optional<std::string> fromUtf8(std::string_view bytes) {
    return isValidUtf8(bytes) ? std::optional<std::string>(bytes) : std::nullopt;
}

int length(std::string_view text) {
    int units = 0;
    for (const char byte : text) units += unitsAt(byte);
    return units;
}

std::string substring(std::string_view text, int from, int length) {
    text.remove_prefix(byteAt(text, from));
    return std::string(length < 0 ? text : text.substr(0, byteAt(text, length)));
}

std::string trim(std::string_view text) {
    return std::string(trimmed(text));
}

std::string lowercase(std::string_view text) {
    return toUtf8(icu::UnicodeString::fromUTF8(text).toLower(icu::Locale::getRoot()));
}
std::string uppercase(std::string_view text) {
    return toUtf8(icu::UnicodeString::fromUTF8(text).toUpper(icu::Locale::getRoot()));
}

long long longLongValue(std::string_view text) {
    text = withoutLeadingBlanks(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    long long value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (result.ec == std::errc::result_out_of_range) return text.starts_with('-') ? LLONG_MIN : LLONG_MAX;
    return value;
}

int intValue(std::string_view text) {
    return int(std::clamp<long long>(longLongValue(text), INT_MIN, INT_MAX));
}

double doubleValue(std::string_view text) {
    text = withoutLeadingBlanks(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    const size_t first = text.starts_with('-') ? 1 : 0;
    // The reader would take "inf" and "nan" for numbers too.
    if (first >= text.size() || (text[first] != '.' && !isDigit(text[first]))) return 0;
    double value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

std::string format(std::string_view pattern, std::initializer_list<std::string> arguments) {
    return format(pattern, std::vector<std::string>(arguments));
}

std::string format(std::string_view pattern, const std::vector<std::string>& arguments) {
    std::string result;
    size_t next = 0;
    const auto add = [&](size_t index) {
        if (index < arguments.size()) result += arguments[index];
    };
    for (size_t i = 0; i < pattern.size(); ++i) {
        const std::string_view rest = pattern.substr(i);
        if (rest.starts_with("%%")) {
            result += '%';
            ++i;
        } else if (rest.starts_with("%@")) {
            add(next++);
            ++i;
        } else if (rest.size() >= 4 && rest[0] == '%' && rest[1] >= '1' && rest[1] <= '9' && rest[2] == '$' &&
                   rest[3] == '@') {
            add(rest[1] - '1');
            i += 3;
        } else {
            result += pattern[i];
        }
    }
    return result;
}

std::optional<std::string> removePercentEscapes(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '%') {
            result += text[i];
            continue;
        }
        const int high = i + 2 < text.size() ? hexValue(text[i + 1]) : -1;
        const int low = high >= 0 ? hexValue(text[i + 2]) : -1;
        if (low < 0) return std::nullopt;
        result += char(high * 16 + low);
        i += 2;
    }
    return fromUtf8(result);
}

std::string addPercentEscapes(std::string_view text, Encoding encoding, std::string_view also,
                              std::string_view leave) {
    const auto standsAsItIs = [&](char c) {
        if (leave.find(c) != std::string_view::npos) return true;
        if (also.find(c) != std::string_view::npos) return false;
        return isLetter(c) || isDigit(c) ||
               std::string_view("-_.~!*'();/?:@&=+$,").find(c) != std::string_view::npos;
    };
    const std::string bytes = encoding == Utf8 ? std::string(text) : encode(text, "gb18030").value_or("");
    constexpr char digits[] = "0123456789ABCDEF";
    std::string result;
    for (const char c : bytes) {
        if (standsAsItIs(c)) {
            result += c;
        } else {
            const auto byte = static_cast<unsigned char>(c);
            result += {'%', digits[byte >> 4], digits[byte & 15]};
        }
    }
    return result;
}

/// Who names an old standard writes what Windows has under that name, which holds more: "·" and "—" in
/// Chinese names, "€" and "’" in western ones.
static std::string meantBy(const std::string& encoding) {
    UErrorCode status = U_ZERO_ERROR;
    const char* const known = ucnv_getAlias(encoding.c_str(), 0, &status);
    const std::string_view name = known ? known : "";
    return name == "ibm-1383_P110-1999" ? "gbk" : name == "ISO-8859-1" ? "windows-1252" : encoding;
}

static std::optional<icu::UnicodeString> read(std::string_view bytes, const std::string& encoding,
                                              UConverterToUCallback onBroken) {
    UErrorCode status = U_ZERO_ERROR;
    UConverter* converter = ucnv_open(meantBy(encoding).c_str(), &status);
    if (U_FAILURE(status)) return std::nullopt;
    ucnv_setToUCallBack(converter, onBroken, nullptr, nullptr, nullptr, &status);
    const icu::UnicodeString text(bytes.data(), int32_t(bytes.size()), converter, status);
    ucnv_close(converter);
    return U_FAILURE(status) ? std::nullopt : std::optional(text);
}

std::optional<std::string> decode(std::string_view bytes, const std::string& encoding) {
    const auto text = read(bytes, encoding, UCNV_TO_U_CALLBACK_STOP);
    return text ? std::optional(toUtf8(*text)) : std::nullopt;
}

/// With a few broken letters, such as one that a server has cut in half; none for other encodings.
static std::optional<std::string> mendedChinese(std::string_view bytes) {
    const auto text = read(bytes, "gb18030", UCNV_TO_U_CALLBACK_SUBSTITUTE);
    int broken = 0, chinese = 0;
    for (int32_t at = 0; text && at < text->length(); ++at) {
        broken += text->charAt(at) == 0xFFFD;
        chinese += text->charAt(at) >= 0x4E00 && text->charAt(at) < 0xA000;
    }
    return chinese > 2 * broken ? std::optional(toUtf8(*text)) : std::nullopt;
}

std::string decode(std::string_view bytes) {
    if (isValidUtf8(bytes)) return std::string(bytes);
    const bool isWestern = looksWestern(bytes);
    for (const char* encoding : {isWestern ? "windows-1252" : "gb18030", "gb18030", "gbk"})
        if (const auto text = decode(bytes, encoding)) return *text;
    if (const auto text = isWestern ? std::nullopt : mendedChinese(bytes)) return *text;
    return decode(bytes, "windows-1252").value_or("");  // knows each byte
}

std::optional<std::string> encode(std::string_view text, const std::string& encoding) {
    UErrorCode status = U_ZERO_ERROR;
    UConverter* converter = ucnv_open(encoding.c_str(), &status);
    if (U_FAILURE(status)) return std::nullopt;
    ucnv_setFromUCallBack(converter, UCNV_FROM_U_CALLBACK_STOP, nullptr, nullptr, nullptr, &status);
    const icu::UnicodeString wide = icu::UnicodeString::fromUTF8(text);
    std::string result(size_t(UCNV_GET_MAX_BYTES_FOR_STRING(wide.length(), ucnv_getMaxCharSize(converter))),
                       '\0');
    const int32_t length = ucnv_fromUChars(converter, result.data(), int32_t(result.size()), wide.getBuffer(),
                                           wide.length(), &status);
    ucnv_close(converter);
    if (U_FAILURE(status)) return std::nullopt;
    result.resize(length);
    return result;
}

}  // namespace NSString
