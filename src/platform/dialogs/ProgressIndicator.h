// A dark box over a view that waits: a turning wheel or a picture, a label and a way to cancel.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/views/UIView.h"

class UIActivityIndicatorView;
class UIButton;
class UIImageView;
class UILabel;

class ProgressIndicator : public UIView {
  public:
    /// Covers the view, so that nothing below takes touches.
    static std::shared_ptr<ProgressIndicator> showInView(const std::shared_ptr<UIView>& view,
                                                         bool animated = true);

    explicit ProgressIndicator(const CGRect& frame = {});

    void setLabelText(const std::string& text);
    /// A picture of the bundle in place of the wheel; empty: the wheel, or without that the label alone.
    void setPicture(const std::string& name, bool hasWheel = true);
    /// How the user ends the wait.
    enum class Cancel { ByTap, ByButton };  // a tap on the box, or a button in its corner
    /// Called once, when the user does; none: it can't be cancelled.
    void setCancelled(std::function<void()> cancelled, Cancel way = Cancel::ByTap);
    /// On: touches beside the box reach what is below, as the box only tells something.
    void setLetsTouchesThrough(bool lets) { letsTouchesThrough_ = lets; }
    /// The part of the view in whose middle the box stands; empty: all of it.
    void setArea(const CGRect& area);
    /// Also while it is still hiding: it comes back from there.
    void show(bool animated);
    /// Leaves its view at the end.
    void hide(bool animated);

    bool pointInside(CGPoint point, UIEvent* event) override;
    void layoutSubviews() override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  private:
    void cancel();
    void fade(bool animated, CGFloat alpha, Completion completion = {});

    std::shared_ptr<UIView> box_;
    std::shared_ptr<UIActivityIndicatorView> wheel_;
    std::shared_ptr<UIImageView> picture_;
    std::shared_ptr<UILabel> label_;
    std::shared_ptr<UIButton> button_;
    std::function<void()> cancelled_;
    CGRect area_;
    bool letsTouchesThrough_ = false;
};
