// The script objects of the blocks that hold other elements: scripts read and replace their markup, add to it
// and scroll it. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSDivValue {
  public:
    static const ScriptClass divClass_;
};

class JSEDivValue {
  public:
    static const ScriptClass edivClass_;
};

class JSBodyValue {
  public:
    static const ScriptClass bodyClass_;
};

class JSLeftContainerValue {
  public:
    static const ScriptClass leftContainerClass_;
};

class JSRightContainerValue {
  public:
    static const ScriptClass rightContainerClass_;
};

class JSFixValue {
  public:
    static const ScriptClass fixClass_;
};

/// A "dialog" of the page: scripts show and hide it and change its texts and buttons.
class JSDialogValue {
  public:
    static const ScriptClass dialogClass_;
};
