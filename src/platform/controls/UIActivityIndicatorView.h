// The turning wheel that says "wait".
#pragma once

#include "platform/views/UIView.h"

class NSTimer;

enum class UIActivityIndicatorViewStyle { WhiteLarge, White, Gray };

class UIActivityIndicatorView : public UIView {
  public:
    /// 37 points each way, or 20 for the small ones.
    explicit UIActivityIndicatorView(UIActivityIndicatorViewStyle style);
    explicit UIActivityIndicatorView(const CGRect& frame = {});
    ~UIActivityIndicatorView() override;

    void startAnimating();
    void stopAnimating();
    bool isAnimating() const { return animating_; }

    CGSize sizeThatFits(CGSize available) const override;
    void drawRect(const CGRect& dirty, CGContext& context) override;

  protected:
    void didMoveToWindow() override;

  private:
    void update();
    std::shared_ptr<NSTimer> timer_;
    UIActivityIndicatorViewStyle style_ = UIActivityIndicatorViewStyle::White;
    int step_ = 0;
    bool animating_ = false;
};
