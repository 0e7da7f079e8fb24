// Markup that a script hands to a view, parsed into elements of the view's page. The elements point into the
// fragment's text: views made from them keep that alive, and whoever keeps bare elements keeps the fragment.
#pragma once

#include <string>
#include <vector>

#include "markup/Element.h"
#include "markup/HtmlDocument.h"

class View;

class MarkupFragment {
  public:
    MarkupFragment() = default;
    /// Reads the markup as the content of such a tag.
    MarkupFragment(const View& view, const JRef<String*>& markup, const std::string& tag);
    /// The same, but of a text that holds <tag> ... </tag> itself only that stretch counts.
    static MarkupFragment unwrapping(const View& view, const JRef<String*>& markup, const std::string& tag);
    /// That stretch without the tags, or the whole text.
    static JRef<String*> stretchInside(const JRef<String*>& markup, const std::string& tag);

    /// The elements at the top of the markup; none when it is faulty.
    const std::vector<JRef<Element*>>& elements() const { return elements_; }
    bool isEmpty() const { return elements_.empty(); }
    /// It can't be read, or would make the page deeper than markup may be. The author has been told.
    bool isFaulty() const { return isFaulty_; }
    /// Makes them the children of another element, in place of those that it has.
    void replaceChildrenOf(Element& parent) const;

    /// As it is written, but never closing itself.
    static std::string startTagOf(const Element& element);

  private:
    JRef<HtmlDocument*> document_;
    std::vector<JRef<Element*>> elements_;
    bool isFaulty_ = false;
};
