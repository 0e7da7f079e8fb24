// The script objects of list rows. The native object is the view itself. The two class names differ in the
// case of one letter only: "listItem" stands for a listitem element, "listitem" for an item element.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSLineItemValue {
  public:
    static const ScriptClass lineItemClass_;
};

class JSListItemValue {
  public:
    static const ScriptClass listItemClass_;
};
