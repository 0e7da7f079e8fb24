// The script object of a context menu: scripts fill it with Option objects and open it.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSContextMenuValue {
  public:
    static const ScriptClass contextMenuClass_;
};
