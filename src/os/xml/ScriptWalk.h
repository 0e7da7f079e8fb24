// Goes through the code of a script, and knows what stands in its texts and regular expressions: markup there
// is the script's own.
#pragma once

#include <string_view>

class ScriptWalk {
  public:
    explicit ScriptWalk(std::string_view code) : code_(code) {}

    bool isAtEnd() const { return at_ >= code_.size(); }
    size_t at() const { return at_; }
    bool isInText() const { return place_ == Text; }
    bool isInCode() const { return place_ == Code; }  // neither in a text nor in a remark
    char quote() const { return quote_; }             // of that text, or a "/"
    /// To the next character, or behind two that belong together.
    void step();
    /// Past a text of which the walk knows nothing.
    void goTo(size_t at) { at_ = at; }

  private:
    enum Place { Code, Line, Block, Text };
    bool beginsText(char c) const;

    const std::string_view code_;
    size_t at_ = 0;
    Place place_ = Code;
    char quote_ = 0, last_ = 0;  // the last character that is no blank
    bool isInClass_ = false;     // "[^/]" in a regular expression
};
