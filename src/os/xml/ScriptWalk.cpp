#include "os/xml/ScriptWalk.h"

#include <cstring>

#include "platform/base/Ascii.h"

void ScriptWalk::step() {
    const char c = code_[at_], next = at_ + 1 < code_.size() ? code_[at_ + 1] : '\0';
    ++at_;
    if (place_ == Text) {
        if (c == '\\')
            at_ += next != '&';  // a reference may stand there
        else if ((c == quote_ && !isInClass_) || (c == '\n' && quote_ != '`'))
            place_ = Code, last_ = quote_;
        else if (quote_ == '/')
            isInClass_ = c == '[' || (isInClass_ && c != ']');
        return;
    }
    const bool endsBlock = c == '*' && next == '/';  // perhaps of a comment that began before the code
    if (endsBlock || (place_ == Line && c == '\n')) {
        place_ = Code;
        at_ += endsBlock;
    } else if (place_ == Code && c == '/' && (next == '/' || next == '*')) {
        place_ = next == '/' ? Line : Block;
        ++at_;
    } else if (place_ == Code && beginsText(c)) {
        place_ = Text;
        quote_ = c;
        isInClass_ = false;
    } else if (place_ == Code && !std::strchr(" \t\r\n", c)) {
        last_ = c;
    }
}

/// A "/" behind a value divides it.
bool ScriptWalk::beginsText(char c) const {
    if (c != '/') return c == '"' || c == '\'' || c == '`';
    const bool isBehindValue =
        last_ && (isLetter(last_) || isDigit(last_) || std::strchr("_$)]}\"'`", last_));
    return !isBehindValue || code_.substr(0, at_ - 1).ends_with("return ");
}
