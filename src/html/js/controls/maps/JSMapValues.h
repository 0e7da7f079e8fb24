// The script objects of the three map elements.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSBaiduMapValue {
  public:
    static const ScriptClass baiduMapClass_;
};

/// The same without polygons, and without styles of single lines.
class JSGaodeMapValue {
  public:
    static const ScriptClass gaodeMapClass_;
};

class JSGmapValue {
  public:
    static const ScriptClass gmapClass_;
};
