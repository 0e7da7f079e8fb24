#include "markup/Element.h"

#include "markup/HtmlDocument.h"
#include "platform/base/Ascii.h"

namespace {

constexpr std::string_view CdataBegin = "<![CDATA[", CdataEnd = "]]>";

bool isBlank(char c) {
    return static_cast<unsigned char>(c) <= ' ';
}

constexpr std::string_view Blanks[] = {"&nbsp;", "&#160;"};

bool beginsWithBlank(std::string_view text) {
    return !text.empty() &&
           (isBlank(text.front()) || text.starts_with(Blanks[0]) || text.starts_with(Blanks[1]));
}

bool endsWithBlank(std::string_view text) {
    return !text.empty() && (isBlank(text.back()) || text.ends_with(Blanks[0]) || text.ends_with(Blanks[1]));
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
            if (last->hasBlankBefore(*run)) all += ' ';
            all += text->str();
        }
        last = run;
    }
    return all.empty() ? first : newString(all);
}

bool Element::hasBlankBefore(const Element& next) const {
    if (!document || document != next.document) return false;
    const std::string_view markup = document->getText()->str();
    const auto written = [markup](const Element& run) {
        std::string_view text =
            markup.substr(size_t(run.startOffset), size_t(run.endOffset - run.startOffset));
        if (text.starts_with(CdataBegin))
            text = text.substr(CdataBegin.size(), text.size() - CdataBegin.size() - CdataEnd.size());
        return text;
    };
    if (endsWithBlank(written(*this)) || beginsWithBlank(written(next))) return true;
    bool isInTag = false;
    for (int at = endOffset; at < next.startOffset; ++at) {
        const std::string_view rest = markup.substr(size_t(at));
        if (!isInTag && beginsWithBlank(rest)) return true;
        if (findIgnoringCase(rest.substr(0, 4), "<br/") == 0 ||
            findIgnoringCase(rest.substr(0, 4), "<br ") == 0)
            return true;
        if (rest[0] == '<' || rest[0] == '>') isInTag = rest[0] == '<';
    }
    return false;
}
