// The host of alerts: a window of its own over a dimmed screen, with any view as its box. Alerts wait for
// each other; one is seen at a time.
#pragma once

#include <list>
#include <memory>
#include <optional>

#include "platform/base/CGGeometry.h"
#include "platform/base/WeakRef.h"

class UIView;
class UIWindow;

class StyledAlertView : public Weakable, public std::enable_shared_from_this<StyledAlertView> {
  public:
    using Queue = std::list<std::shared_ptr<StyledAlertView>>;

    explicit StyledAlertView(const CGRect& frame);
    ~StyledAlertView();

    const std::shared_ptr<UIView>& containerView() const { return container_; }
    /// The box, with its place on the screen; may be changed while it is shown.
    void setContainerView(const std::shared_ptr<UIView>& view);
    /// At once, or when the alerts before it are gone.
    void show();
    void dismissAnimated(bool animated);
    /// Its window is on the screen.
    bool isVisible() const { return window_ != nullptr; }

  private:
    void open();
    void leaveQueue();
    void closed();
    CGRect frame_;
    std::shared_ptr<UIView> container_;
    std::shared_ptr<UIWindow> window_;
    bool closing_ = false;
    std::optional<Queue::iterator> place_;  // a script can queue thousands: none is searched for
};
