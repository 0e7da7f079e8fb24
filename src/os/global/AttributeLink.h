// One link or action of a page: where it leads, in which window it opens and what goes with it. The markup
// parser also keeps here how the link's text is styled.
#pragma once

#include "os/base/JRef.h"
#include "os/base/String.h"

/// In which window a link opens.
enum LinkTarget : char { LinkTargetSelf = 0, LinkTargetBlank = 1, LinkTargetParent = 2, LinkTargetTop = 3 };

class AttributeLink : public Object {
  public:
    AttributeLink() = default;
    AttributeLink(const JRef<String*>& address, char targetCode) : link(address), target(targetCode) {}
    /// A missing parameter counts as an empty one.
    AttributeLink(const JRef<String*>& address, char targetCode, const JRef<String*>& parameter)
        : AttributeLink(address, targetCode) {
        if (parameter) param = parameter;
    }

    JRef<String*> link;  // an address, a page's path or a "script:" command
    char target = LinkTargetBlank;
    JRef<String*> param = new String();  // sent along; controls put the page's app id here

    // Attributes of the "a" element, for the texts inside it.
    JRef<String*> id;
    JRef<String*> name;
    JRef<String*> className;
    JRef<String*> landClass;
    JRef<String*> style;
    JRef<String*> landStyle;
};
