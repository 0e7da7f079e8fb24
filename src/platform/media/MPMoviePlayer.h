// Plays a movie from a file or an address, in a view of its own or as a screen. The end is posted as
// MPMoviePlayerPlaybackDidFinishNotification with the player as its object, also when the movie can't be
// played or the user closes it.
#pragma once

#include <memory>
#include <string>

#include "platform/device/NSURL.h"
#include "platform/screens/UIViewController.h"

class UIView;

class MPMoviePlayer : public Weakable {
  public:
    explicit MPMoviePlayer(const NSURL& url);
    ~MPMoviePlayer();

    /// Shows the picture, fitted into the view's frame; black before the first one.
    const std::shared_ptr<UIView>& view() const;
    void play();
    void pause();
    /// Ends the movie as if it were over.
    void stop();
    bool isPlaying() const;
    /// Whether it ended because it can't be played.
    bool hasFailed() const;
    /// In seconds; 0 while it isn't known, and for a live stream.
    double duration() const;
    double currentPlaybackTime() const;
    void setCurrentPlaybackTime(double seconds);

  private:
    void finish();
    struct Private;
    std::unique_ptr<Private> d_;
};

/// The whole screen for one movie, which starts as it appears. Whoever presented it dismisses it at the end.
class MPMoviePlayerViewController : public UIViewController {
  public:
    explicit MPMoviePlayerViewController(const NSURL& url);
    MPMoviePlayer& moviePlayer() { return player_; }

    void viewDidLoad() override;
    void viewDidAppear(bool animated) override;
    void viewWillDisappear(bool animated) override;

  private:
    MPMoviePlayer player_;
    bool plays_ = true;  // once it is seen (again)
};
