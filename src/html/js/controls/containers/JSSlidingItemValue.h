// The script objects of sliding items. One that a container shows has its view as the native object. One that
// a script makes with `new` is loose: it only holds the texts that a container builds an item from.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSSlidingItemValue : public Object {
  public:
    JRef<String*> itemMarkup = new String;
    JRef<String*> itemId = new String;

    static const ScriptClass slidingItemClass_;
    static const ScriptClass looseItemClass_;
};
