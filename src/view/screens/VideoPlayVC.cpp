#include "view/screens/VideoPlayVC.h"

#include "event/Alerts.h"
#include "platform/device/NSURL.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/media/MPMoviePlayer.h"
#include "view/screens/ScreenUtils.h"

VideoPlayVC* VideoPlayVC::getInstance() {
    static VideoPlayVC player;
    return &player;
}

void VideoPlayVC::tellUnplayable() {
    Utils::showAlertTexts(AlertPlain, "common.tip", "media.unplayable");
}

void VideoPlayVC::playVideo(const NSURL& url, HtmlPage* asker) {
    const auto screen = std::make_shared<MPMoviePlayerViewController>(url);
    // The player is the observer, so that the observing ends with it.
    NSNotificationCenter::defaultCenter().addObserver(
        &screen->moviePlayer(), MPMoviePlayerPlaybackDidFinishNotification,
        [shown = std::weak_ptr(screen)](const NSNotification& notice) {
            const auto ended = shown.lock();
            if (!ended || notice.object != &ended->moviePlayer()) return;
            ended->dismissViewControllerAnimated(true);
            if (ended->moviePlayer().hasFailed()) tellUnplayable();
        });
    Utils::presentOnTop(screen, asker);
}
