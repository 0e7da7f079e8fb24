// The square on which the user signs, over the dimmed page: the signature so far, the brush above it, and
// buttons to clear and to confirm. A tap beside the square closes it and keeps nothing, but asks first when
// something has been drawn.
#pragma once

#include "platform/views/UIView.h"

class BrushView;
class UIImageView;

class IdiographView : public UIView {
  public:
    /// It is to fill the screen's view. The picture may be none.
    IdiographView(const CGRect& frame, int penSize, const std::shared_ptr<UIImage>& earlier);

    std::function<void()> cleared = [] {};
    /// By a tap beside the square.
    std::function<void()> left = [] {};
    /// With the signature, or none when there is nothing on the square.
    std::function<void(const std::shared_ptr<UIImage>&)> confirmed = [](auto&) {};

    BrushView& brushView() const { return *brushView_; }
    /// The square, for its colours and corners.
    UIView& surface() const { return *surface_; }
    void erase();
    /// On which the user goes on. What he has drawn before it comes stands alone.
    void setEarlier(const std::shared_ptr<UIImage>& earlier);

    void layoutSubviews() override;
    void touchesBegan(const UITouchSet&, UIEvent&) override {}
    void touchesMoved(const UITouchSet&, UIEvent&) override {}
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  private:
    void leave();
    /// The strokes over the earlier signature; none with neither.
    std::shared_ptr<UIImage> addImage() const;

    std::shared_ptr<UIView> surface_, clearButton_, confirmButton_;
    std::shared_ptr<UIImageView> sourceImage_;
    std::shared_ptr<BrushView> brushView_;
};
