#include "os/graphics/Font.h"

#include <algorithm>

#include "platform/base/Unicode.h"

namespace {

constexpr char32_t Joiner = 0x200D, PictureMark = 0xFE0F, Keycap = 0x20E3;

bool isFlagLetter(char32_t c) {
    return c >= 0x1F1E6 && c <= 0x1F1FF;
}
bool isSkinColor(char32_t c) {
    return c >= 0x1F3FB && c <= 0x1F3FF;
}

/// Families, flags, keys and hands with a colour are one picture, made of several characters: the index
/// behind all that belong to the one that ends at this index.
size_t endOfPicture(std::u16string_view text, size_t end, char32_t last) {
    constexpr char16_t ColorsAndFlags = 0xD83C;  // the first half of them
    while (end < text.size()) {
        const char16_t unit = text[end];
        if (last != Joiner && unit != Joiner && unit != PictureMark && unit != Keycap &&
            unit != ColorsAndFlags)
            break;
        size_t after = end;
        const char32_t next = nextCharacter(text, after);
        const bool endsFlag = isFlagLetter(last) && isFlagLetter(next);
        const bool belongs =
            last == Joiner || next == Joiner || next == PictureMark || next == Keycap || isSkinColor(next);
        if (next == '\n' || (!belongs && !endsFlag)) break;
        end = after;
        last = endsFlag ? 0 : next;
    }
    return end;
}

/// Calls with each character of a range of UTF-16 units, its width in whole pixels and the index behind it,
/// until the call answers false. The second half of a pair has no width of its own.
template <class Visit>
void forEachCharacter(std::u16string_view text, size_t first, size_t end, const UIFont& font, Visit visit) {
    text = text.substr(0, end);
    for (size_t i = first; i < end;) {
        const char32_t character = nextCharacter(text, i);
        int width = static_cast<int>(font.widthOfCharacter(character));
        // Nearly all characters are below those that join others, and stand alone.
        const bool mayGoOn = i < end && (character >= Joiner || text[i] >= Joiner);
        for (const size_t last = mayGoOn ? endOfPicture(text, i, character) : i; i < last;)
            width += static_cast<int>(font.widthOfCharacter(nextCharacter(text, i)));
        if (!visit(character, width, i)) return;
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
