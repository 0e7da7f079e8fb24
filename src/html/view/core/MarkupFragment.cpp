#include "html/view/core/MarkupFragment.h"

#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/view/core/View.h"
#include "os/xml/MarkupFault.h"
#include "os/xml/XmlParser.h"

namespace {
size_t levelsAbove(const Element* element) {
    size_t levels = 0;
    for (; element && element->parent; element = element->parent) ++levels;
    return levels;
}

size_t levelsOf(const Element& element) {
    size_t below = 0;
    // What an inline element holds is listed beside it too.
    for (int i = 0; element.tagId != TagInline && i < element.getElementCount(); ++i)
        below = std::max(below, levelsOf(*element.getElement(i)));
    return below + 1;
}
}  // namespace

MarkupFragment::MarkupFragment(const View& view, const JRef<String*>& markup, const std::string& tag)
    : document_(new HtmlDocument(view.getPage())) {
    std::string wrapped;
    wrapped.reserve((markup ? markup->length() : 0) + 2 * tag.size() + 5);
    wrapped.append("<").append(tag).append(">").append(cText(markup));
    wrapped.append("</").append(tag).append(">");
    const bool isRead = document_->loadXHtml(newString(wrapped)) && document_->getRootElement();
    const Element* root = isRead ? document_->getRootElement().get() : nullptr;
    isFaulty_ = !root || levelsAbove(view.element.get()) + levelsOf(*root) > XmlParser::DeepestLevel;
    if (isFaulty_) {
        const std::string fault =
            root ? "it lies too deep" : Utils::markupFault(document_->getText(), XmlParser::Scripts::AreText);
        reportScriptError(view.getPage(), "The new markup of <" + tag + "> can't be read, " + fault);
        return;
    }
    MarkupNotes::addFromDocument(*document_);
    for (int i = 0; i < root->getElementCount(); ++i) elements_.emplace_back(root->getElement(i));
}

MarkupFragment MarkupFragment::unwrapping(const View& view, const JRef<String*>& markup,
                                          const std::string& tag) {
    return {view, stretchInside(markup, tag), tag};
}

JRef<String*> MarkupFragment::stretchInside(const JRef<String*>& markup, const std::string& tag) {
    if (!markup) return markup;
    const std::string &text = markup->str(), open = "<" + tag + ">";
    const size_t start = text.find(open);
    const size_t end = start == std::string::npos ? start : text.rfind("</" + tag + ">");
    if (end == std::string::npos || start > end) return markup;
    const size_t inside = start + open.size();
    return newString(text.substr(inside, end - inside));
}

void MarkupFragment::replaceChildrenOf(Element& parent) const {
    // A script may hold one of the old ones longer than the parent lives.
    for (int i = 0; i < parent.getElementCount(); ++i) parent.getElement(i)->parent = nullptr;
    parent.children.clear();
    for (const JRef<Element*>& element : elements_) {
        element->parent = &parent;
        parent.children.addElement(element);
    }
    parent.noteChange();
}

std::string MarkupFragment::startTagOf(const Element& element) {
    const std::string markup = element.toXml()->str();
    char quote = 0;
    for (size_t i = 0; i < markup.size(); ++i) {
        const char c = markup[i];
        if (c == '>' && !quote) return markup.substr(0, markup[i - 1] == '/' ? i - 1 : i) + ">";
        if (c == quote) {
            quote = 0;
        } else if (!quote && (c == '"' || c == '\'')) {
            quote = c;
        }
    }
    return "<" + element.name->str() + ">";
}
