// A text that opens a link: orange while pressed, grey and dead when read-only.
#pragma once

#include "platform/controls/UILabel.h"

class TouchLabel;

class TouchLabelDelegate {
  public:
    /// Answers false when it only knows the call below, which then follows.
    virtual bool labelDownWithHref(const std::string& /*href*/, TouchLabel& /*from*/) { return false; }
    virtual void labelDownWithHref(const std::string& /*href*/) {}

  protected:
    ~TouchLabelDelegate() = default;
};

class TouchLabel : public UILabel {
  public:
    explicit TouchLabel(const CGRect& frame);

    void setHrefWithString(const std::string& href) { href_ = href; }
    const std::string& href() const { return href_; }
    void setDelegate(WeakRef<TouchLabelDelegate> delegate) { delegate_ = delegate; }
    void setIsReadOnly(bool readOnly);
    void setTextColor(const UIColor& color) override;

    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet&, UIEvent&) override {}
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;

  private:
    WeakRef<TouchLabelDelegate> delegate_;
    std::string href_;
    UIColor restColor_ = UIColor::blackColor();  // what a touch's end gives back
};
