// The look of one kind of control in a theme, laid under what the page says.
#pragma once

#include <map>
#include <string>

#include "html/css/CSSTable.h"
#include "os/base/Object.h"

class SkinInfo : public Object {
  public:
    SkinInfo() = default;
    explicit SkinInfo(int type) : controlType(type) {}

    int controlType = -1;  // what SkinManager::getTagid answers
    CSSTable style;
    std::map<std::string, StyleMap> classStyles;  // applied after the style when a view's class names one
};
