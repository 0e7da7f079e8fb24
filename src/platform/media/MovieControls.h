// The bar at the foot of a movie: pause or play, a slider that shows and changes the place, and the time.
#pragma once

#include "platform/views/UIView.h"

class MPMoviePlayer;
class UIButton;
class UILabel;
class UISlider;

class MovieControls : public UIView {
  public:
    /// Stays at the foot of a view that has these bounds now.
    MovieControls(MPMoviePlayer& player, const CGRect& screen);

  private:
    void togglePlaying();
    void showState();

    WeakRef<MPMoviePlayer> player_;
    std::shared_ptr<UIButton> button_;
    std::shared_ptr<UISlider> slider_;
    std::shared_ptr<UILabel> time_;
};
