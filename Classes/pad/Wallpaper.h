// The blue ground of the tablet's first screens, with tiles that drift up from a corner. It is drawn, so it
// fits either way that the device is held.
#pragma once

#include "platform/views/UIView.h"

class Wallpaper : public UIView {
  public:
    enum class Tiles { Coloured, Faint };
    explicit Wallpaper(Tiles tiles) : tiles_(tiles) {}

    void drawRect(const CGRect& dirty, CGContext& context) override;
    /// Asked to place the subviews whenever the size has changed.
    std::function<void()> onLayout;
    void layoutSubviews() override;

  private:
    Tiles tiles_;
};
