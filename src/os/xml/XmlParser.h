// The pull tokenizer under everything that the client reads as markup: pages, settings files, answers of
// servers. It hands out one event at a time, checks that tags close in order, decodes references and counts
// lines. There are no namespaces and no document types; attribute values must be quoted. It makes no objects:
// texts are views that hold until the next event.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "os/base/JRef.h"
#include "os/base/String.h"

enum ParseEventType {
    EventFault = 0,  // the markup is not well formed here; nothing can be read after it
    EventComment = 1,
    EventDoctype = 2,
    EventEndOfDocument = 8,  // also when elements are still open
    EventEndTag = 16,        // one for every start tag, also for "<br/>"
    EventProcessingInstruction = 32,
    EventStartTag = 64,
    EventText = 128,       // also CDATA sections
    EventBlankText = 256,  // only bytes 1 to 32
    EventBrokenText = -1,  // ends with "&" and the name of the reference that nobody knows
};

class XmlParser {
  public:
    /// Deeper elements are a fault: trees are freed and walked by recursion.
    static constexpr size_t DeepestLevel = 512;

    struct Attribute {
        std::string_view name;   // as written
        std::string_view value;  // references decoded
    };

    /// The character that a reference names, given without its "&" and ";"; 0 when it names none.
    static char32_t referredCharacter(std::string_view name);

    /// Behind the tag that begins there, whatever its attributes hold; npos if it doesn't end.
    static size_t endOfTag(std::string_view markup, size_t start);

    /// In a page the code in a <script> is text: tags in its strings belong to it, and so does a bare "<".
    enum class Scripts { AreMarkup, AreText };

    explicit XmlParser(const JRef<String*>& text, Scripts scripts = Scripts::AreMarkup);
    XmlParser(const XmlParser&) = delete;

    ParseEventType read();
    /// The tag's name as written, the text, the comment ...
    std::string_view text() const { return text_; }
    /// Of a start tag, in the order written, repeated names included.
    const std::vector<Attribute>& attributes() const { return attributes_; }
    /// Where the last event begins and ends, in bytes of the text.
    int getStartOffset() const { return static_cast<int>(start_); }
    int getEndOffset() const { return static_cast<int>(position_); }
    /// The line, counted from 1, that was reached, or that of the first fault.
    int lineNumber() const;
    /// What was wrong at the last EventFault, or is missing at the end, in words for the markup's author.
    const std::string& faultReason() const { return faultReason_; }

  private:
    ParseEventType fault(std::string reason);
    ParseEventType readStartTag();
    ParseEventType readEndTag();
    ParseEventType readDoctype();
    /// Everything up to the closing mark, which is passed over.
    ParseEventType readUpTo(std::string_view mark, ParseEventType type);
    ParseEventType readText(char stop, std::string_view& into);
    bool beginsCode(std::string_view tag) const;
    size_t endOfCode() const;
    size_t lengthOfCode() const;
    size_t endOfSection(std::string_view mark) const;
    static bool isWellFormed(std::string_view code);
    ParseEventType readCode(size_t length);
    bool decodeReference(std::string_view name);
    void decodeAll(std::string_view text);
    std::string_view readName();
    void skipWhitespace();
    bool take(char expected);
    bool take(std::string_view expected);
    bool atEnd() const { return position_ >= source_.size(); }

    const JRef<String*> owner_;  // keeps the bytes alive
    const std::string_view source_;
    size_t position_ = 0;
    size_t start_ = 0;
    size_t faultPosition_ = std::string_view::npos;
    std::string faultReason_;
    std::string_view text_;
    std::vector<Attribute> attributes_;
    std::vector<std::string_view> open_;  // names of the open elements, the innermost last
    bool endTagPending_ = false;          // after "<br/>"
    const Scripts scripts_;
    bool isInCode_ = false;       // of a script that is text
    bool hasReferences_ = false;  // and means "<" by "&lt;" in its texts, too
    std::string decoded_;         // texts of this event that held references
};
