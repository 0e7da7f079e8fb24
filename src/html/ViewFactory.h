// Decides which view stands for an element of a page. A new kind of view is one more row in the table of its
// folder (ViewTable.h).
#pragma once

#include "os/base/Object.h"

class Element;
class View;

class ViewFactory : public Object {
  public:
    /// A new view for the element, or none when its tag (or, for some tags, its "type") has no view.
    static View* create(Element* element);
};
