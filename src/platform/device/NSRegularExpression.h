// Regular expressions over UTF-8 texts: lazy repeats, look-ahead and back-references included.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class NSRegularExpression {
  public:
    enum Option { None, CaseInsensitive };

    /// None when the pattern is no expression.
    static std::optional<NSRegularExpression> create(std::string_view pattern, Option option = None);

    struct Match {
        size_t position = 0;  // in bytes
        size_t length = 0;
        std::vector<std::string> groups;  // 0 is the whole match; a group that took no part is empty
    };
    /// Anywhere in the text.
    std::optional<Match> firstMatch(std::string_view text) const;
    std::vector<Match> matches(std::string_view text) const;
    /// $1 ... in the template stand for groups.
    std::string replace(std::string_view text, std::string_view replacement) const;

  private:
    NSRegularExpression() = default;
    std::vector<Match> find(std::string_view text, bool onlyFirst) const;
    struct Pattern;
    std::shared_ptr<const Pattern> pattern_;
};

/// Whether the expression fits the whole text ("SELF MATCHES"); false for a wrong pattern.
bool matchesWhole(std::string_view text, std::string_view pattern);
