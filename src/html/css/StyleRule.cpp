#include "html/css/StyleRule.h"

#include <algorithm>
#include <optional>

#include "html/css/StyleData.h"
#include "html/css/StyleNames.h"
#include "markup/HtmlConst.h"
#include "platform/base/Ascii.h"

namespace {
std::string lowerCase(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = toLower(c);
    return lower;
}

/// Where it is found in the text that is being read. The log tells a few dozen at most.
void note(StyleFaults* faults, std::string_view text, std::string_view found, const std::string& fault) {
    constexpr size_t Enough = 500;
    if (!faults || fault.empty() || faults->size() >= Enough) return;
    const auto line = 1 + std::count(text.data(), found.data(), '\n');
    faults->push_back({static_cast<int>(line), fault});
}

/// The text without comments, of which the line feeds stay, and without the marks that hide a sheet from old
/// browsers.
std::string withoutComments(std::string_view text, StyleFaults* faults) {
    std::string plain;
    plain.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        if (text.substr(i).starts_with("/*")) {
            const size_t end = text.find("*/", i + 2);
            if (end == std::string_view::npos) {
                note(faults, text, text.substr(i), "a comment has no end: all behind it is left out");
                break;
            }
            plain.append(std::count(text.begin() + i, text.begin() + end, '\n'), '\n');
            i = end + 2;
        } else if (text.substr(i).starts_with("<!--")) {
            i += 4;
        } else if (text.substr(i).starts_with("-->")) {
            i += 3;
        } else {
            plain += text[i++];
        }
    }
    return plain;
}

/// The position of the first of these characters outside quotes and round brackets, or the end. A quote ends
/// with its line at the latest: it may be an apostrophe in a remark.
size_t findOutside(std::string_view text, std::string_view wanted, size_t from = 0) {
    char quote = 0;
    int depth = 0;
    for (size_t i = from; i < text.size(); ++i) {
        const char c = text[i];
        if (quote) {
            if (c == quote || c == '\n') quote = 0;
        } else if (depth == 0 && wanted.find(c) != std::string_view::npos) {
            return i;
        } else if (c == '"' || c == '\'') {
            quote = c;
        } else if (c == '(') {
            ++depth;
        } else if (c == ')' && depth > 0) {
            --depth;
        }
    }
    return text.size();
}

/// The bracket that closes the one at open, counting those between.
size_t endOfGroup(std::string_view text, size_t open) {
    int depth = 0;
    for (size_t i = open; i < text.size(); ++i) {
        if (text[i] == '{') ++depth;
        if (text[i] == '}' && --depth == 0) return i;
    }
    return text.size();
}

bool isNameChar(char c) {
    return isLetter(c) || isDigit(c) || c == '-' || c == '_' || (c & 0x80);
}

std::string_view takeName(std::string_view& text) {
    size_t end = 0;
    while (end < text.size() && isNameChar(text[end])) ++end;
    const std::string_view name = text.substr(0, end);
    text.remove_prefix(end);
    return name;
}

/// What stands between the square brackets: "name", "name=v" or "name='v'".
bool readAttribute(std::string_view condition, StyleSelector& selector) {
    const size_t equals = condition.find('=');
    const std::string_view name = trimmedStyleText(condition.substr(0, equals));
    const int id = HtmlConst::attrId(name);
    if (id < 0) return false;
    if (equals == std::string_view::npos) {
        selector.attributes.push_back({id, "", true});
        return true;
    }
    std::string_view value = trimmedStyleText(condition.substr(equals + 1));
    if (value.size() >= 2 && (value[0] == '"' || value[0] == '\'') && value.back() == value[0]) {
        value = value.substr(1, value.size() - 2);
    }
    selector.attributes.push_back({id, std::string(value), false});
    return true;
}

std::optional<StyleSelector> readSelector(std::string_view written) {
    std::string_view text = trimmedStyleText(written);
    if (text.empty()) return std::nullopt;
    StyleSelector selector;
    if (text[0] == '*') {
        text.remove_prefix(1);
    } else {
        selector.tag = lowerCase(takeName(text));
    }
    while (!text.empty()) {
        const char kind = text[0];
        text.remove_prefix(1);
        if (kind == '.' || kind == '#') {
            const std::string_view name = takeName(text);
            if (name.empty()) return std::nullopt;
            if (kind == '.') {
                selector.classes.emplace_back(name);
            } else {
                selector.id = name;
            }
        } else if (kind == '[') {
            const size_t end = text.find(']');
            if (end == std::string_view::npos || !readAttribute(text.substr(0, end), selector))
                return std::nullopt;
            text.remove_prefix(end + 1);
        } else {
            return std::nullopt;
        }
    }
    return selector;
}

/// The declarations of a part of a text without comments.
StyleMap readPart(const std::string& whole, std::string_view text, StyleFaults* faults) {
    StyleMap properties;
    while (!text.empty()) {
        const size_t end = findOutside(text, ";");
        const std::string_view declaration = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        const size_t colon = declaration.find(':');
        if (colon == std::string_view::npos) {
            const std::string_view left = trimmedStyleText(declaration);
            if (!left.empty()) note(faults, whole, left, "\"" + std::string(left) + "\" has no colon");
            continue;
        }
        const std::string_view name = trimmedStyleText(declaration.substr(0, colon));
        const std::string_view value = withoutImportance(trimmedStyleText(declaration.substr(colon + 1)));
        if (name.empty() || value.empty()) continue;
        const std::string key = lowerCase(name);
        if (faults) note(faults, whole, name, styleFault(key, value));
        if (!properties.get(key) || !isUnreadMeasure(key, value)) properties.put(key, value);
    }
    return properties;
}

/// Adds a rule for each of the selectors, which commas part.
void addRules(const std::string& whole, std::string_view selectors, const StyleMap& properties,
              std::vector<StyleRule>& rules, StyleFaults* faults) {
    while (!selectors.empty()) {
        const size_t comma = std::min(selectors.find(','), selectors.size());
        const std::string_view written = trimmedStyleText(selectors.substr(0, comma));
        selectors.remove_prefix(std::min(comma + 1, selectors.size()));
        if (const auto selector = readSelector(written))
            rules.push_back({*selector, properties});
        else if (!written.empty())
            note(faults, whole, written,
                 "the rule for \"" + std::string(written) + "\" is left out: it names no single element");
    }
}
}  // namespace

StyleMap readDeclarations(std::string_view written, StyleFaults* faults) {
    const std::string plain = withoutComments(written, faults);
    return readPart(plain, plain, faults);
}

std::vector<StyleRule> readStyleRules(std::string_view sheet, StyleFaults* faults) {
    const std::string plain = withoutComments(sheet, faults);
    std::string_view text = plain;
    std::vector<StyleRule> rules;
    while (true) {
        // "@charset" and "@import" end at their semicolon, without a block.
        const size_t end = trimmedStyleText(text).starts_with('@') ? findOutside(text, ";{") : text.size();
        if (end < text.size() && text[end] == ';') {
            const std::string_view rule = trimmedStyleText(text.substr(0, end));
            if (!rule.starts_with("@charset"))
                note(faults, plain, rule, "\"" + std::string(rule) + "\" is left out");
            text.remove_prefix(end + 1);
            continue;
        }
        const size_t open = text.find('{');
        if (open == std::string_view::npos) return rules;
        const std::string_view selectors = trimmedStyleText(text.substr(0, open));
        const bool isGroup = selectors.starts_with('@');  // rules for other media, or a font
        const size_t close = isGroup ? endOfGroup(text, open) : findOutside(text, "}", open + 1);
        if (isGroup) {
            note(faults, plain, selectors,
                 "all in \"" + std::string(selectors) + "\" is left out" +
                     (close == text.size() ? ", up to the end: a \"}\" is missing" : ""));
        } else {
            const std::string_view declarations = text.substr(open + 1, close - open - 1);
            addRules(plain, selectors, readPart(plain, declarations, faults), rules, faults);
        }
        text.remove_prefix(std::min(close + 1, text.size()));
    }
}
