#include "html/view/bars/FittedTitle.h"

#include "os/graphics/Font.h"
#include "platform/base/Unicode.h"

JRef<String*> fittedTitle(const JRef<String*>& title, Font& font, int width) {
    const JRef<String*> line = newString(inOneLine(cText(title)));
    const std::u16string_view whole = utf16(line);
    if (whole.empty() || font.measureTextWidth(whole, 0, static_cast<int>(whole.size())) <= width ||
        font.drawnWidth(whole) <= width)
        return title;
    constexpr std::u16string_view Ellipsis = u"…";
    std::u16string_view kept =
        whole.substr(0, font.measureTextPos(whole, 0, width - font.measureTextWidth(Ellipsis, 0, 1)));
    while (kept.ends_with(u' ')) kept.remove_suffix(1);
    return newString(utf8FromUtf16(std::u16string(kept).append(Ellipsis)));
}
