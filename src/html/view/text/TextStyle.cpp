#include "html/view/text/TextStyle.h"

#include <deque>
#include <utility>
#include <vector>

#include "html/css/CSSTable.h"
#include "html/css/StyleData.h"
#include "os/graphics/Font.h"

namespace {
const TextStyle* shared(const TextStyle& wanted) {
    static std::deque<TextStyle> known;  // a page has a handful of them
    static unsigned since = 0;
    // Nobody looks at those from before the last change of styles any more.
    if (const unsigned now = TextStyle::changes() >> 3U; std::exchange(since, now) != now) known.clear();
    for (const TextStyle& one : known) {
        if (one == wanted) return &one;
    }
    known.push_back(wanted);
    return &known.back();
}
}  // namespace

const TextStyle* TextStyle::none() {
    static const TextStyle plain;
    return &plain;
}

const TextStyle* TextStyle::below(const TextStyle* above, const CSSTable& style) {
    const StyleData* data = style.data();
    if (!data || !data->box().setsText) return above;
    StyleData::LastText& last = data->lastText;
    if (last.above == above && last.change == changes()) return last.result;
    TextStyle own = *above;
    // An unreadable size counts as none.
    if (const int size = style.getFontsize(0, true)) own.fontSize = size;
    own.color = style.getFontcolor(own.color);
    own.bold = style.getFontWeight(own.bold);
    own.italic = style.getFontStyle(style.get("font-style") ? 0 : own.italic);
    own.decoration = style.getTextDecoration(own.decoration);
    own.lineSpacing = style.getLineHeight(own.lineSpacing, true);
    last = {above, shared(own), changes()};
    return last.result;
}

JRef<Font*> TextStyle::sharedFont(int flags, int size, int lineSpacing) {
    static std::vector<JRef<Font*>> known;
    for (const JRef<Font*>& one : known) {
        if (one->flags == flags && one->size == size && one->extraSpacing == lineSpacing) return one;
    }
    JRef<Font*> made = new Font(flags, size);
    made->extraSpacing = lineSpacing;
    known.push_back(made);
    return made;
}
