#include "html/view/browser/WebAddresses.h"

#include <algorithm>
#include <cctype>
#include <functional>
#include <optional>
#include <string>

#include "platform/base/Ascii.h"

using std::string_view;

namespace {

constexpr string_view Spaces = " \t\r\n\f\v";
constexpr int mostAttributes = 50;  // of a tag: hostile text could make each go on to the page's end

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

/// The quote that stands there, also as an attribute has it; empty if there is none.
string_view quoteAt(string_view text, size_t at) {
    for (const string_view quote :
         {"\"", "'", "&quot;", "&#34;", "&#034;", "&#x22;", "&apos;", "&#39;", "&#039;", "&#x27;"})
        if (text.substr(at).starts_with(quote)) return quote;
    return {};
}

/// Of a text in quotes; none if it is empty.
std::optional<WebAddress> quotedAt(string_view text, size_t at) {
    const char quote = text[at++];
    const size_t end = std::min(text.find(quote, at), text.size());
    if (at == end) return {};
    return WebAddress{at, end - at, quote};
}

/// Such as "(1).png".
bool isFileName(string_view text) {
    const size_t kind = text.rfind('.') + 1;
    return kind && kind < text.size() && text.find_first_of("*+^|,") == text.npos &&
           std::ranges::all_of(text.substr(kind), [](unsigned char one) { return std::isalnum(one); });
}

/// An address begins with a name, a slash, or dots and a slash. What else seems to be a value is a search
/// pattern, or the script's own text between two others: "<img src=" + name + ">".
bool isOfScript(string_view value) {
    const string_view text = value.substr(afterSpaces(value, 0));
    const size_t name = text.find_first_not_of('.');
    if (name == text.npos) return false;
    return name ? text[name] != '/' && text[name] != '\\'
                : string_view("$()*+,:;=[]^|}").find(text[0]) != text.npos && !isFileName(text);
}

/// What stands between the values of two attributes, as in "background:url(" id=")", both of which strangers
/// may have typed.
bool isBetweenValues(string_view text) {
    const size_t last = text.find_last_not_of(Spaces);
    return last != text.npos && text[last] == '=' &&
           (text.find_first_of(Spaces) != text.npos || text.find_first_of("/.?&") == text.npos);
}

/// "${name}" and "{{name}}" become addresses only in the page.
bool isAddress(string_view value) {
    return afterSpaces(value, 0) < value.size() && value.find_first_of("'\"{") == value.npos &&
           !isOfScript(value);
}

/// Of a "srcset" such as "a.png, b.png 2x": what follows an address up to the comma is its size. A comma
/// inside an address belongs to it.
void addPictures(string_view set, size_t position, std::vector<WebAddress>& found) {
    if (!isAddress(set)) return;
    for (size_t at = 0; (at = set.find_first_not_of(", \t\r\n\f\v", at)) != set.npos;) {
        const size_t end = std::min(set.find_first_of(Spaces, at), set.size());
        const string_view address = set.substr(at, set.find_last_not_of(',', end - 1) + 1 - at);
        if (isAddress(address)) found.push_back({position + at, address.size()});
        at = at + address.size() < end ? end : std::min(set.find(',', end), set.size());
    }
}

/// Of one tag, read as a browser does: the value of an attribute may hold what looks like another one.
void addFromTag(string_view page, size_t at, string_view attribute, std::vector<WebAddress>& found) {
    bool hasOddQuotes = false, hasAddress = false;
    for (int i = 0; i < mostAttributes; ++i) {
        at = afterSpaces(page, at);
        if (at == page.size() || page[at] == '>' || page[at] == '<') break;
        const size_t nameEnd = std::min(page.find_first_of("=<> \t\r\n\f\v", at + 1), page.size());
        const string_view name = page.substr(at, nameEnd - at);
        hasOddQuotes |= name.find_first_of("'\"") != name.npos;
        const auto start = after(page, nameEnd, '=');
        at = start.value_or(nameEnd);
        if (!start || at == page.size()) continue;
        const char quote = page[at] == '"' || page[at] == '\'' ? page[at] : 0;
        if (quote) ++at;
        const size_t end = quote ? page.find(quote, at) : page.find_first_of("> \t\r\n\f\v", at);
        if (quote && end == page.npos) break;
        const string_view value = page.substr(at, end - at);
        // The value of ":src" is a script. Behind odd quotes the text may be one: a = "<img "; src = b.
        const auto endsWith = [name](string_view part) {
            return name.size() >= part.size() &&
                   equalsIgnoringCase(name.substr(name.size() - part.size()), part);
        };
        const bool isScript = name.find(':') != name.npos || (!quote && hasOddQuotes);
        if (!isScript && endsWith("srcset")) {
            addPictures(value, at, found);
        } else if (!isScript && !hasAddress && endsWith(attribute) && isAddress(value)) {
            found.push_back({at, value.size(), quote});
            hasAddress = true;
        }
        if (!quote && value.find('<') != value.npos) break;
        at += value.size() + (quote ? 1 : 0);
    }
}

struct Tag {
    string_view name, attribute;
};

/// Behind the tag or comment whose "<" stands before that place, as a browser reads it; the same place if
/// none begins there. What strangers have typed may look like a tag in the value of an attribute.
size_t afterTag(string_view page, size_t at) {
    if (page.substr(at).starts_with("!--")) return std::min(page.find("-->", at + 1), page.size());
    if (at == page.size() || !std::isalpha(static_cast<unsigned char>(page[at]))) return at;
    at = std::min(page.find_first_of("> \t\r\n\f\v", at), page.size());
    while ((at = std::min(page.find_first_not_of(" \t\r\n\f\v/", at), page.size())) < page.size() &&
           page[at] != '>') {
        at = std::min(page.find_first_of("=/> \t\r\n\f\v", at + 1), page.size());
        const auto value = after(page, at, '=');
        if (!value || *value == page.size()) continue;
        const bool isQuoted = page[*value] == '"' || page[*value] == '\'';
        at = isQuoted ? page.find(page[*value], *value + 1) : page.find_first_of("> \t\r\n\f\v", *value);
        if (at == page.npos) return page.size();
        if (isQuoted) ++at;
    }
    return at;
}

/// The values of these attributes in these tags.
std::vector<WebAddress> inTags(string_view page, const std::vector<Tag>& tags) {
    std::vector<WebAddress> found;
    string_view textEnd;  // of what holds no tags
    for (size_t at = 0; (at = page.find('<', at)) != page.npos;) {
        ++at;
        const auto begins = [&](string_view name) {
            return equalsIgnoringCase(page.substr(at, name.size()), name);
        };
        if (begins(textEnd)) textEnd = {};
        const size_t end = textEnd.empty() ? afterTag(page, at) : at;
        const auto tag = std::ranges::find_if(tags, [&](const Tag& one) {
            const size_t behind = at + one.name.size();
            return behind < page.size() && Spaces.find(page[behind]) != Spaces.npos && begins(one.name);
        });
        for (const string_view one : {"/script", "/style"})
            if (textEnd.empty() && begins(one.substr(1))) textEnd = one;
        if (tag != tags.end()) addFromTag(page, at + tag->name.size(), tag->attribute, found);
        at = std::max(at, end);
        if (!found.empty()) at = std::max(at, found.back().position + found.back().length);
    }
    return found;
}

}  // namespace

std::vector<WebAddress> WebAddresses::bases(string_view page) {
    std::vector<WebAddress> found = inTags(page, {{"base", "href"}});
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
    return inTags(page, {{"img", "src"}, {"source", "srcset"}, {"link", "href"}, {"script", "src"}});
}

std::vector<WebAddress> WebAddresses::backgrounds(string_view page) {
    constexpr string_view property = "background", longName = "-image", function = "url";
    Next bracket([page](size_t from) { return page.find(')', from); });
    const auto addressAfter = [&](size_t name) -> std::optional<WebAddress> {
        const auto start = after(page, name, '(');
        if (!start || *start == page.size()) return {};
        if (const string_view quote = quoteAt(page, *start); !quote.empty()) {
            const size_t at = *start + quote.size(), end = page.find(quote, at);
            if (end == page.npos || end == at || !after(page, end + quote.size(), ')')) return {};
            return WebAddress{at, end - at, quote.size() == 1 ? quote[0] : char()};
        }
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
    Next markup([page](size_t from) { return page.find_first_of("<>\"'{", from); });
    std::vector<WebAddress> found;
    for (size_t at = 0; (at = page.find(property, at)) != page.npos;) {
        at += property.size();
        if (page.substr(at).starts_with(longName)) at += longName.size();
        const auto value = after(page, at, ':');
        const size_t name = value ? address.from(*value) : page.npos;
        if (name == page.npos || name > end.from(*value)) continue;
        const WebAddress one = *addressAfter(name + function.size());
        at = one.position;
        // The text of a stranger may begin it, and the page's own markup go on.
        const string_view text = page.substr(at, one.length);
        if (markup.from(at) < at + one.length || isOfScript(text) || isBetweenValues(text)) continue;
        found.push_back(one);
        at += one.length;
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
        const auto text = quotedAt(page, *start);
        if (!text || text->position + text->length == page.size()) continue;  // its end is missing
        const string_view value = page.substr(text->position, text->length);
        if (isAddress(value)) found.push_back(*text);
        at = text->position + text->length;
    }
    return found;
}
