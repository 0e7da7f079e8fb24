#include "os/xml/XmlParser.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstring>

#include "os/xml/ScriptWalk.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"

namespace {
enum ByteKind : unsigned char { NameStart = 1, NamePart = 2, Blank = 4 };

constexpr std::array<unsigned char, 256> byteKinds() {
    std::array<unsigned char, 256> kinds{};
    for (int c = 1; c < 256; ++c) {
        const bool letter =
            (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == ':' || c >= 128;
        const bool part = letter || (c >= '0' && c <= '9') || c == '-' || c == '.';
        kinds[c] = (letter ? NameStart : 0) | (part ? NamePart : 0) | (c <= 32 ? Blank : 0);
    }
    return kinds;
}
constexpr auto Kinds = byteKinds();
bool is(ByteKind kind, char c) {
    return Kinds[static_cast<unsigned char>(c)] & kind;
}

constexpr size_t LongestReference = 10;
constexpr std::pair<std::string_view, char> NamedReferences[] = {
    {"lt", '<'}, {"gt", '>'}, {"amp", '&'}, {"quot", '"'}, {"apos", '\''}, {"nbsp", ' '}};

/// Where the first of the marks stands in a script. In its comments they count, in its texts they don't.
size_t findInCode(std::string_view code, std::initializer_list<std::string_view> marks) {
    const auto isThere = [code](std::string_view mark) { return code.find(mark) != code.npos; };
    if (std::ranges::none_of(marks, isThere)) return code.npos;
    for (ScriptWalk walk(code); !walk.isAtEnd(); walk.step()) {
        const std::string_view rest = code.substr(walk.at());
        // So programs write a "]]>" that stands in the script.
        if (*marks.begin() == "]]>" && rest.starts_with("]]><![CDATA[")) return walk.at();
        for (const std::string_view mark : marks) {
            const bool isCompared = mark[0] != '<' && rest.size() > mark.size() && isDigit(rest[mark.size()]);
            if (!walk.isInText() && rest.starts_with(mark) && !isCompared) return walk.at();  // "a[b[0]]>1"
        }
    }
    return code.npos;
}
}  // namespace

size_t XmlParser::endOfTag(std::string_view markup, size_t start) {
    char quote = 0;
    for (size_t at = start; at < markup.size(); ++at) {
        const char c = markup[at];
        if (c == '>' && !quote) return at + 1;
        if (quote ? c == quote : c == '"' || c == '\'') quote = quote ? 0 : c;
    }
    return markup.npos;
}

// A zero byte ends the text, wherever it stands.
XmlParser::XmlParser(const JRef<String*>& text, Scripts scripts)
    : owner_(text), source_(text ? std::string_view(text->c_str()) : std::string_view()), scripts_(scripts) {}

int XmlParser::lineNumber() const {
    const auto reached = source_.begin() + std::min(position_, faultPosition_);
    return 1 + static_cast<int>(std::count(source_.begin(), reached, '\n'));
}

ParseEventType XmlParser::fault(std::string reason) {
    faultReason_ = std::move(reason);
    faultPosition_ = std::min(faultPosition_, position_);
    text_ = {};
    return EventFault;
}

ParseEventType XmlParser::read() {
    start_ = position_;
    decoded_.clear();
    attributes_.clear();
    if (endTagPending_) {
        endTagPending_ = false;
        text_ = open_.back();
        open_.pop_back();
        return EventEndTag;
    }
    if (atEnd()) {
        text_ = {};
        if (!open_.empty()) faultReason_ = "the text ends before </" + std::string(open_.back()) + ">";
        return EventEndOfDocument;
    }
    if (const size_t length = isInCode_ ? lengthOfCode() : 0) return readCode(length);
    if (source_[position_] != '<') return readText('<', text_);
    ++position_;
    if (take('/')) return readEndTag();
    if (take('?')) return readUpTo("?>", EventProcessingInstruction);
    if (!take('!')) return readStartTag();
    if (take('['))
        return take("CDATA[") ? readUpTo("]]>", EventText) : fault("\"<![\" begins no CDATA section");
    if (take('-')) return take('-') ? readUpTo("-->", EventComment) : fault("\"<!-\" begins no comment");
    return readDoctype();
}

ParseEventType XmlParser::readStartTag() {
    const std::string_view name = readName();
    if (name.empty()) return fault("a \"<\" begins no tag; write \"&lt;\"");
    const auto inTag = [name](const char* what) { return "in <" + std::string(name) + "> " + what; };
    while (true) {
        skipWhitespace();
        if (take('>')) break;
        if (take('/')) {
            skipWhitespace();
            if (!take('>')) return fault(inTag("\"/\" is not followed by \">\""));
            endTagPending_ = true;
            break;
        }
        Attribute attribute;
        attribute.name = readName();
        if (attribute.name.empty()) return fault(inTag("an attribute or \">\" is expected"));
        skipWhitespace();
        if (!take('=')) return fault(inTag("an attribute has no value"));
        skipWhitespace();
        if (atEnd()) return fault(inTag("the text ends"));
        const char quote = source_[position_];
        if (quote != '"' && quote != '\'') return fault(inTag("a value is not in quotes"));
        ++position_;
        if (readText(quote, attribute.value) == EventBrokenText || atEnd())
            return fault(inTag("a value has no end, or holds a bare \"<\" or \"&\""));
        ++position_;
        attributes_.push_back(attribute);
    }
    if (open_.size() >= DeepestLevel) return fault("the elements are nested too deeply");
    open_.push_back(name);
    isInCode_ = !endTagPending_ && beginsCode(name);
    const std::string_view code = source_.substr(position_, isInCode_ ? endOfCode() - position_ : 0);
    hasReferences_ = code.find('&') != code.npos && isWellFormed(code);
    text_ = name;
    return EventStartTag;
}

ParseEventType XmlParser::readEndTag() {
    skipWhitespace();
    const std::string_view name = readName();
    skipWhitespace();
    if (!take('>')) return fault("\"</" + std::string(name) + "\" is not followed by \">\"");
    if (open_.empty()) return fault("</" + std::string(name) + "> closes nothing");
    if (open_.back() != name)
        return fault("</" + std::string(name) + "> stands where <" + std::string(open_.back()) +
                     "> is still open");
    open_.pop_back();
    isInCode_ = false;
    text_ = name;
    return EventEndTag;
}

ParseEventType XmlParser::readDoctype() {
    const size_t begin = position_;
    for (int depth = 1; !atEnd(); ++position_) {
        if (source_.substr(position_).starts_with("<!--")) {
            const size_t end = source_.find("-->", position_ + 4);
            if (end == std::string_view::npos) break;
            position_ = end + 2;
            continue;
        }
        if (source_[position_] == '<') ++depth;
        if (source_[position_] == '>' && --depth == 0) {
            text_ = source_.substr(begin, position_ - begin);
            ++position_;
            return EventDoctype;
        }
    }
    return fault("the document type has no end");
}

ParseEventType XmlParser::readUpTo(std::string_view mark, ParseEventType type) {
    const size_t end = isInCode_ ? endOfSection(mark) : source_.find(mark, position_);
    if (end == std::string_view::npos) {
        position_ = source_.size();
        return fault("\"" + std::string(mark) + "\" is missing");
    }
    text_ = source_.substr(position_, end - position_);
    position_ = end + mark.size();
    return type;
}

/// Up to the stop byte, which is left. Text without references is a view of the source; else it is put
/// together in decoded_, which never grows beyond the source and so never moves.
ParseEventType XmlParser::readText(char stop, std::string_view& into) {
    const bool inAttribute = stop != '<';
    const size_t begin = position_, decodedBegin = decoded_.size();
    bool blank = true, referred = false;
    size_t copied = begin;  // the source is copied up to here
    const auto finish = [&] {
        if (referred) decoded_.append(source_, copied, position_ - copied);
        into = referred ? std::string_view(decoded_).substr(decodedBegin)
                        : source_.substr(begin, position_ - begin);
    };
    for (; !atEnd(); ++position_) {
        const char c = source_[position_];
        if (c == stop) break;
        if (c == '<' && inAttribute)
            return faultPosition_ = std::min(faultPosition_, position_), EventBrokenText;
        if (c != '&') {
            blank = blank && is(Blank, c);
            continue;
        }
        if (decoded_.capacity() < source_.size()) decoded_.reserve(source_.size());
        decoded_.append(source_, copied, position_ - copied);
        referred = true;
        const size_t nameBegin = position_ + 1;
        size_t nameEnd = nameBegin;
        while (nameEnd < source_.size() && source_[nameEnd] != ';' && source_[nameEnd] != stop) ++nameEnd;
        const std::string_view name = source_.substr(nameBegin, nameEnd - nameBegin);
        if (nameEnd == source_.size() || source_[nameEnd] != ';' || !decodeReference(name)) {
            faultPosition_ = std::min(faultPosition_, position_);
            decoded_.append("&").append(name);
            position_ = copied = nameEnd;
            finish();
            return EventBrokenText;
        }
        blank = false;
        position_ = nameEnd;
        copied = nameEnd + 1;
    }
    finish();
    return blank ? EventBlankText : EventText;
}

/// What begins with a tag is no code, but a template, or stands behind a script that nobody has closed.
bool XmlParser::beginsCode(std::string_view tag) const {
    if (scripts_ == Scripts::AreMarkup || !equalsIgnoringCase(tag, "script")) return false;
    size_t first = position_;
    while (first < source_.size() && is(Blank, source_[first])) ++first;
    const std::string_view inside = source_.substr(first);
    return (!inside.starts_with('<') || inside.starts_with("<!")) &&
           inside.find("</" + std::string(tag)) != inside.npos;
}

size_t XmlParser::endOfCode() const {
    return std::min(source_.find("</" + std::string(open_.back()), position_), source_.size());
}

/// Up to the end of the script, or to a comment or CDATA section round its code.
size_t XmlParser::lengthOfCode() const {
    const std::string_view code = source_.substr(position_, endOfCode() - position_);
    return std::min(findInCode(code, {"<!--", "<![CDATA["}), code.size());
}

/// Of such a comment or section. One of a single line holds words, with apostrophes, and no code; nor may a
/// stray quote lead beyond the script.
size_t XmlParser::endOfSection(std::string_view mark) const {
    const size_t first = source_.find(mark, position_), endOfScript = endOfCode();
    if (mark == "-->" && first < source_.find('\n', position_)) return first;
    const size_t length = findInCode(source_.substr(position_), {mark});
    const bool isOfAnother =
        length == source_.npos || (first < endOfScript && position_ + length > endOfScript);
    return isOfAnother ? first : position_ + length;
}

/// In code that is no XML a "&lt;" in a text stays what it is, as on the web.
bool XmlParser::isWellFormed(std::string_view code) {
    XmlParser parser(newString("<a>" + std::string(code) + "</a>"));
    while (true) {
        const ParseEventType event = parser.read();
        if (event == EventFault || event == EventBrokenText) return false;
        if (event == EventEndOfDocument) return parser.faultReason().empty();
    }
}

/// Behind the reference that closes what the one at "start" opens, in the same line.
static size_t endOfEncodedText(std::string_view code, size_t start, size_t length) {
    const std::string_view quote = code.substr(start, length);
    for (size_t at = start + length; (at = code.find(quote, at)) != code.npos; at += length) {
        const size_t slashes = at - 1 - code.find_last_not_of('\\', at - 1);
        if (slashes % 2 == 0)
            return code.substr(start, at - start).find('\n') == code.npos ? at + length : code.npos;
    }
    return code.npos;
}

void XmlParser::decodeAll(std::string_view text) {
    size_t copied = 0;
    for (size_t mark = 0; (mark = text.find('&', mark)) != text.npos; ++mark) {
        const size_t end = text.substr(mark, LongestReference).find(';');
        if (end == text.npos) continue;
        decoded_.append(text, copied, mark - copied);
        copied = mark + (decodeReference(text.substr(mark + 1, end - 1)) ? end + 1 : 0);
    }
    decoded_.append(text, copied);
}

ParseEventType XmlParser::readCode(size_t length) {
    const std::string_view code = source_.substr(position_, length);
    position_ += length;
    const bool hasDouble = code.find('"') != code.npos, hasSingle = code.find('\'') != code.npos;
    size_t copied = 0;
    const size_t last = code.rfind('&');
    for (ScriptWalk walk(code); last != code.npos && walk.at() <= last; walk.step()) {
        const size_t mark = walk.at();
        if (code[mark] != '&' || mark < copied || (walk.isInText() && !hasReferences_)) continue;
        const size_t end = code.substr(mark, LongestReference).find(';');
        if (end == code.npos) continue;
        const std::string_view name = code.substr(mark + 1, end - 1);
        // In "replace(/'/g, '&#39;')" it is a text of its own. A program that encodes all leaves no quote.
        const char32_t meant = referredCharacter(name);
        const bool isQuote = (meant == '"' && hasDouble) || (meant == '\'' && hasSingle);
        const char before = mark ? code[mark - 1] : '\0',
                   behind = mark + end + 1 < length ? code[mark + end + 1] : '\0';
        if (isQuote && before == behind && (before == '"' || before == '\'' || before == '/')) continue;
        decoded_.append(code, copied, mark - copied);
        // An encoded quote in the code itself begins a text that ends at the next one: JSON that a template
        // has escaped. Apostrophes and slashes in it are words.
        const size_t close = (meant == '"' || meant == '\'') && walk.isInCode()
                                 ? endOfEncodedText(code, mark, end + 1)
                                 : code.npos;
        if (close != code.npos) {
            decodeAll(code.substr(mark, close - mark));
            copied = close;
            walk.goTo(close - 1);
            continue;
        }
        // What a stranger has written into a text doesn't end it: servers encode the quotes in it, and no
        // more.
        const size_t slashes = mark - 1 - std::min(code.find_last_not_of('\\', mark - 1), mark);
        const bool isLineEnd = walk.isInText() && (meant == '\n' || meant == '\r');
        const bool endsText = isLineEnd || meant == char32_t(walk.quote()) || meant == '\\';
        if (walk.isInText() && endsText && slashes % 2 == 0) decoded_ += '\\';
        if (isLineEnd) decoded_ += meant == '\n' ? 'n' : 'r';
        copied = mark + (isLineEnd || decodeReference(name) ? end + 1 : 0);
    }
    decoded_.append(code, copied);
    text_ = decoded_;
    return std::ranges::all_of(code, [](char c) { return is(Blank, c); }) ? EventBlankText : EventText;
}

char32_t XmlParser::referredCharacter(std::string_view name) {
    if (!name.starts_with('#')) {
        for (const auto& [known, character] : NamedReferences) {
            if (name == known) return character;
        }
        return 0;
    }
    const bool hexadecimal = name.starts_with("#x");
    name.remove_prefix(hexadecimal ? 2 : 1);
    const char* end = name.data() + name.size();
    unsigned number = 0;
    const auto [after, error] = std::from_chars(name.data(), end, number, hexadecimal ? 16 : 10);
    const bool isCharacter = number <= 0x10FFFF && (number < 0xD800 || number >= 0xE000);
    return error == std::errc() && after == end && isCharacter ? number : 0;
}

/// Of the control characters only white space is taken.
bool XmlParser::decodeReference(std::string_view name) {
    const char32_t character = referredCharacter(name);
    if (character < 32 && character != '\t' && character != '\n' && character != '\r') return false;
    appendUtf8(decoded_, character);
    return true;
}

std::string_view XmlParser::readName() {
    const size_t begin = position_;
    if (atEnd() || !is(NameStart, source_[position_])) return {};
    while (!atEnd() && is(NamePart, source_[position_])) ++position_;
    return source_.substr(begin, position_ - begin);
}

void XmlParser::skipWhitespace() {
    while (!atEnd() && is(Blank, source_[position_])) ++position_;
}

bool XmlParser::take(char expected) {
    if (atEnd() || source_[position_] != expected) return false;
    ++position_;
    return true;
}

bool XmlParser::take(std::string_view expected) {
    if (source_.compare(position_, expected.size(), expected) != 0) return false;
    position_ += expected.size();
    return true;
}
