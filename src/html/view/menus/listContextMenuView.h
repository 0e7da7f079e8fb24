// The list form of a context menu: a sheet with a button for each of its first options, in the colours of
// its style, and one that cancels.
#pragma once

#include "platform/base/WeakRef.h"
#include "platform/dialogs/UIActionSheet.h"

class ContextMenuView;

class listContextMenuView : public UIActionSheet {
  public:
    explicit listContextMenuView(ContextMenuView& menu);

  private:
    std::shared_ptr<UIButton> makeButton(int index) override;

    WeakRef<ContextMenuView> menu_;
};
