// The native pop-out menu: a button that sends the items hidden under it out one after another, and calls
// them back, the last one first. The button's middle is the view's origin. While the menu is open it takes
// every touch on its page.
#pragma once

#include <vector>

#include "html/view/bars/radial/RadialLayout.h"
#include "html/view/bars/radial/RadialMenuItem.h"
#include "platform/loop/RunLoop.h"

class RadialMenuDelegate {
  public:
    virtual void didSelectIndex(int index) = 0;

  protected:
    ~RadialMenuDelegate() = default;
};

class RadialMenu : public UIView {
  public:
    using Items = std::vector<std::shared_ptr<RadialMenuItem>>;

    /// One path for each item.
    RadialMenu(const CGRect& frame, const std::shared_ptr<RadialMenuItem>& addButton, Items items,
               std::vector<RadialPath> paths);

    bool isAnimation = true;  // the button turns while the menu is open
    WeakRef<RadialMenuDelegate> delegate;

    const Items& menusArray() const { return items_; }
    bool isExpanding() const { return expanding_; }
    void setExpanding(bool isOpen);

    void radialMenuItemTouchesBegan(RadialMenuItem& item);
    void radialMenuItemTouchesEnd(RadialMenuItem& item);
    bool pointInside(CGPoint point, UIEvent* event) override;
    void touchesBegan(const UITouchSet&, UIEvent&) override { setExpanding(!expanding_); }

  private:
    /// Starts the first item that isn't yet where it belongs, and a frame later the next one.
    void moveNextItem();
    void expand(size_t index);
    void close(size_t index);
    void turnButton();

    std::shared_ptr<RadialMenuItem> addButton_;
    Items items_;
    std::vector<RadialPath> paths_;
    bool expanding_ = false;
    RunLoop::CallId nextItemCall_ = 0;
};
