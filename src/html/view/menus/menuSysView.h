// The small form of a context menu: a column of options, or rows of up to five. It finds its own size,
// and scrolls where it gets less.
#pragma once

#include <vector>

#include "os/base/JRef.h"
#include "platform/scroll/UIScrollView.h"

class ContextMenuView;
class Element;
class menuThreeStateView;

class menuSysView : public UIScrollView {
  public:
    menuSysView(ContextMenuView& menu, const std::vector<JRef<Element*>>& options, int mostWidth);

    /// What lies behind the options, and so the colour of the pointer too.
    static unsigned optionColor(const ContextMenuView& menu);
    /// A finger is on this option: the one that was current looks normal again.
    void touchDownWithView(menuThreeStateView& option);

  private:
    menuThreeStateView* current_ = nullptr;  // one of the subviews
};
