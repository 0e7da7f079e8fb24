#include "html/view/TextStyle.h"

#include <deque>

#include "html/css/CSSTable.h"
#include "html/css/StyleData.h"

namespace {
const TextStyle* shared(const TextStyle& wanted) {
    static std::deque<TextStyle> known;  // a page has a handful of them
    for (const TextStyle& one : known) {
        if (one == wanted) return &one;
    }
    known.push_back(wanted);
    return &known.back();
}
}  // namespace

const TextStyle* TextStyle::none() {
    static const TextStyle* const plain = shared({});
    return plain;
}

const TextStyle* TextStyle::below(const TextStyle* above, const CSSTable& style) {
    const StyleData* data = style.data();
    if (!data || !data->box().setsText) return above;
    StyleData::LastText& last = data->lastText;
    if (last.above == above && last.change == changes) return last.result;
    TextStyle own = *above;
    // An unreadable size counts as none.
    if (const int size = style.getFontsize(0, true)) own.fontSize = size;
    own.color = style.getFontcolor(own.color);
    own.bold = style.getFontWeight(own.bold);
    own.italic = style.getFontStyle(style.get("font-style") ? 0 : own.italic);
    own.decoration = style.getTextDecoration(own.decoration);
    own.lineSpacing = style.getLineHeight(own.lineSpacing, true);
    last = {above, shared(own), changes};
    return last.result;
}
