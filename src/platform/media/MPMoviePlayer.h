// Plays a movie from a file or an address into a view of its own. The end is posted as
// MPMoviePlayerPlaybackDidFinishNotification with the player as its object, also when the movie can't be
// played.
#pragma once

#include <memory>
#include <string>

#include "platform/base/WeakRef.h"
#include "platform/device/NSURL.h"

class UIView;

class MPMoviePlayer : public Weakable {
  public:
    explicit MPMoviePlayer(const NSURL& url);
    ~MPMoviePlayer();

    /// Shows the picture, fitted into the view's frame; black before the first one.
    std::shared_ptr<UIView> view() const;
    void play();
    void pause();
    void stop();
    bool isPlaying() const;

  private:
    struct Private;
    std::unique_ptr<Private> d_;
};
