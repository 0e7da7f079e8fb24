#include "html/view/browser/WebAddresses.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <string>

#include "platform/base/Ascii.h"

using std::string_view;

namespace {

constexpr string_view Spaces = " \t\r\n\f\v";

/// Something that a search comes back to from later and later places: it is looked for again only when the
/// last find has been passed.
class Next {
  public:
    explicit Next(std::function<size_t(size_t)> find) : find_(std::move(find)) {}
    size_t from(size_t start) {
        if (!hasLooked_ || at_ < start) at_ = find_(start);
        hasLooked_ = true;
        return at_;
    }

  private:
    std::function<size_t(size_t)> find_;
    size_t at_ = 0;
    bool hasLooked_ = false;
};

size_t afterSpaces(string_view text, size_t at) {
    return std::min(text.find_first_not_of(Spaces, at), text.size());
}

/// Behind a mark that may have white space around it; none if it doesn't stand there.
std::optional<size_t> after(string_view text, size_t at, char mark) {
    at = afterSpaces(text, at);
    if (at == text.size() || text[at] != mark) return {};
    return afterSpaces(text, at + 1);
}

/// With its quote, if one stands there; none if the value is empty.
std::optional<WebAddress> valueAt(string_view text, size_t at, string_view endOfQuoted,
                                  string_view endOfPlain) {
    const char quote = at < text.size() && (text[at] == '"' || text[at] == '\'') ? text[at] : 0;
    if (quote) ++at;
    const string_view ends = !quote ? endOfPlain : endOfQuoted.empty() ? string_view(&quote, 1) : endOfQuoted;
    const size_t end = std::min(text.find_first_of(ends, at), text.size());
    if (at >= end) return {};
    return WebAddress{at, end - at, quote};
}

std::optional<WebAddress> attributeAfter(string_view text, size_t name) {
    const auto start = after(text, name, '=');
    return start ? valueAt(text, *start, "'\"", "'\"> \t\r\n\f\v") : std::nullopt;
}

struct Tag {
    string_view opening, attribute;
};

/// The values of these attributes in these tags.
std::vector<WebAddress> inTags(string_view page, const std::vector<Tag>& tags) {
    std::vector<Next> attributes;
    for (const Tag& tag : tags)
        attributes.emplace_back([page, name = tag.attribute](size_t from) {
            size_t at = page.find(name, from);
            while (at != page.npos && !attributeAfter(page, at + name.size())) at = page.find(name, at + 1);
            return at;
        });
    Next end([page](size_t from) { return page.find('>', from); });
    std::vector<WebAddress> found;
    for (size_t at = 0; (at = page.find('<', at)) != page.npos; ++at) {
        const auto tag = std::ranges::find_if(
            tags, [&](const Tag& one) { return page.substr(at).starts_with(one.opening); });
        if (tag == tags.end()) continue;
        const size_t inside = at + tag->opening.size();
        const size_t name = attributes[size_t(tag - tags.begin())].from(inside);
        if (name == page.npos || name > end.from(inside)) continue;
        found.push_back(*attributeAfter(page, name + tag->attribute.size()));
        at = found.back().position + found.back().length - 1;
    }
    return found;
}

}  // namespace

std::vector<WebAddress> WebAddresses::bases(string_view page) {
    std::vector<WebAddress> found = inTags(page, {{"<base ", "href"}});
    if (found.empty()) return found;
    // A script's texts may hold what strangers have typed.
    std::string lower(page);
    std::ranges::transform(lower, lower.begin(), toLower);
    size_t begin = 0, end = 0;
    std::erase_if(found, [&](const WebAddress& base) {
        while (end < base.position) {
            begin = lower.find("<script", end);
            end = begin == lower.npos ? begin : lower.find("</script", begin);
        }
        return begin < base.position;
    });
    return found;
}

std::vector<WebAddress> WebAddresses::resources(string_view page) {
    return inTags(page, {{"<img ", "src"}, {"<link ", "href"}, {"<script ", "src"}});
}

std::vector<WebAddress> WebAddresses::backgrounds(string_view page) {
    constexpr string_view property = "background", longName = "-image", function = "url";
    Next bracket([page](size_t from) { return page.find(')', from); });
    const auto addressAfter = [&](size_t name) -> std::optional<WebAddress> {
        const auto start = after(page, name, '(');
        if (!start || *start == page.size()) return {};
        if (page[*start] == '"' || page[*start] == '\'') return valueAt(page, *start, "", "");
        const size_t end = bracket.from(*start);
        if (end == page.npos || end == *start) return {};
        return WebAddress{*start, page.find_last_not_of(Spaces, end - 1) + 1 - *start};
    };
    Next address([&](size_t from) {
        size_t at = page.find(function, from);
        while (at != page.npos && !addressAfter(at + function.size())) at = page.find(function, at + 1);
        return at;
    });
    Next end([page](size_t from) { return page.find_first_of("'\";", from); });
    std::vector<WebAddress> found;
    for (size_t at = 0; (at = page.find(property, at)) != page.npos;) {
        at += property.size();
        if (page.substr(at).starts_with(longName)) at += longName.size();
        const auto value = after(page, at, ':');
        const size_t name = value ? address.from(*value) : page.npos;
        if (name == page.npos || name > end.from(*value)) continue;
        found.push_back(*addressAfter(name + function.size()));
        at = found.back().position + found.back().length;
    }
    return found;
}

std::vector<WebAddress> WebAddresses::handlers(string_view page) {
    std::vector<WebAddress> found;
    for (size_t at = 0; (at = page.find("on", at)) != page.npos;) {
        at += 2;
        const string_view rest = page.substr(at);
        const size_t name = rest.starts_with("click") ? 5 : rest.starts_with("touchstart") ? 10 : 0;
        const auto start = name ? after(page, at + name, '=') : std::nullopt;
        if (!start || *start == page.size() || (page[*start] != '"' && page[*start] != '\'')) continue;
        const auto text = valueAt(page, *start, "", "");
        if (!text || text->position + text->length == page.size()) continue;  // its end is missing
        found.push_back(*text);
        at = text->position + text->length;
    }
    return found;
}
