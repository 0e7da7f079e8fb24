#include "html/view/charts/ChartFont.h"

#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "platform/base/Unicode.h"

ChartFont::ChartFont() : font_(ResMng::getFont(0, UsualSize)) {}

/// Calls with the start, the length and the width of each line.
template <class Visit>
void ChartFont::forEachLine(std::u16string_view text, int maxWidth, Visit visit) const {
    const int length = int(text.size());
    for (int start = 0; maxWidth > 0 && start < length;) {
        int width = 0;
        int end = font_->measureTextPos(text, start, maxWidth, &width), next = end;
        if (end < length && text[end - 1] != '\n') {
            // A blank may stand beyond the line's end, as it isn't shown; a hyphen stays in the line.
            const size_t at = text.substr(start, end - start + (text[end] == ' ')).find_last_of(u" -");
            if (at != text.npos && at > 0) {
                next = start + int(at) + 1;
                end = text[next - 1] == ' ' ? next - 1 : next;
                width = font_->measureTextWidth(text, start, end - start);
            }
        }
        visit(start, end - start, width);
        start = next;
    }
}

int ChartFont::widthOf(const std::string& text) const {
    const std::u16string units = utf16FromUtf8(text);
    return font_->measureTextWidth(units, 0, int(units.size()));
}

Extent ChartFont::measure(const std::string& text, int maxWidth) const {
    int lines = 0, widest = 0;
    forEachLine(utf16FromUtf8(text), maxWidth,
                [&](int, int, int width) { ++lines, widest = std::max(widest, width); });
    return {widest, limitedLength(double(lines) * lineHeight())};
}

void ChartFont::draw(Graphics& graphics, const std::string& text, const RectExt& rect, unsigned color,
                     int alignment) const {
    const std::u16string units = utf16FromUtf8(text);
    const int height = lineHeight();
    // Joined letters don't fill the width that was measured.
    const int placed = alignment & AlignRight ? AlignRight | AlignMiddle : int(AlignLeft);
    int y = rect.y;
    if (alignment & AlignMiddle) {
        // Of several lines that don't fit the last ones are left out.
        const int spare = rect.height - measure(text, rect.width).height;
        y += std::max(spare, std::min(0, rect.height - height)) / 2;
    }
    forEachLine(units, rect.width, [&](int start, int count, int width) {
        const int spare = rect.width - width;
        const int x = rect.x + (alignment & AlignCenter ? spare / 2 : alignment & AlignRight ? spare : 0);
        if (y < rect.y + rect.height)
            graphics.drawString(font_, units, start, count, {x, y, width, height}, color, placed);
        y += height;
    });
}
