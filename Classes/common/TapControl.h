// Base of what the user taps on a native screen: a control with one action.
#pragma once

#include "platform/controls/UIControl.h"

class TapControl : public UIControl {
  public:
    /// Replaces the action before. It isn't called any more once its target is gone.
    void onTap(const Weakable* target, std::function<void()> action) {
        removeTarget(nullptr, UIControlEventTouchUpInside);
        addTarget(
            target, [action = std::move(action)](UIControl&) { action(); }, UIControlEventTouchUpInside);
        hasAction_ = true;
        stateChanged();
    }

  protected:
    bool hasAction() const { return hasAction_; }

  private:
    bool hasAction_ = false;
};
