// What scripts see of a canvas, and the rectangles that they draw with.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "os/graphics/Geometry.h"

class JSCanvasValue {
  public:
    static const ScriptClass canvasClass_;
};

class JSRectValue : public Object {
  public:
    RectExt rect;
    static const ScriptClass rectClass_;
};
