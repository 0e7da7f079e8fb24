#include "os/net/Address.h"

#include "os/base/Logger.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"
#include "platform/net/HttpRequest.h"

std::optional<NSURL> webAddress(const std::string& given) {
    const std::string_view text = trimmed(given);
    static constexpr char allowed[] = "-._~:/?#[]@!$&'()*+,;=";
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string address;
    for (size_t i = 0; i < text.size(); ++i) {
        const auto c = static_cast<unsigned char>(text[i]);
        const bool isEscape =
            c == '%' && i + 2 < text.size() && hexValue(text[i + 1]) >= 0 && hexValue(text[i + 2]) >= 0;
        if (isEscape || isLetter(text[i]) || isDigit(text[i]) || (c != 0 && strchr(allowed, c)))
            address += text[i];
        else
            address += {'%', digits[c >> 4], digits[c & 15]};
    }
    const std::optional<NSURL> url = NSURL::URLWithString(address);
    if (!url || (url->scheme() != "http" && url->scheme() != "https") || url->host().empty()) return {};
    return url;
}

std::optional<NSURL> webAddress(const JRef<ByteStream*>& text) {
    return text ? webAddress(std::string(text->c_str(), text->getLength())) : std::nullopt;
}

bool isHeaderText(const std::string& text) {
    return text.find_first_of(std::string("\r\n\0", 3)) == std::string::npos;
}

std::string plainHeader(std::string_view value) {
    std::string plain;
    for (const char c : value)
        if (!isspace(static_cast<unsigned char>(c))) plain += toLower(c);
    return plain;
}

bool isHeaderName(const std::string& text) {
    return !text.empty() && isHeaderText(text) && text.find_first_of(" \t:") == std::string::npos;
}

void addGivenHeader(HttpRequest& request, const std::string& name, const std::string& value) {
    const std::string text(trimmed(value));
    if (isHeaderName(name) && isHeaderText(text)) return request.addRequestHeader(name, text);
    KEST_LOG(LogWarn,
             "The header \"%s\" isn't sent: there is a line end in its value, or its name can't be one",
             name.c_str());  // the value may be a password
}
