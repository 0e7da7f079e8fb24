#include "html/preview/SheetTable.h"

#include <algorithm>

#include "html/css/MyStyle.h"
#include "os/base/Texts.h"
#include "os/utils/Encodings.h"
#include "os/xml/XmlParser.h"
#include "platform/base/Ascii.h"

namespace {

// What isn't listed might fetch, run or lead somewhere.
constexpr std::string_view Tags =
    " a b big br div font hr i li ol p pre small span strike strong superscript table td th tr u ul ";
constexpr std::string_view Attributes =
    " align bgcolor border bordercolor cellpadding cellspacing color colspan cols fixedcol fixedrow height"
    " ispreview rowspan rows size valign width ";
constexpr std::string_view Styles =
    " align background-color border-bottom-size border-color border-left-size border-radius"
    " border-right-size border-size border-top-size color display font-size font-style font-weight height"
    " line-height margin margin-bottom margin-left margin-right margin-top max-width min-width padding"
    " padding-bottom padding-left padding-right padding-top text-align text-decoration text-valign"
    " vertical-align width ";

bool isAmong(std::string_view words, const std::string& word) {
    return words.find(" " + word + " ") != words.npos;
}

std::string inLowerCase(std::string_view text) {
    std::string lower(text);
    std::ranges::transform(lower, lower.begin(), toLower);
    return lower;
}

std::string looksIn(std::string_view style) {
    const StyleMap all = MyStyle::parseDeclarations(newString(style));
    std::string looks;
    for (int i = 0; i < all.size(); ++i) {
        const std::string &name = all.keyAt(i)->str(), &value = all.valueAt(i)->str();
        if (isAmong(Styles, name) && value.find(':') == value.npos) looks += name + ":" + value + ";";
    }
    return looks;
}

/// What may stay of an attribute's value.
std::string safeValue(const std::string& tag, const std::string& name, std::string_view value) {
    if (name == "style") return looksIn(value);
    if (tag != "a" || name != "href") return isAmong(Attributes, name) ? std::string(value) : std::string();
    const std::string address = inLowerCase(value);
    const bool isOfWeb = address.starts_with("http://") || address.starts_with("https://");
    return isOfWeb ? "browser:" + std::string(value) : std::string();
}

void addTag(const XmlParser& parser, const std::string& tag, bool isStart, std::string& to) {
    to += (isStart ? "<" : "</") + tag;
    for (const auto& [written, value] : parser.attributes()) {
        const std::string name = inLowerCase(written), safe = safeValue(tag, name, value);
        if (!safe.empty()) to += " " + name + "=\"" + Utils::escapexml(newString(safe))->str() + "\"";
    }
    to += ">";
}

}  // namespace

std::string SheetTable::in(const JRef<String*>& text) {
    XmlParser parser(text);
    std::string table;
    int depth = 0;
    bool isCode = false;  // which nobody is to read
    while (true) {
        const ParseEventType event = parser.read();
        if (event == EventFault || event == EventEndOfDocument) return {};
        if (event == EventStartTag || event == EventEndTag) {
            const bool isStart = event == EventStartTag;
            const std::string tag = inLowerCase(parser.text());
            if (depth == 0 && !(isStart && tag == "table")) continue;
            depth += isStart ? 1 : -1;
            isCode = isStart && (tag == "script" || tag == "style");
            if (isAmong(Tags, tag)) addTag(parser, tag, isStart, table);
            if (depth == 0) return table;
        } else if (depth > 0 && !isCode &&
                   (event == EventText || event == EventBlankText || event == EventBrokenText)) {
            const int start = parser.getStartOffset();
            const std::string written = text->str().substr(start, parser.getEndOffset() - start);
            const bool isMarkup = event != EventBrokenText && !written.starts_with("<![CDATA[");
            table += isMarkup ? written : Utils::escapexml(newString(parser.text()))->str();
        }
    }
}
