// The start-up picture over a start screen, while the app that opens in its place is on its way.
#pragma once

#include "platform/controls/UIImageView.h"

class StartCover : public UIImageView {
  public:
    using UIImageView::UIImageView;
    /// The screen takes it away when the app shows. It goes by itself when no page is coming.
    static std::shared_ptr<StartCover> put(UIView& over, const std::shared_ptr<UIImage>& picture);

  private:
    void goWhenNothingComes();
};
