// The base of buttons, fields and sliders: reports events to targets, and looks as its state says.
#pragma once

#include "platform/views/UIView.h"

enum UIControlEvents : unsigned {
    UIControlEventTouchDown = 1,
    UIControlEventTouchUpInside = 64,
    UIControlEventTouchUpOutside = 128,
    UIControlEventTouchCancel = 256,
    UIControlEventValueChanged = 4096
};

enum UIControlState : unsigned {
    UIControlStateNormal = 0,
    UIControlStateHighlighted = 1,
    UIControlStateDisabled = 2,
    UIControlStateSelected = 4
};

class UIControl : public UIView {
  public:
    /// A finger that leaves a control by less still counts as on it.
    static constexpr CGFloat Slack = 40;

    explicit UIControl(const CGRect& frame = {}) : UIView(frame) {}

    using Action = std::function<void(UIControl& sender)>;
    /// Events may be added up. The action isn't called any more once its target is gone; without a target
    /// it lives as long as the control.
    void addTarget(const Weakable* target, Action action, unsigned events);
    /// Without a target all actions for these events go.
    void removeTarget(const Weakable* target, unsigned events);
    void sendActionsForControlEvents(unsigned events);

    bool isEnabled() const { return enabled_; }
    virtual void setEnabled(bool enabled);
    bool isHighlighted() const { return highlighted_; }
    virtual void setHighlighted(bool highlighted);
    bool isSelected() const { return selected_; }
    virtual void setSelected(bool selected);
    unsigned state() const;

    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;
    std::shared_ptr<UIView> hitTest(CGPoint point, UIEvent* event) override;
    /// A finger that moves on it stays with it: no scroll view and no gesture of a view behind takes it.
    virtual bool holdsDrag() const { return false; }

  protected:
    /// The look may differ from now on.
    virtual void stateChanged() { setNeedsDisplay(); }

  private:
    struct Target {
        WeakRef<const Weakable> target;
        bool hasTarget;
        Action action;
        unsigned events;
    };
    std::vector<Target> targets_;
    bool enabled_ = true;
    bool highlighted_ = false;
    bool selected_ = false;
};
