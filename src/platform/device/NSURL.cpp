#include "platform/device/NSURL.h"

#include <QUrl>
#include <algorithm>

#include "platform/base/Ascii.h"
#include "platform/device/NSString.h"

namespace {

bool canStandInAddress(std::string_view text) {
    bool fragment = false;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c <= 0x20 || c == 0x7F || std::string_view("\"<>\\^`{|}").find(c) != std::string_view::npos)
            return false;
        if (c == '%' && !(i + 2 < text.size() && hexValue(text[i + 1]) >= 0 && hexValue(text[i + 2]) >= 0))
            return false;
        if (c == '#' && std::exchange(fragment, true)) return false;
    }
    return true;
}

/// Length of the scheme, 0 when there is none.
size_t schemeLength(std::string_view address) {
    const size_t end = address.find_first_of(":/?#");
    return end == std::string_view::npos || address[end] != ':' ? 0 : end;
}

std::string_view afterScheme(std::string_view address) {
    const size_t scheme = schemeLength(address);
    return scheme ? address.substr(scheme + 1) : address;
}

/// What stands between "//" and the path.
std::string_view authority(std::string_view address) {
    const std::string_view rest = afterScheme(address);
    return rest.starts_with("//") ? rest.substr(2, rest.find_first_of("/?#", 2) - 2) : std::string_view();
}

/// The authority without user and password.
std::string_view hostAndPort(std::string_view address) {
    std::string_view text = authority(address);
    const size_t at = text.rfind('@');
    return at == std::string_view::npos ? text : text.substr(at + 1);
}

}  // namespace

std::optional<NSURL> NSURL::URLWithString(std::string_view text) {
    if (text.empty() || !canStandInAddress(text)) return std::nullopt;
    return NSURL(std::string(text));
}

std::optional<NSURL> NSURL::URLWithString(std::string_view text, const NSURL& base) {
    if (!canStandInAddress(text)) return std::nullopt;
    const auto toUrl = [](std::string_view t) {
        return QUrl::fromEncoded(QByteArray(t.data(), qsizetype(t.size())));
    };
    const QUrl resolved = toUrl(base.text_).resolved(toUrl(text));
    return resolved.isValid() ? URLWithString(resolved.toEncoded().toStdString()) : std::nullopt;
}

NSURL NSURL::fileURLWithPath(std::string_view path) {
    return NSURL("file://" + NSString::addPercentEscapes(path, NSString::Utf8, "?;"));
}

std::string NSURL::withoutLogins(std::string text) {
    for (size_t at = text.find("://"); at != std::string::npos; at = text.find("://", at)) {
        at += 3;
        const size_t end = text.find_first_of("/?# \t\n\"'<>", at);
        const size_t login = std::string_view(text).substr(at, end - at).rfind('@');
        if (login != std::string::npos) text.erase(at, login + 1);
    }
    return text;
}

std::string NSURL::scheme() const {
    return NSString::lowercase(std::string_view(text_).substr(0, schemeLength(text_)));
}

std::string NSURL::host() const {
    const std::string_view text = hostAndPort(text_);
    if (text.starts_with('[')) return std::string(text.substr(1, text.find(']') - 1));
    return std::string(text.substr(0, text.find(':')));
}

int NSURL::port() const {
    const std::string_view text = hostAndPort(text_);
    const size_t colon = text.find(':', text.starts_with('[') ? text.find(']') : 0);
    return colon == std::string_view::npos ? 0 : NSString::intValue(text.substr(colon + 1));
}

std::string NSURL::path() const {
    std::string_view text = afterScheme(text_);
    if (text.starts_with("//")) text.remove_prefix(2 + authority(text_).size());
    text = text.substr(0, text.find_first_of("?#"));
    return NSString::removePercentEscapes(text).value_or(std::string(text));
}

std::string NSURL::query() const {
    const std::string_view text = std::string_view(text_).substr(0, text_.find('#'));
    const size_t mark = text.find('?');
    return mark == std::string_view::npos ? std::string() : std::string(text.substr(mark + 1));
}
