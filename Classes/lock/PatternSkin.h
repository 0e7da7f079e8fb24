// What the theme of the current app says about the look of the pattern lock.
#pragma once

#include <memory>

#include "html/css/CSSTable.h"

class UIImage;

class PatternSkin {
  public:
    PatternSkin();

    /// None when the theme names none, or it can't be read.
    std::shared_ptr<UIImage> image(const char* key) const;
    unsigned colour(const char* key, unsigned usual) const { return style_.getColor(key, usual); }
    /// -1 for a text that is no number.
    int number(const char* key, int usual) const;

  private:
    CSSTable style_;
};
