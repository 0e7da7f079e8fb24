// One value of a JSON document with everything under it. Texts stay exactly as they are written in the
// document, escapes included, and numbers stay texts.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct JsonNode {
    enum Kind { Text, Number, Object, Array, True, False, Null };

    Kind kind = Null;
    std::string text;                // of a Text (without its quotes) or a Number
    std::string label;               // of a member of an object
    std::vector<JsonNode> children;  // members or elements in order; labels may repeat

    /// Whether the label says that: whoever wrote the document may have written any of its characters as an
    /// escape.
    bool isCalled(std::string_view wantedLabel) const;
    /// The first member with that label, or null.
    const JsonNode* find(std::string_view wantedLabel) const;
    /// A text, a number, true or false.
    bool isPlain() const { return kind != Object && kind != Array && kind != Null; }
    /// What a plain value says: a text without its escapes, a number, "true" or "false". Empty for others.
    std::string plainText() const;
    /// The same of the member with that label; empty without one.
    std::string textOf(std::string_view wantedLabel) const;
    /// Without white space.
    std::string write() const;
    void writeTo(std::string& out) const;

    /// None for text that is no complete document; a document is always an object.
    static std::optional<JsonNode> parse(std::string_view document);
    /// Hands over the elements of an array, one after the other, so that a long one takes no room. False for
    /// text that is no array, and as soon as one isn't taken.
    using Taker = std::function<bool(const JsonNode& element)>;
    static bool takeElements(std::string_view array, const Taker& take);
};

/// The text as it stands between the quotes of a document, and back.
std::string escapeJson(std::string_view text);
std::string unescapeJson(std::string_view text);
