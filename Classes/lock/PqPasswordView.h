// Nine circles through which the user draws a pattern with one finger. When the finger lifts, the delegate
// gets the circles' numbers in the order of the stroke, "0" to "8" row by row; a second later the view is
// empty again. Pictures and colours come from the "pattern" skin of the current app.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/views/UIView.h"

class NSTimer;
class UIImage;

class PqPasswordViewDelegate {
  public:
    /// May set isError, which shows at once.
    virtual void passwordView(const std::string& pattern) = 0;

  protected:
    ~PqPasswordViewDelegate() = default;
};

class PqPasswordView : public UIView {
  public:
    static constexpr CGFloat Side = 280;  // points that the circles need, whatever the frame

    explicit PqPasswordView(const CGRect& frame);
    ~PqPasswordView() override;

    void setDelegate(WeakRef<PqPasswordViewDelegate> delegate) { delegate_ = delegate; }
    /// The pattern is shown as a wrong one, until the view is empty again.
    void setIsError(bool isError) { isError_ = isError; }
    bool isError() const { return isError_; }
    /// Whether a pattern is being drawn or still shown.
    bool isTracking() const { return !trackingIds_.empty(); }
    void resetTrackingState();

    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;

  private:
    void didMoveToWindow() override;
    void loadSkin();
    bool hasVistedCircle(int circle) const;
    /// Follows the finger, and takes the circle under it into the pattern.
    void track(const UITouchSet& touches);
    std::string getPassword() const;
    void drawPath(CGContext& context) const;

    WeakRef<PqPasswordViewDelegate> delegate_;
    std::shared_ptr<UIImage> ring_;       // of every circle
    std::shared_ptr<UIImage> mark_;       // over a visited one
    std::shared_ptr<UIImage> errorMark_;  // over that, for a wrong pattern
    UIColor pathColour_;
    UIColor patherrorColour_;
    int pathsize_;  // points

    std::vector<int> trackingIds_;  // the visited circles
    CGPoint previousTouchPoint_;    // the loose end of the path
    std::shared_ptr<const void> wholeWay_;
    bool isError_ = false;
    std::shared_ptr<NSTimer> resetTimer_;
};
