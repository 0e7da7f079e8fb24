#include "markup/Element.h"

#include <algorithm>

#include "markup/HtmlDocument.h"
#include "platform/base/Ascii.h"

namespace {

constexpr std::string_view CdataBegin = "<![CDATA[", CdataEnd = "]]>";

bool isBlank(char c) {
    return static_cast<unsigned char>(c) <= ' ';
}

constexpr std::string_view NamedBlanks[] = {"&nbsp;", "&#160;", "\u3000"};

bool isNamedBlank(std::string_view text, bool atEnd) {
    return std::ranges::any_of(NamedBlanks, [&](std::string_view blank) {
        return atEnd ? text.ends_with(blank) : text.starts_with(blank);
    });
}

}  // namespace

Element::~Element() {
    // A view or a script may hold a child longer than its parent lives.
    for (int i = 0; i < getElementCount(); ++i) {
        if (getElement(i)->parent == this) getElement(i)->parent = nullptr;
    }
}

JRef<String*> Element::toXml() const {
    return document && document->getText() ? document->getText()->substring(startOffset, endOffset)
                                           : String::nullString();
}

void Element::noteChange() {
    for (Element* each = this; each; each = each->parent) each->isChanged = true;
}

JRef<String*> Element::getText() const {
    const Element* last = nullptr;
    JRef<String*> first = String::nullString();
    std::string all;
    for (int i = 0; i < getElementCount(); ++i) {
        const Element* run = getElement(i);
        if (run->tagId != TagText) continue;
        const JRef<String*> text = run->getAttribute(AttrValue);
        if (!last) {
            first = text;
        } else {
            if (all.empty()) all = first->str();
            if (last->blankBefore(*run) != Blank::None) all += ' ';
            all += text->str();
        }
        last = run;
    }
    return all.empty() ? first : newString(all);
}

Element::Blank Element::blankBefore(const Element& next) const {
    if (!document || document != next.document) return Blank::None;
    const std::string_view markup = document->getText()->str();
    const auto written = [markup](const Element& run) {
        std::string_view text =
            markup.substr(size_t(run.startOffset), size_t(run.endOffset - run.startOffset));
        if (text.starts_with(CdataBegin))
            text = text.substr(CdataBegin.size(), text.size() - CdataBegin.size() - CdataEnd.size());
        return text;
    };
    std::string_view before = written(*this), after = written(next);
    if (isNamedBlank(before, true) || isNamedBlank(after, false)) return Blank::Typed;
    std::string blanks;
    for (; !before.empty() && isBlank(before.back()); before.remove_suffix(1)) blanks += before.back();
    for (; !after.empty() && isBlank(after.front()); after.remove_prefix(1)) blanks += after.front();
    bool isInTag = false;
    for (int at = endOffset; at < next.startOffset; ++at) {
        const std::string_view rest = markup.substr(size_t(at));
        if (!isInTag && isNamedBlank(rest, false)) return Blank::Typed;
        if (!isInTag && isBlank(rest[0])) blanks += rest[0];
        if (findIgnoringCase(rest.substr(0, 4), "<br/") == 0 ||
            findIgnoringCase(rest.substr(0, 4), "<br ") == 0)
            blanks += '\n';
        if (rest[0] == '<' || rest[0] == '>') isInTag = rest[0] == '<';
    }
    if (blanks.empty()) return Blank::None;
    return blanks.find('\n') == blanks.npos ? Blank::Typed : Blank::LineEnd;
}
