// `new Toast()`: a script shows a short message. The client has one toast, which says what the object was
// given whose "show" has run last; the others keep theirs until it is their turn.
#pragma once

#include "html/css/StyleMap.h"
#include "html/js/engine/ScriptClass.h"

class JSToastValue : public Object {
  public:
    static const ScriptClass toastClass_;

    JRef<String*> text = String::nullString();
    int duration = 0;  // milliseconds; 0: the usual time
    StyleMap styles;
};
