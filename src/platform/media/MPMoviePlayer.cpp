#include "platform/media/MPMoviePlayer.h"

#include <QUrl>

#include "platform/controls/UIButton.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/NSBundle.h"
#include "platform/device/UIApplication.h"
#include "platform/device/UIScreen.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/loop/RunLoop.h"
#include "platform/media/MovieControls.h"
#include "platform/media/machine/MachineMedia.h"

struct MPMoviePlayer::Private {
    std::shared_ptr<UIImageView> picture = std::make_shared<UIImageView>();
    std::shared_ptr<UIView> view = picture;
    std::unique_ptr<Playback> movie;  // none where the media module is missing
    bool finished = false;
    bool failed = false;
};

MPMoviePlayer::MPMoviePlayer(const NSURL& url) : d_(std::make_unique<Private>()) {
    d_->picture->setBackgroundColor(UIColor::blackColor());
    d_->picture->setContentMode(UIViewContentMode::ScaleAspectFit);
    if (MachineMedia* const media = MachineMedia::shared())
        d_->movie = media->openPlayback(
            QUrl::fromEncoded(QByteArray::fromStdString(url.absoluteString())),
            {.onFrame = [this](const QImage& frame) { d_->picture->setImage(fromQt(frame)); },
             .onEnd =
                 [this](bool failed) {
                     d_->failed = failed;
                     finish();
                 }});
}

MPMoviePlayer::~MPMoviePlayer() = default;

const std::shared_ptr<UIView>& MPMoviePlayer::view() const {
    return d_->view;
}

void MPMoviePlayer::play() {
    d_->finished = false;
    d_->failed = !d_->movie;
    if (!d_->movie) return finish();
    d_->movie->play();
}

void MPMoviePlayer::pause() {
    if (d_->movie) d_->movie->pause();
}

void MPMoviePlayer::stop() {
    if (d_->movie) d_->movie->stop();
    finish();
}

bool MPMoviePlayer::isPlaying() const {
    return d_->movie && d_->movie->isPlaying();
}

bool MPMoviePlayer::hasFailed() const {
    return d_->failed;
}

double MPMoviePlayer::duration() const {
    return d_->movie ? d_->movie->duration() : 0;
}

double MPMoviePlayer::currentPlaybackTime() const {
    return d_->movie ? d_->movie->position() : 0;
}

void MPMoviePlayer::setCurrentPlaybackTime(double seconds) {
    if (d_->movie) d_->movie->setPosition(seconds);
}

void MPMoviePlayer::finish() {
    if (std::exchange(d_->finished, true)) return;
    // On the next turn: an observer may drop the player, which is in the middle of telling us.
    RunLoop::main().callAfter(0, this, [this] {
        NSNotificationCenter::defaultCenter().postNotificationName(MPMoviePlayerPlaybackDidFinishNotification,
                                                                   {}, this);
    });
}

MPMoviePlayerViewController::MPMoviePlayerViewController(const NSURL& url) : player_(url) {}

void MPMoviePlayerViewController::viewDidLoad() {
    UIViewController::viewDidLoad();
    constexpr unsigned fills = UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight;
    view()->setBackgroundColor(UIColor::blackColor());
    player_.view()->setFrame(view()->bounds());
    player_.view()->setAutoresizingMask(fills);
    view()->addSubview(player_.view());
    const auto done = std::make_shared<UIButton>(CGRect(10, 10, 70, 32), UIButtonType::RoundedRect);
    done->setTitle(NSLocalizedString("media.done"));
    done->addTarget(
        &player_, [this](UIControl&) { player_.stop(); }, UIControlEventTouchUpInside);
    view()->addSubview(done);
    view()->addSubview(std::make_shared<MovieControls>(player_, view()->bounds()));
    // Nobody would see its end, and everybody hear it, also at the pattern lock.
    NSNotificationCenter::defaultCenter().addObserver(&player_, UIApplicationDidEnterBackgroundNotification,
                                                      [this](const NSNotification&) { player_.pause(); });
}

void MPMoviePlayerViewController::viewDidAppear(bool animated) {
    UIViewController::viewDidAppear(animated);
    if (plays_ && !UIApplication::sharedApplication().isOutOfSight()) player_.play();
}

void MPMoviePlayerViewController::viewWillDisappear(bool animated) {
    UIViewController::viewWillDisappear(animated);
    plays_ = player_.isPlaying();
    player_.pause();
}
