// Shows a picture, another one while highlighted, or the frames of an animated GIF.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/base/NSData.h"
#include "platform/views/UIView.h"

class NSTimer;

class UIImageView : public UIView {
  public:
    explicit UIImageView(const CGRect& frame = {});
    /// As large as the picture.
    explicit UIImageView(const std::shared_ptr<UIImage>& image);
    ~UIImageView() override;

    const std::shared_ptr<UIImage>& image() const { return image_; }
    virtual void setImage(const std::shared_ptr<UIImage>& image);
    const std::shared_ptr<UIImage>& highlightedImage() const { return highlightedImage_; }
    void setHighlightedImage(const std::shared_ptr<UIImage>& image);
    bool isHighlighted() const { return highlighted_; }
    void setHighlighted(bool highlighted);

    /// Plays an animated GIF with its own times; false when the bytes hold none (one picture is shown then).
    bool setAnimatedImageData(const NSData& gif);
    void startAnimating();
    void stopAnimating();
    bool isAnimating() const { return animating_; }

    /// When somebody last looked for a picture that is still to be loaded. ImageLoader counts its moments.
    uint64_t missedAt = 0;
    /// ImageLoader couldn't get the picture, and the server hasn't said that there is none.
    bool mayStillCome = false;
    /// Whether the user could see the picture now, if it were there.
    virtual bool isAwaited() const { return true; }

    CGSize sizeThatFits(CGSize available) const override;
    void drawRect(const CGRect& dirty, CGContext& context) override;

  protected:
    void didMoveToWindow() override;

  private:
    void showNextFrame();
    std::shared_ptr<UIImage> image_, highlightedImage_;
    struct Frame {
        std::shared_ptr<UIImage> image;
        double seconds;
    };
    std::vector<Frame> frames_;
    std::shared_ptr<NSTimer> timer_;
    size_t frame_ = 0;
    bool highlighted_ = false;
    bool animating_ = false;
};
