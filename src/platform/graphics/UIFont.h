// Fonts and the measuring of texts. A font is a small value that points at a shared record of its glyphs;
// widths of characters are looked up there, so measuring long texts character by character is cheap.
// Latin texts are set in Liberation Sans, Chinese ones in Noto Sans CJK. Main thread only.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/CGGeometry.h"

class FontFace;

/// How texts that are wider than their rectangle are treated.
enum UILineBreakMode {
    UILineBreakModeWordWrap = 0,
    UILineBreakModeCharacterWrap = 1,
    UILineBreakModeClip = 2,
    UILineBreakModeHeadTruncation = 3,
    UILineBreakModeTailTruncation = 4,
    UILineBreakModeMiddleTruncation = 5
};

enum UITextAlignment { UITextAlignmentLeft = 0, UITextAlignmentCenter = 1, UITextAlignmentRight = 2 };

class UIFont {
  public:
    /// The system font of 17 points.
    UIFont();

    static UIFont systemFontOfSize(CGFloat size);
    static UIFont boldSystemFontOfSize(CGFloat size);
    static UIFont italicSystemFontOfSize(CGFloat size);
    /// "Helvetica", "Helvetica-Bold", "Helvetica-Oblique" and "Helvetica-BoldOblique"; any other name gives
    /// the system font.
    static UIFont fontWithName(std::string_view name, CGFloat size);
    UIFont fontWithSize(CGFloat size) const;

    /// From now on every font measures each character 10 wide and each line 20 high, whatever its size, so
    /// that tests can tell where texts end. Call it before the first text is measured.
    static void useTestFont(bool on);
    /// The line height that the system font has at a size, also while the test font is in use.
    static CGFloat lineHeightOfSize(CGFloat size);

    CGFloat pointSize() const;
    /// The height of a whole line, not the gap between two lines: callers stack lines by it.
    CGFloat leading() const;
    CGFloat lineHeight() const { return leading(); }
    /// From a line's top to the foot of its letters.
    CGFloat ascender() const;

    /// The width of one character, given as a Unicode code point.
    CGFloat widthOfCharacter(char32_t character) const;
    /// The width of a text in one line, see inOneLine.
    CGFloat widthOfText(std::string_view text) const;
    /// What a line takes on the screen whose characters have been measured one by one: Arabic letters join,
    /// and are narrower then. Lines are broken by the measured widths, so that any part of one fits, and
    /// placed by this.
    CGFloat drawnWidth(std::u32string_view characters, CGFloat measured) const;

    bool operator==(const UIFont& other) const = default;
    const FontFace& face() const { return *face_; }

  private:
    explicit UIFont(const FontFace& face) : face_(&face) {}
    const FontFace* face_;  // faces live as long as the program
};

/// The size of a text in one line.
CGSize sizeWithFont(std::string_view text, const UIFont& font);
/// The size of a text that is wrapped (by words or characters) at the width. Lines that don't fit into the
/// height aren't counted; numberOfLines 0 means any number.
CGSize sizeWithFont(std::string_view text, const UIFont& font, CGSize constrainedToSize,
                    UILineBreakMode lineBreakMode = UILineBreakModeWordWrap, int numberOfLines = 0);
