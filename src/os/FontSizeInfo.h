// The font size that was chosen for a size in dp; -1 is not set.
#pragma once

#include "os/Object.h"

class FontSizeInfo : public Object {
  public:
    int dp = -1;
    int fontSize = -1;  // in points
};
