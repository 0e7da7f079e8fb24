// What a <handwriting> field and the native screen that it opens know of each other.
#pragma once

#include "html/view/pens/HandWritingView.h"

class HandWritingScreen {
  public:
    /// Before the screen's view is loaded. The field may go while the screen is open.
    virtual void setSourceCtrl(HandWritingView& field) = 0;

  protected:
    ~HandWritingScreen() = default;
};
