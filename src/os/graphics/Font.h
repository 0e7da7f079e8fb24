// The font that a view draws its text in, and the measuring of texts by which lines are broken: character by
// character, in whole pixels.
#pragma once

#include <optional>
#include <string_view>

#include "os/base/String.h"
#include "os/graphics/Geometry.h"
#include "platform/graphics/UIFont.h"

enum FontFlag {
    FontBold = 1,
    FontItalic = 2,
    FontUnderline = 4,
    FontLineThrough = 0x20,
    FontDoubleLine = 0x40  // at one and two thirds of the row
};

class Font : public Object {
  public:
    Font(int fontFlags, int pointSize) : flags(fontFlags), size(pointSize) {}

    int flags;
    int size;              // points
    int extraSpacing = 0;  // pixels added to each line's height

    const UIFont& getSysFont();
    /// Of one line.
    int getHeight();

    /// Positions and counts are UTF-16 units; a character of two units is measured whole at its first one.
    /// The width of the widest line in the range.
    int measureTextWidth(const JRef<String*>& text, int first, int count);
    int measureTextWidth(std::u16string_view text, int first, int count);
    /// Of a text that is drawn as one line, whatever lines it has.
    int widthInOneLine(const JRef<String*>& text);
    /// What one line takes on the screen, see UIFont.
    int drawnWidth(std::u16string_view line);
    /// The size when wrapped at a width.
    JRef<SizeExt*> measureText(const JRef<String*>& text, int maxWidth);
    JRef<SizeExt*> measureText(std::u16string_view text, int maxWidth);
    /// The index after the last character from start that fits into a line of that width; at least one does.
    int measureTextPos(std::u16string_view text, int start, int maxWidth, int* width = nullptr);

  private:
    std::optional<UIFont> sysFont_;
    int sysFlags_ = 0;  // what sysFont_ was made for
    int sysSize_ = 0;
};

/// The text in UTF-16 units, as measuring and drawing count them.
inline std::u16string_view utf16(const JRef<String*>& text) {
    return text ? std::u16string_view(reinterpret_cast<const char16_t*>(text->getJunichars()),
                                      static_cast<size_t>(text->getJunicharLen()))
                : std::u16string_view();
}
