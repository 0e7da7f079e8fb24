// An entry of a menu as its element describes it, with the entries of the next level below it.
#pragma once

#include "html/view/core/Option.h"

class Element;

class MenuItem : public Option {
  public:
    explicit MenuItem(const Element& element);

    /// The child elements that stand for entries: all of them, whatever their tag, but no stray text.
    static std::vector<Element*> entriesOf(const Element& menu);
    /// Appends a MenuItem for each of these.
    static void addChildItems(const Element& menu, ArrayList& into);

    bool multiple = false;  // the caption may take several lines
};
