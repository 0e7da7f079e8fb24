// Plays a video over the whole screen, and takes that screen away when the video ends.
#pragma once

class NSURL;

class VideoPlayVC {
  public:
    static VideoPlayVC* getInstance();
    void playVideo(const NSURL& url);
    /// What the user hears of a video that is missing or damaged.
    static void tellUnplayable();
};
