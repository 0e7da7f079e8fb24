#include "platform/graphics/TextLines.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/FontFace.h"
#include "platform/graphics/LineBreaks.h"
#include "platform/graphics/TextPictures.h"

namespace {

constexpr char32_t Ellipsis = 0x2026;

bool isBlank(char32_t c) {
    return c == ' ' || c == '\t' || c == 0x3000;
}

}  // namespace

TextLines::TextLines(std::string_view text, const UIFont& font, CGSize room, UILineBreakMode mode,
                     int numberOfLines)
    : font_(font) {
    const std::string line = numberOfLines == 1 ? inOneLine(text) : std::string();
    if (numberOfLines == 1) text = line;
    std::u32string characters;
    characters.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        const char32_t next = TextPictures::next(text, i);
        if (next != '\r') characters += next;
    }
    auto most = static_cast<size_t>(std::clamp(std::floor(room.height / font.leading()), 1.0, 1e6));
    if (numberOfLines > 0) most = std::min(most, static_cast<size_t>(numberOfLines));
    const bool truncates = mode >= UILineBreakModeHeadTruncation;
    const bool wraps = mode != UILineBreakModeClip;
    const std::u32string_view all = characters;

    size_t paragraph = 0;  // its end
    for (size_t start = 0; start < all.size() && lines_.size() < most;) {
        if (start == 0 || start > paragraph) paragraph = std::min(all.find(U'\n', start), all.size());
        size_t end =
            wraps ? lineEnd(all.substr(0, paragraph), start, room.width, mode != UILineBreakModeCharacterWrap)
                  : paragraph;
        Line line;
        if (truncates && lines_.size() + 1 == most && end < paragraph) {
            line.characters = truncated(all.substr(start, paragraph - start), room.width, mode);
            end = paragraph;
        } else {
            size_t shown = end;
            while (wraps && shown > start && isBlank(all[shown - 1]) && end < paragraph) --shown;
            line.characters = all.substr(start, shown - start);
        }
        line.width = widthOf(line.characters);
        lines_.push_back(std::move(line));
        start = end == paragraph ? end + 1 : end;
    }
    if (!all.empty() && all.back() == '\n' && lines_.size() < most) lines_.emplace_back();
}

CGSize TextLines::size() const {
    CGSize size{0, static_cast<CGFloat>(lines_.size()) * font_.leading()};
    for (const Line& line : lines_) size.width = std::max(size.width, line.width);
    return size;
}

size_t TextLines::lineEnd(std::u32string_view text, size_t start, CGFloat width, bool byWords) const {
    CGFloat used = 0;
    size_t wordEnd = start;
    for (size_t i = start; i < text.size(); ++i) {
        if (i > start && canLineEndBetween(text[i - 1], text[i])) wordEnd = i;
        used += font_.face().widthOf(text[i]);
        if (used <= width || isBlank(text[i])) continue;
        if (byWords && wordEnd > start) return wordEnd;
        return std::max(i, start + 1);
    }
    return text.size();
}

std::u32string TextLines::truncated(std::u32string_view text, CGFloat width, UILineBreakMode mode) const {
    const CGFloat room = width - font_.face().widthOf(Ellipsis);
    size_t front = 0, back = 0;  // characters kept at each end
    CGFloat used = 0;
    while (front + back < text.size()) {
        const bool atFront = mode == UILineBreakModeTailTruncation ||
                             (mode == UILineBreakModeMiddleTruncation && front <= back);
        used += font_.face().widthOf(atFront ? text[front] : text[text.size() - 1 - back]);
        if (used > room) break;
        ++(atFront ? front : back);
    }
    std::u32string kept(text.substr(0, front));
    kept += Ellipsis;
    return kept.append(text.substr(text.size() - back));
}

CGFloat TextLines::widthOf(std::u32string_view text) const {
    CGFloat width = 0;
    for (const char32_t character : text) width += font_.face().widthOf(character);
    return width;
}
