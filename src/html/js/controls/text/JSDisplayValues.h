// The script objects of what a page only shows: images, runs of text and marquees. The native object is the
// view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSImgValue {
  public:
    static const ScriptClass imgClass_;
};

/// A run of text, be it a link or not.
class JSAnchorValue {
  public:
    static const ScriptClass anchorClass_;
};

class JSMarqueeValue {
  public:
    static const ScriptClass marqueeClass_;
};
