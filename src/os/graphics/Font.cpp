#include "os/graphics/Font.h"

#include <algorithm>

#include "platform/graphics/TextPictures.h"

namespace {

/// Calls with each character or picture in a range of UTF-16 units, its width in whole pixels and the index
/// behind it, until the call answers false.
template <class Visit>
void forEachCharacter(std::u16string_view text, size_t first, size_t end, const UIFont& font, Visit visit) {
    text = text.substr(0, end);
    for (size_t i = first; i < end;) {
        const char32_t character = TextPictures::next(text, i);
        if (!visit(character, static_cast<int>(font.widthOfCharacter(character)), i)) return;
    }
}

}  // namespace

const UIFont& Font::getSysFont() {
    const int style = flags & (FontBold | FontItalic);
    if (!sysFont_ || sysFlags_ != style || sysSize_ != size) {
        sysFlags_ = style;
        sysSize_ = size;
        sysFont_ = style == (FontBold | FontItalic) ? UIFont::fontWithName("Helvetica-BoldOblique", size)
                   : style == FontBold              ? UIFont::boldSystemFontOfSize(size)
                   : style == FontItalic            ? UIFont::italicSystemFontOfSize(size)
                                                    : UIFont::systemFontOfSize(size);
    }
    return *sysFont_;
}

int Font::getHeight() {
    return static_cast<int>(getSysFont().leading() + extraSpacing);
}

int Font::measureTextWidth(const JRef<String*>& text, int first, int count) {
    return measureTextWidth(utf16(text), first, count);
}

int Font::measureTextWidth(std::u16string_view text, int first, int count) {
    const int length = static_cast<int>(text.size());
    if (first < 0 || count < 1 || first >= length) return 0;
    int widest = 0, line = 0;
    forEachCharacter(text, first, first + std::min(count, length - first), getSysFont(),
                     [&](char32_t character, int width, size_t) {
                         line = character == '\n' ? 0 : line + width;
                         widest = std::max(widest, line);
                         return true;
                     });
    return widest;
}

int Font::widthInOneLine(const JRef<String*>& text) {
    if (isEmpty(text)) return 0;
    const JRef<String*> line = newString(inOneLine(text->str()));
    return measureTextWidth(line, 0, line->NSLength());
}

int Font::drawnWidth(std::u16string_view line) {
    std::u32string characters;
    int measured = 0;
    forEachCharacter(line, 0, line.size(), getSysFont(), [&](char32_t character, int width, size_t) {
        characters += character;
        measured += width;
        return true;
    });
    return static_cast<int>(getSysFont().drawnWidth(characters, measured));
}

JRef<SizeExt*> Font::measureText(const JRef<String*>& text, int maxWidth) {
    return measureText(utf16(text), maxWidth);
}

JRef<SizeExt*> Font::measureText(std::u16string_view text, int maxWidth) {
    if (maxWidth <= 0 || text.empty()) return new SizeExt();
    int line = 0, rows = 1;
    forEachCharacter(text, 0, text.size(), getSysFont(), [&](char32_t character, int width, size_t) {
        const bool breaks = character == '\n' || line + width > maxWidth;
        if (breaks) ++rows;
        line = character == '\n' ? 0 : breaks ? width : line + width;
        return true;
    });
    return new SizeExt(rows > 1 ? maxWidth : line, rows * getHeight());
}

int Font::measureTextPos(std::u16string_view text, int start, int maxWidth, int* width) {
    if (text.empty() || start < 0 || start >= static_cast<int>(text.size())) return 0;
    int line = 0, end = start;
    if (maxWidth >= 1) {
        forEachCharacter(text, start, text.size(), getSysFont(),
                         [&](char32_t character, int own, size_t next) {
                             if (character != '\n' && end > start && line + own > maxWidth) return false;
                             end = static_cast<int>(next);
                             if (character == '\n') return false;
                             line += own;
                             return true;
                         });
    }
    if (width) *width = line;
    return end;
}
