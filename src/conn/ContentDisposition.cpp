#include "conn/ContentDisposition.h"

#include <algorithm>

#include "os/base/Texts.h"
#include "os/crypto/Base64.h"
#include "os/utils/Encodings.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/device/NSString.h"

namespace {

/// None when the text can't be Base64 of a name: "report.pdf" has a dot, and "data" would be no text.
std::string fromBase64(const std::string& text) {
    const size_t letters = text.find_last_not_of('=') + 1;
    const auto isOfBase64 = [](char c) { return isLetter(c) || isDigit(c) || c == '+' || c == '/'; };
    if (text.size() % 4 || text.size() - letters > 2) return {};
    if (!std::all_of(text.begin(), text.begin() + long(letters), isOfBase64)) return {};
    const std::string name = Base64::decode(text);
    const bool isText =
        isValidUtf8(name) && std::ranges::none_of(name, [](unsigned char c) { return c < ' '; });
    return isText ? name : std::string();
}

/// Puts the bytes in the place of their escapes, such as "%C3" or "=C3", in any encoding.
std::string unescaped(std::string_view text, char mark) {
    std::string bytes;
    for (size_t i = 0; i < text.size(); ++i) {
        const int high = text[i] == mark && i + 2 < text.size() ? hexValue(text[i + 1]) : -1;
        const int low = high >= 0 ? hexValue(text[i + 2]) : -1;
        bytes += low >= 0 ? char(high * 16 + low) : text[i];
        if (low >= 0) i += 2;
    }
    return bytes;
}

/// "=?UTF-8?B?cGxhbg==?=" and "=?UTF-8?Q?my_plan?=", as mails write names, and some servers; else nothing.
std::string fromEncodedWord(const std::string& text) {
    static const auto word =
        NSRegularExpression::create(R"(^=\?([^?]+)\?([BQ])\?(.*)\?=$)", NSRegularExpression::CaseInsensitive);
    const auto found = word->firstMatch(text);
    if (!found) return {};
    const std::string& encoded = found->groups[3];
    const std::string bytes = toLower(found->groups[2][0]) == 'b'
                                  ? Base64::decode(encoded)
                                  : unescaped(replaced(encoded, "_", " "), '=');
    return NSString::decode(bytes, found->groups[1]).value_or("");
}

}  // namespace

ContentDisposition::ContentDisposition(const std::string& header)
    : isGiven(!header.empty()), isInline(newString(header)->toLowerCase()->trim()->startsWith("inline")) {
    static const auto named = NSRegularExpression::create(R"((?:^|;)\s*filename\s*=\s*("[^"]*"|[^;]*))",
                                                          NSRegularExpression::CaseInsensitive);
    if (const auto found = named->firstMatch(header))
        name_ = replaced(std::string(trimmed(found->groups[1])), "\"", "");
    // filename*=UTF-8'en'caf%C3%A9.txt
    static const auto unicode = NSRegularExpression::create(
        R"((?:^|;)\s*filename\*\s*=\s*UTF-8'[^']*'([^;]*))", NSRegularExpression::CaseInsensitive);
    if (const auto found = unicode->firstMatch(header))
        unicodeName_ = NSString::removePercentEscapes(trimmed(found->groups[1])).value_or("");
}

std::string ContentDisposition::fileName(bool mayBeBase64) const {
    std::string name = unicodeName_;
    if (name.empty() && mayBeBase64) name = fromBase64(name_);
    if (name.empty()) name = fromEncodedWord(name_);
    if (name.empty()) name = unescaped(name_, '%');
    name = Utils::inUtf8(newString(name))->str();
    return name.substr(name.find_last_of("/\\") + 1);
}
