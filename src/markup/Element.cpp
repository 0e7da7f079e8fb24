#include "markup/Element.h"

#include "markup/HtmlDocument.h"
#include "platform/base/Ascii.h"

namespace {

constexpr std::string_view CdataBegin = "<![CDATA[", CdataEnd = "]]>";

bool isBlank(char c) {
    return static_cast<unsigned char>(c) <= ' ';
}

/// Whether the markup has white space at the end of one text, at the beginning of the next, or between them.
bool hasBlankBetween(std::string_view markup, const Element& one, const Element& next) {
    const auto written = [markup](const Element& run) {
        std::string_view text =
            markup.substr(size_t(run.startOffset), size_t(run.endOffset - run.startOffset));
        if (text.starts_with(CdataBegin))
            text = text.substr(CdataBegin.size(), text.size() - CdataBegin.size() - CdataEnd.size());
        return text;
    };
    const std::string_view before = written(one), after = written(next);
    if ((!before.empty() && isBlank(before.back())) || (!after.empty() && isBlank(after.front())))
        return true;
    bool isInTag = false;
    for (int at = one.endOffset; at < next.startOffset; ++at) {
        const char c = markup[size_t(at)];
        if (!isInTag && isBlank(c)) return true;
        if (findIgnoringCase(markup.substr(size_t(at), 4), "<br/") == 0 ||
            findIgnoringCase(markup.substr(size_t(at), 4), "<br ") == 0)
            return true;
        if (c == '<' || c == '>') isInTag = c == '<';
    }
    return false;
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
            if (document && hasBlankBetween(document->getText()->str(), *last, *run)) all += ' ';
            all += text->str();
        }
        last = run;
    }
    return all.empty() ? first : newString(all);
}
