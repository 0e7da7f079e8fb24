#include "view/screens/VideoPlayVC.h"

#include "platform/device/NSURL.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/media/MPMoviePlayer.h"
#include "view/screens/kestViewController.h"

VideoPlayVC* VideoPlayVC::getInstance() {
    static VideoPlayVC player;
    return &player;
}

void VideoPlayVC::playVideo(const NSURL& url) {
    const auto top = kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
    if (!top) return;
    const auto screen = std::make_shared<MPMoviePlayerViewController>(url);
    // The player is the observer, so that the observing ends with it.
    NSNotificationCenter::defaultCenter().addObserver(
        &screen->moviePlayer(), MPMoviePlayerPlaybackDidFinishNotification,
        [shown = std::weak_ptr(screen)](const NSNotification& notice) {
            const auto ended = shown.lock();
            if (ended && notice.object == &ended->moviePlayer()) ended->dismissViewControllerAnimated(true);
        });
    top->presentViewController(screen, true);
}
