// The skins of one theme by control type. A window holds the theme of its app.
#pragma once

#include <unordered_map>

#include "html/css/SkinInfo.h"
#include "os/base/Object.h"

class ThemeInfo : public Object {
  public:
    JRef<SkinInfo*> get(int controlType) const {
        const auto found = skins.find(controlType);
        return found == skins.end() ? nullptr : found->second;
    }
    std::unordered_map<int, JRef<SkinInfo*>> skins;
    StyleMap downloads;  // colours, texts and icons of the list of downloads
};
