// A text broken into the lines of a block: what labels measure and draw. Only for sources inside
// src/platform/.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/UIFont.h"

class TextLines {
  public:
    struct Line {
        std::u32string characters;  // without the blanks at its end
        CGFloat width = 0;
    };

    /// At least one line is kept, however low the room is. numberOfLines 0 means any number.
    TextLines(std::string_view text, const UIFont& font, CGSize room, UILineBreakMode mode,
              int numberOfLines);

    const std::vector<Line>& lines() const { return lines_; }
    /// Around all lines.
    CGSize size() const;

  private:
    /// Where the line that begins at start ends.
    size_t lineEnd(std::u32string_view text, size_t start, CGFloat width, bool byWords) const;
    /// The text with an ellipsis in place of what doesn't fit.
    std::u32string truncated(std::u32string_view text, CGFloat width, UILineBreakMode mode) const;
    CGFloat widthOf(std::u32string_view text) const;

    UIFont font_;
    std::vector<Line> lines_;
};
