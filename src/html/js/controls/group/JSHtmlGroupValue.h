// The script object of a page group: scripts slide its pages and load them anew. It doesn't keep the group;
// once that has gone its methods do nothing.
#pragma once

#include "html/js/engine/ScriptClass.h"

class HtmlGroup;

class JSHtmlGroupValue : public Object {
  public:
    /// Null for a page that is no group.
    static ScriptValue of(HtmlPage* page);

    WeakRef<HtmlGroup> group;
    static const ScriptClass htmlGroupClass_;
};
