// Addresses, taken apart. A text with characters that can't stand in an address is none.
#pragma once

#include <optional>
#include <string>
#include <string_view>

class NSURL {
  public:
    static std::optional<NSURL> URLWithString(std::string_view text);
    /// Resolved against a base as links are.
    static std::optional<NSURL> URLWithString(std::string_view text, const NSURL& base);
    static NSURL fileURLWithPath(std::string_view path);
    /// Any text, such as a line of the log, with "http://host" for each "http://user:password@host" in it.
    static std::string withoutLogins(std::string text);

    const std::string& absoluteString() const { return text_; }
    /// In lower case; empty when there is none.
    std::string scheme() const;
    std::string host() const;
    /// 0 when none is given.
    int port() const;
    /// With its escapes read.
    std::string path() const;
    /// As it stands; empty without "?".
    std::string query() const;
    bool isFileURL() const { return scheme() == "file"; }
    bool operator==(const NSURL&) const = default;

  private:
    explicit NSURL(std::string text) : text_(std::move(text)) {}
    std::string text_;
};
