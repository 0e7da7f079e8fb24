#include "html/view/text/WrappedText.h"

#include <algorithm>

#include "os/graphics/Font.h"
#include "platform/base/Unicode.h"
#include "platform/graphics/LineBreaks.h"

WrappedText WrappedText::of(Font& font, std::u16string_view text, int firstWidth, int width, int mostLines,
                            int roomAfter) {
    WrappedText lines;
    if (width < 1) return lines;  // no line would ever take a character
    const int length = static_cast<int>(text.size());
    for (int start = 0; start < length && lines.lineCount < mostLines;) {
        const int room = lines.lineCount == 0 ? firstWidth : width;
        const int fitting = font.measureTextPos(text, start, room);
        int end = fitting;
        while (end < length && text[end] == u' ') ++end;
        const bool endsItself = end == length || text[end - 1] == u'\n';
        while (!endsItself && end > start && !canLineEndBetween(text[end - 1], text[end])) --end;
        if (end == start) {  // a word that is longer than the line, or a number with hyphens
            end = fitting;
            const auto isJoint = [&](int at) {  // but not in "https://"
                return joinsWords(text[at]) && text[at - 1] != u'/' && text[at - 1] != u':';
            };
            while (room == width && end > start + 1 && !isJoint(end - 1)) --end;
            if (end == start + 1) end = fitting;
            while (room == width && end > start + 1 && end < length && !canBeginLine(text[end])) --end;
        }
        if (end == length && roomAfter > 0 &&
            font.measureTextWidth(text, start, end - start) + roomAfter > room) {
            int earlier = end - 1;
            while (earlier > start && !canLineEndBetween(text[earlier - 1], text[earlier])) --earlier;
            if (earlier > start) end = earlier;
            if (earlier <= start && room < width) return {};
        }
        int shown = end;
        while (shown > start && (text[shown - 1] == u' ' || text[shown - 1] == u'\n')) --shown;

        lines.lastWidth = font.measureTextWidth(text, start, shown - start);
        const bool isWholeWord = endsItself || end != fitting || canLineEndBetween(text[end - 1], text[end]);
        if (room < width && (!isWholeWord || lines.lastWidth > room)) return {};
        if (lines.lineCount == 0) lines.firstWidth = lines.lastWidth;
        if (++lines.lineCount > 1) lines.text += u'\n';
        lines.text += text.substr(start, shown - start);
        start = end;
    }
    return lines;
}

JRef<String*> WrappedText::within(Font& font, const JRef<String*>& text, int width, int height) {
    const int line = font.getHeight(), filled = font.measureText(text, width)->height;
    if (filled <= line) return text;
    const WrappedText lines = of(font, utf16(text), width, width);
    // What doesn't fit shows most when each line is filled, if that makes fewer of them.
    return lines.lineCount * line > std::max(height, filled) ? text : newString(utf8FromUtf16(lines.text));
}

size_t WrappedText::wordEnd(std::u16string_view text, size_t start) {
    size_t end = start + 1;
    while (end < text.size() && !canLineEndBetween(text[end - 1], text[end])) ++end;
    while (end > start + 1 && text[end - 1] == u' ') --end;
    return end;
}

int WrappedText::widthOfLongestWord(Font& font, std::u16string_view text, Whole whole) {
    const auto isDigit = [](char16_t c) { return c >= u'0' && c <= u'9'; };
    const auto isSpelled = [](char16_t c) { return c >= u'A' && c < 0x2000; };
    if (whole == Whole::Texts) return font.measureTextWidth(text, 0, int(text.size()));
    int widest = 0;
    for (size_t start = 0, end = 0; start < text.size();
         start = std::max(end, text.find_first_not_of(u' ', end))) {
        end = wordEnd(text, start);
        int more = whole == Whole::Words ? 3 : whole == Whole::ShortWords ? 1 : 0;
        if (more > 0 && isDigit(text[start])) more += 2;  // a date has signs between its numbers
        while (more-- > 0 && end < text.size() && text[end] != u' ' && text[end - 1] != u'-' &&
               !isSpelled(text[start]) && !isSpelled(text[end]))
            end = wordEnd(text, end);
        const std::u16string_view word = text.substr(start, end - start);
        if (whole == Whole::Figures && std::ranges::none_of(word, isDigit)) continue;
        widest = std::max(widest, font.measureTextWidth(text, int(start), int(word.size())));
    }
    return widest;
}
