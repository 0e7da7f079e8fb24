#include "os/json/JsonNode.h"

#include <algorithm>
#include <charconv>
#include <cstdio>

#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"

namespace {
constexpr size_t DeepestLevel = 512;  // trees are freed and written by recursion

/// Reads a document token by token and builds its tree from the top down.
class Reader {
  public:
    explicit Reader(std::string_view text) : text_(withoutByteOrderMark(text)) {}
    /// The root must be of that kind. Of an array whose elements somebody takes it keeps none.
    bool read(JsonNode::Kind kind, const JsonNode::Taker& take = {});
    JsonNode root;

  private:
    /// What is expected next. The numbers are told when something else comes.
    enum State {
        Start = 0,
        FirstLabel = 2,
        AfterMember = 3,
        NextLabel = 4,
        Colon = 5,
        MemberValue = 6,
        Element = 8,
        AfterElement = 9,
        Done = 99
    };
    /// Punctuation stands for itself.
    enum Token : char {
        Broken = 0,
        TextToken = '"',
        NumberToken = '0',
        TrueToken = 't',
        FalseToken = 'f',
        NullToken = 'n'
    };

    void skipBlanks();
    Token next();
    bool readText();
    bool readNumber();
    bool step(Token token);
    bool value(Token token);
    void close();

    std::string_view text_;
    size_t position_ = 0;
    size_t line_ = 1;
    std::string content_;  // of the last text or number
    State state_ = Start;
    std::vector<JsonNode*> open_;  // containers that aren't closed, the innermost last
    std::string label_;
};

void Reader::skipBlanks() {
    for (; position_ < text_.size(); ++position_) {
        const char c = text_[position_];
        if (c == '\n' || c == '\r') {
            ++line_;
        } else if (c != ' ' && c != '\t') {
            return;
        }
    }
}

Reader::Token Reader::next() {
    const char c = text_[position_];
    if (c == '"') return readText() ? TextToken : Broken;
    if (c == '-' || isDigit(c)) return readNumber() ? NumberToken : Broken;
    const std::string_view word = c == 't' ? "true" : c == 'f' ? "false" : c == 'n' ? "null" : "";
    if (word.empty() && std::string_view("{}[]:,").find(c) == std::string_view::npos) return Broken;
    if (!text_.substr(position_).starts_with(word)) return Broken;
    position_ += std::max(word.size(), size_t(1));
    return static_cast<Token>(c);
}

bool Reader::readText() {
    const size_t begin = ++position_;
    for (; position_ < text_.size(); ++position_) {
        const char c = text_[position_];
        if (c == '"') {
            content_ = text_.substr(begin, position_ - begin);
            ++position_;
            return true;
        }
        if (static_cast<unsigned char>(c) < 0x20) return false;
        if (c != '\\') continue;
        if (++position_ == text_.size()) return false;
        if (text_[position_] == 'u') {
            for (int i = 0; i < 4; ++i) {
                if (++position_ == text_.size() || hexValue(text_[position_]) < 0) return false;
            }
        } else if (std::string_view("\"/\\bfnrt").find(text_[position_]) == std::string_view::npos) {
            return false;
        }
    }
    return false;
}

bool Reader::readNumber() {
    const size_t begin = position_;
    const auto at = [&](std::string_view wanted) {
        return position_ < text_.size() && wanted.find(text_[position_]) != std::string_view::npos;
    };
    const auto digits = [&] {
        const size_t first = position_;
        while (position_ < text_.size() && isDigit(text_[position_])) ++position_;
        return position_ > first;
    };
    if (at("-")) ++position_;
    if (at("0")) {
        ++position_;
    } else if (!digits()) {
        return false;
    }
    if (at(".") && (++position_, !digits())) return false;
    if (at("eE")) {
        ++position_;
        if (at("+-")) ++position_;
        if (!digits()) return false;
    }
    content_ = text_.substr(begin, position_ - begin);
    return at(" \t\r\n,]}");
}

bool Reader::value(Token token) {
    const JsonNode::Kind kind = token == TextToken     ? JsonNode::Text
                                : token == NumberToken ? JsonNode::Number
                                : token == TrueToken   ? JsonNode::True
                                : token == FalseToken  ? JsonNode::False
                                : token == NullToken   ? JsonNode::Null
                                : token == '{'         ? JsonNode::Object
                                                       : JsonNode::Array;
    if (kind == JsonNode::Array && token != '[') return false;
    JsonNode& node = open_.back()->children.emplace_back(JsonNode{kind, {}, std::move(label_), {}});
    label_.clear();
    if (kind == JsonNode::Text || kind == JsonNode::Number) node.text = std::move(content_);
    if (kind == JsonNode::Object || kind == JsonNode::Array) {
        open_.push_back(&node);
        state_ = kind == JsonNode::Object ? FirstLabel : Element;
    } else {
        state_ = state_ == MemberValue ? AfterMember : AfterElement;
    }
    return open_.size() <= DeepestLevel;
}

void Reader::close() {
    open_.pop_back();
    state_ = open_.empty() ? Done : open_.back()->kind == JsonNode::Object ? AfterMember : AfterElement;
}

bool Reader::step(Token token) {
    switch (state_) {
        case Start:
            if (token != (root.kind == JsonNode::Object ? '{' : '[')) return false;
            open_.push_back(&root);
            state_ = root.kind == JsonNode::Object ? FirstLabel : Element;
            return true;
        case FirstLabel:
        case NextLabel:
            if (token == '}' && state_ == FirstLabel) return close(), true;
            if (token != TextToken) return false;
            label_ = std::move(content_);
            state_ = Colon;
            return true;
        case Colon:
            state_ = MemberValue;
            return token == ':' || (state_ = Colon, false);
        case AfterMember:
            if (token == '}') return close(), true;
            if (token != ',') return false;
            state_ = NextLabel;
            return true;
        case Element:  // so an array may end with a comma
            if (token == ']') return close(), true;
            return value(token);
        case AfterElement:
            if (token == ']') return close(), true;
            if (token != ',') return false;
            state_ = Element;
            return true;
        case MemberValue:
            return value(token);
        case Done:
            break;
    }
    return false;
}

bool Reader::read(JsonNode::Kind kind, const JsonNode::Taker& take) {
    root.kind = kind;
    while (skipBlanks(), position_ < text_.size()) {
        if (state_ == Done) return false;
        const Token token = next();
        if (token == Broken) return false;
        if (!step(token)) {
            std::fprintf(stderr, "JSON: state %d: defaulted at line %zd\n", state_, line_);
            return false;
        }
        if (take && state_ == AfterElement && open_.size() == 1 && !root.children.empty()) {
            if (!take(root.children.back())) return false;
            root.children.clear();
        }
    }
    return state_ == Done;
}
}  // namespace

bool JsonNode::isCalled(std::string_view wantedLabel) const {
    return label == wantedLabel ||
           (label.find('\\') != label.npos && unescapeJson(label) == unescapeJson(wantedLabel));
}

const JsonNode* JsonNode::find(std::string_view wantedLabel) const {
    if (kind != Object) return nullptr;
    for (const JsonNode& child : children) {
        if (child.isCalled(wantedLabel)) return &child;
    }
    return nullptr;
}

std::string JsonNode::plainText() const {
    if (kind == Text) return unescapeJson(text);
    return isPlain() ? write() : "";
}

std::string JsonNode::textOf(std::string_view wantedLabel) const {
    const JsonNode* member = find(wantedLabel);
    return member ? member->plainText() : "";
}

std::string JsonNode::write() const {
    std::string written;
    writeTo(written);
    return written;
}

void JsonNode::writeTo(std::string& out) const {
    const auto writeAll = [&](char open, char close) {
        out += open;
        for (const JsonNode& child : children) {
            if (&child != &children.front()) out += ',';
            if (kind == Object) out.append("\"").append(child.label).append("\":");
            child.writeTo(out);
        }
        out += close;
    };
    switch (kind) {
        case Text:
            out.append("\"").append(text).append("\"");
            break;
        case Number:
            out += text;
            break;
        case Object:
            writeAll('{', '}');
            break;
        case Array:
            writeAll('[', ']');
            break;
        case True:
            out += "true";
            break;
        case False:
            out += "false";
            break;
        case Null:
            out += "null";
            break;
    }
}

std::optional<JsonNode> JsonNode::parse(std::string_view document) {
    Reader reader(document);
    return reader.read(Object) ? std::optional(std::move(reader.root)) : std::nullopt;
}

bool JsonNode::takeElements(std::string_view array, const Taker& take) {
    return Reader(array).read(Array, take);
}

std::string escapeJson(std::string_view text) {
    static constexpr std::string_view special = "\"\\\b\f\n\r\t", letters = "\"\\bfnrt";
    std::string escaped;
    escaped.reserve(text.size());
    for (const char c : text) {
        const size_t at = special.find(c);
        if (at != special.npos) {
            escaped += {'\\', letters[at]};
        } else if (static_cast<unsigned char>(c) < 0x20) {
            char code[8];
            std::snprintf(code, sizeof code, "\\u%04x", c);
            escaped += code;
        } else {
            escaped += c;
        }
    }
    return escaped;
}

std::string unescapeJson(std::string_view text) {
    static constexpr std::string_view special = "\b\f\n\r\t", letters = "bfnrt";
    std::u16string pair;  // a character outside the basic plane takes two escapes
    std::string plain;
    const auto flush = [&] {
        plain += utf8FromUtf16(pair);
        pair.clear();
    };
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\\' && i + 5 < text.size() && text[i + 1] == 'u') {
            unsigned unit = 0;
            std::from_chars(text.data() + i + 2, text.data() + i + 6, unit, 16);
            pair += static_cast<char16_t>(unit);
            i += 5;
            continue;
        }
        flush();
        if (text[i] != '\\' || i + 1 == text.size()) {
            plain += text[i];
            continue;
        }
        const size_t at = letters.find(text[++i]);
        plain += at == letters.npos ? text[i] : special[at];
    }
    flush();
    return plain;
}
