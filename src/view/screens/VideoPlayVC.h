// Plays a video over the whole screen, and takes that screen away when the video ends.
#pragma once

class HtmlPage;
class NSURL;

class VideoPlayVC {
  public:
    static VideoPlayVC* getInstance();
    /// Until the page that asks for it closes.
    void playVideo(const NSURL& url, HtmlPage* asker);
    /// What the user hears of a video that is missing or damaged.
    static void tellUnplayable();
};
