// A holder of screens that passes a shake of the device on to the app manager's bar when that is on top.
#pragma once

#include "platform/views/UIView.h"

/// The app manager's bar, as far as a shake concerns it.
class AppManagerBarShake {
  public:
    virtual void manbarshakeEvent(int value) = 0;

  protected:
    ~AppManagerBarShake() = default;
};

class DispatchView : public UIView {
  public:
    using UIView::UIView;
    void shakeevent(int value);
};
