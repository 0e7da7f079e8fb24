#include "platform/device/NSRegularExpression.h"

#include <unicode/regex.h>
#include <unicode/utext.h>

namespace {

/// Lets the matcher read UTF-8 as it stands, so that positions are bytes.
struct Utf8Text {
    explicit Utf8Text(std::string_view text) {
        UErrorCode status = U_ZERO_ERROR;
        utext_openUTF8(&text_, text.data(), int64_t(text.size()), &status);
    }
    ~Utf8Text() { utext_close(&text_); }
    UText* get() { return &text_; }

  private:
    UText text_ = UTEXT_INITIALIZER;
};

NSRegularExpression::Match matchOf(const icu::RegexMatcher& matcher, std::string_view text) {
    UErrorCode status = U_ZERO_ERROR;
    NSRegularExpression::Match match;
    match.position = size_t(matcher.start64(status));
    match.length = size_t(matcher.end64(status)) - match.position;
    for (int i = 0; i <= matcher.groupCount(); ++i) {
        const int64_t from = matcher.start64(i, status), to = matcher.end64(i, status);
        match.groups.emplace_back(from < 0 ? "" : text.substr(from, to - from));
    }
    return match;
}

}  // namespace

struct NSRegularExpression::Pattern {
    std::unique_ptr<icu::RegexPattern> compiled;
};

std::optional<NSRegularExpression> NSRegularExpression::create(std::string_view pattern, Option option) {
    const uint32_t flags = option == CaseInsensitive ? UREGEX_CASE_INSENSITIVE : 0;
    UErrorCode status = U_ZERO_ERROR;
    UParseError where;
    std::unique_ptr<icu::RegexPattern> compiled(
        icu::RegexPattern::compile(icu::UnicodeString::fromUTF8(pattern), flags, where, status));
    if (U_FAILURE(status)) return std::nullopt;
    NSRegularExpression expression;
    expression.pattern_ = std::make_shared<const Pattern>(Pattern{std::move(compiled)});
    return expression;
}

std::vector<NSRegularExpression::Match> NSRegularExpression::find(std::string_view text,
                                                                  bool onlyFirst) const {
    UErrorCode status = U_ZERO_ERROR;
    const std::unique_ptr<icu::RegexMatcher> matcher(pattern_->compiled->matcher(status));
    std::vector<Match> found;
    if (U_FAILURE(status)) return found;
    Utf8Text input(text);
    matcher->reset(input.get());
    while (matcher->find(status) && U_SUCCESS(status)) {
        found.push_back(matchOf(*matcher, text));
        if (onlyFirst) break;
    }
    return found;
}

std::optional<NSRegularExpression::Match> NSRegularExpression::firstMatch(std::string_view text) const {
    std::vector<Match> found = find(text, true);
    return found.empty() ? std::nullopt : std::optional(std::move(found.front()));
}

std::vector<NSRegularExpression::Match> NSRegularExpression::matches(std::string_view text) const {
    return find(text, false);
}

std::string NSRegularExpression::replace(std::string_view text, std::string_view replacement) const {
    UErrorCode status = U_ZERO_ERROR;
    const icu::UnicodeString input = icu::UnicodeString::fromUTF8(text);
    const std::unique_ptr<icu::RegexMatcher> matcher(pattern_->compiled->matcher(input, status));
    if (U_FAILURE(status)) return std::string(text);
    const icu::UnicodeString result = matcher->replaceAll(icu::UnicodeString::fromUTF8(replacement), status);
    std::string bytes;
    return U_FAILURE(status) ? std::string(text) : result.toUTF8String(bytes);
}

bool matchesWhole(std::string_view text, std::string_view pattern) {
    const auto expression = NSRegularExpression::create("\\A(?:" + std::string(pattern) + ")\\z");
    return expression && expression->firstMatch(text);
}
